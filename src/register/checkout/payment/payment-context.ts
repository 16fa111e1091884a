import type { Order } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { state } from '../../../shell/state';

/** Whether the same cashier still has the same view of the same outlet open; asked after every wait. */
export function notePaymentContext(): () => boolean {
  const sameOwner = noteOwner();
  const { route, posView } = state;
  return () => sameOwner() && state.route === route && state.posView === posView;
}

/** The same for what opens late on top of a dialog, or in its place: it stays away once that dialog has gone. */
export function notePaymentDialog(): () => boolean {
  const isCurrent = notePaymentContext();
  const shown = () => $('#modal-root')?.firstElementChild;
  const dialog = shown();
  return () => isCurrent() && shown() === dialog;
}

/** A changed bill takes the place of the one on the screen. */
export function showBill(order: Order): void {
  state.order = order;
  if (Number(state.cashierTableOrder?.id) === Number(order.id)) state.cashierTableOrder = order;
}
