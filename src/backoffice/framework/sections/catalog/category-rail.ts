import type { CategoryTreeRow } from '../../../../shared/catalog/category-tree';
import { html, type Markup, raw } from '../../../../shared/page/html';
import { tr } from '../../../../shell/texts/language';

const DEEPEST = 12;

/** The categories beside a list, each a press away. */
export function catalogCategoryRail(categories: readonly CategoryTreeRow[]): Markup {
  return html`<nav class="library-rail" aria-label="${tr('Filter by category')}">
    <h2>${tr('Category')}</h2>
    ${raw(entry('recommended', html`★ ${tr('Recommended')}`))}
    ${raw(entry('', html`${tr('All')}`))}
    ${raw(categories.map(({ id, name, _depth }) => entry(String(id), html`<span data-no-translate>${name}</span>`, _depth)))}
    ${raw(entry('uncategorised', html`${tr('Uncategorised')}`))}
  </nav>`;
}

function entry(value: string, label: Markup, depth = 0): Markup {
  const indent = depth > 0 && html` class="sub" style="--depth: ${Math.min(depth, DEEPEST)}"`;
  return html`<button type="button" data-rail-category="${value}"${raw(indent)}>${raw(label)}</button>`;
}

/** Marks the category whose rows are shown. */
export function markRailCategory(host: HTMLElement, category: string): void {
  for (const button of host.querySelectorAll<HTMLElement>('[data-rail-category]')) {
    const isOpen = String(button.dataset['railCategory'] === category);
    // What is set again is laid out again, even if it stays the same.
    if (button.getAttribute('aria-pressed') !== isOpen) button.setAttribute('aria-pressed', isOpen);
  }
}
