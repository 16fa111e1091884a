import type { Store } from '../../../../../src/shared/records';
import { type CatalogItem, catalogOf } from '../../../demo/catalog';
import type { Row } from '../../../demo/demo-business';
import type { Service } from '../../../service';

const LENGTH = 8;

/** Enough to sell something at once: a few dishes that need no further choice. */
export function stockShortMenu({ records }: Service, store: Store & Row): void {
  const { categories, items } = catalogOf(store);
  const owner = { store_id: store.id, company_id: store.company_id };
  const created = new Map<number, number>();
  const categoryOf = (id: number) => {
    const known = created.get(id);
    if (known) return known;
    const { id: _id, parent_category_id: _parent, ...category } = categories.find(one => one.id === id)!;
    const made = records.create('categories', { ...category, ...owner, parent_category_id: null }).id;
    created.set(id, made);
    return made;
  };
  for (const { id: _id, category_id, ...item } of items.filter(isSimple).slice(0, LENGTH))
    records.create('items', { ...item, ...owner, category_id: categoryOf(category_id!), sku: '', barcode: '' });
}

function isSimple(item: CatalogItem): boolean {
  const asks = item.option_selection_required || item.is_weighing_item || item.is_time_item || item.barcode;
  return !asks && !item.sale_quantity_limit && !/Nusantara/.test(item.name);
}
