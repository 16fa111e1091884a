/*
 * Serves the orders of the registers: finding and placing them, and changing their lines, place,
 * status and fees. A new order goes through placeOrder, which stores a header, then saves it with
 * lines and totals. The routes that change a bill share changeBill: it checks right, store,
 * closing and version with openBill, asks the route's callback for the changed fields, and saves
 * them with fresh totals in one records.together. Callbacks refuse by throwing, and give null to
 * leave the bill alone. Devices may use ids of their own, which ownOrder and lineId turn into the
 * service's.
 */
import type { Context } from 'hono';
import { localKitchenChange } from '../../../../src/offline/changes/kitchen-change';
import { covers, money } from '../../../../src/shared/money/money';
import { withNotes } from '../../../../src/shared/order-notes';
import type {
  CheckoutAdjustment,
  KitchenPrint,
  Order,
  OrderLine,
  OrderPayload,
  OrderPayloadLine,
  PermissionAction,
  Resource,
  SalesType,
  Table,
} from '../../../../src/shared/records';
import { hasRight, mayChangePrices, requireOpenOutlet, requireRight, requireStore } from '../../access';
import type { Account } from '../../accounts';
import { requireApproval } from '../../approvals';
import { adjustBill, requireReason } from '../../bill-adjustments';
import { headerOf, lineOf, type OrderRow, totalsOf, withQuantity } from '../../bills';
import { kitchenPrint as kitchenRevisionPrint } from '../../cancellations';
import type { Row } from '../../demo/demo-business';
import { compareTotals } from '../../device-commands';
import { momentOf, noteMade, rememberMade, serviceId } from '../../device-work';
import { backToKitchen } from '../../kitchen-progress';
import { listOrders } from '../../order-lists';
import { priceOrder } from '../../order-prices';
import { useCodes } from '../../redeemed-codes';
import { bodyFields } from '../../request-body';
import type { Call, Received } from '../../routes';
import { countSale } from '../../sale-limits';
import { type Family, newRoutes, type RequestContext, type Service } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { bookSale } from '../../sold-stock';
import type { Fields } from '../../store/records';
import { joinedBill } from '../customer/orders/next-bill';
import { withReopenPolicy } from './order-reopening';

