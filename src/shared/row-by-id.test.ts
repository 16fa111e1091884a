/*
 * Looks rows up by id while their list is changed in place, so that remembered positions go stale.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { rowById } from './row-by-id';

test('finds the row that stands in the list now', () => {
  const rows = [{ id: 3 }, { id: 5 }];
  assert.equal(rowById(rows, '5'), rows[1]);
  const replaced = { id: 5 };
  rows[1] = replaced;
  assert.equal(rowById(rows, 5), replaced);
  // Id 5 moves from index 1 to 2, and index 1 now holds 9.
  rows.splice(0, 1, { id: 8 }, { id: 9 });
  assert.equal(rowById(rows, 5), replaced);
  assert.equal(rowById(rows, 9), rows[1]);
  assert.equal(rowById(rows, 3), undefined);
  for (const nothing of [null, undefined, '', 0]) assert.equal(rowById([{ id: 0 }], nothing), undefined);
});
