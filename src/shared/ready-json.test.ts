/*
 * Checks that JSON written in steps parses to the same value as plain `JSON.stringify` gives,
 * alone and inside a message.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { jsonInSteps, messageText } from './ready-json';

test('a long record comes out as the same text as ever, in a message too', async () => {
  // 95 rows are cut into pieces of 40, 40 and 15, so the commas between pieces count too.
  const rows = Array.from({ length: 95 }, (_, id) => ({
    id,
    name: `烤鸡 "${id}" é`,
    tags: id % 2 ? [] : [id],
    gone: undefined,
  }));
  const value = {
    rows,
    empty: [],
    record: {},
    none: null,
    missing: undefined,
    nested: { list: [1, 'a', null, undefined] },
  };
  const plain = JSON.parse(JSON.stringify(value));
  const ready = await jsonInSteps(value);
  // Stringifying calls `toJSON`, which joins and parses the pieces.
  assert.deepEqual(JSON.parse(JSON.stringify(ready)), plain);
  const message = { v: 1, payload: { snapshot: ready, more: [1], left: undefined } };
  assert.deepEqual(JSON.parse(messageText(message)), { v: 1, payload: { snapshot: plain, more: [1] } });
  assert.equal(messageText({ v: 1, payload: { a: 1 } }), '{"v":1,"payload":{"a":1}}');
});
