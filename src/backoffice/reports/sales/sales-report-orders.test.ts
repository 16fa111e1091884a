/*
 * Checks that the added charges of an order leave out tax already in the subtotal, for totals
 * given as numbers and as digits.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import type { ReportedOrder } from '../../../shared/records';
import { orderTable } from './sales-report-orders';

test('an order of the sales report has what was added to its subtotal, also when its totals come as digits', () => {
  connectAllBut({});
  const added = orderTable().columns.find(({ title }) => title === 'Added tax & fees')!;
  // 3100 - 100 + 50 + 0 gives the 3050 expected below; the included 100 appears in the second
  // line.
  const order = { tax_total: 3100, included_tax_total: 100, fee_total: 50, tip_total: 0 };
  // Turns 3100 into '3100.00', which a plain + would join as text.
  const digits = Object.fromEntries(Object.entries(order).map(([name, amount]) => [name, amount.toFixed(2)]));
  for (const totals of [order, digits])
    assert.match(added.cell(totals as unknown as ReportedOrder), /^Rp3\.050<small>.*Rp100</);
});
