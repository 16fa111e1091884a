/*
 * Runs memberBenefitPrice for one item over pairs of a general and a member price, with two kinds
 * of card.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { CardBenefit } from '../records';
import { memberBenefitPrice } from './member-benefit';

test('nobody pays more for being a member', () => {
  const special: CardBenefit = { discount_type: 'member_price', discount_percent: 0 };
  // The percentage comes off the general price, whatever the member price is: 15 000 × 90 / 100 =
  // 13 500.
  const tenth: CardBenefit = { discount_type: 'percentage', discount_percent: 10 };
  const cases: [general: number, member: number, CardBenefit, price: number][] = [
    [20_000, 18_000, special, 18_000],
    // A menu that is cheaper for guests, and says nothing of members.
    [15_000, 18_000, special, 15_000],
    [15_000, 18_000, tenth, 13_500],
  ];
  for (const [general, member, benefit, price] of cases)
    assert.equal(memberBenefitPrice({ general, member }, { kind: 'item', id: 1 }, benefit), price);
});