/** Orders, with their lines and payments. */
export const orders: Family = service =>
  newRoutes()
    .get('/api/orders', c => {
      requireOrders(c.var.account);
      return listOrders(service, c);
    })
    .get('/api/orders/:id{-?\\d+}', c => {
      requireOrders(c.var.account);
      return { data: withReopenPolicy(ownOrder(service, c), service.now()) };
    })
    .get('/api/pos/local-identity', c => {
      const { store_id, device_id = '', client_id = '' } = c.req.query();
      const store = requireStore(c.var.account, store_id);
      return { data: placedBefore(service, store, device_id, client_id) ?? null };
    })
    .post('/api/orders', async c => {
      requireRight(c.var.account, 'orders', 'create');
      const payload = (await bodyFields(c)) as unknown as OrderPayload;
      const store = requireStore(c.var.account, payload.store_id);
      if (!store || !payload.lines?.length) throw new ServiceError(422, 'ORDER_EMPTY', 'An order needs items.');
      const { device_id, client_id } = payload._offline ?? {};
      // Without both ids there is nothing to recognise a repeated order by, so it counts as new. A
      // known one skips the checks below, as it is stored already and a refusal now would only
      // hide that from the register.
      const known = device_id && client_id && placedBefore(service, store, device_id, client_id);
      // What a register sold before its outlet closed still comes in.
      if (!known && !device_id) requireOpenOutlet(c.var.account, store);
      if (!known) requireOwnPrices(service, c.var.account, payload.lines);
      if (!known) requireDiscountRight(c.var.account, payload.manual_discount_percent);
      const order = known || placeOrder(service, payload, c.var.account);
      if (!known) compareTotals(service, order.order_number, payload._offline?.expected, order);
      // A repeated order answers 200 instead of 201, with the stored bill and its kitchen_print,
      // so the register gets the same kind of reply as the first time.
      c.status(known ? 200 : 201);
      return { data: { ...order, kitchen_print: kitchenPrint(order.lines) } };
    })
    .post('/api/orders/preview', async c => {
      requireRight(c.var.account, 'orders', 'create');
      const payload = (await bodyFields(c)) as unknown as OrderPayload;
      const order = { ...payload, store_id: requireStore(c.var.account, payload.store_id)! };
      // Nothing is stored for a preview, so there is no order id to number lines from; they are
      // simply 1, 2, 3.
      const lines = payload.lines.map((line, index) => lineOf(service, order, line, index + 1));
      return { data: { ...priceOrder(service, order, lines), birthday_benefit: null } };
    })
    .post('/api/orders/:id{-?\\d+}/lines', c =>
      orderMore(service, c, (before, { lines, notes, manual_discount_percent, member_id }) => {
        const order = joinedBill(service, before, Number(member_id));
        requireOwnPrices(service, c.var.account, lines as OrderPayloadLine[]);
        requireDiscountRight(c.var.account, manual_discount_percent);
        // A discount of the ticket is for what is on it, not for what the guests had before.
        const discount = { manual_discount_percent: Number(manual_discount_percent || 0) };
        // The ids go on from the highest one on the bill: with 7001 and 7002 there, two new lines
        // become 7003 and 7004. order.lines doesn't change while this runs, so the index alone
        // keeps them apart. The discount is spread after lineOf and therefore wins over what that
        // gives.
        const added = (lines as OrderPayloadLine[]).map((line, index) => ({
          ...lineOf(service, order, line, nextLineId(order) + index, momentOf(service, c)),
          ...discount,
          ...untilPaid(order),
          create_time: momentOf(service, c),
        }));
        countSale(service, order.store_id, added, momentOf(service, c));
        rememberLines(service, c, added);
        announceLines(service, order, added);
        const all = [...order.lines, ...added];
        const { member_id: member, member_name } = order;
        // changeBill lays these fields over the bill it loaded itself, not over the joined one, so
        // the member has to be named here or joinedBill's choice would be lost. Only the added
        // lines are printed; the earlier ones are left out of kitchen_print.
        return {
          lines: all,
          ...backToKitchen(order, momentOf(service, c)),
          member_id: member,
          member_name,
          ordered_time: momentOf(service, c),
          priced_time: momentOf(service, c),
          notes: withNotes(order.notes, notes),
          kitchen_print: kitchenPrint(added),
        };
      }),
    )
    .patch('/api/orders/:id{-?\\d+}/lines', c =>
      changeBill(service, c, (order, { lines }) => {
        // Quantities are the new totals of a line, not differences. If a line is named twice, the
        // last entry counts; lines that aren't named keep what they have.
        const quantities = new Map(
          (lines as OrderLine[]).map(({ id, quantity }) => [lineId(service, c, order, id), Number(quantity)]),
        );
        // Keeps lines that fell to 0, because the steps below compare changed and order.lines by
        // index. Only left, which is saved, goes without them.
        const changed = order.lines.map(line => {
          const quantity = quantities.get(line.id) ?? line.quantity;
          // What was sold by time costs its minutes.
          return quantity === line.quantity ? line : withQuantity(line, quantity);
        });
        const left = changed.filter(({ quantity }) => quantity > 0);
        // Holds differences: a line going from 2 to 5 gives 3, one going from 5 to 2 gives -3.
        // Only the positive ones count as a further sale and send the bill back to the kitchen.
        const more = changed.map((line, index) => ({
          ...line,
          quantity: line.quantity - order.lines[index]!.quantity,
        }));
        countSale(
          service,
          order.store_id,
          more.filter(({ quantity }) => quantity > 0),
          momentOf(service, c),
        );
        // Asked with the lines that would remain, so a return is refused while payments exceed the
        // smaller bill.
        requirePaymentsCovered(service, { ...order, lines: left }, 'Refund the payment before returning items.');
        // The empty list makes flatMap drop lines for which there is no kitchen change, so
        // changes.length tells whether the kitchen has any news.
        const changes = order.lines.flatMap((line, index) => localKitchenChange(line, changed[index]!.quantity) ?? []);
        return {
          lines: left,
          ...(more.some(({ quantity }) => quantity > 0) && backToKitchen(order, momentOf(service, c))),
          ...returnedLines(order, changed, momentOf(service, c)),
          ordered_time: momentOf(service, c),
          priced_time: momentOf(service, c),
          kitchen_revision: changes.length ? { type: 'change', changes } : null,
          kitchen_print: kitchenRevisionPrint(service, c, order),
        };
      }),
    )
    .patch('/api/orders/:id{-?\\d+}', c =>
      changeBill(service, c, (order, { expected_update_time: _expected, ...fields }) => {
        // The later spreads win: the table and delivery that a request typed are replaced by what
        // placeOf and deliveryOf make of them. expected_update_time is taken out above, or it
        // would be saved as a field of the bill.
        const changes: Partial<OrderRow> = {
          ...(fields as Partial<OrderRow>),
          ...placeOf(service, order, fields),
          ...deliveryOf(order, fields),
        };
        const { channel, table_id } = { ...order, ...changes };
        // A missing table, null and 0 are all the same here, so sending null for a bill without a
        // table is no move. Only a new channel or table sets priced_time.
        const isMoved = channel !== order.channel || Number(table_id ?? 0) !== Number(order.table_id ?? 0);
        if (isMoved) changes.priced_time = momentOf(service, c);
        requirePaymentsCovered(service, { ...order, ...changes }, LOWERED);
        return changes;
      }),
    )
    .patch('/api/orders/:id{-?\\d+}/status', c =>
      changeBill(service, c, (_order, { status }) => ({ status: status as OrderRow['status'] })),
    )
    .post('/api/orders/:id{-?\\d+}/fire-all', c =>
      changeBill(service, c, order => {
        if (order.kitchen_payment_required) throw new ServiceError(409, 'PAYMENT_REQUIRED', 'Complete payment first.');
        // Looks at order.lines as they were, where the holds are still set; the new lines have
        // none left. The ids cover the whole bill, not just the lines that were held.
        return {
          lines: order.lines.map(line => ({ ...line, kitchen_hold: false })),
          ...(order.lines.some(({ kitchen_hold }) => kitchen_hold) && backToKitchen(order, momentOf(service, c))),
          fired_kitchen_print: { mode: 'device' },
          fired_kitchen_line_ids: order.lines.map(({ id }) => id),
        };
      }),
    )
    .patch('/api/orders/:id{-?\\d+}/checkout-adjustments', c =>
      changeBill(service, c, (order, body) => {
        const change = body as unknown as CheckoutAdjustment;
        // Null and an empty change differ: null answers with the bill unsaved, while {} still runs
        // through the save of changeBill, which works out the totals anew and so brings in the
        // current fees.
        if (change.action === 'default_fees') return hasTodaysFees(service, order) ? null : {};
        requireReason(service, order, change);
        const changes = adjustBill(service, order, change);
        requirePaymentsCovered(service, { ...order, ...changes }, LOWERED);
        return changes;
      }),
    );

