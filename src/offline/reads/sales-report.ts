/*
 * Counts a sales report from the orders that the device has saved, for when no finished report is
 * at hand. It picks the orders of the period, sums their fields and derives outstanding, average
 * and margin from those sums, with 0 in place of a division by zero. Trend, top items and channels
 * stay empty.
 */
import type { Order, PosData, SalesReport } from '../../shared/records';
import { methodKeyOf } from '../../shared/shifts/money-movements';
import { billCost } from '../../shared/stock/goods-cost';
import { businessDate } from '../../shared/time/business-date';
import { currentStore } from '../../shell/current-outlet';
import { titleCase } from '../../shell/texts/name-text';
import { total } from './shift-summary';

/** What the saved orders of a day or a month come to; those that were cancelled are no sales. */
export function offlineSalesReport(data: PosData, period: string, anchor: string): SalesReport {
  const outlet = currentStore() ?? {};
  // The anchor is compared as the beginning of the business date, so `2026-03` takes in the whole
  // month and `2026-03-07` one day.
  const isSale = ({ status, create_time }: Order) =>
    status !== 'cancelled' && businessDate(create_time, outlet).startsWith(anchor);
  const orders = (data.orders ?? []).filter(isSale);
  const ordered = total(orders, order => order.grand_total);
  const collected = total(orders, order => order.paid_total);
  // The subtotal steps in only where `net_sales` is missing; a net of 0 is kept.
  const netSales = total(orders, order => order.net_sales ?? order.subtotal);
  const cogs = total(orders, billCost);
  return {
    store: currentStore() ?? { name: 'Store' },
    range: { label: `Saved ${titleCase(period)} view · ${anchor}`, start: 0, end: Date.now() + 1 },
    summary: {
      ordered_total: ordered,
      collected_total: collected,
      outstanding_total: Math.max(0, ordered - collected),
      average_order: orders.length ? ordered / orders.length : 0,
      order_count: orders.length,
      paid_order_count: orders.filter(order => Number(order.paid_total) > 0).length,
      tax_total: total(orders, order => order.tax_total),
      fee_total: total(orders, order => order.fee_total),
      tip_total: total(orders, order => order.tip_total),
      net_sales: netSales,
      cogs_total: cogs,
      gross_profit: netSales - cogs,
      gross_margin_percent: netSales ? ((netSales - cogs) / netSales) * 100 : 0,
    },
    trend: [],
    top_items: [],
    channels: [],
    orders: orders.map(order => ({ ...order, payment_methods: paidWith(order) })),
  };
}

function paidWith({ payments = [] }: Order): string {
  const paid = payments.filter(({ status }) => status === 'paid');
  // Two cash payments and one by card give `cash,card`, as the set drops repeats and keeps the
  // order of first use.
  return [...new Set(paid.map(methodKeyOf))].join(',');
}
