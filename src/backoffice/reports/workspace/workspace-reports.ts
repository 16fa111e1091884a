/*
 * Shows one report of a family: it picks the tab, draws the frame with its filter form, and hands
 * reading and drawing to `reportScreen`. One filter object joins the parts: the form writes to it
 * through `takeForm`, and `query` reads it anew for each request. Choices that only the service
 * knows arrive with the report and are put into the form that is already standing. The picker and
 * the preview are reached through globals and skipped where they are not loaded.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { cellText } from '../../../shared/reports/report-cells';
import {
  exportButton,
  filterChoice,
  filterText,
  knownChoices,
  type Label,
  rangeFields,
  reportFrame,
} from '../../../shared/reports/report-frame';
import { turnButtons } from '../../../shared/reports/report-pager';
import type { ReportColumn, ReportModuleContext, ReportTable } from '../../../shared/reports/report-reply';
import { reportQuery, reportScreen } from '../../../shared/reports/report-screen';
import { reportTable } from '../../../shared/reports/report-table';
import { reportLanguage, reportTranslator } from '../../../shared/reports/report-translator';
import { openSavedHandovers, savedHandoverButton } from '../../../shared/reports/saved-handover-button';
import { families, type ReportFamily } from './workspace-families';
import { fillChoices, savedFilter, takeForm, type WorkspaceReportFilter } from './workspace-filter';
import type { PickerRow } from './workspace-report-picker';

/**
 * The rows per page to choose from, and how long typing in the search must pause before the report
 * is read.
 */
const [SIZES, TYPING_MS] = [[10, 20, 50, 100], 300];

/**
 * `Object.hasOwn` turns away inherited names such as "constructor", so `render` can look the
 * family up after this check.
 */
export function supports(family: string | undefined): boolean {
  return family !== undefined && Object.hasOwn(families, family);
}

/** Reports of several outlets, of materials, and of shifts. */
export async function render(context: ReportModuleContext): Promise<void> {
  const { group: family = '', kind: asked, store, api, tr, can, nav } = context;
  if (!supports(family)) return;
  const label = reportTranslator(['reviewed', 'workspace', 'summary'], tr);
  const { label: heading, tabs } = families[family]!;
  // A tab is open only to someone who holds every right it needs; one that needs none is open to
  // all.
  const open = tabs.filter(({ needs }) => needs.every(right => can(right)));
  // Without a kind the first open tab is taken. A kind that is unknown or not permitted finds
  // nothing and ends in the same error as having no open tab.
  const tab = asked ? open.find(({ id }) => id === asked) : open[0];
  if (!tab) throw new Error(tr('You do not have permission for this report.'));

  const filter = savedFilter(context, family, tab.id);
  const outlets = outletsOf(context);
  // Unset outlets are sent as the ids of all the company's outlets, such as 7 and 8. Unset
  // employees are sent as an empty list without `employees_initialized`, which is true as soon as
  // there is a choice. The two lists come after the spread so that they replace the unset values
  // in the filter.
  const query = () => {
    const { store_ids = outlets.map(({ id }) => id), employee_ids = [] } = filter;
    const employees_initialized = filter.employee_ids && true;
    return reportQuery({ store_id: store.id, ...filter, store_ids, employee_ids, employees_initialized });
  };
  const title = label(tab.title);
  const host = document.querySelector<HTMLElement>('#main-content')!;
  draw(
    host,
    reportFrame({
      label,
      title,
      nav: nav(family.replace('-', '_')),
      sizes: SIZES,
      size: filter.page_size,
      head: html`<header class="page-head"><div><p class="eyebrow">${label(heading)}</p><h1>${title}</h1><p data-no-translate>${store.name}</p></div>
        <div class="report-tools" data-report-tools>${raw(exportButton(label('Download Excel'), 'button primary'))}</div></header>`,
      filters: filterFields(context, family, tab, filter, label),
      kinds: {
        above: true,
        label: `${heading} reports`,
        links: open.map(({ id, title: name }) => ({
          title: label(name),
          address: `#reports/${family}/${id}`,
          isCurrent: id === tab.id,
        })),
      },
    }),
  );
  // Both are looked up in what `draw` has just put in the page, so this can't move above it.
  const root = host.querySelector<HTMLElement>('[data-report-screen]')!;
  const form = root.querySelector('form')!;
  const screen = reportScreen({
    root,
    context,
    label,
    query,
    filter,
    waiting: 'Loading',
    path: `/api/reports/workspace/${family}/${tab.id}`,
    // A text here is shown instead of asking the service; false lets the request go ahead.
    refusal: () => missingChoice(family, filter, label),
    // Fills the form from the reply. The filter says what is selected, so a choice made earlier
    // holds when its list arrives.
    received: ({ options = {} }) => {
      fillChoices(form, tab.choices ?? [], options, filter, label);
      if (family === 'handover') fillEmployees(form, options['employees'] ?? [], filter);
    },
    table: report => tableOf(report, context, label),
    countText: rows => `${label('Total rows')}: ${rows}`,
    pages: ({ page, pages }) => turnButtons(page, pages, label),
    drawn: report => globalThis.NalvoReportPreview?.attach({ root, family, kind: tab.id, params: query, report, api }),
  });

  // All of this is bound before the first read, so the form already works while the report is
  // loading.
  followForm(form, filter, screen.read);
  openSavedHandovers(root, screen.tell);
  globalThis.NalvoWorkspacePicker?.mount(root);
  await screen.read();
}

