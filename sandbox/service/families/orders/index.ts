import type { Subsystem } from '../../subsystem';
import { billMerges } from './bill-merges';
import { billSplits } from './bill-splits';
import { checkoutOptions } from './checkout-options';
import { guestMessages } from './guest-messages';
import { guestRequests } from './guest-requests';
import { orderCancellations } from './order-cancellations';
import { orderEvents } from './order-events';
import { orderPrinting } from './order-printing';
import { orders as placedOrders } from './orders';
import { payments } from './payments';
import { printTasks } from './print-tasks';
import { timedItems } from './timed-items';

/** Bills from their first line to their last payment, and what is printed of them. */
export const orders: Subsystem = {
  families: [
    // Cancelling is a change of status too, with rules of its own.
    orderCancellations,
    placedOrders,
    ...[billSplits, billMerges, checkoutOptions, orderPrinting, printTasks, payments],
    ...[orderEvents, guestRequests, guestMessages, timedItems],
  ],
  collections: {
    'queue-entries': {
      path: '/api/features/queue_entries',
      right: 'orders',
      required: ['name'],
      initial: { status: 'waiting' },
    },
  },
  indexes: {
    'guest-notices': ['status'],
    orders: ['create_time', 'closed_time', 'offline_client_id', 'member_id'],
    'print-jobs': ['status', 'order_id'],
    'qr-requests': ['status', 'guest'],
  },
};