const LOWERED = 'Refund the payment before lowering this bill.';

/** A bill never comes to less than what its guests have paid already: nobody would give them the rest. */
export function requirePaymentsCovered(service: Service, changed: OrderRow, refusal: string): void {
  // Recalculates the bill as it would be after the change. With 30,000 paid it can't fall to
  // 25,000; with nothing paid it may fall to any total.
  const { paid_total = 0, grand_total } = totalsOf(service, changed);
  if (paid_total > 0 && !covers(grand_total!, paid_total)) throw new ServiceError(409, 'ORDER_PAID', refusal);
}

/** Whoever orders or takes payments has to find the bill again. */
function requireOrders(account: Account): void {
  // Either of the two rights is enough. Without both, requireRight demands the right to read
  // orders and refuses if that is missing too.
  if (!hasRight(account, 'orders', 'create') && !hasRight(account, 'payments', 'create'))
    requireRight(account, 'orders', 'read');
}

/** What guests give back after their payment was refunded stays with the bill, for the reports. */
function returnedLines(order: OrderRow, changed: OrderLine[], returned_time: number): Partial<OrderRow> {
  // Without a refunded payment the field isn't mentioned at all, so earlier returned_lines stay on
  // the bill.
  if (!order.payments.some(({ status }) => status === 'refunded')) return {};
  const returned = order.lines.flatMap((line, index) => {
    const quantity = line.quantity - changed[index]!.quantity;
    // Takes the share of the returned pieces: for one of three with a line_total of 60,000 that is
    // 60,000 * 1 / 3 = 20,000. Lines whose quantity rose give a negative share here, but are
    // dropped below.
    const part = (amount = 0) => money((amount * quantity) / line.quantity);
    const { line_total, discount_amount, promotion_discount_amount } = line;
    const amounts = {
      line_total: part(line_total),
      discount_amount: part(discount_amount),
      promotion_discount_amount: part(promotion_discount_amount),
    };
    return quantity > 0 ? [{ ...line, quantity, ...amounts, returned_time }] : [];
  });
  return { returned_lines: [...(order.returned_lines ?? []), ...returned] };
}

