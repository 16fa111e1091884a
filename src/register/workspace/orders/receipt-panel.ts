/*
 * Draws the receipt of one order: a head, a scrolling middle part and the actions. The middle part
 * is put together from small functions that each take the order and give a section, or undefined
 * when it has nothing to say. They share a few helpers for sections and name-value rows, so that
 * the layout is set in one place. Apart from the order, the text depends on the current outlet,
 * the offline state and the loaded register data, all of which are only read.
 */
import { closedTime, shownStatus } from '../../../shared/bills';
import { balanceDue, sum } from '../../../shared/money/money';
import { wholeRounding } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { includedTax, shownAmounts } from '../../../shared/prices/included-tax';
import { countOf } from '../../../shared/quantity';
import type { AppliedFee, Order } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { currentStore } from '../../../shell/current-outlet';
import { state } from '../../../shell/state';
import { tr, trName } from '../../../shell/texts/language';
import { idr, number, stockNumber } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, offline, orders } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';
import { PAY_BEFORE_SYNC } from '../../ticket/placed-order-rules';
import { cashierDisplayOrderNumber } from './order-number';
import { cashierOrderPayments } from './order-texts';
import { receiptActions } from './receipt-actions';
import { cashierOrderReceiptLine } from './receipt-line';

/** The order that is selected in the orders view, as its receipt and what can be done with it. */
export function cashierOrderReceipt(order: Order | null | undefined): Markup {
  // Also reached with undefined. An order has to be there for everything below, so this check
  // comes first.
  if (!order) return html`<p class="empty">${tr('No order matches these filters.')}</p>`;
  return html`${raw(identity(order))}${raw(receiptSections(order))}${raw(receiptActions(order))}`;
}

/** All that is known of an order. */
function receiptSections(order: Order): Markup {
  return html`<div class="receipt-scroll">
    ${raw(offlineNote(order))}
    ${raw(placement(order))}
    ${raw(member(order))}
    ${raw(bill(order))}
    ${raw(cashierOrderPayments(order))}
    ${raw(cancellationReason(order))}
    ${raw(products(order))}
    ${raw(orders.orderHistoryMarkup(order))}
  </div>`;
}

/** Where an order is served. */
export function orderPlace({ table_name, sales_type_name, channel }: Order): string {
  // The table's name is shown as it is; only the sales type, or failing that the channel, goes
  // through translation.
  return table_name || trName(sales_type_name || channelName(channel));
}

function identity(order: Order): Markup {
  // Cuts the outlet's name at its first hyphen or long dash: "Central - Floor 2" becomes
  // "Central". The general name steps in when there is no outlet or nothing is left, as with a
  // name that begins with a dash.
  const outlet =
    currentStore()
      ?.name.replace(/[—-].*$/s, '')
      .trim() || 'Kuvo POS';
  // A guest count that is not recorded is shown as 1, while a recorded 0 stays 0.
  return html`<header class="receipt-head">
    <h2 data-no-translate>No.${cashierDisplayOrderNumber(order, false)} [${outlet}]</h2>
    <span class="quiet">${dateTime(order.create_time)}</span>
    <div class="ticket-meta" data-no-translate>
      <span class="badge accent">${raw(controlIcon('tables'))}${orderPlace(order)}</span>
      <span class="badge">${raw(controlIcon('guests'))}${order.guest_count ?? 1}</span>
      <span class="badge">${raw(controlIcon('person'))}${cashierOf(order)}</span>
    </div>
  </header>`;
}

function cashierOf({ id, staff_name }: Order): string {
  // Details may lack the name that the loaded list has, so the row with the same id is asked
  // before giving up.
  return staff_name || rowById(state.posData?.orders, id)?.staff_name || tr('Cashier not recorded');
}

function offlineNote(order: Order): Markup | undefined {
  // In local-first mode no note is shown, not even for an order with waiting changes.
  if (offline.localFirstEnabled()) return undefined;
  const note = (title: string, copy: string, way?: string) =>
    html`<aside class="note" role="note"><strong>${tr(title)}</strong><p>${tr(copy)}${way && ` ${tr(way)}`}</p></aside>`;
  // An id below 1 marks an order that has no server id yet. This has to be tested before the next
  // case, which is true for such an order as well and would say that payment can be recorded.
  if (order.offline_pending && order.id < 1)
    return note(
      'Saved on this register',
      'This total is an offline estimate. You can print now; payment becomes available after the new order receives its server ID.',
      PAY_BEFORE_SYNC,
    );
  // Here the order has its server id and only later changes are waiting.
  if (order.offline_pending)
    return note(
      'Changes waiting for synchronization',
      'You can print this saved copy and record payment. The server will validate queued changes in order when the connection returns.',
    );
  // From here on the order itself has nothing waiting, so the note speaks of the connection alone,
  // and only while offline mode is on.
  if (!state.offlineMode.active) return undefined;
  return note(
    'Using the saved outlet copy',
    'Printing works locally. Safe changes are queued; email and evidence uploads need a connection.',
  );
}

