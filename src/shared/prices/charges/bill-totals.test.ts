/*
 * Checks `defaultFeeUpdate` on 3,000 generated bills against a second, simpler calculation.
 * `randomBill` turns a seed into a bill and its preview, and `plainCharges` works out from that
 * preview what each fee should come to, without rounding. Single fees may differ from that by a
 * small margin, but the totals of an update must agree with each other to the cent. A failure
 * names its seed, which is enough to build the same bill again.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { AfterChargeDiscount, ChargeFee, ChargeLine, ChargePreview, RoundingRule } from '../../records';
import type { StoredBill } from './bill-discounts';
import { defaultFeeUpdate } from './default-fee-update';

/** Always the same numbers between 0 and 1. */
function dice(seed: number) {
  const next = () => {
    // The product stays below 2^53 and is therefore exact, so a seed gives the same series on each
    // run.
    seed = (seed * 48_271) % 2_147_483_647;
    return seed / 2_147_483_647;
  };
  const upTo = (most: number) => Math.floor(next() * (most + 1));
  // A value that is listed twice is twice as likely.
  const pick = <T>(values: readonly T[]): T => values[upTo(values.length - 1)]!;
  return { upTo, pick, often: () => next() < 0.7, seldom: () => next() < 0.2 };
}

const cents = (amount = 0) => Math.round(amount * 100);
const total = (amounts: number[]) => amounts.reduce((sum, amount) => sum + amount, 0);

/**
 * Has no id, so a bill on which only this fee comes to anything may go without an update.
 */
const surcharge: ChargeFee = {
  id: null,
  name: 'Table surcharge',
  fee_type: 'service',
  calculation: 'percentage',
  value: 10,
  enabled: 1,
  is_global: 1,
  item_ids: [],
  combo_ids: [],
};

function randomBill(seed: number): { bill: StoredBill; preview: ChargePreview } {
  // All draws of a bill come from one series, so adding, dropping or moving one changes the values
  // drawn after it for the same seed.
  const { upTo, pick, often, seldom } = dice(seed);
  const tax_before_discount = seldom();
  const discountPercent = pick([0, 0, 5, 12.5, 50, 100]);
  const lines = Array.from({ length: 1 + upTo(7) }, (): ChargeLine => {
    const quantity = pick([1, 1, 2, 3, 0.5]);
    const amount = cents(pick([0, upTo(90) * 1_000, upTo(9_999_999) / 100]) * quantity) / 100;
    const combo = seldom();
    return {
      item_id: combo ? null : 1 + upTo(4),
      combo_id: combo ? 1 : null,
      amount,
      quantity,
      taxable: often(),
      discount: cents((amount * discountPercent) / 100) / 100,
    };
  });
  const fees = Array.from({ length: upTo(5) }, (_fee, index): ChargeFee => {
    const calculation = pick(['percentage', 'percentage', 'fixed'] as const);
    return {
      id: index + 1,
      name: `Fee ${index}`,
      fee_type: pick(['tax', 'tax', 'service', 'other', 'tip']),
      calculation,
      value: calculation === 'fixed' ? upTo(900) * 10 : upTo(40) / 2,
      enabled: often(),
      is_global: often(),
      apply_scope: pick(['order', 'order', 'taxable_items']),
      item_ids: seldom() ? [1 + upTo(4)] : [],
      combo_ids: seldom() ? [1] : [],
      selected_by_sales_type: seldom(),
    };
  });
  if (seldom()) fees.push(surcharge);

  // Adds whole cents, since sums of decimals can drift and some checks below are exact.
  const subtotal = total(lines.map(line => cents(line.amount))) / 100;
  const discounted = total(lines.map(line => cents(line.discount))) / 100;
  // Promotions occur only where discounts come before tax, and take at most a third of what the
  // line discounts left.
  const promotionDiscount = tax_before_discount || !seldom() ? 0 : Math.floor((subtotal - discounted) / 3);
  const net = (cents(subtotal) - cents(discounted) - cents(promotionDiscount)) / 100;
  const discount: AfterChargeDiscount = {
    source: 'whole',
    percent: discountPercent,
    item_base: subtotal,
    item_amount: discounted,
    eligible_indexes: lines.map((_line, index) => index),
    breakdown_index: 0,
    charge_amount: 0,
    amount: discounted,
    charge_allocations: [],
  };
  const row = { kind: 'whole', name: 'Discount all', calculation: 'percentage', value: discountPercent } as const;
  return {
    bill: {
      status: 'open',
      subtotal,
      discount_total: discounted + promotionDiscount,
      discount_breakdown: [
        { ...row, amount: discounted, ...(tax_before_discount && { after_charge_discounts: [discount] }) },
      ],
      manual_fee_total: pick([0, 0, 2_500]),
      manual_tip_total: pick([0, 0, 1_000.5]),
      fees: [],
    },
    preview: {
      lines,
      fees,
      subtotal,
      net,
      promotionDiscount,
      deliveryFee: pick([0, 0, 12_000]),
      rules: { tax_before_discount, tax_on_item: seldom(), exclude_delivery_from_tax: often() },
      roundingEnabled: often(),
      roundingRule: { calculation: pick(['floor', 'round', 'ceil']), unit: pick([0.01, 1, 100, 500]) },
    },
  };
}

