import { html, type Markup, raw } from '../../shared/html';
import type { PosData } from '../../shared/records';
import { catalogTerms } from '../../shell/business-terms';
import { tr } from '../../shell/language';
import { number } from '../../shell/money-text';
import { state } from '../../shell/state';
import { framework, ticket } from '../../subsystems';
import { type GridData, posCatalogIndex } from './catalog-index';
import { tellMenuLanguage } from './menu-names';
import { productCard } from './product-card';
import { matchingProducts } from './product-filter';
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
  tellMenuLanguage(data);
  const index = posCatalogIndex(data);
  const access = ticketAccess();
  const products = matchingProducts(data, category, query, index, access);
  if (page) page.total = products.length;
  if (!products.length) return framework.empty(tr(catalogTerms().empty), tr('Try another category or search.'));

  const start = Math.max(0, page?.offset ?? 0);
  const end = page ? start + Math.max(1, page.limit ?? PAGE_SIZE) : products.length;
  const context = { data, index, access, at: Date.now(), benefit: ticket.memberCardBenefit() };
  return html`${raw(products.slice(start, end).map(product => productCard(product, context)))}`;
}

const PAGE_SIZE = 60;
const SMALL_PAGE_SIZE = 24;

/** The oldest tablets draw slowly. */
function pageSize(): number {
  const { userAgent } = navigator;
  return /Android 5([. ;)]|$)/.test(userAgent) && userAgent.includes('KuvoPOSBridge/') ? SMALL_PAGE_SIZE : PAGE_SIZE;
}

/** One page of cards, and a button for the next one. */
export function renderPosProductPage(data: GridData, category: string, query: string, offset = 0): Markup {
  const page: ProductPage = { offset, limit: pageSize() };
  const cards = renderProducts(data, category, query, page);
  const next = offset + page.limit!;
  const total = page.total!;
  return html`${raw(cards)}${raw(
    next < total &&
      html`<button type="button" class="button catalog-more" data-pos-catalog-more="${next}">
        <span>${tr('Show more items')}</span><small>${number(next)} / ${number(total)}</small>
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
