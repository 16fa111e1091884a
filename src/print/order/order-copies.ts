/*
 * Decides which copies of an order the register can print, and opens the chosen one.
 * previewPosOrderCopy gets the order from the register or the service, has posOrderPrintDocuments
 * work out the choices from its payment and cancellation, and looks up the one asked for. Kitchen
 * copies go on to the reprint menu, the others to the receipt preview. The choices are worked out
 * from the order just read, so a button drawn earlier can't print what is no longer allowed.
 */
import { isPaidOrder } from '../../shared/printing/paid-order';
import type { Order } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { sameId } from '../../shared/row-by-id';
import { noteDialog } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { KITCHEN_CANCELLATION } from '../document/document-checks';
import { openKitchenReprintMenu } from '../kitchen/kitchen-reprint';
import { openReceipt } from './print-entry';

/** A document that somebody can choose to print. */
export interface PrintChoice {
  /** The document type. */
  type: string;
  /** One character. */
  icon: string;
  title: string;
  description: string;
  enabled: boolean;
  /** What stands in the way, or what to know. */
  note: string;
}

/** A copy that the register offers. */
export interface OrderCopy extends PrintChoice {
  /**
   * Names the choice whatever the state of the order, whereas the type can change with it: the
   * cashier copy is a bill before payment and a receipt after.
   */
  copy: 'cashier' | 'checker' | 'finance' | 'kitchen';
}

export function posOrderPrintDocuments(order: Order): OrderCopy[] {
  const paid = isPaidOrder(order);
  const cancelled = order.status === 'cancelled';
  // Cancellation is looked at first, so an order that was paid and then cancelled says that it is
  // cancelled.
  const paymentNote = (unpaid: string) => (cancelled ? 'Order is cancelled.' : paid ? 'Payment complete.' : unpaid);
  return [
    {
      copy: 'cashier',
      type: paid ? 'receipt' : 'bill',
      icon: 'C',
      title: 'Cashier copy',
      description: paid
        ? 'Paid receipt with items, totals, and payment details.'
        : 'Bill with items, totals, and the amount still due.',
      enabled: !cancelled,
      note: paymentNote('Payment pending.'),
    },
    {
      copy: 'checker',
      type: 'checker',
      icon: '✓',
      title: 'Checker copy',
      description: 'Table or order type, item quantities, and print time. Prices follow the checker template.',
      enabled: !cancelled,
      note: 'Uses the separate checker template.',
    },
    {
      copy: 'finance',
      type: 'finance',
      icon: 'F',
      title: 'Finance copy',
      description: 'Paid transaction copy for reconciliation and accounting.',
      enabled: paid && !cancelled,
      note: paymentNote('Complete payment first.'),
    },
    { copy: 'kitchen', icon: 'K', ...kitchenCopy(order, paid, cancelled) },
  ];
}

/**
 * The kitchen's choice is one of two documents. A cancelled order with recorded changes offers the
 * cancellation notice; any other order offers the ticket, which may be disabled.
 */
function kitchenCopy(order: Order, paid: boolean, cancelled: boolean): Omit<OrderCopy, 'copy' | 'icon'> {
  if (cancelled && order.cancellation?.changes?.length) {
    return {
      type: KITCHEN_CANCELLATION,
      title: 'Reprint kitchen cancellation',
      description: 'Reprint the cancellation notice with every cancelled item clearly marked.',
      enabled: true,
      note: 'Cancellation notice only — do not prepare these items.',
    };
  }
  // Payment holds the ticket back only for orders that ask for it; others can be printed for the
  // kitchen while unpaid.
  const waitsForPayment = !!order.kitchen_payment_required && !paid;
  // One released item is enough to enable the ticket: with three items of which two are held, it
  // can be printed and the note says that held items are left out.
  const released = order.lines.filter(({ kitchen_hold }) => !kitchen_hold);
  // The reasons are tried in the order cancelled, unpaid, nothing released, so the note names the
  // first that applies.
  const note = () => {
    if (cancelled) return 'Order is cancelled.';
    if (waitsForPayment) return 'Complete payment first.';
    return released.length ? 'Held items are not printed.' : 'No released kitchen items to print.';
  };
  return {
    type: 'kitchen',
    title: 'Reprint kitchen ticket',
    description:
      'Print the placed items again using the kitchen printer settings. This does not place the order again.',
    enabled: !cancelled && !waitsForPayment && released.length > 0,
    note: note(),
  };
}

/** The order as it is now, or as this register knows it. */
export async function posOrderForPrint(orderId: number): Promise<Order> {
  const { active, localFirst } = state.offlineMode;
  const saved = offline.offlineFindOrder(orderId);
  // The register's own copy is used while offline without localFirst, for an id below 1, and for
  // an order with offline_pending. In these cases no request is made, and an order that isn't here
  // is an error.
  if ((active && !localFirst) || Number(orderId) < 1 || saved?.offline_pending) {
    // The open order goes before the saved one, but only if it is the one asked for.
    const current = sameId(state.order?.id, orderId) ? state.order : null;
    const order = current ?? saved;
    if (order) return order;
    throw new Error('This order is not available on this POS.');
  }
  // Otherwise the service is asked each time, even if the order is open, because payment or
  // cancellation elsewhere decides what may be printed.
  return (await api<ReplyTo<'GET /api/orders/{id}'>>(`/api/orders/${orderId}`)).data;
}

/** Shows one of the register's copies, ready to print. */
export async function previewPosOrderCopy(orderId: number, copy: string): Promise<void> {
  if (state.route !== 'pos') return;
  const stillHere = noteDialog();
  const order = await posOrderForPrint(orderId);
  // While the order was being read the dialog may have changed; a preview would then cover
  // something else.
  if (!stillHere()) return;
  const chosen = posOrderPrintDocuments(order).find(row => row.copy === copy);
  if (!chosen) return;
  if (!chosen.enabled) return toast(chosen.note || 'This copy is unavailable.', 'error');
  if (copy === 'kitchen') return openKitchenReprintMenu(order);
  // The order that was checked goes along as the snapshot, so the preview can show the same state
  // that the choice was made from.
  openReceipt(orderId, chosen.type, false, null, [], {
    inPosPreview: true,
    previewTitle: chosen.title,
    previewOrderNumber: order.order_number,
    backOrderId: orderId,
    orderSnapshot: order,
  });
}
