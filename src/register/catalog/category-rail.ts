import { type CategoryTreeRow, categoryTreeRows } from '../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../shared/page/html';
import type { Category } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { renderPOS } from '../views/render-pos';
import { refreshPosProductGrid } from './products/product-grid';
import { shownCategory } from './products/product-paging';

/** The categories at the side; a press shows their products. */
export function categoryRail(categories: readonly Category[]): Markup {
  return html`<nav class="upright-tabs category-rail" aria-label="${tr('Categories')}">
    ${raw(entry('all', html`${tr('ALL')}`))}
    ${raw(entry('recommended', html`★ ${tr('Recommended')}`))}
    ${raw(entry('promo', html`${tr('Promo')}`))}
    ${raw(categoryTreeRows(categories).map((category, place) => entry(category.id, caption(category, place), category._depth)))}
  </nav>`;
}

function entry(value: string | number, text: Markup, depth = 0): Markup {
  const isShown = String(value) === shownCategory();
  return html`<button type="button" class="${isShown && 'active'}" data-pos-category="${value}" aria-pressed="${String(isShown)}"
    ${raw(depth > 0 && html`data-depth="${depth}" style="--depth: ${depth}"`)}>${raw(text)}</button>`;
}

function caption({ name, bilingual_name, name_zh, _depth }: CategoryTreeRow, place: number): Markup {
  const second = bilingual_name ?? name_zh;
  const mark = _depth ? '↳' : `(${String.fromCharCode(65 + (place % 26))})`;
  return html`<span data-no-translate>${mark} ${name}</span>${raw(
    !!second && second !== name && html`<small data-no-translate>${second}</small>`,
  )}`;
}

/** The next guest's menu begins where the last one was left: whoever sees few products shall see why. */
export function showChosenCategory(): void {
  if (shownCategory() !== 'all') $('.category-rail .active')?.scrollIntoView({ block: 'nearest' });
}

/** Shows the products of a category, in place where that is possible. What was searched for would hide them. */
export async function showPosCategory(category: string): Promise<void> {
  state.activeTab['posCategory'] = category;
  const search = $<HTMLInputElement>('#pos-search');
  if (search) search.value = '';
  if (!refreshPosProductGrid(true)) await renderPOS();
}
