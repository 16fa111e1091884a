/*
 * Picks the products to show, one at a time and in the order of the given list. A typed search
 * takes precedence over the category, and access for the current ticket is checked last. Being a
 * generator, it does no further checks once its caller stops asking.
 */
import { categoryBranchIds } from '../../../shared/catalog/category-tree';
import { searchable } from '../../../shared/texts/word-match';
import type { CatalogIndex, GridData } from '../catalog-index';
import { comboMenuAccessAllowed, menuAccessAllowedForCurrentTicket } from '../selling/menu-access';
import type { TicketAccess } from '../ticket-access';
import type { Product } from './product-order';
import { searchTexts } from './search-texts';

/** Entries of the category rail that are no category. */
const WHOLE_MENU = ['all', 'recommended', 'promo'];

/** The products that the ticket may have, of a rail entry or, once something is typed, of the whole menu. */
export function* matchingProducts(
  data: GridData,
  products: readonly Product[],
  category: string,
  query: string,
  index: CatalogIndex,
  access: TicketAccess,
): Generator<Product, void> {
  // The choice rests on the converted query: if nothing is left of it, the category counts again.
  const needle = searchable(query);
  // Texts and products are matched by place, so both must come from the same list in the same
  // order.
  const texts = needle ? searchTexts(data, products, index) : null;
  // Null means no limit by category, as for 'all' and 'promo'.
  const branch = !needle && !WHOLE_MENU.includes(category) ? categoryBranchIds(data.categories, category) : null;
  const onlyRecommended = !needle && category === 'recommended';
  for (let place = 0; place < products.length; place++) {
    const product = products[place]!;
    const { kind, row } = product;
    if (texts && !texts[place]!.includes(needle)) continue;
    if (branch && !branch.has(Number(row.category_id))) continue;
    if (onlyRecommended && !row.is_recommended) continue;
    const isAllowed =
      kind === 'item'
        ? menuAccessAllowedForCurrentTicket(row, false, {}, access)
        : comboMenuAccessAllowed(data, row, index, access);
    if (isAllowed) yield product;
  }
}
