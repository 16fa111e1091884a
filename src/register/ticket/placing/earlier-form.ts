import { html } from '../../../shared/page/html';
import type { Order, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { openDialogLayer } from '../../../shared/screen/layer';
import { namedToast, toast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr, trAbout } from '../../../shell/texts/language';
import { printPlacedKitchenLines } from '../../deeds/placed-kitchen-print';
import { addTicketTo } from '../ticket-in-hand';

/**
 * A ticket had become an order before it was changed: from now on it adds to that what is new. False when nothing is. The
 * cashier hears that the order may lack another change. Where only a part of it had, the rest goes where it was to go.
 */
export function continueOn(order: Order, form: OrderPayload, payload: OrderPayload, isPart: boolean): boolean {
  delete state.cartMeta.localPlacement;
  if (JSON.stringify(form) === JSON.stringify(payload)) return false;
  const textOf = ({ quantity: _quantity, ...line }: OrderPayloadLine) => JSON.stringify(line);
  const placed = new Map<string, number>();
  for (const line of form.lines) placed.set(textOf(line), (placed.get(textOf(line)) ?? 0) + Number(line.quantity));
  const added = state.cart.flatMap((line, index) => {
    const text = textOf(payload.lines[index]!);
    const known = Math.min(placed.get(text) ?? 0, Number(line.quantity));
    placed.set(text, (placed.get(text) ?? 0) - known);
    return Number(line.quantity) > known ? [{ ...line, quantity: Number(line.quantity) - known }] : [];
  });
  const text = 'This order had arrived before you changed the ticket. Check whether its bill has your changes: {x}';
  const told = trAbout(order.order_number, text);
  if (isPart) toast(`Separate bill ${order.order_number} created. Find it in Orders.`);
  else if ([...placed.values()].some(quantity => quantity > 0)) showUntilRead(order, told);
  else namedToast(told, 'notice');
  if (!added.length) return false;
  void printPlacedKitchenLines(order, null);
  state.cart.splice(0, state.cart.length, ...added);
  if (!isPart) addTicketTo(order);
  return true;
}

/** The kitchen cooks what was taken off too late, and its guest would pay for it; or it lacks what somebody waits for. */
export function showUntilRead({ order_number }: Pick<Order, 'order_number'>, text: string): void {
  openDialogLayer({
    host: document.body,
    tr,
    className: 'order-doubt',
    title: order_number,
    body: html`<p data-no-translate>${text}</p>`,
    footer: html`<button type="button" class="button primary" data-layer-close autofocus>${tr('OK')}</button>`,
  });
}
