/*
 * Draws the bar with the cash drawer and pay buttons, and later adjusts the buttons already on the
 * page. Drawing and refreshing take the pay button's state from the same function, so they agree
 * on when it is shown and when it is enabled. The refresh reads the shared ticket state and has to
 * be called after that state changes. It also covers the place and hold buttons, which other views
 * draw.
 */
import { html, type Markup, nodesOf, raw } from '../../shared/page/html';
import { $, $$ } from '../../shell/dom';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline } from '../../subsystems';
import { posSelectedMenuUnavailable } from '../ticket/channel/selected-menu';
import { cashierCheckoutChoices } from '../ticket/checkout-choices';
import { cashierCheckoutBill } from '../ticket/placed-order-rules';
import { isPlacing } from '../ticket/ticket-state';
import { controlIcon } from './control-icons';

export interface DockActionState {
  visible: boolean;
  label: string;
  attribute: string;
  disabled: boolean;
}

/** The drawer and the pay button, wherever a view has them. */
export function cashierDock(active: string, placement: '' | 'bottom' = ''): Markup {
  const drawer = html`<button type="button" class="button" data-pos-drawer aria-label="${tr('Drawer')}">${raw(controlIcon('drawer'))}<span>${tr('Drawer')}</span></button>`;
  return html`<nav class="cashier-dock${placement && ` cashier-dock-${placement}`}" aria-label="${tr('Register shortcuts')}">
    ${raw(can('payments', 'create') && drawer)}
    ${raw(cashierDockPrimaryAction(active))}
  </nav>`;
}

/** Whether there is something to pay now, and whether this person may take money. */
function cashierDockActionState(view: string = state.posView): DockActionState {
  return {
    visible: can('payments', 'create'),
    label: tr('Pay'),
    attribute: 'data-pos-pay',
    disabled: isPlacing() || !hasSomethingToPay(view),
  };
}

/**
 * Lines in the cart decide alone: with one line and `hold_all_items` set the answer is no, even if
 * an open order has a bill. An empty cart falls back to that order, then to the checkout choices
 * of the view.
 */
function hasSomethingToPay(view: string): boolean {
  if (state.cart.length) return !state.cartMeta.hold_all_items && can('orders', 'create');
  return cashierCheckoutBill(state.order) || cashierCheckoutChoices(view).length > 0;
}

function cashierDockPrimaryAction(view: string = state.posView): Markup {
  const { visible, label, disabled } = cashierDockActionState(view);
  if (!visible) return html``;
  // This block is kept apart from `disabled`, so the refresh below has to add the same condition;
  // otherwise a refresh would enable a button that was drawn disabled.
  const locked = (disabled || offline.zazavevoOrderBlocked()) && html` disabled`;
  return html`<button type="button" class="button strong pay" data-pos-pay aria-label="${label}"${raw(locked)}>${raw(controlIcon('pay'))}<span>${label}</span></button>`;
}

/** Brings the pay, place and hold buttons on screen up to date with the ticket. */
export function refreshCashierDockAction(): void {
  // Uses `state.posView`, not the view a dock was drawn for.
  const { visible, disabled } = cashierDockActionState();
  // Permissions can change while a dock is on screen, so the button is removed, updated in place
  // or added again. Updating in place keeps the element, and with it the focus.
  for (const dock of $$('.cashier-dock')) {
    const pay = $<HTMLButtonElement>('[data-pos-pay]', dock);
    if (!visible) pay?.remove();
    else if (pay) pay.disabled = disabled || offline.zazavevoOrderBlocked();
    else dock.append(nodesOf(cashierDockPrimaryAction()));
  }

  const cannotPlace = !state.cart.length || !can('orders', 'create');
  const place = $<HTMLButtonElement>('#review-order');
  if (place) {
    // Holding everything stops placing but not the hold button, which below depends on the cart,
    // the permission and `isPlacing()`.
    const waits = state.submittingOrder || state.cartMeta.hold_all_items || posSelectedMenuUnavailable();
    place.disabled = cannotPlace || !!waits;
    place.setAttribute('aria-busy', String(!!state.submittingOrder));
  }
  for (const hold of $$<HTMLButtonElement>('[data-action="hold-order"]')) hold.disabled = cannotPlace || isPlacing();
}
