import type { CatalogIndex, GridData } from './catalog-index';
import { categoryBranchIds } from './category-tree';
import { comboMenuAccessAllowed, menuAccessAllowedForCurrentTicket } from './menu-access';
import { type Product, posOrderedProducts } from './product-order';
import { searchTexts } from './search-texts';
import type { TicketAccess } from './ticket-access';

/** Entries of the category rail that are no category. */
export const WHOLE_MENU = ['all', 'recommended', 'promo'];

/** The products that the ticket may have, of a rail entry or, once something is typed, of the whole menu. */
export function matchingProducts(
  data: GridData,
  category: string,
  query: string,
  index: CatalogIndex,
  access: TicketAccess,
): Product[] {
  const products = posOrderedProducts(data);
  const needle = query.trim().toLowerCase();
  const texts = needle ? searchTexts(data, products, index) : null;
  const branch = !needle && !WHOLE_MENU.includes(category) ? categoryBranchIds(data.categories, category) : null;
  const isWanted = ({ row }: Product, place: number) => {
    if (texts) return texts[place]!.includes(needle);
    if (branch) return branch.has(Number(row.category_id));
    return category !== 'recommended' || !!row.is_recommended;
  };
  const isAllowed = ({ kind, row }: Product) =>
    kind === 'item'
      ? menuAccessAllowedForCurrentTicket(row, false, {}, access)
      : comboMenuAccessAllowed(data, row, index, access);
  return products.filter((product, place) => isWanted(product, place) && isAllowed(product));
}
