import { categoryTreeRows } from '../../shared/catalog/category-tree';
import { draw, html, raw } from '../../shared/page/html';
import type { PublicMenuReply } from '../../shared/records';
import { state } from '../frame/menu-state';
import { productRows } from './product-grid';

/** Draws the outlet's categories; all products are shown then. */
export function renderCustomerCategories(reply: PublicMenuReply): void {
  state.category = 'all';
  const chips = categoryTreeRows(shownCategories(reply), true).map(({ id, name, bilingual_name, _depth }) => {
    const second = bilingual_name && bilingual_name !== name && html`<small>${bilingual_name}</small>`;
    const place = _depth > 0 && html` class="within" style="--depth: ${_depth}"`;
    return html`<button type="button"${raw(place)} data-category="${id}" aria-pressed="false" data-no-translate>${_depth > 0 && '↳ '}${name}${raw(second)}</button>`;
  });
  draw(
    document.getElementById('guest-categories')!,
    html`<button type="button" class="active" data-category="all" aria-pressed="true">Everything</button>
      <button type="button" data-category="recommended" aria-pressed="false">★ <span>Recommended</span></button>
      ${raw(chips)}`,
  );
}

/** An area that serves a part of the menu has the courses of that part, and what lies above them. */
function shownCategories({ categories, items, combos, table_group }: PublicMenuReply): PublicMenuReply['categories'] {
  if (!table_group) return categories;
  const used = new Set([...items, ...combos].map(({ category_id }) => category_id));
  for (const id of used) {
    const parent = categories.find(category => category.id === id)?.parent_category_id;
    if (parent) used.add(parent);
  }
  return categories.filter(({ id }) => used.has(id));
}

/** A course comes with its first dish and goes with its last one. A guest who looks at another stays there. */
export function followCategories(reply: PublicMenuReply, shown: PublicMenuReply | null): void {
  if (shown && JSON.stringify(shownCategories(shown)) === JSON.stringify(shownCategories(reply))) return;
  const { category } = state;
  renderCustomerCategories(reply);
  if (category !== 'all' && document.querySelector(`#guest-categories [data-category="${category}"]`))
    chooseCategory(category);
}

export function chooseCategory(category: string): void {
  state.category = category;
  for (const chip of document.querySelectorAll<HTMLElement>('#guest-categories [data-category]')) {
    const isChosen = chip.dataset['category'] === category;
    chip.classList.toggle('active', isChosen);
    chip.setAttribute('aria-pressed', String(isChosen));
  }
  productRows();
}
