/*
 * Gathers the route families for orders into one subsystem, with the queue collection and the
 * fields that are indexed. The order of the families matters: orderCancellations has a handler for
 * the status route that passes on whatever isn't a cancellation, so it must come before
 * placedOrders to see those requests first. The inner arrays are spread, so the families form one
 * flat list in the order they are written.
 */
import type { Subsystem } from '../../subsystem';
import { isOfToday } from '../customer/guest-queue';
import { billMerges } from './bill-merges';
import { billSplits } from './bill-splits';
import { checkoutOptions } from './checkout-options';
import { guestMessages } from './guest-messages';
import { guestRequests } from './guest-requests';
import { importedRequests } from './imported-requests';
import { orderCancellations } from './order-cancellations';
import { orderEvents } from './order-events';
import { orderLibrary } from './order-library';
import { orderPrinting } from './order-printing';
import { orderReopening } from './order-reopening';
import { orders as placedOrders } from './orders';
import { paymentProofs } from './payment-proofs';
import { payments } from './payments';
import { printTasks } from './print-tasks';
import { timedItems } from './timed-items';
import { workBoards } from './work-boards';

/** Bills from their first line to their last payment, and what is printed of them. */
export const orders: Subsystem = {
  families: [
    // Cancelling is a change of status too, with rules of its own.
    orderCancellations,
    placedOrders,
    ...[billSplits, billMerges, checkoutOptions, orderPrinting, printTasks, payments],
    ...[orderEvents, guestRequests, guestMessages, timedItems, workBoards],
    ...[orderReopening, paymentProofs, importedRequests, orderLibrary],
  ],
  collections: {
    'queue-entries': {
      path: '/api/features/queue_entries',
      right: 'orders',
      required: ['name'],
      initial: { status: 'waiting' },
      // Entries of other days are only left out of what is shown; this filter doesn't remove them
      // from the records.
      shown: (service, rows) => rows.filter(entry => isOfToday(service, entry)),
    },
  },
  indexes: {
    'guest-notices': ['status'],
    orders: [
      ...['create_time', 'closed_time', 'offline_client_id', 'member_id', 'reservation_id'],
      ...['kitchen_status', 'delivery_status'],
    ],
    'print-jobs': ['status', 'order_id'],
    'qr-requests': ['status', 'guest'],
  },
};
