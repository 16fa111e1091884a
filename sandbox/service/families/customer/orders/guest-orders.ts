/*
 * Serves the public routes through which a guest's phone sends orders to one store, follows them
 * and calls for service. A sent order is kept as a `qr-requests` row, and once it has become a row
 * in `orders` the request's `order_id` ties the two together. `followedOrders` is what the guest
 * reads, and the same view decides whether a next order may be taken. The event stream carries no
 * order data: it compares successive reads as text and sends only the name of an event.
 */
import { randomUUID } from 'node:crypto';
import type { Context } from 'hono';
import { type SSEStreamingApi, streamSSE } from 'hono/streaming';
import type { PlacedOrder } from '../../../../../src/shared/requests/service/guests';
import type { OrderRow } from '../../../bills';
import { isOpenCompany } from '../../../company-access';
import { forgetGuest, guestOf } from '../../../guest-browser';
import { acceptIfWanted, type GuestRequest, rehearse } from '../../../live/guest-requests';
import { visitingMember } from '../../../member-visits';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes, type RequestContext, type Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { publicStore } from '../menu/public-menu';
import { followedOrders, openOrderOf } from './followed-orders';
import { type AskedOrder, requestOf } from './guest-order';

const HEARTBEAT_MS = 10_000;
const SUBMITTED = 'guest-submission';
const BASE = '/api/public/store/:publicId';

type GuestContext = Context<RequestContext>;

/** What guests order with their own phones, and how they follow it. */
export const guestOrders: Family = service =>
  newRoutes()
    .post(`${BASE}/orders`, async c => {
      const data = submit(service, c, (await bodyFields(c)) as AskedOrder);
      c.status(201);
      return { data };
    })
    .get(`${BASE}/qr-requests/:id`, c => {
      const request = ownRequest(service, c);
      // A request that has no order yet looks for id 0, and is then answered with its status
      // alone.
      const order = service.records.get<OrderRow>('orders', request.order_id ?? 0);
      const made = order && {
        public_id: order.public_id!,
        order_number: order.order_number,
        create_time: order.create_time,
      };
      return { data: { status: request.status, ...(made && { order: made }) } };
    })
    .get(`${BASE}/my-orders`, c => ordersReader(service, c)())
    .get(`${BASE}/my-orders/events`, c => {
      const store = publicStore(service, c);
      const isOpen = () => isOpenCompany(service.records, store.company_id);
      // Store and guest are settled before the stream starts, so an error thrown here still
      // becomes an ordinary error answer.
      const orders = ordersReader(service, c);
      const read = () => JSON.stringify(orders());
      return streamSSE(c, stream => tell(service, stream, read, isOpen));
    })
    .post(`${BASE}/my-orders/forget`, c => {
      forgetGuest(c);
      return c.body(null, 204);
    })
    .post(`${BASE}/service-call`, async c => {
      const { records } = service;
      const store = publicStore(service, c);
      const { kind, order_public_id } = await bodyFields(c);
      const order = openOrderOf(service, store.id, guestOf(c), order_public_id);
      // Another kind is refused just like an order that isn't open for this guest.
      if (!order || (kind !== 'waiter_call' && kind !== 'payment_notice')) throw notFound('This order');
      const { order_number, table_name = '' } = order;
      // The search and the new row share these fields. A waiter call and a payment notice for the
      // same order can therefore wait side by side, and once a notice is no longer pending the
      // next call makes a new one.
      const notice = { kind, order_number, status: 'pending' };
      // Who calls twice is one guest who waits.
      if (!records.first('guest-notices', { store: store.id, where: notice }))
        records.create('guest-notices', {
          company_id: store.company_id,
          store_id: store.id,
          ...notice,
          table_name,
          message: kind === 'waiter_call' ? 'Call waiter' : 'Request bill / payment',
          acknowledged_time: null,
        });
      c.status(201);
      return {};
    });

/**
 * Settles store and guest once and returns a function that reads anew at each call: the plain
 * route calls it once, the stream at each change.
 */
function ordersReader(service: Service, c: GuestContext) {
  const [store, guest] = [publicStore(service, c), guestOf(c)];
  return () => followedOrders(service, store.id, guest);
}

