import { GripVertical } from 'lucide';
import { draw, html, type Markup, nodesOf, raw } from '../page/html';
import { icon } from '../page/icon';
import { growingList } from './growing-list';
import { bindTicks, refreshTicks, rowOf, type ShownRows, type Ticks, tickHead, tickRows } from './row-ticks';
import { LOWEST_ROW, RowsInView } from './rows-in-view';
import type { Translate } from './services';

export interface Column<Row> {
  title: string;
  /** A quieter line below the title. */
  note?: string;
  cell: (row: Row) => Markup;
  /** Digits stand at the right. */
  figure?: boolean;
  className?: string;
  /** Makes the head a button that sorts by this. */
  sortBy?: (row: Row) => string | number;
  total?: Markup;
  /** Merchants' and customers' own words, which no language changes. */
  isName?: boolean;
}

export interface TableOptions<Row> {
  tr: Translate;
  columns: Column<Row>[];
  id: (row: Row) => number | string;
  empty: Markup;
  /** The row's buttons, in a last column without a title. */
  actions?: (row: Row) => Markup | null;
  /** What that column is called to those who can't see it. */
  actionsTitle?: string;
  /** Handles by which rows are put in order; the screen binds them. */
  handles?: { title: string; label: (row: Row) => string; hint: string };
  ticks?: Ticks<Row>;
  /** A press on a row, or Enter; not from its controls, nor while text is selected. */
  open?: (row: Row) => void;
  /** More attributes of a row. */
  row?: (row: Row) => Markup | null;
  className?: string;
  /**
   * Keeps only the rows in view in the page. Its host scrolls, and all rows are of one height. A number is the part of
   * the window's height that the host takes at most.
   */
  onlyInView?: boolean | number;
}

export interface DataTable<Row> {
  /** `empty` stands there when there are none, in place of the table's own. */
  show(rows: readonly Row[], empty?: Markup): void;
  /** Draws a row again in its place. */
  refresh(row: Row): void;
  /** Puts the ticks as `chosen` has them. */
  refreshTicks(): void;
}

/** A press on these, or beside them in their own columns, isn't meant for the row. */
const CONTROLS = 'a, button, input, select, textarea, label, summary, .grip, .pick, .row-actions';

interface Sorting {
  column: number;
  down: boolean;
}

/** A table of rows in hand. Long ones are drawn as they come into view. */
export function dataTable<Row>(host: HTMLElement, options: TableOptions<Row>): DataTable<Row> {
  const { id, columns, ticks, open } = options;
  const table: ShownRows<Row> = { host, id, rows: [] };
  const drawRows = rowDrawer(table, options);
  let given: readonly Row[] = [];
  let nothing = options.empty;
  let sorting: Sorting | null = null;
  const showRows = () => {
    table.rows = sorting ? sortRows(given, columns[sorting.column]!, sorting.down) : given;
    drawRows(nothing);
    if (ticks) tickHead(table, ticks);
  };

  draw(host, tableFrame(options));
  if (ticks) bindTicks(table, ticks);
  host.addEventListener('click', ({ target }) => {
    const head = (target as Element).closest<HTMLElement>('[data-sort]');
    if (!head) return;
    sorting = sortingBy(head, sorting);
    showHeads(host, head, sorting);
    showRows();
  });
  if (open) bindOpening(table, open);

  return {
    show(rows, empty = options.empty) {
      given = rows;
      nothing = empty;
      showRows();
    },
    refresh(row) {
      const renewed = (rows: readonly Row[]) => rows.map(other => (id(other) === id(row) ? row : other));
      given = renewed(given);
      table.rows = renewed(table.rows);
      const shown = [...bodyOf(host).children].find(
        element => (element as HTMLElement).dataset['row'] === String(id(row)),
      );
      shown?.replaceWith(tickedRows([row], table, options));
      if (ticks) tickHead(table, ticks);
    },
    refreshTicks() {
      if (ticks) refreshTicks(table, ticks);
    },
  };
}