/** Every payment that opens asks for the fees of now. Without news, other registers keep what they show of the bill. */
function hasTodaysFees(service: Service, order: OrderRow): boolean {
  const totals = totalsOf(service, order);
  // Compares as JSON, since fees and the like are objects that would never be equal by reference.
  const isSame = (name: string) => JSON.stringify(totals[name as 'fees']) === JSON.stringify(order[name]);
  // A bill with money on it counts as up to date whatever the fees are, so opening its payment
  // again doesn't change what is owed.
  return Object.keys(totals).every(isSame) || order.paid_total > 0;
}

/** Registers send an order again until they hear a reply; it names itself by who made it. */
function placedBefore(
  { records }: Service,
  store: number | undefined,
  device: string,
  client: string,
): OrderRow | undefined {
  // Looks for the id as sent, in small and in capital letters: "aB" also finds "ab" and "AB". Both
  // the client and the device have to match, within the one store.
  const same = (id: string) => [id, id.toLowerCase(), id.toUpperCase()];
  const where = { offline_client_id: same(client), offline_device_id: same(device) };
  return records.first<OrderRow>('orders', { store, where });
}

/**
 * Stores a new order and gives back the saved row. Rights, the open outlet and approvals are the
 * caller's to check first. All steps share one records.together, because the header is stored
 * before the lines and totals are known.
 */
export function placeOrder(service: Service, payload: OrderPayload, account: Account): OrderRow {
  const { records } = service;
  return records.together(() => {
    const order = records.create('orders', headerOf(service, payload, account)) as OrderRow;
    const { device_id, captured_at } = payload._offline ?? {};
    // Needs the id of the stored header: order 7 without lines numbers them 7001, 7002 and so on.
    // A sale captured on a device keeps the time of its capture.
    order.lines = payload.lines.map((line, index) => ({
      ...lineOf(service, order, line, nextLineId(order) + index, captured_at),
      create_time: captured_at ?? service.now(),
    }));
    countSale(service, order.store_id, order.lines, captured_at);
    if (device_id && captured_at) rememberMade(service, 'orders', device_id, captured_at, order.id);
    // Takes the earlier of the two times, so a device whose clock runs ahead can't date an order
    // after the service received it.
    order.create_time = Math.min(captured_at ?? order.create_time, order.create_time);
    const placed = records.change('orders', order, totalsOf(service, order)) as OrderRow;
    // Null stands for the bill before, as there was none; changeBill passes the old bill at this
    // place.
    bookSale(service, null, placed);
    return placed;
  });
}

/** Adds to a bill what its guests ordered themselves. */
export function addLines(service: Service, order: OrderRow, asked: OrderPayloadLine[]): OrderRow {
  // Checks neither rights nor version, so the caller has to bring a bill that may be changed.
  // Unlike the route for more lines it uses the service's own time, as no register's capture time
  // comes in.
  const now = service.now();
  const added = asked.map((line, index) => ({
    ...lineOf(service, order, line, nextLineId(order) + index),
    ...untilPaid(order),
  }));
  countSale(service, order.store_id, added);
  announceLines(service, order, added);
  const lines = [...order.lines, ...added];
  const changed = { ...order, ...backToKitchen(order, now), lines, ordered_time: now, priced_time: now };
  return service.records.change('orders', changed, totalsOf(service, changed)) as OrderRow;
}

/** The kitchen gets no ticket of a bill that has to be paid first, so whatever is added waits, too. */
const untilPaid = (order: OrderRow) => !!order.kitchen_payment_required && { kitchen_hold: true };

function announceLines({ changes }: Service, order: OrderRow, added: OrderLine[]): void {
  // Adds up pieces, not lines: two coffees on one line and a tea on another make 3.
  const added_item_count = added.reduce((count, { quantity }) => count + quantity, 0);
  changes.announce('orders', order, 'items-added', { added_item_count });
}

