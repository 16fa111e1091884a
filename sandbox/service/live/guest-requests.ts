import { randomUUID } from 'node:crypto';
import type { Item, Order, OrderPayload, OrderPayloadLine, Table } from '../../../src/shared/records';
import type { Account } from '../accounts';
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
}

/** Sends a request as a guest would; what isn't said is made up. */
export function sendGuestRequest({ records, now }: Service, asked: Partial<GuestRequest>): GuestRequest {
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
  return records.change('qr-requests', request, { create_time: asked.create_time ?? now() }) as GuestRequest;
}

/** Accepting a request makes an order of it, or adds it to the bill of its table. */
export function reviewGuestRequest(service: Service, id: number, status: unknown, account: Account): GuestRequest {
  const { records } = service;
  const request = records.get<GuestRequest>('qr-requests', id);
  if (!request || !account.stores.some(store => store.id === request.store_id)) throw notFound('This request');
  if (request.status !== 'pending')
    throw new ServiceError(409, 'REQUEST_REVIEWED', 'Somebody has answered this request already.');
  if (status === 'rejected') return records.change('qr-requests', request, { status }) as GuestRequest;
  if (status !== 'approved') throw new ServiceError(422, 'INVALID_STATUS', 'A request is approved or rejected.');
  return records.together(() => {
    const order = orderOf(service, request, account);
    const { public_id, create_time } = request;
    const origin = {
      qr_request_id: id,
      qr_request_public_id: public_id,
      qr_auto_approved: false,
      qr_submitted_time: create_time,
    };
    records.change('orders', order, origin);
    return records.change('qr-requests', request, { status, order_id: order.id }) as GuestRequest;
  });
}

function orderOf(service: Service, request: GuestRequest, account: Account): OrderRow {
  const { store_id, table_id, channel, guest_count, items } = request;
  const atTable = { store: store_id!, where: { closed_time: null, 'table_ids[]': table_id ?? 0 } };
  const open = table_id ? service.records.first<OrderRow>('orders', atTable) : undefined;
  const lines = items.map(({ item_id, quantity }) => ({ item_id, quantity }) as OrderPayloadLine);
  if (open) return addLines(service, open, lines);
  const payload = { store_id, table_id, channel, guest_count, notes: '', lines } as unknown as OrderPayload;
  return placeOrder(service, payload, account);
}
