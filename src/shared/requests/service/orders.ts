import type {
  CheckoutAdjustment,
  CheckoutOptions,
  Epoch,
  KitchenRevision,
  Order,
  OrderHistoryPage,
  OrderLine,
  OrderPayload,
  OrderPreview,
  PaymentRequest,
  SplitBills,
  SplitRequest,
  TimedSession,
} from '../../records';
import type { KitchenPrintJob, KitchenRevisionPlan } from './printing';

/** A bill is changed only as whoever changes it has seen it. */
interface OfVersion {
  expected_update_time: Epoch;
}

interface BillReply {
  data: Order;
}

/** The office's pages have more in `meta`, such as what all that was found comes to. */
export interface OrderPage {
  data: Order[];
  meta?: {
    page?: number;
    page_count?: number;
    total?: number;
    next_cursor?: string | null;
    status_counts?: CountedValue[];
    channel_totals?: CountedValue[];
  };
}

export interface CountedValue {
  label: string;
  value: number;
}

type TimerChange =
  | { action: 'start' | 'finish'; rounding: TimedSession['rounding'] }
  /** The form checks its times; what can't be read goes out empty, and is refused. */
  | { action: 'correct'; started_time: Epoch | null; ended_time: Epoch | null; reason: string };

export interface Cancellation extends OfVersion {
  order_id: number;
  status: 'cancelled';
  cancellation_type: 'before_payment' | 'after_payment';
  cancellation_reason: string | null;
  operation_reason_id: number | null;
  refund_reason_id: number | null;
}

/** Bills from their first line to their last payment. */
export interface OrderRequests {
  'GET /api/orders': {
    /** `view=pos-history` answers a page with its filters, `view=pos-floor` one whose `cursor` leads to the next. */
    query:
      | 'store_id'
      | 'view'
      | 'flow'
      | 'page'
      | 'page_size'
      | 'summary'
      | 'cursor'
      | 'date'
      | 'cashier'
      | 'status'
      | 'payment'
      | 'sales_type_id'
      | 'channel'
      | 'cancellation_type'
      | 'q';
    reply: OrderPage | OrderHistoryPage;
  };
  'GET /api/orders/{id}': { query: 'snapshot'; reply: BillReply };
  'POST /api/orders': { sent: OrderPayload; reply: BillReply };
  'POST /api/orders/preview': { sent: OrderPayload; reply: { data: OrderPreview } };
  /** Whether the service has an order that a device has made. */
  'GET /api/pos/local-identity': { query: 'store_id' | 'device_id' | 'client_id'; reply: { data: Order | null } };

  'PATCH /api/orders/{id}': {
    sent: OfVersion &
      Partial<Pick<Order, 'channel' | 'sales_type_id' | 'table_id' | 'guest_count' | 'notes' | 'delivery'>>;
    reply: BillReply;
  };
  'POST /api/orders/{id}/lines': { sent: OrderPayload & Partial<OfVersion>; reply: BillReply };
  /** 0 takes a line off. */
  'PATCH /api/orders/{id}/lines': {
    sent: OfVersion & { operation_reason_id: number | null; lines: Pick<OrderLine, 'id' | 'quantity'>[] };
    reply: BillReply;
  };
  'POST /api/orders/{id}/fire-all': { reply: BillReply };
  'POST /api/orders/{id}/timed-items/{line}': { sent: TimerChange; reply: object };
  'POST /api/orders/{id}/merge': {
    sent: { source_order_id: number; expected_target_update_time: Epoch; expected_source_update_time: Epoch };
    reply: { data: { target: Order } };
  };
  'POST /api/orders/{id}/split': {
    sent: Pick<SplitRequest, 'expected_update_time' | 'lines'> & Partial<SplitRequest>;
    reply: { data: SplitBills };
  };

  'GET /api/orders/{id}/checkout-options': { reply: { data: CheckoutOptions } };
  'PATCH /api/orders/{id}/checkout-adjustments': {
    sent: CheckoutAdjustment & Partial<OfVersion>;
    reply: BillReply;
  };
  'POST /api/orders/{id}/payments': { sent: PaymentRequest; reply: BillReply };
  /** Goes up as a form with the picture in `image`; the same address then shows it. */
  'POST /api/orders/{id}/payment-proof': { reply: object };
  'POST /api/payments/{id}/refund': {
    sent: { operation_reason_id: number | null; reference: string };
    reply: { data: { order: Order } };
  };

  'PATCH /api/orders/{id}/status': { sent: Cancellation & { admin_approval_token?: string }; reply: BillReply };
  'POST /api/orders/{id}/cancel-with-approval': {
    sent: Cancellation & { store_id: number | null; pin?: string };
    reply: BillReply;
  };
  'POST /api/orders/{id}/refund-and-cancel': {
    sent: Cancellation & { admin_approval_token?: string };
    reply: BillReply;
  };
  'POST /api/orders/{id}/reopen': {
    sent: OfVersion & { reason: string; admin_approval_token: string };
    reply: BillReply;
  };

  'GET /api/orders/{id}/kitchen-print-plan': {
    query: 'option_routes' | 'manual' | 'line_ids';
    reply: { data: { jobs: KitchenPrintJob[] } };
  };
  'POST /api/orders/{id}/kitchen-revision-plan': {
    query: 'option_routes';
    sent: KitchenRevision;
    reply: { data: KitchenRevisionPlan };
  };
}
