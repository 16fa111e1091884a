/*
 * Draws the part of a payment report that belongs to the chosen tab. PAYMENT_TABS ties each tab's
 * key to a label and a drawing function, and paymentReportBody picks from it. The drawing
 * functions turn records into rows of cells and pass them to paymentReportTable, which knows
 * nothing of payments. The top-up tab instead borrows body from the global NalvoMemberTopupReport,
 * which has to be set before that tab is drawn.
 */
import { moneyMarkup } from '../../../shared/money/money-markup';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { OrderCharge, PaymentRecap, PaymentReport, ReportedPayment } from '../../../shared/records';
import { givenName } from '../../../shared/texts/given-names';
import { tr } from '../../../shell/texts/language';
import { idr, number } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import type { Heading } from './member-topup-report';

/** A part of the report: its name, and what it shows. */
interface PaymentTab {
  /**
   * English text, also used as the key for tr. Whoever shows it translates it.
   */
  label: string;
  body: (report: PaymentReport) => Markup;
}

/** A table of the report. Headings are texts; what stands in the cells is drawn by the caller. */
function paymentReportTable(
  headings: readonly Heading[],
  rows: readonly Markup[][],
  empty = tr('No records for this period.'),
): Markup {
  // Gives the class name itself for a column of figures, and false for a column of text. Heading
  // and cells ask by the same index, so a row must have its cells in the order of the headings.
  const isFigure = (index: number) => typeof headings[index] !== 'string' && 'figure';
  const heads = headings.map((heading, index) => {
    const text = typeof heading === 'string' ? heading : heading.figure;
    return html`<th class="${isFigure(index)}">${text}</th>`;
  });
  const body = rows.map(
    cells => html`<tr>${raw(cells.map((cell, index) => html`<td class="${isFigure(index)}">${raw(cell)}</td>`))}</tr>`,
  );
  // One cell across all columns, so the headings stay in view when there is nothing to list.
  const none = html`<tr><td colspan="${headings.length}">${raw(framework.empty(tr('No data'), empty))}</td></tr>`;
  return html`<div class="payment-table"><table><thead><tr>${raw(heads)}</tr></thead><tbody>${raw(rows.length ? body : none)}</tbody></table></div>`;
}

const money = (amount: number) => moneyMarkup(idr(amount));
const bold = (cell: Markup) => html`<b>${raw(cell)}</b>`;
/**
 * Turns a plain value into a cell, since the table takes only markup.
 */
const text = (value: string | number | null | undefined) => html`${value}`;
/**
 * For names, numbers and references that were entered or issued, and must be shown as they are in
 * every language.
 */
const name = (value: string | null | undefined) => html`<span data-no-translate>${value}</span>`;
/**
 * Headings are translated here and not in paymentReportTable, because the top-up report passes it
 * headings that are translated already.
 */
const heads = (...names: string[]): Heading[] => names.map(head => tr(head));
const figures = (...names: string[]): Heading[] => names.map(head => ({ figure: tr(head) }));

function summary({ summary: all, methods }: PaymentReport): Markup {
  // The total and the rows of the methods share these four cells, so both stay in line with the
  // four figure headings.
  const amounts = (row: PaymentReport['methods'][number] | PaymentReport['summary']) => [
    text(number(row.payment_qty)),
    money(row.payment_amount),
    text(number(row.refund_qty)),
    money(row.refund_amount),
  ];
  // The total row is there even without any methods, so this table never falls back on its empty
  // text.
  return paymentReportTable(
    [
      ...heads('Payment method', 'Payment type'),
      ...figures('Payment qty', 'Payment amount', 'Refund qty', 'Refund amount'),
    ],
    [
      [bold(text(tr('Total'))), text(''), ...amounts(all).map(bold)],
      ...methods.map(row => [
        givenName(row.label),
        text(framework.paymentBehaviorLabel(row.type || row.method)),
        ...amounts(row),
      ]),
    ],
  );
}

/**
 * A payment without a paid time, or with a zero there, is listed under the time it was created.
 */
const paidAt = ({ paid_time, create_time }: ReportedPayment) => text(dateTime(paid_time || create_time));

function detail({ payments }: PaymentReport): Markup {
  // The card digits count only for card payments. A card payment with 123456 and reference R1
  // reads "Card ending 123456 · R1", without a reference just "Card ending 123456", and a cash
  // payment shows its reference or a dash even if card_last6 is filled.
  const reference = ({ method, card_last6, reference: given }: ReportedPayment) =>
    method === 'card' && card_last6
      ? html`${tr('Card ending')} ${card_last6}${raw(!!given && html` · <span data-no-translate>${given}</span>`)}`
      : name(given || '—');
  return paymentReportTable(
    [
      ...heads('Payment no.', 'Order', 'Paid time', 'Method', 'Customer', 'Cashier', 'Reference'),
      ...figures('Amount'),
      ...heads('Status'),
    ],
    payments.map(payment => [
      bold(name(payment.payment_number)),
      name(payment.order_number),
      paidAt(payment),
      payment.payment_method_name ? givenName(payment.payment_method_name) : text(titleCase(payment.method)),
      payment.customer_name ? name(payment.customer_name) : text(tr('Walk-in')),
      payment.cashier_name ? name(payment.cashier_name) : text(tr('Unassigned')),
      reference(payment),
      bold(money(payment.amount)),
      framework.statusBadge(payment.status),
    ]),
  );
}

