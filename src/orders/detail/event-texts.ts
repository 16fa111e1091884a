/*
 * Turns the type of a history event, and where needed its status or kind, into an English label,
 * which the caller translates. The tables hold either plain texts or functions that look at the
 * event.
 */
import type { OrderHistoryEvent } from '../../shared/records';

type Label = string | ((event: OrderHistoryEvent) => string);

/**
 * Keyed by text because the lookup uses `String(status)`: -1 finds '-1', while a missing status
 * becomes 'undefined', finds nothing and gets the general label.
 */
const PAYMENTS: Record<string, string> = {
  '-1': 'Previous unsuccessful payment attempt',
  '2': 'Previous refund confirmation',
};

const LABELS: Record<string, Label> = {
  legacy_operation_history: ({ operation_kind: kind }) =>
    kind === 1 ? 'Previous item activity' : kind === 0 ? 'Previous order activity' : 'Previous activity',
  legacy_campaign_history: ({ status }) =>
    status === 'invalidated' ? 'Previous discount removed' : 'Previous discount applied',
  legacy_payment_snapshot: ({ source_payment_status: status }) =>
    PAYMENTS[String(status)] ?? 'Previous payment confirmation',
  paid_order_reopened: 'Paid order reopened',
  legacy_line_origin: 'Copied from prior bill',
  legacy_price_state: ({ status }) =>
    status === 'price_review_requested' ? 'Price review requested' : 'Price changed',
  legacy_order_return: 'Order returned',
  legacy_payment_correction: ({ correction_operation: operation }) =>
    operation === 'correction_cancelled' ? 'Payment correction cancelled' : 'Cancelled payment correction',
  legacy_payment_refund: 'Payment refunded',
  legacy_fee_history: 'Charge removed',
  legacy_rounding: 'Rounding adjustment',
};

const ITEMS: Record<string, string> = { draft: 'Unsubmitted item', returned: 'Item returned' };

/** What happened, in English. Events without a name of their own are about an item. */
export function eventLabel(event: OrderHistoryEvent): string {
  // The type is tried first and the status only after it, so an unlisted type with status
  // 'returned' gives 'Item returned', and with no known status 'Item removed'.
  const label = LABELS[event.event_type] ?? ITEMS[event.status ?? ''] ?? 'Item removed';
  return typeof label === 'string' ? label : label(event);
}
