import { isNewerBill, isOpenBill } from '../../shared/bills';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { closeModal } from '../../shell/dialogs/dialogs';
import { namedToast, toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import type { ApiError } from '../../shell/request/api-error';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { ticket } from '../../subsystems';

const ASK_AGAIN_MS = 250;

/**
 * Reads the bills that the cashier has in hand again, if they are among these; each with whether somebody else changed it.
 * Where nobody says so, that is what this register doesn't know yet.
 */
export async function refreshBillsInHand(changed: ReadonlyMap<number, boolean | undefined>): Promise<void> {
  for (const [id, byOthers] of changed) if (isInHand(id)) await readAgain(id, byOthers);
}

/** Something has changed in the register's database: by another register of the outlet, or by this one. */
export async function followBillsInHand(): Promise<void> {
  const { order, cashierTableOrder, editingOrderId, cart } = state;
  const paid = Number($('#payment-form')?.dataset['order']);
  // Closed before the first dish, it would leave the next guests without their table: with the dish, that stays.
  const isOpenedOnly = (id: number) => !cart.length && id !== paid && sameId(id, editingOrderId);
  const ids = [order?.id, cashierTableOrder?.id, editingOrderId, paid].filter(id => !!id && !isOpenedOnly(id));
  await refreshBillsInHand(new Map(ids.map(id => [id!, undefined])));
}

/** The money is being taken: what the cashier confirmed stays on the screen until the service has answered. */
export function isPaymentBeingConfirmed(): boolean {
  return !!$<HTMLButtonElement>('#payment-form .confirm-payment')?.disabled;
}

async function readAgain(id: number, byOthers: boolean | undefined): Promise<void> {
  if (isPaymentBeingConfirmed()) {
    setTimeout(() => {
      const failed = () => console.warn('Outlet synchronization refresh failed.');
      refreshBillsInHand(new Map([[id, byOthers]])).catch(failed);
    }, ASK_AGAIN_MS);
    return;
  }
  const sameOwner = noteOwner();
  try {
    const { data: bill } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`);
    if (!sameOwner() || !isInHand(id)) return;
    // Confirmed meanwhile: this answer may be older than the payment's.
    if (isPaymentBeingConfirmed()) await readAgain(id, byOthers);
    else await takeOver(bill, byOthers);
  } catch (failure) {
    if ((failure as ApiError).status !== 404) throw failure;
    if (sameOwner()) await ticket.followClosedBill({ id });
  }
}

async function takeOver(bill: Order, changedByOthers: boolean | undefined): Promise<void> {
  const known = ticket.billInHand(bill.id);
  const byOthers = changedByOthers ?? !(known && looksTheSame(known, bill));
  // The register's own changes are announced too, and a later one may have been faster than this answer.
  if (known && isNewerBill(known, bill)) return;
  const isShown = sameId(state.cashierTableOrder?.id, bill.id);
  if (!isOpenBill(bill) && (isShown || sameId(state.editingOrderId, bill.id))) {
    await ticket.followClosedBill(bill);
    if (byOthers && isShown) toast(tr('This table bill is already closed.'), 'notice');
  }
  ticket.replaceBill(bill);
  if (!known || isNewerBill(bill, known)) ticket.showBillOperations(null);
  if (!byOthers || !showsOldBill(bill)) return;
  closeModal();
  if (isOpenBill(bill))
    namedToast(`${bill.order_number} ${tr('changed on another register. The latest bill is now shown.')}`, 'error');
  else if (!isShown) toast(tr('This table bill is already closed.'), 'notice');
}

/** Its own work gets another version once it has reached the service. */
function looksTheSame(known: Order, bill: Order): boolean {
  return ticket.billFace(known) === ticket.billFace(bill) && isOpenBill(known) === isOpenBill(bill);
}

/** A payment that this register has just recorded is already part of what is shown, and so is what it saved before. */
function showsOldBill(bill: Order): boolean {
  if (!$('.pos-checkout-screen')) return false;
  const { order = bill.id, orderVersion, orderFace } = $('#payment-form')?.dataset ?? {};
  const isSame =
    orderVersion === String(bill.update_time) || (orderFace === ticket.billFace(bill) && bill.status !== 'cancelled');
  return sameId(order, bill.id) && !isSame;
}

function isInHand(id: number): boolean {
  return $('#payment-form')?.dataset['order'] === String(id) || !!ticket.billInHand(id);
}
