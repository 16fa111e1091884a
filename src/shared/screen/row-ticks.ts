import { html, type Markup, raw } from '../page/html';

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

/** The rows of a table as they stand there. */
export interface ShownRows<Row> {
  readonly host: HTMLElement;
  readonly id: (row: Row) => number | string;
  rows: readonly Row[];
}

/** The row that an element lies in. */
export function rowOf<Row>({ id, rows }: ShownRows<Row>, element: Element): Row | undefined {
  const key = element.closest<HTMLElement>('tr[data-row]')?.dataset['row'];
  return key === undefined ? undefined : rows.find(row => String(id(row)) === key);
}

export function bindTicks<Row>(table: ShownRows<Row>, ticks: Ticks<Row>): void {
  table.host.addEventListener('change', ({ target }) => {
    const box = target as HTMLInputElement;
    if (box.matches('[data-tick-part]')) takePart(box, table, ticks);
    else if (box.matches('[data-tick-all]')) {
      for (const row of usableRows(table, ticks)) takeRow(row, box.checked, table, ticks);
    } else if (box.matches('[data-tick]')) takeRow(rowOf(table, box)!, box.checked, table, ticks);
    else return;
    refreshTicks(table, ticks);
    ticks.changed();
  });
}

function takePart<Row>(box: HTMLInputElement, table: ShownRows<Row>, { chosen, parts }: Ticks<Row>): void {
  const row = rowOf(table, box)!;
  // What is left of a whole are its other parts.
  if (chosen.delete(table.id(row))) for (const part of parts?.(row) ?? []) chosen.add(part);
  put(chosen, box.dataset['tickPart']!, box.checked);
}

function takeRow<Row>(row: Row, on: boolean, { id }: ShownRows<Row>, { chosen, parts, ticked }: Ticks<Row>): void {
  put(chosen, id(row), on);
  for (const part of parts?.(row) ?? []) chosen.delete(part);
  ticked?.(chosen, row, on);
}

function put(chosen: Set<number | string>, key: number | string, on: boolean): void {
  if (on) chosen.add(key);
  else chosen.delete(key);
}

/** Puts the ticks as `chosen` has them. */
export function refreshTicks<Row>(table: ShownRows<Row>, ticks: Ticks<Row>): void {
  tickRows(table.host.querySelector('tbody')!, table, ticks);
  tickHead(table, ticks);
}

export function tickRows<Row>(part: ParentNode, table: ShownRows<Row>, ticks: Ticks<Row>): void {
  const chosen = new Set([...ticks.chosen].map(String));
  for (const box of part.querySelectorAll<HTMLInputElement>('[data-tick]')) {
    const isChosen = chosen.has(box.dataset['tick']!);
    const row = box.closest('tr');
    box.checked = isChosen;
    box.indeterminate = !isChosen && !!ticks.isPartly?.(rowOf(table, box)!);
    for (const part of row?.querySelectorAll<HTMLInputElement>('[data-tick-part]') ?? []) {
      part.checked = isChosen || chosen.has(part.dataset['tickPart']!);
      box.indeterminate ||= part.checked && !isChosen;
    }
    row?.classList.toggle('ticked', isChosen || box.indeterminate);
  }
}

export function tickHead<Row>(table: ShownRows<Row>, ticks: Ticks<Row>): void {
  const { host, id } = table;
  const all = host.querySelector<HTMLInputElement>('[data-tick-all]');
  if (!all) return;
  const usable = usableRows(table, ticks);
  const count = usable.filter(row => ticks.chosen.has(id(row))).length;
  all.checked = count > 0 && count === usable.length;
  const isStarted = (row: Row) => isTouched(ticks, row, id(row)) || !!ticks.isPartly?.(row);
  all.indeterminate = !all.checked && usable.some(isStarted);
}

function usableRows<Row>({ rows }: ShownRows<Row>, { isOff }: Ticks<Row>): readonly Row[] {
  return isOff ? rows.filter(row => !isOff(row)) : rows;
}
