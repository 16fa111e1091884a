/*
 * Draws the bookkeeping screen for one of its three views and wires up its controls. render()
 * draws the frame once; after that the rows, the category rail and the toolbar are patched one by
 * one as the filters change. The filter object is changed in place by narrow(), and results()
 * reads it again for the new rows. Adding and opening records goes to the editor, which has the
 * whole page drawn anew after a write.
 */
import { Search } from 'lucide';
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { patchContent } from '../../../shared/page/patch';
import { drawFilterRail } from '../../../shared/screen/filter-rail';
import type { BookkeepingContext } from './bookkeeping-context';
import { editor } from './bookkeeping-editor';
import { results } from './bookkeeping-list';
import { copy } from './bookkeeping-texts';

/**
 * The view's name is the key, so a new view needs its texts here. They are passed through tr when
 * drawn.
 */
const VIEWS = {
  expenses: {
    title: 'Expense',
    about: 'Define reusable expenses here; record money movements under Expenditure or Income.',
    add: 'Add expense',
  },
  income: {
    title: 'Income',
    about: 'Non-sales money received; increases the net operating result.',
    add: 'Add income',
  },
  expenditure: {
    title: 'Expenditure',
    about: 'Operating money paid out; reduces the net operating result.',
    add: 'Add expenditure',
  },
} as const;

/** The screen's frame: what it is about, what narrows it down, and room for the rows. */
export function page(context: BookkeepingContext): Markup {
  const { view, canCreate } = context;
  const tr = copy(context.language, context.tr);
  const { title, about, add } = VIEWS[view];
  // The rail's host exists in this view alone, so showRail may be called only here.
  const isExpenses = view === 'expenses';
  return html`<header class="page-head">
      <div>
        <p class="eyebrow">${tr('Bookkeeping')}</p>
        <h1>${tr(title)}</h1>
        <p class="quiet">${tr(about)}</p>
      </div>
      ${raw(canCreate && html`<div class="page-actions"><button type="button" class="button primary" data-add>+ ${tr(add)}</button></div>`)}
    </header>
    <div class="list-filters bookkeeping-filters" role="search" aria-label="${tr(title)}">${raw(toolbar(context))}</div>
    <div class="list-layout${isExpenses && ' with-rail'}" data-books>
      ${raw(isExpenses && html`<div data-rail-host></div>`)}
      <section class="card list-card" data-results></section>
    </div>`;
}

function toolbar({ view, filters, data, ...context }: BookkeepingContext): Markup {
  const tr = copy(context.language, context.tr);
  const day = (name: 'from' | 'to', label: string) =>
    html`<label class="field"><input type="date" name="${name}" value="${filters[name]}" aria-label="${tr(label)}" title="${tr(label)}"></label>`;
  // The first option has an empty value, which stands for no choice. Ids are compared as text
  // because the filters hold what the fields give.
  const choice = (name: 'category' | 'expense', label: string, rows: readonly { id: number; name: string }[]) =>
    html`<label class="field"><select name="${name}" aria-label="${tr(label)}"><option value="">${tr(`${label} (View All)`)}</option>${raw(rows.map(row => html`<option value="${row.id}"${String(row.id) === filters[name] && ' selected'} data-no-translate>${row.name}</option>`))}</select></label>`;
  // Inactive expenses stay in the list, so that older entries booked on them can still be found.
  const expenses = data.expenses.filter(
    ({ category_id }) => !filters.category || String(category_id) === filters.category,
  );
  const search = tr(view === 'expenses' ? 'Search name, code, or memo' : 'Search payer or memo');
  return html`${raw(view !== 'expenses' && html`<span class="day-range">${raw(day('from', 'Start date'))}<span aria-hidden="true">—</span>${raw(day('to', 'End date'))}</span>${raw(choice('category', 'Expense category', data.categories))}${raw(choice('expense', 'Expense', expenses))}`)}
    <label class="field search">${raw(icon(Search))}<input type="search" name="search" value="${filters.search}" placeholder="${search}" aria-label="${tr('Search')}" autocomplete="off"></label>`;
}

