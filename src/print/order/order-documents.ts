/*
 * Works out from an order's payment, cancellation and channel which documents can be printed,
 * without any request or change to the order. The list has the same length and order for every
 * order: what can't be printed stays in it, disabled, with a note. Only the last place varies,
 * which handOver fills with a delivery or a pickup ticket.
 */
import { isPaidOrder } from '../../shared/printing/paid-order';
import type { Order } from '../../shared/records';
import type { PrintChoice } from './order-copies';

/** All documents of an order, as the back office offers them. */
export function orderDocuments(order: Order): PrintChoice[] {
  // Cancellation turns the list round: the void ticket is then the only document enabled, and
  // without it the only one that is always disabled.
  const cancelled = order.status === 'cancelled';
  const paid = isPaidOrder(order);
  // Shared by the receipt and the finance copy, which both need full payment. The bill needs the
  // opposite, so the bill and the receipt are never enabled together.
  const afterPayment = { enabled: paid && !cancelled, note: paid ? 'Payment complete.' : 'Complete payment first.' };
  return [
    {
      type: 'checker',
      icon: '✓',
      title: 'Checker copy',
      description: 'Order type and items. Prices follow the checker template.',
      enabled: !cancelled,
      note: 'Uses the separate checker template.',
    },
    {
      type: 'void',
      icon: 'V',
      title: 'Void ticket',
      description: 'Cancellation ticket for the kitchen.',
      enabled: cancelled,
      note: 'Available after cancellation.',
    },
    {
      type: 'label',
      icon: 'L',
      title: 'Item labels',
      description: 'Product, variant, topping and memo labels.',
      enabled: !cancelled,
      note: 'Uses the label printer destination.',
    },
    {
      type: 'bill',
      icon: 'B',
      title: 'Pre-payment bill',
      description: 'Customer bill showing total, payments, and amount still due.',
      enabled: !paid && !cancelled,
      note: paid ? 'Order is already fully paid.' : 'Available before full payment.',
    },
    {
      type: 'receipt',
      icon: 'R',
      title: 'Post-payment receipt',
      description: 'Final customer receipt with payment-method breakdown.',
      ...afterPayment,
    },
    {
      type: 'finance',
      icon: 'F',
      title: 'Finance copy',
      description: 'Paid transaction copy for reconciliation and accounting.',
      ...afterPayment,
    },
    {
      type: 'kitchen',
      icon: 'K',
      title: 'Kitchen ticket',
      description: 'Large item quantities, variants, toppings, seats, and kitchen notes.',
      enabled: !cancelled,
      note: 'No prices are printed.',
    },
    handOver(order, cancelled),
  ];
}

/**
 * Gives one ticket for the way the order leaves the outlet. Delivery orders get the delivery
 * ticket; every other channel gets the pickup ticket, so the list has no gap.
 */
function handOver({ channel }: Order, cancelled: boolean): PrintChoice {
  if (channel === 'delivery') {
    return {
      type: 'delivery',
      icon: 'D',
      title: 'Delivery ticket',
      description: 'Packing and handoff copy with customer, items, payment state, and instructions.',
      enabled: !cancelled,
      note: 'For this delivery order.',
    };
  }
  // For a channel that is neither delivery nor pickup the ticket is shown but disabled, and its
  // note tells how to make it available. A cancelled pickup order has it disabled too.
  const isPickup = channel === 'pickup';
  return {
    type: 'pickup',
    icon: 'P',
    title: 'Pickup ticket',
    description: 'Collection copy with customer, items, payment state, and instructions.',
    enabled: isPickup && !cancelled,
    note: isPickup ? 'For this pickup order.' : 'Change order type to Pickup to use this ticket.',
  };
}
