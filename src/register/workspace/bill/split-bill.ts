import type { Order, SplitBills, SplitRequest } from '../../../shared/records';
import { rowById, sameId } from '../../../shared/row-by-id';
import { closeModal, isDialogOpen, isPaymentOpen, noteOpening } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill } from '../../../shell/known-bills';
import { noteOwner, noteScreen } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import type { RequestOptions } from '../../../shell/request/request';
import { hasUnheardChange, lookUpBill, type Outcome, sendBillChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { stockNumber } from '../../../shell/texts/money-text';
import { offline, orders } from '../../../subsystems';
import { openPayment, reopenPayment } from '../../checkout/payment/open-payment';
import { followDishes } from '../../deeds/moved-dishes';
import { salesTypesForBill } from '../../ticket/channel/ticket-sales-type';
import { saveCurrentTicketDraft } from '../../ticket/drafts/ticket-draft';
import { replaceBill, selectBill } from '../../ticket/open-bill';
import { placedLineName } from '../../ticket/placed-line-name';
import { ownNewBill } from '../../ticket/placing/arrived-orders';
import { whilePaymentOpens } from '../../ticket/placing/while-payment-opens';
import { beginTicket, headerOf } from '../../ticket/ticket-in-hand';
import {
  catchUp,
  changedSince,
  currentBill,
  paintSavedBill,
  readBill,
  showSavedBill,
  takeNewerBill,
  upToDate,
} from './current-bill';
import { openPlainSplit } from './plain-split';

/** Moves a part of a bill to a new one, which is paid next. Says itself what goes wrong. */
export async function openPlacedOrderSplit(orderId: number): Promise<void> {
  if (!saveCurrentTicketDraft()) return;
  const sameOwner = noteOwner();
  const isAwaited = noteOpening();
  try {
    const bill = await (offline.localFirstEnabled() ? readBill(orderId) : currentBill(orderId));
    if (!sameOwner() || !sameId(bill.store_id, state.storeId)) return;
    if (bill !== state.cashierTableOrder) takeNewerBill(bill);
    if (isAwaited()) openSplit(bill);
  } catch (failure) {
    if (sameOwner()) toast((failure as Error).message, 'error');
  }
}

function openSplit(bill: Order): void {
  const split = globalThis.NalvoCheckoutSplit;
  const data = state.posData!;
  const inView = noteScreen();
  if (!split) {
    openPlainSplit(bill);
    return;
  }
  split.open({
    order: bill,
    tr,
    number: stockNumber,
    toast,
    lineName: placedLineName,
    api: (address, options) => sendSplit(bill, address, options),
    tables: data.tables.filter(({ active }) => active),
    floors: data.tableGroups,
    channels: salesTypesForBill(bill, data),
    orders: data.orders,
    canSplit: can('orders', 'update'),
    // Whoever came from the payment of the bill goes on there.
    onCancel: () => (isDialogOpen() ? void showIfUnheard(bill) : closeModal()),
    onComplete: bills => (inView() ? payNewBill(bills) : keepNewBill(bills)),
  });
}

/** The payment beneath would ask for what was due before a split of which nobody has heard. */
async function showIfUnheard(bill: Order): Promise<void> {
  if (!hasUnheardChange(bill)) return;
  const isCurrent = noteScreen();
  const now = await changedSince(bill);
  if (!now || !isCurrent()) return;
  takeNewerBill(now);
  toast(upToDate(), 'notice');
  if (isPaymentOpen()) await reopenPayment(now);
}

export async function requestSplit(
  bill: Order,
  address: string,
  options: RequestOptions,
): Promise<{ data: SplitBills }> {
  const since = Math.floor(offline.trustedClockNow());
  const { lines } = JSON.parse(options.body as string) as Pick<SplitRequest, 'lines'>;
  const lookFirst = tr(
    'Could not confirm the split. Close this screen and check both bills in Orders before trying again.',
  );
  const arrived = () => splitSince(since, bill, lines);
  // One that is only slow would be made twice, and the money for its part taken for a bill that never comes to be.
  const sent = { ...options, arrived, lookFirst, noLiveWriteQueue: true };
  const reply = await orders.whileSplitting(sendBillChange<{ data: SplitBills }>(bill, address, sent));
  const { source, separated } = reply?.data ?? {};
  if (source && separated) followDishes([bill], [source, separated]);
  return reply;
}

/** Both bills tell: the old one has changed, and there is a new one with what was taken off it. */
async function splitSince(
  capturedAt: number,
  { id, update_time, lines }: Order,
  moved: SplitRequest['lines'],
): Outcome<{ data: SplitBills }> {
  const source = await lookUpBill(id);
  if (!source) return undefined;
  if (source.update_time === update_time) return null;
  const dishes = moved.map(({ id, quantity }) => ({ ...rowById(lines, id)!, quantity }));
  const separated = await ownNewBill(dishes, { capturedAt });
  return separated ? { data: { source, separated } } : undefined;
}

/** The split's own screen says why it was refused. */
async function sendSplit(bill: Order, address: string, options: RequestOptions): Promise<unknown> {
  try {
    return await requestSplit(bill, address, options);
  } catch (failure) {
    void catchUp(failure, bill);
    throw failure;
  }
}

/** The cashier has left the screen while the service was at it: the ticket is the next guest's by now. */
function keepNewBill({ source, separated }: SplitBills): void {
  for (const bill of [separated, source]) rememberBill(bill);
  replaceBill(source);
  orders.invalidatePosTransactionData();
  orders.refreshPosFromLiveEvent();
  tellSplit(separated);
}

async function payNewBill({ source, separated }: SplitBills): Promise<void> {
  closeModal();
  rememberBill(source);
  beginTicket({ header: headerOf(separated) });
  selectBill(separated);
  orders.invalidatePosTransactionData();
  tellSplit(separated);
  // Waiters split bills too, but don't take money.
  if (!can('payments', 'create')) return showSavedBill();
  paintSavedBill();
  await whilePaymentOpens(() => openPayment(separated));
  // The guests wait for the payment: what lies beneath is read once that is closed.
  orders.refreshPosFromLiveEvent();
}

export function tellSplit({ order_number }: Order): void {
  toast(`${tr('Separate bill')} ${order_number} ${tr('created.')}`);
}
