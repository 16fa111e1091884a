/*
 * Changes the prices of items and combos, and creates, changes and removes seasonal prices and
 * promotions. The handlers are built by small factories that take the collection and the right, so
 * the routes below differ mainly in their arguments. Changes and removals of existing rows go
 * through ownRow, which checks the outlet before anything is written.
 */
import type { Context } from 'hono';
import type { PermissionAction, Resource } from '../../../src/shared/records';
import { mayChangePrices, requireRight, requireStore } from '../access';
import { requireApproval } from '../approvals';
import type { Row } from '../demo/demo-business';
import { deviceWorkOf, rememberMade, serviceId } from '../device-work';
import { bodyFields } from '../request-body';
import { type Family, newRoutes, type RequestContext } from '../service';
import { notFound } from '../service-error';

/** Prices that registers change, and those that hold for a time or on a condition. */
export const menuPrices: Family = service => {
  const { records } = service;
  type Call = Context<RequestContext>;

  // The outlet that counts is the row's own, not one named in the request. A row without an outlet
  // is checked against the account's first one.
  const ownRow = (c: Call, type: string): Row => {
    const row = records.get(type, serviceId(service, c, type, Number(c.req.param('id'))));
    if (!row || !requireStore(c.var.account, row.store_id ?? c.var.account.stores[0]?.id))
      throw notFound('This record');
    return row;
  };
  const change = (type: string, right: Resource) => async (c: Call) => {
    requireRight(c.var.account, right, 'update');
    // The outlet is taken out of the body, so a change cannot move a row to another outlet.
    const { store_id: _kept, ...fields } = await bodyFields(c);
    return c.json({ data: records.change(type, ownRow(c, type), fields) });
  };
  /** Who may not change prices alone has an admin's approval. */
  const changePrices = (type: 'items' | 'combos') => async (c: Call) => {
    // Approval fields and the outlet are split off here; whatever remains in fields is written
    // onto the row.
    const { admin_approval_token, order_price_token, local_admin_approval, store_id, ...fields } = await bodyFields(c);
    if (!mayChangePrices(c.var.account))
      requireApproval(service, c.var.account, 'menu_price', String(admin_approval_token ?? ''));
    return c.json({ data: records.change(type, ownRow(c, type), fields) });
  };
  const create = (type: string, right: Resource, action: PermissionAction) => async (c: Call) => {
    requireRight(c.var.account, right, action);
    const fields = await bodyFields(c);
    const store_id = requireStore(c.var.account, fields.store_id ?? c.req.header('X-Nalvo-Offline-Store-Id')) ?? null;
    // Outlet and company are set after the body's fields, so values sent for them do not win.
    const data = records.create(type, { ...fields, store_id, company_id: c.var.account.user.company_id });
    const work = deviceWorkOf(c);
    // For work captured on a device, the new id is noted with the device and the time of capture.
    // Later requests may name such a record by a negative id, which ownRow passes through
    // serviceId.
    if (work) rememberMade(service, type, work.deviceId, work.capturedAt, data.id);
    return c.json({ data }, 201);
  };

  return newRoutes()
    .patch('/api/pos/items/:id{\\d+}/prices', changePrices('items'))
    .patch('/api/pos/combos/:id{\\d+}/prices', changePrices('combos'))
    .post('/api/seasonal-prices', create('seasonal-prices', 'seasonal_prices', 'update'))
    .patch('/api/seasonal-prices/:id{-?\\d+}', change('seasonal-prices', 'seasonal_prices'))
    .delete('/api/seasonal-prices/:id{-?\\d+}', c => {
      requireRight(c.var.account, 'seasonal_prices', 'update');
      records.remove('seasonal-prices', ownRow(c, 'seasonal-prices'));
      return c.body(null, 204);
    })
    .get('/api/promotions', c => {
      const store = requireStore(c.var.account, c.req.query('store_id'));
      return c.json({ data: records.list('promotions', { store }) });
    })
    .post('/api/promotions', create('promotions', 'promotions', 'create'))
    .patch('/api/promotions/:id{-?\\d+}', change('promotions', 'promotions'));
};
