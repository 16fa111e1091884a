/*
 * Draws one kind of sales summary with its filter form and links to the other kinds, then reads it
 * page by page. The filter object is the shared state: sending the form writes into it, and each
 * request builds its query from it anew. A reply is kept as the report on show, renews the
 * category choices and is turned into a table. Opening a row redraws from that kept reply without
 * another read.
 */
import { draw } from '../../../shared/page/html';
import { cellText, reversedDate, SALES_TYPES } from '../../../shared/reports/report-cells';
import { type Label, reportFrame } from '../../../shared/reports/report-frame';
import type {
  ReportChoice,
  ReportColumn,
  ReportModuleContext,
  ReportTable,
} from '../../../shared/reports/report-reply';
import { refuseReversedRange, reportQuery, reportScreen } from '../../../shared/reports/report-screen';
import { reportTable } from '../../../shared/reports/report-table';
import { reportTranslator } from '../../../shared/reports/report-translator';
import { renewCategories, salesFields, savedSalesFilter } from './sales-filter';
import { type SalesKindKey, salesKinds } from './sales-kinds';

const SIZES = [20, 50, 100];

/** One of the sales summaries of an outlet, page by page. */
export async function render(context: ReportModuleContext): Promise<void> {
  const { store, api, tr, can, nav } = context;
  const kind = (context.kind ?? 'monthly-sales') as SalesKindKey;
  // Decides both whether this kind may open and which kinds are offered as links, so a link to a
  // refused summary is not drawn.
  const isAllowed = (other: SalesKindKey) => !salesKinds[other].members || can('members');
  if (!isAllowed(kind)) throw new Error(tr('Member report access is required.'));

  const label = reportTranslator(['summary'], tr);
  const filter = savedSalesFilter(context, kind);
  const query = () => {
    // The member list is asked for one day, so its range starts where it ends.
    const from = kind === 'member-list' ? filter.to : filter.from;
    const { page, page_size, sort, direction, ...fields } = filter;
    const order = { page, page_size, sort, direction };
    // The computed from stands after the fields and so replaces the one saved in the filter.
    return reportQuery({ store_id: store.id, layout: 'dodaviv', ...fields, from, ...order });
  };
  const title = label(salesKinds[kind].title);
  const host = document.querySelector<HTMLElement>('#main-content')!;
  draw(
    host,
    reportFrame({
      label,
      title,
      nav: nav('sales'),
      download: 'Download',
      sizes: SIZES,
      size: filter.page_size,
      sizeText: size => `${size}/${label('page')}`,
      filters: salesFields(kind, filter, label),
      kinds: {
        label: 'Sales reports',
        links: (Object.keys(salesKinds) as SalesKindKey[]).filter(isAllowed).map(other => ({
          title: label(salesKinds[other].title),
          address: `#reports/${other}`,
          isCurrent: other === kind,
        })),
      },
    }),
  );
  const root = host.querySelector<HTMLElement>('[data-report-screen]')!;
  const form = root.querySelector('form')!;

  // Keys of the opened rows. The set lives as long as this rendering, so rows stay open across
  // reads and redraws.
  const open = new Set<string>();
  const words = { ...context, label, timeZone: store.timezone || undefined };
  const table = (report: ReportTable) => tableOf(report, kind, words, open);
  let shown: ReportTable | undefined;
  let categories: readonly ReportChoice[] = [];
  const chosenIn = (data: FormData) => ({
    category: String(data.get('category') ?? ''),
    subcategory: String(data.get('subcategory') ?? ''),
  });
  // Has to run after every drawing of the table. The pager is hidden only for an unnumbered report
  // of a single page, and the preview is attached only if its script has set the global.
  const drawn = (report: ReportTable) => {
    root.querySelector<HTMLElement>('.report-pager')!.hidden = !report.numbered && report.pages === 1;
    globalThis.NalvoReportPreview?.attach({ root, family: 'sales', kind, params: query, report, api });
  };
  const screen = reportScreen({
    root,
    context,
    label,
    query,
    filter,
    table,
    drawn,
    path: `/api/reports/summaries/${kind}`,
    received(report) {
      // What somebody has chosen meanwhile stays.
      const chosen = shown ? chosenIn(new FormData(form)) : filter;
      // Set after the choice is worked out, because an undefined shown marks the first reply, for
      // which the saved filter counts instead of the form.
      shown = report;
      categories = report.filters?.['categories'] ?? [];
      renewCategories(form, categories, chosen, label);
    },
  });

  root.addEventListener('click', event => {
    const key = (event.target as Element).closest<HTMLElement>('[data-report-open]')?.dataset['reportOpen'];
    if (key === undefined || !shown) return;
    // delete tells whether the key was there, so one line closes an open row and opens a closed
    // one.
    if (!open.delete(key)) open.add(key);
    draw(root.querySelector('.table-region')!, table(shown));
    // The redraw replaced the pressed button, so focus moves to its successor. The key is escaped
    // because it may hold characters with a meaning in a selector.
    root.querySelector<HTMLElement>(`[data-report-open="${CSS.escape(key)}"]`)?.focus();
    drawn(shown);
  });
  form.addEventListener('submit', event => {
    event.preventDefault();
    // Runs before the validity check, so that a reversed range is reported like any other invalid
    // field.
    refuseReversedRange(form, label('End must not be before start.'));
    if (!form.reportValidity()) return;
    // Another filter may have fewer pages, so reading starts again at the first. Sort and
    // direction are kept unless the form has fields of those names.
    Object.assign(filter, Object.fromEntries(new FormData(form)), { page: 1 });
    void screen.read();
  });
  // A message set by hand keeps a field invalid until it is cleared, so any input clears it and
  // the form can be sent again.
  form.addEventListener('input', () => form.querySelector<HTMLInputElement>('[name="to"]')?.setCustomValidity(''));
  form.addEventListener('change', ({ target }) => {
    const field = target as HTMLInputElement;
    // The old subcategory may not belong to the new category, so it is dropped. This alone reads
    // nothing; only a change of period sends the form.
    if (field.name === 'category') renewCategories(form, categories, { category: field.value, subcategory: '' }, label);
    const isPeriod = field.matches('[data-report-period], [name="from"], [name="to"]');
    // requestSubmit fires the submit event and so passes through the listener above, which a plain
    // submit call would skip.
    if (isPeriod && form.checkValidity()) form.requestSubmit();
  });
  await screen.read();
}

type Words = Parameters<typeof cellText>[2] & { label: Label };

function tableOf(report: ReportTable, kind: SalesKindKey, words: Words, open: ReadonlySet<string>) {
  const { label } = words;
  // Periods are recognised by their key, not by their type; an empty one falls through to the
  // ordinary cell text.
  const text = ({ key, type }: ReportColumn, value: unknown) =>
    key === 'period' && value ? periodText(String(value), kind) : cellText(value, type, words, SALES_TYPES);
  // Only a numbered report gets totals. The first column is found by identity and shows the word
  // for the total in place of a value.
  return reportTable(report, {
    label,
    open,
    numbered: report.numbered,
    cell: (column, row) => text(column, row[column.key]),
    total:
      report.numbered && ((column, value) => (column === report.columns[0] ? label('Total') : text(column, value))),
  });
}

/** A month in the summary of a year, a day elsewhere. */
function periodText(period: string, kind: SalesKindKey): string {
  // For a month, '2026-03' gives '03' and '2026', shown as 03-2026.
  return kind === 'monthly-sales' ? `${period.slice(5)}-${period.slice(0, 4)}` : reversedDate(period);
}
