import type { Order, SalesSettings, Store } from '../../../../src/shared/records';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes, type Service } from '../../service';

const DAY_MS = 86_400_000;

/** How an outlet counts its bills, with the last business day that it closed. */
export const salesRules: Family = service =>
  newRoutes().get('/api/sales-settings', c => {
    const { records } = service;
    const store = requireStore(c.var.account, c.req.query('store_id')) ?? 0;
    const settings = records.get<SalesSettings & Row>('sales-settings', store)!;
    const { timezone = 'Asia/Jakarta' } = records.get<Store & Row>('stores', store)!;
    const last_settlement = settings.rules.daily_settlement_enabled ? lastSettlement(service, store, timezone) : null;
    return { data: { ...settings, store: { timezone }, last_settlement } };
  });

/** The outlet's record names its closing time too. */
export function keepClosingTime({ records }: Service, row: SalesSettings & Row): void {
  const { daily_closing_time } = row.rules;
  const outlet = records.get('stores', row.id);
  if (outlet && daily_closing_time) records.change('stores', outlet, { daily_closing_time });
}

/** Yesterday's paid bills: days end at midnight here. */
function lastSettlement({ records, now }: Service, store: number, timeZone: string): SalesSettings['last_settlement'] {
  const local = new Date(new Date(now()).toLocaleString('en-US', { timeZone }));
  const sinceMidnight = (local.getHours() * 60 + local.getMinutes()) * 60_000 + (now() % 60_000);
  const end = now() - sinceMidnight;
  const paid = records.list<Order & Row>('orders', {
    store,
    where: { closed_time: { from: end - DAY_MS, below: end }, status: 'completed' },
  });
  if (!paid.length) return null;
  return {
    business_date: new Date(end - DAY_MS / 2).toLocaleDateString('en-CA', { timeZone }),
    order_count: paid.length,
    grand_total: paid.reduce((sum, { grand_total }) => sum + grand_total, 0),
    settled_time: end,
  };
}
