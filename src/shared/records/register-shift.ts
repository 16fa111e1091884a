import type { DeviceMarks } from './order';
import type { Epoch } from './values';

/** One cashier's time at the register. */
export interface RegisterShift extends DeviceMarks {
  /** Negative until the service knows it. */
  id: number;
  store_id: number;
  operator_id: number;
  operator_name?: string;
  status?: string;
  start_time: Epoch;
  /** None while the shift runs. */
  end_time?: Epoch | null;
  create_time?: Epoch;
  update_time?: Epoch;

  opening_cash: number;
  counted_cash?: number;
  /** The older name of `counted_cash`. */
  closing_cash?: number;
  note?: string;
  /** Saved with a shift that has ended. */
  summary?: ShiftSummary;
}

/** The money of one shift. */
export interface ShiftSummary {
  /** Below 2, sales were counted in another way. */
  summary_version: number;
  start_time: Epoch;
  end_time: Epoch;
  order_count: number;
  ordered_total?: number;
  collected_total: number;
  /** Payments in cash. */
  cash_revenue: number;

  // bookkeeping: all of it, and what went through the drawer
  other_income?: number;
  other_expenses?: number;
  cash_other_income: number;
  cash_other_expenses: number;
}
