import assert from 'node:assert/strict';
import { test } from 'node:test';
import { jobOfReport } from './jobs';
import { checkPairingCode, receiverOrigin } from './sending';

const ID = '5a50c908-1f9f-4d93-b780-fd836035f28c';
const SECRET = `${'aB3_-'.repeat(8)}xyz`;

test('only a whole pairing code is sent', () => {
  checkPairingCode(`MIG2.${ID}.${SECRET}`);
  for (const id of [ID, ID.toUpperCase()]) assert.throws(() => checkPairingCode(id), /This is a pairing ID/);
  const others = [`MIG2.${ID.toUpperCase()}.${SECRET}`, `MIG2.${ID}.${SECRET}x`, `MIG2.${ID}.${SECRET.slice(1)}`, ''];
  for (const code of others) assert.throws(() => checkPairingCode(code), /Paste the full pairing code/);
});

test("a merchant's data goes only to a safe origin", () => {
  assert.equal(receiverOrigin('https://pos.example/'), 'https://pos.example');
  assert.equal(receiverOrigin('http://localhost:4100'), 'http://localhost:4100');
  const refused = ['http://pos.example', 'https://pos.example/x', 'https://pos.example?', 'https://pos.example/#a'];
  for (const url of [...refused, 'https://me:secret@pos.example', 'ftp://localhost'])
    assert.throws(() => receiverOrigin(url), /without a path, query or credentials/, url);
});

test('a failure report leads to its job when the line stands at its beginning', async () => {
  const line = `KUVO-MIGRATION2-RETRY: ${ID}\n`;
  const found = (before: number) => jobOfReport(new Blob([`${'x'.repeat(before)}\n${line}`]));
  assert.equal(await found(4000), ID);
  assert.equal(await found(4050), undefined);
  assert.equal(await jobOfReport(new Blob([`see ${line}`])), undefined);
});
