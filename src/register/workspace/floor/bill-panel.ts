/*
 * Builds the markup of the side panel for one placed order: head, status with a note, lines and
 * promotions, totals and buttons. Two flags worked out first, deviceOnly and open, are handed to
 * the parts that depend on them, so that note, operations and buttons agree with each other. The
 * buttons get no handlers here; data attributes, several with the order id, say what a press is
 * for. The amount due comes from the open order board's amountDue, so panel and cards show the
 * same figure.
 */
import { X } from 'lucide';
import { shownStatus } from '../../../shared/bills';
import { choicesMarkup } from '../../../shared/catalog/choices-markup';
import { lineOptionCaption } from '../../../shared/catalog/item-names';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { countOf } from '../../../shared/quantity';
import type { AppliedPromotion, Order, OrderLine } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { idr, stockNumber } from '../../../shell/texts/money-text';
import { framework, offline } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';
import { linesToAdd } from '../../ticket/drafts/bill-additions';
import { placedLineName } from '../../ticket/placed-line-name';
import { cashierCheckoutBill, PAY_BEFORE_SYNC } from '../../ticket/placed-order-rules';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { billOperations } from './bill-operation-tiles';
import { amountDue } from './open-order-board';

/** A placed bill at the side of the floor: what is on it, and what can be done with it. */
export function cashierOccupiedOrderPanel(order: Order): Markup {
  // An id below 1, such as -3, marks an order that only this device knows. With local-first work
  // enabled it counts as an ordinary order and gets the full set of buttons.
  const deviceOnly = order.id < 1 && !offline.localFirstEnabled();
  // Stays false for a device-only order even if the state names it, so operations are not offered
  // before it is synchronized.
  const open = !deviceOnly && sameId(state.cashierTableOperations, order.id);
  return html`<aside class="card floor-panel bill-panel cashier-occupied-panel">
    ${raw(panelHead(order))}
    <div class="bill-status">${raw(framework.statusBadge(shownStatus(order.status)))}<p class="quiet">${tr(note(order, deviceOnly, open))}</p></div>
    <div class="floor-panel-scroll">
      ${raw(deviceOnly && wayOn(order))}
      ${raw(open && billOperations(order))}
      <div class="bill-lines">${raw(order.lines.map(billLine))}${raw((order.promotions ?? []).map(promotionLine))}</div>
      ${raw(unplacedNote(order))}
    </div>
    <dl class="bill-totals cashier-occupied-totals">
      <div><dt>${tr('Total')}</dt><dd class="figure">${idr(order.grand_total)}</dd></div>
      <div><dt>${tr('Paid')}</dt><dd class="figure">${idr(order.paid_total || 0)}</dd></div>
      <div class="strong"><dt>${tr('Amount due')}</dt><dd class="figure">${idr(amountDue(order))}</dd></div>
    </dl>
    ${raw(panelActions(order, deviceOnly, open))}
  </aside>`;
}

function panelHead({ offline_pending, channel, order_number, table_name, guest_count }: Order): Markup {
  // With order cards there is no table to name the bill by, so the order number becomes the title.
  // Otherwise it is the table name, or the plain word for a table when that is empty.
  const byCard = cashierUsesOrderCards(state.posData, channel);
  // Pending offline changes come before the kind of order, because the cashier needs to know of
  // them first.
  const label = offline_pending ? 'Offline changes pending' : byCard ? 'Unpaid order' : 'Occupied table';
  const title = byCard ? order_number : table_name;
  return html`<header class="bill-head">
    <div>
      <span class="eyebrow">${tr(label)}</span>
      <h2>${raw(title ? html`<span data-no-translate>${title}</span>` : html`${tr('Table')}`)}</h2>
      <span class="quiet"><span data-no-translate>${order_number}</span> · ${guest_count || 1} ${tr('guest(s)')}</span>
    </div>
    <button type="button" class="button icon-only plain" data-table-order-close aria-label="${tr('Close occupied order')}">${raw(icon(X))}</button>
  </header>`;
}

function note({ offline_pending }: Order, deviceOnly: boolean, open: boolean): string {
  // This has to be asked first: a device-only order may be offline_pending as well, and the next
  // text would promise order actions that its panel doesn't offer. The texts are returned in
  // English; the caller passes them through tr.
  if (deviceOnly)
    return 'Saved safely on this device. You can print now; synchronize once before changing or paying this new bill.';
  if (offline_pending)
    return 'Saved changes will replay in order after reconnection. Printing and supported order actions remain available.';
  if (open) return 'Choose an operation for this placed, unpaid order.';
  return 'Select Edit order for item and bill operations, or Add items to continue ordering.';
}

