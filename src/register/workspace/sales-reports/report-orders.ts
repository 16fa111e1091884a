/*
 * Turns the orders of a sales report into markup, one row for each, or a notice when there are
 * none. The channel letter is also used by the channel panel of the report and the record count by
 * the heading of the list, so a change to either shows there too.
 */
import { shownStatus } from '../../../shared/bills';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ReportedOrder } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework, reports } from '../../../subsystems';
import { controlIcon } from '../../frame/control-icons';

const MARKS: Record<string, string> = { dine_in: 'T', pickup: 'P' };

/** How an order is served, as a letter. */
export function channelMark(channel: string): Markup {
  // A channel that `MARKS` does not have gets 'D'. Screen readers pass over the letter, and it is
  // not translated.
  return html`<span class="thumb" aria-hidden="true" data-no-translate>${MARKS[channel] ?? 'D'}</span>`;
}

export function recordCount(count: number): string {
  return `${number(count)} ${tr('records')}`;
}

/** The rows of these orders, or a word that there are none. */
export function cashierSalesReportRows(orders: readonly ReportedOrder[]): Markup {
  if (orders.length) return html`${raw(orders.map(orderRow))}`;
  return html`<div class="empty">
    <span class="placeholder-sign">${raw(controlIcon('reports'))}</span>
    <strong>${tr('No sales orders')}</strong>
    <p>${tr('Choose another reporting period or start a new sale.')}</p>
  </div>`;
}

function orderRow(order: ReportedOrder): Markup {
  const { channel, table_name, member_name, staff_name, payment_methods, status, outstanding = 0 } = order;
  // The methods come in one string: 'cash,qris' becomes 'Cash, Qris'. An empty or missing one
  // reads as unpaid.
  const methods = payment_methods ? payment_methods.split(',').map(reports.methodName) : [tr('Unpaid')];
  // What is left goes before what was paid. With 4 outstanding the row says 'Rp4 outstanding' even
  // if a part has been paid, and the paid total appears once nothing is left.
  const rest =
    outstanding > 0 ? `${idr(outstanding)} ${tr('outstanding')}` : `${idr(order.paid_total ?? 0)} ${tr('paid')}`;
  return html`<div class="sales-order">
    ${raw(channelMark(channel))}
    <span data-no-translate><strong>${order.order_number}</strong><small>${dateTime(order.create_time)} · ${table_name || channelName(channel)}</small></span>
    <span data-no-translate><span>${member_name || tr('Walk-in')}</span><small>${staff_name || tr('Unassigned')}</small></span>
    <span><small data-no-translate>${methods.join(', ')}</small>${raw(framework.statusBadge(shownStatus(status)))}</span>
    <span class="figure"><b>${idr(order.grand_total)}</b><small>${rest}</small></span>
  </div>`;
}
