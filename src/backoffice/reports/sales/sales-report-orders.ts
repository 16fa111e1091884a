/*
 * Describes the order table of the sales report: its columns, the identity of a row, the empty
 * message and the button of each row. The columns come from four groups joined from left to right,
 * with the cost group put in only for holders of the 'cogs' permission. Small helpers build the
 * repeated cell shapes, and amounts are read as numbers before they are added up. The screen
 * passes the result to the data table.
 */
import { readAmount } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ReportedOrder } from '../../../shared/records';
import type { Column, TableOptions } from '../../../shared/screen/data-table';
import { can } from '../../../shell/permissions';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { channelName } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { methodName } from '../payment-names';

type OrderColumn = Column<ReportedOrder>;

/** The orders of the sales report, with what they cost for those who may see it. */
export function orderTable(): TableOptions<ReportedOrder> {
  // The permission is asked while the options are built, so the set of columns stays fixed until
  // this is called again.
  return {
    tr,
    columns: [...whoAndWhat(), ...amounts(), ...(can('cogs') ? costs() : []), ...paid()],
    id: ({ id }) => id,
    empty: framework.empty(tr('No sales orders'), tr('Choose another reporting period or start a new sale.')),
    actions: ({ id }) => html`<button type="button" data-view-order="${id}">${tr('View')}</button>`,
  };
}

/**
 * A note that is missing, null, false or empty leaves out the second line altogether, so callers
 * can pass a condition directly.
 */
function twoLines(text: string, note?: string | false | null): Markup {
  return html`${text}${raw(!!note && html`<small>${note}</small>`)}`;
}

/**
 * The title is translated here. Callers pass the English text, unlike the columns written out in
 * full, which call tr themselves.
 */
function money(title: string, amount: (order: ReportedOrder) => number | undefined): OrderColumn {
  return { title: tr(title), figure: true, cell: order => html`${idr(amount(order))}` };
}

function whoAndWhat(): OrderColumn[] {
  // A missing count reads as '0 guests'; only exactly 1 takes the singular.
  const guests = ({ guest_count }: ReportedOrder) =>
    `${guest_count ?? 0} ${tr(guest_count === 1 ? 'guest' : 'guests')}`;
  // The methods arrive as one comma-separated text. Null and the empty text are caught first,
  // because splitting '' would give one nameless method instead of none.
  const methods = ({ payment_methods }: ReportedOrder) =>
    payment_methods ? payment_methods.split(',').map(methodName) : [tr('Unpaid')];
  return [
    {
      title: tr('Order'),
      cell: order => html`<strong data-no-translate>${order.order_number}</strong><small>${guests(order)}</small>`,
    },
    { title: tr('Time'), cell: ({ create_time }) => html`${dateTime(create_time)}` },
    {
      title: tr('Channel / table'),
      isName: true,
      cell: ({ channel, table_name }) => twoLines(channelName(channel), table_name || tr('No table')),
    },
    { title: tr('Customer'), isName: true, cell: ({ member_name }) => html`${member_name || tr('Walk-in')}` },
    { title: tr('Cashier'), isName: true, cell: ({ staff_name }) => html`${staff_name || tr('Unassigned')}` },
    { title: tr('Status'), cell: ({ status }) => framework.statusBadge(status === 'completed' ? 'paid' : status) },
    { title: tr('Payment'), cell: order => html`${methods(order).join(', ')}` },
  ];
}

function amounts(): OrderColumn[] {
  // An order without a stage gets no note. Any stage other than 'after_tax_and_fees' reads as
  // before tax and fees.
  const stage = ({ discount_stage }: ReportedOrder) =>
    !!discount_stage && tr(discount_stage === 'after_tax_and_fees' ? 'After tax and fees' : 'Before tax and fees');
  // Included tax is already part of the subtotal, so it is taken off again: tax 1100 with 100
  // included, fees 200 and tips 50 give 1250. Each amount is read first, since with digits the
  // plus signs would join texts.
  const added = ({ tax_total, included_tax_total, fee_total, tip_total }: ReportedOrder) =>
    readAmount(tax_total) - readAmount(included_tax_total) + readAmount(fee_total) + readAmount(tip_total);
  // Reading the amount matters for the test too: the text '0.00' counts as true, while the number
  // 0 leaves the note out.
  const included = ({ included_tax_total }: ReportedOrder) =>
    !!readAmount(included_tax_total) && `${tr('Tax included in subtotal')}: ${idr(included_tax_total)}`;
  return [
    money('Subtotal', ({ subtotal }) => subtotal),
    {
      title: tr('Bill discount'),
      figure: true,
      cell: order =>
        html`<b>${idr(order.discount_total)}</b>${raw(!!stage(order) && html`<small>${stage(order)}</small>`)}`,
    },
    { title: tr('Added tax & fees'), figure: true, cell: order => twoLines(idr(added(order)), included(order)) },
    { title: tr('Total'), figure: true, cell: ({ grand_total }) => html`<b>${idr(grand_total)}</b>` },
  ];
}

function costs(): OrderColumn[] {
  return [
    money('COGS', ({ cogs_total }) => cogs_total),
    {
      title: tr('Gross profit'),
      figure: true,
      // The default covers a missing profit, and zero is styled as profit, not as loss.
      cell: ({ gross_profit = 0 }) =>
        html`<span class="${gross_profit < 0 ? 'loss' : 'profit'}">${idr(gross_profit)}</span>`,
    },
    {
      title: tr('Margin'),
      figure: true,
      cell: ({ gross_margin_percent }) => html`${number(gross_margin_percent)}%`,
    },
  ];
}

function paid(): OrderColumn[] {
  return [
    money('Paid', ({ collected_total }) => collected_total),
    {
      title: tr('Outstanding'),
      figure: true,
      // Only an amount above zero is marked as due; a settled or overpaid order is not.
      cell: ({ outstanding = 0 }) => html`<span class="${outstanding > 0 && 'due'}">${idr(outstanding)}</span>`,
    },
  ];
}
