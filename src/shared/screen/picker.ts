import { draw, html, type Markup, raw } from '../page/html';
import { type Column, dataTable } from './data-table';
import { type Layer, openDialogLayer } from './layer';
import { rowSearch } from './row-search';
import { isTouched, type Ticks } from './row-ticks';
import type { Translate } from './services';

export interface PickerCategory {
  /** Empty stands for all rows. */
  id: string;
  name: string;
  depth?: number;
  /** A merchant's own name, which no language changes. */
  isName?: boolean;
}

interface PickerSearch<Row> {
  label: string;
  about?: string;
  matches?: (row: Row, text: string) => boolean;
  /** In its place where there are very many rows: all that is found of one, made before somebody types. */
  text?: (row: Row) => string;
}

export interface PickerOptions<Row> {
  host: Element;
  tr: Translate;
  title: string;
  subtitle?: string;
  /** What a choice means, above the rows. */
  text?: string;
  rows: readonly Row[];
  id: (row: Row) => string | number;
  /** The rail at the side; the first one is chosen at first. */
  categories?: readonly PickerCategory[];
  isIn?: (row: Row, category: string) => boolean;
  /** A field each: "Name", "ID Item". `about` says more to those who can't see it. */
  searches?: readonly PickerSearch<Row>[];
  columns: Column<Row>[];
  /** What is ticked at first. The caller's own list stays as it is until "Yes". */
  chosen: Iterable<string | number>;
  /** What a tick changes besides itself, such as the parts of a whole that was ticked. */
  ticked?: (chosen: Set<number | string>, row: Row, on: boolean) => void;
  /** Rows whose tick stays as it is. */
  isOff?: (row: Row) => boolean;
  /** Rows of which only some parts are chosen. */
  isPartly?: (row: Row) => boolean;
  /** What can be ticked of a row one by one. */
  parts?: (row: Row) => readonly string[];
  label: (row: Row) => string;
  count?: (chosen: ReadonlySet<number | string>) => string;
  empty: Markup;
  readOnly?: boolean;
  /** For rows that need more room than others. */
  className?: string;
  /** Stands over a form, as `openLayer` knows it. */
  overForm?: boolean;
  /** Of the switch that hides all others; empty leaves it out. */
  onlyChosenLabel?: string;
  /** Lets people type at once. Where that brings up a keyboard over the list, they choose it themselves. */
  focusSearch?: boolean;
  /** In place of "Yes". */
  saveLabel?: string;
  /** Adds a button that leaves everything as it is. */
  cancelLabel?: string;
  /** Some rows are higher than others. */
  isUneven?: boolean;
  /** Works before the picker closes, which stays open when this fails or answers false. */
  accept?: (chosen: Set<number | string>) => Promise<boolean>;
  /** What × is called; "Close" when nothing is said. */
  closeLabel?: string;
  done: (chosen: Set<number | string>) => void;
}

/** For rows that hold choices of their own. */
export interface OpenPicker {
  root: HTMLElement;
  chosen: Set<number | string>;
  /** Ticks and counts again, after `chosen` was changed. */
  refresh(): void;
}

/** One or many of a long list: categories at the side, searches above, and what is ticked goes back with "Yes". */
export function openPicker<Row>(options: PickerOptions<Row>): OpenPicker {
  const { tr, id, columns, empty, count, categories = [] } = options;
  const chosen = new Set(options.chosen);
  let category = categories[0]?.id ?? '';
  const layer = openPickerLayer(options, category);
  const { root } = layer;
  const showCount = () => {
    root.querySelector('.count')!.textContent = count?.(chosen) ?? '';
  };
  const ticks = ticksOf(options, chosen, showCount);
  const host = root.querySelector<HTMLElement>('.picker-rows')!;
  const table = dataTable(host, { tr, columns, id, empty, ticks, onlyInView: !options.isUneven });
  const find = rowFinder(options, ticks);
  const isOnlyChosen = () => !!root.querySelector<HTMLInputElement>('[data-only-chosen]')?.checked;
  const showRows = () => {
    const fields = [...root.querySelectorAll<HTMLInputElement>('.picker-tools [data-search]')];
    const typed = fields.map(({ value }) => value.trim());
    table.show(find(typed, category, isOnlyChosen()));
    showCount();
  };

  root.addEventListener('input', event => {
    if ((event.target as Element).matches('[data-search], [data-only-chosen]')) showRows();
  });
  root.addEventListener('click', event => {
    const target = event.target as Element;
    const rail = target.closest<HTMLElement>('[data-category]');
    if (rail) {
      category = rail.dataset['category']!;
      draw(root.querySelector('.picker-rail')!, railMarkup(categories, category));
      showRows();
    } else if (target.closest('[data-picker-done]')) void finish(layer, options, chosen);
  });
  showRows();
  return {
    root,
    chosen,
    refresh() {
      if (isOnlyChosen()) showRows();
      else table.refreshTicks();
      showCount();
    },
  };
}

