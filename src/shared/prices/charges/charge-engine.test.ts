/*
 * Checks by worked numbers what taxes, service charges, tips and other fees add to an order, and
 * how each amount lands on its lines. Small helpers build the lines and fees; the cases run them
 * through `calculate` and compare the applied rows or the totals. Others call the spreading of a
 * charge directly, or send the fees through the table surcharge before charging them. Input that
 * can't be read as an amount must end in an error with the code INVALID_AMOUNT.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { AppliedFee, ChargeFee, ChargeInput, ChargeLine, SalesRules } from '../../records';
import { calculate, extraChargeAllocation } from './charge-engine';
import { tableFees } from './table-charge-policy';

const line = (amount: number, more: Partial<ChargeLine> = {}): ChargeLine => ({
  item_id: 1,
  amount,
  quantity: 1,
  ...more,
});
/**
 * The id equals the value, so two fees of the same value in one order share an id, and their rows
 * would merge into one.
 */
const fee = (fee_type: ChargeFee['fee_type'], value: number, more: Partial<ChargeFee> = {}): ChargeFee => ({
  id: value,
  name: fee_type,
  fee_type,
  calculation: 'percentage',
  value,
  is_global: true,
  ...more,
});
/**
 * The subtotal adds up amounts before discounts, and net takes the lines' discounts off. `more` is
 * spread last, so it can replace either, as for a promotion that no line carries.
 */
const charge = (lines: ChargeLine[], fees: ChargeFee[], rules: SalesRules = {}, more: Partial<ChargeInput> = {}) => {
  const subtotal = lines.reduce((total, { amount }) => total + amount, 0);
  const net = lines.reduce((total, { discount = 0 }) => total - discount, subtotal);
  return calculate({ lines, fees, rules, subtotal, net, ...more });
};
const rows = (fees: AppliedFee[]) => fees.map(row => [row.amount, row.base_amount, row.quantity, row.item_bound]);

