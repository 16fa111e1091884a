/*
 * Checks the prices that follow from an item, its chosen variants and an option, and the messages
 * for choices that can't be priced. Both tests spread each case into the function's arguments, so
 * the order inside a case matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { selectionError, variantPrices } from './variant-pricing';

const coffee = { sell_price: 20, member_price: 18 };
/**
 * Without a member price of its own, members pay its 25, not the item's 18.
 */
const large = { general_price: 25, member_price: null };
const oatMilk = { price_delta: 5 };

describe('variant prices', () => {
  test('follow from the item and what was chosen for it', () => {
    // In the first case 25 + 5 gives 30 for both. An empty option still replaces the item's
    // prices, which leaves 0 + 5 = 5. An empty text counts as no price, but 0 counts as one.
    const cases: [Parameters<typeof variantPrices>, general: number, member: number][] = [
      [[coffee, [oatMilk, large]], 30, 30],
      [[coffee, { general_price: 25, member_price: 23 }], 25, 23],
      [[coffee, [], { general_price: 15 }], 15, 15],
      [[coffee, [oatMilk], {}], 5, 5],
      [[coffee, [{ price_delta: 2 }, { price_delta: -0.5 }]], 21.5, 19.5],
      [[coffee, [{ price_delta: 3, member_price: 12 }]], 23, 12],
      [[{ ...coffee, effective_sell_price: 16 }], 16, 18],
      [[{ sell_price: 16 }], 16, 16],
      [[coffee, { general_price: '' as unknown as number }], 20, 18],
      [[coffee, { general_price: 0 }], 0, 0],
      [[{ sell_price: 0.1 }, { price_delta: 0.2 }], 0.3, 0.3],
      [[{}], 0, 0],
    ];
    for (const [choice, general, member] of cases)
      assert.deepEqual(variantPrices(...choice), { general, member }, JSON.stringify(choice));
  });

  test('need exactly one choice that sets the price, where any does', () => {
    const twice = 'Choose only one variant that sets the final price.';
    const missing = 'Choose a priced variant before adding this item.';
    // Each case lists the variants offered, then those selected, then the option, which counts as
    // a price of its own.
    const cases: [Parameters<typeof selectionError>, string][] = [
      [
        [
          [large, oatMilk],
          [large, large],
        ],
        twice,
      ],
      [[[large], [large], { general_price: 3 }], twice],
      [[[large, oatMilk], [oatMilk]], missing],
      [[[large], [], { general_price: 3 }], ''],
      [
        [
          [large, oatMilk],
          [large, oatMilk],
        ],
        '',
      ],
      [[[oatMilk], []], ''],
    ];
    for (const [choice, message] of cases) assert.equal(selectionError(...choice), message, JSON.stringify(choice));
  });
});
