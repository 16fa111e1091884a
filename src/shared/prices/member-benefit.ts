import { money } from '../money/money';
import type { CardBenefit, Flag, Member, Order } from '../records';
import type { PricePair } from './variant-pricing';

/** What members who pay no special price have. */
export const NO_BENEFIT: CardBenefit = { discount_type: 'none', discount_percent: 0 };

/** What a member's card does to prices. */
export function benefitOf(member: Member | undefined): CardBenefit {
  if (!member) return NO_BENEFIT;
  return {
    discount_type: member.card_discount_type ?? 'none',
    discount_percent: Number(member.card_discount_percent ?? 0),
    discount_scope: member.card_discount_scope ?? 'all',
    discount_item_ids: member.card_discount_item_ids ?? [],
    discount_combo_ids: member.card_discount_combo_ids ?? [],
  };
}

/** Whose card counts on a bill: a cashier may have taken off what it saves. */
export function pricedMember({
  member_id,
  member_card_discount_type: benefit,
}: Pick<Order, 'member_id' | 'member_card_discount_type'>): number | string | null {
  return benefit === 'none' ? null : (member_id ?? null);
}

interface Product {
  kind: 'item' | 'combo';
  id: number;
  is_non_discounted?: Flag | undefined;
}

/** What a customer with this benefit pays. */
export function memberBenefitPrice({ general, member }: PricePair, product: Product, benefit: CardBenefit): number {
  const { kind, id } = product;
  const applies = kind === 'combo' ? benefitApplies(benefit, null, id) : benefitApplies(benefit, id);
  if (product.is_non_discounted || !applies) return general;
  if (benefit.discount_type === 'member_price') return member;
  if (benefit.discount_type === 'percentage') return money((general * (100 - benefit.discount_percent)) / 100);
  return general;
}

/** Whether a card covers an item, or a combo. */
export function benefitApplies(
  benefit: CardBenefit | null | undefined,
  itemId: number | null | undefined,
  comboId?: number | null,
): boolean {
  if (benefit?.discount_scope !== 'selected') return true;
  const id = Number(comboId) || Number(itemId);
  const ids = Number(comboId) ? benefit.discount_combo_ids : benefit.discount_item_ids;
  return Boolean(id && ids?.some(covered => Number(covered) === id));
}
