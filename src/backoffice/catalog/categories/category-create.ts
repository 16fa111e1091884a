import type { Category } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { recordSender, sendBy } from '../../../shared/screen/record-saver';
import type { Services } from '../../../shared/screen/services';
import { find, nextOrder } from './category-levels';

interface NewCategory {
  api: Services['api'];
  storeId: number;
  categories: readonly Category[];
  parent: number | null;
  reload?: (() => Promise<readonly Category[]>) | undefined;
}

interface Made {
  category: Category;
  all: readonly Category[];
}

/** Makes a category behind its siblings, and returns it with all others: one, however often it is asked to. */
export function categoryMaker({
  api,
  storeId,
  categories,
  parent,
  reload,
}: NewCategory): (name: string) => Promise<Made> {
  const address = '/api/resources/categories';
  const send = recordSender<Category, SentTo<'POST /api/resources/categories'>>({
    known: categories,
    url: address,
    send: sendBy(api),
    list:
      reload ??
      (async () => (await api<ReplyTo<'GET /api/resources/categories'>>(`${address}?store_id=${storeId}`)).data),
  });
  return async name => {
    const category = await send({
      store_id: Number(storeId),
      parent_category_id: parent,
      name,
      sort_order: nextOrder(categories, parent),
      active: true,
    });
    // The new one is there, whether or not the list can be read again.
    const fresh = await reload?.().catch(() => null);
    if (fresh && find(fresh, Number(category.id))) return { category, all: fresh };
    const others = (fresh ?? categories).filter(({ id }) => !sameId(id, category.id));
    return { category, all: [...others, category] };
  };
}