/** What each fee comes to, worked out line by line and never rounded. */
function plainCharges({ lines, fees, rules, subtotal, promotionDiscount = 0, deliveryFee = 0 }: ChargePreview) {
  // With tax before discount, charges are figured on full prices and the discount comes last.
  const discountsLast = rules!.tax_before_discount;
  const cost = lines.map(line => line.amount - (discountsLast ? 0 : line.discount!));
  // Service charges fill this and taxes read it, so `apply` has to run for the extra fees before
  // it runs for the taxes.
  const serviceOn = lines.map(() => 0);
  const carries = (fee: ChargeFee, line: ChargeLine) =>
    line.combo_id ? fee.combo_ids!.includes(line.combo_id) : fee.item_ids!.includes(line.item_id!);
  const taxes = (fee: ChargeFee, line: ChargeLine) =>
    fee.fee_type === 'tax' && fee.enabled && line.taxable && (fee.is_global || carries(fee, line));
  // Fixed taxes stay out, as a price is split by percentages only.
  const allRates = lines.map(line =>
    total(fees.filter(fee => fee.calculation === 'percentage' && taxes(fee, line)).map(fee => fee.value)),
  );

  // A bound fee goes with the lines that carry it and counts their units; otherwise it applies
  // once to all that it covers.
  const apply = (fee: ChargeFee, bound: boolean, covers: (line: ChargeLine) => unknown) => {
    const covered = [...lines.keys()].filter(index => covers(lines[index]!));
    const over = (amounts: number[]) => total(covered.map(index => amounts[index]!));
    if (!covered.length) return { amount: 0, included: 0 };
    const isTax = fee.fee_type === 'tax';
    const costOfAll = over(cost) || 1;

    // A promotion on the order lowers every line alike, except for fees that single lines carry.
    const wholeOrder = covered.length === lines.length && fee.apply_scope !== 'taxable_items';
    // Some of the lines bear only their part of a promotion: with 30 off a subtotal of 100, lines
    // that cost 40 bear 12, which leaves a base of 28.
    const lowered = wholeOrder ? promotionDiscount : (promotionDiscount * over(cost)) / (subtotal || 1);
    const base = over(cost) - (bound || discountsLast ? 0 : Math.min(lowered, over(cost)));

    const units = bound ? over(lines.map(line => line.quantity)) : 1;
    // A bound fee of 5 on 3 units is 15, but no more than the base; an order fee selected by sales
    // type is charged in full even when the base is lower.
    const fixed = fee.selected_by_sales_type && !bound ? fee.value : Math.min(base, fee.value * units);
    // A line of 115 with taxes of 10% and 5% contains 115 * 10 / 115 = 10 of the first. The factor
    // `base / costOfAll` takes the promotion into account.
    const inPrice = (amount: number, index: number) =>
      (amount * (base / costOfAll) * fee.value) / (100 + allRates[index]!);
    const percentage = isTax && rules!.tax_on_item ? over(cost.map(inPrice)) : (base * fee.value) / 100;
    const amount = fee.calculation === 'fixed' ? fixed : percentage;
    const included = isTax && rules!.tax_on_item ? amount : 0;
    if (fee.fee_type === 'service')
      for (const index of covered) serviceOn[index]! += (amount * cost[index]!) / costOfAll;

    const delivery = !bound && rules!.exclude_delivery_from_tax === false ? deliveryFee : 0;
    // Tax on service and delivery comes on top even when prices contain their tax, so it is left
    // out of `included`.
    const taxedExtras = isTax && fee.calculation === 'percentage' ? over(serviceOn) + delivery : 0;
    return { amount: amount + (taxedExtras * fee.value) / 100, included };
  };

  const extraFees = fees.filter(fee => fee.fee_type !== 'tax');
  return [
    ...extraFees.map(fee => {
      // A switched-off fee drops out for the order but still counts on the lines that carry it. An
      // enabled one applies both ways, and the two amounts add up.
      const onOrder = (line: ChargeLine) => fee.enabled && (fee.apply_scope !== 'taxable_items' || line.taxable);
      const amount = apply(fee, false, onOrder).amount + apply(fee, true, line => carries(fee, line)).amount;
      return { fee, amount, included: 0 };
    }),
    ...fees
      .filter(fee => fee.fee_type === 'tax')
      .map(fee => ({ fee, ...apply(fee, !fee.is_global, line => taxes(fee, line)) })),
  ];
}

