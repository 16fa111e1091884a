/*
 * Checks `quoteOrder` as a whole, from a request to its totals, lines and breakdown, with nothing
 * mocked. Small builders make lines, promotions, cards and outlet data with usual values that a
 * test overrides where it matters. The time is fixed unless a test gives its own, so that running
 * promotions and birthdays don't depend on the day the tests run. The last test covers orders that
 * have to be refused, and that a refusal leaves the request as it was.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { deepCopy } from '../../shared/deep-copy';
import type {
  BirthdayBenefit,
  CardBenefit,
  LocalPricingLine,
  LocalPricingRequest,
  PosData,
  Promotion,
} from '../../shared/records';
import { quoteOrder } from './order-quote';

/** Noon on Sunday, 4 January 2026, in Jakarta. */
const NOON = Date.parse('2026-01-04T05:00:00Z');

/**
 * `more` is spread last, so it can also replace the three arguments; a custom line gets its
 * `item_id` of null that way.
 */
function line(item_id: number, unit_price: number, quantity = 1, more: object = {}): LocalPricingLine {
  const usual = { item_name: `Item ${item_id}`, topping_total: 0, is_non_discounted: 0, tax_mode: 'store' } as const;
  return { ...usual, item_id, unit_price, quantity, ...more };
}

/**
 * Unless told otherwise, a promotion takes 10% off all items by itself and tolerates other
 * discounts, but has no `stackable`.
 */
function promotion(id: number, more: Partial<Promotion> = {}): Promotion {
  const usual = { store_id: 1, enabled: 1, auto_apply: 1, applies_outlet: 1, allow_other_discounts: 1 } as const;
  const all = { scope: 'item', item_selection: 'all', discount_type: 'percentage' } as const;
  return { ...usual, ...all, id, name: `Promotion ${id}`, value: 10, ...more };
}

const card = (more: Partial<CardBenefit>): CardBenefit => ({
  discount_type: 'percentage',
  discount_percent: 10,
  ...more,
});

/**
 * `rules` go to the sales settings and the rest to the offline views. Discounts of the whole bill
 * are switched on here, as they are refused without that rule.
 */
function dataWith({
  rules = {},
  ...offlineViews
}: {
  rules?: object;
  promotions?: Promotion[];
  birthdayBenefit?: BirthdayBenefit;
}) {
  return { salesSettings: { rules: { discount_all_enabled: true, ...rules } }, offlineViews } as Partial<PosData>;
}

/**
 * The request comes last, so its own `at` replaces noon.
 */
const quote = (request: LocalPricingRequest) => quoteOrder({ at: NOON, ...request });

