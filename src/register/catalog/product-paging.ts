import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { followPresses, whenReleased } from './press-guard';
import { posProductGridData, renderPosProductPage, SCREENFUL } from './product-page';
import { listEnd, showProducts } from './shown-products';

/** The next products are drawn this far before their place is seen. */
const AHEAD = '300px';
/** Nobody types or taps for this long. */
const PAUSE = 300;

/** What the mark or the button below the products belongs to. */
interface Paging extends Record<string, unknown> {
  end: Element;
  stop(): void;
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
  posCatalogPaging?.stop();
  posCatalogPaging = null;
  const grid = $('#product-grid');
  if (!grid) return;
  followPresses(grid);
  const end = listEnd(grid);
  if (end) posCatalogPaging = { ...context(), end, stop: expectMore(end) };
}

/**
 * Draws more once the end comes near. What follows a list's first products is drawn as soon as its place is seen, and
 * otherwise in a pause: it would hold up the next key. The returned function gives up.
 */
function expectMore(end: HTMLElement): () => void {
  const more = () => whenReleased(() => void appendPosProductPage(end));
  const grid = end.parentElement!;
  const rest = Number(end.dataset['posCatalogRest']);
  const followsFirst = rest < SCREENFUL;
  const observer = followsFirst ? watch(grid.children[rest]!, '0px', more) : watch(end, AHEAD, more);
  const timer = followsFirst || (rest && !observer) ? setTimeout(more, PAUSE) : undefined;
  return () => {
    clearTimeout(timer);
    observer?.disconnect();
  };
}

/** Nothing where the web view can't tell what comes into sight. */
function watch(place: Element, rootMargin: string, onSight: () => void): IntersectionObserver | undefined {
  if (!('IntersectionObserver' in globalThis)) return undefined;
  const root = document.documentElement.dataset['screen'] === 'phone' ? null : place.parentElement;
  const report = (entries: IntersectionObserverEntry[]) => entries.some(entry => entry.isIntersecting) && onSight();
  const observer = new IntersectionObserver(report, { root, rootMargin });
  observer.observe(place);
  return observer;
}

/** Draws the next products in the place of the button or mark below the others; false when the list has changed meanwhile. */
export function appendPosProductPage(end: Element): boolean {
  const paging = posCatalogPaging;
  const now = context();
  if (paging?.end !== end || !state.posData) return false;
  if (Object.keys(now).some(name => now[name] !== paging[name])) return false;
  paging.stop();
  const { posCatalogRest, posCatalogMore } = (end as HTMLElement).dataset;
  const offset = Number(posCatalogRest ?? posCatalogMore);
  const portion = renderPosProductPage(posProductGridData(state.posData), shownCategory(), typedSearch(), offset);
  showProducts(end.parentElement!, offset, portion);
  mountPosProductPaging();
  return true;
}
