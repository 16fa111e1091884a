import type { DeviceMarks } from './order';
import type { PaymentMethod } from './payment';
import type { Epoch, Flag } from './values';

/** What an outlet earns and spends beside its sales. */
export interface BookkeepingLedger {
  /** The newest first. */
  entries: BookkeepingEntry[];
  /** Of income. */
  categories: { id: number; name: string }[];
  expenses: ExpenseType[];
  payment_methods: PaymentMethod[];
  summary: { income: number; expenditure: number; net: number };
}

export interface BookkeepingEntry extends DeviceMarks {
  id: number;
  entry_type: 'income' | 'expenditure';
  amount: number;
  category_id?: number | null;
  category_name?: string;
  expense_id?: number | null;
  expense_name?: string;
  staff_id?: number | null;
  staff_name?: string;
  created_by?: number | null;
  /** Cash when missing. */
  payment_method?: string;
  payment_method_type?: string;
  payment_method_key?: string;
  occurred_at?: Epoch | null;
  create_time?: Epoch;
}

export interface ExpenseType {
  id: number;
  name: string;
  active: Flag;
}
