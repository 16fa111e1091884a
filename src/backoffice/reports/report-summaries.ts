/*
 * Draws one of several day-based summary reports and keeps its table in step with the form above
 * it. The kind picks the title and the service path, and a kept filter fills the fields before
 * anything is drawn. That one filter object is shared state: submitting or typing changes it in
 * place, and the query copies it at each read. The page must be drawn before its elements are
 * looked up and the listeners attached; the first read comes last.
 */
import { draw, html, raw } from '../../shared/page/html';
import { keptFilters } from '../../shared/reports/kept-filters';
import { cellText } from '../../shared/reports/report-cells';
import { exportButton, filterText, rangeFields, reportFrame } from '../../shared/reports/report-frame';
import { turnButtons } from '../../shared/reports/report-pager';
import type { ReportColumn, ReportModuleContext } from '../../shared/reports/report-reply';
import {
  openingRange,
  type PageChoice,
  refuseReversedRange,
  reportQuery,
  reportScreen,
} from '../../shared/reports/report-screen';
import { reportTable } from '../../shared/reports/report-table';
import { reportTranslator } from '../../shared/reports/report-translator';

/**
 * A kind without an entry here is shown under its own key, since the heading falls back to it.
 */
export const titles: Readonly<Record<string, string>> = {
  'item-sales': 'Item Sales Summary',
  'item-gifts': 'Item Gift Summary',
  'item-returns': 'Item Return Summary',
  'combo-sales': 'Combo Items Sales Summary',
  'combo-returns': 'Combo Items Return Summary',
  'topping-sales': 'Topping Sales Summary',
  'member-summary': 'Member Report Summary',
};

/**
 * These names go out as query parameters, because the filter is spread into the query; renaming
 * one changes the request.
 */
interface SummaryFilter extends PageChoice {
  from: string;
  to: string;
  search: string;
}

const [SIZES, TYPES, TYPING_MS] = [[10, 25, 50, 100], ['money', 'number', 'date'], 250];
const keptFilter = keptFilters<SummaryFilter>();

/** Summaries of whole days in a screen of their own, searched by one text. */
export async function render(context: ReportModuleContext): Promise<void> {
  const { kind = '', store, tr, can } = context;
  // Refused before anything is drawn or read, so the previous content stays in place.
  if (kind === 'member-summary' && !can('members')) throw new Error(tr('Member report access is required.'));
  const label = reportTranslator(['reviewed', 'summary'], tr);
  const filter = savedFilter(`${store.id}:${kind}`, context);
  const title = label(titles[kind] ?? kind);
  const host = document.querySelector<HTMLElement>('#main-content')!;
  draw(
    host,
    reportFrame({
      label,
      title,
      nav: html``,
      sizes: SIZES,
      size: filter.page_size,
      submit: 'Apply',
      head: html`<header class="page-head"><div><p class="eyebrow">${label('Report summaries')}</p><h1>${title}</h1><p data-no-translate>${store.name}</p></div>
        <div class="report-tools"><button type="button" class="button" data-report-refresh>${label('Refresh')}</button>${raw(exportButton(label('Export Excel'), 'button primary'))}</div></header>`,
      filters: html`${raw(rangeFields(label, filter, false))}${raw(filterText('search', label('Search report'), filter.search))}`,
    }),
  );
  const root = host.querySelector<HTMLElement>('[data-report-screen]')!;
  const form = root.querySelector('form')!;
  const words = { ...context, label, timeZone: store.timezone };
  const text = ({ type }: ReportColumn, value: unknown) => cellText(value, type, words, TYPES);
  const { read } = reportScreen({
    root,
    context,
    label,
    filter,
    path: `/api/reports/summaries/${kind}`,
    // Built at each read, so a change made to the filter in place reaches the next request.
    query: () => reportQuery({ store_id: store.id, ...filter }),
    table: report =>
      reportTable(report, {
        label,
        numbered: true,
        totalsIn: 'foot',
        cell: (column, row) => text(column, row[column.key]),
        // The first column is recognised by identity, not by key, and carries the word instead of
        // its value.
        total: (column, value) => (column === report.columns[0] ? label('Total') : text(column, value)),
      }),
    countText: rows => `${label('Total rows')}: ${rows}`,
    pages: ({ page, pages }) => turnButtons(page, pages, label),
  });

  let timer = 0;
  // Changes the filter and reads again from page 1, since a narrower result may not have the page
  // that was open. A delayed call may arrive after the screen was replaced; then nothing is read.
  const readWith = (change: Partial<SummaryFilter>) => {
    clearTimeout(timer);
    if (!root.isConnected) return;
    Object.assign(filter, change, { page: 1 });
    void read();
  };
  const typed = (name: string) => form.querySelector<HTMLInputElement>(`[name="${name}"]`)!;
  form.addEventListener('submit', event => {
    event.preventDefault();
    clearTimeout(timer);
    refuseReversedRange(form, label('End must not be before start.'));
    if (form.reportValidity())
      readWith({ from: typed('from').value, to: typed('to').value, search: typed('search').value });
  });
  form.addEventListener('input', event => {
    // A custom message left on the end date would keep the form invalid even after a correction,
    // so input outside the search box clears it.
    if (event.target !== typed('search')) return typed('to').setCustomValidity('');
    clearTimeout(timer);
    // Each keystroke restarts the wait: "t" and "te" typed 100 ms apart give one read, 250 ms
    // after the second. Dates still unapplied are not taken along.
    timer = window.setTimeout(() => readWith({ search: typed('search').value }), TYPING_MS);
  });
  root.querySelector('[data-report-refresh]')!.addEventListener('click', () => void read());
  await read();
}

function savedFilter(key: string, context: ReportModuleContext): SummaryFilter {
  // Starting values, with a page size that is among the sizes offered.
  const others = { search: '', page: 1, page_size: 25, sort: 'name', direction: 'asc' } as const;
  return keptFilter(key, openingRange(context, false), others);
}
