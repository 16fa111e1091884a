/*
 * Turns the picker's state into markup: two columns of categories, or a small form that asks for a
 * new name. Nothing here keeps state or listens for events; the same view is handed down from the
 * columns to their rows. Buttons say what they do in data attributes such as data-choose and
 * data-browse, which the click handler in category-picker.ts reads, so both sides must change
 * together. Inactive categories are still listed, but can't be chosen.
 */
import { ChevronLeft, ChevronRight, Plus } from 'lucide';
import { categoryPath, categoryPathLabel } from '../../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../../shared/page/html';
import { icon } from '../../../shared/page/icon';
import type { Category } from '../../../shared/records';
import type { Translate } from '../../../shared/screen/services';
import { childrenOf, find, isEnabled } from './category-levels';

/**
 * The chosen category and the open branch move apart: browsing changes only the branch, so Coffee
 * can stay chosen while the right column shows Food.
 */
export interface ColumnsView {
  categories: readonly Category[];
  chosen: number | null;
  /** Whose sub-categories fill the right column. */
  branch: number | null;
  canCreate: boolean;
  tr: Translate;
}

/** The topmost categories at the left, those below the open one at the right. */
export function columnsMarkup(view: ColumnsView): Markup {
  return html`${raw(topmostColumn(view))}${raw(branchColumn(view))}`;
}

function topmostColumn(view: ColumnsView): Markup {
  const { categories, chosen, canCreate, tr } = view;
  const rows = childrenOf(categories, null);
  // A topmost row gets its arrow even with nothing below it, since an empty branch still offers
  // Add. The last button's empty data-choose becomes null in the picker, which means no category.
  return html`<section class="category-column" data-column="topmost">
    <header><strong>${tr('Category')}</strong>${raw(canCreate && addButton('topmost', true, tr))}</header>
    <div class="category-list" role="radiogroup" aria-label="${tr('Category')}">${raw(
      rows.length
        ? rows.map(row => rowMarkup(row, view, true))
        : html`<p class="quiet">${tr('No categories yet.')}</p>`,
    )}</div>
    <button type="button" class="category-choice none" role="radio" aria-checked="${String(chosen === null)}" data-choose="">${tr('Uncategorised')}</button>
  </section>`;
}

function branchColumn(view: ColumnsView): Markup {
  const { categories, branch, canCreate, tr } = view;
  // Stays undefined for a null branch and for an id that has left the list; title and rows then
  // fall back to general texts.
  const open = find(categories, branch);
  // Back needs a level above: Drinks / Coffee has a path of two and shows it, Drinks alone does
  // not.
  const hasParent = categoryPath(categories, branch ?? 0).length > 1;
  const title = open?.name ?? tr('Sub-category');
  return html`<section class="category-column" data-column="branch">
    <header>
      ${raw(hasParent && html`<button type="button" class="category-back" data-back aria-label="${tr('Back')}">${raw(icon(ChevronLeft))}</button>`)}
      <strong${raw(open && html` title="${categoryPathLabel(categories, branch ?? 0)}" data-no-translate`)}>${title}</strong>
      ${raw(canCreate && addButton('branch', !!open && isEnabled(open), tr))}
    </header>
    <div class="category-list" role="radiogroup" aria-label="${title}">${raw(branchRows(view, open))}</div>
  </section>`;
}

function branchRows(view: ColumnsView, open: Category | undefined): Markup | Markup[] {
  const { categories, branch, tr } = view;
  if (!open) return html`<p class="quiet">${tr('Select a category to view its subcategories.')}</p>`;
  const rows = childrenOf(categories, branch);
  if (!rows.length) return html`<p class="quiet">${tr('No subcategories yet.')}</p>`;
  // Below the top, the arrow appears only where there is something to show.
  return rows.map(row => rowMarkup(row, view, childrenOf(categories, Number(row.id)).length > 0));
}

/**
 * The column name comes back through data-add: it tells the picker where the new category goes,
 * and lets it find this button again for the focus.
 */
function addButton(column: 'topmost' | 'branch', isUsable: boolean, tr: Translate): Markup {
  return html`<button type="button" class="link-button" data-add="${column}"${!isUsable && ' disabled'}>${raw(icon(Plus))}${tr('Add')}</button>`;
}

/** A category to choose, and the button that only shows what lies below it. */
function rowMarkup(category: Category, { categories, chosen, branch, tr }: ColumnsView, canBrowse: boolean): Markup {
  const { id, name } = category;
  const isChosen = Number(id) === chosen;
  // Marks the way to the open branch: with Coffee open, Drinks is marked at the left.
  const isOpen = categoryPath(categories, branch ?? 0).some(part => part.id === id);
  // Stands beside the choice, not inside it: an inactive category can't be chosen, yet what lies
  // below it can be looked at.
  const browse = html`<button type="button" class="category-browse" data-browse="${id}" aria-label="${tr('Show subcategories')}: ${name}">${raw(icon(ChevronRight))}</button>`;
  return html`<div class="category-row${isOpen && ' in-branch'}${isChosen && ' selected'}">
    <button type="button" class="category-choice" role="radio" aria-checked="${String(isChosen)}" data-choose="${id}"${!isEnabled(category) && ' disabled'}><span data-no-translate>${name}</span>${raw(!isEnabled(category) && html`<small>${tr('Inactive')}</small>`)}</button>
    ${raw(canBrowse && browse)}
  </div>`;
}

/** Asks for the name of a new category below the given one. */
export function createFormMarkup(categories: readonly Category[], parent: number | null, tr: Translate): Markup {
  const title = tr(parent === null ? 'Add category' : 'Add sub-category');
  // novalidate leaves the check of the name to the picker's saveCategory; maxlength has to agree
  // with LONGEST_NAME there.
  return html`<form class="category-create" novalidate>
    <header><strong>${title}</strong>${raw(parent !== null && html`<small data-no-translate>${categoryPathLabel(categories, parent ?? 0)}</small>`)}</header>
    <label class="labelled-field"><span>${tr('Category name')}</span><span class="field"><input placeholder="${tr('Category name')}" maxlength="120" autocomplete="off" data-modal-dirty-ignore></span></label>
    <p class="form-failure" role="alert" hidden></p>
    <footer><button type="button" class="button" data-cancel>${tr('Cancel')}</button><button type="submit" class="button primary">${tr('Save')}</button></footer>
  </form>`;
}
