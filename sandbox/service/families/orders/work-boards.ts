/*
 * Serves the boards for kitchens and deliveries, and moves orders on from them. Both lists come
 * from the same order rows: listed checks the right and finds the orders by progress, and
 * kitchenOrder or deliveryRow shapes them for the board. Kitchen orders also pass isReleased and
 * isDone, which hide what may not be begun yet and what was surely finished. moveOn takes an order
 * one step along NEXT after checking its version, so two boards can't both move it on from the
 * same state.
 */
import type { Context } from 'hono';
import type { Delivery, KitchenOrder } from '../../../../src/orders/boards/board-orders';
import { countOf } from '../../../../src/shared/quantity';
import type { Company, OrderLine, Store } from '../../../../src/shared/records';
import { businessDate } from '../../../../src/shared/time/business-date';
import { hasRight, listedStores, requireRight } from '../../access';
import type { Account } from '../../accounts';
import { type OrderRow, paidStatus } from '../../bills';
import type { Row } from '../../demo/demo-business';
import { linesToCook } from '../../kitchen-progress';
import { bodyFields } from '../../request-body';
import type { Call } from '../../routes';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { ServiceError } from '../../service-error';
import { ownOrder, requireVersion } from './orders';

const AT_WORK = ['pending', 'confirmed', 'preparing', 'ready'];
const ON_THE_ROAD = ['pending', 'assigned', 'picked_up', 'on_the_way'];

/**
 * The states that have a next step are just those in AT_WORK and ON_THE_ROAD. A state added to a
 * list but not here would stay on its board with no way forward.
 */
const NEXT: Record<Progress, Record<string, string>> = {
  kitchen_status: { pending: 'preparing', confirmed: 'preparing', preparing: 'ready', ready: 'completed' },
  delivery_status: { pending: 'assigned', assigned: 'picked_up', picked_up: 'on_the_way', on_the_way: 'delivered' },
};
type Progress = 'kitchen_status' | 'delivery_status';

/** What kitchens and drivers still have to do. A bill that is paid already has to be cooked all the same. */
export const workBoards: Family = service => {
  const listed = (c: Context<RequestContext>, where: Partial<Record<Progress, string[]>>) => {
    // The rows are looked up after this check, and the asked progress decides which right is
    // needed.
    requireWork(c.var.account, where.delivery_status ? 'delivery_status' : 'kitchen_status', 'read');
    const store = listedStores(c.var.account, c.req.query('store_id'));
    const found = service.records.list<OrderRow>('orders', { store, where, sort: 'create_time' });
    // Cancelling is read from the bill's status, as its kitchen or delivery progress may still say
    // that it is at work.
    return found.filter(({ status }) => status !== 'cancelled');
  };
  return newRoutes()
    .get('/api/kitchen/orders', c => ({
      data: listed(c, { kitchen_status: AT_WORK })
        .filter(order => isReleased(order) && !isDone(service, order))
        .map(kitchenOrder)
        .filter(({ lines }) => lines.length),
    }))
    .get('/api/deliveries', c => ({ data: listed(c, { delivery_status: ON_THE_ROAD }).map(deliveryRow) }))
    .patch('/api/kitchen/orders/:id{-?\\d+}/status', c => moveOn(service, c, 'kitchen_status'))
    .patch('/api/deliveries/:id{-?\\d+}', c => moveOn(service, c, 'delivery_status'));
};

/** Drivers may have no other right than that to deliveries. */
function requireWork(account: Account, progress: Progress, action: 'read' | 'update'): void {
  // Without the right to deliveries, the right to orders will do; requireRight refuses when that
  // is missing too.
  if (progress === 'delivery_status' && hasRight(account, 'deliveries', action)) return;
  requireRight(account, 'orders', action);
}

const HOUR = 3_600_000;
/** What was paid so long ago has been eaten, but for somebody who pays just before the day ends. */
const EATEN = 6 * HOUR;
/** Washing and repairs are often paid for in advance, and take their time. */
const DONE = 14 * 24 * HOUR;

/** Paid long ago and done since, whatever somebody forgot to press. */
function isDone({ records, now }: Service, { closed_time, store_id }: OrderRow): boolean {
  // An unpaid bill never ages off the board, however old it is. A refund clears closed_time, so it
  // brings the bill back under this rule.
  if (!closed_time) return false;
  const outlet = records.get<Store & Row>('stores', store_id)!;
  const { business_type = 'fnb' } = records.get<Company & Row>('companies', outlet.company_id)!;
  if (business_type !== 'fnb') return closed_time < now() - DONE;
  // Both must hold. Paid ten minutes before the business day ends, a meal stays on the board after
  // the change of date until six hours are over; paid eight hours ago on the same business day, it
  // stays as well.
  return closed_time < now() - EATEN && businessDate(closed_time, outlet) !== businessDate(now(), outlet);
}

