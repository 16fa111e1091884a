import { isSettledBill } from '../../../shared/bills';
import type { Order } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { isDialogOpen } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { rememberBill, serviceBillId } from '../../../shell/known-bills';
import { noteOwner } from '../../../shell/late-replies';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { forgetUnheardChange, hasUnheardChange, saysNothing } from '../../../shell/request/send-change';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { offline, orders } from '../../../subsystems';
import { endSettledBill } from '../../checkout/payment/paid-bill';
import { repaintCashierFloor } from '../../ticket/channel/floor-actions';
import { replaceBill, selectBill, showBillOperations } from '../../ticket/open-bill';
import { paintCartPanel } from '../../ticket/panel/ticket-panel';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { drawSaved } from '../../views/render-pos';

const CONFLICT = 409;
/** The same, from a register that works without the service. */
const DEVICE_CONFLICT = 'ORDER_CONFLICT';

/** The bill as it is on the floor, else as the service has it; that too when nobody knows what became of its last change. */
export async function currentBill(orderId: number): Promise<Order> {
  const shown = state.cashierTableOrder;
  if (sameId(shown?.id, orderId) && !hasUnheardChange(shown!)) return shown!;
  const bill = await readBill(orderId);
  if (shown && sameId(shown.id, orderId)) takeNewerBill(bill);
  return bill;
}

export async function readBill(orderId: number): Promise<Order> {
  const { data } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`);
  // Its own database can't tell a register what the service still makes of a late change.
  if (!offline.localFirstEnabled()) forgetUnheardChange({ id: orderId });
  return data;
}

/** The bill, if it isn't any more what the cashier has before them; nothing when that can't be told. */
export async function changedSince({ id, update_time }: BillVersion): Promise<Order | undefined> {
  const sameOwner = noteOwner();
  const bill = await readBill(id).catch(() => undefined);
  return bill && bill.update_time !== update_time && sameOwner() ? bill : undefined;
}

/**
 * A change is saved: its reply is what the next one starts from, and everything else is read again. False when the cashier
 * has gone on to other guests meanwhile, whose ticket stays as it is, or the change has left nothing to pay.
 */
export function takeSavedBill(reply: Order): boolean {
  const order = withoutNews(reply);
  rememberBill(order);
  beginCacheGeneration();
  if (isSettledBill(order)) {
    endSettledBill(order);
    return false;
  }
  const { editingOrderId, cashierTableOrder } = state;
  if (!sameId(editingOrderId || cashierTableOrder?.id, order.id)) return false;
  selectBill(order);
  showBillOperations(null);
  return true;
}

/** What the kitchen hears of one change must not reach it again with the next. */
function withoutNews({ kitchen_revision: _told, ...order }: Order): Order {
  return order;
}

/** Reads the register anew after a change, if it is still shown. The change is saved, whatever happens here. */
export async function showSavedBill(): Promise<void> {
  if (state.route !== 'pos') return;
  paintSavedBill();
  await drawSaved().catch((failure: Error) => toast(failure.message, 'error'));
}

/** Shows what the register already knows of a change, on the floor or on the ticket. */
export function paintSavedBill(): void {
  if (!repaintCashierFloor()) paintCartPanel();
}

/** A bill in the state that a change starts from. */
type BillVersion = Pick<Order, 'id' | 'server_id' | 'update_time'>;

/** Says why a change was refused. When another register was faster, the floor gets the bill as it is now. */
export async function showRefusal(failure: unknown, started: BillVersion): Promise<void> {
  toast((failure as Error).message, 'error');
  await catchUp(failure, started);
}

/** Takes over what another register did to a bill meanwhile. An open dialog still shows the bill as it was. */
export async function catchUp(failure: unknown, started: BillVersion): Promise<void> {
  const bill = await billAfterConflict(failure, started);
  if (!bill || !takeNewerBill(bill)) return;
  const why = whyNewer(failure);
  toast(isDialogOpen() ? `${why} ${tr('Close this dialog and begin anew.')}` : why, 'notice');
}

export const upToDate = () => tr('The bill was changed elsewhere and is up to date again.');

export const lookYourself = () =>
  tr('No answer came. The bill is shown as it is now: look whether your change is there.');

export function whyNewer(failure: unknown): string {
  return saysNothing(failure) ? lookYourself() : upToDate();
}

/** The bill as it is now, when a change was refused because somebody else had changed it, or got no answer; else nothing. */
export async function billAfterConflict(failure: unknown, started: BillVersion): Promise<Order | undefined> {
  const { status, code } = failure as { status?: number; code?: string };
  if (status !== CONFLICT && code !== DEVICE_CONFLICT && !saysNothing(failure)) return undefined;
  const served = serviceBillId(started);
  // A register's own database may not have heard of the change yet, and never does of one that it lost the answer to.
  if (served && code !== DEVICE_CONFLICT && offline.localFirstEnabled())
    await orders.refreshLocalPushedOrder({ order_id: served }).catch(noteSilentFailure);
  // A taken table is a conflict as well, but leaves the bill as it is.
  return changedSince(started);
}

/** Puts a newer copy of a bill wherever the register shows it; false when it doesn't. */
export function takeNewerBill(bill: Order): boolean {
  rememberBill(bill);
  const isShown = replaceBill(bill);
  if (isShown && !repaintCashierFloor() && state.route === 'pos') void refreshLocalPosView();
  return isShown;
}