/** Names with their values; those without one are left out. */
function rows(entries: [name: string, value: string | null | undefined | false][]): Markup {
  // Expects names that are not translated yet, unlike `row`, which takes its name ready for
  // display. A value of null, undefined, false or empty text drops the whole row.
  return html`<dl data-no-translate>${raw(entries.map(([name, value]) => !!value && row(tr(name), html`${value}`)))}</dl>`;
}

/**
 * `value` is markup, so callers with plain text wrap it in `html` first. `mark` becomes a class
 * that sets a row apart, such as `strong` for the total.
 */
function row(name: string, value: Markup, mark = ''): Markup {
  return html`<div class="receipt-row ${mark}"><dt>${name}</dt><dd>${raw(value)}</dd></div>`;
}

function section(title: string, content: Markup): Markup {
  return html`<section><h3>${title}</h3>${raw(content)}</section>`;
}

function placement(order: Order): Markup {
  // An order that is not closed has no such time, and its "Checkout" row is left out.
  const closed = closedTime(order);
  return section(
    tr('Orders'),
    rows([
      ['Code', `No.${cashierDisplayOrderNumber(order)}`],
      ['Order', dateTime(order.create_time)],
      ['Cashier', cashierOf(order)],
      ['Checkout', !!closed && dateTime(closed)],
    ]),
  );
}

function member(order: Order): Markup | undefined {
  // The name decides: without it the section is missing even if a member number is known. The
  // number is the first one filled of three fields.
  if (!order.member_name) return undefined;
  return section(
    tr('Member'),
    rows([
      ['Member name', order.member_name],
      ['Member number', order.member_number || order.member_card_number || order.member_public_id],
    ]),
  );
}

function bill(order: Order): Markup {
  const { fees = [], status, grand_total, paid_total, tip_total, member_card_name } = order;
  const amount = (name: string, value: number, mark?: string) => row(name, html`${idr(value)}`, mark);
  // A fee's own name is preferred and the usual one is the fallback. The note is added after
  // either, so "Included" shows for renamed taxes too.
  const charge = (fee: AppliedFee, usual: string, note = '') =>
    amount((fee.fee_name ? trName(fee.fee_name) : tr(usual)) + note, fee.amount);
  // Two ways to tell of tax within prices: `isAll` adds a note to the tax rows, while `part` gets
  // a row of its own that gives the amount.
  const { isAll, part } = includedTax(order);
  const included = isAll ? ` · ${tr('Included')}` : '';
  const rounding = wholeRounding(order.rounding_adjustment, shownAmounts(order));
  // A cancelled order owes nothing, whatever its total and payments would leave as a balance.
  const due = status === 'cancelled' ? 0 : balanceDue(order);
  // Fees of the type `tip` are in neither fee list, because the tip is printed from `tip_total`
  // and would otherwise appear twice. `Number` is needed in that test since the text "0" counts as
  // true. The discount is stored as a positive amount and turned negative: 5000 is shown as -5000.
  // Subtotal, discount, total, paid and balance are printed even at zero.
  return section(
    tr('Bill'),
    html`<dl data-no-translate>
      ${raw(amount(tr('Subtotal'), order.subtotal))}
      ${raw(row(tr('Item Discount'), html`${idr(-Number(order.discount_total || 0))}`))}
      ${raw(!!member_card_name && row(`(${member_card_name})`, html`${number(order.member_card_discount_percent)}%`, 'minor'))}
      ${raw(fees.filter(({ fee_type }) => fee_type !== 'tax' && fee_type !== 'tip').map(fee => charge(fee, 'Service Fee')))}
      ${raw(fees.filter(({ fee_type }) => fee_type === 'tax').map(fee => charge(fee, 'Tax', included)))}
      ${raw(!!part && amount(tr('Tax included in prices'), part, 'minor'))}
      ${raw(!!Number(tip_total) && amount(tr('Tip'), tip_total))}
      ${raw(!!rounding && amount(tr('Rounding'), rounding))}
      ${raw(amount(tr('Total'), grand_total, 'strong'))}
      ${raw(amount(tr('Paid'), paid_total || 0))}
      ${raw(amount(tr('Balance due'), due, due ? 'strong' : ''))}
      ${raw(row(tr('Status'), framework.statusBadge(shownStatus(status))))}
    </dl>`,
  );
}

/** The history tells it with who agreed, where that is known. */
function cancellationReason({ operation_reasons, cancellation }: Order): Markup | undefined {
  if (cancellation?.reason) return undefined;
  // The first entry of this category is used. What was written down for this cancellation goes
  // before the general name of the reason, and with neither there is no section.
  const reason = operation_reasons?.find(({ category }) => category === 'cancel_order');
  const text = reason?.details?.cancellation_reason || reason?.reason_name;
  return text ? section(tr('Cancellation reason'), html`<p data-no-translate>${text}</p>`) : undefined;
}

function products({ lines = [] }: Order): Markup {
  // Counts pieces and not lines: two lines of 2 and 1 give "3 Products". Only a count of exactly 1
  // takes the singular, so an empty order reads "0 Products".
  const count = sum(lines.map(countOf));
  const none = html`<p class="quiet">${tr('No products on this order.')}</p>`;
  return section(
    `${stockNumber(count)} ${tr(count === 1 ? 'Product' : 'Products')}`,
    lines.length ? html`${raw(lines.map(cashierOrderReceiptLine))}` : none,
  );
}