function isReleased(order: OrderRow): boolean {
  // The margin absorbs rounding in sums with fractions: 99.995 paid of 100 counts as paid, 99.99
  // doesn't.
  const isPaid = order.paid_total + 0.009 >= order.grand_total;
  // One line that isn't held is enough to show the order; with all lines held, or none at all, it
  // stays hidden.
  return order.lines.some(({ kitchen_hold }) => !kitchen_hold) && (isPaid || !order.kitchen_payment_required);
}

/** The number on its tickets and stickers: a register with its own database prints them before the service gives one. */
const numberOnPaper = ({ local_order_number, order_number }: Pick<OrderRow, 'local_order_number' | 'order_number'>) =>
  local_order_number || order_number;

function kitchenOrder({ id, kitchen_status, create_time, ...order }: OrderRow): KitchenOrder {
  // The board shows pending as confirmed. The stored state may still be pending, which works
  // because NEXT leads from both to preparing.
  const status = kitchen_status === 'pending' ? 'confirmed' : kitchen_status!;
  // An empty list of names joins to empty text, so the single table_name is used then.
  const table_name = order.table_names?.join(', ') || order.table_name;
  const lines = linesToCook(order).flatMap(kitchenLines);
  // Once some of the order is cooked, its age counts from ordered_time, if it has one; until then
  // from create_time.
  const isServedInPart = Object.values(order.cooked_lines ?? {}).some(Boolean);
  return {
    id,
    order_number: numberOnPaper(order),
    status,
    // A dessert isn't late because its main course was ordered an hour ago.
    create_time: (isServedInPart && order.ordered_time) || create_time,
    table_name,
    channel: order.channel,
    notes: order.notes,
    lines,
  };
}

const chosen = ({ option_name, variant_name }: Pick<OrderLine, 'option_name' | 'variant_name'>) =>
  [option_name, variant_name].filter(Boolean).join(', ');

/** A set is cooked dish by dish. */
function kitchenLines({ item_name, option_name, variant_name, ...line }: OrderLine): KitchenOrder['lines'] {
  // Two sets that contain three spring rolls each put 2 * 3 = 6 spring rolls on the board.
  const quantity = countOf(line);
  const toppings = (line.toppings ?? []).map(({ quantity = 1, name = '' }) => ({ quantity, name }));
  const parts = (line.combo_items ?? []).map(part => ({
    quantity: quantity * part.quantity,
    item_name: part.item_name,
    variant_name: chosen(part),
    toppings: [],
  }));
  // The note belongs to the set as a whole, so it stands at the first dish and isn't repeated at
  // the others.
  if (parts.length) return parts.map((part, index) => ({ ...part, notes: index ? '' : line.notes }));
  return [{ quantity, item_name, variant_name: chosen({ option_name, variant_name }), toppings, notes: line.notes }];
}

function deliveryRow({ id, delivery_status, create_time, delivery, ...order }: OrderRow): Delivery {
  // The member's name stands in when the delivery has no customer_name. The default applies to
  // undefined alone, so an empty name stays empty.
  const {
    customer_name = order.member_name ?? '',
    customer_phone,
    address,
    city,
    province,
    postal_code,
  } = delivery ?? {};
  return {
    id,
    order_number: numberOnPaper(order),
    status: delivery_status!,
    create_time,
    customer_name,
    customer_phone,
    delivery_address: address ?? '',
    city,
    province,
    postal_code,
    latitude: delivery?.latitude,
    longitude: delivery?.longitude,
    paid_total: order.paid_total,
    grand_total: order.grand_total,
  };
}

async function moveOn(
  service: Service,
  c: Call<'PATCH /api/kitchen/orders/{id}/status' | 'PATCH /api/deliveries/{id}'>,
  progress: Progress,
): Promise<{ data: OrderRow }> {
  requireWork(c.var.account, progress, 'update');
  // Read before the order is looked up: nothing is awaited between finding the order and changing
  // it, so no other request can slip in between the checks and the change.
  const body = await bodyFields(c);
  const order = ownOrder(service, c);
  requireVersion(order, body);
  if (order.status === 'cancelled') throw new ServiceError(409, 'ORDER_CANCELLED', 'This order was cancelled.');
  // From preparing, "ready" is accepted, while "completed" gets a 409 because it skips a step.
  if (NEXT[progress][order[progress] ?? ''] !== body.status)
    throw new ServiceError(409, 'MOVED_ALREADY', 'Another board has moved this order on already.');
  const moved = { [progress]: String(body.status) };
  // A paid delivery is completed by its arrival.
  const status = order.status === 'paid' ? paidStatus(service, { ...order, ...moved }) : order.status;
  const change = { ...moved, status };
  return { data: service.records.change('orders', order, change) };
}
