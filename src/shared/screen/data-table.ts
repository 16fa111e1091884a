import { GripVertical } from 'lucide';
import { draw, html, type Markup, nodesOf, raw } from '../page/html';
import { icon } from '../page/icon';
import { AT_ONCE, drawInTwo, growingList } from './growing-list';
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

/** Rows that can be ticked; `chosen` is the screen's own set and outlives the table. */
export interface Ticks<Row> {
  chosen: Set<number | string>;
  label: (row: Row) => string;
  all: string;
  changed: () => void;
  /** What a tick changes besides itself. */
  ticked?: (chosen: Set<number | string>, row: Row, on: boolean) => void;
  readOnly?: boolean;
  /** Rows whose tick stays as it is. */
  isOff?: (row: Row) => boolean;
  /** Rows of which only some parts are chosen. */
  isPartly?: (row: Row) => boolean;
  /** What can be ticked of a row one by one, with a `partTick` each in its cells. A ticked row has all of them. */
  parts?: (row: Row) => readonly string[];
}

export function partTick(part: string, label: Markup): Markup {
  return html`<label class="part-tick"><input type="checkbox" class="tick-box" data-tick-part="${part}">${raw(label)}</label>`;
}

/** The row is chosen, or some of it. */
export function isTouched<Row>(
  { chosen, parts }: Pick<Ticks<Row>, 'chosen' | 'parts'>,
  row: Row,
  id: number | string,
): boolean {
  return chosen.has(id) || !!parts?.(row).some(part => chosen.has(part));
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

/** Pixels; no row is lower. */
const LOWEST_ROW = 50;
/** A row's height until one has been measured, and how many rows are ready above and below those in view. */
const [ROW_HEIGHT, SPARE_ROWS] = [52, 5];
/** Milliseconds; while somebody types, only what is in view is drawn. */
const LULL = 250;
/** Narrower windows show cards, which are as high as what they say. */
const CARDS_BELOW = 841;
/** A press on these, or beside them in their own columns, isn't meant for the row. */
const CONTROLS = 'a, button, input, select, textarea, label, summary, .grip, .pick, .row-actions';

/** A table of rows in hand. Long ones are drawn as they come into view. */
export function dataTable<Row>(host: HTMLElement, options: TableOptions<Row>): DataTable<Row> {
  const { id, ticks, open } = options;
  let rows: readonly Row[] = [];
  let sorted: readonly Row[] = [];
  let nothing = options.empty;
  let sort: { column: number; down: boolean } | null = null;

  const body = () => host.querySelector('tbody')!;
  const rowOf = (element: Element) => {
    const key = element.closest<HTMLElement>('tr[data-row]')?.dataset['row'];
    return key === undefined ? undefined : sorted.find(row => String(id(row)) === key);
  };

  /** How many rows the window has room for, as they lay when it was measured. */
  let inSight = 0;
  const measureSight = () => {
    const { clientHeight } = document.documentElement;
    inSight = Math.max(5, Math.ceil((clientHeight - Math.max(0, body().getBoundingClientRect().top)) / LOWEST_ROW));
  };
  const grow = growingList(body, (from, to) => {
    // The page is laid out when more rows follow; at a key it would have to do that for the measure.
    if (from) measureSight();
    return rowsOf(sorted.slice(from, to));
  });

  // What the page would have to lay itself out for is only asked in a lull, or while somebody scrolls.
  let [first, top, height] = [0, 0, ROW_HEIGHT];
  /** How many rows the host shows at once, as soon as that was measured. */
  let inView = Number.POSITIVE_INFINITY;
  let lull: ReturnType<typeof setTimeout> | undefined;
  const isWindow = () => !!options.onlyInView && innerWidth >= CARDS_BELOW;
  const space = (rows: number) => spaceOf(rows * height, columnsOf(options));
  const windowRows = () => Math.ceil((innerHeight * Number(options.onlyInView)) / height) + SPARE_ROWS;
  let stop = () => {};
  const endLull = () => {
    stop();
    clearTimeout(lull);
    lull = undefined;
  };
  const drawWindow = () => {
    endLull();
    first = Math.max(0, Math.floor(top / height) - SPARE_ROWS);
    const part = sorted.slice(first, first + windowRows());
    body().replaceChildren(space(first), rowsOf(part), space(sorted.length - first - part.length));
  };
  const drawBeginning = () => {
    const sight = Math.min(inView, windowRows(), sorted.length);
    const begun = Math.min(AT_ONCE, sight);
    first = 0;
    // With the space below them, all rows from before stay for that moment.
    const staying = sorted.length > begun ? Number.POSITIVE_INFINITY : 0;
    stop = drawInTwo(body(), [space(0), rowsOf(sorted.slice(0, begun))], staying, () => {
      body().append(rowsOf(sorted.slice(begun, sight)), space(sorted.length - sight));
    });
  };
  /** Leaves the rows alone that are there: somebody may be pressing one. */
  const drawRest = () => {
    endLull();
    if (host.scrollHeight > host.clientHeight) inView = Math.ceil(host.clientHeight / LOWEST_ROW);
    const drawn = body().querySelectorAll('[data-row]').length;
    const rest = sorted.slice(drawn, windowRows());
    if (!rest.length) return;
    const below = space(sorted.length - drawn - rest.length);
    body().lastElementChild!.replaceWith(rowsOf(rest), below);
  };
  const followScroll = () => {
    height = body().querySelector('[data-row]')?.getBoundingClientRect().height || ROW_HEIGHT;
    top = host.scrollTop;
    const moved = Math.floor(top / height) - SPARE_ROWS - first;
    const isDue = (lull && top) || moved > 2 || (moved < 0 && first > 0);
    if (isWindow() && sorted.length && isDue) drawWindow();
  };
  if (options.onlyInView) host.addEventListener('scroll', followScroll, { passive: true });

  const drawRows = () => {
    endLull();
    sorted = sort ? sortRows(rows, options.columns[sort.column]!, sort.down) : rows;
    if (isWindow() && sorted.length) {
      if (top) host.scrollTop = 0;
      top = 0;
      drawBeginning();
      lull = setTimeout(drawRest, LULL);
      tickHead();
      return;
    }
    if (!inSight) measureSight();
    grow(sorted.length, inSight);
    if (!sorted.length) draw(body(), emptyRow({ ...options, empty: nothing }));
    tickHead();
  };
  /** Rows as they are drawn, with their ticks. */
  const rowsOf = (part: readonly Row[]) => {
    const drawn = tableRows(part, options);
    tickRows(drawn);
    return drawn;
  };
  const tickRows = (part: ParentNode) => {
    if (!ticks) return;
    const chosen = new Set([...ticks.chosen].map(String));
    for (const box of part.querySelectorAll<HTMLInputElement>('[data-tick]')) {
      const isChosen = chosen.has(box.dataset['tick']!);
      const row = box.closest('tr');
      box.checked = isChosen;
      box.indeterminate = !isChosen && !!ticks.isPartly?.(rowOf(box)!);
      for (const part of row?.querySelectorAll<HTMLInputElement>('[data-tick-part]') ?? []) {
        part.checked = isChosen || chosen.has(part.dataset['tickPart']!);
        box.indeterminate ||= part.checked && !isChosen;
      }
      row?.classList.toggle('ticked', isChosen || box.indeterminate);
    }
  };
  const refreshTicks = () => {
    tickRows(body());
    tickHead();
  };
  const tickHead = () => {
    if (!ticks) return;
    const all = host.querySelector<HTMLInputElement>('[data-tick-all]');
    if (!all) return;
    const usable = ticks.isOff ? sorted.filter(row => !ticks.isOff!(row)) : sorted;
    const count = usable.filter(row => ticks.chosen.has(id(row))).length;
    all.checked = count > 0 && count === usable.length;
    const isStarted = (row: Row) => isTouched(ticks, row, id(row)) || !!ticks.isPartly?.(row);
    all.indeterminate = !all.checked && usable.some(isStarted);
  };

  draw(host, tableFrame(options));
  host.addEventListener('change', event => {
    const box = event.target as HTMLInputElement;
    if (!ticks || !box.matches('[data-tick], [data-tick-all], [data-tick-part]')) return;
    const { chosen, parts } = ticks;
    const put = (key: number | string, on: boolean) => (on ? chosen.add(key) : chosen.delete(key));
    if (box.matches('[data-tick-part]')) {
      const row = rowOf(box)!;
      // What is left of a whole are its other parts.
      if (chosen.delete(id(row))) for (const part of parts?.(row) ?? []) chosen.add(part);
      put(box.dataset['tickPart']!, box.checked);
    } else {
      const changed = box.matches('[data-tick-all]') ? sorted.filter(row => !ticks.isOff?.(row)) : [rowOf(box)!];
      for (const row of changed) {
        put(id(row), box.checked);
        for (const part of parts?.(row) ?? []) chosen.delete(part);
        ticks.ticked?.(chosen, row, box.checked);
      }
    }
    refreshTicks();
    ticks.changed();
  });
  host.addEventListener('click', event => {
    const target = event.target as Element;
    const head = target.closest<HTMLElement>('[data-sort]');
    if (head) {
      const column = Number(head.dataset['sort']);
      sort = { column, down: sort?.column === column ? !sort.down : false };
      for (const cell of host.querySelectorAll('th[aria-sort]')) cell.setAttribute('aria-sort', 'none');
      head.closest('th')?.setAttribute('aria-sort', sort.down ? 'descending' : 'ascending');
      drawRows();
    } else if (open && !target.closest(CONTROLS) && !document.getSelection()?.toString()) {
      const row = rowOf(target);
      if (row) open(row);
    }
  });
  host.addEventListener('keydown', event => {
    if (!open || event.key !== 'Enter' || !(event.target as Element).matches('tr[data-row]')) return;
    const row = rowOf(event.target as Element);
    if (row) open(row);
  });

  return {
    show(given, empty = options.empty) {
      rows = given;
      nothing = empty;
      drawRows();
    },
    refresh(row) {
      const shown = [...body().children].find(element => (element as HTMLElement).dataset['row'] === String(id(row)));
      rows = rows.map(other => (id(other) === id(row) ? row : other));
      sorted = sorted.map(other => (id(other) === id(row) ? row : other));
      shown?.replaceWith(rowsOf([row]));
      tickHead();
    },
    refreshTicks,
  };
}

/** Stands for rows that are out of view. */
function spaceOf(height: number, columns: number): Element {
  const row = document.createElement('tr');
  const cell = document.createElement('td');
  cell.colSpan = columns;
  cell.style.cssText = `height: ${height}px; padding: 0; border: 0`;
  row.hidden = !height;
  row.append(cell);
  return row;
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
