import { isPhoneScreen } from '../../../shared/page/phone-screen';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { followPresses, whenReleased } from '../../views/press-guard';
import { posProductGridData, renderPosProductPage, SCREENFUL } from './product-page';
import { listEnd, showProducts } from './shown-products';

/** The next products are drawn this far before their place is seen. */
const AHEAD = '300px';
/** Nobody types for this long. */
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
 * Draws more once the end comes near. The rest of a screen follows at once; while somebody types, only where it is in
 * sight, and else in a pause: it would hold up the next key. The returned function gives up.
 */
function expectMore(end: HTMLElement): () => void {
  const more = () => whenReleased(() => void appendPosProductPage(end));
  const grid = end.parentElement!;
  const rest = Number(end.dataset['posCatalogRest']);
  const fillsScreen = rest < SCREENFUL;
  const canWatch = 'IntersectionObserver' in globalThis;
  const timer = fillsScreen || (rest && !canWatch) ? setTimeout(more, PAUSE) : undefined;
  if (!canWatch) return () => clearTimeout(timer);

  const root = isPhoneScreen() ? null : grid;
  const atOnce = fillsScreen && !typedSearch();
  // The first report comes right after the next frame, wherever the place is.
  const observer = new IntersectionObserver(
    entries => (atOnce || entries.some(entry => entry.isIntersecting)) && more(),
    { root, rootMargin: fillsScreen ? '0px' : AHEAD },
  );
  observer.observe(fillsScreen ? grid.children[rest]! : end);
  return () => {
    clearTimeout(timer);
    observer.disconnect();
  };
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
