import { moneyMarkup } from '../money/money-markup';
import { html, type Markup, raw } from '../page/html';
import { isOwnName } from '../texts/given-names';
import { isFigure } from './report-cells';
import type { ReportColumn, ReportRow, ReportTable } from './report-reply';

export interface ReportTableOptions {
  label: (english: string) => string;
  cell: (column: ReportColumn, row: ReportRow) => string;
  /** A sum; without it the table has no totals row. */
  total?: ((column: ReportColumn, value: unknown) => string) | false;
  /** Where the totals stand: above the rows, if it doesn't say. */
  totalsIn?: 'body' | 'foot';
  numbered?: boolean;
  /** What stands in place of a row's plain number. */
  number?: (row: ReportRow, position: number) => Markup | false;
  /** Columns that can't be sorted by have a plain heading. */
  sortable?: (column: ReportColumn) => boolean;
  /** Keys of the rows whose children are shown. */
  open?: ReadonlySet<string>;
  /** What stands in a cell in place of its plain text. */
  content?: (column: ReportColumn, row: ReportRow, text: string) => Markup | null;
}

/**
 * The served page of a report. Headings carry the column in `data-report-sort`, rows with children the key in
 * `data-report-open`; the totals row, children and the row of an empty table have marks by which others pass over them.
 */
export function reportTable(report: ReportTable, options: ReportTableOptions): Markup {
  const { columns, rows, page, page_size } = report;
  const { label, numbered, total, totalsIn = 'body' } = options;
  const first = (page - 1) * page_size + 1;
  const totals = total && rows.length > 0 && totalsRow(report, total, !!numbered);
  const body = rows.flatMap((row, index) => [
    rowMarkup(report, row, options, first + index),
    ...(isOpen(row, options) ? row.children!.map(child => rowMarkup(report, child, options)) : []),
  ]);
  const empty = html`<tr class="empty-row"><td colspan="${columns.length + Number(!!numbered)}"><p class="empty">${label('No records in this range.')}</p></td></tr>`;
  return html`<table class="figure-table">
    <thead><tr>${raw(numbered && html`<th class="row-number">${label('No.')}</th>`)}${raw(columns.map(column => heading(column, report, options)))}</tr></thead>
    <tbody>${raw(totalsIn === 'body' && totals)}${raw(rows.length ? body : empty)}</tbody>
    ${raw(totalsIn === 'foot' && totals && html`<tfoot>${raw(totals)}</tfoot>`)}
  </table>`;
}

function heading(column: ReportColumn, { sort, direction }: ReportTable, options: ReportTableOptions): Markup {
  const { label, sortable } = options;
  const isSorted = column.key === sort;
  const isDown = direction === 'desc';
  const order = isSorted && html` aria-sort="${isDown ? 'descending' : 'ascending'}"`;
  const title = label(column.label);
  const name =
    sortable && !sortable(column)
      ? html`${title}`
      : html`<button type="button" data-report-sort="${column.key}">${title}${isSorted && (isDown ? ' ↓' : ' ↑')}</button>`;
  return html`<th class="${isFigure(column.type) && 'figure'}"${raw(order)}>${raw(name)}</th>`;
}

function totalsRow(
  { columns, totals }: ReportTable,
  total: (column: ReportColumn, value: unknown) => string,
  numbered: boolean,
): Markup {
  const cells = columns.map((column, index) => {
    const text = index === 0 || Object.hasOwn(totals, column.key) ? total(column, totals[column.key]) : '';
    return html`<td class="${index > 0 && 'figure'}">${raw(figureText(text, column.type))}</td>`;
  });
  return html`<tr class="report-totals" data-report-totals>${raw(numbered && html`<td class="row-number"></td>`)}${raw(cells)}</tr>`;
}

function rowMarkup({ columns }: ReportTable, row: ReportRow, options: ReportTableOptions, number?: number): Markup {
  const { label, cell, content, numbered } = options;
  const cells = columns.map((column, index) => {
    const text = cell(column, row);
    const toggle = index === 0 && number !== undefined && !!row.children?.length && openControl(row, options);
    const isName = !isFigure(column.type) && column.type !== 'enum' && isOwnName(text);
    return html`<td class="${isFigure(column.type) && 'figure'}" data-title="${label(column.label)}"${isName && ' data-no-translate'}>${raw(toggle)}${raw(content?.(column, row, text) ?? figureText(text, column.type))}</td>`;
  });
  return html`<tr${raw(number === undefined && html` class="report-child" data-report-child`)}>${raw(numbered && html`<td class="row-number">${raw((number && options.number?.(row, number)) || html`${number}`)}</td>`)}${raw(cells)}</tr>`;
}

function figureText(text: string, type: string): Markup {
  return type === 'money' ? moneyMarkup(text) : html`${text}`;
}

function openControl(row: ReportRow, options: ReportTableOptions): Markup {
  const shown = isOpen(row, options);
  const name = `${options.label('Expand category')}: ${row.category ?? ''}`;
  return html`<button type="button" class="report-open" data-report-open="${row.key}" aria-expanded="${String(shown)}" aria-label="${name}">${shown ? '⌄' : '›'}</button>`;
}

function isOpen({ key, children }: ReportRow, { open }: ReportTableOptions): boolean {
  return !!children?.length && !!open?.has(String(key));
}
