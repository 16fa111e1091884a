import { html, type Markup, raw } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { catalogTerms } from '../../shell/business-terms';
import { tr } from '../../shell/language';
import { number } from '../../shell/money-text';
import { state } from '../../shell/state';
import { framework, ticket } from '../../subsystems';
import { type GridData, posCatalogIndex } from './catalog-index';
import { prepareMenu } from './menu-preparation';
import { productCard } from './product-card';
import { matchingProducts } from './product-filter';
import type { Product } from './product-order';
import { comboSaleAvailability, itemSaleAvailability } from './sale-availability';
import { ticketAccess } from './ticket-access';

/** Finds products as they are asked for: a screen needs only the first of ten thousand. */
function findProducts(data: GridData, category: string, query: string) {
  prepareMenu(data);
  const index = posCatalogIndex(data);
  const access = ticketAccess();
  const context = { data, index, access, at: Date.now(), benefit: ticket.memberCardBenefit() };
  return {
    products: matchingProducts(data, category, query, index, access),
    card: (product: Product) => productCard(product, context),
  };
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

/** The first row is there at once; what else a tablet shows follows in the next frame. */
const FIRST = 4;
export const SCREENFUL = 20;

/**
 * The products from `offset` on, or a word that none matches. A page comes in portions, so that a press never waits
 * for more: a mark stands where the next ones follow, and at the end of the page a button. A list that is drawn anew has
 * as many products as were `shown`.
 */
export function renderPosProductPage(data: GridData, category: string, query: string, offset = 0, shown = 0): Markup {
  const { products, card } = findProducts(data, category, query);
  const next = offset ? offset - (offset % SCREENFUL) + SCREENFUL : Math.max(FIRST, shown);
  const pageEnd = Math.ceil((offset ? offset + 1 : next) / pageSize()) * pageSize();
  const end = Math.min(next, pageEnd);
  const cards: Markup[] = [];
  let found = 0;
  for (const product of products) {
    if (found >= offset && found < end) cards.push(card(product));
    found++;
    if (found > end && end < pageEnd) return html`${raw(cards)}<i data-pos-catalog-rest="${end}"></i>`;
  }
  if (!found) return nothingFound();
  return html`${raw(cards)}${raw(
    found > end &&
      html`<button type="button" class="button catalog-more" data-pos-catalog-more="${end}">
        <span>${tr('Show more items')}</span><small>${number(end)} / ${number(found)}</small>
      </button>`,
  )}`;
}

/** What the register's current view lists of the products. */
export function posProductGridData(data: PosData): GridData {
  const all: GridData = { ...data, catalogItems: data.items };
  if (state.posView === 'seasonal') return { ...all, items: data.items.filter(item => item.is_seasonal) };
  if (state.posView !== 'sold-out') return all;
  const index = posCatalogIndex(all);
  const access = ticketAccess();
  return {
    ...all,
    items: data.items.filter(item => !itemSaleAvailability(item, Date.now(), index, {}, access).available),
    combos: data.combos.filter(combo => !comboSaleAvailability(all, combo, index, access).available),
  };
}
