/*
 * Checks the form of the device's ids: random UUIDs with and without the browser's own generator,
 * the pattern that recognises them, and the negative numbers for local records.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../tools/testing/page-globals';
import { isSavedOrderUuid, offlineLocalId, offlineUuid } from './device-ids';

describe('ids made on the device', () => {
  usePage();

  test('are new each time, in old web views too', t => {
    const { crypto } = globalThis;
    const ids = Array.from({ length: 20 }, offlineUuid);
    const oldCrypto = { getRandomValues: (bytes: Uint8Array<ArrayBuffer>) => crypto.getRandomValues(bytes) };
    t.mock.getter(globalThis, 'crypto', () => oldCrypto as Crypto);
    ids.push(...Array.from({ length: 20 }, offlineUuid));
    assert.equal(new Set(ids).size, 40);
    for (const id of ids) assert.match(id, /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/);
  });

  test('are recognised by their form', () => {
    for (const right of ['0b26aec6-723d-1a2b-8f65-e71ac4c3c6cb', '0B26AEC6-723D-5A2B-BF65-E71AC4C3C6CB'])
      assert.ok(isSavedOrderUuid(right));
    // The first has version 6, where 1 to 5 are accepted; the second has 7 where 8, 9, a or b must
    // stand.
    for (const wrong of ['0b26aec6-723d-6a2b-8f65-e71ac4c3c6cb', '0b26aec6-723d-4a2b-7f65-e71ac4c3c6cb', '', null])
      assert.ok(!isSavedOrderUuid(wrong));
  });

  test('are negative and exact as numbers', () => {
    const id = offlineLocalId(1_700_000_000_000);
    assert.ok(id <= -1.7e15 && id > -1.7e15 - 1000 && Number.isSafeInteger(id));
  });
});
