import type { CustomerOrderRow, Table, TableGroup } from '../../../../../src/shared/records';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import type { GuestRequest } from '../../../live/guest-requests';
import type { Service } from '../../../service';

/** For so long a guest sees what they ordered. */
const SHOWN_MS = 36 * 3_600_000;

export interface FollowedOrders {
  data: CustomerOrderRow[];
  unpaid_order: CustomerOrderRow | null;
}

/** What one browser has ordered here, the newest first: each bill once, with the items that came from this browser. */
export function followedOrders(service: Service, store: number, guest: string): FollowedOrders {
  const { records, now } = service;
  const where = { guest, create_time: { from: now() - SHOWN_MS } };
  const rows = new Map<string, CustomerOrderRow>();
  for (const request of records.list<GuestRequest>('qr-requests', { store, where, sort: '-id' })) {
    const row = rowOf(service, request);
    const known = rows.get(row.public_id);
    if (known) known.items = [...row.items, ...known.items];
    else rows.set(row.public_id, row);
  }
  const data = [...rows.values()];
  return { data, unpaid_order: data.find(({ can_add_items }) => can_add_items) ?? null };
}

/** The guest's own bill that more items can go to. */
export function openOrderOf(service: Service, store: number, guest: string, id: unknown): OrderRow | undefined {
  const isOwn = followedOrders(service, store, guest).data.some(row => row.public_id === id && row.can_add_items);
  return isOwn ? service.records.first<OrderRow>('orders', { store, where: { public_id: String(id) } }) : undefined;
}

function rowOf(service: Service, request: GuestRequest): CustomerOrderRow {
  const { public_id, channel, items, create_time, order_id } = request;
  const order = service.records.get<OrderRow>('orders', order_id ?? 0);
  const shown = items.map(({ quantity, name, details = '' }) => ({ quantity, name, details }));
  const asked = { public_id, request_public_id: public_id, channel, items: shown, create_time };
  if (!order || order.status === 'cancelled') {
    const status = request.status === 'pending' ? 'pending_approval' : 'rejected';
    return { ...asked, ...seatOf(service, request.table_id), order_number: '', status, grand_total: null };
  }
  const { kitchen_status = null, delivery_status = null, kitchen_payment_required = false } = order;
  return {
    ...asked,
    ...seatOf(service, order.table_id),
    public_id: order.public_id!,
    order_number: order.order_number,
    status: order.status,
    channel: order.channel,
    kitchen_status,
    delivery_status,
    kitchen_payment_required,
    grand_total: order.grand_total,
    paid_total: order.paid_total,
    can_add_items: !order.closed_time,
  };
}

function seatOf({ records }: Service, id: unknown): Partial<CustomerOrderRow> {
  const table = records.get<Table & Row>('tables', Number(id ?? 0));
  if (!table) return {};
  const group = records.get<TableGroup & Row>('table-groups', table.table_group_id ?? 0);
  return { table_name: table.name, table_code: table.code ?? null, table_group_name: group?.name ?? null };
}
