import type { OrderStatus } from './order';
import type { Epoch } from './values';

/** An outlet's sales of a day or a month, as the service adds them up. */
export interface SalesReport {
  store: { name: string };
  /** Its ends are times; the second is the first moment after it. */
  range: { label: string; start?: Epoch; end?: Epoch };
  summary: SalesSummary;
  /** In the order in which they are shown. */
  trend: { label: string | number; sales: number; collected: number }[];
  /** The best first. */
  top_items: { name: string; quantity: number; sales: number; cogs?: number; gross_profit?: number }[];
  channels: { channel: string; orders: number; sales: number }[];
  orders: ReportedOrder[];
  /** Made of what the device knows. */
  offline?: boolean;
}

export interface SalesSummary {
  /** Without cancelled orders, but with those that aren't paid yet. */
  ordered_total: number;
  order_count: number;
  /** Money that came in for them, without points and what was put on account. */
  collected_total: number;
  paid_order_count: number;
  outstanding_total: number;
  average_order: number;
  tax_total: number;
  fee_total?: number;
  tip_total: number;
  /** Of paid orders: after discounts, without tax. */
  net_sales: number;
  cogs_total: number;
  gross_profit: number;
  gross_margin_percent: number;
}

export interface ReportedOrder {
  id: number;
  order_number: string;
  channel: string;
  create_time: Epoch;
  table_name?: string | null;
  member_name?: string | null;
  staff_name?: string | null;
  /** Their keys, with commas between them. */
  payment_methods?: string | null;
  status: OrderStatus;
  guest_count?: number | null;
  subtotal?: number;
  discount_total?: number;
  discount_stage?: string | null;
  tax_total?: number;
  /** Already in the subtotal. */
  included_tax_total?: number;
  fee_total?: number;
  tip_total?: number;
  grand_total: number;
  cogs_total?: number;
  gross_profit?: number;
  gross_margin_percent?: number;
  collected_total?: number;
  outstanding?: number;
  paid_total?: number;
}
