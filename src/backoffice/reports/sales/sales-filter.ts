/*
 * Remembers what was asked of each sales report and draws the fields that its kind calls for. The
 * kind's entry in the table of kinds decides the period control, the name field and the sort of
 * category filter. Category lists are drawn first with a placeholder holding the earlier choice,
 * and are filled by a later call once the categories have arrived. The filter carries the fields
 * of all kinds, even those a form does not show.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { keptFilters } from '../../../shared/reports/kept-filters';
import { choiceOptions, filterChoice, filterText, type Label, rangeFields } from '../../../shared/reports/report-frame';
import type { ReportChoice, ReportModuleContext } from '../../../shared/reports/report-reply';
import { openingRange, type PageChoice } from '../../../shared/reports/report-screen';
import { type SalesKindKey, salesKinds } from './sales-kinds';

/** Everything that can narrow a sales report down. All of it goes to the service with every kind, in this order. */
export interface SalesFilter extends PageChoice {
  year: string;
  month: string;
  from: string;
  to: string;
  name: string;
  category: string;
  subcategory: string;
  category_name: string;
}

const keptFilter = keptFilters<SalesFilter>();

/** What a person last asked of a report, for the life of the page. */
export function savedSalesFilter(context: ReportModuleContext, kind: SalesKindKey): SalesFilter {
  // Only kinds chosen by whole days or by a closing date get a range without times; the year and
  // month kinds get the same flag as those with times.
  const range = openingRange(context, !['days', 'as-of'].includes(salesKinds[kind].period));
  // Cut from the start of the range, which must therefore begin with year and month: "2024-05-01"
  // gives "2024" and "2024-05".
  const now = { year: range.from.slice(0, 4), month: range.from.slice(0, 7), ...range };
  const others = { name: '', category: '', subcategory: '', category_name: '', page: 1, page_size: 20 };
  // User, store and kind together make the key, so a choice made in one store does not turn up in
  // another.
  return keptFilter([context.userId, context.store.id, kind].join(':'), now, others);
}

/** The fields of a kind, with what was last chosen. */
export function salesFields(kind: SalesKindKey, filter: SalesFilter, label: Label): Markup {
  const { period, name, category } = salesKinds[kind];
  // Until the categories are known, the field holds what was chosen.
  const choice = (field: 'category' | 'subcategory') =>
    filterChoice(
      field,
      label(TITLES[field]),
      [{ value: filter[field], text: filter[field] ? '…' : allText(field, label) }],
      filter[field],
    );
  return html`${raw(periodFields(period, filter, label))}
    ${raw(name && filterText('name', label(name), filter.name))}
    ${raw(category === 'text' && filterText('category_name', label('Category Name'), filter.category_name))}
    ${raw(category === 'choice' && html`${raw(choice('category'))}${raw(choice('subcategory'))}`)}`;
}

const TITLES = { category: 'Category', subcategory: 'Subcategory' };

function allText(field: keyof typeof TITLES, label: Label): string {
  return `${label(TITLES[field])} (View All)`;
}

function periodFields(period: string, filter: SalesFilter, label: Label): Markup {
  if (period === 'days' || period === 'times') return rangeFields(label, filter, period === 'times');
  // The input's name is also the filter key its value comes from, so the two cannot drift apart.
  const field = (name: 'year' | 'month' | 'to', type: string, title: string, limits?: Markup) =>
    html`<label class="field"><span class="unseen">${label(title)}</span><input type="${type}" name="${name}" value="${filter[name]}" aria-label="${label(title)}" placeholder="${label(title)}" required data-report-period${raw(limits)}></label>`;
  if (period === 'year') return field('year', 'number', 'Year', html` min="2000" max="2200" step="1"`);
  return period === 'month' ? field('month', 'month', 'Month') : field('to', 'date', 'As of');
}

/** Both lists of categories; the second has those below what is chosen in the first, at any depth. */
export function renewCategories(
  form: HTMLFormElement,
  categories: readonly ReportChoice[],
  chosen: Pick<SalesFilter, 'category' | 'subcategory'>,
  label: Label,
): void {
  const fill = (name: 'category' | 'subcategory', rows: readonly ReportChoice[]) => {
    const select = form.querySelector(`select[name="${name}"]`);
    // Kinds without category lists have no such select, and the call then does nothing for it.
    if (!select) return;
    const all = { value: '', text: allText(name, label) };
    const choices = rows.map(({ id, name }) => ({ value: id, text: name, isName: true }));
    draw(select, choiceOptions([all, ...choices], chosen[name]));
  };
  // Ids are compared as text, so 7 and "7" match. A parent that is not in the list counts as none,
  // which puts its child in the first list.
  const parentOf = ({ parent_category_id: id }: ReportChoice) =>
    categories.find(other => id !== null && id !== undefined && String(other.id) === String(id));
  // Climbs from parent to parent. With 3 under 2 under 1 and "1" chosen, category 3 passes 2 and
  // finds 1. The set of those met ends the climb if parents form a circle.
  const isBelow = (category: ReportChoice) => {
    const met = new Set<ReportChoice>();
    for (let next = parentOf(category); next && !met.has(next); next = parentOf(next)) {
      if (String(next.id) === chosen.category) return true;
      met.add(next);
    }
    return false;
  };
  fill(
    'category',
    categories.filter(category => !parentOf(category)),
  );
  // With nothing chosen in the first list, each category that has a parent is offered.
  fill(
    'subcategory',
    categories.filter(category => parentOf(category) && (!chosen.category || isBelow(category))),
  );
}
