/*
 * Checks the cost of one stock unit once withMeasures has added how an item is sold.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Item } from '../records';
import { stockCost } from './goods-cost';
import { withMeasures } from './stock-items';

test('a stock costs by what it is counted in, though its list says only what one sale costs', () => {
  const nuts = { id: 1, name: 'Nuts', stock_unit: 'g', sell_price: 25_000, cost_price: 15_000 };
  const byWeight = { is_weighing_item: 1, selling_unit: 'g', quantity_multiplier: 100 } as const;
  const items = [{ ...nuts, ...byWeight }] as Item[];
  const cups = { id: 2, name: 'Cups', sell_price: 1000, cost_price: 500 };
  // Nuts cost 15000 for 100 g, so 150 a gram; cups have no matching item and keep their 500.
  assert.deepEqual(
    withMeasures([nuts, cups], items).map(row => stockCost(row)),
    [150, 500],
  );
});
