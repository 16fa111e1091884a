/*
 * Covers discounts that reach past the items to the charges on them: how they are computed, read
 * back from stored bills, recomputed when charges change, and passed on to promotions, vouchers
 * and coupons. Most amounts follow from one line of 100 with charges of 15.5 and a discount of
 * 10%, which takes 10 off the item and 1.55 off the charges.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { AfterChargeDiscount, DiscountRow } from '../../records';
import { afterChargeDiscounts } from './after-charge-discounts';
import {
  afterChargeSnapshot,
  discountRecords,
  discountStage,
  lineChargeDiscount,
  netSales,
  type StoredBill,
} from './bill-discounts';
import { reconcileAfterChargeDiscount } from './reconcile-discounts';

const lines = [{ amount: 100, quantity: 1 }];
const charges = { lineAddedCharges: [15.5] };
const whole = { source: 'whole', percent: 10, item_base: 100, item_amount: 10, eligible_indexes: [0] };

describe('discounts that also cover charges', () => {
  test('take their part of what the earlier ones left', () => {
    const [discount] = afterChargeDiscounts({ lines, charges, discounts: [whole] });
    assert.deepEqual(discount, {
      ...whole,
      charge_amount: 1.55,
      amount: 11.55,
      charge_allocations: [{ index: 0, amount: 1.55 }],
    });

    // A fixed 30 has 20 left after the 10 on the item, more than the 15.5 open, so it takes all of
    // that and the next discount gets 0.
    const fixed = { calculation: 'fixed', requested_value: 30, item_amount: 10, eligible_indexes: [0] } as const;
    // Each case has a name, the discounts in order and the charge part expected of each. A cap
    // counts the item part as well: 10 is used up by the item, while 10.5 leaves 0.5.
    const cases: [string, object[], number[]][] = [
      ['what is left', [fixed, whole], [15.5, 0]],
      [
        'a capped discount',
        [
          { ...whole, max_discount: 10 },
          { ...whole, max_discount: '10.5' },
        ],
        [0, 0.5],
      ],
      ['a base that follows from the rate', [{ ...whole, item_base: null }], [1.55]],
      ['no line of its own', [{ ...whole, eligible_indexes: [] }, whole], [0, 1.55]],
      ['half of a line', [{ ...whole, percent: 100, item_amount: 100, eligible_fractions: { 0: 0.5 } }], [7.75]],
    ];
    for (const [what, discounts, amounts] of cases) {
      const result = afterChargeDiscounts({ lines, charges, discounts });
      assert.deepEqual(
        result.map(({ charge_amount }) => charge_amount),
        amounts,
        what,
      );
    }
    // Extra charges join those of the line: 15.5 + 4.5 is 20, and 10% of that is 2.
    assert.equal(afterChargeDiscounts({ lines, charges, extraCharges: 4.5, discounts: [whole] })[0]!.charge_amount, 2);
  });

  // The allocations are bare numbers, matched to lines by position, unlike the records with an
  // index that `afterChargeDiscounts` returns. The snapshot sits on the first row, but its
  // `breakdown_index` of 1 goes with the second, whose amount is the same 11.55.
  const stored = { ...whole, amount: 11.55, charge_amount: 1.55, charge_allocations: [1.55], breakdown_index: 1 };
  const first: DiscountRow = {
    kind: 'partial',
    name: 'Partial discount',
    calculation: 'percentage',
    value: 5,
    amount: 5,
    calculation_order: 'after_tax_and_fees',
    after_charge_discounts: [stored],
    after_charge_base: [15.5],
  };
  const second: DiscountRow = { kind: 'whole', name: 'Discount all', calculation: 'fixed', value: 10, amount: 11.55 };
  const bill: StoredBill = {
    subtotal: 100,
    discount_total: 16.55,
    discount_breakdown_json: JSON.stringify([first, second]),
  };

  test('are read from stored bills, old ones too', () => {
    assert.deepEqual(afterChargeSnapshot(bill), [stored]);
    assert.equal(lineChargeDiscount(stored, 0), 1.55);
    assert.equal(lineChargeDiscount({ charge_allocations: [{ index: 2, amount: 3 }] }, 2), 3);
    assert.equal(lineChargeDiscount({ charge_allocations: [{ index: 2, amount: 3 }] }, 0), 0);
    assert.equal(lineChargeDiscount(JSON.parse('{"charge_allocations":[null,3]}'), 0), 0);

    const before: StoredBill = { discount_breakdown: [{ ...second, calculation_order: 'before_tax_and_fees' }] };
    const stages = [bill, before, { discount_breakdown_json: '{' }, { discount_breakdown_json: '{}' }, {}];
    assert.deepEqual(stages.map(discountStage), ['after_tax_and_fees', 'before_tax_and_fees', null, null, null]);
    // Only discounts after taxes and fees may push net sales below zero: 100 - 110 - 5 stays -15,
    // whereas the -10 of the other stage becomes 0.
    assert.equal(netSales({ ...bill, discount_total: 110, included_tax_total: 5 }), -15);
    assert.equal(netSales({ ...before, subtotal: 100, discount_total: 110 }), 0);
  });

  test('follow the charges of their bill', () => {
    // Without fresh line charges the stored base of 15.5 counts, and the 4.5 of fee and tip come
    // on top: 10% of 20 is 2, or 0.45 more than 1.55. Fee and tip stay out of the returned base.
    const same = reconcileAfterChargeDiscount(bill, { lines, manualFee: 4, manualTip: 0.5 });
    assert.equal(same?.difference, 0.45);
    assert.equal(same.discount_total, 17);
    assert.equal(same.net, 83);
    const [top, below] = same.discount_breakdown;
    assert.deepEqual([top!.amount, below!.amount, top!.after_charge_base], [5, 12, [15.5]]);
    assert.equal(top!.after_charge_discounts![0]!.charge_amount, 2);

    // Fresh charges replace the stored base, and delivery becomes part of it: 10% of 0 + 10 is 1,
    // or 0.55 less than 1.55.
    const fresh = reconcileAfterChargeDiscount(bill, { lines, charges: { lineAddedCharges: [0] }, deliveryFee: 10 });
    assert.deepEqual([fresh?.difference, fresh?.discount_breakdown[0]?.after_charge_base], [-0.55, [10]]);

    assert.equal(reconcileAfterChargeDiscount({ subtotal: 100 }, { lines }), null);
    assert.throws(() => reconcileAfterChargeDiscount(bill, { lines: [...lines, ...lines] }), {
      message: 'Reconnect to refresh this bill before changing its charges.',
    });
  });

  test('tell the promotions, vouchers and coupons of the bill what they take off', () => {
    const of = (source: string, amount: number) => ({ source, amount }) as AfterChargeDiscount;
    const row = { discount_amount: 1 };
    // A promotion goes by `promotion_id`, and by its own id only without one, so the first row
    // takes 70 and not the 10 of promotion 1. The third has no match and keeps its 1.
    const records = discountRecords(
      {
        promotions: [
          { id: 1, promotion_id: 7, ...row },
          { id: 8, ...row },
          { id: 9, ...row },
        ],
        coupons: [{ coupon_id: 3, ...row }],
      },
      [of('promotion:7', 70), of('promotion:8', 80), of('promotion:1', 10), of('coupon:3', 30)],
    );
    const amounts = Object.values(records).map(list => list.map(({ discount_amount }) => discount_amount));
    assert.deepEqual(
      [Object.keys(records), amounts],
      [
        ['promotions', 'coupons'],
        [[70, 80, 1], [30]],
      ],
    );
    // Vouchers share one source, so both rows get the same 5.
    assert.equal(discountRecords({ vouchers: [row, row] }, [of('voucher', 5)]).vouchers?.[1]?.discount_amount, 5);
  });
});
