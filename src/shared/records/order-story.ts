import type { Epoch, Flag } from './values';

/** What is recorded of an order beyond its bill; only its details carry it. */
export interface OrderStory {
  /** Whether the order may be returned to unpaid, and until when. */
  reopen_policy?: { eligible: boolean; expires_time: Epoch };
  history?: OrderHistoryEvent[];
  /** Where an earlier system's own records contradict each other. */
  legacy_reconciliation?: {
    status: string;
    source_header_received?: number | null;
    source_net_payments?: number | null;
  } | null;
  /** Who served, when that was somebody else than the cashier. */
  staff_context?: { source_service_user_id?: number | string | null; service_staff?: { name?: string } | null } | null;
  /** What an earlier system had on the bill without sending it to the kitchen. */
  legacy_unsubmitted_items?: UnsentItem[];
  stock_consumptions?: StockConsumption[];
  ingredient_consumptions?: StockConsumption[];
  payment_proof?: { byte_size: number } | null;
}

/** How an order was cancelled. */
export interface CancellationStory {
  kind?: 'before_payment' | 'after_payment';
  reason?: string;
  cancelled_time?: Epoch;
  cashier_name?: string;
  admin_name?: string;
  paid_before?: number;
}

export interface OrderHistoryEvent {
  event_type: string;
  time: Epoch;
  actor_name?: string;
  notes?: string;
  amount?: number | null;
  status?: string;

  item_name?: string;
  quantity?: number | null;
  option_name?: string;
  variants?: { variant_name: string }[];
  toppings?: { quantity: number; name: string; removed?: Flag }[];

  operation_kind?: number;
  operation_code?: string;
  before_value?: string;
  after_value?: string;
  source_payment_status?: number;
  correction_operation?: string;
}

export interface UnsentItem {
  event_id: number;
  quantity: number;
  item_name: string;
  /** Its options in words. */
  item_variable?: string;
}

export interface StockConsumption {
  stock_name: string;
  consumed_quantity: number;
  parent_order_line_id?: number | null;
  parent_order_event_id?: number | null;
  delete_time?: Epoch | null;
  create_time: Epoch;
  total_value?: number | null;
}
