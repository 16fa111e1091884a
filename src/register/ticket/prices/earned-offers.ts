import type { AppliedPromotion, Order, OrderLine, PosData } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { trAbout } from '../../../shell/texts/language';
import { offline } from '../../../subsystems';
import { cartPricingKey } from './cart-preview';
import { localCartQuote, repriceLocalOrder } from './local-pricing-lines';

// Some offers ask for an earlier purchase. Only the service knows who has made it; without a member, nobody can have.

/** What the service gives the ticket in hand, if it was asked. */
export function servedOffers(): AppliedPromotion[] {
  const { cartPreview } = state;
  return (cartPreview?.data && cartPreview.key === cartPricingKey() && cartPreview.data.promotions) || [];
}

/** What the ticket in hand gets as well if its member has earned it. */
export function ticketOffersToCheck(data: PosData): AppliedPromotion[] {
  const price = (earned: AppliedPromotion[]) => localCartQuote(data, undefined, earned).promotions;
  try {
    return offersToCheck(data, state.cartMeta.member_id, price);
  } catch {
    // Its lines have to be corrected first.
    return [];
  }
}

/** The same for a placed bill that gets these lines; what the service has given it, it keeps. */
export function billOffersToCheck(
  { promotions = [], ...bill }: Order,
  lines: OrderLine[],
  data: PosData = offline.offlineData()!,
): AppliedPromotion[] {
  const codes = { vouchers: [], coupons: [] };
  const price = (earned: AppliedPromotion[]) => {
    const asked = { ...bill, ...codes, promotions: [...promotions, ...earned] };
    return repriceLocalOrder(asked, lines, undefined, data).promotions!;
  };
  const given = promotions.map(({ promotion_id, id }) => Number(promotion_id ?? id));
  return offersToCheck(data, bill.member_id, price).filter(({ id }) => !given.includes(Number(id)));
}

function offersToCheck(
  { offlineViews }: PosData,
  memberId: number | string | null | undefined,
  price: (earned: AppliedPromotion[]) => AppliedPromotion[],
): AppliedPromotion[] {
  const asking = (offlineViews?.promotions ?? []).filter(
    ({ qualification_type }) => (qualification_type || 'none') !== 'none',
  );
  if (!Number(memberId) || !asking.length) return [];
  return price(asking.map(({ id }) => ({ id, discount_amount: 0 }))).filter(({ id }) => rowById(asking, id));
}

export function uncheckedText({ name = '' }: AppliedPromotion): string {
  return trAbout(name, "{x} can't be checked without the network. This order goes without it.");
}
