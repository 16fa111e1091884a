/*
 * Draws categories as a table with their names, item counts and a handle for reordering. `render`
 * makes the rows from the categories first, while `tableOf` takes rows that are already there;
 * from then on both go the same way. The options travel down to each cell and decide which buttons
 * it has. No listeners are added here: rows and buttons carry data attributes that tell which
 * category they belong to.
 */
import { ChevronRight, GripVertical } from 'lucide';
import { isOff } from '../../../shared/flags';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import { type Column, tableMarkup } from '../../../shared/screen/data-table';
import type { Translate } from '../../../shared/screen/services';
import { wordsIn } from '../../../shared/texts/own-words';
import {
  type CategoryRow,
  type CountedCategory,
  directCount,
  model,
  parentId,
  secondName,
  type TreeView,
} from './category-rows';

export interface CategoryTable extends TreeView {
  tr?: Translate;
  canUpdate?: boolean;
  canDelete?: boolean;
  /** An order is being saved. */
  disabled?: boolean;
}

/**
 * Limits the indent only: a row at depth 15 is drawn like one at 12, while its `_depth` stays 15.
 */
const DEEPEST = 12;

/** The tree as a table, with the items of each branch. */
export function render(categories: readonly CountedCategory[], options: CategoryTable = {}): Markup {
  return tableOf(model(categories, options).rows, options);
}

export function tableOf(rows: readonly CategoryRow[], options: CategoryTable): Markup {
  // Without a translator the English texts appear as they are. The default is passed on to the
  // columns, which rely on having one.
  const { tr = String, canUpdate, query } = options;
  return tableMarkup(rows, {
    tr,
    className: 'category-table',
    id: ({ id }) => id,
    columns: columnsOf({ ...options, tr }),
    row: category => rowAttributes(category, canUpdate),
    empty: html`<div class="empty"><strong>${tr(query?.trim() ? 'No matching categories' : 'No categories yet')}</strong></div>`,
  });
}

/**
 * The options once a translator is filled in, so that the cells need no default of their own.
 */
type Drawn = CategoryTable & { tr: Translate };

function columnsOf(options: Drawn): Column<CategoryRow>[] {
  const { tr, canUpdate } = options;
  const about = tr('Total including subcategories (directly assigned)');
  return [
    { title: tr('Category name'), cell: category => nameCell(category, options), className: 'category-name' },
    {
      title: tr('Items'),
      note: tr('Total (direct)'),
      // With 2 items of its own and 7 further down, a category shows 9 (2).
      cell: category => html`<span title="${about}">${category.total_count} (${directCount(category)})</span>`,
      figure: true,
    },
    {
      title: canUpdate ? orderWord() : '',
      // The column stays for those who can't update, with an empty heading and empty cells, so the
      // number of columns is the same for everyone.
      cell: category => (canUpdate ? handle(category, options) : html``),
      className: 'grip',
    },
  ];
}

/** Elsewhere an order is what guests have ordered. */
function orderWord(): string {
  const words = { order: ['Order', 'Urutan', '顺序', '순서', '順序'] } as const;
  // English is used when the global or its language is missing.
  return wordsIn(words, globalThis.VezERIR18a?.lang ?? 'en').order;
}

function rowAttributes(category: CategoryRow, canUpdate = false): Markup {
  const { id, active } = category;
  // A row gets its order id only when the order may be changed. The parent comes from `parentId`,
  // as in the tree, so an unusable value counts as none; a parent that isn't in the list is still
  // named here.
  return html`data-category-id="${id}" data-category-parent-id="${parentId(category)}"${raw(canUpdate && html` data-item-order-id="${id}"`)}${raw(isOff(active) && html` class="inactive"`)}`;
}

function nameCell(category: CategoryRow, options: Drawn): Markup {
  const { tr, canUpdate, canDelete, disabled } = options;
  const { id, store_id, name, active, _depth, _hasChildren } = category;
  const other = secondName(category);
  // The second name is left out when it is empty or just repeats the first.
  const names = html`<strong data-no-translate>${name}</strong>${raw(!!other && other !== name && html`<small data-no-translate>${other}</small>`)}`;
  // Used below when the user can update or delete. With the right to delete alone the label says
  // "View category", since nothing can be edited.
  const opens = html`<button type="button" class="category-open" data-edit-resource="categories" data-id="${id}" data-record-store="${store_id}" aria-label="${tr(canUpdate ? 'Edit category' : 'View category')}: ${name}"${disabled && ' disabled'}>${raw(names)}</button>`;
  return html`<div class="category-cell" style="--depth: ${Math.min(_depth, DEEPEST)}">
    ${raw(_hasChildren ? expandButton(category, options) : html`<span class="category-spacer"></span>`)}
    ${raw(canUpdate || canDelete ? opens : html`<span class="category-open">${raw(names)}</span>`)}
    ${raw(isOff(active) && html`<span class="badge">${tr('Inactive')}</span>`)}
  </div>`;
}

/**
 * The label says what a click will do, `aria-expanded` how things are now: an open branch has
 * "Collapse subcategories" and "true".
 */
function expandButton({ id, name, _expanded }: CategoryRow, { tr, disabled }: Drawn): Markup {
  const label = tr(_expanded ? 'Collapse subcategories' : 'Expand subcategories');
  return html`<button type="button" class="category-expand" data-expand="${id}" aria-expanded="${String(_expanded)}" aria-label="${label}: ${name}"${disabled && ' disabled'}>${raw(icon(ChevronRight))}</button>`;
}

/**
 * A button can take the focus, which the arrow keys named in the hint depend on.
 */
function handle({ id, name }: CategoryRow, { tr }: Drawn): Markup {
  const hint = tr('Drag within the same parent, or use Arrow Up / Arrow Down.');
  return html`<button type="button" data-item-drag="${id}" aria-label="${tr('Reorder category')}: ${name}" title="${hint}">${raw(icon(GripVertical))}</button>`;
}
