import { randomUUID } from 'node:crypto';
import type { Item, Order, OrderPayload, OrderPayloadLine, Table } from '../../../src/shared/records';
import type { Account, UserRow } from '../accounts';
import type { OrderRow } from '../bills';
import type { Row } from '../demo/demo-business';
import { addLines, placeOrder } from '../families/orders/orders';
import type { Service } from '../service';
import { notFound, ServiceError } from '../service-error';

/** What a guest asked for. It becomes an order when somebody accepts it. */
export interface GuestRequest extends Row {
  public_id: string;
  status: 'pending' | 'approved' | 'rejected';
  channel: Order['channel'];
  table_id: number | null;
  table_name: string;
  guest_name: string;
  guest_count: number;
  create_time: number;
  items: { item_id: number; name: string; quantity: number }[];
  order_id?: number;
  /** What the kitchen gets: the table may have had a bill already. */
  line_ids?: number[];
  /** Who answered, on which register. */
  reviewed_by?: string;
}

/** Which orders an outlet accepts without a cashier. */
export const AUTO_APPROVAL = { dine_in: false, pickup: false, delivery: false, nalvo_only: false };

export function autoApproval({ records }: Service, store_id: number): typeof AUTO_APPROVAL {
  const saved = records.first('settings', { where: { store_id, scope: 'online', key: 'auto_approval' } });
  return { ...AUTO_APPROVAL, ...(saved?.value as object | undefined) };
}

/** Sends a request as a guest would; what isn't said is made up. */
export function sendGuestRequest(service: Service, asked: Partial<GuestRequest>): GuestRequest {
  const { records, now } = service;
  const store = records.get('stores', Number(asked.store_id ?? 1));
  if (!store) throw notFound('This outlet');
  const tables = records.list<Table & Row>('tables', { store: store.id });
  const table = tables.find(({ name }) => name === (asked.table_name ?? tables[0]?.name));
  const items =
    asked.items ??
    records.list<Item & Row>('items', { store: store.id, limit: 2 }).map(({ id }) => ({ item_id: id, quantity: 1 }));
  const request = records.create('qr-requests', {
    company_id: store.company_id,
    store_id: store.id,
    public_id: randomUUID(),
    status: 'pending',
    channel: asked.channel ?? 'dine_in',
    table_id: table?.id ?? null,
    table_name: table?.name ?? '',
    guest_name: asked.guest_name ?? 'Rani',
    guest_count: asked.guest_count ?? 2,
    items: items.map(item => ({ ...item, name: records.get('items', item.item_id)?.name })),
  });
  // A guest may have asked some time ago.
  const sent = records.change('qr-requests', request, { create_time: asked.create_time ?? now() }) as GuestRequest;
  return autoApproval(service, store.id)[sent.channel as 'dine_in'] ? accept(service, sent, store) : sent;
}

/** The outlet accepts it by itself, in its owner's name. */
function accept(service: Service, { id }: GuestRequest, store: Row): GuestRequest {
  const where = { company_id: store.company_id!, role: 'admin_store' };
  const user = service.records.first<UserRow>('users', { where })!;
  return reviewGuestRequest(service, id, 'approved', { user, stores: [store] as Account['stores'] });
}

/** Who answers; nobody has signed in for what the outlet accepts by itself. */
type Reviewer = Pick<Account, 'user' | 'stores'> & Partial<Account>;

/** Accepting a request makes an order of it, or adds it to the bill of its table. */
export function reviewGuestRequest(service: Service, id: number, status: unknown, account: Reviewer): GuestRequest {
  const { records } = service;
  const request = records.get<GuestRequest>('qr-requests', id);
  if (!request || !account.stores.some(store => store.id === request.store_id)) throw notFound('This request');
  const reviewed_by = `${account.user.id} ${account.signIn?.device_id ?? ''}`;
  // Whoever didn't hear the reply asks again; another register must print nothing.
  if (request.status === status && request.reviewed_by === reviewed_by) return request;
  if (request.status !== 'pending')
    throw new ServiceError(409, 'REQUEST_REVIEWED', 'Somebody has answered this request already.');
  if (status === 'rejected') return records.change('qr-requests', request, { status, reviewed_by }) as GuestRequest;
  if (status !== 'approved') throw new ServiceError(422, 'INVALID_STATUS', 'A request is approved or rejected.');
  return records.together(() => {
    const { order, line_ids } = orderOf(service, request, account);
    const { public_id, create_time } = request;
    const origin = {
      qr_request_id: id,
      qr_request_public_id: public_id,
      qr_auto_approved: !account.signIn,
      qr_submitted_time: create_time,
    };
    records.change('orders', order, origin);
    return records.change('qr-requests', request, {
      status,
      reviewed_by,
      order_id: order.id,
      line_ids,
    }) as GuestRequest;
  });
}

function orderOf(service: Service, request: GuestRequest, account: Reviewer): { order: OrderRow; line_ids: number[] } {
  const { records } = service;
  const { store_id, table_id, channel, guest_name, guest_count, items } = request;
  const atTable = { store: store_id!, where: { closed_time: null, 'table_ids[]': table_id ?? 0 } };
  const open = table_id ? records.first<OrderRow>('orders', atTable) : undefined;
  const lines = items.map(({ item_id, quantity }) => ({ item_id, quantity }) as OrderPayloadLine);
  const idsOf = (all: OrderRow['lines']) => all.map(({ id }) => id);
  if (open) {
    const known = idsOf(open.lines);
    const order = addLines(service, open, lines);
    return { order, line_ids: idsOf(order.lines).filter(id => !known.includes(id)) };
  }
  const type = records.first('sales-types', { store: store_id!, where: { channel } });
  const payload = {
    ...{ store_id, table_id, channel, guest_count, lines },
    ...{ sales_type_id: type?.id ?? null, notes: table_id ? '' : guest_name },
  };
  const order = placeOrder(service, payload as unknown as OrderPayload, account as Account);
  return { order, line_ids: idsOf(order.lines) };
}