function openPickerLayer<Row>(options: PickerOptions<Row>, category: string): Layer {
  const { host, tr, title, subtitle, text, readOnly, categories = [], searches = [] } = options;
  const { saveLabel = tr('Yes'), cancelLabel, closeLabel, overForm, focusSearch = true } = options;
  const { onlyChosenLabel = tr('Only selected items are displayed') } = options;
  return openDialogLayer({
    host,
    tr,
    title,
    ...(subtitle && { subtitle }),
    ...(overForm && { overForm }),
    ...(closeLabel && { closeLabel }),
    wide: true,
    className: `picker-layer ${options.className ?? ''}`,
    focus: focusSearch ? 'input[type="search"]' : '[role="dialog"]',
    body: html`<div class="picker${!categories.length && ' without-rail'}" data-modal-dirty-ignore>
      ${raw(categories.length > 0 && html`<nav class="picker-rail" aria-label="${tr('Category')}">${raw(railMarkup(categories, category))}</nav>`)}
      <div class="picker-tools">
        ${raw(onlyChosenLabel && html`<label class="tick-line"><input type="checkbox" class="tick-box" data-only-chosen><span>${onlyChosenLabel}</span></label>`)}
        ${raw(searches.map((search, index) => html`<label class="field search"><input type="search" data-search="${index}" placeholder="${search.label}" aria-label="${search.about ?? search.label}" autocomplete="off"></label>`))}
        <span class="quiet count" role="status"></span>
        ${raw(text && html`<p class="quiet">${text}</p>`)}
      </div>
      <div class="picker-rows"></div>
    </div>`,
    footer: html`${raw(cancelLabel && html`<button type="button" class="button" data-layer-close>${cancelLabel}</button>`)}<button type="button" class="button primary" data-picker-done>${readOnly ? tr('Close') : saveLabel}</button>`,
  });
}

function railMarkup(categories: readonly PickerCategory[], shown: string): Markup {
  const buttons = categories.map(({ id, name, depth = 0, isName }) => {
    const isShown = id === shown;
    return html`<button type="button" data-category="${id}" class="${isShown && 'active'}" aria-pressed="${String(isShown)}" style="--depth: ${depth}"${isName && ' data-no-translate'}>${name}</button>`;
  });
  return html`${raw(buttons)}`;
}

function ticksOf<Row>(options: PickerOptions<Row>, chosen: Set<number | string>, changed: () => void): Ticks<Row> {
  const { tr, label, ticked, isOff, isPartly, parts, readOnly } = options;
  return {
    chosen,
    label,
    all: tr('Select all visible items'),
    changed,
    ...(ticked && { ticked }),
    ...(isOff && { isOff }),
    ...(isPartly && { isPartly }),
    ...(parts && { parts }),
    ...(readOnly && { readOnly }),
  };
}

type FindRows<Row> = (typed: readonly string[], category: string, onlyChosen: boolean) => readonly Row[];

/** Finds the rows that everything leaves: what is typed into each search, the category, and the ticks. */
function rowFinder<Row>(options: PickerOptions<Row>, ticks: Ticks<Row>): FindRows<Row> {
  const { rows, id, searches = [], isIn = () => true, isPartly } = options;
  const finders = searches.map(({ text }) => {
    const finder = text && rowSearch(text);
    finder?.begin(rows);
    return finder;
  });
  return (typed, category, onlyChosen) => {
    const found = finders.reduce<readonly Row[]>((left, finder, index) => {
      if (!finder || !typed[index]) return left;
      const matching = finder.find(typed[index].toLowerCase());
      if (left === rows) return matching;
      const both = new Set(matching);
      return left.filter(row => both.has(row));
    }, rows);
    // A key goes through all rows: only by what is asked.
    const asked: ((row: Row) => boolean)[] = searches.flatMap(({ matches }, index) =>
      matches && typed[index] ? row => matches(row, typed[index]!) : [],
    );
    if (category) asked.push(row => isIn(row, category));
    if (onlyChosen) asked.push(row => isTouched(ticks, row, id(row)) || !!isPartly?.(row));
    return asked.reduce((left, test) => left.filter(test), found);
  };
}

async function finish<Row>(layer: Layer, options: PickerOptions<Row>, chosen: Set<number | string>): Promise<void> {
  const { readOnly, accept, done } = options;
  if (!readOnly && accept) {
    const unlock = layer.lock();
    const isAccepted = await accept(chosen).finally(unlock);
    if (!isAccepted) return;
  }
  layer.close();
  if (!readOnly) done(chosen);
}