function bodyOf(host: HTMLElement): Element {
  return host.querySelector('tbody')!;
}

/** Draws the table's rows, as many as the window has room for; the others follow. */
function rowDrawer<Row>(table: ShownRows<Row>, options: TableOptions<Row>): (nothing: Markup) => void {
  const { host } = table;
  const body = () => bodyOf(host);
  const rows = (from: number, to: number) => tickedRows(table.rows.slice(from, to), table, options);
  const count = () => table.rows.length;
  const share = Number(options.onlyInView ?? 0);
  /** How many rows the window has room for, as they lay when it was measured. */
  let inSight = 0;
  const measureSight = () => {
    const { clientHeight } = document.documentElement;
    inSight = Math.max(5, Math.ceil((clientHeight - Math.max(0, body().getBoundingClientRect().top)) / LOWEST_ROW));
  };
  const grow = growingList(body, (from, to) => {
    // The page is laid out when more rows follow; at a key it would have to do that for the measure.
    if (from) measureSight();
    return rows(from, to);
  });
  const drawCards = () => {
    if (!inSight) measureSight();
    grow(count(), inSight);
  };
  const columns = columnsOf(options);
  const inView = share ? new RowsInView({ host, share, columns, body, count, rows, drawCards }) : null;
  // On paper, nothing comes into view later.
  host.addEventListener('beforeprint', () => {
    if (body().querySelectorAll('[data-row]').length === count()) return;
    inView?.endLull();
    const { scrollTop } = host;
    body().replaceChildren();
    grow(count(), count());
    host.scrollTop = scrollTop;
  });

  return nothing => {
    inView?.endLull();
    if (inView?.fits()) return inView.begin();
    drawCards();
    if (!count()) draw(body(), emptyRow({ ...options, empty: nothing }));
  };
}

/** Rows as they are drawn, with their ticks. */
function tickedRows<Row>(
  rows: readonly Row[],
  table: ShownRows<Row>,
  options: TableOptions<Row>,
): Element | DocumentFragment {
  const drawn = tableRows(rows, options);
  if (options.ticks) tickRows(drawn, table, options.ticks);
  return drawn;
}

/** One more press on a head turns its order round. */
function sortingBy(head: HTMLElement, before: Sorting | null): Sorting {
  const column = Number(head.dataset['sort']);
  return { column, down: before?.column === column ? !before.down : false };
}

function showHeads(host: HTMLElement, head: HTMLElement, { down }: Sorting): void {
  for (const cell of host.querySelectorAll('th[aria-sort]')) cell.setAttribute('aria-sort', 'none');
  head.closest('th')?.setAttribute('aria-sort', down ? 'descending' : 'ascending');
}

function bindOpening<Row>(table: ShownRows<Row>, open: (row: Row) => void): void {
  const openAt = (target: Element) => {
    const row = rowOf(table, target);
    if (row) open(row);
  };
  table.host.addEventListener('click', event => {
    const target = event.target as Element;
    if (!target.closest(CONTROLS) && !document.getSelection()?.toString()) openAt(target);
  });
  table.host.addEventListener('keydown', event => {
    const target = event.target as Element;
    if (event.key === 'Enter' && target.matches('tr[data-row]')) openAt(target);
  });
}

/** The whole table as markup, for lists that are drawn by their page at once. */
export function tableMarkup<Row>(rows: readonly Row[], options: TableOptions<Row>): Markup {
  const body = rows.length ? html`${raw(rows.map(row => rowMarkup(row, options)))}` : emptyRow(options);
  return frameAround(options, body);
}

function tableFrame<Row>(options: TableOptions<Row>): Markup {
  return frameAround(options, html``);
}