/** Prices for this order only have an admin's approval, unless the person may change prices anyway. */
function requireOwnPrices(service: Service, account: Account, lines: OrderPayloadLine[]): void {
  if (mayChangePrices(account)) return;
  lines.forEach(({ unit_price_override, price_approval_token }, line_index) => {
    // Null and undefined both mean the normal price. A price of 0 is one of its own and needs
    // approval like the others.
    if (unit_price_override == null) return;
    try {
      requireApproval(service, account, 'order_price', price_approval_token);
    } catch (refusal) {
      const { status, code, message } = refusal as ServiceError;
      // Throws the same refusal again with the position of the line, counted from 0, so that the
      // register can tell which price was refused.
      throw new ServiceError(status, code, message, { line_index });
    }
  });
}

/** A ticket's discount is given by those who may give one on its bill. */
function requireDiscountRight(account: Account, percent: unknown): void {
  // Missing, empty and 0 all mean no discount and pass. A real one needs the right to update
  // orders; being allowed to create them isn't enough.
  if (Number(percent || 0) > 0 && !hasRight(account, 'orders', 'update'))
    throw new ServiceError(403, 'DISCOUNT_FORBIDDEN', 'Your role cannot give discounts.');
}

type Right = [resource: Resource, action: PermissionAction];
type BillChange<Request> = (order: OrderRow, body: Received<Request>) => Partial<OrderRow> | null;

/** Who may order may order more, also where the bill itself is not theirs to change. */
const orderMore = <Request>(service: Service, c: Call<Request>, next: BillChange<Request>) =>
  changeBill(service, c, next, ['orders', 'create']);

/** Changes a bill as long as it is open and nobody else changed it since. Null leaves it as it is. */
export async function changeBill<Request>(
  service: Service,
  c: Call<Request>,
  next: BillChange<Request>,
  right: Right = ['orders', 'update'],
  totals = totalsOf,
): Promise<{ data: OrderRow }> {
  const body = (await bodyFields(c)) as Received<Request> & Pick<OrderPayload, '_offline'>;
  // An order made offline is recognised by _offline in the POST route alone, so a change that
  // carries it is refused instead of being half understood.
  if (body._offline) throw new ServiceError(422, '', 'Only new orders have the field _offline.');
  const order = openBill(service, c, body, right);
  // Runs before the save, so a callback that throws leaves the stored bill untouched.
  const news = next(order, body);
  if (!news) return { data: order };
  // Only this reply says what to print.
  const { kitchen_print, kitchen_revision, fired_kitchen_print, fired_kitchen_line_ids, ...rest } = news;
  // What remains in changes is saved with the bill; the names taken out here and above go into the
  // reply only.
  const { released_kitchen_print, released_kitchen_line_ids, ...changes } = rest;
  const changed = { ...order, ...changes };
  const data = service.records.together(() => {
    const saved = service.records.change('orders', changed, totals(service, changed)) as OrderRow;
    // Gets the bill before and after the change, so stock can be booked by the difference.
    bookSale(service, order, saved);
    // A discount or a return can settle what is left of a bill, too.
    if (saved.closed_time) useCodes(service, saved);
    return saved;
  });
  const fired = { kitchen_revision, fired_kitchen_print, fired_kitchen_line_ids };
  return { data: { ...data, kitchen_print, ...fired, released_kitchen_print, released_kitchen_line_ids } };
}

/** The names that belong to a bill's new table and sales type. */
function placeOf(service: Service, order: OrderRow, { table_id, sales_type_id }: Fields): Partial<OrderRow> {
  const { records } = service;
  const type = records.get<SalesType & Row>('sales-types', Number(sales_type_id ?? 0));
  const named = type ? { sales_type_name: type.name } : {};
  // Leaving table_id out keeps the table, while null looks for table 0 and, if none is found,
  // empties all four table fields below.
  if (table_id === undefined) return named;
  const table = records.get<Table & Row>('tables', Number(table_id ?? 0));
  const atTable = table && { store: order.store_id, where: { closed_time: null, 'table_ids[]': table.id } };
  // The bill itself is left out, or a request that repeats its present table would be refused.
  if (atTable && records.list('orders', atTable).some(({ id }) => id !== order.id))
    throw new ServiceError(409, 'TABLE_OCCUPIED', 'This table has an open bill.');
  // A merged bill keeps its other tables until it moves.
  if (table && order.table_ids?.includes(table.id)) return named;
  // The single table and the lists are written together: a bill merged over tables 3 and 4 that
  // moves to 5 has table_id 5 and table_ids [5].
  return {
    ...named,
    table_id: table?.id ?? null,
    table_name: table?.name ?? '',
    table_ids: table ? [table.id] : [],
    table_names: table ? [table.name] : [],
  };
}

