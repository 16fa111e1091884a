import { html, nodesOf } from '../../../shared/page/html';
import { isPhoneScreen } from '../../../shared/page/phone-screen';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { afterPosPaint } from '../../views/after-paint';
import { posProductGridData, renderPosProductPage } from './product-page';
import { shownCategory } from './product-paging';
import { showProducts } from './shown-products';

/** A finger that stays longer, or that scrolls the categories, is making no tap. */
const TAP_MS = 800;

let prepared: { category: string; grid: HTMLElement; ending: ReturnType<typeof setTimeout> } | undefined;

/**
 * A finger rests on a category for about as long as its products take to draw. They are drawn meanwhile, covered by
 * those that are shown, so that the tap has only to uncover them.
 */
export function prepareGrid({ target }: Event): void {
  dropPreparedGrid();
  const category = (target as Element).closest('[data-pos-category]')?.getAttribute('data-pos-category');
  const shown = $('#product-grid');
  if (!category || category === shownCategory() || !shown || !state.posData) return;
  // There the products scroll with the page, and nothing covers others.
  if (isPhoneScreen()) return;
  const portion = renderPosProductPage(posProductGridData(state.posData), category, '', 0, firstScreen(shown));
  const grid = nodesOf(html`<div class="product-grid" aria-hidden="true"></div>`).firstElementChild as HTMLElement;
  shown.before(grid);
  showProducts(grid, 0, portion);
  prepared = { category, grid, ending: setTimeout(dropPreparedGrid, TAP_MS) };
}

/** Makes the grid that was prepared for this category the one that is shown; null when there is none. */
export function takePreparedGrid(category: string): HTMLElement | null {
  if (prepared?.category !== category || !prepared.grid.isConnected) return null;
  const { grid, ending } = prepared;
  prepared = undefined;
  clearTimeout(ending);
  const covered = $('#product-grid')!;
  covered.removeAttribute('id');
  covered.setAttribute('aria-hidden', 'true');
  grid.id = 'product-grid';
  grid.removeAttribute('aria-hidden');
  afterPosPaint(() => covered.remove());
  return grid;
}

function dropPreparedGrid(): void {
  clearTimeout(prepared?.ending);
  prepared?.grid.remove();
  prepared = undefined;
}

/** How many of its cards a grid shows without scrolling. */
function firstScreen(grid: HTMLElement): number {
  const cards = $$('.product-card', grid);
  const firstBelow = cards.findIndex(card => card.offsetTop >= grid.clientHeight);
  return firstBelow < 0 ? cards.length : firstBelow;
}
