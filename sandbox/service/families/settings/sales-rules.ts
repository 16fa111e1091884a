import type { SalesSettings, Store } from '../../../../src/shared/records';
import { businessDate, closesAfterMidnight } from '../../../../src/shared/time/business-date';
import { epochAt } from '../../../../src/shared/time/wall-clock';
import { requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { type Family, newRoutes, type Service } from '../../service';
import { IN_TIME } from '../reports/sale-views';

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

/** The other way round: the outlet's own form was saved. */
export function takeClosingTime({ records }: Service, { id, daily_closing_time }: Row & Partial<Store>): void {
  const settings = records.get<SalesSettings & Row>('sales-settings', id);
  if (settings && daily_closing_time)
    records.change('sales-settings', settings, { rules: { ...settings.rules, daily_closing_time } });
}

/** What the business day before this one had sold when it closed, whatever became of its bills since. */
function lastSettlement({ records, now }: Service, store: number, timeZone: string): SalesSettings['last_settlement'] {
  const outlet = records.get<Store & Row>('stores', store)!;
  const today = businessDate(now(), outlet);
  const settled_time = epochAt(`${today}T00:00`, timeZone) + closesAfterMidnight(outlet);
  const business_date = businessDate(settled_time - 1, outlet);
  const period = { store, from: settled_time - DAY, to: settled_time - 1 };
  const [sold] = records.query<{ order_count: number; grand_total: number }>(SETTLED, period);
  return sold!.order_count ? { business_date, ...sold!, settled_time } : null;
}

const DAY = 86_400_000;
const SETTLED = `SELECT (SELECT count(*) FROM first_sales WHERE ${IN_TIME}) AS order_count,
  (SELECT total(amount) FROM bill_sales WHERE ${IN_TIME}) AS grand_total`;
