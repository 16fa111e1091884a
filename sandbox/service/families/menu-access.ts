import { requireRight, requireStore } from '../access';
import { bodyFields } from '../request-body';
import { type Family, newRoutes } from '../service';
import { notFound } from '../service-error';

/** Who may order an item, and the card levels that can be named there. */
export const menuAccess: Family = ({ records }) =>
  newRoutes()
    .get('/api/member-card-levels', c => {
      requireRight(c.var.account, 'member_levels', 'read');
      return c.json({ data: records.list('member-card-levels', { company: c.var.account.user.company_id }) });
    })
    .put('/api/items/:id{\\d+}/menu-access', async c => {
      requireRight(c.var.account, 'items', 'update');
      const item = records.get('items', Number(c.req.param('id')));
      if (!item || !requireStore(c.var.account, item.store_id)) throw notFound('This item');
      // What the body leaves out stays as it is.
      const rules = { ...JSON.parse(String(item.menu_access_json || '{}')), ...(await bodyFields(c)) };
      return c.json({ data: records.change('items', item, { menu_access_json: JSON.stringify(rules) }) });
    });
