import { randomUUID } from 'node:crypto';
import type { DeliveryContact, Item, Order, OrderPayloadLine, Table } from '../../../src/shared/records';
import type { GuestPayment } from '../../../src/shared/requests/service/guests';
import type { Account, UserRow } from '../accounts';
import type { OrderRow } from '../bills';
import type { Row } from '../demo/demo-business';
import { printInKitchen } from '../kitchen-printing';
import { EVERY_PERMISSION } from '../permissions';
import type { Service } from '../service';
import { notFound, ServiceError } from '../service-error';
import { billOf } from './guest-bill';

interface Dish {
  name: string;
  details?: string | undefined;
}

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
  /** As people read it, and the guest in their language. */
  items: (Dish & { item_id: number; quantity: number; read_as?: Dish })[];
  /** As the register orders it; without them, the items as they come. */
  lines?: OrderPayloadLine[];

  /** The browser that it came from, which follows it. */
  guest?: string;
  member_id?: number | null;
  /** An open bill that it is for. */
  target_order_id?: number | null;
  tip_percent?: number;
  voucher_code?: string;
  coupon_code?: string;
  delivery?: Partial<DeliveryContact> & { delivery_fee: number; distance_km: number };
  payment?: GuestPayment;

  order_id?: number;
  /** Where its dishes stand, once a bill was merged or split. */
  bill_ids?: number[];
  /** What the kitchen gets: the table may have had a bill already. */
  line_ids?: number[];
  /** Who answered, on which register, and when. Nobody did when the outlet accepts by itself. */
  reviewed_by?: string;
  reviewed_time?: number;
  accepted_alone?: boolean;
}

/** Which orders an outlet accepts without a cashier. */
const AUTO_APPROVAL = { dine_in: false, pickup: false, delivery: false, nalvo_only: false };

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
  return acceptIfWanted(service, sent);
}

/** Some outlets accept by themselves. */
export function acceptIfWanted(service: Service, request: GuestRequest): GuestRequest {
  const store = service.records.get('stores', request.store_id!)!;
  if (!autoApproval(service, store.id)[request.channel as 'dine_in']) return request;
  const accepted = accept(service, request, store);
  const order = service.records.get<OrderRow>('orders', accepted.order_id!)!;
  printInKitchen(service, order, accepted.line_ids!, ownerOf(service, store));
  return accepted;
}

/** Fails if nobody could accept it: a wrong code or an empty card is the guest's to mend, not the cashier's. */
export function rehearse(service: Service, request: GuestRequest): void {
  const undo = new Error('Only tried');
  try {
    service.records.together(() => {
      accept(service, request, service.records.get('stores', request.store_id!)!);
      throw undo;
    });
  } catch (failure) {
    if (failure !== undo) throw failure;
  }
}

/** The outlet accepts it by itself, in its owner's name. */
function accept(service: Service, { id }: GuestRequest, store: Row): GuestRequest {
  const user = ownerOf(service, store);
  const owner = { user, stores: [store] as Account['stores'], permissions: EVERY_PERMISSION };
  return reviewGuestRequest(service, id, 'approved', owner);
}

function ownerOf({ records }: Service, { company_id }: Row): UserRow {
  return records.first<UserRow>('users', { where: { company_id: company_id!, role: 'admin_store' } })!;
}

/** Who answers; nobody has signed in for what the outlet accepts by itself. */
export type Reviewer = Pick<Account, 'user' | 'stores'> & Partial<Account>;

/** Tells apart who answers, and on which register. */
export function reviewerName({ user, signIn }: Reviewer): string {
  return `${user.id} ${signIn?.device_id ?? ''}`;
}

/** Accepting a request makes an order of it, or adds it to the bill of its table. */
export function reviewGuestRequest(service: Service, id: number, status: unknown, account: Reviewer): GuestRequest {
  const { records } = service;
  const request = records.get<GuestRequest>('qr-requests', id);
  if (!request || !account.stores.some(store => store.id === request.store_id)) throw notFound('This request');
  const reviewed_by = reviewerName(account);
  // Whoever didn't hear the reply asks again; another register must print nothing.
  if (request.status === status && request.reviewed_by === reviewed_by) return request;
  if (request.status !== 'pending')
    throw new ServiceError(409, 'REQUEST_REVIEWED', 'Somebody has answered this request already.');
  if (status === 'rejected') return records.change('qr-requests', request, { status, reviewed_by }) as GuestRequest;
  if (status !== 'approved') throw new ServiceError(422, 'INVALID_STATUS', 'A request is approved or rejected.');
  return records.together(() => {
    const { order, line_ids } = billOf(service, request, account);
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
      reviewed_time: service.now(),
      accepted_alone: !account.signIn,
      order_id: order.id,
      line_ids,
    }) as GuestRequest;
  });
}
