/*
 * Reduces a menu reply to what the store info panel shows: the outlet's facts, a price range and
 * one list of offers. Cards and coupons of different shapes become the same StoreOffer, so the
 * markup needn't know where one came from. Nothing here touches the page or changes the reply.
 */
import type {
  CardOffer,
  OutletInfo,
  OutletPublicInfo,
  PublicCard,
  PublicCoupon,
  PublicMenuReply,
} from '../../shared/records';

/** A card or a coupon that a member has or can have. */
export interface StoreOffer {
  /**
   * The card type's number for a card, the public id for a coupon; claimOffer gets it back as
   * text.
   */
  id: string | number;
  type: 'card' | 'coupon';
  name: string;
  /** In English, or with an amount: the markup finishes it. */
  benefit: OfferBenefit;
  owned: boolean;
}

export type OfferBenefit = { percent: number } | { amount: number } | { words: string };

export interface StoreModel {
  outlet: OutletPublicInfo;
  info: Partial<OutletInfo>;
  cards: StoreOffer[];
  /** None without a price. */
  minimum: number | null;
  /**
   * Can be set by the outlet while the minimum is null, as each limit is found separately.
   */
  maximum: number | null;
}

/** What an outlet tells about itself, taken from its menu. */
export function model(data: PublicMenuReply): StoreModel {
  const outlet = data.ordering_rules?.outlet ?? {};
  const info: Partial<OutletInfo> = outlet.info ?? {};
  // Missing prices are dropped before Number, which would turn null into 0 and make that the
  // minimum.
  const prices = [...(data.items ?? []), ...(data.combos ?? [])]
    .map(({ display_price, sell_price }) => display_price ?? sell_price)
    .filter(price => price !== null && price !== undefined)
    .map(Number)
    .filter(price => Number.isFinite(price) && price >= 0);
  // The outlet's own limits go first, each by itself. The length check avoids the Infinity that
  // Math.min gives for an empty list.
  return {
    outlet,
    info,
    cards: offersOf(data),
    minimum: info.price_min ?? (prices.length ? Math.min(...prices) : null),
    maximum: info.price_max ?? (prices.length ? Math.max(...prices) : null),
  };
}

function offersOf({ member_cards = [], available_member_cards = [], coupons = [] }: PublicMenuReply): StoreOffer[] {
  const own = member_cards.filter(({ active, eligible }) => isNotFalse(active) && isNotFalse(eligible));
  // The member's own cards come first, then the cards on offer, then coupons that are claimed or
  // can be.
  return [
    ...own.map(card => cardOffer(card.card_type_id, card, true)),
    ...available_member_cards.map(card => cardOffer(card.id, card, !!card.owned)),
    ...coupons
      .filter(({ has_active_claim, can_claim }) => has_active_claim || can_claim)
      .map(coupon => {
        const { public_id: id, name, has_active_claim } = coupon;
        return { id, type: 'coupon' as const, name, benefit: couponBenefit(coupon), owned: !!has_active_claim };
      }),
  ];
}

function couponBenefit({ discount_type, value }: PublicCoupon): OfferBenefit {
  if (discount_type === 'complimentary') return { words: 'FREE ITEM' };
  return discount_type === 'percentage' ? { percent: Number(value) } : { amount: Number(value) };
}

/**
 * A missing flag counts as yes; only false and 0 turn a card off.
 */
function isNotFalse(flag: unknown): boolean {
  return flag !== false && flag !== 0;
}

function cardOffer(id: number, card: Partial<PublicCard & CardOffer>, owned: boolean): StoreOffer {
  const { discount_type, discount_percent, prepaid_enabled } = card;
  // These words are used only when the card gives no percentage; a member price goes before stored
  // value.
  const words = discount_type === 'member_price' ? 'Member price' : prepaid_enabled ? 'Stored value' : 'Member card';
  const benefit = discount_type === 'percentage' ? { percent: Number(discount_percent) } : { words };
  return { id, type: 'card', name: card.card_name ?? card.name ?? '', benefit, owned };
}
