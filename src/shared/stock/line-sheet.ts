/*
 * Draws the editable lines of a stock document into a host element and keeps the line objects in
 * step with what is typed. The caller hands its lines to show, which draws them, and gets them
 * back from lines, which first reads the fields into those same objects. Typing updates one row's
 * total and the sums without a redraw. Text that is no number is remembered for each line object,
 * so that the next drawing can put it back where a plain 0 would stand.
 */
import { X } from 'lucide';
import { draw, html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';
import { quantity } from '../quantity';
import { amountIn, checkNumber, decimalInput, moneyText } from '../screen/fields';
import type { Services } from '../screen/services';

export interface StockLine {
  quantity: number;
  unit_cost: number;
  /** As the service added it up: of a count, what was missing. */
  total_amount?: number;
}

type Figure = 'quantity' | 'unit_cost';
/**
 * Fields are called "cost-0" where the line says unit_cost, so reading and putting back both go
 * through these pairs.
 */
const FIGURES: readonly [field: string, figure: Figure][] = [
  ['quantity', 'quantity'],
  ['cost', 'unit_cost'],
];

interface LineSheet<Line> {
  page: Pick<Services, 'tr' | 'idr' | 'stockNumber'>;
  /** What moves, as the line's first cell. */
  name: (line: Line, index: number) => Markup;
  unit: (line: Line) => string;
  isReadOnly: boolean;
  /** Corrections may take away. */
  mayBeNegative?: boolean;
  /** Lets lines be taken out one by one. */
  remove?: (index: number) => void;
  /** As the service added them up. */
  sums?: { total_quantity: number; total_amount: number } | null | undefined;
}

export interface ShownLines<Line> {
  show(lines: Line[]): void;
  /** With what is typed by now. */
  lines(): Line[];
}

/** The lines of a stock document: what, how much, for how much, and what that makes. */
export function lineSheet<Line extends StockLine>(host: HTMLElement, options: LineSheet<Line>): ShownLines<Line> {
  const { page, isReadOnly, remove, sums } = options;
  const { tr, idr, stockNumber } = page;
  // The caller's own array, not a copy: readLine writes typed figures straight into its objects.
  let shown: Line[] = [];
  /** What stands in a line's fields and is no number: drawn anew as 0, it would be booked. */
  const unreadable = new WeakMap<Line, Map<Figure, string>>();

  const field = (index: number, name: string) => host.querySelector<HTMLInputElement>(`[name="${name}-${index}"]`);
  // Without sums from the service a line makes quantity times price, so 3 at 5000 is 15000.
  const totalOf = (line: Line) => (sums && line.total_amount) || line.quantity * line.unit_cost;
  const showSums = () => {
    const total = (amount: (line: Line) => number) => shown.reduce((sum, line) => sum + amount(line), 0);
    const amounts = [
      `${tr('kinds:')} ${shown.length}`,
      `${tr('Qty:')} ${stockNumber(sums?.total_quantity ?? quantity(total(line => line.quantity)))}`,
      `${tr('Total:')} ${idr(sums?.total_amount ?? total(totalOf))}`,
    ];
    // Comes with the markup that show draws, so sums can be written only after a first drawing.
    const text = host.querySelector<HTMLElement>('.line-sums')!;
    text.textContent = amounts.join('   ');
    text.hidden = !shown.length;
  };
  // Bound to the host, because show draws the rows anew and listeners on them would be lost.
  host.addEventListener('input', ({ target }) => {
    const row = (target as Element).closest<HTMLElement>('[data-line]');
    if (!row) return;
    const index = Number(row.dataset['line']);
    const line = readLine(index);
    row.querySelector('output')!.textContent = idr(totalOf(line));
    showSums();
  });
  host.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-remove-line]');
    if (button) remove?.(Number(button.dataset['removeLine']));
  });

  return {
    show(lines) {
      shown = lines;
      draw(host, sheetMarkup(lines, { ...options, totalOf }));
      // Needs the new inputs, so it follows the drawing. Texts are found by object identity: a
      // caller that passes copies of its lines loses what was unreadable in them.
      for (const [index, line] of lines.entries()) keepUnreadable(line, index);
      showSums();
    },
    lines() {
      for (const index of shown.keys()) readLine(index);
      return shown;
    },
  };

  /** What is no number yet counts as nothing; the form refuses it. */
  function readLine(index: number): Line {
    const line = shown[index]!;
    // Starts empty at each reading, so a field that has been mended forgets its old text.
    const texts = new Map<Figure, string>();
    for (const [name, figure] of FIGURES) {
      const input = field(index, name);
      if (!input || isReadOnly) continue;
      const typed = amountIn(input);
      // An empty text is tested on its own, since Number('') is 0 and not NaN; otherwise a cleared
      // field would come back as 0.
      if (!typed || Number.isNaN(Number(typed))) texts.set(figure, input.value);
      line[figure] = Number(typed) || 0;
    }
    unreadable.set(line, texts);
    return line;
  }

  /** A number that has come since, such as another ingredient's price, takes its place. */
  function keepUnreadable(line: Line, index: number): void {
    for (const [name, figure] of FIGURES) {
      const text = unreadable.get(line)?.get(figure);
      // Compared with undefined because an emptied field is kept as '', which must be put back
      // too.
      if (text === undefined || line[figure]) continue;
      const input = field(index, name)!;
      input.value = text;
      // The input was just drawn, so its validity has to be worked out again from the text put
      // into it.
      checkNumber(input);
    }
  }
}

