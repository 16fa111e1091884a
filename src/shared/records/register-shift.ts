import type { DeviceMarks } from './order';
import type { Epoch } from './values';

/** One register shift, or in the history a handover that was saved of one. */
export interface RegisterShift extends DeviceMarks {
  /** Negative until the service knows it. */
  id: number;
  /** The service's id of a shift that the device opened. */
  server_id?: number;
  store_id: number;
  operator_id: number;
  operator_name?: string;
  /** "open"; "reversed" for a handover that was taken back. */
  status?: string;
  start_time: Epoch;
  /** None while the shift runs. */
  end_time?: Epoch | null;
  create_time?: Epoch;
  update_time?: Epoch;

  opening_cash: number;
  counted_cash?: number | null;
  /** The older name of `counted_cash`. */
  closing_cash?: number | null;
  /** What should have been in the drawer at the close, and how far the count missed it. */
  expected_cash?: number | null;
  cash_variance?: number | null;
  /** The older name of `cash_variance`. */
  cash_difference?: number | null;
  note?: string;
  /** The close opened this one at once. */
  next_shift_id?: number | null;
  /** Saved with a shift that has ended. */
  summary?: ShiftSummary;

  record_type?: 'handover';
  handover_id?: number;
  order_amount?: number;
}

/** The money of one shift. What is missing counts as 0. */
export interface ShiftSummary {
  /** Below 2, sales were counted in another way. */
  summary_version: number;
  start_time: Epoch;
  end_time: Epoch;
  generated_time?: Epoch;
  /** Computed by the device. */
  local_only?: boolean;
  /** Sales and profit were worked out again for an older shift. */
  summary_correction?: boolean;

  /** Orders that were placed. */
  order_count: number;
  ordered_total?: number;

  // bills that were finished
  closed_order_count?: number;
  cancelled_order_count?: number;
  cancelled_quantity?: number;
  subtotal?: number;
  discount_total?: number;
  delivery_fee?: number;
  tax_total?: number;
  fee_total?: number;
  rounding_adjustment?: number;
  tip_total?: number;
  closed_total?: number;
  receivable?: number;

  // money that was taken, less what was given back
  collected_total: number;
  payments?: ShiftPayment[];
  payment_summary_version?: number;
  payment_summary_incomplete?: boolean;
  /** Of orders, in cash. */
  cash_revenue: number;
  cash_topups?: number;

  // bookkeeping: all of it, and what went through the drawer
  other_income?: number;
  other_expenses?: number;
  cash_other_income: number;
  cash_other_expenses: number;

  // profit
  cogs_total?: number;
  gross_profit?: number;
  net_operating_result?: number;

  // bills that are still open
  open_order_count?: number;
  open_order_total?: number;
  open_cash_collected?: number;

  details?: ShiftDetails;
}

export interface ShiftPayment {
  name?: string;
  /** The key of the method. */
  method?: string;
  payment_type?: string;
  count: number | null;
  amount: number | null;
}

/** Lists behind the figures; older shifts lack some. */
export interface ShiftDetails {
  items?: SoldRow[];
  categories?: SoldRow[];
  toppings?: SoldRow[];
  topups?: { tender_method?: string; count: number; paid_amount: number; credit_amount: number }[];
  bookkeeping?: { entry_type?: string; payment_method_key?: string; count: number; amount: number }[];
  open_orders?: { order_number?: string; guest_count?: number; grand_total: number; paid_total: number }[];
}

export interface SoldRow {
  item_name?: string;
  name?: string;
  quantity: number;
  amount: number;
  /** Below 0. */
  discount?: number;
}