test('whatever is ordered, the bill adds up', () => {
  let priced = 0;
  for (let seed = 1; seed <= 3_000; seed++) {
    const { bill, preview } = randomBill(seed);
    const before = JSON.stringify([bill, preview]);
    const update = defaultFeeUpdate(bill, preview);
    assert.equal(JSON.stringify([bill, preview]), before, `${seed}: changed what it was given`);

    const plain = plainCharges(preview);
    if (!update) {
      // No update is right only when each fee with an id comes to less than 2 cents.
      assert.ok(
        plain.every(({ fee, amount }) => !fee.id || amount < 0.02),
        `${seed}: charges are missing`,
      );
      continue;
    }
    priced++;
    // Leaves 3 cents of room because the wanted amounts are unrounded. A missing row counts as 0,
    // so it passes only where the fee is that small.
    const near = (actual = 0, wanted: number, what: string) =>
      assert.ok(Math.abs(actual - wanted) < 0.03, `${seed}: ${what} is ${actual}, not ${wanted}`);
    for (const { fee, amount } of plain)
      near(update.fees.find(row => row.fee_name === fee.name)?.amount, amount, fee.name);
    near(update.included_tax_total, total(plain.map(({ included }) => included)), 'the included tax');

    // Included tax is already in the subtotal, so only the rest raises the bill.
    const added = total(update.fees.map(row => cents(row.amount))) - cents(update.included_tax_total);
    const discount = update.discount_total ?? bill.discount_total;
    // The discount covers the added charges too: with 15 added to 100, a rate of 10% must give
    // 11.5.
    if (preview.rules!.tax_before_discount)
      near(discount, (preview.subtotal + added / 100) * (bill.discount_breakdown![0]!.value / 100), 'the discount');
    const raw = cents(preview.subtotal) - cents(discount) + added;
    assert.equal(
      cents(update.grand_total),
      preview.roundingEnabled ? stepped(raw, preview.roundingRule!) : raw,
      `${seed}`,
    );
    assert.equal(cents(update.grand_total), raw + cents(update.rounding_adjustment), `${seed}`);
    // The three totals together hold the included tax as well; without it they must equal the
    // added charges exactly.
    const charged = cents(update.fee_total) + cents(update.tip_total) + cents(update.tax_total);
    assert.equal(charged - cents(update.included_tax_total), added, `${seed}`);
  }
  // Bills without an update skip the sums above, so too many of them would leave the test with
  // little to prove.
  assert.ok(priced > 2_000, `${priced} bills had charges`);
});

/**
 * Rounds cents to a multiple of the unit: 250 with a unit of 1 has a step of 100 and a rest of 50,
 * so floor gives 200, while round and ceil give 300.
 */
function stepped(amount: number, { calculation, unit }: RoundingRule): number {
  const step = cents(unit);
  const rest = amount % step;
  const up = calculation === 'ceil' ? rest > 0 : calculation === 'round' && rest * 2 >= step;
  return amount - rest + (up ? step : 0);
}
