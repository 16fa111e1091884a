import type { PaymentType } from './payment';
import type { Epoch } from './values';

/** What members put on their cards and got back, in a range of time. */
export interface TopupReport {
  topup_summary: TopupSummary;
  topups: TopupEntry[];
}

export interface TopupSummary {
  received: number;
  count: number;
  refunded: number;
  refund_count: number;
  net_received: number;
  /** Bonuses make it more than what was received. */
  net_wallet_credit: number;
  by_method: ({ name: string } & Pick<TopupSummary, 'count' | 'received' | 'refunded' | 'net_received'>)[];
}

export interface TopupEntry {
  public_id: string;
  /** The top-up that this one takes back. */
  original_reference?: string | null;
  member_name: string;
  card_name: string;
  card_number: string;
  plan_name?: string | null;
  time: Epoch;
  payment_method_name: string;
  cashier_name: string;
  /** Paid or given back. */
  amount: number;
  stored_value: number;
  balance_after: number;
  tendered_amount?: number | null;
  change_amount?: number | null;
  points: number;
  status: string;
  /** Taken back since. */
  reversed?: boolean | number;
  reference?: string | null;
}

/** The money that an outlet took in a day or a month. */
export interface PaymentReport extends TopupReport {
  store: { name: string };
  /** Its ends are times; the second is the first moment after it. */
  range: { label: string; start?: Epoch; end?: Epoch };
  available_methods: { key: string; name: string }[];
  summary: MethodTotals & { net_collected: number };
  methods: (MethodTotals & { label: string; type?: PaymentType | null; method: string })[];
  payments: ReportedPayment[];
  taxes: OrderCharge[];
  fees: OrderCharge[];
  tips: OrderCharge[];
  cards: ReportedPayment[];
  other_income_expenses: { time: Epoch; type: string; description: string; amount: number }[];
  recap: Record<PaymentRecap, number>;
}

interface MethodTotals {
  payment_qty: number;
  payment_amount: number;
  refund_qty: number;
  refund_amount: number;
}

export interface ReportedPayment {
  payment_number: string;
  order_number: string;
  paid_time?: Epoch | null;
  create_time: Epoch;
  payment_method_name?: string | null;
  method: string;
  customer_name?: string | null;
  cashier_name?: string | null;
  card_last6?: string | null;
  reference?: string | null;
  amount: number;
  status: string;
}

/** What an order brought beside its items. */
export interface OrderCharge {
  order_number: string;
  time: Epoch;
  amount: number;
}

export type PaymentRecap =
  | 'receipts'
  | 'refunds'
  | 'net_collected'
  | 'order_total'
  | 'tax'
  | 'fees'
  | 'tips'
  | 'topup_received'
  | 'topup_refunded'
  | 'topups'
  | 'topup_wallet_credit'
  | 'external_collections_including_topups';
