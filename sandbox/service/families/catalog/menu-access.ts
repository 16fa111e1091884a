/*
 * Merges the sent rules into those an item keeps as one JSON text. Only the top level is merged:
 * {"a":1,"b":2} with {"b":3} gives {"a":1,"b":3}, but a nested object is replaced whole.
 */
import { requireRight, requireStore } from '../../access';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';

/** Who may order an item. */
export const menuAccess: Family = ({ records }) =>
  newRoutes().put('/api/items/:id{\\d+}/menu-access', async c => {
    requireRight(c.var.account, 'items', 'update');
    const item = records.get<KeptRow<'items'>>('items', Number(c.req.param('id')));
    // Checked before the body is read, so nothing is merged for an item out of reach.
    if (!item || !requireStore(c.var.account, item.store_id)) throw notFound('This item');
    // What the body leaves out stays as it is.
    const rules = { ...JSON.parse(String(item.menu_access_json || '{}')), ...(await bodyFields(c)) };
    return { data: records.change('items', item, { menu_access_json: JSON.stringify(rules) }) };
  });
