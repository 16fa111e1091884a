/*
 * Takes the cashier from pressing cancel on a placed order to a cancelled bill. Opening builds a
 * flow object, refuses orders that can't be cancelled now, and draws the dialog; submitting the
 * form runs the confirmation, which settles the target, sends the request and passes the answer to
 * the follow-up work. The same flow goes through every step, and its open and current checks
 * decide whether a late result still concerns anyone.
 */
import type { Order } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { androidPosHost } from '../../../shell/android-host';
import { closeModal, modal } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { devices, orders } from '../../../subsystems';
import { approvalCancelled } from '../../approvals/admin-approvals';
import { cancellationHasPayment } from '../../ticket/placed-order-rules';
import { openPlacedOrderItems } from '../bill/item-editor';
import { afterCancellation } from './after-cancellation';
import { cancellationDialog, chosenReasons } from './cancellation-dialog';
import { reconnectError } from './cancellation-errors';
import { beginCancellation, type CancellationFlow } from './cancellation-flow';
import { cancellationTarget } from './cancellation-target';
import { cancellingText } from './cancellation-texts';
import { posCancellationPending } from './pending-cancellations';
import { sendCancellation } from './send-cancellation';

/** Starts cancelling the bill that is selected on the floor. */
export async function openPlacedOrderCancellation(orderId: number | string): Promise<void> {
  const order = state.cashierTableOrder;
  if (!order || !sameId(order.id, orderId)) return;
  if (cancellationHasPayment(order)) await orders.cancelOrder(order.id, null, order);
  else openOrderCancellation(order);
}

/** Asks why a placed order is cancelled, has an admin agree, and cancels it. */
export function openOrderCancellation(order: Order): void {
  let form: HTMLFormElement | null = null;
  // The flow gets a getter because the form doesn't exist until the dialog, itself drawn from the
  // flow, is on the page.
  const flow = beginCancellation(order, () => form);
  if (posCancellationPending(order.id)) {
    toast(cancellingText());
    return;
  }
  // A paid order is refused offline before any reason is asked for; an unpaid one may go on.
  if (flow.isPaid && state.offlineMode.active) {
    toast(reconnectError().message, 'error');
    return;
  }
  modal(cancellationDialog(flow));
  form = $<HTMLFormElement>('#order-cancellation-form')!;
  form.closest('.modal')!.classList.add('cancellation-dialog');
  form.addEventListener('submit', event => {
    event.preventDefault();
    void confirm(flow, form!);
  });
  $('#keep-order')!.addEventListener('click', () => closeModal());
  $('#edit-order-items')?.addEventListener('click', () => void openPlacedOrderItems(order));
}

async function confirm(flow: CancellationFlow, form: HTMLFormElement): Promise<void> {
  const button = $<HTMLButtonElement>('#confirm-cancellation');
  // The disabled button doubles as the lock: a second submit during the awaits below ends here.
  if (!button || button.disabled || !flow.isOpen()) return;
  const label = button.textContent;
  button.disabled = true;
  if (flow.isPaid) button.textContent = cancellingText();
  // Browsers open windows only in answer to a press.
  const popup = kitchenTicketWindow();
  // Separates a failed cancellation from a failure after it. Once true, an error is only logged
  // and the button stays disabled, so a cancelled order isn't offered for cancelling again.
  let committed = false;
  // Stays a no-op until sending hands over its undo, so the finally block can call it however
  // early the attempt ended.
  let forgetPending = () => {};
  try {
    const target = await cancellationTarget(flow);
    // Read before sending, which may close the dialog to free the register for the next guest.
    const reasons = chosenReasons(form);
    const cancelled = target && (await sendCancellation(flow, target, reasons, undo => (forgetPending = undo)));
    committed = !!cancelled;
    if (cancelled) await afterCancellation(flow, cancelled.record, cancelled.watermark, popup);
    else popup?.close();
  } catch (failure) {
    popup?.close();
    if (committed) console.warn('The order was cancelled; the POS follow-up failed.', failure);
    else if (!approvalCancelled(failure) && isSomebodyWaiting(flow)) toast((failure as Error).message, 'error');
  } finally {
    forgetPending();
    if (!committed && flow.isOpen()) {
      button.disabled = false;
      button.textContent = label;
    }
  }
}

function isSomebodyWaiting(flow: CancellationFlow): boolean {
  // A flow that returns to the register has closed its dialog by the time the service answers, so
  // the open check alone would swallow its errors.
  return flow.isOpen() || (flow.returnsToRegister && flow.isCurrent());
}

/** In a browser the kitchen's ticket may print from a window of its own. */
function kitchenTicketWindow(): Window | null {
  const routes = devices.kitchenPrinterRoutes(state.cashierProfile);
  // One route that isn't 'lan' is enough for a window; with no routes, or 'lan' ones only, there
  // is none.
  if (androidPosHost() || !routes.some(({ type }) => type !== 'lan')) return null;
  return window.open('', 'nalvo-kitchen-change', 'popup,width=520,height=760');
}
