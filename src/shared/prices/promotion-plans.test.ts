/*
 * Tests how promotions become amounts and texts. Quantity plans give one discount for each line, a
 * minimum purchase gives a single amount, and capAllocations shrinks a list of amounts to a limit.
 * The builders at the top make promotions and lines with just the fields that the cases need.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Promotion } from '../records';
import { capAllocations, minimumDiscount, promotionBenefit, promotionPlan } from './promotion-plans';
import { type QuantityLine, quantityDiscount } from './quantity-promotions';

const buy = (buy_quantity: number, free_quantity: number): Partial<Promotion> => ({
  marketing_plan: 'buy_x_get_y',
  buy_quantity,
  free_quantity,
});
const half = (nth_quantity: number): Partial<Promotion> => ({
  marketing_plan: 'nth_item_percentage',
  nth_quantity,
  value: 50,
});
/**
 * What remains is the whole line's amount, not a unit price: 3 at 10 000 make 30 000. The text is
 * searched for two words, so a line can be bought and gift at once.
 */
const line = (quantity: number, price: number, eligible = ''): QuantityLine => ({
  quantity,
  remaining: quantity * price,
  purchaseEligible: eligible.includes('bought'),
  giftEligible: eligible.includes('gift'),
});

describe('promotion plans', () => {
  test('discount the units that they count', () => {
    const gifts = { gift_item_selection: 'all' } as const;
    // In the case across lines the units cost 10 000, 10 000, 10 000 and 8 000; the second and
    // fourth are halved, which gives 5 000 and 4 000.
    const cases: [string, Partial<Promotion>, QuantityLine[], number[]][] = [
      ['the cheapest unit is free', buy(2, 1), [line(3, 10_000), line(2, 6_000)], [0, 6_000]],
      ['of equals, the first', buy(1, 1), [line(1, 5_000), line(1, 5_000)], [5_000, 0]],
      ['counted on across lines', half(2), [line(3, 10_000), line(1, 8_000)], [5_000, 4_000]],
      ['free lines don’t count', half(2), [line(1, 10_000), line(1, 0), line(1, 8_000)], [0, 0, 4_000]],
      ['no unit earns itself', { ...buy(1, 1), ...gifts }, [line(2, 9_000, 'bought gift')], [9_000]],
      ['nor does a third', { ...buy(1, 1), ...gifts }, [line(3, 9_000, 'bought gift')], [9_000]],
      ['a gift apart', { ...buy(2, 1), ...gifts }, [line(2, 20_000, 'bought'), line(1, 15_000, 'gift')], [0, 15_000]],
      ['half units don’t count', buy(1, 1), [line(2.5, 10_000)], [10_000]],
      ['no such quantity', buy(0, 1), [line(4, 10_000)], [0]],
      ['another plan', { marketing_plan: 'item_percentage', value: 10 }, [line(4, 10_000)], [0]],
    ];
    for (const [what, promotion, lines, amounts] of cases)
      assert.deepEqual(quantityDiscount(promotion, lines), amounts, what);
  });

  test('repeat a discount for each full threshold', () => {
    const repeating = { value: 10, minimum_spend: 50, minimum_repeat: true };
    const limited = { ...repeating, multiply_limit_enabled: true };
    // Only full thresholds count: 175 / 50 gives 3 repeats, so 30. A limit of 0 still allows one.
    // The last case needs the count in cents: 30 / 10 is 3, while 0.3 / 0.1 falls just below 3 in
    // floating point and would round down to 2.
    const cases: [Partial<Promotion>, subtotal: number, discount: number][] = [
      [{ value: 10, minimum_spend: 50 }, 175, 10],
      [repeating, 175, 30],
      [{ ...limited, multiply_limit: 2 }, 175, 20],
      [{ ...limited, multiply_limit: 0 }, 175, 10],
      [{ ...repeating, minimum_spend: 0 }, 175, 0],
      [{ ...repeating, minimum_spend: 0.1 }, 0.3, 30],
    ];
    for (const [promotion, subtotal, discount] of cases)
      assert.equal(minimumDiscount(promotion, subtotal), discount, JSON.stringify(promotion));
  });

  test('are cut down to a cap', () => {
    assert.deepEqual(capAllocations([6_000, 4_000], 5_000), [3_000, 2_000]);
    // Each share is taken from what is left: round(2 × 1 / 3) is 1 cent, round(1 × 1 / 2) is 1
    // again, and the third gets nothing. Rounding each share on its own would give 3 cents.
    assert.deepEqual(capAllocations([0.01, 0.01, 0.01], 0.02), [0.01, 0.01, 0]);
    // A cap above the sum raises nothing, and the zero amount gets 0 although no open sum is left
    // to divide by.
    assert.deepEqual(capAllocations([6_000, 0], 9_000), [6_000, 0]);
    assert.deepEqual(capAllocations([6_000, 4_000], 0), [0, 0]);
  });

  test('have a name and a short text', () => {
    const perSpend = { marketing_plan: 'minimum_purchase', minimum_repeat: 1, minimum_spend: 50_000 } as const;
    // Without a marketing_plan the name is derived, with item and percentage as defaults. The text
    // goes by marketing_plan itself, so the order with a minimum of 1 is named minimum_purchase
    // but reads plainly 5% OFF.
    const cases: [Partial<Promotion>, name: string, text: string][] = [
      [buy(2, 1), 'buy_x_get_y', 'Buy 2 Free 1'],
      [half(3), 'nth_item_percentage', '50% OFF every 3 item(s)'],
      [
        { ...perSpend, value: 10_000, multiply_limit_enabled: 1, multiply_limit: 3 },
        'minimum_purchase',
        'Rp10.000 OFF per Rp50.000 (max 3×)',
      ],
      [{ scope: 'order', minimum_spend: 0, discount_type: 'fixed', value: 5_000 }, 'order_fixed', 'Rp5.000 OFF'],
      [{ scope: 'order', minimum_spend: 1, value: 5 }, 'minimum_purchase', '5% OFF'],
      [{ value: 12.5 }, 'item_percentage', '12.5% OFF'],
    ];
    for (const [promotion, name, text] of cases) {
      assert.equal(promotionPlan(promotion), name);
      assert.equal(promotionBenefit(promotion), text);
    }
  });
});