/**
 * Makes the drawing function for one of the three lists of charges, which share their row shape.
 * It is called while PAYMENT_TABS is being built, but the texts are translated only in the inner
 * function, so they follow the language at the time of drawing.
 */
const charges =
  (of: 'taxes' | 'fees' | 'tips', amount: string, none: string) =>
  (report: PaymentReport): Markup =>
    paymentReportTable(
      [...heads('Order', 'Time'), ...figures(amount)],
      report[of].map((row: OrderCharge) => [name(row.order_number), text(dateTime(row.time)), bold(money(row.amount))]),
      tr(none),
    );

/**
 * The cards come as a list of their own in the report, and are not filtered out of payments here.
 */
function cards({ cards: payments }: PaymentReport): Markup {
  return paymentReportTable(
    [...heads('Payment no.', 'Order', 'Time', 'Card last 6', 'Reference'), ...figures('Amount')],
    payments.map(payment => [
      name(payment.payment_number),
      name(payment.order_number),
      paidAt(payment),
      text(payment.card_last6 || '—'),
      name(payment.reference || '—'),
      bold(money(payment.amount)),
    ]),
    tr('No card payments were recorded in this period.'),
  );
}

/**
 * Amounts keep the sign they have in the report, unlike the refunds in the recap.
 */
function other({ other_income_expenses: entries }: PaymentReport): Markup {
  return paymentReportTable(
    [...heads('Time', 'Type', 'Description'), ...figures('Amount')],
    entries.map(({ time, type, description, amount }) => [
      text(dateTime(time)),
      text(titleCase(type)),
      name(description),
      money(amount),
    ]),
    tr('No other income or expenses were recorded in this period.'),
  );
}

/**
 * The rows in the order shown. Refunds are held as positive amounts, and the -1 turns them round
 * for display: refunds of 100 are shown as minus Rp 100. Leave the sign out for amounts to be
 * shown as they come.
 */
const RECAP: readonly [label: string, key: PaymentRecap, sign?: -1][] = [
  ['Receipts', 'receipts'],
  ['Refunds', 'refunds', -1],
  ['Net collected', 'net_collected'],
  ['Order total', 'order_total'],
  ['Tax', 'tax'],
  ['Extra fees', 'fees'],
  ['Tips', 'tips'],
  ['Top-up received', 'topup_received'],
  ['Top-up refunds', 'topup_refunded', -1],
  ['Net top-up received', 'topups'],
  ['Net wallet credit', 'topup_wallet_credit'],
  ['External collections incl. top-ups', 'external_collections_including_topups'],
];

function recap({ recap: amounts }: PaymentReport): Markup {
  // The sign defaults to 1 for rows that name none.
  const rows = RECAP.map(([label, key, sign = 1]) => [bold(text(tr(label))), bold(money(sign * amounts[key]))]);
  return paymentReportTable([...heads('Metric'), ...figures('Amount')], rows);
}

function topups(report: PaymentReport): Markup {
  // The report of top-ups brings no formats or table of its own. Handing over paymentReportTable
  // gives its tables the same look and the same marking of figures as the other tabs.
  const words = { tr, money: idr, number, dateTime, table: paymentReportTable };
  return globalThis.NalvoMemberTopupReport!.body(report, words);
}

/**
 * The order here is the order of the tab buttons, and the keys are the values those buttons carry
 * into state.paymentReportTab. It has to stay below charges, which is called as soon as this
 * object is built.
 */
export const PAYMENT_TABS: Readonly<Record<string, PaymentTab>> = {
  summary: { label: 'Payment Summary', body: summary },
  detail: { label: 'Payment Detail', body: detail },
  tax: { label: 'Tax Detail', body: charges('taxes', 'Tax amount', 'No tax was collected in this period.') },
  fees: {
    label: 'Extra Fee Detail',
    body: charges('fees', 'Extra fee', 'No extra fee was collected in this period.'),
  },
  tips: { label: 'Tip Detail', body: charges('tips', 'Tip amount', 'No tips were recorded in this period.') },
  topups: { label: 'Top Up History', body: topups },
  cards: { label: 'Card Consumption Details', body: cards },
  other: { label: 'Other Income / Expenses', body: other },
  recap: { label: 'Summary', body: recap },
};

/**
 * The tab is any string, so only own keys count. A plain lookup would also find inherited names
 * such as "toString", which have no body.
 */
export function paymentReportBody(report: PaymentReport, tab: string): Markup {
  const { body } = Object.hasOwn(PAYMENT_TABS, tab) ? PAYMENT_TABS[tab]! : PAYMENT_TABS['recap']!;
  return body(report);
}
