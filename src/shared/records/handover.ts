import type { ShiftPayment } from './register-shift';
import type { Epoch } from './values';

/** A shift's close as it was saved at the time. Its figures stay as they were. */
export interface HandoverRecord {
  id: number;
  store_id: number;
  /** "reversed", or completed. */
  status?: string;
  operator_id?: number | null;
  /** Empty for all cashiers together. */
  operator_name?: string;
  closing_operator_name?: string;
  start_time: Epoch;
  end_time?: Epoch | null;
  handover_time?: Epoch;
  order_count?: number;
  order_amount?: number;
  note?: string;
  /** Turns the amounts of the category trees into rupiah. */
  money_divisor?: number;
  summary?: HandoverSummary;
}

/** What is missing was never saved. */
export interface HandoverSummary {
  warnings?: string[];
  saved_total?: number;
  saved_order_count?: number;
  cancelled_order_count?: number;
  subtotal?: number;
  item_discount?: number;
  order_discount?: number;
  tip_total?: number;
  receivable?: number;
  tax_rows?: NamedAmount[];
  fee_rows?: NamedAmount[];

  payments?: ShiftPayment[];
  collected_total?: number;
  payment_summary_incomplete?: boolean;
  free_count?: number;
  free_total?: number;
  excluded_payments?: CountedAmount[];
  excluded_payment_total?: number;

  bookkeeping?: HandoverBookkeeping;
  details?: {
    items?: StatisticRow[];
    gifts?: StatisticRow[];
    categories?: StatisticRow[];
    orders?: LinkedOrder[];
    saved_orders?: { order_number?: string; end_time?: Epoch | null; amount?: number }[];
  };
  channel_categories?: Record<string, CategoryStatsNode[]>;
  category_totals?: CategoryStatsNode[];
}

export interface NamedAmount {
  name: string;
  amount?: number;
}

export interface CountedAmount extends NamedAmount {
  count?: number;
}

export interface HandoverBookkeeping {
  income_amount?: number;
  income_count?: number;
  expense_amount?: number;
  expense_count?: number;
  categories?: (CountedAmount & { type?: string; projects?: CountedAmount[] })[];
  payment_types?: { type?: string; income_amount?: number; expense_amount?: number; amount?: number }[];
}

export interface StatisticRow {
  name?: string;
  /** "default_sku_name": the item has no options. */
  option_name?: string;
  quantity?: number;
  weight_quantity?: number;
  amount?: number;
  discount?: number;
}

export interface LinkedOrder {
  order_id: number;
  order_number?: string;
  /** Whether the handover still counts it. */
  status?: string;
  order_status?: string;
  grand_total?: number;
}

/** What a category sold, and its categories below. */
export interface CategoryStatsNode {
  name?: string;
  instStatisticsVo?: { itemList?: CategoryStatsRow[] };
  giveInstStatisticsVo?: { itemList?: CategoryStatsRow[] } | null;
  childCategoryList?: CategoryStatsNode[];
}

export interface CategoryStatsRow {
  name?: string;
  skuName?: string;
  count?: number;
  weightCount?: number;
  fee?: number;
  discountFee?: number;
}
