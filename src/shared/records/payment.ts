import type { Epoch, Flag } from './values';

/** One payment of an order. */
export interface Payment {
  id: number;
  order_id?: number;
  payment_number?: string;
  /** "paid" when missing. */
  status?: 'paid' | 'refunded';

  /** The behaviour of the method; `method_key` names the method itself. */
  method: PaymentType;
  method_key?: string;
  payment_method_key?: string;
  payment_method_name?: string;
  payment_method_type?: PaymentType;
  reference?: string | null;
  card_last6?: string | null;
  /** Left out of customer receipts. */
  exclude_receipt?: Flag;

  /** Includes a tip kept from the change. */
  amount: number;
  tendered_amount?: number | null;
  change_amount?: number | null;
  cash_tip_amount?: number | null;
  points_used?: number | null;
  points_amount?: number | null;

  member_id?: number | null;
  member_card_account_id?: number | null;
  receivable_account_id?: number | null;
  receivable_account_name?: string | null;

  paid_time?: Epoch;
  create_time?: Epoch;
  delete_time?: Epoch | null;
  update_time?: Epoch;
  /** Who took it. */
  created_by?: number | null;
  operator_id?: number | null;
  updated_by?: number | null;
  /** Who gave it back, and when. */
  refund_operator_id?: number | null;
  refund_event_time?: Epoch | null;
  refunded_time?: Epoch | null;
  offline_pending?: boolean;
}

export type PaymentType =
  'cash' | 'qris' | 'card' | 'transfer' | 'credit' | 'free' | 'points' | 'member_card' | 'custom' | 'other';

/** Records a payment. What the payment form gave stays the text that it was. */
export interface PaymentRequest {
  method_key: string;
  /** Put on the bill: without points, and without a tip kept from the change. */
  amount: number;
  /** Cash only: what was handed over, and whether the change stays here as a tip. */
  tendered_amount?: number;
  keep_change_as_tip?: boolean;

  /** Who pays; empty for a walk-in. */
  member_id?: string;
  points_used?: string | 0;
  member_card_account_id?: string;
  receivable_account_id?: string;

  operation_reason_id?: string;
  reference?: string;
  split_people?: string;
}

/** A payment method of the outlet. */
export interface PaymentMethod {
  key: string;
  name: string;
  type: PaymentType;
  group: 'primary' | 'other';
  /** Supplied by the service: can be switched off, not deleted. */
  builtin?: Flag;
  enabled: Flag;
  requires_reference?: Flag;
  requires_card_last6?: Flag;
  /** Customer receipts leave out its payment line. */
  exclude_receipt?: Flag;
  sort_order?: number;
}

/** The outlet's payment methods, in the order in which checkout shows them. */
export interface PaymentMethods {
  methods: PaymentMethod[];
}

/** Somebody who pays later, from a statement. */
export interface ReceivableAccount {
  id: number;
  name: string;
  /** "individual" when missing. */
  account_type?: 'business' | 'individual';
  status: string;
  /** Owed; below 0 the customer has credit here. */
  balance: number;
  /** None: no limit. */
  credit_limit?: number | null;
  available_credit?: number | null;
  /** Whom to talk to. */
  contact_name?: string;
  phone?: string;
  email?: string;
  person_in_charge?: string;
  member_id?: number | null;
  member_name?: string | null;
  notes?: string;
  last_repayment_time?: Epoch | null;
  last_repayment_amount?: number | null;
  /** With any, the account can't be deleted. */
  transaction_count?: number;
}

/** What a customer's account has gone through; what is owed is their sum. */
export interface ReceivableTransaction {
  id: number;
  transaction_type: 'charge' | 'repayment' | 'adjustment_debit' | 'adjustment_credit';
  /** Always positive. */
  amount: number;
  occurred_at: Epoch;
  order_id?: number | null;
  order_number?: string;
  payment_number?: string;
  reference?: string;
  memo?: string;
  payment_method_key?: string;
  repayer_name?: string;
  operator_name?: string;
  /** Of a repayment: what took it back. */
  reversal_id?: number | null;
  /** Of that: the repayment. */
  reversed_transaction_id?: number | null;
  /** In whose shift it counts. */
  operator_id?: number;
}
