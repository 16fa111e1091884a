import { nodesOf } from '../../shared/html';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { followPresses } from './press-guard';
import { posProductGridData, renderPosProductPage } from './product-page';

/** The next page begins to load this far before its place is seen. */
const AHEAD = '300px';

/** What the "Show more items" button on screen belongs to. */
interface Paging extends Record<string, unknown> {
  button: Element;
  observer: IntersectionObserver | null;
}

let posCatalogPaging: Paging | null = null;

/** The rail's entry that is shown. */
export function shownCategory(): string {
  return state.activeTab['posCategory'] || 'all';
}

export function typedSearch(): string {
  return $<HTMLInputElement>('#pos-search')?.value ?? '';
}

/** What must not have changed when the next page arrives. */
function context(): Record<string, unknown> {
  return {
    grid: $('#product-grid'),
    data: state.posData,
    cache: state.cache,
    storeId: state.storeId,
    userId: state.boot?.user.id,
    category: shownCategory(),
    query: typedSearch(),
  };
}

/** Lets the next products come by themselves while the cashier scrolls; called after each paint of the products. */
export function mountPosProductPaging(): void {
  posCatalogPaging?.observer?.disconnect();
  posCatalogPaging = null;
  const grid = $('#product-grid');
  if (grid) followPresses(grid);
  const button = grid && $<HTMLButtonElement>('[data-pos-catalog-more]', grid);
  if (!button) return;
  posCatalogPaging = { ...context(), button, observer: observe(button) };
}

function observe(button: HTMLButtonElement): IntersectionObserver | null {
  if (!('IntersectionObserver' in globalThis)) return null;
  const onPhone = document.documentElement.dataset['screen'] === 'phone';
  const options = { root: onPhone ? null : button.parentElement, rootMargin: AHEAD };
  const observer = new IntersectionObserver(entries => {
    if (entries.some(entry => entry.isIntersecting)) appendPosProductPage(button);
  }, options);
  observer.observe(button);
  return observer;
}

/** Draws the next products below the others; false when the list has changed meanwhile. */
export function appendPosProductPage(button: HTMLButtonElement): boolean {
  const paging = posCatalogPaging;
  const now = context();
  if (paging?.button !== button || !state.posData) return false;
  if (Object.keys(now).some(name => now[name] !== paging[name])) return false;
  paging.observer?.disconnect();
  const offset = Number(button.dataset['posCatalogMore']);
  const page = renderPosProductPage(posProductGridData(state.posData), shownCategory(), typedSearch(), offset);
  button.replaceWith(nodesOf(page));
  mountPosProductPaging();
  return true;
}