describe('the charge engine', () => {
  test('taxes the service charge of the lines that are taxed', () => {
    // The tax is given first, yet the service row comes first: 5% of 100 is 5, then 10% of 105 is
    // 10.5. The line's own tax stays 10, while the whole 15.5 counts as added to it.
    const { appliedFees, ...totals } = charge([line(100)], [fee('tax', 10), fee('service', 5)]);
    assert.deepEqual(
      appliedFees.map(({ fee_type, amount, base_amount }) => [fee_type, amount, base_amount]),
      [
        ['service', 5, 100],
        ['tax', 10.5, 105],
      ],
    );
    assert.deepEqual(totals, {
      lineTaxes: [10],
      lineAddedCharges: [15.5],
      taxTotal: 10.5,
      includedTaxTotal: 0,
      taxAddedTotal: 10.5,
      feeTotal: 5,
      tipTotal: 0,
    });

    // Service is 10 for both lines, 5 each. Only the taxed line's 100 and its 5 bear tax, so that
    // line gains 5 + 10.5 and the other just 5.
    const half = charge([line(100), line(100, { taxable: false })], [fee('service', 5), fee('tax', 10)]);
    assert.deepEqual([half.taxTotal, half.lineTaxes, half.lineAddedCharges], [10.5, [10, 0], [15.5, 5]]);
  });

  test('finds the tax that prices contain, all of a line’s taxes at once', () => {
    const rules = { tax_on_item: true };
    // At 10%, a price of 110 holds 100 and a tax of 10. The tax is reported for the line, but
    // nothing is added to its price.
    const one = charge([line(110)], [fee('tax', 10)], rules);
    assert.deepEqual(rows(one.appliedFees), [[10, 100, 1, 0]]);
    assert.deepEqual([one.lineTaxes, one.lineAddedCharges, one.taxAddedTotal], [[10], [0], 0]);

    // The rates count together: 115 / 1.15 leaves 100, so 15 is tax. Service is 20% of the full
    // 115, thus 23, and both taxes are charged on 100 + 23. Of their 18.45, 15 is in the price
    // already and 3.45 comes on top.
    const two = charge([line(115)], [fee('tax', 10), fee('tax', 5), fee('service', 20)], rules);
    assert.deepEqual(rows(two.appliedFees), [
      [23, 115, 1, 0],
      [12.3, 123, 1, 0],
      [6.15, 123, 1, 0],
    ]);
    assert.deepEqual([two.includedTaxTotal, two.taxAddedTotal], [15, 3.45]);
  });

  test('charges fees on the order, on the lines that carry them, or on both', () => {
    const carried = { item_ids: [1] };
    // `enabled: 0` takes a fee off the order as a whole, while the lines that carry it still pay
    // it.
    const each = { calculation: 'fixed', ...carried, enabled: 0 } as const;
    // The helper gives the combo line item_id 1 too, yet fees bound to item 1 count 30,000 alone:
    // a combo line doesn't carry an item's fee.
    const lines = [line(30_000, { quantity: 3 }), line(10_000, { combo_id: 1 })];
    const cases: [string, ChargeFee, (number | undefined)[][]][] = [
      ['both', fee('other', 10, carried), [[7_000, 70_000, 4, 1]]],
      ['switched off, on its lines', fee('other', 10, { ...carried, enabled: false }), [[3_000, 30_000, 3, 1]]],
      ['each unit', fee('other', 5_000, each), [[15_000, 30_000, 3, 1]]],
      ['never more than the lines', fee('other', 50_000, each), [[30_000, 30_000, 3, 1]]],
      ['a combo', fee('other', 10, { combo_ids: [1], enabled: 0 }), [[1_000, 10_000, 1, 1]]],
      ['never more than the order', fee('other', 50_000, { calculation: 'fixed' }), [[40_000, 40_000, 1, 0]]],
      [
        'all of it, for a sales type',
        fee('other', 50_000, { calculation: 'fixed', selected_by_sales_type: true }),
        [[50_000, 40_000, 1, 0]],
      ],
      ['another sales type’s', fee('other', 10, { unselected: true }), []],
      ['a tax switched off', fee('tax', 10, { ...carried, enabled: 0 }), []],
      ['a tax that nothing carries', fee('tax', 10, { is_global: false }), []],
      ['a tax on its lines', fee('tax', 10, { is_global: false, ...carried }), [[3_000, 30_000, 3, 1]]],
    ];
    for (const [what, rule, expected] of cases)
      assert.deepEqual(rows(charge(lines, [rule]).appliedFees), expected, what);

    const off = charge(lines, [fee('tax', 10), fee('tip', 5)], { tax_enabled: false, extra_fee_enabled: false });
    assert.deepEqual(off.appliedFees, []);
  });

  test('takes discounts off first, unless they come last', () => {
    const lines = [line(100, { discount: 20 }), line(100, { taxable: false })];
    const tax = [fee('tax', 10)];
    const promotion = { net: 150, promotionDiscount: 30 };
    assert.equal(charge(lines, tax).taxTotal, 8);
    // The taxed line's 80 loses 12 more, which is 30 × 80 / 200, and 10% of 68 is 6.8.
    assert.equal(charge(lines, tax, {}, promotion).taxTotal, 6.8, 'less the share of the promotion');
    assert.equal(charge(lines, tax, { tax_before_discount: true }, promotion).taxTotal, 10);
    // A service charge goes by the net of 150, or by the subtotal of 200 once discounts come last.
    assert.equal(charge(lines, [fee('service', 10)], {}, promotion).feeTotal, 15);
    assert.equal(charge(lines, [fee('service', 10)], { tax_before_discount: true }, promotion).feeTotal, 20);
  });

  test('taxes the delivery fee only where the outlet says so', () => {
    // Leaving the rule out means the same as true, so the delivery fee of 20 stays untaxed; only
    // an explicit false gives 10% of 120.
    for (const [exclude_delivery_from_tax, tax] of [
      [undefined, 10],
      [true, 10],
      [false, 12],
    ] as const)
      assert.equal(
        charge([line(100)], [fee('tax', 10)], { exclude_delivery_from_tax }, { deliveryFee: 20 }).taxTotal,
        tax,
      );
  });

  test('spreads charges by amount, or by units when all is free', () => {
    const free = [line(0, { quantity: 1 }), line(0, { quantity: 3 })];
    assert.deepEqual(extraChargeAllocation(free, 10), [2.5, 7.5]);
    // A negative line weighs nothing, so the other two split the charge 10 to 30.
    assert.deepEqual(extraChargeAllocation([line(-5), line(10), line(30)], 10), [0, 2.5, 7.5]);
    // A fixed fee is otherwise capped at the order's amount, which is 0 here. Being selected by
    // the sales type lifts the cap, and 8 spreads over 1 and 3 units.
    const packing = fee('other', 8, { calculation: 'fixed', selected_by_sales_type: true });
    assert.deepEqual(charge(free, [packing]).lineAddedCharges, [2, 6]);
  });

  test('reads digits and gaps, and refuses anything else', () => {
    const read = (value: unknown) => value as number;
    // The subtotal is passed in because the helper's sum would join the text to '0100'.
    const digits = charge([line(read('100'))], [fee('service', read('7.5'))], {}, { subtotal: 100, net: read('100') });
    assert.deepEqual([digits.feeTotal, digits.appliedFees[0]?.value], [7.5, 7.5]);
    const gaps = calculate({ lines: [{}], fees: [{ fee_type: 'tax', is_global: 1 }] } as unknown as ChargeInput);
    assert.deepEqual([gaps.taxTotal, gaps.lineTaxes], [0, [0]]);

    // The fixed fee of 1e300 needs the sales type to get as far as failing; otherwise the order's
    // 100 would cap it.
    const hostile: [ChargeLine[], ChargeFee[]][] = [
      [[line(Number.NaN)], []],
      [[line(100)], [fee('tax', read('ten'))]],
      [[line(1e300)], [fee('tax', 10)]],
      [[line(100)], [fee('other', 1e300, { calculation: 'fixed', selected_by_sales_type: true })]],
      [[line(100, { quantity: read({}) })], []],
    ];
    for (const [lines, fees] of hostile) assert.throws(() => charge(lines, fees), { code: 'INVALID_AMOUNT' });
  });
});

test('a table’s surcharge replaces the other fees of its dine-in tickets', () => {
  const all = [fee('service', 5), fee('tax', 10), fee('other', 2), fee('tip', 1)];
  const table = { id: 1, name: 'VIP', surcharge_enabled: 1, surcharge_calculation: 'percentage' } as const;
  const used = tableFees(all, { ...table, surcharge_value: 20 });
  assert.deepEqual(
    used.map(({ id, name }) => [id, name]),
    [
      [10, 'tax'],
      [1, 'tip'],
      [null, 'Table surcharge'],
    ],
  );
  // The surcharge of 20 is taxed like a service charge, so the tax is 10% of 120. The tip stays 1%
  // of 100.
  const { feeTotal, taxTotal, tipTotal } = charge([line(100)], used);
  assert.deepEqual([feeTotal, taxTotal, tipTotal], [20, 12, 1]);
  // Where no surcharge applies, the very same array comes back, not a copy.
  assert.equal(tableFees(all, table, 'pickup'), all);
  assert.equal(tableFees(all, { ...table, surcharge_enabled: 0 }), all);
  assert.equal(tableFees(all), all);
});
