import { covers } from '../../../shared/money/money';
import type { CashierProfile, Order, PaymentMethod } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { refreshNotificationCount } from '../../../shell/navigation/notification-count';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { devices, orders, print } from '../../../subsystems';
import { whileDue } from '../../kitchen/due-tickets';
import { printKitchenRoutes } from '../../kitchen/kitchen-print-routes';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { publishCustomerOrder } from '../../ticket/display/customer-display-publishing';
import { showBill } from '../../ticket/open-bill';
import { paintCartPanel } from '../../ticket/panel/ticket-panel';
import { rememberSavedBillStatus } from '../../ticket/placing/saved-bill-status';
import { beginTicket, endBill, nextGuest } from '../../ticket/ticket-in-hand';
import { drawSaved } from '../../views/render-pos';
import { seekInOrders } from '../../workspace/orders/sought-order';
import { showChange } from './change-due';
import { ordersAddress } from './leave-payment';
import { openPayment } from './open-payment';
import type { PaymentDialog } from './payment-dialog';

/** All that follows a recorded payment, up to the next customer or the next payment of the same bill. */
export async function finishPayment(
  dialog: PaymentDialog & { method: PaymentMethod },
  paid: Order,
  kitchenWindow: Window | null,
): Promise<void> {
  const { order, savedBill, isCurrent, people, form, method, profile } = dialog;
  const isPaid = covers(Number(paid.paid_total), Number(paid.grand_total));
  // The ticket beside the floor still wears the table of the bill.
  const wasOpen = [state.editingOrderId, state.cashierTableOrder?.id].some(id => sameId(id, order.id));
  dialog.tender?.clear();
  rememberPayment(dialog, paid);
  publishCustomerOrder(paid, isPaid ? 'paid' : 'partial');
  tellCashier(paid, isPaid);
  showChange(order, paid);
  if (savedBill && isPaid && isCurrent()) {
    closeModal();
    repaintCashierFloor();
  }

  openDrawer(profile, method);
  if (isPaid) printCopies(paid, profile);
  await releaseKitchen(paid, kitchenWindow);
  if (isPaid && wasOpen && state.cart.length) endBill(order);
  else if (isPaid && wasOpen) beginTicket(nextGuest());
  if (savedBill && !isCurrent()) return;

  if (!savedBill || form.isConnected) closeModal();
  orders.invalidatePosTransactionData();
  void refreshNotificationCount(true);
  if (state.route === 'pos' && state.posData) paintCartPanel();
  if (!isPaid) await openPayment(paid, Math.max(1, people - 1), { savedBill });
  else if (beginsNewOrder(paid, profile)) await beginNewOrder();
  else await showOrders(paid);
}

function rememberPayment({ order, savedBill, isCurrent }: PaymentDialog, paid: Order): void {
  showBill(paid);
  seekInOrders(paid);
  const rows = state.posData?.orders;
  if (savedBill && isCurrent()) rememberSavedBillStatus(paid, order.id);
  else if (rows) state.posData!.orders = rows.map(row => (sameId(row.id, paid.id) ? paid : row));
}

function tellCashier({ offline_pending }: Order, isPaid: boolean): void {
  if (state.offlineMode.active || offline_pending)
    toast(
      tr('Payment saved on this POS. Inventory and member balances will be validated during synchronization.'),
      'error',
    );
  else toast(tr(isPaid ? 'Payment marked done. Inventory and points updated.' : 'Partial payment recorded.'));
}

/** Nobody waits for the drawer: the money is taken. */
function openDrawer(profile: CashierProfile, method: PaymentMethod): void {
  if (!devices.shouldOpenPaymentDrawer(profile, method)) return;
  devices.pulseCashDrawer(profile, { optional: true }).catch((failure: { code?: string }) => {
    const code = failure.code || 'DRAWER_UNAVAILABLE';
    devices.addCashierHardwareLog('info', 'Cash drawer', 'Payment saved; the optional drawer was unavailable.', {
      code,
    });
  });
}

function printCopies(paid: Order, { print_rules: rules }: CashierProfile): void {
  const copies = [
    rules?.auto_customer_bill_after_checkout && 'receipt',
    rules?.auto_finance_bill_after_checkout && 'finance',
  ];
  for (const copy of copies) if (copy) print.openReceipt(paid.id, copy, true, null, [], { orderSnapshot: paid });
}

/** What the kitchen was to begin only once the bill is paid. */
async function releaseKitchen(paid: Order, kitchenWindow: Window | null): Promise<void> {
  const { released_kitchen_print: released, released_kitchen_line_ids: lines = [] } = paid;
  const isElsewhere = released?.mode === 'queued' && !released.local_required;
  if (!released || released.mode === 'skipped' || isElsewhere) {
    kitchenWindow?.close();
    return;
  }
  try {
    const { id: orderId, order_number: orderNumber } = paid;
    await whileDue({ orderId, lineIds: lines, orderNumber }, () =>
      printKitchenRoutes(orderId, lines, kitchenWindow, orderNumber),
    );
  } catch (failure) {
    kitchenWindow?.close();
    toast(`${tr('Payment saved, but kitchen printing failed:')} ${(failure as Error).message}`, 'error');
  }
}

/**
 * Outlets that want it go straight on to the next customer, unless somebody has begun that ticket already; a delivery
 * first has to arrive.
 */
function beginsNewOrder({ channel, delivery_status }: Order, { behavior }: CashierProfile): boolean {
  const isServed = channel !== 'delivery' || delivery_status === 'delivered';
  const isAutomatic = behavior.auto_checkout_enabled && behavior.auto_checkout_modes?.[channel];
  return isServed && !!isAutomatic && !!behavior.open_new_order_after_checkout && !state.cart.length;
}

async function beginNewOrder(): Promise<void> {
  beginTicket();
  location.hash = '#pos';
  if (state.route !== 'pos') return;
  state.posView = 'sale';
  await drawSaved(false);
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
