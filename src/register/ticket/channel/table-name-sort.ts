/*
 * Adds a select to the head of the floor's table board and reorders the tiles below it in place.
 * The chosen direction lives in the shared state, so a board that is drawn anew and mounted again
 * starts in the same order. Mounting and each change of the select end in the same sort, which
 * reads the names from the tiles themselves.
 */
import { html, nodesOf, raw } from '../../../shared/page/html';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { languageText, locale } from '../../../shell/texts/language';

/** The tiles of the floor's tables, below the board's head; order boards have other names. */
const TILES = '.cashier-table-board > .cashier-board-head + .cashier-table-grid';

/** Lets the cashier order the tables of a floor by name. */
export function mountCashierTableNameSort(floor: ParentNode = document): void {
  const grid = $(TILES, floor);
  const head = grid?.previousElementSibling;
  // A head that already has the control is left alone, so a second call adds neither another
  // select nor another listener.
  if (!grid || !head || $('.table-name-sort', head)) return;
  const option = (direction: 'asc' | 'desc', text: string) =>
    html`<option value="${direction}"${raw(state.cashierTableNameSort === direction && html` selected`)}>${text}</option>`;
  const label = languageText({ en: 'Table name', id: 'Nama meja', 'zh-CN': '桌名' });
  const control = nodesOf(html`<label class="field table-name-sort" data-no-translate>
    <span class="quiet">${label}</span>
    <select aria-label="${label}">${raw([option('asc', 'A–Z / 1–9'), option('desc', 'Z–A / 9–1')])}</select>
  </label>`);
  const select = $<HTMLSelectElement>('select', control)!;
  select.addEventListener('change', () => {
    state.cashierTableNameSort = select.value === 'desc' ? 'desc' : 'asc';
    sortTiles(grid);
  });
  head.append(control);
  sortTiles(grid);
}

/** Takes long to make. */
const collators = new Map<string, Intl.Collator>();

function collator(): Intl.Collator {
  // With numeric, runs of digits compare by value: A2 comes before A10. Base sensitivity lets "a"
  // and "A" count as equal.
  const known = collators.get(locale()) ?? new Intl.Collator(locale(), { numeric: true, sensitivity: 'base' });
  collators.set(locale(), known);
  return known;
}

function sortTiles(grid: Element): void {
  const { compare } = collator();
  const direction = state.cashierTableNameSort === 'desc' ? -1 : 1;
  // A tile begins with the table's name.
  const name = (tile: Element) => tile.firstElementChild?.textContent ?? '';
  const tiles = [...grid.children];
  const sorted = [...tiles].sort((one, other) => direction * compare(name(one), name(other)));
  // Appending tiles that are already in the grid moves them, with their listeners. Nothing is
  // moved when the order is right already.
  if (sorted.some((tile, place) => tile !== tiles[place])) grid.append(...sorted);
}
