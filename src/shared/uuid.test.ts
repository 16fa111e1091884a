/*
 * Checks the shape of the ids with and without the browser's own maker.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { newUuid } from './uuid';

test('ids are random UUIDs of version 4, also where the browser makes none', t => {
  const pattern = /^[\da-f]{8}-[\da-f]{4}-4[\da-f]{3}-[89ab][\da-f]{3}-[\da-f]{12}$/;
  assert.match(newUuid(), pattern);
  // An own property hides the inherited method; deleting it afterwards uncovers that again.
  Object.defineProperty(crypto, 'randomUUID', { value: undefined, configurable: true });
  t.after(() => Reflect.deleteProperty(crypto, 'randomUUID'));
  assert.match(newUuid(), pattern);
  assert.notEqual(newUuid(), newUuid());

  // With every bit set, only the version digit 4 and the variant digit b differ.
  t.mock.method(crypto, 'getRandomValues', (bytes: Uint8Array) => bytes.fill(255));
  assert.equal(newUuid(), 'ffffffff-ffff-4fff-bfff-ffffffffffff');
});
