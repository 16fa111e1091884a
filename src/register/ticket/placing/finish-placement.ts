import type { Order } from '../../../shared/records';
import { showBirthdayCelebration } from '../../../shell/dialogs/birthday-celebration';
import { afterDialogs, isDialogOpen } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { printPlacedKitchenLines } from '../../deeds/placed-kitchen-print';
import { openRegisterView } from '../../frame/register-navigation';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { publishCustomerOrder } from '../display/customer-display-publishing';
import { finishCurrentTicketDraft } from '../drafts/ticket-draft';
import { selectBill } from '../open-bill';
import { paintCartPanel } from '../panel/ticket-panel';
import { beginTicket, clearPlacedLines, headerOf } from '../ticket-in-hand';
import type { LeftTicket } from './left-tickets';
import { payPlacedTicket } from './pay-placed-ticket';
import { placedCopies, showPlacedLabels } from './placed-order-prints';

/** How an order is placed, beside what is on it. */
export interface PlacementOptions {
  /** Prints no bill, and no payment follows. */
  hold: boolean;
  /** Goes on to the payment. */
  checkout: boolean;
  kitchenWindow: Window | null;
  /** Whether the cashier still has the view before them in which they placed it. */
  inView: () => boolean;
}

interface FinishedPlacement extends PlacementOptions {
  /** The lines went to a bill that was there before. */
  appended: boolean;
  /** The cashier has another ticket in hand by now. */
  left?: LeftTicket | undefined;
}

/** After the service took the ticket: the copies that the outlet wants, and on to the next customer or the payment. */
export async function finishPlacement(
  order: Order,
  { hold, checkout, kitchenWindow, inView, appended, left }: FinishedPlacement,
): Promise<void> {
  finishCurrentTicketDraft(left?.draft);
  if (!left) clearPlacedLines(order);
  // What is to be paid stays in sight until the payment opens.
  if (!left && !checkout) paintCartPanel();
  const profile = state.cashierProfile;
  orders.invalidatePosTransactionData();
  void refreshNotificationCount(true);

  const queued = isQueued(order);
  const rules = profile?.print_rules;
  const showsLabels = !!rules?.auto_item_label_after_place && !!rules.ticket_print_preview;
  const kitchen = printPlacedKitchenLines(order, kitchenWindow, {
    copies: placedCopies(order, hold, profile),
    ...(showsLabels && { stickerIds: [] }),
  });
  // The next customer needn't wait for the kitchen's printers, unless its tickets take a window of the browser's.
  if (queued || checkout || kitchenWindow || state.route !== 'pos') await kitchen;
  const showLabels = () => showsLabels && showPlacedLabels(order);

  if (left || !inView()) {
    if (!left) beginTicket(undefined, false);
    tellLate(order, appended);
    afterDialogs(showLabels);
    return;
  }

  if (checkout && !hold) {
    if (!queued) {
      showLabels();
      const pay = () => payPlacedTicket(order, () => tellPlaced(order, appended));
      return isDialogOpen() ? afterDialogs(() => void pay()) : pay();
    }
    if (offline.localFirstEnabled()) leaveOpenToPay(order);
    else {
      beginTicket(undefined, false);
      // Its payment is one press away, and not that of the bill that was looked at before.
      showInOrders(order);
      toast(`${order.order_number} changes are stored on this POS.`, 'error');
      openRegisterView('orders');
    }
    showLabels();
    return;
  }
  publishCustomerOrder(order, 'placed');
  beginTicket(undefined, false);
  showInOrders(order);
  tellPlaced(order, appended);
  openRegisterView(placedOrderView(order));
  // At the address before, they would close with its screen.
  showLabels();
  afterDialogs(() => showBirthdayCelebration(order));
}

/** Whoever has gone on meanwhile reads the notice, and keeps the view that they chose: only its lists follow. */
export function tellLate(order: Order, appended: boolean): void {
  tellPlaced(order, appended);
  if (state.route === 'pos') orders.refreshPosFromLiveEvent();
}

function tellPlaced(order: Order, appended: boolean): void {
  toast(messageOf(order, appended), isQueued(order) ? 'error' : 'success');
}

/** The device keeps it until the service can have it. */
function isQueued({ offline_pending, id }: Order): boolean {
  return !!offline_pending || id < 1;
}

/** Where the cashier finds the order again; by default also one that was held. */
export function placedOrderView({ channel }: Order, hold = false): 'sale' | 'tables' | 'orders' {
  if (cashierUsesOrderCards(state.posData, channel)) return 'sale';
  return hold || channel === 'dine_in' ? 'tables' : 'orders';
}

/** What can't be paid at once stands open for whoever pressed Pay, one press away from its payment. */
export function leaveOpenToPay(order: Order): void {
  beginTicket({ header: headerOf(order) }, false);
  selectBill(order);
  openRegisterView(placedOrderView(order));
  tellUnpaid(order);
}

/** Somebody who pressed Pay stands there with money. */
export function tellUnpaid({ order_number }: Order): void {
  toast(`${order_number}: ${tr(whenPayable())}`, 'notice');
}

function whenPayable(): string {
  if (offline.localFirstEnabled()) return 'The bill is saved on this POS. Press Checkout to take the payment.';
  return state.offlineMode.sessionEnded
    ? 'The bill is saved on this POS. It can be paid as soon as you have signed in again.'
    : 'The bill is saved on this POS. It can be paid as soon as the network is back. Until then, take the money and print the bill.';
}

/** Selects an order in the register's list. */
export function showInOrders({ id }: Order): void {
  Object.assign(state, { cashierSelectedOrderId: id, cashierOrderPage: 1 });
}

function messageOf(order: Order, appended: boolean): string {
  const { order_number, channel, table_name } = order;
  if (isQueued(order))
    return tr(`Changes to ${order_number} were saved on this POS and will synchronize automatically.`);
  if (appended) return tr(`New items added to ${order_number}. Kitchen-ready lines were sent automatically.`);
  if (channel === 'dine_in' && table_name)
    return tr(`${table_name} is now occupied. The bill stays open until checkout.`);
  return tr('Order placed. The bill stays open until checkout.');
}
