import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../page/html';
import { icon } from '../page/icon';
import { type DataTable, dataTable, type TableOptions } from './data-table';
import { keepSearch } from './kept-search';
import { rowSearch } from './row-search';
import type { Translate } from './services';

export interface ListFilter<Row> {
  name: string;
  label: string;
  choices: readonly { value: string; label: string; isName?: boolean }[];
  /** Which rows a choice keeps; the first choice, whose value is empty, keeps all. */
  keeps: (row: Row, value: string) => boolean;
}

export interface ListScreen<Row> {
  tr: Translate;
  host: HTMLElement;
  /** All that a search finds of a row. It is made once for each row. */
  searchText: (row: Row) => string;
  searchLabel: string;
  /** What is looked for when this is typed; else the text without the blanks around it. */
  sought?: (typed: string) => string;
  /** What is typed, after each key. */
  searched?: (typed: string) => void;
  filters?: ListFilter<Row>[];
  /** What stands beside the filters, such as a download. */
  tools?: Markup;
  /** Search and filters lie in the table's card, not above it. */
  inCard?: boolean;
  /** Stands in front of them there. */
  title?: string;
  /** The number of rows, beside the filters. */
  count: (shown: number, all: number) => string;
  table: TableOptions<Row>;
}

export interface ShownList<Row> extends DataTable<Row> {
  /** The rows that the search and the filters leave. */
  rows(): readonly Row[];
}

/** Rows in hand with a search, filters and a count. A key redraws only the rows. */
export function listScreen<Row extends object>(screen: ListScreen<Row>): ShownList<Row> {
  const { tr, host, filters = [], searchText, sought = text => text.trim(), count } = screen;
  const search = rowSearch(searchText);
  draw(host, listMarkup(screen));
  const fields = [...host.querySelectorAll<HTMLInputElement>('[data-list]')];
  keepSearch(screen.searchLabel, fields);
  if (fields[0]!.value) screen.searched?.(fields[0]!.value);
  const table = dataTable(host.querySelector<HTMLElement>('.list-table')!, screen.table);
  const noMatch = html`<div class="empty"><strong>${tr('Nothing found')}</strong><p>${tr('Try another search.')}</p></div>`;
  let all: readonly Row[] = [];
  let shown: readonly Row[] = [];

  const choiceIn = (name: string) => host.querySelector<HTMLInputElement>(`[data-list="${name}"]`)?.value ?? '';
  const drawRows = () => {
    const typed = choiceIn('search');
    const chosen = filters.map(filter => ({ filter, value: choiceIn(filter.name) })).filter(({ value }) => value);
    shown = search.find(sought(typed).toLowerCase());
    if (chosen.length) shown = shown.filter(row => chosen.every(({ filter, value }) => filter.keeps(row, value)));
    host.querySelector('.count')!.textContent = count(shown.length, all.length);
    table.show(shown, all.length ? noMatch : undefined);
  };
  host.addEventListener('input', event => {
    const field = event.target as HTMLInputElement;
    if (!field.matches('[data-list]')) return;
    drawRows();
    if (field.dataset['list'] === 'search') screen.searched?.(field.value);
  });
  host.addEventListener('submit', event => event.preventDefault());

  return {
    ...table,
    rows: () => shown,
    show(rows) {
      all = rows;
      search.begin(rows);
      drawRows();
    },
  };
}

function listMarkup<Row>({ tr, searchLabel, filters = [], tools, inCard, title }: ListScreen<Row>): Markup {
  const selects = filters.map(
    ({ name, label, choices }) =>
      html`<label class="field"><span class="unseen">${label}</span><select data-list="${name}" aria-label="${label}">${raw(choices.map(choice => html`<option value="${choice.value}"${choice.isName && ' data-no-translate'}>${choice.label}</option>`))}</select></label>`,
  );
  const bar = html`<form class="list-filters" role="search">
      ${raw(!!title && html`<h2>${title}</h2>`)}
      <label class="field search">${raw(icon(Search))}<input type="search" data-list="search" placeholder="${searchLabel}" aria-label="${searchLabel}" autocomplete="off"></label>
      ${raw(selects)}${raw(tools)}
      <span class="quiet count" role="status"></span>
    </form>`;
  return html`${raw(!inCard && bar)}
    <div class="card list-card">${raw(inCard && bar)}<div class="list-table" aria-label="${tr('Records')}"></div></div>`;
}
