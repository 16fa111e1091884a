/*
 * Reads and replaces the list of items that belongs to an area's tables. Both requests check the
 * right first and then find the area through groupOf.
 */
import type { Context } from 'hono';
import { requireRight } from '../../access';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { notFound } from '../../service-error';

/** What guests can order at the tables of an area. */
export const tableGroupMenus: Family = ({ records }) => {
  // An unknown area has no store_id to match, so it ends in the same 404 as one of a foreign
  // outlet.
  const groupOf = (c: Context<RequestContext>) => {
    const group = records.get('table-groups', Number(c.req.param('id')));
    if (!c.var.account.stores.some(({ id }) => id === group?.store_id)) throw notFound('This area');
    return group!;
  };
  return newRoutes()
    .get('/api/table-groups/:id{\\d+}/items', c => {
      requireRight(c.var.account, 'tables', 'read');
      const items = (groupOf(c).item_ids ?? []) as number[];
      return { data: items.map(item_id => ({ item_id })) };
    })
    .put('/api/table-groups/:id{\\d+}/items', async c => {
      requireRight(c.var.account, 'tables', 'update');
      const { item_ids } = await bodyFields(c);
      // The list sent replaces the old one as a whole; items left out of it are gone.
      records.change('table-groups', groupOf(c), { item_ids });
      return c.body(null, 204);
    });
};
