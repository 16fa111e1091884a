/*
 * Fills an outlet with a few plain items from the demo catalog, together with the categories they
 * need. Items are filtered first and cut to length afterwards, and a category is made only when
 * the first item asks for it. Catalog ids are dropped along the way, so items are linked by the
 * ids of the new categories.
 */
import type { Store } from '../../../../../src/shared/records';
import { type CatalogItem, catalogOf } from '../../../demo/catalog';
import type { Row } from '../../../demo/demo-business';
import type { Service } from '../../../service';

const LENGTH = 8;

/** Enough to sell something at once: a few drinks and dishes of one size. */
export function stockShortMenu({ records }: Service, store: Store & Row): void {
  const { categories, items } = catalogOf(store);
  const owner = { store_id: store.id, company_id: store.company_id };
  const created = new Map<number, number>();
  const categoryOf = (id: number) => {
    const known = created.get(id);
    if (known) return known;
    // The parent isn't copied along, so the link to it is cleared and the category stands at the
    // top level.
    const { id: _id, parent_category_id: _parent, ...category } = categories.find(one => one.id === id)!;
    const made = records.create('categories', { ...category, ...owner, parent_category_id: null }).id;
    created.set(id, made);
    return made;
  };
  for (const { id: _id, category_id, ...item } of items.filter(isSimple).slice(0, LENGTH)) {
    const plain = { sku: '', barcode: '', option_selection_required: false };
    records.create('items', { ...item, ...owner, ...plain, category_id: categoryOf(category_id!) });
  }
}

function isSimple(item: CatalogItem): boolean {
  const isMeasured = item.is_weighing_item || item.is_time_item || item.barcode;
  return !isMeasured && !item.sale_quantity_limit && !/Nusantara/.test(item.name);
}