/**
 * Only outlets of the same company as the current one. Without a list of stores the result is
 * empty.
 */
function outletsOf({ store, stores = [] }: ReportModuleContext): PickerRow[] {
  return stores.filter(({ company_id }) => company_id === store.company_id);
}

function filterFields(
  context: ReportModuleContext,
  family: string,
  { id, choices = [] }: ReportFamily['tabs'][number],
  filter: WorkspaceReportFilter,
  label: Label,
): Markup {
  const isOfSuppliers = id === 'suppliers';
  const month = html`<label class="field"><span class="unseen">${label('Month')}</span><input type="month" name="month" value="${filter.month}" required></label>`;
  // A daily report is for one month, the inventory has no period at all, and the others have a
  // range of dates. A false value draws nothing.
  const period = id === 'daily' ? month : id !== 'inventory' && rangeFields(label, filter, family !== 'handover');
  // An unset filter ticks every row. The employees start without rows, since their list comes with
  // the report and `fillEmployees` puts it in.
  const picker = (name: 'store_ids' | 'employee_ids', rows: readonly PickerRow[]) =>
    globalThis.NalvoWorkspacePicker?.markup(name, rows, filter[name] ?? rows.map(({ id }) => id), reportLanguage());
  // Until the service sends its choices, a select offers "all" and the value already in the
  // filter. Without that value, a submit during loading would lose the choice.
  const fields = choices.map(([name, title]) => {
    const all = { value: '', text: label(`${title} (View All)`) };
    return filterChoice(name, label(title), knownChoices(all, filter[name]), filter[name]);
  });
  return html`${raw(period)}
    ${raw(family === 'multi-outlet' && picker('store_ids', outletsOf(context)))}
    ${raw(family === 'handover' && picker('employee_ids', []))}
    ${raw(fields)}
    ${raw(filterText('search', label(isOfSuppliers ? 'Supplier Name' : 'Search report'), filter.search, label('Name / Code')))}
    ${raw(isOfSuppliers && filterText('supplier_code', label('Supplier Code'), filter.supplier_code, label('Supplier Code'), 100))}`;
}

/**
 * Only a list that is set and empty is refused. An unset one has no length to compare and passes,
 * as it means all.
 */