/** Draws the books, and makes them work. What is narrowed down is found in the data in hand. */
export function render(context: BookkeepingContext): void {
  const { host, data, view, filters, canCreate, canUpdate } = context;
  const tr = copy(context.language, context.tr);
  // This has to come before drawing, since both the toolbar and the rows are made from the
  // filters.
  forgetDeleted(context);
  draw(host, page(context));
  const part = (selector: string) => host.querySelector<HTMLElement>(selector)!;
  // These two elements stay while their contents are patched. Listening on them also serves
  // buttons and fields that are drawn later.
  const [bar, books] = [part('.bookkeeping-filters'), part('[data-books]')];

  const showRows = () => patchContent(part('[data-results]'), results(context));
  const showRail = () => {
    // The value is 'all' and not empty because the click listener passes over an empty one; there
    // it is turned back into an empty filter.
    const all = { value: 'all', name: tr('All'), count: data.expenses.length };
    const categories = data.categories.map(({ id, name, active = true, expense_count = 0 }) => ({
      value: String(id),
      name,
      isName: true,
      count: expense_count,
      ...(!active && { note: tr('Inactive') }),
      ...(canUpdate && { edit: `${tr('Edit category')}: ${name}` }),
    }));
    drawFilterRail(part('[data-rail-host]'), {
      tr,
      label: tr('Category'),
      heading: tr('Category'),
      add: canCreate && 'Add category',
      entries: [all, ...categories],
      chosen: filters.category || 'all',
    });
  };
  const narrow = (change: Partial<typeof filters>) => {
    // The order matters: a new search goes back to page 1, but a change that names a page
    // overrides that, so narrow({ page: 3 }) shows page 3.
    Object.assign(filters, { page: 1 }, change);
    showRows();
  };

  bar.addEventListener('input', ({ target }) => {
    const { name, value } = target as HTMLInputElement;
    // The other fields are named after the filter they set, so name and value can go straight in.
    if (name !== 'category') return narrow({ [name]: value });
    const chosen = data.expenses.find(({ id }) => String(id) === filters.expense);
    // With expense 12 of category 5 chosen, a switch to category 3 clears the expense, as the two
    // together would match no row. Going back to all categories keeps it.
    const staysIn = !value || String(chosen?.category_id) === value;
    narrow({ category: value, ...(!staysIn && { expense: '' }) });
    // Only the expenses of the category can be chosen now.
    patchContent(bar, toolbar(context));
  });
  host
    .querySelector('[data-add]')
    ?.addEventListener('click', () => editor(context, view === 'expenses' ? 'expense' : 'entry'));
  // The choice of page size is drawn together with the rows, so its change is caught here and not
  // on the filter bar.
  books.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-size]')) narrow({ size: Number((target as HTMLSelectElement).value) });
  });
  books.addEventListener('click', ({ target }) => {
    const pressed = (target as Element).closest<HTMLElement>('button')?.dataset;
    if (!pressed) return;
    // One listener tells the buttons apart by their data attributes. railAdd is compared with
    // undefined because an attribute without a value reads as an empty string, which would count
    // as false.
    const { rail, railEdit, railAdd, open, page: to } = pressed;
    const withId = (id: string) => (row: { id: number }) => String(row.id) === id;
    if (to) narrow({ page: Number(to) });
    else if (railAdd !== undefined) editor(context, 'category');
    else if (railEdit) editor(context, 'category', data.categories.find(withId(railEdit)));
    else if (open && view === 'expenses') editor(context, 'expense', data.expenses.find(withId(open)));
    else if (open) editor(context, 'entry', data.entries.find(withId(open)));
    else if (rail) {
      narrow({ category: rail === 'all' ? '' : rail });
      // narrow() draws the rows alone, so the rail needs its own drawing to move the mark to the
      // chosen category.
      showRail();
    }
  });
  if (view === 'expenses') showRail();
  showRows();
}

/** A choice whose record has gone meanwhile would hide every row. */
function forgetDeleted({ data, filters }: BookkeepingContext): void {
  // The filters outlive the data they were chosen from, so they are compared with it at each
  // drawing. An empty choice matches no id and simply stays empty.
  if (!data.categories.some(({ id }) => String(id) === filters.category)) filters.category = '';
  if (!data.expenses.some(({ id }) => String(id) === filters.expense)) filters.expense = '';
}
