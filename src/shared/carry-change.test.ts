import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryChange } from './carry-change';

test('a change is laid over what others have made of the document', () => {
  const cases: [what: string, before: object, after: object, newest: object, result: object][] = [
    ['other values stay', { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 9, c: 3 }, { a: 2, b: 9, c: 3 }],
    ['also deeper', { part: { a: 1 } }, { part: { a: 2 } }, { part: { a: 1, b: 2 } }, { part: { a: 2, b: 2 } }],
    ['a value goes', { a: 1, b: 1 }, { b: 1 }, { a: 1, b: 2 }, { b: 2 }],
    ['a list of values is one value', { ids: [1] }, { ids: [1, 2] }, { ids: [3] }, { ids: [1, 2] }],
    [
      'rows are found by their id',
      { rows: [{ id: 'a', name: 'A' }, { id: 'b' }, { id: 'c', name: 'C' }] },
      { rows: [{ id: 'a', name: 'AA' }, { id: 'c', name: 'CC' }, { id: 'd' }] },
      { rows: [{ id: 'x' }, { id: 'b' }, { id: 'a', name: 'A', size: 2 }] },
      { rows: [{ id: 'x' }, { id: 'a', name: 'AA', size: 2 }, { id: 'd' }] },
    ],
  ];
  for (const [what, before, after, newest, result] of cases)
    assert.deepEqual(carryChange(before, after, newest), result, what);
});
