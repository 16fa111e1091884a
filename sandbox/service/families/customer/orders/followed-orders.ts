import { countOf } from '../../../../../src/shared/quantity';
import type { CustomerOrderRow, Store, Table, TableGroup } from '../../../../../src/shared/records';
import { businessDate } from '../../../../../src/shared/time/business-date';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import { billsOf, type GuestLine } from '../../../live/guest-dishes';
import type { GuestRequest } from '../../../live/guest-requests';
import { isSwitchedOn } from '../../../outlet-settings';
import type { Service } from '../../../service';

/** For so long a guest sees what they ordered. */
const SHOWN_MS = 36 * 3_600_000;
/** What is ordered before midnight may be fetched after it. */
const FETCHED_MS = 6 * 3_600_000;

export interface FollowedOrders {
  data: CustomerOrderRow[];
  unpaid_order: CustomerOrderRow | null;
}

/** What one browser has ordered here, the newest first: each bill once, with the items that came from this browser. */
export function followedOrders(service: Service, store: number, guest: string): FollowedOrders {
  const { records, now } = service;
  const where = { guest, create_time: { from: now() - SHOWN_MS } };
  const rows = new Map<string, CustomerOrderRow>();
  const requests = records.list<GuestRequest>('qr-requests', { store, where, sort: '-id' });
  for (const row of requests.flatMap(request => rowsOf(service, request))) {
    const known = rows.get(row.public_id);
    if (known) known.items = [...row.items, ...known.items];
    else rows.set(row.public_id, row);
  }
  const data = [...rows.values()];
  return { data, unpaid_order: data.find(({ can_add_items }) => can_add_items) ?? null };
}

/** A bill of the guest's own that isn't paid yet. */
export function openOrderOf(service: Service, store: number, guest: string, id: unknown): OrderRow | undefined {
  if (!followedOrders(service, store, guest).data.some(({ public_id }) => public_id === id)) return undefined;
  return service.records.first<OrderRow>('orders', { store, where: { public_id: String(id), closed_time: null } });
}

/** One for each bill that the guest's dishes stand on. What the cashier took off a bill stays on the list. */
function rowsOf(service: Service, request: GuestRequest): CustomerOrderRow[] {
  const { items, status } = request;
  const bills = service.records.list<OrderRow>('orders', { ids: billsOf(request) });
  if (!bills.length) return [rowOf(service, request, status === 'pending' ? 'pending_approval' : 'rejected')];
  const unitsOn = ({ lines }: OrderRow, place: number) => {
    const line = (lines as GuestLine[]).find(({ guest_dish: dish }) => dish?.[0] === request.id && dish[1] === place);
    return line && countOf(line);
  };
  return bills.flatMap((bill, index) => {
    if (isLeftOver(service, bill)) return [];
    const own = items.flatMap((item, place) => {
      const isElsewhere = index > 0 || bills.some(other => unitsOn(other, place));
      const quantity = unitsOn(bill, place) ?? (isElsewhere ? 0 : item.quantity);
      return quantity ? [{ ...item, quantity }] : [];
    });
    return own.length ? [rowOf(service, { ...request, items: own }, bill)] : [];
  });
}

function rowOf(service: Service, request: GuestRequest, order: OrderRow | string): CustomerOrderRow {
  const { public_id, channel, items, create_time, table_id } = request;
  const shown = items.map(({ quantity, name, details = '', read_as }) => ({ quantity, name, details, ...read_as }));
  const asked = { public_id, request_public_id: public_id, channel, items: shown, create_time };
  if (typeof order === 'string')
    return { ...asked, ...seatOf(service, table_id), order_number: '', status: order, grand_total: null };
  // Of tables with one bill, the guest still sits at their own.
  const seat = order.table_ids?.includes(Number(table_id)) ? table_id : order.table_id;
  const { kitchen_status = null, delivery_status = null } = order;
  return {
    ...asked,
    ...seatOf(service, seat),
    public_id: order.public_id!,
    order_number: order.order_number,
    status: order.status,
    channel: order.channel,
    kitchen_status,
    delivery_status,
    kitchen_payment_required: waitsForPayment(service, order, request.id),
    grand_total: order.grand_total,
    paid_total: order.paid_total,
    can_add_items: !order.closed_time && isSwitchedOn(service, order.store_id, 'qr.customer_ordering_enabled'),
  };
}

/** What nobody came for yesterday, or nobody has closed, is no bill for today's dishes. Guests may sit for days. */
function isLeftOver({ records, now }: Service, { channel, closed_time, store_id, create_time }: OrderRow): boolean {
  if (channel === 'dine_in' || closed_time || create_time > now() - FETCHED_MS) return false;
  const outlet = records.get<Store & Row>('stores', store_id)!;
  return businessDate(create_time, outlet) !== businessDate(now(), outlet);
}

/** A cashier's own dishes may be in the kitchen, while what guests have added to them waits. */
function waitsForPayment(service: Service, order: OrderRow, request: number): boolean {
  if (order.kitchen_payment_required) return true;
  const isHeld = ({ guest_dish, kitchen_hold }: GuestLine) => guest_dish?.[0] === request && !!kitchen_hold;
  return isSwitchedOn(service, order.store_id, 'qr.pay_first', false) && order.lines.some(isHeld);
}

function seatOf({ records }: Service, id: unknown): Partial<CustomerOrderRow> {
  const table = records.get<Table & Row>('tables', Number(id ?? 0));
  if (!table) return {};
  const group = records.get<TableGroup & Row>('table-groups', table.table_group_id ?? 0);
  return { table_name: table.name, table_code: table.code ?? null, table_group_name: group?.name ?? null };
}
