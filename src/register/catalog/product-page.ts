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

/** Which part of the products to draw. */
export interface ProductPage {
  offset: number;
  limit?: number;
  /** How many there are in all; filled in by the drawing. */
  total?: number;
}

/** The cards of the products that match, or a word that none does. */
export function renderProducts(
  data: GridData,
  category: string,
  query: string,
  page: ProductPage | null = null,
): Markup {
  const { products, card } = findProducts(data, category, query);
  const found = [...products];
  if (page) page.total = found.length;
  if (!found.length) return nothingFound();
  const start = Math.max(0, page?.offset ?? 0);
  const end = page ? start + Math.max(1, page.limit ?? PAGE_SIZE) : found.length;
  return html`${raw(found.slice(start, end).map(card))}`;
}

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

/** One page of cards, and a button for the next one. The cards may begin elsewhere, before the page or in it. */
export function renderPosProductPage(
  data: GridData,
  category: string,
  query: string,
  offset = 0,
  first = offset,
): Markup {
  const next = offset + pageSize();
  const page: ProductPage = { offset: first, limit: next - first };
  const cards = renderProducts(data, category, query, page);
  const total = page.total!;
  return html`${raw(cards)}${raw(
    next < total &&
      html`<button type="button" class="button catalog-more" data-pos-catalog-more="${next}">
        <span>${tr('Show more items')}</span><small>${number(next)} / ${number(total)}</small>
      </button>`,
  )}`;
}

/** As many products as a tablet shows at once. */
export const SCREENFUL = 20;

/** The first products of the first page. A mark stands where the others follow, once the first ones are seen. */
export function renderFirstProducts(data: GridData, category: string, query: string): Markup {
  const { products, card } = findProducts(data, category, query);
  const cards: Markup[] = [];
  for (const product of products) {
    if (cards.length === SCREENFUL) return html`${raw(cards)}<i data-pos-catalog-rest></i>`;
    cards.push(card(product));
  }
  return cards.length ? html`${raw(cards)}` : nothingFound();
}

/** A list that is drawn anew has at least as many products as were shown. */
export function renderShownProducts(data: GridData, category: string, query: string, shown: number): Markup {
  if (shown <= SCREENFUL) return renderFirstProducts(data, category, query);
  const lastPage = Math.ceil(shown / pageSize()) - 1;
  return renderPosProductPage(data, category, query, lastPage * pageSize(), 0);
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