/** Keeps an order once, however often the phone sends it, and answers each time the same. */
function submit(service: Service, c: GuestContext, asked: AskedOrder): PlacedOrder {
  const { records, values } = service;
  const store = publicStore(service, c);
  const [guest, member] = [guestOf(c), visitingMember(service, c, store)];
  const id = String(asked.submission_id ?? '');
  // A missing id becomes an empty text and fails here too: only 48 lower-case hexadecimal digits
  // pass.
  if (!/^[\da-f]{48}$/.test(id)) throw new ServiceError(422, 'SUBMISSION_ID', 'This order has no id.');
  return records.together(() => {
    // With the store in the key, the same submission id sent to two stores makes two orders.
    const key = `${store.id} ${id}`;
    const known = values.get<PlacedOrder>(SUBMITTED, key);
    // This has to come before `targetOf`: when the phone sends again, its first order may be the
    // one awaiting approval, and the repeat would be refused with 409.
    if (known) return known;
    const target = targetOf(service, store.id, guest, asked.target_order_public_id);
    const language = c.req.header('Accept-Language');
    const request = requestOf(service, asked, { store, member, target, language });
    const kept = { ...request, guest, public_id: randomUUID(), status: 'pending' as const };
    // From here on `sent` counts, not `kept`: accepting may have changed the status and set
    // `order_id`, and both the next step and the reply depend on that.
    const sent = acceptIfWanted(service, records.create('qr-requests', kept) as GuestRequest);
    if (sent.status === 'pending') rehearse(service, sent);
    const reply = replyOf(service, sent);
    // What is kept is the reply, not the order, so a repeat gets the first answer even if the
    // order has moved on since.
    values.set(SUBMITTED, key, reply);
    return reply;
  });
}

/** One order after the other: what is open comes first, also when the phone hasn't heard of it yet. */
function targetOf(service: Service, store: number, guest: string, id: unknown): OrderRow | undefined {
  const { data, unpaid_order } = followedOrders(service, store, guest);
  // An order awaiting approval blocks additions to a bill as well as new orders, so this comes
  // before looking at `id`.
  if (data.some(({ status }) => status === 'pending_approval'))
    throw new ServiceError(409, 'ORDER_WAITS', 'Your last order is still awaiting cashier approval.');
  if (!id && unpaid_order) throw new ServiceError(409, 'ORDER_UNPAID', 'Pay this bill before starting a new order.');
  const target = id ? openOrderOf(service, store, guest, id) : undefined;
  // Being open isn't enough: the bill must also be among those this guest follows, and still take
  // items.
  if (id && !data.some(row => row.public_id === id && row.can_add_items))
    throw new ServiceError(409, 'ORDER_CLOSED', 'This bill is no longer available for additions.');
  return target;
}

/**
 * Until there is an order, `public_id` is that of the request; afterwards it is the order's.
 * `create_time` is the request's in both cases.
 */
function replyOf(service: Service, { public_id, order_id, create_time }: GuestRequest): PlacedOrder {
  const order = service.records.get<OrderRow>('orders', order_id ?? 0);
  if (!order) return { public_id, status: 'pending_approval', create_time };
  const { order_number, grand_total, status, outstanding } = order;
  const payment_status = outstanding ? 'unpaid' : 'paid';
  return { public_id: order.public_id!, status, order_number, grand_total, payment_status, create_time };
}

function ownRequest(service: Service, c: GuestContext): GuestRequest {
  // The guest is part of the search, so the id of somebody else's request is answered as not
  // found.
  const where = { public_id: c.req.param('id') ?? '', guest: guestOf(c) };
  const request = service.records.first<GuestRequest>('qr-requests', { store: publicStore(service, c).id, where });
  if (!request) throw notFound('This request');
  return request;
}

/** Says that something changed, as long as the outlet is open; the page reads what. */
async function tell(
  { changes, streams }: Service,
  stream: SSEStreamingApi,
  read: () => string,
  isOpen: () => boolean,
): Promise<void> {
  let last = read();
  // Does nothing until the promise below puts the real one in its place. The follower looks `end`
  // up when it runs, so it gets the later one.
  let end = () => {};
  const say = async (event: string) => {
    if (!streams.isSilent) await stream.writeSSE({ event, data: '{}' });
  };
  streams.add(stream);
  await say('connected');
  const stopFollowing = changes.follow(() => {
    if (!isOpen()) return end();
    // While the streams are silent `last` stays as it was, so the first change after the silence
    // is compared with what was last told.
    const news = streams.isSilent ? last : read();
    if (news === last) return;
    last = news;
    void say('orders.changed');
  });
  // The stream stays open only while this promise is pending; `end` stops the heartbeat and the
  // following before it resolves.
  await new Promise<void>(done => {
    const heartbeat = setInterval(() => void say('heartbeat'), HEARTBEAT_MS);
    end = () => {
      clearInterval(heartbeat);
      stopFollowing();
      done();
    };
    // The phone may have gone while 'connected' was being written, and then there is no abort left
    // to wait for.
    if (stream.aborted) end();
    else stream.onAbort(end);
  });
}
