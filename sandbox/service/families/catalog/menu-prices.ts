/*
 * Changes items and combos from the register through one shared function, which differs only in
 * the type of record. The right to change prices is settled first, then the record and its outlet,
 * and the remaining fields of the body are written to the row.
 */
import type { Context } from 'hono';
import { mayChangePrices, requireStore } from '../../access';
import { requireApproval } from '../../approvals';
import type { Row } from '../../demo/demo-business';
import { bodyFields } from '../../request-body';
import type { KeptRow } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { notFound } from '../../service-error';

/** Prices that registers change. Who may not do so alone has an admin's approval. */
export const menuPrices: Family = service => {
  const { records } = service;
  const change = async <Type extends 'items' | 'combos'>(c: Context<RequestContext>, type: Type) => {
    const { account } = c.var;
    // The tokens and the outlet are taken out here so that they don't end up as fields of the
    // record.
    const { admin_approval_token, order_price_token, local_admin_approval, store_id, ...fields } = await bodyFields(c);
    if (!mayChangePrices(account)) requireApproval(service, account, 'menu_price', String(admin_approval_token ?? ''));
    const row = records.get<KeptRow<Type>>(type, Number(c.req.param('id')));
    // A record that names no outlet is checked against the account's first one.
    if (!row || !requireStore(account, row.store_id ?? account.stores[0]?.id)) throw notFound('This record');
    return { data: records.change<Row>(type, row, fields) as KeptRow<Type> };
  };
  return newRoutes()
    .patch('/api/pos/items/:id{\\d+}/prices', c => change(c, 'items'))
    .patch('/api/pos/combos/:id{\\d+}/prices', c => change(c, 'combos'));
};
