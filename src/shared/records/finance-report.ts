import type { BookkeepingEntry } from './bookkeeping';
import type { OrderStatus } from './order';
import type { TopupReport } from './payment-report';
import type { Epoch } from './values';

/** What one outlet, or all that a person may see, earned in a day or a month. The service adds it up. */
export interface FinanceReport extends Pick<TopupReport, 'topup_summary'> {
  range: { label: string };
  /** In which the days were cut. */
  timezone: string;
  scope: 'store' | 'company';
  store: { name: string };
  company: { brand_name: string };
  statement: FinanceStatement;
  position: FinancePosition;
  store_performance: OutletResult[];
  payment_methods: { method: string; count: number; points_used: number; collected_amount: number }[];
  /** Paid or completed. */
  orders: RecognizedOrder[];
  /** Of these only the number is shown. */
  payments: object[];
  receivables: object[];
  inventory: object[];
  bookkeeping_entries?: FinanceEntry[];
}

export interface FinanceStatement {
  gross_item_sales: number;
  sales_discounts: number;
  included_tax: number;
  net_item_sales: number;
  service_fees: number;
  operating_revenue: number;
  cogs: number;
  operating_contribution: number;
  other_income: number;
  operating_expenses: number;
  net_operating_result: number;
  tax_collected: number;
  tips_collected: number;
  /** What was on the bills: with tax, fees and tips. */
  customer_billings: number;
  promotion_discounts: number;
  other_discounts: number;
}

/** Where the outlets stand at the end of the time. */
export interface FinancePosition {
  collections: number;
  receivables: number;
  inventory_value: number;
  loyalty_liability: number;
  external_collections_including_topups: number;
}

export interface OutletResult
  extends Pick<
      FinanceStatement,
      | 'operating_revenue'
      | 'cogs'
      | 'operating_contribution'
      | 'other_income'
      | 'operating_expenses'
      | 'net_operating_result'
    >,
    Pick<FinancePosition, 'collections' | 'receivables' | 'inventory_value'> {
  name: string;
  order_count: number;
  contribution_margin_percent: number;
}

export interface RecognizedOrder {
  order_number: string;
  status: OrderStatus;
  recognition_time: Epoch;
  store_name?: string | null;
  member_name?: string | null;
  staff_name?: string | null;
  subtotal: number;
  discount_total: number;
  operating_revenue: number;
  cogs_total: number;
  operating_contribution: number;
  contribution_margin_percent: number;
  grand_total: number;
}

/** The report doesn't say which record of the books it is. */
export interface FinanceEntry extends Omit<BookkeepingEntry, 'id'> {
  store_name?: string | null;
}
