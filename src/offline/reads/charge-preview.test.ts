/*
 * Compares two ways to the same charges: an order is priced with `quoteOrder`, turned into an open
 * bill, and its charges are worked out again from the saved settings. `defaultFeeUpdate` returning
 * null means that the bill needs no change. The cases mix taxed and untaxed lines, because there
 * it shows whether a promotion was counted on the right ones. One test looks at the amount of a
 * timed line alone.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { defaultFeeUpdate } from '../../shared/prices/charges/default-fee-update';
import type { LocalPricingLine, Order, PosData, Promotion } from '../../shared/records';
import { quoteOrder } from '../quote/order-quote';
import { offlineCheckoutChargePreview } from './charge-preview';

describe('the charges of a placed bill, without the service', () => {
  const free = { marketing_plan: 'buy_x_get_y', buy_quantity: 2, free_quantity: 1 } as const;
  const third = { marketing_plan: 'nth_item_percentage', nth_quantity: 3, value: 50 } as const;
  const each = { marketing_plan: 'minimum_purchase', minimum_repeat: 1, minimum_spend: 20_000, value: 3000 } as const;
  // The first three belong to single lines and the last lowers everything alike, so both ways of
  // counting a promotion are covered.
  const plans: [string, Partial<Promotion>][] = [
    ['free units', free],
    ['every third unit', third],
    ['each full threshold', { ...each, scope: 'order', discount_type: 'fixed' }],
    ['a share of everything', { value: 15 }],
  ];
  for (const [name, plan] of plans)
    test(`stay what they were when it was placed: ${name}`, () => {
      const data = outletWith(plan);
      // Four units for 62,000, enough for each plan: one full group of three units, and three
      // times the minimum of 20,000. Only the first line is taxed, so a share on the wrong line
      // would change the tax.
      const lines = [
        { id: 1, item_id: 1, unit_price: 21_000, quantity: 2, tax_mode: 'store' },
        { id: 2, item_id: 2, unit_price: 10_000, quantity: 2, tax_mode: 'off' },
      ] as unknown as LocalPricingLine[];
      const placed = quoteOrder({ lines, data });
      // Without a promotion on the bill, the comparisons below would prove nothing about it.
      assert.ok(placed.promotions.length);
      const bill = { ...placed, status: 'open', payments: [] } as unknown as Order;
      // As if the outlet had deleted the offer after the bill was placed; the charges must still
      // come out the same.
      const withoutOffer = { ...data, offlineViews: { ...data.offlineViews, promotions: [] } };
      for (const known of [data, withoutOffer])
        assert.equal(defaultFeeUpdate(bill, offlineCheckoutChargePreview(bill, known)), null);
      // A bill from the service doesn't say what a promotion took off each line, so the preview
      // has to work the shares out itself.
      const told = placed.lines.map(({ promotion_discount_amount, ...line }) => line);
      const fromService = { ...bill, lines: told } as unknown as Order;
      assert.equal(defaultFeeUpdate(fromService, offlineCheckoutChargePreview(fromService, data)), null);
    });

  test('take time for what its minutes cost, not for a rounded part of an hour', () => {
    // 88 minutes at 110,000 for 60 come to 161,333.33, charged as 161,333. The quantity of
    // 1.466667 would make it 161,333.37.
    const timed_session = { started_time: 1, ended_time: 2, unit_minutes: 60, rounding: 'minute', charged_minutes: 88 };
    const room = { id: 1, item_id: 1, unit_price: 110_000, quantity: 1.466667, timed_session };
    const { lines } = offlineCheckoutChargePreview({ lines: [room] } as unknown as Order, outletWith({}));
    assert.equal(lines[0]!.amount, 161_333);
  });

  test('stay where single lines and the whole bill are discounted', () => {
    const cake = { id: 1, item_id: 1, unit_price: 100_000, quantity: 1, tax_mode: 'store' };
    const untaxed = { id: 2, item_id: 2, unit_price: 50_000, quantity: 1, tax_mode: 'off' };
    const fifth = { scope: 'order', value: 20 } as const;
    // Each case has a name, the lines, the promotion and the percentage off the whole bill. The
    // name is the assertion's message, as all of them run in one test.
    const cases: [string, object[], Partial<Promotion>, number][] = [
      ['a promotion and a discount on the bill', [cake], fifth, 10],
      ['a promotion for the taxed one', [cake, untaxed], { value: 50, item_ids: [1] }, 0],
      ['a promotion for the untaxed one', [cake, untaxed], { value: 50, item_ids: [2] }, 0],
      ['all of it', [cake, untaxed], fifth, 10],
    ];
    // The tax is tried with both scopes, since a discount on an untaxed line may count differently
    // in each.
    for (const apply_scope of ['order', 'taxable_items'])
      for (const [what, lines, promotion, manual_discount_percent] of cases) {
        const data = outletWith(promotion, { apply_scope });
        const placed = quoteOrder({ lines: lines as LocalPricingLine[], data, meta: { manual_discount_percent } });
        const bill = { ...placed, status: 'open', payments: [] } as unknown as Order;
        // Makes sure that there is a tax to compare; two bills without any would agree too easily.
        assert.ok(placed.tax_total > 0);
        assert.equal(defaultFeeUpdate(bill, offlineCheckoutChargePreview(bill, data)), null, what);
      }
  });
});

/**
 * An outlet with one 10% tax and one running offer. `plan` changes the offer but not its id or
 * name, which are set after it; `more` changes the tax.
 */
function outletWith(plan: Partial<Promotion>, more: object = {}): PosData {
  const running = { store_id: 1, enabled: 1, auto_apply: 1, applies_outlet: 1, allow_other_discounts: 1 } as const;
  // Naming items in the plan is enough to limit the offer to them.
  const chosen = { scope: 'item', item_selection: plan.item_ids ? 'selected' : 'all' } as const;
  const tax = { name: 'PB1', fee_type: 'tax', calculation: 'percentage', value: 10, enabled: 1, is_global: 1 };
  return {
    items: [
      { id: 1, tax_mode: 'store' },
      { id: 2, tax_mode: 'off' },
    ],
    fees: [{ id: 1, ...tax, ...more }],
    itemFees: { data: [] },
    salesSettings: { rules: { discount_all_enabled: true } },
    offlineViews: {
      promotions: [{ ...running, ...chosen, discount_type: 'percentage', value: 0, ...plan, id: 5, name: 'Offer' }],
    },
  } as unknown as PosData;
}
