/*
 * Loads a bill, shows its unsubmitted items and places them on it when the form is saved. The hard
 * part is the kitchen: its lines must be printed once, even when the answer to the press is lost.
 * For that, placedSince compares the bill before and after, and the form remembers whether an
 * earlier press may have worked. Afterwards the bill, the cache and the visible screen are brought
 * up to date.
 */
import { html, raw } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { ReplyTo } from '../../shared/requests/service';
import { rowById } from '../../shared/row-by-id';
import { formDialog } from '../../shared/screen/form-dialog';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { lookUpBill, sendChange } from '../../shell/request/send-change';
import { services } from '../../shell/services';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { number } from '../../shell/texts/money-text';
import { registerCatalog, ticket } from '../../subsystems';
import { renderOrders } from '../lists/order-lists';

type Placed = ReplyTo<'POST /api/orders/{id}/legacy-drafts/place'>;

/** Puts on a bill what an earlier system had saved of it without sending it to the kitchen. */
export async function placeLegacyOrderDrafts(orderId: number): Promise<void> {
  const stillHere = noteDialog();
  try {
    const { data: order } = await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`);
    if (!stillHere()) return;
    if (order.legacy_unsubmitted_items?.length) showForm(order);
    else toast(tr('No unsubmitted items remain.'));
  } catch (failure) {
    if (stillHere()) toast((failure as Error).message, 'error');
  }
}

function showForm(order: Order): void {
  const { id, order_number, update_time, legacy_unsubmitted_items: items = [] } = order;
  const rows = items.map(({ quantity, item_name, item_variable }) => {
    const text = [`${number(quantity)} × ${item_name}`, item_variable].filter(Boolean).join(' · ');
    return html`<li data-no-translate>${text}</li>`;
  });
  // Built once for the dialog, so each press names the same items and the same state of the bill,
  // even after a failed try.
  const body = JSON.stringify({ event_ids: items.map(({ event_id }) => event_id), expected_update_time: update_time });
  /** A press of this dialog may have placed the items; then nobody else has told the kitchen. */
  let isUnheard = false;
  let kitchenWindow: Window | null = null;
  formDialog<Placed>(services, {
    title: tr('Place saved items'),
    subtitle: order_number,
    subtitleIsName: true,
    submit: tr('Place items'),
    body: html`<p>${tr('Place these saved items on this bill using current menu prices, promotions and tax settings. The original saved prices remain in order history.')}</p><ul>${raw(rows)}</ul>`,
    save: async () => {
      // This comes before the first await, because browsers may block a window that is opened when
      // the press is already over.
      kitchenWindow = ticket.reserveKitchenPrintWindow();
      try {
        // Tells from the bill itself whether a request without an answer went through.
        const arrived = () => lookUpBill(id).then(now => now && placedSince(order, now));
        return await sendChange<Placed>(`/api/orders/${id}/legacy-drafts/place`, { method: 'POST', body, arrived });
      } catch (failure) {
        // Any failure other than a refusal leaves open whether the items were placed, and ||=
        // keeps that for later presses. If the next press hears that they were already placed, the
        // lines are still printed.
        isUnheard ||= !isRefusal(failure);
        kitchenWindow?.close();
        throw failure;
      }
    },
    saved: ({ data, already_placed }) => {
      ticket.replaceBill(data);
      beginCacheGeneration();
      // Placed already, and by no press of this dialog: the reserved window is closed instead of
      // printing the lines a second time.
      const isOthers = already_placed && !isUnheard;
      toast(tr(isOthers ? 'These items were already placed.' : 'Saved items placed on the bill.'));
      if (isOthers) kitchenWindow?.close();
      else void ticket.printPlacedKitchenLines(data, kitchenWindow);
      // Not awaited, so the form does not wait for the screen behind it.
      void redraw();
    },
  });
}

/** The bill has as many new lines as items had been left: the kitchen gets those. */
function placedSince({ lines, legacy_unsubmitted_items: items = [] }: Order, now: Order): Placed | null | undefined {
  // An item that still waits on the bill shows that this placing did not happen.
  if (now.legacy_unsubmitted_items?.some(({ event_id }) => items.some(item => item.event_id === event_id))) return null;
  const line_ids = now.lines.map(({ id }) => id).filter(id => !rowById(lines, id));
  // Two new lines for one item could include somebody else's, so the count must match exactly or
  // the result stays open.
  if (line_ids.length !== items.length) return undefined;
  return { data: { ...now, kitchen_print: { mode: 'device', line_ids } }, already_placed: false };
}

/**
 * The items are on the bill by now, so a failed redraw is reported on its own and does not count
 * as a failed save.
 */
async function redraw(): Promise<void> {
  try {
    if (state.route === 'pos') await registerCatalog.renderPOS(true);
    if (state.route === 'orders') await renderOrders(true);
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}
