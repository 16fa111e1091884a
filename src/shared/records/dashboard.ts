import type { Order } from './order';

/** How an outlet did in a range of time, as the service adds it up. */
export interface DashboardData {
  /** By the outlet's clocks: 2026-03-07T21:30. */
  range: { start_local: string; end_local: string };
  timezone: string;
  /** The outlet's day as it is now. */
  business_day: string;
  /** Older services send `sales` instead. */
  metrics?: DashboardMetrics;
  sales?: { revenue?: number; orders?: number; cogs_total?: number };
  /** Points of a day are hours; those of more have the day as their key. */
  trend: { label: string; revenue: number; key?: string }[];
  payment_breakdown: { label: string; receipts: number; excluded: number }[];
  channel_breakdown: { label: string; value: number }[];
  top_categories: CategorySales[];
  top_items: (RankedSales & { image_url?: string | null; variants?: string[] })[];
  recent_orders: RecentOrder[];
  low_stock: { name: string; symbol?: string | null; stock_quantity: number; low_stock_threshold: number }[];
}

export interface DashboardMetrics {
  sales: number;
  order_count: number;
  cancelled_count: number;
  receipts: number;
  excluded_receipts: number;
  new_members: number;
  /** Only for those who may see what things cost. */
  cost_of_sales?: number;
  profit_loss_cost?: number;
  outstanding_debt?: number | null;
}

export interface RankedSales {
  name: string;
  quantity: number;
  revenue: number;
}

/** Without an id: what was sold outside all categories. */
export interface CategorySales extends RankedSales {
  id: number | null;
  children?: RankedSales[];
}

export type RecentOrder = Pick<
  Order,
  'order_number' | 'channel' | 'table_name' | 'create_time' | 'status' | 'grand_total'
>;
