/*
 * Finds elements on the page and turns records into table markup for the console's views.
 * renderDataTable builds the heads itself and leaves the rows to tableRows, which passes each
 * value through cell; tableRows is exported, so rows can also be made without a table around them.
 * No state is kept between calls.
 */
import { drawIfChanged } from '../../shared/page/draw-if-changed';
import { html, type Markup, raw } from '../../shared/page/html';

export function $<Found extends HTMLElement = HTMLElement>(
  selector: string,
  root: ParentNode = document,
): Found | null {
  // The type argument is the caller's claim: nothing checks at run time that the element found is
  // of that class.
  return root.querySelector<Found>(selector);
}

export function $$<Found extends HTMLElement = HTMLElement>(selector: string, root: ParentNode = document): Found[] {
  return [...root.querySelectorAll<Found>(selector)];
}

/** A reading every few seconds moves neither focus nor scroll. */
export function drawChanged(id: string, markup: Markup): void {
  const host = document.getElementById(id);
  if (host) drawIfChanged(host, markup);
}

export function detail(label: string, value: string | number | null | undefined): Markup {
  return html`<div><dt>${label}</dt><dd title="${value}">${value}</dd></div>`;
}

export function statusClass(status: number): 'good' | 'warn' | 'bad' {
  // For example 204 gives good, 304 warn and 404 bad; whatever lies below 300 is good.
  if (status >= 400) return 'bad';
  return status >= 300 ? 'warn' : 'good';
}

interface TableOptions {
  /** What stands in place of a table without rows. */
  empty?: string;
  sortable?: boolean;
  sort?: string | null;
  direction?: 'asc' | 'desc';
}

type Row = Readonly<Record<string, unknown>>;

/** A table of any records; its columns are named as their fields are. */
export function renderDataTable(columns: string[], rows: Row[] | null | undefined, options: TableOptions = {}): Markup {
  // null, undefined and an empty array all end here, so the heads below may rely on rows[0].
  if (!rows?.length) return html`<div class="empty">${options.empty || 'No records found.'}</div>`;
  const arrow = options.direction === 'desc' ? ' ↓' : ' ↑';
  const heads = columns.map(column => {
    const text = html`${column}${column === options.sort && arrow}`;
    // The first row alone decides for the head, while cell decides for each value: a column that
    // starts with NULL has a plain head even over numbers.
    const look = raw(typeof rows[0]![column] === 'number' && html` class="figure"`);
    return options.sortable
      ? html`<th${look} data-db-sort="${column}">${raw(text)}</th>`
      : html`<th${look}>${raw(text)}</th>`;
  });
  return html`<table class="data-table"><thead><tr>${raw(heads)}</tr></thead><tbody>${raw(tableRows(columns, rows))}</tbody></table>`;
}

export function tableRows(columns: string[], rows: readonly Row[]): Markup {
  return html`${raw(rows.map(row => html`<tr>${raw(columns.map(column => cell(row[column])))}</tr>`))}`;
}

function cell(value: unknown): Markup {
  // Must come before the typeof test below, because null is an 'object' too; undefined isn't
  // caught here and ends as an empty cell.
  if (value === null) return html`<td title="null"><i>NULL</i></td>`;
  if (typeof value === 'number') return html`<td class="figure" title="${value}">${value}</td>`;
  const text = typeof value === 'object' ? JSON.stringify(value) : String(value ?? '');
  return html`<td title="${text}">${text}</td>`;
}
