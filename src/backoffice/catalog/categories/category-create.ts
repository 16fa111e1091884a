import type { Category } from '../../../shared/records';
import type { Services } from '../../../shared/screen/services';
import { find, nextOrder } from './category-levels';

interface NewCategory {
  api: Services['api'];
  storeId: number;
  categories: readonly Category[];
  name: string;
  parent: number | null;
  reload?: (() => Promise<readonly Category[]>) | undefined;
}

/** Makes a category behind its siblings, and returns it with all others. */
export async function createCategory({ api, storeId, categories, name, parent, reload }: NewCategory) {
  const { data: category } = await api<{ data: Category }>('/api/resources/categories', {
    method: 'POST',
    body: JSON.stringify({
      store_id: Number(storeId),
      parent_category_id: parent,
      name,
      sort_order: nextOrder(categories, parent),
      active: true,
    }),
  });
  // The new one is there, whether or not the list can be read again.
  const fresh = await reload?.().catch(() => null);
  if (fresh && find(fresh, Number(category.id))) return { category, all: fresh };
  const others = (fresh ?? categories).filter(({ id }) => Number(id) !== Number(category.id));
  return { category, all: [...others, category] };
}
