/*
 * Turns the logged changes of one outlet into the events that its stream carries. Changes are
 * first gathered into histories, one for each pair of record and device, and each history then
 * yields one or two events. Records are read as they stand now, so an event tells the present
 * state even if the change is older. The ids given to the events are the places from which a
 * listener can go on.
 */
import { countOf } from '../../../src/shared/quantity';
import type { OrderEvent, Store } from '../../../src/shared/records';
import type { OrderRow } from '../bills';
import type { Row } from '../demo/demo-business';
import type { Service } from '../service';
import type { Change } from '../store/change-log';
import { followedRecords, typesOf } from './followed-records';
import type { GuestRequest } from './guest-requests';

/** One event of an outlet's stream. */
export interface OutletEvent {
  /** Where to go on after it; none for what can be missed. */
  id?: string;
  event: OrderEvent['event_type'] | 'revision';
  data: object;
}

type Outlet = Store & Row;

/** Where the outlet's data stands. */
export function revisionsOf({ changes }: Service, { id, company_id }: Outlet): { catalog: number; orders: number } {
  const last = (counter: 'catalog' | 'orders') =>
    changes.revision({ company: company_id!, store: id, types: typesOf(counter) });
  return { catalog: last('catalog'), orders: last('orders') };
}

/** What registers hear of these changes: each record once, as it is now. */
export function eventsOf(service: Service, outlet: Outlet, changes: Change[]): OutletEvent[] {
  const revision = revisionsOf(service, outlet);
  const histories = new Map<string, Change[]>();
  for (const change of changes) {
    // A record changed from two devices gives two histories, since an event names a single
    // origin_device_id.
    const key = [change.type, change.record_id, change.device_id].join(' ');
    const history = histories.get(key) ?? [];
    // The newest changes last, also among the records.
    histories.delete(key);
    // A Map leaves a key at its first place when it is set again; only after the delete does it
    // move to the end.
    histories.set(key, [...history, change]);
  }
  return [...histories.values()].flatMap(history => {
    // An order created at revision 7 and changed at 9 gives two events, with the ids "6.1" and
    // "9". Only the last one carries the plain revision.
    const [before, last] = [history[0]!.revision - 1, history.at(-1)!.revision];
    const events = tellingOf(service, outlet, history, revision);
    // Who has heard only the first of them gets all again.
    return events.map((event, index) => {
      if (event.event === 'revision') return event;
      return { id: index === events.length - 1 ? `${last}` : `${before}.${index + 1}`, ...event };
    });
  });
}

function tellingOf(service: Service, { id: store_id }: Outlet, history: Change[], revision: object): OutletEvent[] {
  // The newest change speaks for the whole history: if two users worked on one device, the later
  // one is named.
  const { type, record_id, user_id, device_id, action } = history.at(-1)!;
  // Changes must be of followed types; another type has no entry here and would throw.
  const { entity } = followedRecords[type]!;
  // Each sale moves a stock: that alone is no reason to read a menu again.
  const isCount = history.every(({ action }) => action === 'counted');
  if (!entity || isCount) return [{ event: 'revision', data: { store_id, revision } }];
  const origin = { store_id, actor_user_id: user_id, ...(device_id && { origin_device_id: device_id }) };
  const record = { entity_type: entity, entity_id: record_id, action };
  // What is passed as more is spread last, so it can replace the logged action, as the status of
  // an answered request does.
  const changed = (more: object): OutletEvent => ({
    event: 'outlet.changed',
    data: { ...origin, revision, ...record, ...more },
  });

  if (type === 'qr-requests') {
    const request = service.records.get<GuestRequest>(type, record_id);
    if (request?.status !== 'pending') return [changed({ action: request?.status })];
    return [{ event: 'qr.requested', data: { ...origin, ...requestFields(request) } }];
  }
  if (type !== 'orders') return [changed({})];
  const order = service.records.get<OrderRow>(type, record_id);
  // An order that can't be found has no news, and only outlet.changed goes out.
  const news = order && newsOf(history);
  const told = news ? [{ ...news, data: { ...origin, ...orderFields(order), ...news.data } }] : [];
  return [...told, changed({ order_id: record_id })];
}

/** A new order, or items that came onto a bill, are announced as well. */
function newsOf(history: Change[]): OutletEvent | undefined {
  // Creation wins over added items: the item_count of the order, read now, includes them already.
  if (history.some(({ action }) => action === 'created')) return { event: 'order.created', data: {} };
  const added = history.filter(({ action }) => action === 'items-added');
  if (!added.length) return undefined;
  const added_item_count = added.reduce((count, { detail }) => count + Number(detail.added_item_count), 0);
  return { event: 'order.updated', data: { added_item_count } };
}

function orderFields(order: OrderRow): object {
  const { id, order_number, channel, status, grand_total, table_name, create_time, update_time, lines } = order;
  // reviewGuestRequest writes these onto the order, so a second request accepted onto the same
  // bill replaces those of the first.
  const { qr_request_id, qr_request_public_id, qr_auto_approved, qr_submitted_time } = order as Row;
  return {
    order_id: id,
    order_number,
    channel,
    status,
    grand_total,
    table_name,
    create_time,
    update_time,
    item_count: lines.reduce((count, line) => count + countOf(line), 0),
    qr_request_id,
    qr_request_public_id,
    qr_auto_approved,
    qr_submitted_time,
  };
}

function requestFields({ id, public_id, channel, table_name, guest_name, create_time, items }: GuestRequest): object {
  return {
    request_id: id,
    request_public_id: public_id,
    channel,
    table_name,
    customer_name: guest_name,
    create_time,
    item_count: items.reduce((count, { quantity }) => count + quantity, 0),
  };
}
