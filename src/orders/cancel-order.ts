/*
 * Settles whether an order can still be cancelled and, if so, hands it to
 * `workspace.openOrderCancellation`; nothing is cancelled by this code itself. The order on the
 * screen, or a fresh read where that doesn't fit, passes through the refusals, and a refusal is
 * thrown so that it reaches the same toast as a failed read.
 */
import type { Order } from '../shared/records';
import type { ReplyTo } from '../shared/requests/service';
import { sameId } from '../shared/row-by-id';
import { toast } from '../shell/dialogs/notices';
import { noteOwner, noteVisit } from '../shell/late-replies';
import { can } from '../shell/permissions';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { tr } from '../shell/texts/language';
import { ticket, workspace } from '../subsystems';

const GIVE_UP_AFTER_MS = 12_000;

/** Begins cancelling an order, once it is sure that it still can be. `shown` is the order as it is on the screen. */
export async function cancelOrder(id: number, button?: HTMLButtonElement | null, shown?: Order): Promise<void> {
  if (button?.disabled || !can('orders', 'update')) return;
  const sameOwner = noteOwner();
  const sameVisit = noteVisit(null);
  // Checked after the wait: another owner, another visit or a redrawn button means the outcome no
  // longer belongs on the screen, neither as a dialog nor as a toast.
  const isCurrent = () => sameOwner() && sameVisit() && (!button || button.isConnected);
  if (button) button.disabled = true;
  try {
    const order = shown && Number(shown.id) === id ? shown : await read(id);
    if (!isCurrent()) return;
    const reason = refusal(order, id);
    if (reason) throw new Error(tr(reason));
    workspace.openOrderCancellation(order);
  } catch (failure) {
    if (isCurrent()) toast((failure as Error).message, 'error');
  } finally {
    if (button?.isConnected) button.disabled = false;
  }
}

async function read(id: number): Promise<Order> {
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${id}`, { timeoutMs: GIVE_UP_AFTER_MS })).data;
}

/**
 * Gives the English text of the first refusal that applies; the caller translates it. An order
 * without `store_id` passes the store check.
 */
function refusal(order: Order, id: number): string | undefined {
  if (Number(order.id) !== id || (order.store_id && !sameId(order.store_id, state.storeId)))
    return 'This order changed. Refresh it before cancelling.';
  if (order.status === 'cancelled') return 'This order is already cancelled.';
  if (ticket.cancellationHasPayment(order) && workspace.cancellationServerOrderId(order) === null)
    return 'Reconnect to authorize this action.';
  return undefined;
}
