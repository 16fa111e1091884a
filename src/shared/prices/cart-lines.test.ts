/*
 * Pins down when two cart lines count as the same one and what merging does with them. Each pair
 * in the first table spreads two sets of overrides over the same coffee and expects equal keys
 * from `lineKey`; the second table expects unequal ones. The last test gives `mergeLines` two
 * lines that share a key with another between them, and checks order, quantity and that its input
 * stays as it was.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CartLine } from '../records';
import { lineKey, mergeLines } from './cart-lines';

const coffee: CartLine = { item_id: 7, name: 'Kopi Tubruk', quantity: 1, unitPrice: 18_000 };
const egg = { topping_id: 2, name: 'Telur', price: 5_000, quantity: 1 };
const chilli = { topping_id: 1, name: 'Sambal', price: 0, quantity: 1 };
/**
 * The variant ids stand out of numeric order, so the pair that swaps them matches only while the
 * key sorts the parts of a component too.
 */
const rice = { combo_item_id: 4, quantity: 1, variant_ids: [9, 8], toppings: [egg, chilli], notes: '' };
const tea = { combo_item_id: 5, quantity: 1 };
const custom = { item_id: null, is_custom: true, name: 'Lilin', custom_category_id: 3 };

test('lines merge when nothing that matters to the guest or the kitchen differs', () => {
  const same: [Partial<CartLine>, Partial<CartLine>][] = [
    [{ quantity: 2 }, { quantity: 5 }],
    [{ name: 'Kopi Tubruk' }, { name: 'Tubruk coffee' }],
    [{}, { minimum: 1, option_id: null, notes: '', toppings: [], is_gift: false, measureText: '2 g' }],
    [{ variant_ids: [3, 1] }, { variant_ids: [1, 3] }],
    [{ variant_id: 5 }, { variant_ids: [5], variant_id: 5 }],
    [{ toppings: [egg, chilli] }, { toppings: [chilli, egg] }],
    [
      { priceOverride: 9, priceApprovalToken: 'a' },
      { priceOverride: 9, priceApprovalToken: 'b' },
    ],
    [{ combo_selections: [rice, tea] }, { combo_selections: [tea, { ...rice, variant_ids: [8, 9], option_id: 0 }] }],
    [custom, custom],
  ];
  for (const [one, other] of same) assert.equal(lineKey({ ...coffee, ...one }), lineKey({ ...coffee, ...other }));

  // Each pair differs in one field that must keep the lines apart. An override of 0 is a price,
  // unlike no override, and the text '7' differs from the number 7 because JSON quotes it.
  const different: [Partial<CartLine>, Partial<CartLine>][] = [
    [{}, { priceOverride: 0 }],
    [{}, { is_gift: true }],
    [{}, { is_takeaway: true }],
    [{}, { kitchen_hold: true }],
    [{}, { notes: 'less sugar' }],
    [{}, { guest_id: 'g2' }],
    [{}, { minimum: 2 }],
    [{}, { item_id: '7' as unknown as number }],
    [{ toppings: [egg] }, { toppings: [{ ...egg, price: 6_000 }] }],
    [{ combo_selections: [rice] }, { combo_selections: [{ ...rice, notes: 'pedas' }] }],
    [custom, { ...custom, name: 'Balon' }],
    [custom, { ...custom, custom_category_id: 4 }],
  ];
  for (const [one, other] of different)
    assert.notEqual(lineKey({ ...coffee, ...one }), lineKey({ ...coffee, ...other }));
});

test('merging keeps the order and the first line of each kind, and leaves the given lines alone', () => {
  // The first and third share a key, as approval tokens don't count; 0.1 + 0.2 is
  // 0.30000000000000004 in floating point and has to come out as 0.3.
  const lines: CartLine[] = [
    { ...coffee, quantity: 0.1, priceOverride: 5, priceApprovalToken: 'first' },
    { ...coffee, item_id: 8 },
    { ...coffee, quantity: 0.2, priceOverride: 5, priceApprovalToken: 'second' },
  ];
  const before = structuredClone(lines);
  assert.deepEqual(mergeLines(lines), [{ ...lines[0], quantity: 0.3 }, lines[1]]);
  assert.deepEqual(lines, before);
});
