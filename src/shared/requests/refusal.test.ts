/*
 * Checks which failures `isRefusal` counts as a definite no.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isRefusal } from './refusal';

test('only the service itself refuses, in its own words; what is too long never reached it', () => {
  const error = { message: 'No.' };
  const refused = [{ status: 409 }, { status: 409, payload: { error } }, { status: 413, payload: {} }];
  // The empty payload leaves the 403 open; the 429 stays open despite its message.
  const open = [{ status: 403, payload: {} }, { status: 429, payload: { error } }, { status: 502 }, new TypeError()];
  assert.deepEqual([refused.every(isRefusal), open.some(isRefusal)], [true, false]);
});
