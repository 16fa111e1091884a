import { nodesOf } from '../../shared/html';
import { $, $$ } from '../../shell/dom';
import { noteOwner } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { whenReleased } from './press-guard';
import { posProductGridData, renderShownProducts } from './product-page';
import { mountPosProductPaging, shownCategory, typedSearch } from './product-paging';

/** The repaint that typing has asked for. */
let posSearchFrame: number | null = null;

/** Draws the products anew in their place; false when they aren't on screen. */
export function refreshPosProductGrid(): boolean {
  if (posSearchFrame !== null) cancelAnimationFrame(posSearchFrame);
  posSearchFrame = null;
  if (!$('#product-grid') || !state.posData) return false;
  whenReleased(paintProducts);
  for (const entry of $$('[data-pos-category]')) {
    const isShown = entry.dataset['posCategory'] === shownCategory();
    entry.classList.toggle('active', isShown);
    entry.setAttribute('aria-pressed', String(isShown));
  }
  return true;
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
  const grid = $('#product-grid');
  if (!grid || !state.posData) return;
  const list = JSON.stringify([shownCategory(), typedSearch()]);
  const shown = list === shownList ? $$('.product-card', grid).length : 0;
  const page = renderShownProducts(posProductGridData(state.posData), shownCategory(), typedSearch(), shown);
  // After the change of cards this would have the page laid out once more.
  if (list !== shownList) grid.scrollTop = 0;
  shownList = list;
  showCards(grid, [...nodesOf(page).children]);
  mountPosProductPaging();
}

/** Cards that stay the same stay in the page: their pictures don't flicker. */
function showCards(grid: Element, cards: Element[]): void {
  const shown = new Map([...grid.children].map(card => [nameOf(card), card]));
  const next = cards.map(card => {
    const known = shown.get(nameOf(card));
    return known?.isEqualNode(card) ? known : card;
  });
  const staying = new Set(next);
  for (const card of shown.values()) if (!staying.has(card)) card.remove();
  let place = grid.firstElementChild;
  for (const card of next) {
    if (card === place) place = place.nextElementSibling;
    else grid.insertBefore(card, place);
  }
}

function nameOf(card: Element): string {
  const { addItem, addCombo } = (card as HTMLElement).dataset;
  return `${addItem ?? ''}:${addCombo ?? ''}`;
}
