import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import { forgetBookings, moneyBook, pointBook } from '../../../forgotten-bookings';
import { type EntryRow, followEntries, type ReceivableRow } from '../../../receivable-book';
import { forgetCodes } from '../../../redeemed-codes';
import type { Service } from '../../../service';
import { takeBackStock } from '../../../stock-book';

/** An outlet's orders of a time, its end included. */
export interface SalesScope {
  store_id: number;
  from: number;
  to: number;
}

/** Orders with every record that exists only because of them. */
export interface SalesData {
  orders: OrderRow[];
  /** By their type. */
  dependents: Record<string, Row[]>;
}

/** The type of a dependent record, and the field that names its order. */
const BY_ORDER: [type: string, field: 'order_id' | 'order_number' | 'source'][] = [
  ['print-jobs', 'order_id'],
  ['qr-requests', 'order_id'],
  ['guest-notices', 'order_number'],
  ['stock-rows', 'source'],
  ['wallet-transactions', 'order_number'],
  ['point-transactions', 'order_number'],
  ['coupon-claims', 'order_id'],
  ['receivable-entries', 'order_id'],
];

export function salesData({ records }: Service, { store_id, from, to }: SalesScope): SalesData {
  const where = { create_time: { from, below: to + 1 } };
  const orders = records.list<OrderRow>('orders', { store: store_id, where, sort: '-create_time' });
  const names = {
    order_id: orders.map(({ id }) => id),
    order_number: orders.map(({ order_number }) => order_number),
    source: orders.map(stockSource),
  };
  const found = BY_ORDER.map(([type, field]) => {
    return [type, records.list(type, { store: store_id, where: { [field]: names[field] } })] as const;
  });
  return { orders, dependents: Object.fromEntries(found) };
}

/** How many there are of each kind that there is, parts of the orders included. */
export function countsOf({ orders, dependents }: SalesData): Record<string, number> {
  const parts = (count: (order: OrderRow) => number | undefined) =>
    orders.reduce((all, order) => all + (count(order) ?? 0), 0);
  const counts = {
    order_lines: parts(({ lines }) => lines.length),
    payments: parts(({ payments }) => payments.length),
    deliveries: parts(({ delivery }) => (delivery ? 1 : 0)),
    vouchers: parts(({ vouchers }) => vouchers?.length),
    ...Object.fromEntries(Object.entries(dependents).map(([type, rows]) => [nameOf(type), rows.length])),
  };
  return { orders: orders.length, ...Object.fromEntries(Object.entries(counts).filter(([, count]) => count)) };
}

/** The records as they are right now: one more payment makes it another text. */
export function versionsOf({ orders, dependents }: SalesData): object {
  const versions = (rows: Row[]) => rows.map(({ id, update_time }) => [id, update_time]);
  return [versions(orders), Object.values(dependents).map(versions)];
}

/** Takes back what the orders have moved, then leaves nothing of them. Returns what else has changed. */
export function deleteSales(service: Service, { orders, dependents }: SalesData): Record<string, number> {
  const { records } = service;
  const rows = (type: string) => dependents[type] ?? [];
  const restored = {
    stocks_restored: takeBackStock(service, orders.map(stockSource)),
    member_wallets_restored: forgetBookings(service, moneyBook, rows(moneyBook.type)),
    member_points_restored: forgetBookings(service, pointBook, rows(pointBook.type)),
  };
  for (const order of orders) forgetCodes(service, order);
  const left = Object.entries(dependents).filter(
    ([type]) => ![moneyBook.type, pointBook.type, 'coupon-claims'].includes(type),
  );
  for (const [type, gone] of left) for (const row of gone) records.erase(type, row);
  const customers = new Set((rows('receivable-entries') as EntryRow[]).map(({ account_id }) => Number(account_id)));
  for (const id of customers) followEntries(service, records.get<ReceivableRow>('receivables', id)!);
  for (const order of orders) records.erase('orders', order);
  return restored;
}

/** Under which name a paid order moves stocks. */
const stockSource = ({ id }: OrderRow) => `order ${id}`;

/** As the console reads them aloud: "Stock movements". */
function nameOf(type: string): string {
  return type === 'stock-rows' ? 'stock_movements' : type.replaceAll('-', '_');
}
