/*
 * Builds the part of a statement that changes with its filter: the total, the table of entries and
 * the pager. It works in two ways: with a summary from the service, the count and total come from
 * there and the entries in hand are one page; without one, both are worked out from the entries in
 * hand, which are then cut into pages here. The open tab decides the columns and the sign of the
 * amounts. Buttons carry ids in data attributes, for the click listener of the statement's dialog.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { ReceivableTransaction } from '../../../shared/records';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import { pageOf, rowsOf, sizedPager, sizeOf } from '../../../shared/screen/pager';
import type { CreditSalesWorkspace } from './credit-sales-context';
import { filteredRows, rangeFault, signedAmount, statementFilter, totalOf } from './credit-statement-rows';

const KINDS: Readonly<Record<string, string>> = {
  charge: 'Charge',
  repayment: 'Repayment',
  adjustment_debit: 'Debit adjustment',
  adjustment_credit: 'Credit adjustment',
};

const TOTALS = { all: 'Ledger movement', repayment: 'Net repayments', billing: 'Net billing' } as const;

/** The statement's total, its entries and the pager. */
export function statementEntries(workspace: CreditSalesWorkspace): Markup {
  // The summary is null while a changed filter still waits for its reply, and then the figures
  // come from the entries in hand.
  const { context, tr, summary } = workspace;
  const filter = statementFilter(context);
  const fault = rangeFault(filter);
  // A faulty range shows no entries and sets the summary aside, so no count or total of an earlier
  // range stands beside the warning.
  const rows = fault ? [] : filteredRows(workspace);
  const known = fault ? null : summary;
  const size = sizeOf(filter.size);
  const place = pageOf(known?.count ?? rows.length, filter.page, size);
  // Written back so that the next request and the pager start from the page really shown.
  filter.page = place.page;
  // The service has sent only this page.
  const shown = known ? rows : rowsOf(rows, place);
  const table = tableMarkup(shown, {
    tr,
    columns: columnsOf(workspace),
    id: ({ id }) => id,
    empty: html`<p class="empty">${tr('No records')}</p>`,
  });
  // Without a summary, the total adds up all the rows that match, not just those on the page in
  // view.
  return html`<p class="credit-total">${tr(TOTALS[filter.tab])} <strong>${context.money(known?.total ?? totalOf(rows, filter.tab))}</strong></p>
    <div class="list-table">${raw(table)}</div>${raw(sizedPager(tr, place, size))}`;
}

function columnsOf(workspace: CreditSalesWorkspace): Column<ReceivableTransaction>[] {
  const { context, tr, account } = workspace;
  const { tab } = statementFilter(context);
  const below = (text: string | undefined) => raw(!!text && html`<small>${text}</small>`);
  const time: Column<ReceivableTransaction> = {
    title: tr('Time'),
    // A kind without a label is shown by its raw name.
    cell: ({ occurred_at, transaction_type: kind }) =>
      html`${context.date(occurred_at)}${below(tr(KINDS[kind] ?? kind))}`,
    isName: true,
  };
  const amount: Column<ReceivableTransaction> = {
    title: tr('Amount'),
    figure: true,
    // The sign depends on the tab. A repayment of 50,000 counts as 50,000 among repayments but as
    // -50,000 in the other tabs, where it lowers the debt.
    cell: entry => html`<strong>${context.money(signedAmount(entry, tab))}</strong>`,
  };
  const description: Column<ReceivableTransaction> = {
    title: tr('Description'),
    cell: ({ memo, reference }) => html`${memo || '—'}${below(reference)}`,
    isName: true,
  };
  const settings = { title: tr('Settings'), cell: (entry: ReceivableTransaction) => stateOf(workspace, entry) };
  const method: Column<ReceivableTransaction> = {
    title: tr('Payment method'),
    cell: ({ payment_method_key: key }) => html`${key ? context.methodName(key) : '—'}`,
    isName: true,
  };
  const plain = (title: string, field: 'repayer_name' | 'operator_name') => ({
    title: tr(title),
    cell: (entry: ReceivableTransaction) => html`${entry[field] || '—'}`,
    isName: true,
  });
  // The billing tab and the tab with all activity share the second set of columns.
  if (tab === 'repayment')
    return [
      ...[time, amount, method, plain('Repayer name', 'repayer_name')],
      ...[plain('Operator', 'operator_name'), description, settings],
    ];
  return [
    time,
    { title: tr('Receipt number'), cell: receiptOf, isName: true },
    amount,
    {
      title: tr('Account name'),
      cell: ({ operator_name }) => html`${account?.name}${below(operator_name)}`,
      isName: true,
    },
    ...[description, settings],
  ];
}

/**
 * Takes the first number that isn't empty, in the order payment, order, reference. It becomes a
 * button only when there is an order to open.
 */
function receiptOf({ payment_number, order_number, reference, order_id }: ReceivableTransaction): Markup {
  const number = payment_number || order_number || reference || '—';
  return order_id
    ? html`<button type="button" class="link-button" data-order="${order_id}">${number}</button>`
    : html`${number}`;
}

/**
 * The order of the checks matters: a repayment that has been reversed is still a repayment, so
 * without the first check it would be offered for reversal again. Entries of other kinds get a
 * dash, as do all that remain when the person may not update.
 */
function stateOf({ context, tr }: CreditSalesWorkspace, entry: ReceivableTransaction): Markup {
  if (entry.reversal_id) return html`<span class="quiet">${tr('Reversed')}</span>`;
  if (entry.reversed_transaction_id) return html`<span class="quiet">${tr('Reversal')}</span>`;
  if (entry.transaction_type !== 'repayment' || !context.canUpdate) return html`—`;
  return html`<button type="button" class="link-button danger" data-reverse="${entry.id}">${tr('Reverse')}</button>`;
}
