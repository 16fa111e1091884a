/*
 * Answers a register's read requests with the records of one outlet, which each handler takes from
 * the store_id of the query. Sales settings and payment methods are single records found under the
 * outlet's id; everything else is a list of rows that belong to it.
 */
import type { Context } from 'hono';
import { requireStore } from '../access';
import type { Row } from '../demo/demo-business';
import { type Family, newRoutes, type RequestContext } from '../service';

/** What a register loads of its outlet, beside the general record collections. */
export const registerData: Family = ({ records, now }) => {
  // When requireStore yields no outlet, 0 stands in, so that the lookups below still get a number.
  const outletOf = (c: Context<RequestContext>) => requireStore(c.var.account, c.req.query('store_id')) ?? 0;
  const rows = (c: Context<RequestContext>, type: string): Row[] => records.list(type, { store: outletOf(c) });
  // The pattern in the catalog path lets through only item-barcodes and item-fees, which is why
  // that path segment can be used directly as the record type.
  return newRoutes()
    .get('/api/cashier-options', c => {
      const salesSettings = records.get('sales-settings', outletOf(c));
      const paymentMethods = records.get('payment-methods', outletOf(c));
      return c.json({ data: { salesSettings, paymentMethods, cards: rows(c, 'member-cards') } });
    })
    .get('/api/pos-tables', c => {
      const tables = rows(c, 'tables');
      return c.json({ data: { tables, table_groups: rows(c, 'table-groups'), table_count: tables.length } });
    })
    .get('/api/sales-types', c => c.json({ data: rows(c, 'sales-types') }))
    .get('/api/seasonal-prices', c => c.json({ data: rows(c, 'seasonal-prices'), epoch_time: now() }))
    .get('/api/catalog/:links{item-(barcodes|fees)}', c => c.json({ data: rows(c, c.req.param('links')) }))
    // Registers know the toppings themselves, each once for every item that offers it.
    .get('/api/catalog/item-toppings', c =>
      c.json({ data: rows(c, 'item-toppings').map(({ topping_id, ...link }) => ({ ...link, id: topping_id })) }),
    );
};
