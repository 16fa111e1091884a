/*
 * Checks when a placed bill gets new default fees and what the update then holds. The bill carries
 * what was charged, the preview what the outlet would charge now, and null means that the bill
 * stays as it is. Unless a case says otherwise, the order is one line of 100, so percentages can
 * be read as amounts.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { AppliedFee, ChargeFee, ChargePreview } from '../../records';
import type { StoredBill } from './bill-discounts';
import { defaultFeeUpdate } from './default-fee-update';

const percent = { calculation: 'percentage', is_global: true } as const;
const tax: ChargeFee = { id: 1, name: 'Tax', fee_type: 'tax', value: 10, ...percent };
const service: ChargeFee = { id: 2, name: 'Service', fee_type: 'service', value: 5, ...percent };
const surcharge: ChargeFee = { id: null, name: 'Table surcharge', fee_type: 'service', value: 20, ...percent };
const preview = (fees: ChargeFee[], more: Partial<ChargePreview> = {}): ChargePreview => ({
  lines: [{ item_id: 1, amount: 100, quantity: 1 }],
  fees,
  subtotal: 100,
  net: 100,
  ...more,
});
const charged = (fee_id: number | null, fee_name: string, amount: number) =>
  ({ fee_id, fee_name, amount }) as AppliedFee;
/**
 * Already charged 10% tax on 100, so a preview with the same tax finds no difference.
 */
const bill: StoredBill = { status: 'open', subtotal: 100, fees: [charged(1, 'Tax', 10)] };
const named = (fees: AppliedFee[] = []) => fees.map(row => [row.fee_name, row.amount]);

describe('the default fees of a placed bill', () => {
  test('stay while they are what the outlet charges', () => {
    assert.equal(defaultFeeUpdate(bill, preview([tax])), null);
    assert.equal(defaultFeeUpdate(bill, null), null);
    // The service fee was waived on this bill, so it is left out before comparing; otherwise its 5
    // would count as a change.
    const waived = { ...bill, checkout_adjustments: { excluded_fee_ids: [2] } };
    assert.equal(defaultFeeUpdate(waived, preview([tax, service])), null);
  });

  test('stay once the bill is settled or paid in part', () => {
    const settled: StoredBill[] = [
      { status: 'paid' },
      { closed_time: 1 },
      { delete_time: 1 },
      { kitchen_status: 'cancelled' },
      { paid_total: 0.01 },
      { inventory_deducted: 1 },
      { payments: [{ id: 1, method: 'cash', amount: 5, status: 'paid' }] as StoredBill['payments'] & object },
    ];
    // The preview brings a service fee that the bill lacks. An open bill would be updated, so null
    // here comes from the changed field alone.
    for (const change of settled)
      assert.equal(defaultFeeUpdate({ ...bill, ...change }, preview([service])), null, JSON.stringify(change));
  });

  test('keep a table’s surcharge and the tax on it', () => {
    // The tax is 10% of 100 + 20. The surcharge has no id and isn't compared, so the bill stays
    // while the tax still comes to 12.
    const atTable = { ...bill, fees: [charged(null, 'Table surcharge', 20), charged(1, 'Tax', 12)], grand_total: 132 };
    assert.equal(defaultFeeUpdate(atTable, preview([tax, surcharge])), null);
    // At 11% the tax on 120 is 13.2. That difference triggers the update, which charges the
    // surcharge again.
    const update = defaultFeeUpdate(atTable, preview([{ ...tax, value: 11 }, surcharge]));
    assert.deepEqual(named(update?.fees), [
      ['Table surcharge', 20],
      ['Tax', 13.2],
    ]);
    assert.equal(update?.grand_total, 133.2);
  });

  test('are charged anew beside what was added by hand', () => {
    const byHand: StoredBill = {
      ...bill,
      fees: [charged(null, 'Cash change tip', 3), charged(null, 'Old fee', 9)],
      manual_fee_total: 7,
      manual_tip_total: 3,
      rounding_adjustment: -0.25,
      checkout_adjustments: { custom_fees: [{ key: 'a', name: 'Cake', calculation: 'fixed', value: 4 }] },
    };
    // 'Old fee' goes, since neither the outlet nor the list of manual names knows it. 'Cash change
    // tip' stays and stands for the manual tip of 3, so no second tip row appears. The cake isn't
    // taxed: 10.5 is 10% of 100 + 5.
    const update = defaultFeeUpdate(byHand, preview([tax, service], { deliveryFee: 6 }));
    assert.deepEqual(named(update?.fees), [
      ['Service', 5],
      ['Cake', 4],
      ['Tax', 10.5],
      ['Cash change tip', 3],
      ['Delivery fee', 6],
      ['Manual additional fee', 7],
    ]);
    const { fees, ...totals } = update!;
    // Fees are 5 + 4 + 6 + 7 = 22, and 100 + 10.5 + 22 + 3 − 0.25 makes 135.25. The stored
    // rounding is kept because the preview has rounding off.
    assert.deepEqual(totals, {
      lineTaxes: [10],
      fee_total: 22,
      tax_total: 10.5,
      included_tax_total: 0,
      tip_total: 3,
      rounding_adjustment: -0.25,
      grand_total: 135.25,
    });
    // With rounding on, it is worked out anew: 110 goes up to 200.
    const rounded = preview([tax], { roundingEnabled: true, roundingRule: { calculation: 'ceil', unit: 100 } });
    assert.deepEqual(defaultFeeUpdate({ ...bill, fees: [] }, rounded)?.grand_total, 200);
  });
});
