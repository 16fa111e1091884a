/*
 * Gathers the readers for one outlet's data, all bound to the store that the request names and the
 * account may use. The parts are functions, so a caller reads only the records that it asks for.
 * Menu and combo details also depend on the query of the same request.
 */
import { createHash } from 'node:crypto';
import type { Context } from 'hono';
import type {
  CashierProfile,
  Combo,
  Item,
  Member,
  PaymentMethods,
  SalesSettings,
  Store,
  Table,
  TableGroup,
} from '../../src/shared/records';
import { requireStore } from './access';
import type { Row } from './demo/demo-business';
import { mayBeSold } from './menu-rules';
import { offeredToppings } from './offered-toppings';
import type { RequestContext, Service } from './service';

type Call = Context<RequestContext>;

/** What registers load of their outlet, by the outlet that a request names. */
export function outletData(service: Service, c: Call) {
  const { records } = service;
  const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
  const rows = <Type = Row>(type: string) => records.list(type, { store }) as unknown as Type[];
  return {
    store,
    rows,
    profile: () => records.get<CashierProfile & Row>('cashier-profiles', store),
    salesOptions: () => ({
      salesSettings: records.get<SalesSettings & Row>('sales-settings', store),
      paymentMethods: records.get<PaymentMethods & Row>('payment-methods', store),
    }),
    layout: () => {
      const tables = rows<Table>('tables');
      return { tables, table_groups: rows<TableGroup>('table-groups'), table_count: tables.length };
    },
    toppings: () => offeredToppings(service, { store }),
    /** The ids of the items that a ticket may have. */
    menu: () => {
      // Without a channel the ticket counts as dine-in. A missing member or sales type becomes NaN
      // as a number.
      const { channel = 'dine_in', sales_type_id, member_id } = c.req.query();
      const member = records.get<Member & Row>('members', Number(member_id));
      const ticket = { channel, salesTypeId: Number(sales_type_id), member };
      return rows<Item>('items').flatMap(item => (mayBeSold(item, ticket) ? [item.id] : []));
    },
    comboDetails: () => {
      // An entry that is no number becomes NaN and matches no combo.
      const ids = (c.req.query('ids') ?? '').split(',').map(Number);
      return rows<Combo>('combos')
        .filter(({ id }) => ids.includes(id))
        .map(({ id, items, barcodes = [], fee_ids = [] }) => ({ id, items, barcodes, fee_ids }));
    },
    pictures: () => {
      // The account may not list the store, so the outlet can be undefined despite the cast.
      const outlet = c.var.account.stores.find(({ id }) => id === store) as Store;
      const named = ['items', 'variants', 'combos', 'categories'].flatMap(type => rows<{ image_url?: string }>(type));
      const all = [outlet?.logo_url, outlet?.cover_url, ...named.map(({ image_url }) => image_url)];
      const images = [...new Set(all)].flatMap(url => url || []);
      // The revision depends on the addresses and their order alone. A new picture under an old
      // address leaves it as it was.
      return { revision: createHash('sha1').update(images.join()).digest('hex').slice(0, 12), images };
    },
  };
}
