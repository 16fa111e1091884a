import { idr } from '../../shared/money/rupiah';
import { html, nodesOf, raw } from '../../shared/page/html';
import type { PublicItem, PublicPromotion } from '../../shared/records';
import { state } from '../frame/menu-state';
import { onlineOrderChannel } from '../frame/order-channels';

/** Offers that hold for the way in which the guest orders. */
export function channelPromotions(): PublicPromotion[] {
  const isDelivery = onlineOrderChannel() === 'delivery';
  const { promotions = [] } = state.data ?? {};
  return promotions.filter(({ applies_delivery, applies_outlet }) => (isDelivery ? applies_delivery : applies_outlet));
}

export function promotionForItem({ id }: PublicItem, promotions = channelPromotions()): PublicPromotion | undefined {
  return promotions.find(
    ({ scope, item_selection, item_ids = [] }) =>
      scope === 'order' || item_selection === 'all' || item_ids.some(covered => Number(covered) === id),
  );
}

/** The offers that the dishes in the cart were chosen under. */
export function cartOffers(): PublicPromotion[] {
  const promotions = channelPromotions();
  return state.cart.flatMap(({ item_id }) => promotionForItem({ id: item_id } as PublicItem, promotions) ?? []);
}

/** Without the script that words it, such as where a blocker takes it for advertising, an offer still has its name. */
export function promotionBenefit(promotion: PublicPromotion): string {
  return globalThis.NalvoPromotionPlans?.benefit(promotion, idr) ?? '';
}

/** The offers stand above the dishes; without any, nothing does. */
export function renderPromotionShelf(): void {
  const offers = channelPromotions().map(promotion => {
    const { name, description, scope, minimum_spend } = promotion;
    const terms = description
      ? html`<small data-no-translate>${description}</small>`
      : html`<small><span>${scope === 'item' ? 'Selected menu items' : 'Whole order'}</span> · <span>minimum</span> ${idr(minimum_spend)}</small>`;
    return html`<li><strong>${promotionBenefit(promotion)}</strong><b data-no-translate>${name}</b>${raw(terms)}</li>`;
  });
  const markup = html`<header><h3>Offers available here</h3><p>Applied automatically at checkout</p></header>
    <ul>${raw(offers)}</ul>`;
  const shown = document.getElementById('guest-promotions');
  if (offers.length && shown && drawn.get(shown) === markup) return;
  shown?.remove();
  if (!offers.length) return;
  const shelf = document.createElement('section');
  shelf.id = 'guest-promotions';
  shelf.className = 'offers';
  shelf.setAttribute('aria-label', 'Available promotions');
  shelf.append(nodesOf(markup));
  drawn.set(shelf, markup);
  document.getElementById('guest-menu-head')!.before(shelf);
}

/** What stays the same isn't drawn again: a guest may be scrolling in it. */
const drawn = new WeakMap<Element, string>();
