/*
 * Reads an order and shows it in a wide dialog, and lets the kitchen's progress be changed from
 * there. After such a change the order is read and drawn again, so the dialog shows what the
 * service holds.
 */
import { html, raw } from '../shared/html';
import type { Order } from '../shared/records';
import { withButtonOff } from '../shell/dialogs/busy-button';
import { closeModal, modal } from '../shell/dialogs/dialogs';
import { $ } from '../shell/dom';
import { noteOwner, noteVisit } from '../shell/late-replies';
import { api } from '../shell/request/request';
import { save } from '../shell/request/save';
import { tr } from '../shell/texts/language';
import { titleCase } from '../shell/texts/name-text';
import { dateTime } from '../shell/texts/store-time';
import { workspace } from '../subsystems';

/** Shows all that is known of an order. Fails when it can't be read. */
export async function viewOrder(orderId: number): Promise<void> {
  const sameOwner = noteOwner();
  // An answer that comes after the user has moved on must not open a dialog over their new screen.
  const sameVisit = noteVisit(null);
  const { data: order } = await api<{ data: Order }>(`/api/orders/${orderId}`);
  if (!sameOwner() || !sameVisit()) return;
  const { id, order_number, channel, table_names, table_name, create_time } = order;
  // Tables 'A1' and 'A2' become "A1, A2". An empty list joins to an empty text, so it falls back
  // to the single name and then to "No table".
  const tables = table_names?.join(', ') || table_name || tr('No table');
  modal({
    title: order_number,
    subtitle: [titleCase(channel), tables, dateTime(create_time)].join(' · '),
    wide: true,
    body: html`${raw(workspace.receiptSections(order))}`,
    footer: html`<button type="button" class="button" id="close-order">${tr('Close')}</button>
      <button type="button" class="button" data-print-order="${id}">${tr('Print')}</button>`,
  });
  $('#close-order')!.addEventListener('click', () => closeModal());
}

/** Says how far the kitchen is with an order, from the order's details. */
export function setKitchenStatus(orderId: number, status: string, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    await save(`/api/kitchen/orders/${orderId}/status`, {
      method: 'PATCH',
      fields: { status },
      done: 'Kitchen progress updated.',
    });
    // Inside the same callback, so the button stays off until the order has been read again.
    await viewOrder(orderId);
  });
}
