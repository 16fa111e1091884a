import assert from 'node:assert/strict';
import { test } from 'node:test';
import { unzipSync } from 'fflate';
import { PrintArchive } from './print-archive';

test('an archive says the same of its files in both places, as strict readers want it', async t => {
  // Both pictures get the same name, so the second has to come out as a-1-2.png.
  globalThis.KuvoQrArtwork = { filename: () => 'a-1.png', dimensions: () => ({}) } as never;
  t.after(() => Reflect.deleteProperty(globalThis, 'KuvoQrArtwork'));
  const source = { company: { name: 'Kopi' }, outlet: { name: 'Menteng' } };
  const archive = new PrintArchive(source as never, {} as never, 'png');
  for (const picture of ['one', 'two']) await archive.add({ table: null, url: '' } as never, new Blob([picture]));
  const bytes = new Uint8Array(await archive.finish().arrayBuffer());
  const names = ['a-1.png', 'a-1-2.png', 'Print manifest.json', 'Print notes.txt'];
  assert.deepEqual(Object.keys(unzipSync(bytes)), names);
  const flagsAt = (signature: string, offset: number) => {
    // In latin1 each byte is one character, so a position in the text is also a position in the
    // bytes.
    const text = Buffer.from(bytes).toString('latin1');
    const places = [...text.matchAll(new RegExp(signature, 'g'))].map(({ index }) => index);
    // Bit 8 of the flags says that the sizes follow the data.
    return places.map(place => bytes[place + offset]! & 8);
  };
  // Flags stand 6 bytes into a file's own header and 8 into its entry in the closing list; four
  // files give four of each.
  assert.deepEqual(flagsAt('PK\x03\x04', 6), [8, 8, 8, 8]);
  assert.deepEqual(flagsAt('PK\x01\x02', 8), [8, 8, 8, 8]);
});