/** The form knows the address alone: the fee stays, and the pin as long as it is the same place. */
function deliveryOf(order: OrderRow, { channel = order.channel, delivery }: Fields): Partial<OrderRow> {
  // A bill that stops being a delivery loses its address and status. Without a channel in the
  // request, the bill's own decides.
  if (channel !== 'delivery') return order.delivery ? { delivery: null, delivery_status: '' } : {};
  if (!delivery) return {};
  const typed = delivery as NonNullable<Order['delivery']>;
  // Takes the pin out of known, so that the spread below can't bring it back once the address has
  // changed.
  const { latitude, longitude, ...known } = order.delivery ?? {};
  const isMoved = (['address', 'province', 'city'] as const).some(name => (typed[name] ?? '') !== (known[name] ?? ''));
  const pin = isMoved ? {} : { latitude, longitude };
  // What was typed comes last and wins, also over the pin if it has one. A status that is already
  // set stays; an empty one starts as pending.
  return { delivery: { ...known, ...pin, ...typed }, delivery_status: order.delivery_status || 'pending' };
}

/** The bill that a request is about to change. */
export function openBill(
  service: Service,
  c: Context<RequestContext>,
  body: Fields,
  right: Right = ['orders', 'update'],
): OrderRow {
  // The order of the checks decides the answer: right, then store, then closing, then version. A
  // stale request for a closed bill is therefore told that it is closed.
  requireRight(c.var.account, ...right);
  const order = ownOrder(service, c);
  if (order.closed_time) throw new ServiceError(409, 'ORDER_CLOSED', 'This bill is closed.');
  requireVersion(order, body);
  return order;
}

export function ownOrder(service: Service, c: Context<RequestContext>): OrderRow {
  const id = serviceId(service, c, 'orders', Number(c.req.param('id')));
  const order = service.records.get<OrderRow>('orders', id);
  // An order of a store outside the account gets the same answer as one that doesn't exist, so ids
  // of other stores can't be told apart from unused ones.
  if (!order || !c.var.account.stores.some(store => store.id === order.store_id)) throw notFound('This order');
  return order;
}

/** Nobody promises that a bill is known by the version that a register gave it, nor by which code it is refused. */
export function requireVersion(order: OrderRow, { expected_update_time: expected }: Fields): void {
  // A request without a version is let through, so only callers that send one are kept from
  // overwriting newer changes.
  if (expected === undefined || expected === null || Number(expected) === order.update_time) return;
  throw new ServiceError(409, '', 'This bill changed on another register. Open it again.');
}

/** The registers print for the kitchen, each what it ordered. */
export function kitchenPrint(lines: OrderLine[]): KitchenPrint {
  // Lines on hold aren't printed. If all are held, or there are none, the mode is held with an
  // empty list.
  const line_ids = lines.filter(({ kitchen_hold }) => !kitchen_hold).map(({ id }) => id);
  return { mode: line_ids.length ? 'device' : 'held', line_ids };
}

function nextLineId({ id, lines }: OrderRow): number {
  // Each order has its own range: order 7 starts at 7001, and with 7001 to 7003 taken the next is
  // 7004.
  return Math.max(id * 1000, ...lines.map(line => line.id)) + 1;
}

/** The lines that one saved change added have the times right after it. */
export function rememberLines(service: Service, c: Context<RequestContext>, lines: OrderLine[]): void {
  lines.forEach(({ id }, index) => {
    noteMade(service, c, 'order-lines', id, index + 1);
  });
}

/** The first lines of an order made on the device are numbered downwards from the order. */
export function lineId(service: Service, c: Context<RequestContext>, order: OrderRow, id: number): number {
  if (id > 0) return id;
  const position = Number(c.req.param('id')) - id;
  // For order -1000 on the device, line -1002 is position 2; if the service knows that order as 7,
  // the line is 7002. Any other negative id is looked up by serviceId.
  if (position > 0 && position < 1000) return order.id * 1000 + position;
  return serviceId(service, c, 'order-lines', id);
}
