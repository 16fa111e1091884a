/*
 * Sends sold lines through withParts and goodsUsed against a small menu, and compares the stocks
 * they take from.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { type GoodsRow, type GoodsType, goodsUsed, withParts } from './sold-goods';

test('goods are taken from the stock of the size or variants that were sold, else from their own', () => {
  // Option 2 and variant 8 are not counted, so a sale that names only these falls back to item 1.
  const counted = { stock_tracking_enabled: true };
  const menu: Record<GoodsType, Record<number, GoodsRow>> = {
    items: {
      1: counted,
      2: { ...counted, option_selection_required: 1 },
      3: { ...counted, is_weighing_item: 1, selling_unit: 'g', quantity_multiplier: 100, stock_unit: 'Kilogram' },
      4: {},
      5: { ...counted, stock_unit: 'g' },
    },
    options: { 1: counted, 2: {} },
    variants: { 7: counted, 8: {}, 9: counted },
  };
  // Two are sold in each case: item 3 at 100 g takes 0.2 of a kilogram stock, and at 250 g takes
  // 0.5.
  const sold = { item_id: 1, quantity: 2 };
  for (const [more, stocks] of [
    [{}, ['items 1 2']],
    [{ option_id: 2, variant_ids: [8] }, ['items 1 2']],
    [{ option_id: 1 }, ['options 1 2']],
    [{ variant_ids: [7, 8, 9] }, ['variants 7 2', 'variants 9 2']],
    [{ item_id: 2 }, []],
    [{ item_id: 3 }, ['items 3 0.2']],
    // Sold before the office changed what its item is sold by.
    [{ item_id: 3, sale_unit: 'g', sale_unit_amount: 250 }, ['items 3 0.5']],
    [{ item_id: 5, sale_unit: 'g', sale_unit_amount: 100 }, ['items 5 200']],
    [{ item_id: 4 }, []],
    [{ item_id: null }, []],
    [{ item_id: 4, combo_items: [{ item_id: 1, quantity: 3 }] }, ['items 1 6']],
  ] as const) {
    // A set comes first, then its parts multiplied: 3 in each of 2 sets take 6 from item 1, while
    // item 4 itself counts none.
    const lines = withParts<Parameters<typeof goodsUsed>[0]>({ ...sold, ...more } as typeof sold);
    const used = lines.flatMap(line => goodsUsed(line, (type, id) => menu[type][id]));
    assert.deepEqual(
      used.map(({ type, id, quantity }) => `${type} ${id} ${quantity}`),
      stocks,
      JSON.stringify(more),
    );
  }
});
