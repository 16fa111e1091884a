import { html, type Markup } from '../../../shared/page/html';
import type { PosData } from '../../../shared/records';
import { state } from '../../../shell/state';
import { catalogTerms } from '../../../shell/texts/business-texts';
import { tr } from '../../../shell/texts/language';
import { number } from '../../../shell/texts/money-text';
import { framework, offline } from '../../../subsystems';
import { memberCardBenefit } from '../../ticket/prices/client-pricing';
import { afterPosPaint } from '../../views/after-paint';
import { type GridData, posCatalogIndex } from '../catalog-index';
import { comboSaleAvailability, itemSaleAvailability } from '../selling/sale-availability';
import { ticketAccess } from '../ticket-access';
import { type CardFace, cardFace } from './card-face';
import { matchingProducts } from './product-filter';
import { type Product, posOrderedProducts } from './product-order';
import { prepareSearchTexts } from './search-texts';

/** Finds products as they are asked for: a screen needs only the first of ten thousand. */
function findProducts(data: GridData, category: string, query: string) {
  const ordered = posOrderedProducts(data);
  prepareMenu(data, ordered);
  const index = posCatalogIndex(data);
  const access = ticketAccess();
  return {
    products: matchingProducts(data, ordered, category, query, index, access),
    faceOf: facesNow(data, index, access),
  };
}

/** What cards say at this moment. */
export function facesNow(
  data: GridData,
  index = posCatalogIndex(data),
  access = ticketAccess(),
): (product: Product) => CardFace {
  const context = { data, index, access, at: offline.trustedClockNow(), benefit: memberCardBenefit() };
  return product => cardFace(product, context);
}

function nothingFound(): Markup {
  return framework.empty(tr(catalogTerms().empty), tr('Try another category or search.'));
}

const PAGE_SIZE = 60;
const SMALL_PAGE_SIZE = 24;

/** The oldest tablets draw slowly. */
function pageSize(): number {
  const { userAgent } = navigator;
  return /Android 5([. ;)]|$)/.test(userAgent) && userAgent.includes('KuvoPOSBridge/') ? SMALL_PAGE_SIZE : PAGE_SIZE;
}

/** What a tablet shows is there at once; the rest of a larger screen follows. */
const FIRST = 12;
export const SCREENFUL = 20;

export interface ProductPortion {
  faces: CardFace[];
  /** A mark where the next ones follow, the button at the end of a page, or a word that nothing matches. */
  below?: Markup;
  /** The page goes on without a press. */
  restFollows?: boolean;
}

/**
 * The products from `offset` on. A page comes in portions, so that a press never waits for more. A list that is drawn
 * anew has as many products as were `shown`.
 */
export function renderPosProductPage(
  data: GridData,
  category: string,
  query: string,
  offset = 0,
  shown = 0,
): ProductPortion {
  const { products, faceOf } = findProducts(data, category, query);
  const next = offset ? offset - (offset % SCREENFUL) + SCREENFUL : Math.max(FIRST, shown);
  const pageEnd = Math.ceil((offset ? offset + 1 : next) / pageSize()) * pageSize();
  const end = Math.min(next, pageEnd);
  const faces: CardFace[] = [];
  let found = 0;
  for (const product of products) {
    if (found >= offset && found < end) faces.push(faceOf(product));
    found++;
    if (found > end && end < pageEnd)
      return { faces, below: html`<i data-pos-catalog-rest="${end}"></i>`, restFollows: true };
  }
  if (!found) return { faces, below: nothingFound() };
  return found > end ? { faces, below: moreButton(end, found) } : { faces };
}

function moreButton(shown: number, found: number): Markup {
  return html`<button type="button" class="button catalog-more" data-pos-catalog-more="${shown}">
    <span>${tr('Show more items')}</span><small>${number(shown)} / ${number(found)}</small>
  </button>`;
}

/** What the register's current view lists of the products. */
export function posProductGridData(data: PosData): GridData {
  const all: GridData = { ...data, catalogItems: data.items };
  if (state.posView === 'seasonal') return { ...all, items: data.items.filter(item => item.is_seasonal) };
  if (state.posView !== 'sold-out') return all;
  const index = posCatalogIndex(all);
  const access = ticketAccess();
  const now = offline.trustedClockNow();
  return {
    ...all,
    items: data.items.filter(item => !itemSaleAvailability(item, now, index, {}, access).available),
    combos: data.combos.filter(combo => !comboSaleAvailability(all, combo, index, access).available),
  };
}

/** Presses wait no longer than this. */
const STEP_MS = 8;

let prepared: { products: readonly Product[]; scope: string } | undefined;

/** A new menu is on the screen first; what typing needs of it follows in short steps. */
function prepareMenu(data: GridData, products: readonly Product[]): void {
  const scope = `${state.storeId}:${state.boot?.user.id}`;
  if (prepared?.products === products && prepared.scope === scope) return;
  const menu = { products, scope };
  prepared = menu;
  const step = () => {
    if (prepared !== menu) return;
    if (!prepareSearchTexts(data, products, posCatalogIndex(data), STEP_MS)) setTimeout(step);
    // The keyboard offers the menu's names.
    else globalThis.NalvoPosMenuLanguage?.setCatalog({ items: data.items, combos: data.combos }, scope);
  };
  afterPosPaint(step);
}
