/*
 * Checks that an entry added to a category ends up with that category's current name and required
 * quantity when two edits of one combo are merged. Each case passes a starting list and two
 * changed lists through carryList, then joinCategories, and compares one line per item.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { carryList } from '../../../shared/carry-change';
import { joinCategories } from './shared-categories';

interface Part {
  item_id: number;
  group_name: string;
  required_quantity: number;
}

const part = (item_id: number, group_name: string, required_quantity = 1): Part => {
  return { item_id, group_name, required_quantity };
};

test('an item that was added to a category goes along when somebody else has renamed that', () => {
  const before = [part(1, 'Minuman'), part(2, 'Minuman'), part(3, 'Roti')];
  const renamed = [part(1, 'Minuman dingin', 2), part(2, 'Minuman dingin', 2), part(3, 'Roti')];
  const added = [...before, part(4, 'Minuman')];
  const moved = [part(1, 'Roti'), part(2, 'Minuman'), part(3, 'Roti')];
  // In the third case item 1 alone goes to Roti. Items 1 and 2 then disagree on their category, so
  // that counts as no rename and the added item 4 stays in Minuman.
  const cases: [what: string, typed: Part[], now: Part[], groups: string[]][] = [
    ['they rename, I add', added, renamed, ['Minuman dingin 2', 'Minuman dingin 2', 'Roti 1', 'Minuman dingin 2']],
    ['I rename, they add', renamed, added, ['Minuman dingin 2', 'Minuman dingin 2', 'Roti 1', 'Minuman dingin 2']],
    ['they move one item', added, moved, ['Roti 1', 'Minuman 1', 'Roti 1', 'Minuman 1']],
  ];
  for (const [what, typed, now, groups] of cases) {
    const nameOf = ({ item_id }: Part) => item_id;
    const merged = joinCategories(carryList(before, typed, now, nameOf), { before, typed, now }, nameOf);
    // Sorted by item_id, so the expected groups do not depend on the order in which the merge
    // returns the rows.
    const shown = merged
      .sort((one, other) => one.item_id - other.item_id)
      .map(({ group_name, required_quantity }) => `${group_name} ${required_quantity}`);
    assert.deepEqual(shown, groups, what);
  }
});
