import { progress } from './order-progress';
import { type OrdersContext, OrderTracker } from './order-tracker';

let tracker: OrderTracker | undefined;

const customerOrders = Object.freeze({
  /** Follows the orders of this browser from now on. Answers how many there are. */
  mount(context: OrdersContext): Promise<number> {
    tracker?.destroy();
    tracker = context.host ? new OrderTracker(context) : undefined;
    return customerOrders.refresh();
  },
  refresh: async (): Promise<number> => tracker?.refresh(true) ?? 0,
  /** Reads the orders, and fails when the service can't be reached. */
  confirm: async (): Promise<void> => tracker?.confirm(),
  refreshIfStale: async (): Promise<number> => tracker?.refreshIfStale() ?? 0,
  reconnect: (): void => void tracker?.reconnect(),
  progress,
});
globalThis.NalvoCustomerOrders = customerOrders;

declare global {
  var NalvoCustomerOrders: typeof customerOrders | undefined;
}
