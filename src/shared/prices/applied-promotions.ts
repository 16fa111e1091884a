import { money, readAmount, spread, sum } from '../money/money';
import { unitsOf } from '../quantity';
import type { OrderLine, Promotion } from '../records';
import { sameId } from '../row-by-id';
import { capAllocations, minimumDiscount } from './promotion-plans';
import { quantityDiscount } from './quantity-promotions';

/** A line that promotions may touch. */
export interface PromotedLine
  extends Pick<OrderLine, 'quantity' | 'timed_session' | 'item_id' | 'combo_id' | 'option_id' | 'is_non_discounted'> {
  /** What it costs, and what is off that already. */
  base: number;
  discount: number;
}

export interface PromotedOrder {
  lines: readonly PromotedLine[];
  subtotal: number;
  /** What the member's card, single items and the birthday take off. */
  discounted: number;
  /** One of those does, or a member's special price. */
  hasOtherDiscounts: boolean;
}

export interface PromotionDiscount {
  promotion: Promotion;
  amount: number;
  /** What its lines still cost before it. */
  base: number;
  /** The positions of the lines that it covers. */
  lines: number[];
  /** What it takes off each line of the order. */
  shares: number[];
}

/**
 * What promotions take off an order: those that tolerate no other first, then the higher value. Whether the customer
 * has earned one is for the caller to say.
 */
export function applyPromotions(
  running: readonly Promotion[],
  order: PromotedOrder,
  isEarned: (promotion: Promotion) => boolean,
): PromotionDiscount[] {
  const applied: PromotionDiscount[] = [];
  for (const promotion of [...running].sort(byPrecedence)) {
    if (!isEarned(promotion)) continue;
    if (order.hasOtherDiscounts && !promotion.allow_other_discounts) continue;
    const together = [promotion, ...applied.map(({ promotion: earlier }) => earlier)];
    if (applied.length && together.some(({ stackable }) => !stackable)) continue;
    const given = discountOf(promotion, order, applied);
    if (given.amount > 0) applied.push(given);
  }
  return applied;
}

function byPrecedence(a: Promotion, b: Promotion): number {
  return Number(a.stackable ?? 0) - Number(b.stackable ?? 0) || Number(b.value) - Number(a.value) || a.id - b.id;
}

/** It gives away whole units, or some at a better price. */
export function countsUnits({ marketing_plan }: Promotion): boolean {
  return marketing_plan === 'buy_x_get_y' || marketing_plan === 'nth_item_percentage';
}

/** Every full threshold earns its amount again. */
export function repeatsMinimum({ marketing_plan, minimum_repeat }: Promotion): boolean {
  return marketing_plan === 'minimum_purchase' && Boolean(minimum_repeat);
}

function discountOf(promotion: Promotion, order: PromotedOrder, applied: PromotionDiscount[]): PromotionDiscount {
  const lines = coveredLines(promotion, order.lines);
  const remaining = lines.map(index => {
    const { base, discount } = order.lines[index]!;
    return money(Math.max(0, base - discount - sum(applied.map(({ shares }) => shares[index]!))));
  });
  const units = countsUnits(promotion) ? unitDiscounts(promotion, order.lines, lines, remaining) : null;
  const wanted = units ? sum(units) : amountOf(promotion, order, lines);

  const base = money(sum(remaining));
  const open = order.subtotal - order.discounted - sum(applied.map(({ amount }) => amount));
  const most = readAmount(promotion.max_discount) || Number.POSITIVE_INFINITY;
  const amount = money(Math.max(0, Math.min(wanted, most, base, open)));

  const cents = remaining.map(left => Math.round(left * 100));
  const allocated = units ? capAllocations(units, amount) : spread(amount, cents);
  const shares = order.lines.map((_line, index) => allocated[lines.indexOf(index)] ?? 0);
  return { promotion, amount, base, lines, shares };
}

/** Later promotions don't shrink a percentage: each counts on what the other discounts left. */
function amountOf(promotion: Promotion, { lines, subtotal }: PromotedOrder, covered: number[]): number {
  if (repeatsMinimum(promotion)) return minimumDiscount(promotion, subtotal);
  const value = readAmount(promotion.value);
  if (promotion.discount_type !== 'percentage') return value;
  return (sum(covered.map(index => Math.max(0, lines[index]!.base - lines[index]!.discount))) * value) / 100;
}

/** With gifts that are chosen apart, every line may hold one. */
function coveredLines(promotion: Promotion, lines: readonly PromotedLine[]): number[] {
  const isGiftPlan = choosesGifts(promotion);
  return [...lines.keys()].filter(index => {
    const line = lines[index]!;
    return isGiftPlan || (mayDiscount(promotion, line) && isSelected(promotion, line));
  });
}

function unitDiscounts(
  promotion: Promotion,
  lines: readonly PromotedLine[],
  covered: number[],
  remaining: number[],
): number[] {
  const { gift_item_selection, gift_item_ids } = promotion;
  const rows = covered.map((index, position) => {
    const line = lines[index]!;
    const isGift = gift_item_selection !== 'selected' || names(gift_item_ids, line.item_id);
    return {
      quantity: unitsOf(line),
      remaining: remaining[position]!,
      purchaseEligible: isSelected(promotion, line),
      giftEligible: isGift && mayDiscount(promotion, line),
    };
  });
  return quantityDiscount(promotion, rows);
}

function choosesGifts({ marketing_plan, gift_item_selection }: Promotion): boolean {
  return marketing_plan === 'buy_x_get_y' && Boolean(gift_item_selection);
}

function mayDiscount({ discount_non_discounted }: Promotion, line: PromotedLine): boolean {
  return Boolean(discount_non_discounted) || !line.is_non_discounted;
}

function isSelected({ scope, item_selection, item_ids, option_ids }: Promotion, line: PromotedLine): boolean {
  if (scope === 'order' || item_selection === 'all') return true;
  return !line.combo_id && (names(item_ids, line.item_id) || names(option_ids, line.option_id));
}

function names(ids: readonly number[] | undefined, id: number | null | undefined): boolean {
  return Boolean(id && ids?.some(listed => sameId(listed, id)));
}
