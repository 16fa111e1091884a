import { draw } from '../../../shared/page/html';
import { keptFilters } from '../../../shared/reports/kept-filters';
import { choiceOptions, type Label } from '../../../shared/reports/report-frame';
import type { ReportChoice, ReportModuleContext, ReportTable } from '../../../shared/reports/report-reply';
import { openingRange, type PageChoice } from '../../../shared/reports/report-screen';
import type { ChoiceName } from './workspace-families';

/** All fields go to the service with every report, in this order. */
export interface WorkspaceReportFilter extends PageChoice, Record<ChoiceName, string> {
  month: string;
  from: string;
  to: string;
  /** Unset, these are all that there are, also those that come later. */
  store_ids: number[] | undefined;
  employee_ids: (number | string)[] | undefined;
  search: string;
  supplier_code: string;
}

const keptFilter = keptFilters<WorkspaceReportFilter>();

/** What was last asked of a report in this outlet, for the life of the page. */
export function savedFilter(context: ReportModuleContext, family: string, kind: string): WorkspaceReportFilter {
  const range = openingRange(context, family !== 'handover');
  const filter = keptFilter(
    `${context.store.id}:${family}:${kind}`,
    { month: range.from.slice(0, 7), ...range },
    {
      store_ids: undefined,
      employee_ids: undefined,
      search: '',
      supplier_code: '',
      sales_type: '',
      multi_menu: '',
      category: '',
      subcategory: '',
      ingredient_category: '',
      page: 1,
      page_size: 20,
      sort: '',
      direction: 'asc',
    },
  );
  // The list to choose from comes with the report, which isn't read of nobody.
  if (!filter.employee_ids?.length) filter.employee_ids = undefined;
  return filter;
}

const TYPED = [
  ...['from', 'to', 'month', 'search', 'supplier_code', 'sales_type'],
  ...['multi_menu', 'category', 'subcategory', 'ingredient_category'],
];

export function takeForm(form: HTMLFormElement, filter: WorkspaceReportFilter): void {
  const data = new FormData(form);
  const typed = TYPED.filter(name => data.has(name)).map(name => [name, data.get(name)]);
  Object.assign(filter, Object.fromEntries(typed), { page: 1 });
  for (const name of ['store_ids', 'employee_ids'] as const) {
    const all = form.querySelectorAll(`input[name="${name}"]`).length;
    const chosen = data.getAll(name).map(Number);
    // A list that is still on its way has no boxes.
    if (all) filter[name] = chosen.length === all ? undefined : chosen;
  }
}

type Options = NonNullable<ReportTable['options']>;

const LISTS: Record<ChoiceName, (options: Options, filter: WorkspaceReportFilter) => readonly ReportChoice[]> = {
  sales_type: ({ sales_types = [] }) => sales_types,
  multi_menu: ({ multi_menus = [] }) => multi_menus,
  category: ({ categories = [] }) => categories.filter(({ parent_category_id }) => !parent_category_id),
  subcategory: ({ categories = [] }, { category }) =>
    categories.filter(({ parent_category_id: parent }) => parent && (!category || String(parent) === category)),
  ingredient_category: ({ ingredient_categories = [] }) => ingredient_categories,
};

/** Choices that the service knows better than the page. */
export function fillChoices(
  form: HTMLFormElement,
  choices: readonly (readonly [ChoiceName, string])[],
  options: Options,
  filter: WorkspaceReportFilter,
  label: Label,
): void {
  for (const [name, title] of choices) {
    const select = form.querySelector<HTMLSelectElement>(`select[name="${name}"]`);
    if (!select) continue;
    const rows = LISTS[name](options, filter).map(({ id, name: text, sales_type_name: of }) => {
      const isLabel = name === 'sales_type' || id === 'none';
      return { value: id, text: (isLabel ? label(text) : text) + (of ? ` · ${label(of)}` : ''), isName: !isLabel };
    });
    const all = { value: '', text: label(`${title} (View All)`) };
    draw(select, choiceOptions([all, ...rows], filter[name]));
  }
}
