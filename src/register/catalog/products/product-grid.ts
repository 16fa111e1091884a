import { $, $$ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { whenReleased } from '../../views/press-guard';
import { takePreparedGrid } from './prepared-grid';
import { facesNow, posProductGridData, renderPosProductPage } from './product-page';
import { mountPosProductPaging, shownCategory, typedSearch } from './product-paging';
import { shownCards, showProducts } from './shown-products';

/** The repaint that typing has asked for. */
let posSearchFrame: number | null = null;

/**
 * Draws the products anew in their place; false when they aren't on screen. What the cashier `asked` for is there at
 * once: the next finger may be down already, and means what it will find.
 */
export function refreshPosProductGrid(asked = false): boolean {
  if (posSearchFrame !== null) cancelAnimationFrame(posSearchFrame);
  posSearchFrame = null;
  if (!$('#product-grid') || !state.posData) return false;
  if (asked) paintProducts();
  else whenReleased(paintProducts);
  for (const entry of $$('[data-pos-category]')) {
    const isShown = entry.getAttribute('data-pos-category') === shownCategory();
    if (isShown === entry.classList.contains('active')) continue;
    entry.classList.toggle('active', isShown);
    entry.setAttribute('aria-pressed', String(isShown));
  }
  return true;
}

/** Shows what the clock has changed on the cards that are there. The menu may be long, and none of them moves. */
export function refreshPosProductCards(): void {
  whenReleased(followClock);
}

function followClock(): void {
  const grid = $('#product-grid');
  if (!grid || !state.posData) return;
  const faceOf = facesNow(state.posData);
  for (const card of shownCards(grid)) card.followClock(faceOf);
}

/** Typing repaints the products at most once a frame, and never those of another register. */
export function queuePosProductSearch(): void {
  if (posSearchFrame !== null) return;
  const grid = $('#product-grid');
  const sameOwner = noteOwner();
  posSearchFrame = requestAnimationFrame(() => {
    posSearchFrame = null;
    if (grid?.isConnected && sameOwner()) refreshPosProductGrid();
  });
}

/** The list that is shown: another one starts at its top. */
let shownList = '';

function paintProducts(): void {
  const [category, query] = [shownCategory(), typedSearch()];
  const prepared = query ? null : takePreparedGrid(category);
  const grid = prepared ?? $('#product-grid');
  if (!grid || !state.posData) return;
  const list = JSON.stringify([category, query]);
  const goesOn = !!prepared || list === shownList;
  const page = renderPosProductPage(
    posProductGridData(state.posData),
    category,
    query,
    0,
    goesOn ? shownCards(grid).length : 0,
  );
  // After the change of cards this would have the page laid out once more.
  if (!goesOn && grid.firstChild) grid.scrollTop = 0;
  shownList = list;
  showProducts(grid, 0, page);
  mountPosProductPaging();
}
