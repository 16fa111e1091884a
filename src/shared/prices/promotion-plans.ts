import { type Amount, money, readAmount, sum } from '../money/money';
import type { MarketingPlan, Promotion } from '../records';

/** The plans that an outlet can choose from, with their labels. */
export const PROMOTION_PLANS: readonly (readonly [MarketingPlan, string])[] = /* @__PURE__ */ Object.freeze([
  ['buy_x_get_y', 'Buy (X) Free (X)'],
  ['nth_item_percentage', '(X) Item (%) OFF'],
  ['item_percentage', 'Item (%) Discount'],
  ['minimum_purchase', 'Minimum Purchase Promo'],
]);

/** Older promotions have no plan; theirs is named after what they cover and how: "order_fixed". */
export function promotionPlan(promotion: Partial<Promotion>): string {
  const { marketing_plan, scope, discount_type, minimum_spend } = promotion;
  if (marketing_plan) return marketing_plan;
  if (scope === 'order' && readAmount(minimum_spend) > 0) return 'minimum_purchase';
  return `${scope || 'item'}_${discount_type || 'percentage'}`;
}

/** What the promotion gives, in a few words. */
export function promotionBenefit(promotion: Partial<Promotion>, format: (amount: number) => string = rupiah): string {
  const { marketing_plan, discount_type, buy_quantity, free_quantity, nth_quantity } = promotion;
  const value = Number(promotion.value ?? 0);
  if (marketing_plan === 'buy_x_get_y') return `Buy ${buy_quantity} Free ${free_quantity}`;
  if (marketing_plan === 'nth_item_percentage') return `${value}% OFF every ${nth_quantity} item(s)`;
  if (marketing_plan === 'minimum_purchase' && promotion.minimum_repeat) {
    const limit = promotion.multiply_limit_enabled ? ` (max ${promotion.multiply_limit}×)` : '';
    return `${format(value)} OFF per ${format(Number(promotion.minimum_spend ?? 0))}${limit}`;
  }
  return discount_type === 'fixed' ? `${format(value)} OFF` : `${value}% OFF`;
}

/** What a minimum purchase gives; whether the subtotal reaches it is for the caller to say. */
export function minimumDiscount(promotion: Partial<Promotion>, subtotal: Amount): number {
  const value = readAmount(promotion.value);
  if (!promotion.minimum_repeat) return value;
  const threshold = toCents(promotion.minimum_spend);
  if (threshold <= 0) return 0;
  const repeats = Math.floor(toCents(subtotal) / threshold);
  const limit = promotion.multiply_limit_enabled ? Math.max(1, readAmount(promotion.multiply_limit)) : repeats;
  return money(Math.min(repeats, limit) * value);
}

/** Brings amounts down to a cap in whole cents, none above what it was. */
export function capAllocations(amounts: readonly Amount[], cap: Amount): number[] {
  const wanted = amounts.map(toCents);
  let left = Math.max(0, toCents(cap));
  let open = sum(wanted);
  return wanted.map(cents => {
    const share = open ? Math.min(cents, left, Math.round((left * cents) / open)) : 0;
    open -= cents;
    left -= share;
    return share / 100;
  });
}

function toCents(amount: Amount): number {
  return Math.round(money(amount) * 100);
}

function rupiah(amount: number): string {
  return `Rp${amount.toLocaleString('id-ID')}`;
}
