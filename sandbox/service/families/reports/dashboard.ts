import type { Item, Order } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes } from '../../service';

const RECENT = 20;

/** What an outlet has to look after now. */
export const dashboard: Family = ({ records }) =>
  newRoutes().get('/api/dashboard', c => {
    const store = requireStore(c.var.account, c.req.query('store_id'));
    const isLow = ({ stock_quantity, low_stock_threshold }: Item) =>
      stock_quantity !== undefined && low_stock_threshold != null && stock_quantity <= low_stock_threshold;
    const low_stock = records
      .list<Item & Row>('items', { store })
      .filter(isLow)
      .map(({ name, stock_quantity, stock_unit: symbol, low_stock_threshold }) => ({
        ...{ name, stock_quantity, symbol, low_stock_threshold },
      }));
    const open_orders = records.count('orders', { store, where: { closed_time: null } });
    const recent_orders = records.list<Order & Row>('orders', { store, sort: '-create_time', limit: RECENT });
    return c.json({ data: { open_orders, low_stock, recent_orders } });
  });