function sheetMarkup<Line extends StockLine>(
  lines: readonly Line[],
  {
    page,
    name,
    unit,
    isReadOnly,
    mayBeNegative,
    remove,
    totalOf,
  }: LineSheet<Line> & { totalOf: (line: Line) => number },
): Markup {
  const { tr, idr } = page;
  const off = isReadOnly && ' disabled';
  const row = (line: Line, index: number) => {
    // People count from 1, names and data-line from 0: the third row has "quantity-2" and the
    // label "Qty 3".
    const label = (title: string) => `${tr(title)} ${index + 1}`;
    return html`<div class="sheet-row" data-line="${index}">
      ${raw(name(line, index))}
      <span class="line-unit" data-title="${tr('Unit')}" aria-label="${label('Unit')}" data-no-translate>${unit(line)}</span>
      <span class="field" data-title="${tr('Qty')}"><input ${raw(decimalInput(line.quantity))}${raw(!mayBeNegative && html` min="0"`)} required name="quantity-${index}" aria-label="${label('Qty')}"${off}></span>
      <span class="field money" data-title="${tr('Unit price')}"><span class="unit">Rp</span><input type="text" inputmode="decimal" autocomplete="off" required data-number="money" data-stored="${line.unit_cost}" name="cost-${index}" value="${moneyText(line.unit_cost)}" aria-label="${label('Unit price')}"${off}></span>
      <output data-title="${tr('Total price')}" aria-label="${label('Total price')}">${idr(totalOf(line))}</output>
      ${raw(remove && !isReadOnly && html`<button type="button" class="line-remove" data-remove-line="${index}" aria-label="${label('Remove item')}">${raw(icon(X))}</button>`)}
    </div>`;
  };
  const heads = ['Item', 'Unit', 'Qty', 'Unit price', 'Total price'];
  // The sums stand outside the sheet, which is hidden when there are no lines; showSums looks for
  // them even then.
  return html`<p class="line-sums quiet" role="status"></p>
    <div class="sheet stock-lines${!!remove && !isReadOnly && ' removable'}"${!lines.length && ' hidden'}>
      <div class="sheet-head">${raw(heads.map(head => html`<span>${tr(head)}</span>`))}</div>
      ${raw(lines.map(row))}
    </div>`;
}

/** Prices below 0 are slips; the field alone would take them. */
export function negativePrice(lines: readonly StockLine[]): string | undefined {
  // Finds the first such line and answers with its field's name: prices 5000 and -1 give "cost-1".
  // A price of 0 passes.
  const index = lines.findIndex(({ unit_cost }) => unit_cost < 0);
  return index < 0 ? undefined : `cost-${index}`;
}
