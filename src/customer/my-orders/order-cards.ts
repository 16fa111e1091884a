/*
 * Turns the tracker's rows into the markup of the orders panel: a header, a warning after a failed
 * read, a card for each order or an empty state, and a footer. The stage on a card comes from
 * stageOf, and the choice between sums and a sentence depends on the status and on whether there
 * is a bill. Nothing here handles clicks: buttons carry `data-orders` and cards `data-order`,
 * which the tracker looks up, so these names have to match there.
 */
import { ChevronDown, Plus, RefreshCw } from 'lucide';
import { isOpenBill } from '../../shared/bills';
import { balanceDue } from '../../shared/money/money';
import { html, type Markup, raw } from '../../shared/page/html';
import { icon } from '../../shared/page/icon';
import { quantityText } from '../../shared/quantity';
import type { CustomerOrderRow } from '../../shared/records';
import { isPaid, stageOf } from './order-progress';

export interface ShownOrders {
  rows: readonly CustomerOrderRow[];
  unpaidOrder: CustomerOrderRow | null;
  /** The last read failed; the rows are those of the one before. */
  hasFailed: boolean;
}

type Money = (amount: number) => string;

const KINDS: Record<string, string> = { dine_in: 'Dine In', delivery: 'Delivery' };

/**
 * `folded` holds the public_ids of the cards that were closed; a card not listed there, such as a
 * new one, comes out open.
 */
export function ordersMarkup({ rows, unpaidOrder, hasFailed }: ShownOrders, money: Money, folded: string[]): Markup {
  const warning = rows.length
    ? 'Unable to refresh order status. Your last verified orders are shown below.'
    : 'Unable to restore your orders. Reconnect and try again.';
  // One open bill that was not rejected, or an unpaid order kept beside the rows, is enough to
  // withhold the forget button.
  const canForget = !unpaidOrder && !rows.some(({ status }) => status !== 'rejected' && isOpenBill({ status }));
  return html`<header class="panel-head">
      <div><p class="eyebrow">Saved on this browser</p><h2>My orders</h2></div>
      <button type="button" class="button" data-orders="refresh">${raw(icon(RefreshCw))}<span>Refresh orders</span></button>
    </header>
    ${raw(hasFailed && html`<p class="note warn" role="status">${warning}</p>`)}
    ${raw(
      rows.length
        ? rows.map(row => orderCard(row, money, folded.includes(row.public_id)))
        : html`<div class="empty">${raw(!hasFailed && html`<strong>No submitted orders yet.</strong>`)}
            <button type="button" class="button" data-orders="browse">Browse menu</button></div>`,
    )}
    ${raw(
      rows.length > 0 &&
        html`<footer><p class="quiet">Reopening this browser restores your ongoing orders automatically.</p>
          ${raw(canForget && html`<button type="button" class="button" data-orders="forget">Forget orders on this device</button>`)}</footer>`,
    )}`;
}

function orderCard(row: CustomerOrderRow, money: Money, isFolded: boolean): Markup {
  const { public_id, order_number, channel, table_name, table_group_name, items = [], can_add_items } = row;
  // `steps` fills the track: with 2, the first two of the three marks are done.
  const { text, icon: sign, steps, waits } = stageOf(row);
  // A table "A3" without a group gives " · A3"; an order with neither gives an empty string.
  const places = [table_name, table_group_name].filter(Boolean).map(place => ` · ${place}`);
  return html`<article class="order card" data-order="${public_id}">
    <header class="order-state${!!waits && ' waiting'}">
      <h3${!!order_number && ' data-no-translate'}>${order_number || 'Submitted order'}</h3>
      <p><span>${KINDS[channel] ?? 'Takeaway / Pickup'}</span><span data-no-translate>${places.join('')}</span></p>
      <p class="progress" role="status">${raw(icon(sign))}<span>${text}</span></p>
      <div class="track" aria-hidden="true">${raw([1, 2, 3].map(step => html`<i class="${step <= steps && 'done'}"></i>`))}</div>
    </header>
    <details${!isFolded && ' open'}>
      <summary><span><span>Your submitted items</span> · ${items.length}</span>${raw(icon(ChevronDown))}</summary>
      <ul>${raw(items.map(itemRow))}</ul>
    </details>
    ${raw(row.status === 'cancelled' || row.grand_total === null ? withoutBill(row) : sums(row, money))}
    ${raw(can_add_items && html`<button type="button" class="button" data-orders="add">${raw(icon(Plus))}<span>Add items</span></button>`)}
  </article>`;
}

function itemRow({ quantity, name, details }: CustomerOrderRow['items'][number]): Markup {
  return html`<li data-no-translate><b>${quantityText(quantity)}×</b><span>${name}${raw(details && html`<small>${details}</small>`)}</span></li>`;
}

/**
 * Is reached with a grand_total that is not null; Number(null) would be 0 and show a bill of
 * nothing.
 */
function sums(row: CustomerOrderRow, money: Money): Markup {
  const [grand_total, paid_total] = [Number(row.grand_total), Number(row.paid_total ?? 0)];
  // Once paid, the amount received is shown and not the bill total.
  const rest = isPaid(row) ? ['Paid', paid_total] : ['Balance due', balanceDue({ grand_total, paid_total })];
  return html`<dl class="sums">
    <div><dt>${row.table_name ? 'Table bill total' : 'Bill total'}</dt><dd>${money(grand_total)}</dd></div>
    <div class="due"><dt>${rest[0] as string}</dt><dd>${money(rest[1] as number)}</dd></div>
  </dl>`;
}

/**
 * The table of sentences is declared further down, which works because it is read when a card is
 * drawn, after the module has run. A status without its own sentence, such as pending_approval,
 * gets the default.
 */
function withoutBill({ status }: CustomerOrderRow): Markup {
  return html`<p class="quiet">${WITHOUT_BILL[status] ?? 'These items have not been sent to the kitchen yet.'}</p>`;
}

const WITHOUT_BILL: Record<string, string> = {
  cancelled: 'The outlet has cancelled this order. There is nothing to pay.',
  rejected: 'This request was not placed. Please speak to the cashier.',
};
