/*
 * Turns the ledger into the table below the filters, with the total and the pager. results()
 * filters the rows, settles the page, cuts out its rows and chooses the columns by view. It draws
 * markup without listeners: the buttons carry a record's id in data-open, which the page's click
 * listener hands to the editor. The filter object is shared with the page, and the page number is
 * written back to it.
 */
import { money as exact, sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { BookkeepingEntry, ExpenseType } from '../../../shared/records';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import { type PageOf, pageOf, rowsOf, sizedPager, sizeOf } from '../../../shared/screen/pager';
import type { Translate } from '../../../shared/screen/services';
import { message } from '../../../shared/time/date-range-limit';
import type { BookkeepingContext } from './bookkeeping-context';
import { type BookkeepingRow, filtered, rangeFault } from './bookkeeping-rows';
import { copy } from './bookkeeping-texts';

const SOURCES: Readonly<Record<string, string>> = { backoffice: 'Back office', pos: 'POS', import: 'Import' };

/** Where an entry was made. */
export function sourceLabel({ source }: Pick<BookkeepingEntry, 'source'>): string {
  // A source that is absent or not in the table above reads as 'Legacy'.
  return SOURCES[source ?? ''] ?? 'Legacy';
}

/** The view's rows with their total, and the pager. */
export function results(context: BookkeepingContext): Markup {
  const { data, view, filters, dateInput } = context;
  const tr = copy(context.language, context.tr);
  // These are the rows of all pages. The total is taken from them, and the cut to one page comes
  // later.
  const rows = filtered(data, view, filters, dateInput);
  const size = sizeOf(filters.size);
  const place = pageOf(rows.length, filters.page, size);
  // After a deletion or a narrower search the kept number may lie past the last page. Writing back
  // the page that was settled on keeps the filter in step with what is drawn.
  filters.page = place.page;
  // The days don't count as narrowing, so a day without entries says 'No records'. A search of
  // nothing but spaces doesn't count either.
  const isNarrowed = !!(filters.search.trim() || filters.category || filters.expense);
  const options = {
    tr,
    className: `bookkeeping-table ${view === 'expenses' ? '' : 'entries'}`,
    id: ({ id }: BookkeepingRow) => id,
    empty: html`<div class="empty"><span aria-hidden="true">▤</span> ${tr(isNarrowed ? 'No matching records' : 'No records')}</div>`,
  };
  const shown = rowsOf(rows, place);
  const table =
    view === 'expenses'
      ? tableMarkup(shown as ExpenseType[], { ...options, columns: expenseColumns(context, tr) })
      : tableMarkup(shown as BookkeepingEntry[], { ...options, columns: entryColumns(context, tr, shown, place) });
  return html`${raw(view !== 'expenses' && totalLine(context, tr, rows as BookkeepingEntry[]))}
    <div class="list-table sideways">${raw(table)}</div>
    ${raw(sizedPager(tr, place, size))}`;
}

function totalLine({ filters, money, language }: BookkeepingContext, tr: Translate, rows: BookkeepingEntry[]): Markup {
  const fault = rangeFault(filters);
  // The text is chosen in any case but drawn only when there is a fault; the total stands below it
  // either way.
  const complaint = fault === 'too long' ? message(language) : tr('Start date must not be after end date.');
  // Amounts are added by size, whatever their sign: 50 and -20 make 70. Number() also takes an
  // amount that arrives as text.
  const total = exact(sum(rows.map(({ amount }) => Math.abs(Number(amount)))));
  return html`${raw(fault && html`<p class="notice bad" role="alert">${complaint}</p>`)}
    <p class="bookkeeping-total"><strong>${tr('Total')}: ${money(total)}</strong> <span class="quiet">${tr('Totals include all matching records, not only this page.')}</span></p>`;
}

/** What opens a record, for those who may change it. */
function opener({ canUpdate }: BookkeepingContext, { id }: BookkeepingRow, text: string | number): Markup {
  // Without the right the cell is plain text, in keeping with editor(), which wouldn't open the
  // record anyway.
  return canUpdate ? html`<button type="button" class="link-button" data-open="${id}">${text}</button>` : html`${text}`;
}

function expenseColumns(context: BookkeepingContext, tr: Translate): Column<ExpenseType>[] {
  return [
    { title: tr('Code'), cell: row => opener(context, row, row.code ?? ''), isName: true },
    { title: tr('Expense'), cell: row => opener(context, row, row.name), isName: true },
    { title: tr('Category'), cell: ({ category_name }) => html`${category_name}`, isName: true },
    {
      title: tr('Status'),
      cell: ({ active }) =>
        html`<span class="badge ${active ? 'active' : 'inactive'}">${tr(active ? 'Active' : 'Inactive')}</span>`,
    },
    { title: tr('Memo'), cell: ({ memo }) => html`${memo || '—'}`, isName: true },
  ];
}

function entryColumns(
  context: BookkeepingContext,
  tr: Translate,
  shown: readonly BookkeepingRow[],
  { first }: PageOf,
): Column<BookkeepingEntry>[] {
  const { view, date, money } = context;
  // Numbers run on from page to page: when the page's first row is number 21, its third is 23.
  // They are kept by id because a cell is handed its row and not its position.
  const numbers = new Map(shown.map(({ id }, index) => [id, first + index]));
  return [
    { title: tr('No.'), cell: row => opener(context, row, numbers.get(row.id)!), className: 'place' },
    { title: tr('Time'), cell: row => opener(context, row, date(row.occurred_at)) },
    // The page would say it in the words of its menu.
    { title: tr('Source'), cell: row => html`${tr(sourceLabel(row))}`, isName: true },
    { title: tr('Expense'), cell: ({ expense_name }) => html`${expense_name || '—'}`, isName: true },
    { title: tr('Expense category'), cell: ({ category_name }) => html`${category_name || '—'}`, isName: true },
    { title: tr('Amount'), figure: true, cell: ({ amount }) => html`<strong>${money(amount)}</strong>` },
    {
      title: tr(view === 'income' ? 'Receive method' : 'Payment method'),
      cell: ({ payment_method_name }) => html`${payment_method_name}`,
    },
    { title: tr('Payer'), cell: row => html`${row.payer_name || row.staff_name || '—'}`, isName: true },
    { title: tr('Status'), cell: () => html`<span class="badge">${tr('Recorded')}</span>` },
    { title: tr('Memo'), cell: ({ memo }) => html`${memo || '—'}`, isName: true },
  ];
}
