/*
 * Switches the customer page between its five panels. showCustomerTab settles on one tab, stores
 * it in state.customerTab, marks the buttons, hides the other panels and then runs the chosen
 * tab's entry in OPENED, if it has one. Motion and smooth scrolling are left out for visitors who
 * prefer reduced motion.
 */
import { applyCustomerStoreInfo, identityChoice, refreshReviewEligibility, renderCustomerMembership } from '../parts';
import { type CustomerTab, state } from './menu-state';
import { tellFailure } from './notices';

const PANELS: Record<CustomerTab, string> = {
  order: 'customer-order-panel',
  orders: 'customer-orders-panel',
  membership: 'customer-membership-panel',
  info: 'customer-info-panel',
  reviews: 'customer-reviews-panel',
};

const OPENED: Partial<Record<CustomerTab, () => unknown>> = {
  reviews: () => state.data && refreshReviewEligibility(),
  orders: () => globalThis.NalvoCustomerOrders?.refreshIfStale(),
  membership: () => renderCustomerMembership(),
  // Its offers are the member's own, who may have signed in or taken one since.
  info: () => state.data && applyCustomerStoreInfo(state.data),
};

export function showCustomerTab(tab: string = 'order'): void {
  // Returns before state.customerTab changes, so a guest who presses this keeps the former tab
  // behind the dialog.
  if (tab === 'membership' && !state.member) {
    identityChoice('menu');
    return;
  }
  // A name without a panel falls back to 'order', so PANELS[current] has an element id to look up
  // below.
  const current = (tab in PANELS ? tab : 'order') as CustomerTab;
  state.customerTab = current;
  for (const button of document.querySelectorAll<HTMLElement>('[data-customer-tab]')) {
    const isCurrent = button.dataset['customerTab'] === current;
    button.classList.toggle('active', isCurrent);
    button.setAttribute('aria-selected', String(isCurrent));
  }
  // Must be read before the next line shows the panel; afterwards it would be false each time and
  // the motion would never play.
  const isNew = document.getElementById(PANELS[current])!.hidden;
  for (const [name, id] of Object.entries(PANELS)) document.getElementById(id)!.hidden = name !== current;
  if (isNew) enter(document.getElementById(PANELS[current])!);
  if (current !== 'order') scrollToTop(document.getElementById('customer-tabs')!);
  // An opener may return a promise or a plain value. Promise.resolve takes both, so a rejected
  // refresh still reaches tellFailure.
  Promise.resolve(OPENED[current]?.()).catch(tellFailure);
}

export function scrollToTop(element: Element): void {
  element.scrollIntoView({ behavior: prefersStill() ? 'auto' : 'smooth', block: 'start' });
}

function enter(panel: HTMLElement): void {
  if (prefersStill()) return;
  panel.classList.remove('customer-panel-enter');
  // The browser must see the panel without the class before the motion can begin again.
  void panel.offsetWidth;
  panel.classList.add('customer-panel-enter');
  panel.addEventListener('animationend', () => panel.classList.remove('customer-panel-enter'), { once: true });
}

function prefersStill(): boolean {
  return matchMedia('(prefers-reduced-motion: reduce)').matches;
}