/** The guest has the money in hand, or wants another coffee. */
function wayOn({ channel }: Order): Markup {
  // False for the other channels, which have no free table to order more on, so the second
  // sentence is left out there.
  const more = channel === 'dine_in' && 'Order more on a free table, and merge the bills later.';
  return html`<p class="note">${tr(PAY_BEFORE_SYNC)} ${more && tr(more)}</p>`;
}

/** Whoever pays now leaves without these. */
function unplacedNote({ id }: Order): Markup | null {
  const lines = linesToAdd(id);
  if (!lines) return null;
  // Gives one line of text such as "2 × Latte, 1 × Tea".
  const names = lines.map(({ quantity, name }) => `${stockNumber(quantity)} × ${name}`).join(', ');
  return html`<p class="note warn"><b>${tr('Unplaced')}</b> <span data-no-translate>${names}</span></p>`;
}

function billLine(line: OrderLine): Markup {
  // A topping carries its name in one of two fields. Those without either are dropped, so that no
  // stray comma appears in the joined text.
  const toppings = (line.toppings ?? []).map(topping => topping.name ?? topping.topping_name).filter(Boolean);
  // Whatever is false, null or empty falls out at the end, and the order here is the order on
  // screen. A held takeaway line with the toppings Cheese and Egg, and nothing else to tell, reads
  // "Hold · Takeaway · Cheese, Egg" in English.
  const details = [
    line.kitchen_hold && tr('Hold'),
    line.is_gift && tr('Gift · Free'),
    line.is_takeaway && tr('Takeaway'),
    lineOptionCaption(line),
    line.variant_name,
    toppings.join(', '),
    line.notes,
  ].filter(Boolean);
  return html`<div class="bill-line${!!line.kitchen_hold && ' held'}">
    <span>
      ${raw(placedLineName(line))}
      ${raw(details.length > 0 && html`<small data-no-translate>${raw(choicesMarkup(details.join(' · ')))}</small>`)}
    </span>
    <span class="quiet">× ${stockNumber(countOf(line))}</span>
    <b class="figure">${idr(line.line_total)}</b>
  </div>`;
}

/** What it takes off is in no line's amount. */
function promotionLine({ name, discount_amount }: AppliedPromotion): Markup {
  // The empty span holds the place where billLine has the quantity, so the row keeps three parts.
  // The minus sign is written here, which means discount_amount is expected as a positive number.
  return html`<div class="bill-line">
    <span class="quiet" data-no-translate>${name}</span>
    <span></span>
    <b class="figure">−${idr(discount_amount)}</b>
  </div>`;
}

function panelActions(order: Order, deviceOnly: boolean, open: boolean): Markup {
  const { id } = order;
  const pay = payButton(order, deviceOnly);
  const close = html`<button type="button" class="button" data-table-order-close>${raw(icon(X))}${tr('Close')}</button>`;
  // Editing, adding and full details are left out for such an order. The last place goes to
  // payment if payButton gives a button, and to synchronizing if it gives null.
  if (deviceOnly) {
    const sync = html`<button type="button" class="button primary wide" data-offline-sync-now>${tr('Synchronize new order')}</button>`;
    return html`<footer class="floor-panel-actions">
      ${raw(close)}
      <button type="button" class="button" data-print-order="${id}">${raw(controlIcon('print'))}${tr('Print')}</button>
      ${raw(pay ?? sync)}
    </footer>`;
  }
  // String is used because aria-expanded needs the word "false" when the operations are closed,
  // not a missing value.
  const edit = html`<button type="button" class="button${open && ' strong'}" data-table-order-operations="${id}" aria-expanded="${String(open)}">${raw(controlIcon('edit'))}${tr('Edit order')}</button>`;
  const add = html`<button type="button" class="button" data-table-order-add="${id}">${raw(controlIcon('plus'))}${tr('Add items')}</button>`;
  return html`<footer class="floor-panel-actions">
    ${raw(close)}
    <button type="button" class="button" data-table-order-view="${id}">${raw(controlIcon('orders'))}${tr('Full details')}</button>
    ${raw(can('orders', 'update') && edit)}
    ${raw(can('orders', 'create') && add)}
    ${raw(pay)}
  </footer>`;
}

function payButton(order: Order, deviceOnly: boolean): Markup | null {
  // Must answer null and not false: panelActions falls back to the synchronize button with ??,
  // which would let false through and leave the place empty.
  if (!can('payments', 'create') || !cashierCheckoutBill(order)) return null;
  return html`<button type="button" class="button primary wide" data-table-order-pay="${order.id}">${tr(deviceOnly ? 'Pay' : 'Checkout')} · <b class="figure">${idr(amountDue(order))}</b></button>`;
}
