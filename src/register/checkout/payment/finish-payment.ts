import { checksOutByItself } from '../../../shared/checkout/automatic-checkout';
import { covers } from '../../../shared/money/money';
import { isPhoneScreen } from '../../../shared/page/phone-screen';
import type { CashierProfile, Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { closeModal, isDialogOpen } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { rememberBill } from '../../../shell/known-bills';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { state } from '../../../shell/state';
import { orders } from '../../../subsystems';
import { forgetSent, type SentDeed } from '../../deeds/sent-deeds';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { publishCustomerOrder } from '../../ticket/display/customer-display-publishing';
import { showBill } from '../../ticket/open-bill';
import { paintCartPanel } from '../../ticket/panel/ticket-panel';
import { beginTicket, endBill, isSomebodys, nextGuest } from '../../ticket/ticket-in-hand';
import { isPlacing } from '../../ticket/ticket-state';
import { drawSaved } from '../../views/render-pos';
import { isPosCatalogView } from '../../views/view-resolution';
import { seekInOrders } from '../../workspace/orders/sought-order';
import { tellMissingShift } from '../../workspace/shifts/missing-shift';
import { cashierShiftRecords } from '../../workspace/shifts/register-shifts';
import { showChange } from './change-due';
import { ordersAddress } from './leave-payment';
import { reopenPayment } from './open-payment';
import { printPaid, putAway, tellCashier } from './paid-bill';
import type { PaymentDialog } from './payment-dialog';
import { openDrawer } from './payment-drawer';

/** So long, somebody still stands there with money in their hand. */
const CASH_IN_HAND_MS = 60_000;

/** What is known of a bill when its payment goes out. */
export interface SentPayment {
  /** Payments that it had before. */
  payments: readonly number[];
  /** Dishes that the kitchen begins only once it is paid. */
  held: readonly number[];
  /** The key of its method. */
  method: string;
  opensDrawer: boolean;
}

interface FollowOptions {
  kitchenWindow?: Window | null;
  /** The cashier still has the payment before them. */
  isHere?: boolean;
}

/** Payments whose papers are out. Told as failed, one may be sent again, and gets the same answer. */
const followed = new Set<number>();

function wasFollowed({ payments }: Order, known: readonly number[]): boolean {
  const made = payments.map(({ id }) => id).filter(id => !known.includes(id));
  const isKnown = made.length > 0 && made.every(id => followed.has(id));
  for (const id of made) followed.add(id);
  return isKnown;
}

/** What a payment brings with it, wherever the cashier is by then, and after a reload, too. */
export async function followPayment(
  sent: SentDeed<SentPayment>,
  paid: Order,
  { kitchenWindow, isHere = false }: FollowOptions = {},
): Promise<void> {
  const isPaid = isFullyPaid(paid);
  const isDone = wasFollowed(paid, sent.known.payments);
  const prints = isDone ? kitchenWindow?.close() : printPaid(paid, isPaid, kitchenWindow);
  // From here on they look after themselves.
  forgetSent(sent);
  // What was typed for this payment must not be taken once more.
  globalThis.NalvoCheckoutTender?.clearDraft(paid);
  if (!isHere) putAway(paid, sent.id, isPaid);
  tellCashier(paid, isPaid, isHere);
  const isFresh = !isDone && Date.now() - sent.time < CASH_IN_HAND_MS;
  if (isFresh) showChange({ payments: sent.known.payments.map(id => ({ id })) }, paid, isHere);
  if (isFresh && sent.known.opensDrawer) openDrawer(state.cashierProfile);
  await prints;
}

/** All that follows a recorded payment, up to the next customer or the next payment of the same bill. */
export async function finishPayment(
  dialog: PaymentDialog,
  sent: SentDeed<SentPayment>,
  paid: Order,
  kitchenWindow: Window | null,
): Promise<void> {
  const { order, savedBill, isCurrent, people, form, profile } = dialog;
  if (!isCurrent() || !form.isConnected) return followPayment(sent, paid, { kitchenWindow });
  const isPaid = isFullyPaid(paid);
  // The ticket beside the floor still wears the table of the bill.
  const wasOpen = [state.editingOrderId, state.cashierTableOrder?.id].some(id => sameId(id, order.id));
  dialog.tender?.clear();
  rememberPayment(dialog, paid);
  publishCustomerOrder(paid, isPaid ? 'paid' : 'partial');
  const isClosed = savedBill && isPaid;
  if (isClosed) {
    closeModal();
    repaintCashierFloor();
  }
  if (isPaid && wasOpen) leavePaidBill(order);
  const goesOn = noteNextGuest();
  const followed = followPayment(sent, paid, { kitchenWindow, isHere: true });
  // It says more than the notice of the payment, and has to stand above it.
  if (dialog.method?.type === 'cash') void tellMissingShift(cashierShiftRecords);
  await followed;
  orders.invalidatePosTransactionData();
  void refreshNotificationCount(true);
  // Somebody may have gone on while the kitchen's printers were looked for.
  const hasGoneOn = isClosed ? goesOn() : !form.isConnected;
  if (!isCurrent() || hasGoneOn) return;

  if (!isPaid) {
    // The next one pays in the same place, as soon as it says what is left; what is typed until then would get lost.
    form.inert = true;
    await reopenPayment(paid, { people: Math.max(1, people - 1), savedBill });
    return;
  }
  if (!isClosed) closeModal();
  if (state.route === 'pos' && state.posData) paintCartPanel();
  if (beginsNewOrder(paid, profile)) await beginNewOrder();
  else await showOrders(paid);
}

/** Whether the cashier has begun with somebody else since: with a dialog, goods, a member, a table, a payment that opens. */
function noteNextGuest(): () => boolean {
  const beneath = state.cart.length;
  const wasSomebodys = isSomebodys();
  return () => isDialogOpen() || isPlacing() || state.cart.length > beneath || (!wasSomebodys && isSomebodys());
}

/** Its guests have gone, unless something was typed for them meanwhile. The customer still reads what was paid. */
function leavePaidBill(order: Order): void {
  if (state.cart.length) endBill(order);
  else beginTicket(nextGuest(), false);
}

function isFullyPaid({ paid_total, grand_total }: Order): boolean {
  return covers(Number(paid_total), Number(grand_total));
}

function rememberPayment({ order }: PaymentDialog, paid: Order): void {
  showBill(paid);
  seekInOrders(paid);
  rememberBill(paid, order.id);
}

/** Outlets that want it go straight on to the next customer, unless somebody has begun that ticket already. */
function beginsNewOrder(order: Order, { behavior }: CashierProfile): boolean {
  const type = state.posData?.salesTypes?.find(row => sameId(row.id, order.sales_type_id));
  return !!behavior.open_new_order_after_checkout && !state.cart.length && checksOutByItself(order, type, behavior);
}

async function beginNewOrder(): Promise<void> {
  beginTicket();
  location.hash = '#pos';
  if (state.route !== 'pos') return;
  state.posView = 'sale';
  await drawSaved(false);
  // Until then the last guest's catalog was there, and the next one's goods may have been scanned in it.
  const isSetup = location.hash === '#pos' && !isPosCatalogView('sale', state.cashierProfile, state.posData);
  if (state.cart.length && isSetup) location.hash = '#pos/catalog';
  // The ticket that was just paid stands below the menu there.
  if (isPhoneScreen(document)) $('.cashier-catalog-board')?.scrollIntoView();
}

async function showOrders(paid: Order): Promise<void> {
  const address = ordersAddress(paid);
  const wasThere = location.hash === address;
  location.hash = address;
  if (state.route === 'orders') {
    await orders.renderOrders(true);
  } else if (wasThere) {
    state.posView = address.split('/')[1]!;
    await drawSaved(false);
  }
}
