/*
 * Pins down the three-way merge: what changed from `before` to `after` is laid over `newest`. The
 * first table goes through carryChange, where rows are told apart by `id` and a deletion by others
 * wins. The second goes through carryList, where the caller names the rows, a row changed here
 * outlives its deletion, and rows that can't be told apart make it throw.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryChange, carryList } from './carry-change';

test('a change is laid over what others have made of the document', () => {
  // In the last case b goes because it was removed here, and c stays deleted although it was
  // renamed here. a takes the new name and keeps the size 2 that others gave it. The order of a
  // and c is the same before and after, so the newest list leads: x, a, then the added d.
  const cases: [what: string, before: object, after: object, newest: object, result: object][] = [
    ['other values stay', { a: 1, b: 1 }, { a: 2, b: 1 }, { a: 1, b: 9, c: 3 }, { a: 2, b: 9, c: 3 }],
    ['also deeper', { part: { a: 1 } }, { part: { a: 2 } }, { part: { a: 1, b: 2 } }, { part: { a: 2, b: 2 } }],
    ['a value goes', { a: 1, b: 1 }, { b: 1 }, { a: 1, b: 2 }, { b: 2 }],
    ['both choose from a list', { ids: [1, 2] }, { ids: [1, 3] }, { ids: [1, 2, 4] }, { ids: [1, 4, 3] }],
    ['rows without ids are one value', { of: [{ a: 1 }] }, { of: [{ a: 2 }] }, { of: [{ a: 3 }] }, { of: [{ a: 2 }] }],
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

test('a list that two people change keeps what both have done', () => {
  interface Line {
    of: string;
    price?: number;
    quantity?: number;
    parts?: Line[];
  }
  const line = (of: string, price = 1, quantity = 1): Line => ({ of, price, quantity });
  const [a, b, c] = [line('a'), line('b'), line('c')];
  // A null result stands for a refusal: [a, a] gives two rows one name, so no row can be matched.
  // Where [b, a] reverses [a, b], the order here leads and the foreign c follows.
  const cases: [what: string, before: Line[], after: Line[], newest: Line[], result: Line[] | null][] = [
    ['nobody else', [a, b], [c, a], [a, b], [c, a]],
    ['only somebody else', [a, b], [a, b], [b, c], [b, c]],
    ['fields of one row', [a, b], [line('a', 2), b], [line('a', 1, 5), b], [line('a', 2, 5), b]],
    ['both add', [a], [a, b], [a, c], [a, c, b]],
    ['both add the same', [a], [a, line('b', 2)], [a, line('b', 3)], [a, line('b', 2)]],
    ['one removes, one changes another', [a, b], [b], [a, line('b', 2)], [line('b', 2)]],
    ['what others removed stays gone', [a, b], [line('a', 2), b], [a], [line('a', 2)]],
    ['unless it was changed here', [a, b], [a, line('b', 2)], [a], [a, line('b', 2)]],
    ['the order is mine when I changed it', [a, b], [b, a], [a, b, c], [b, a, c]],
    ['rows that stand twice', [a, a], [a, b], [a, c], null],
    [
      'lists inside rows',
      [{ of: 'x', parts: [a] }],
      [{ of: 'x', parts: [a, b] }],
      [{ of: 'x', parts: [a, c] }],
      [{ of: 'x', parts: [a, c, b] }],
    ],
  ];
  for (const [what, before, after, newest, result] of cases) {
    // Wrapped in a function so that assert.throws can make the call itself and catch the error.
    const carried = () => carryList(before, after, newest, ({ of }) => of);
    if (result) assert.deepEqual(carried(), result, what);
    else assert.throws(carried, /Somebody else has changed this/, what);
  }
});
