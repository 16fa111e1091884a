import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../html';
import { icon } from '../icon';
import { type DataTable, dataTable, type TableOptions } from './data-table';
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
  filters?: ListFilter<Row>[];
  /** What stands beside the filters, such as a download. */
  tools?: Markup;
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
  const { tr, host, filters = [], searchText, count } = screen;
  const texts = new WeakMap<Row, string>();
  const textOf = (row: Row) => {
    const known = texts.get(row);
    if (known !== undefined) return known;
    const text = searchText(row).toLowerCase();
    texts.set(row, text);
    return text;
  };
  draw(host, listMarkup(screen));
  const table = dataTable(host.querySelector<HTMLElement>('.list-table')!, screen.table);
  let all: readonly Row[] = [];
  let shown: readonly Row[] = [];

  const choiceIn = (name: string) => host.querySelector<HTMLInputElement>(`[data-list="${name}"]`)?.value ?? '';
  const drawRows = () => {
    const words = choiceIn('search').trim().toLowerCase();
    const chosen = filters.map(filter => ({ filter, value: choiceIn(filter.name) })).filter(({ value }) => value);
    shown = all.filter(
      row => (!words || textOf(row).includes(words)) && chosen.every(({ filter, value }) => filter.keeps(row, value)),
    );
    host.querySelector('.count')!.textContent = count(shown.length, all.length);
    table.show(shown);
  };
  host.addEventListener('input', event => {
    if ((event.target as Element).matches('[data-list]')) drawRows();
  });
  host.addEventListener('submit', event => event.preventDefault());

  return {
    ...table,
    rows: () => shown,
    show(rows) {
      all = rows;
      drawRows();
    },
  };

  function listMarkup({ searchLabel, tools }: ListScreen<Row>): Markup {
    const selects = filters.map(
      ({ name, label, choices }) =>
        html`<label class="field"><span class="unseen">${label}</span><select data-list="${name}" aria-label="${label}">${raw(choices.map(choice => html`<option value="${choice.value}"${choice.isName && ' data-no-translate'}>${choice.label}</option>`))}</select></label>`,
    );
    return html`<form class="list-filters" role="search">
        <label class="field search">${raw(icon(Search))}<input type="search" data-list="search" placeholder="${searchLabel}" aria-label="${searchLabel}" autocomplete="off"></label>
        ${raw(selects)}${raw(tools)}
        <span class="quiet count" role="status"></span>
      </form>
      <div class="card list-card"><div class="list-table" aria-label="${tr('Records')}"></div></div>`;
  }
}
