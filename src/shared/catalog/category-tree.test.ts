/*
 * Checks that the category helpers cope with damaged trees as well as sound ones. One list of
 * categories serves both tests, so changing a row shifts several expected results.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Category } from '../records';
import { categoryBranchIds, categoryPathLabel, categoryRootId, categoryTreeRows } from './category-tree';

const row = (id: number, name: string, parent_category_id: number | null, sort_order?: number) =>
  ({ id, name, parent_category_id, sort_order }) as Category;

describe('the category tree', () => {
  // The parent -1 counts as none, so Drinks is a root. 99 isn't in the list, and 8 and 9 are each
  // other's parent: a ring that no root reaches.
  const categories = [
    row(1, 'Food', null, 2),
    row(2, 'Iced', 4, 2),
    row(3, 'Hot', 4, 1),
    row(4, 'Coffee', 5),
    row(5, 'Drinks', -1, 1),
    row(6, 'Left behind', 99),
    row(7, 'Its child', 6),
    row(8, 'Egg', 9),
    row(9, 'Hen', 8),
  ];

  test('lists every category once, also those without a way up', () => {
    assert.deepEqual(
      categoryTreeRows(categories).map(({ id, _depth }) => [id, _depth]),
      [
        ...[
          [5, 0],
          [4, 1],
          [3, 2],
          [2, 2],
          [1, 0],
        ],
        ...[
          [6, 0],
          [7, 1],
          [8, 0],
          [9, 1],
        ],
      ],
    );
  });

  test('knows what lies below a category and above it', () => {
    // Children come as the list has them, 2 before 3; only categoryTreeRows sorts by sort_order.
    assert.deepEqual([...categoryBranchIds(categories, '5')], [5, 4, 2, 3]);
    assert.deepEqual([...categoryBranchIds(categories, 8)], [8, 9]);
    assert.deepEqual([...categoryBranchIds(categories, 77)], [77]);
    // 7 stops at 6, whose parent 99 can't be found.
    assert.deepEqual(
      [2, 7, 77].map(id => categoryRootId(categories, id)),
      [5, 6, null],
    );
    assert.equal(categoryPathLabel(categories, 2), 'Drinks / Coffee / Iced');
    assert.equal(categoryPathLabel(categories, 77), '');
  });
});
