import type { DeviceMarks } from './order';
import type { PaymentMethod } from './payment';
import type { Epoch, Flag } from './values';

/** What an outlet earns and spends beside its sales. */
export interface BookkeepingLedger {
  /** The newest first. */
  entries: BookkeepingEntry[];
  /** Of income; they also group the expenses. */
  categories: BookkeepingCategory[];
  expenses: ExpenseType[];
  payment_methods: Pick<PaymentMethod, 'key' | 'name'>[];
  summary: { income: number; expenditure: number; net: number };
  /** As the device knows them. */
  offline?: boolean;
}

export interface BookkeepingEntry extends DeviceMarks {
  id: number;
  entry_type: 'income' | 'expenditure';
  /** Always positive. */
  amount: number;
  category_id?: number | null;
  category_name?: string;
  category_code?: string;
  expense_id?: number | null;
  expense_name?: string;
  expense_code?: string;
  /** Sent in place of an expense or a category for what needs none of its own. */
  account_key?: 'miscellaneous';
  staff_id?: number | null;
  staff_name?: string;
  created_by?: number | null;
  /** Cash when missing. */
  payment_method?: string;
  payment_method_type?: string;
  payment_method_key?: string;
  payment_method_name?: string;
  /** Who paid, or was paid. */
  payer_name?: string;
  memo?: string;
  source?: 'backoffice' | 'pos' | 'import' | 'legacy';
  /** The day that it is booked on; the register writes noon. */
  occurred_at?: Epoch | null;
  create_time?: Epoch;
}

export interface BookkeepingCategory {
  id: number;
  name: string;
  /** "MISC_INCOME" is the service's own, for income without a category. */
  code?: string;
  active?: Flag;
  /** What it groups. */
  expense_count?: number;
  entry_count?: number;
}

export interface ExpenseType {
  id: number;
  name: string;
  /** "OTHER_EXPENSE" is the service's own, for what is bought once. */
  code?: string;
  category_id?: number | null;
  category_name?: string;
  memo?: string;
  /** Whether it can be chosen for new entries. */
  active: Flag;
  entry_count?: number;
}