function frameAround<Row>(options: TableOptions<Row>, body: Markup): Markup {
  const { tr, columns, handles, ticks, actions, actionsTitle = tr('Actions'), className } = options;
  const heads = columns.map(({ title, note, figure, sortBy, className: of }, index) => {
    const label = sortBy ? html`<button type="button" data-sort="${index}">${title}</button>` : html`${title}`;
    return html`<th class="${of}${figure && ' figure'}"${raw(sortBy && html` aria-sort="none"`)}>${raw(label)}${raw(note && html`<small>${note}</small>`)}</th>`;
  });
  const totals = columns.some(({ total }) => total !== undefined);
  return html`<table class="data-table ${className}">
    <thead><tr>${raw(handles && html`<th class="grip"><span class="unseen">${handles.title}</span></th>`)}${raw(ticks && html`<th class="pick"><label title="${ticks.all}"><input type="checkbox" class="tick-box" data-tick-all aria-label="${ticks.all}"${ticks.readOnly && ' disabled'}></label></th>`)}${raw(heads)}${raw(actions && html`<th class="actions"><span class="unseen">${actionsTitle}</span></th>`)}</tr></thead>
    <tbody>${raw(body)}</tbody>
    ${raw(totals && html`<tfoot><tr>${raw(handles && html`<td></td>`)}${raw(ticks && html`<td></td>`)}${raw(columns.map(({ total, figure }) => html`<td class="${figure && 'figure'}">${raw(total)}</td>`))}${raw(actions && html`<td></td>`)}</tr></tfoot>`)}
  </table>`;
}

function tableRows<Row>(rows: readonly Row[], options: TableOptions<Row>): Element | DocumentFragment {
  // Rows are only allowed inside a table, so the parser needs one around them.
  const parsed = nodesOf(html`<table><tbody>${raw(rows.map(row => rowMarkup(row, options)))}</tbody></table>`);
  const fragment = document.createDocumentFragment();
  fragment.append(...parsed.querySelector('tbody')!.children);
  return fragment;
}

function rowMarkup<Row>(row: Row, options: TableOptions<Row>): Markup {
  const { columns, id, handles, ticks, actions, open } = options;
  const cells = columns.map(
    ({ title, cell, figure, className, isName }) =>
      html`<td class="${className}${figure && ' figure'}" data-title="${title}"${isName && ' data-no-translate'}>${raw(cell(row))}</td>`,
  );
  const tick =
    ticks &&
    html`<td class="pick"><label><input type="checkbox" class="tick-box" data-tick="${id(row)}" aria-label="${ticks.label(row)}"${(ticks.readOnly || !!ticks.isOff?.(row)) && ' disabled'}></label></td>`;
  const handle =
    handles &&
    html`<td class="grip"><button type="button" data-item-drag="${id(row)}" aria-label="${handles.label(row)}" title="${handles.hint}">${raw(icon(GripVertical))}</button></td>`;
  return html`<tr data-row="${id(row)}"${raw(handles && html` data-item-order-id="${id(row)}"`)}${raw(open && html` tabindex="0"`)} ${raw(options.row?.(row))}>${raw(handle)}${raw(tick)}${raw(cells)}${raw(actions && html`<td class="row-actions">${raw(actions(row))}</td>`)}</tr>`;
}

function emptyRow<Row>(options: TableOptions<Row>): Markup {
  return html`<tr class="empty-row"><td colspan="${columnsOf(options)}">${raw(options.empty)}</td></tr>`;
}

function columnsOf<Row>({ columns, handles, ticks, actions }: TableOptions<Row>): number {
  return columns.length + [handles, ticks, actions].filter(Boolean).length;
}

/** Equal rows keep their order. */
function sortRows<Row>(rows: readonly Row[], { sortBy }: Column<Row>, down: boolean): Row[] {
  const keys = new Map(rows.map(row => [row, sortBy!(row)]));
  const compare = (one: string | number, other: string | number) =>
    typeof one === 'number' && typeof other === 'number' ? one - other : String(one).localeCompare(String(other));
  return [...rows].sort((one, other) => compare(keys.get(one)!, keys.get(other)!) * (down ? -1 : 1));
}
