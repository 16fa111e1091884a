/*
 * Draws unpaid orders as cards, splitting them by age into a grid and a folded list. Each card is
 * matched with the lines typed for its order but not placed yet, and these change both its badge
 * and what a press does. The table board uses the same board for unpaid orders that no tile shows.
 * The sums at the end are shared with the bill panel and the table tiles, so a bill owes the same
 * amount wherever it is drawn.
 */
import { sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { CartLine, Channel, Order, PosData } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { givenName } from '../../../shared/texts/given-names';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { linesToAdd } from '../../ticket/drafts/bill-additions';
import { cashierSavedDrafts } from '../../ticket/drafts/ticket-draft';
import { cashierBoardUnpaidOrders } from '../../ticket/placed-order-rules';

const THREE_DAYS = 72 * 60 * 60 * 1000;

/** Unpaid orders as cards, the longest waiting first. What people forgot long ago is folded away. */
export function cashierOpenOrderBoard(
  data: Pick<PosData, 'orders'>,
  unplaced: Markup | null,
  channel: Channel | '',
): Markup {
  // An order without a time counts as 0 and so comes first; equal times are settled by the lower
  // id, which keeps the order steady between redraws.
  const orders = cashierBoardUnpaidOrders(data, channel).sort(
    (one, other) => (one.create_time || 0) - (other.create_time || 0) || one.id - other.id,
  );
  const limit = Date.now() - THREE_DAYS;
  // Without the check for a time above 0, an order that lacks one would look decades old and be
  // folded away. One of exactly 72 hours is still recent.
  const isOld = ({ create_time }: Order) => create_time > 0 && create_time < limit;
  const old = orders.filter(isOld);
  const recent = orders.filter(order => !isOld(order));
  // Fetched once here and handed to linesToAdd for every card.
  const drafts = cashierSavedDrafts();
  const cards = (rows: Order[]) => rows.map(order => orderCard(order, linesToAdd(order.id, drafts)));
  const none = html`<p class="empty">${tr('No unpaid orders')}</p>`;
  // The empty text appears only when there are no orders at all. If all of them are old, the grid
  // is left out and just the folded list remains, while the badge in the head counts both groups.
  return html`<section class="card open-order-board">
    <header class="open-order-head"><h2>${tr('Open orders')}</h2><span class="badge">${number(orders.length)}</span></header>
    <div class="open-order-scroll">
      ${raw(unplaced)}
      ${raw((recent.length > 0 || !orders.length) && html`<div class="open-order-grid">${raw(recent.length ? cards(recent) : none)}</div>`)}
      ${raw(old.length > 0 && olderOrders(cards(old)))}
    </div>
  </section>`;
}

function olderOrders(cards: Markup[]): Markup {
  // The state holds a store id, not a yes or no, so a list unfolded in one store doesn't open in
  // another.
  const open = sameId(state.cashierOlderOrdersOpen, state.storeId) && html` open`;
  return html`<details class="older-orders" data-cashier-older-orders="${state.storeId}"${raw(open)}>
    <summary><span>${tr('Orders older than 3 days')}</span> <span class="badge">${number(cards.length)}</span></summary>
    <div class="open-order-grid">${raw(cards)}</div>
  </details>`;
}

/** With something that was typed for it, the card leads back to that. */
function orderCard(order: Order, unplaced: CartLine[] | undefined): Markup {
  const { id, order_number, paid_total, sales_type_name, channel } = order;
  // With no bill selected this compares NaN, which equals no id, so no card is marked.
  const selected = Number(state.cashierTableOrder?.id) === id;
  const paid = Number(paid_total) > 0;
  const opens = unplaced ? html`data-table-order-add="${id}"` : html`data-pos-table-order="${id}"`;
  const status = unplaced
    ? html`<span class="badge warn cashier-table-state">${tr('Unplaced')} · ${countOfLines(unplaced)}</span>`
    : html`<span class="badge cashier-table-state${paid && ' accent'}">${tr(paid ? 'Partially paid' : 'Unpaid')}</span>`;
  return html`<button type="button" class="open-order${selected && ' selected'}" ${raw(opens)}${raw(selected && html` aria-current="true"`)}>
    <strong data-no-translate>${order_number}</strong>
    ${raw(status)}
    <span class="quiet">${raw(sales_type_name ? givenName(sales_type_name) : html`${channelName(channel || 'dine_in')}`)}</span>
    <span class="open-order-due"><b class="figure">${idr(amountDue(order))}</b> ${tr('due')}</span>
  </button>`;
}

/**
 * Adds up quantities, not rows: lines of 2 and 3 give "5 items", a single line of 1 gives "1
 * item".
 */
export function countOfLines(lines: CartLine[]): string {
  const count = sum(lines.map(({ quantity }) => Number(quantity)));
  return tr(`${number(count)} ${count === 1 ? 'item' : 'items'}`);
}

/**
 * Never goes below zero: 50,000 with 20,000 paid leaves 30,000, and with 60,000 paid it leaves 0.
 * A missing payment counts as 0.
 */
export function amountDue({ grand_total, paid_total }: Order): number {
  return Math.max(0, Number(grand_total) - Number(paid_total || 0));
}
