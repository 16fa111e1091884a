import { money } from '../../shared/money/money';
import type { Channel, CustomerOrderRow, GuestCartLine, PublicCoupon, PublicMenuReply } from '../../shared/records';

const USUAL_TIPS = [5, 10, 15];

/** The tips that the outlet offers, in percent; none where it takes none from guests. */
export function offeredTips({ checkout }: PublicMenuReply): number[] {
  if (checkout?.customer_tipping_enabled !== true) return [];
  return Array.isArray(checkout.tip_percentages) ? checkout.tip_percentages : USUAL_TIPS;
}

export function tipOf(subtotal: number, percent: number): number {
  return money((subtotal * percent) / 100);
}

/** The member's claimed coupons that this order can use now. */
export function matchingCoupons(
  coupons: readonly PublicCoupon[] = [],
  channel: Channel | null,
  cart: readonly GuestCartLine[],
): PublicCoupon[] {
  const covers = ({ scope, item_ids = [] }: PublicCoupon) =>
    scope !== 'item' || cart.some(({ item_id }) => !!item_id && item_ids.map(Number).includes(Number(item_id)));
  return coupons.filter(coupon => {
    const applies = channel === 'delivery' ? coupon.applies_delivery : coupon.applies_outlet;
    return coupon.has_active_claim && coupon.available_now && applies && covers(coupon);
  });
}

/** Whether a coupon can still be ticked beside those that are. */
export function mayJoin(coupon: PublicCoupon, ticked: readonly PublicCoupon[]): boolean {
  return !ticked.length || [coupon, ...ticked].every(({ combine_coupons }) => !!combine_coupons);
}

export interface Checkout {
  channel: Channel | null;
  isClosed: boolean;
  isMember: boolean;
  addToOrder: CustomerOrderRow | null;
  unpaidOrder: CustomerOrderRow | null;
  pendingRequest: CustomerOrderRow | null;
  /** How much more a delivery needs. */
  missing: number;
  /** Only deliveries are paid here, and need a place. */
  isPaymentChosen: boolean;
  isPlaceConfirmed: boolean;
}

/** Whether the order can be sent as it stands. The tray says why not. */
export function canSend(checkout: Checkout): boolean {
  const { channel, isClosed, addToOrder, unpaidOrder, pendingRequest } = checkout;
  if (!channel || isClosed || pendingRequest || (unpaidOrder && !addToOrder)) return false;
  if (channel !== 'delivery') return true;
  return checkout.isMember && checkout.missing <= 0 && checkout.isPaymentChosen && checkout.isPlaceConfirmed;
}
