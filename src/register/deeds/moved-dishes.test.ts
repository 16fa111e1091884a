/*
 * Checks where movedDishes finds each line after bills were split or merged. Bills are written as
 * short texts, and the resulting map is flattened to texts too, so a case fits on one line.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Order, OrderLine } from '../../shared/records';
import { movedDishes } from './moved-dishes';

/** A bill of lines such as "11 rendang 2": the id, the dish and how many. */
function bill(id: number, ...lines: string[]): Order {
  const read = lines.map((text): Partial<OrderLine> => {
    const [line, item_name, quantity] = text.split(' ');
    return { id: Number(line), item_name: item_name!, quantity: Number(quantity ?? 1) };
  });
  return { id, order_number: `S-${id}`, lines: read } as Order;
}

test('where the dishes of bills are after a split or a merge', () => {
  const cases: [string, Order[], Order[], Record<string, string>][] = [
    ['a merge', [bill(1, '11 kopi'), bill(2, '21 nasi')], [bill(1, '11 kopi', '12 nasi')], { '2 21': '1:12' }],
    ['a split', [bill(1, '11 kopi', '12 nasi')], [bill(1, '11 kopi'), bill(3, '31 nasi')], { '1 12': '3:31' }],
    ['under its old id', [bill(1, '11 kopi', '12 nasi')], [bill(1, '11 kopi'), bill(3, '12 nasi')], { '1 12': '3:12' }],
    ['in part', [bill(1, '11 kopi 3')], [bill(1, '11 kopi 1'), bill(3, '31 kopi 2')], { '1 11': '1:11 3:31' }],
    ['one of two alike', [bill(1, '11 kopi', '12 kopi')], [bill(1, '11 kopi'), bill(3, '31 kopi')], { '1 12': '3:31' }],
  ];
  for (const [name, before, after, expected] of cases) {
    const moved = [...movedDishes(before, after)].map(([line, places]) => [
      line,
      places.map(({ orderId, lineId }) => `${orderId}:${lineId}`).join(' '),
    ]);
    assert.deepEqual(Object.fromEntries(moved), expected, name);
  }
});
