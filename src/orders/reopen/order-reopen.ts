/*
 * Turns a paid order back into an open bill. The order is read afresh, the form asks for a reason,
 * an admin approves, and only then is the change sent, with the version that was read at the
 * start. The order read at the start is carried through all steps, so the approval and the request
 * speak of the same version. A failure leaves the form open; success drops cached data and shows
 * the bill to a cashier who is still in view.
 */
import { isOpenBill } from '../../shared/bills';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { textArea } from '../../shared/screen/fields';
import { formDialog } from '../../shared/screen/form-dialog';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { noteOwner, noteScreen } from '../../shell/late-replies';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { onBill, sendChange } from '../../shell/request/send-change';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { dateTime } from '../../shell/texts/store-time';
import { offline, ticket, workspace } from '../../subsystems';
import { isAdmin, LIMITED, RECONNECT } from './reopen-button';

const [SHORTEST, LONGEST] = [3, 500];

/** Returns a paid order to unpaid, with a reason and an admin's leave. */
export async function openPaidOrderReopen(orderId: number): Promise<void> {
  if (state.offlineMode.active) return toast(tr(RECONNECT), 'error');
  // Noted before the read, so that a late answer doesn't open the form over something else.
  const stillHere = noteDialog();
  let order: Order;
  try {
    // Only the service knows whether it may be, and the version that it has.
    const address = offline.serviceAddress(`/api/orders/${orderId}`);
    order = (await api<ReplyTo<'GET /api/orders/{id}'>>(address, { offlineReplay: true })).data;
  } catch (failure) {
    return toast((failure as Error).message, 'error');
  }
  if (!stillHere()) return;
  // A missing policy counts as a refusal too. Past this point `reopen_policy` is there, which
  // `formBody` relies on.
  if (order.reopen_policy?.eligible !== true) return toast(tr(LIMITED), 'error');
  showReopenForm(order);
}

function showReopenForm(order: Order): void {
  // Both are noted when the form opens: the owner decides whether the change may still be sent,
  // the screen only whether the result is shown.
  const sameOwner = noteOwner();
  const inView = noteScreen();
  formDialog<Order>(services, {
    title: tr('Reopen paid order'),
    subtitle: order.order_number,
    subtitleIsName: true,
    cancel: tr('Keep paid order'),
    submit: tr(isAdmin() ? 'Reopen paid order' : 'Admin PIN & reopen'),
    body: formBody(order),
    check: form => {
      // The length is taken after trimming. The field's own `minlength` counts spaces, so "  ab  "
      // would pass there and is caught here.
      const { length } = reasonIn(form);
      const isWrong = length < SHORTEST || length > LONGEST;
      return isWrong ? tr('Enter a reopening reason between 3 and 500 characters.') : null;
    },
    save: form => reopen(order, reasonIn(form), sameOwner).catch(withoutCancelling),
    saved: reopened => tellReopened(reopened, inView()),
  });
}

function formBody({ reopen_policy }: Order): Markup {
  const more = html`minlength="${SHORTEST}" maxlength="${LONGEST}"`;
  return html`<aside class="note"><strong>${tr('Return this bill to unpaid')}</strong>
      <p>${tr('All recorded payments will be reversed. Original payment records and the approving admin stay in the audit trail.')}</p>
      <p>${tr('Items, discounts and kitchen progress are kept. Stock and member balances are reversed safely.')}</p>
      <p>${tr(LIMITED)}<br>${tr('Available until')} ${dateTime(reopen_policy!.expires_time)}</p></aside>
    ${raw(textArea({ name: 'reason', label: tr('Reopening reason'), required: true, more }))}
    <label class="tick-line"><input type="checkbox" class="tick-box" name="agreed" required><span>${tr('I understand this only reverses POS records. Any cash, EDC or bank refund must be handled separately.')}</span></label>`;
}

function reasonIn(form: HTMLFormElement): string {
  return String(new FormData(form).get('reason') ?? '').trim();
}

async function reopen({ id, update_time }: Order, reason: string, sameOwner: () => boolean): Promise<Order> {
  // The approval is asked for with the same order, reason and version that the request sends
  // afterwards.
  const details = { order_id: id, reason, expected_update_time: update_time };
  const { token } = await ticket.requestPosAdminApproval('order_reopen', details);
  // Entering the PIN may take a while. If the outlet has changed by then, nothing is sent.
  if (!sameOwner()) throw new Error(tr('Outlet changed. Open the order again.'));
  const fields: SentTo<'POST /api/orders/{id}/reopen'> = {
    reason,
    expected_update_time: update_time,
    admin_approval_token: token,
  };
  // When the answer is lost, the bill itself tells: if it is open now, the reopening counts as
  // done; null means that it doesn't.
  const arrived = onBill(id, now => (isOpenBill(now) ? now : null));
  const request = { method: 'POST', body: JSON.stringify(fields), arrived };
  return (await sendChange<ReplyTo<'POST /api/orders/{id}/reopen'>>(`/api/orders/${id}/reopen`, request)).data;
}

/** Whoever closes the question for the PIN knows that nothing was reopened. */
function withoutCancelling(failure: Error): never {
  // An error without text keeps the form open with no complaint in it; other failures pass through
  // with their message.
  throw ticket.approvalCancelled(failure) ? new Error('') : failure;
}

/** Whoever has gone on to the next guest keeps their view. */
function tellReopened(order: Order, inView: boolean): void {
  // Done even when the cashier has moved on, since what was cached may still show the order as
  // paid.
  beginCacheGeneration();
  toast(tr('Order reopened. You can edit the bill and take payment again.'));
  if (inView) workspace.showReopenedOrder(order);
}