describe('the quote of an order', () => {
  test('takes the member’s percentage off what the card covers, without toppings', () => {
    const benefit = card({});
    const two = line(1, 15_000, 2, { topping_total: 2_000 });
    // Toppings of 2,000 are part of the unit price and stay out: 10% of 13,000, twice, is 2,600.
    assert.equal(quote({ lines: [two], benefit }).member_card_discount, 2_600);
    const selected = card({ discount_scope: 'selected', discount_item_ids: [7], discount_combo_ids: [8] });
    // Has the id 7 both as item and as combo, while the card names item 7 and combo 8. A combo
    // must not be covered through its item id, so this one gets nothing and its copy with combo 8
    // gets 1,000.
    const combo = line(7, 10_000, 1, { combo_id: 7 });
    // Without an item id there is nothing for a selected list to match.
    const custom = line(0, 10_000, 1, { item_id: null });
    const lines = [
      line(7, 10_000),
      combo,
      { ...combo, combo_id: 8 },
      custom,
      line(7, 10_000, 1, { is_non_discounted: 1 }),
    ];
    const priced = quote({ lines, benefit: selected });
    assert.deepEqual(
      priced.lines.map(({ discount_amount, line_total }) => [discount_amount, line_total]),
      [
        [1_000, 9_000],
        [0, 10_000],
        [1_000, 9_000],
        [0, 10_000],
        [0, 10_000],
      ],
    );
  });

  test('charges an ended session by its minutes, in whole rupiah', () => {
    // 61 minutes at 50,000 for 60 come to 50,833.33, charged as 50,833. The rounded quantity below
    // would make it 50,833.35.
    const timed_session = { started_time: 0, ended_time: 1, unit_minutes: 60, rounding: 'minute', charged_minutes: 61 };
    const room = line(1, 50_000, 1.016667, { timed_session });
    assert.equal(quote({ lines: [room] }).grand_total, 50_833);
  });

  test('spreads a discount of the whole bill to the cent, and never beyond what is left', () => {
    const whole = (whole_discount_fixed: number) => ({ checkout_adjustments: { whole_discount_fixed } });
    // One rupiah over three equal lines can't be split evenly; the odd cent goes to one of them,
    // and the shares still add up to 1.
    const cents = quote({ lines: [line(1, 1), line(2, 1), line(3, 1)], data: dataWith({}), meta: whole(1) });
    assert.deepEqual(
      cents.lines.map(({ discount_amount }) => discount_amount),
      [0.33, 0.34, 0.33],
    );
    // The lines come to 40,000, so only that much of the 50,000 is taken and the total ends at
    // zero.
    const capped = quote({ lines: [line(1, 20_000, 2)], data: dataWith({}), meta: whole(50_000) });
    assert.deepEqual([capped.manual_discount, capped.grand_total], [40_000, 0]);
  });

  test('knows the member’s birthday by the outlet’s calendar', () => {
    const lines = [line(1, 20_000, 3), line(2, 10_000)];
    // Half past midnight on 2 March in Jakarta, but still the afternoon of 1 March in London.
    const at = Date.parse('2026-03-01T17:30:00Z');
    const born = (date_of_birth: string, birthdayBenefit: BirthdayBenefit, timezone?: string) => {
      const given = { lines, data: dataWith({ birthdayBenefit: { active: 1, ...birthdayBenefit } }) };
      const { birthday_discount, birthday_benefit, grand_total } = quote({
        ...given,
        member: { date_of_birth },
        at,
        ...(timezone && { timezone }),
      });
      // The benefit is reported even when it doesn't apply, with `applied` false, so it can be
      // read in each case.
      return [birthday_benefit!.applied, birthday_discount, grand_total];
    };
    const tenth: BirthdayBenefit = { benefit_type: 'percentage', percentage: 10 };
    // The order comes to 70,000: three units of 20,000 and one of 10,000. Without a time zone in
    // the request it is already 2 March.
    assert.deepEqual(born('1990-03-02', tenth), [true, 7_000, 63_000]);
    assert.deepEqual(born('1990-03-02', tenth, 'Europe/London'), [false, 0, 70_000]);
    // One of the three units is free, not the whole line.
    assert.deepEqual(born('1990-03-02', { benefit_type: 'free_item', item_id: 1 }), [true, 20_000, 50_000]);
    // Points count as applied, though they take no money off.
    assert.deepEqual(born('1990-03-02', { benefit_type: 'points', points: 50 }), [true, 0, 70_000]);
    // Someone born on 29 February gets nothing on 2 March of a year without that day.
    assert.deepEqual(born('1992-02-29', tenth), [false, 0, 70_000]);
  });

  test('combines only promotions that may be, the better first', () => {
    // Gives each promotion's id and amount in the order in which they were applied. The usual
    // lines come to 150,000, and `more` may replace them.
    const taken = (promotions: Promotion[], more: Partial<LocalPricingRequest> = {}) => {
      const lines = [line(1, 100_000), line(2, 50_000)];
      const priced = quote({ lines, data: dataWith({ promotions }), ...more });
      return priced.promotions.map(({ id, discount_amount }) => [id, discount_amount]);
    };
    const stackable = 1;
    // Both count on the full 150,000: 20% is 30,000, and the 10% after it is 15,000, not 12,000 of
    // what was left.
    assert.deepEqual(taken([promotion(1, { stackable }), promotion(2, { value: 20, stackable })]), [
      [2, 30_000],
      [1, 15_000],
    ]);
    // The first doesn't stack, so only one can be given. It is the first, though the second would
    // take off 30,000.
    assert.deepEqual(taken([promotion(1), promotion(2, { value: 20, stackable })]), [[1, 15_000]]);
    assert.deepEqual(taken([promotion(1, { max_discount: 4_000 })]), [[1, 4_000]]);
    assert.deepEqual(taken([promotion(1, { item_selection: 'selected', item_ids: [2] })]), [[1, 5_000]]);
    assert.deepEqual(taken([promotion(1)], { meta: { promotion_disabled: true } }), []);
    // Steps aside for the card's discount and also for a member price, which shows only as savings
    // on the line. With neither, it gives its 15,000.
    const alone = [promotion(1, { allow_other_discounts: 0 })];
    assert.deepEqual(taken(alone, { benefit: card({}) }), []);
    assert.deepEqual(taken(alone, { lines: [line(1, 9_000, 1, { member_price_savings: 1_000 })] }), []);
    assert.deepEqual(taken(alone), [[1, 15_000]]);
    const perHundred = { marketing_plan: 'minimum_purchase', scope: 'order', discount_type: 'fixed' } as const;
    // 150,000 holds the minimum of 50,000 three times, so 5,000 is given three times.
    const repeated = promotion(1, { ...perHundred, value: 5_000, minimum_spend: 50_000, minimum_repeat: 1 });
    assert.deepEqual(taken([repeated]), [[1, 15_000]]);
  });

  test('gives free units to what may be a gift', () => {
    const free = { marketing_plan: 'buy_x_get_y', buy_quantity: 2, free_quantity: 1 } as const;
    const selected: Partial<Promotion> = { item_selection: 'selected', item_ids: [1] };
    const gifts: Partial<Promotion> = { gift_item_selection: 'selected', gift_item_ids: [2] };
    // Four units may be discounted, the last line may not. It has the same item as the second
    // line, which shows that a gift passes it over.
    const lines = [line(1, 20_000, 2), line(2, 8_000), line(3, 5_000), line(2, 8_000, 1, { is_non_discounted: 1 })];
    const shares = (more: Partial<Promotion>) =>
      quote({ lines, data: dataWith({ promotions: [promotion(1, { ...free, ...more })] }) }).lines.map(
        ({ promotion_discount_amount }) => promotion_discount_amount,
      );
    // Four units hold one full group of three, and the cheapest unit, at 5,000, is the free one.
    assert.deepEqual(shares({}), [0, 0, 5_000, 0]);
    // With gifts of their own, the two units of item 1 earn one unit of item 2.
    assert.deepEqual(shares({ ...selected, ...gifts }), [0, 8_000, 0, 0]);
    assert.deepEqual(shares(selected), [0, 0, 0, 0], 'two of them earn nothing without a third');
  });

  test('lets discounts also cover taxes and fees where the outlet says so', () => {
    const fees = [
      { id: 1, name: 'PB1', fee_type: 'tax', calculation: 'percentage', value: 10, enabled: 1, is_global: 1 },
    ];
    const promotions = [promotion(5, { value: 20 })];
    // The fees sit beside the sales settings and not in the offline views, so they are added to
    // the outlet data here.
    const data = { ...dataWith({ rules: { tax_before_discount: true }, promotions }), fees } as Partial<PosData>;
    const meta = { manual_discount_percent: 50 };
    const priced = quote({ lines: [line(1, 100_000)], data, meta, benefit: card({}) });
    // 10%, then 20%, then half of 100,000 with its tax of 10,000
    assert.deepEqual(
      [priced.member_card_discount, priced.promotions[0]!.discount_amount, priced.manual_discount],
      [11_000, 19_800, 39_600],
    );
    // The tax stays at 10,000, as on the undiscounted price, and the discounts cover it: 100,000
    // less 70,400 plus 10,000 is 39,600.
    assert.deepEqual([priced.discount_total, priced.tax_total, priced.grand_total], [70_400, 10_000, 39_600]);
    const [first, ...others] = priced.discount_breakdown;
    // The rows are not in the order of calculation: the whole bill's discount counts last but
    // stands before the promotion.
    assert.deepEqual([first!.kind, ...others.map(({ kind }) => kind)], ['member', 'whole', 'promotion']);
    assert.equal(first!.calculation_order, 'after_tax_and_fees');
    // One entry for the single line: the 10,000 of tax that discounts also cover.
    assert.deepEqual(first!.after_charge_base, [10_000]);
    // These are in the order of calculation, and `breakdown_index` leads back to the row of each,
    // which is why the promotion has 2 and the whole bill 1.
    assert.deepEqual(
      first!.after_charge_discounts!.map(({ source, breakdown_index }) => [source, breakdown_index]),
      [
        ['member', 0],
        ['promotion:5', 2],
        ['whole', 1],
      ],
    );
  });

  test('is refused when only the service can tell, or somebody has to correct the order', () => {
    const lines = [line(1, 10_000)];
    const kept = line(1, 10_000, 1, { is_non_discounted: 1 });
    // Has a qualification, and the requests below carry neither kind of earned list, so it can't
    // be decided here.
    const earned = promotion(2, { value: 1, qualification_type: 'same_day_paid_item' });
    const refused: [LocalPricingRequest, RegExp][] = [
      [{ lines, meta: { voucher_code: 'HALO' } }, /online eligibility check/],
      [{ lines: [] }, /Add at least one item/],
      [{ lines: [line(1, -1)] }, /price and quantity/],
      [{ lines: [line(1, 1, 0)] }, /price and quantity/],
      [{ lines: [line(1, Number.NaN)] }, /price and quantity/],
      [{ lines: [{ ...kept, is_gift: 1 }] }, /does not allow a discount/],
      [{ lines: [{ ...kept, manual_discount_percent: 5 }] }, /does not allow a discount/],
      [{ lines: [line(1, 1, 1, { manual_discount_percent: 101 })] }, /item discount/],
      [{ lines, data: dataWith({}), meta: { manual_discount_percent: 101 } }, /order discount/],
      [{ lines, meta: { manual_discount_percent: 5 } }, /not available for this bill/],
      [{ lines: [kept], data: dataWith({}), meta: { manual_discount_percent: 5 } }, /not available for this bill/],
      // Even one that another promotion would have kept out.
      [{ lines, data: dataWith({ promotions: [promotion(1), earned] }) }, /purchase-history check/],
    ];
    for (const [request, message] of refused) {
      // Copied beforehand, since pricing writes into lines while it works: a refusal halfway must
      // not leave traces in the caller's request.
      const before = deepCopy(request);
      assert.throws(() => quote(request), { code: 'LOCAL_PRICE_REVIEW_REQUIRED', message }, String(message));
      assert.deepEqual(deepCopy(request), before);
    }
  });
});
