/*
 * Works out two discounts of an order: the promotions that apply by themselves and what the
 * cashier takes off the whole bill. Both get the sum of earlier discounts as `discounted` and
 * write their shares into the order's own lines, promotions into `promo` and the bill's discount
 * into `discount`. So the calls have an order: `wholeDiscount` counts on what is left of each line
 * and has to run after `promotionDiscounts`. What they return also tells, in `onCharges`, how the
 * discount may grow over taxes and fees.
 */
import { money, readAmount, spread, sum } from '../../shared/money/money';
import {
  applyPromotions,
  countsUnits,
  type PromotionDiscount,
  repeatsMinimum,
} from '../../shared/prices/applied-promotions';
import { minimumDiscount } from '../../shared/prices/promotion-plans';
import { runningPromotions } from '../../shared/prices/running-promotions';
import type { AppliedPromotion, ItemDiscount, PricedHeader, Promotion } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { type QuotedDiscount, type QuotedOrder, refusal, remaining, takeOff } from './quoted-order';

/**
 * Keeps the whole promotion, because the charges later ask whether it counts units or repeats a
 * minimum, and the bill needs its id.
 */
export interface QuotedPromotion extends QuotedDiscount {
  promotion: Promotion;
}

/** The promotions that apply by themselves; `discounted` is what was taken off before. */
export function promotionDiscounts(order: QuotedOrder, discounted: number): QuotedPromotion[] {
  const { lines, subtotal, header, data, at, timeZone } = order;
  if (header.promotion_disabled) return [];
  const moment = { channel: header.channel, subtotal, at, timeZone };
  const running = runningPromotions(data.offlineViews?.promotions ?? [], moment);
  // Savings of a member price are not part of `discounted`, so the lines are asked as well.
  // Otherwise a promotion that allows no other discounts would still be given on top of a member
  // price.
  const hasOtherDiscounts = discounted > 0 || lines.some(line => Number(line.member_price_savings ?? 0) > 0);
  // `hasEarned` can refuse the whole order, so it is asked only for promotions that have a
  // qualification.
  const isEarned = (promotion: Promotion) => isEarnedByAll(promotion) || hasEarned(header, promotion);
  const applied = applyPromotions(running, { lines, subtotal, discounted, hasOtherDiscounts }, isEarned);
  return applied.map(given => {
    const { promotion, amount, shares } = given;
    // Shares belong to lines by position. They are added, not set, because several promotions may
    // take something off the same line.
    shares.forEach((share, index) => {
      lines[index]!.promo = money(lines[index]!.promo + share);
    });
    const { name, discount_type: calculation, value } = promotion;
    return {
      kind: 'promotion',
      name,
      calculation,
      value,
      amount,
      promotion,
      onCharges: promotionOnCharges(given, subtotal),
    };
  });
}

/** As the bill remembers it. */
export function appliedPromotion({
  promotion,
  amount,
}: Pick<QuotedPromotion, 'promotion' | 'amount'>): AppliedPromotion {
  const { id, name } = promotion;
  // The promotion's own id goes under `id`, with no `promotion_id`. Readers such as `hasEarned`
  // therefore fall back from the second to the first.
  return { id, name, discount_amount: amount };
}

function isEarnedByAll({ qualification_type }: Promotion): boolean {
  // A missing or empty type counts as no condition.
  return (qualification_type || 'none') === 'none';
}

/** Only the service knows what a customer bought before. A placed bill has what it said, a ticket what it was told. */
function hasEarned({ promotions, earned_promotions }: PricedHeader, { id }: Promotion): boolean {
  // An empty list is an answer too: nothing was earned, and the promotion is left out. Only when
  // both lists are missing is the order refused.
  const given = promotions ?? earned_promotions;
  if (!given) throw refusal('This promotion needs an online purchase-history check.');
  return given.some(row => sameId(row.promotion_id ?? row.id, id));
}

/** How a promotion grows where discounts also cover charges. */
export function promotionOnCharges(
  { promotion, base, lines }: PromotionDiscount,
  subtotal: number,
): ItemDiscount | null {
  // Null means that the discount stays as it is and takes nothing off charges. That holds for free
  // units and for what is neither a plain percentage nor a fixed amount off the order.
  const { id, scope, discount_type, value, max_discount = null } = promotion;
  if (countsUnits(promotion)) return null;
  const common = { source: `promotion:${id}`, item_base: base, max_discount, eligible_indexes: lines };
  const repeats = repeatsMinimum(promotion);
  if (discount_type === 'percentage' && !repeats) return { ...common, percent: readAmount(value) };
  if (scope !== 'order' || discount_type !== 'fixed') return null;
  // A repeated minimum depends on the subtotal: with 5,000 for each 50,000, an order of 150,000
  // gets 15,000.
  const requested_value = repeats ? minimumDiscount(promotion, subtotal) : readAmount(value);
  return { ...common, percent: 0, calculation: 'fixed', requested_value };
}

/** What the cashier took off the whole bill, from what everything else left. */
export function wholeDiscount(order: QuotedOrder, discounted: number): QuotedDiscount | null {
  const { lines, eligible, subtotal, rules, header } = order;
  const { whole_discount_fixed, whole_discount_name } = header.checkout_adjustments ?? {};
  const [percent, fixed] = [Number(header.manual_discount_percent ?? 0), Number(whole_discount_fixed ?? 0)];
  // Written as what must hold, so that NaN, for which each comparison is false, is refused as
  // well.
  if (!(percent >= 0 && percent <= 100 && fixed >= 0 && Number.isFinite(fixed)))
    throw refusal('Review the order discount.');
  // Comes before the check of the outlet's rules, so a bill without such a discount passes where
  // these discounts are switched off.
  if (!percent && !fixed) return null;
  // A placed bill keeps what it was given.
  if (!header.promotions && !(rules.discount_all_enabled && eligible.length))
    throw refusal('Whole-order discounts are not available for this bill.');

  // Has to be read before the loop below changes the lines; `base` is what this discount starts
  // from.
  const left = eligible.map(index => remaining(lines[index]!));
  const base = money(sum(left));
  // A fixed amount wins when both are given; the percentage then has no effect.
  const wanted = fixed || (base * percent) / 100;
  // Never more than the eligible lines or the order still cost: 50,000 off a bill of 40,000 takes
  // 40,000.
  const amount = money(Math.max(0, Math.min(wanted, base, subtotal - discounted)));
  const cents = left.map(price => Math.round(price * 100));
  // The weights are whole cents of what each line has left, and the shares add up to the amount: 1
  // off three lines of 1 gives 0.33, 0.34 and 0.33.
  spread(amount, cents).forEach((share, position) => {
    // `position` counts within `eligible`, so it has to be turned back into the line's own index.
    takeOff(lines[eligible[position]!]!, share);
  });
  // Where discounts also cover charges, there may still be some to take.
  if (!amount && !rules.tax_before_discount) return null;

  const common = { source: 'whole', item_base: base, eligible_indexes: eligible };
  return {
    kind: 'whole',
    name: whole_discount_name || 'Discount all',
    calculation: fixed ? 'fixed' : 'percentage',
    value: fixed || percent,
    amount,
    onCharges: fixed ? { ...common, percent: 0, calculation: 'fixed', requested_value: fixed } : { ...common, percent },
  };
}
