import { money, readAmount } from '../../../shared/money/money';
import { pricedMember } from '../../../shared/prices/member-benefit';
import { runningPromotions } from '../../../shared/prices/running-promotions';
import type { AppliedPromotion, Order, OrderLine, OrderPreview, PosData, Promotion } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { currentTimeZone } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { offline } from '../../../subsystems';
import { billOffersToCheck } from './earned-offers';
import { localPricingLines, repriceLocalOrder } from './local-pricing-lines';

/**
 * What the ticket's lines bring to the placed bill that they go to: the bill with them, less the bill. Offers, fixed
 * fees and the rounding go by all of it.
 */
export function addedToBill(bill: Order, data: PosData): OrderPreview {
  const isOpen = !readAmount(bill.paid_total);
  const { member_card_discount_type: _ofNobody, ...others } = bill;
  const joined = { ...others, member_id: (isOpen && Number(state.cartMeta.member_id)) || null };
  const order: Order = bill.member_id ? { ...bill } : joined;
  const { lines: before = [] } = order;
  const all = [...before, ...newLines(order)];
  const priced = (lines: OrderLine[], more: Partial<Order> = {}) =>
    repriceLocalOrder({ ...order, ...more }, lines, undefined, data);
  const notes = {
    ended_promotions: endedPromotions(bill, data.offlineViews?.promotions),
    unchecked_promotions: billOffersToCheck(order, all, data),
  };
  if (!bill.vouchers?.length && !bill.coupons?.length) return { ...difference(priced(all), bill), ...notes };
  // What codes take off is for the service to say.
  const withoutCodes = { vouchers: [], coupons: [] };
  return { ...difference(priced(all, withoutCodes), priced(before, withoutCodes)), ...notes };
}

/** What lowers the bill and has ended since: priced anew, the bill loses it. */
export function endedPromotions(bill: Order, offers: readonly Promotion[] = []): AppliedPromotion[] {
  const { channel, promotions = [] } = bill;
  const at = offline.trustedClockNow();
  // A bill that falls below an offer's minimum loses it as well, but that offer goes on.
  const moment = { channel, subtotal: Number.POSITIVE_INFINITY, at, timeZone: currentTimeZone() };
  const running = runningPromotions(offers, moment);
  return promotions.filter(({ promotion_id, id }) => !rowById(running, promotion_id ?? id));
}

export function endedText({ name = '', discount_amount }: AppliedPromotion): string {
  return trAbout(name || tr('Promotion'), `{x} has ended. This bill loses its ${idr(discount_amount)}.`);
}

/** The ticket's own discount is for what is on it. */
function newLines(order: Order): OrderLine[] {
  const manual_discount_percent = Number(state.cartMeta.manual_discount_percent || 0);
  const lines = localPricingLines(state.cart, pricedMember(order)).map(line => ({ ...line, manual_discount_percent }));
  return lines as unknown as OrderLine[];
}

function difference(after: Order, before: Order): OrderPreview {
  const more = (amountOf: (order: Order) => number) => money(amountOf(after) - amountOf(before));
  return {
    subtotal: more(({ subtotal }) => readAmount(subtotal)),
    discount_total: more(({ discount_total }) => readAmount(discount_total)),
    fee_total: more(({ fee_total }) => readAmount(fee_total)),
    tax_added_total: more(taxOnTop),
    included_tax_total: more(({ included_tax_total }) => readAmount(included_tax_total)),
    tip_total: more(({ tip_total }) => readAmount(tip_total)),
    rounding_adjustment: more(({ rounding_adjustment }) => readAmount(rounding_adjustment)),
    grand_total: more(({ grand_total }) => readAmount(grand_total)),
    promotions: after.promotions ?? [],
  };
}

function taxOnTop({ tax_total, included_tax_total }: Order): number {
  return readAmount(tax_total) - readAmount(included_tax_total);
}
