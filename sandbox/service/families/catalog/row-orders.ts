/*
 * Stores a new order for rows of one type. The caller sends both the order it started from and the
 * one it wants; the first is compared with the stored order, and the second becomes the rows'
 * `sort_order`. `ORDERED` tells for each type which right is needed, which field of the body holds
 * the ids and which rows belong together.
 */
import type { Resource } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import type { Received } from '../../routes';
import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';
import type { Wanted } from '../../store/record-filter';

type NewOrder = Received<'POST /api/{type}/reorder'>;

/** What people put in order: the name of its ids in the body, and which rows are ordered among themselves. */
interface Ordered {
  right: Resource;
  ids: Extract<keyof NewOrder, `${string}_ids`> & `${'item' | 'combo' | 'topping' | 'variant' | 'category'}_ids`;
  among?: (body: NewOrder) => Record<string, Wanted>;
}

const ORDERED: Record<string, Ordered> = {
  items: { right: 'items', ids: 'item_ids' },
  combos: { right: 'items', ids: 'combo_ids' },
  toppings: { right: 'toppings', ids: 'topping_ids' },
  variants: { right: 'variants', ids: 'variant_ids', among: ({ item_id }) => ({ item_id: Number(item_id) }) },
  categories: {
    right: 'categories',
    ids: 'category_ids',
    // Categories are ordered among those with the same parent; without one, null picks those at
    // the top.
    among: ({ parent_category_id }) => ({ parent_category_id: parent_category_id ? Number(parent_category_id) : null }),
  },
};

/** The order in which registers show rows. It is refused when it was made from an older one. */
export const rowOrders: Family = ({ records }) =>
  newRoutes().post('/api/:type{items|combos|toppings|variants|categories}/reorder', async c => {
    const type = c.req.param('type');
    // The route's pattern lets through just the keys of `ORDERED`, so a new type has to be added
    // in both places.
    const { right, ids, among } = ORDERED[type]!;
    requireRight(c.var.account, right, 'update');
    const body = await bodyFields(c);
    const store = requireStore(c.var.account, body.store_id);
    const rows = records.list(type, { store, sort: 'sort_order', where: among?.(body) ?? {} });
    const [wanted, expected] = [body[ids], body[`expected_${ids}`]] as [number[], number[]];
    // The ids are compared as text, place by place: '3,1,2' differs from '1,3,2'. A body without
    // the expected order is refused too, even when there are no rows.
    if (expected?.join() !== rows.map(({ id }) => id).join())
      throw new ServiceError(409, 'ORDER_CHANGED', 'Somebody else has changed this order. Move yours again.');
    // An id from outside makes the set too large: 1, 2, 9 against 3, 1, 2 gives four ids for three
    // rows.
    if (wanted?.length !== rows.length || new Set([...wanted, ...expected]).size !== rows.length)
      throw new ServiceError(422, 'INVALID_ORDER', 'The new order must have the same rows.');
    const byId = new Map(rows.map(row => [row.id, row]));
    records.together(() => {
      wanted.forEach((id, sort_order) => {
        const row = byId.get(id) as Row;
        // Rows already in their place aren't written: when [3, 1, 2] at 0, 1, 2 becomes [1, 3, 2],
        // row 2 stays untouched.
        if (row.sort_order !== sort_order) records.change(type, row, { sort_order });
      });
    });
    return { data: { [ids]: wanted } };
  });
