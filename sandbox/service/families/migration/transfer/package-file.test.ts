/*
 * Checks that a sealed package opens unchanged with its key, and that altered, cut, doubled or
 * wrongly keyed files give undefined instead of throwing.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { openPackage, type PackageContent, sealPackage } from './package-file';

test('only the very file that was sealed opens, and only with its key', async () => {
  const content = { run_public_id: 'mig-1', count_time: 5 } as PackageContent;
  const file = await sealPackage(content, 'key');
  assert.deepEqual(await openPackage(file, 'key'), content);
  const changed = (place: number) => {
    const copy = Buffer.from(file);
    copy[place]! ^= 1;
    return copy;
  };
  // One place in each part: mark (0 to 7), salt (8 to 23), IV (24 to 35), content from 36, and the
  // tag at the end.
  const others = [changed(0), changed(10), changed(30), changed(40), changed(file.length - 1)];
  const cuts = [file.subarray(0, -1), file.subarray(0, 40), Buffer.alloc(0), Buffer.concat([file, file])];
  for (const other of [...others, ...cuts]) assert.equal(await openPackage(other, 'key'), undefined);
  assert.equal(await openPackage(file, 'another key'), undefined);
});