function missingChoice(family: string, filter: WorkspaceReportFilter, label: Label): string | false {
  if (family === 'multi-outlet' && filter.store_ids?.length === 0) return label('Choose at least one outlet.');
  return family === 'handover' && filter.employee_ids?.length === 0 && label('Choose at least one employee.');
}

function fillEmployees(form: HTMLFormElement, employees: readonly PickerRow[], filter: WorkspaceReportFilter): void {
  const chosen = filter.employee_ids ?? employees.map(({ id }) => id);
  globalThis.NalvoWorkspacePicker?.setRows(form, 'employee_ids', employees, chosen, reportLanguage());
}

/** What is typed into the search is read after a pause, all else with "Search". */
function followForm(form: HTMLFormElement, filter: WorkspaceReportFilter, read: () => Promise<void>): void {
  // One timer serves typing and submitting. `apply` clears it, so pressing Search right after
  // typing doesn't read the report a second time.
  let timer = 0;
  const apply = () => {
    clearTimeout(timer);
    // The pause may end after another screen has replaced this form, which must then no longer
    // change the filter or start a read.
    if (!form.isConnected) return;
    takeForm(form, filter);
    void read();
  };
  const refresh = (name: string) => globalThis.NalvoWorkspacePicker?.refresh(form, name, reportLanguage());
  // The browser's own submit would load the page anew. Required fields, such as the month, are
  // checked before anything is read.
  form.addEventListener('submit', event => {
    event.preventDefault();
    if (form.reportValidity()) apply();
  });
  // The search box inside a picker has no name, so typing there narrows its list without reading
  // the report.
  form.addEventListener('input', event => {
    if ((event.target as HTMLInputElement).name !== 'search') return;
    clearTimeout(timer);
    timer = window.setTimeout(apply, TYPING_MS);
  });
  // A subcategory belongs to its category, so a new category clears it in the filter and in the
  // form; `fillChoices` selects by the filter. A tab that offers `category` must therefore offer
  // `subcategory` too, or the lookup here throws.
  form.addEventListener('change', event => {
    const { name, type } = event.target as HTMLInputElement;
    if (type === 'checkbox') refresh(name);
    if (name !== 'category') return;
    filter.subcategory = '';
    form.querySelector<HTMLSelectElement>('[name="subcategory"]')!.value = '';
  });
  // Each button carries the name of its list in its data attribute, so `pickerAll` is set only for
  // "select all". Rows hidden by the search are changed too. Boxes set in code fire no `change`,
  // hence the call to `refresh`.
  form.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLElement>('[data-picker-all], [data-picker-clear]');
    if (!button) return;
    const { pickerAll, pickerClear } = button.dataset;
    const name = (pickerAll ?? pickerClear)!;
    for (const box of form.querySelectorAll<HTMLInputElement>(`input[name="${name}"]`)) box.checked = !!pickerAll;
    refresh(name);
  });
}

/**
 * Columns whose values are codes of the service and are put into words by `label`. Values of other
 * columns, such as names, are shown as they are.
 */
const CODES = new Set(['role', 'status', 'source', 'channel', 'sales_type']);
const TYPES = ['money', 'number', 'date', 'local-date'];

function tableOf(report: ReportTable, context: ReportModuleContext, label: Label): Markup {
  // A row that brings its own time zone is shown in that one. Where it is undefined, as for
  // totals, the current outlet's zone is used.
  const text = ({ key, type }: ReportColumn, value: unknown, timeZone = context.store.timezone) => {
    const shown = cellText(value, type, { ...context, label, timeZone }, TYPES);
    return CODES.has(key) ? label(shown) : shown;
  };
  return reportTable(report, {
    label,
    numbered: true,
    totalsIn: 'foot',
    cell: (column, row) => text(column, row[column.key], row.timezone),
    // The foot has the word "Total" in the first column, in place of a value.
    total: (column, value) => (column === report.columns[0] ? label('Total') : text(column, value)),
    number: (row, position) => savedHandoverButton(report, row, position, label),
  });
}
