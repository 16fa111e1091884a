/*
 * Sends an order while an earlier one has no answer yet, and counts under how many different ids
 * the requests went out. A faked fetch and a faked order list take the place of the service. Each
 * round writes an unanswered order into the tab's storage, fills the cart again and runs the real
 * tray and sendOrder, which has to leave the cart empty.
 */
import assert from 'node:assert/strict';
import { type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import type { CustomerOrderRow } from '../../shared/records';
import { mountCustomerOrders } from '../additions/follow-orders';
import { addItem } from '../choices/item-choice';
import { state } from '../frame/menu-state';
import { menuPage, smallMenu } from '../frame/small-menu.fixture';
import { visit } from '../frame/visit';
import { reviewCart } from '../tray/checkout-tray';
import { sendOrder } from './send-order';
import { orderedLine } from './sent-lines';

usePage(menuPage);

const HOUR = 3_600_000;
const [WATER, SOUP] = [1, 6];

test('after an order without an answer, the next one is sent once, though the list doesn’t have it yet', async t => {
  const posts: string[] = [];
  /** When the order was made that the service knows by the old id. */
  let made = 0;
  const fetch = async (url: string, { body }: RequestInit = {}) => {
    if (!url.endsWith('/orders')) return Response.json({});
    const { submission_id } = JSON.parse(String(body));
    posts.push(submission_id);
    const isOld = submission_id === 'lost';
    const create_time = isOld ? made : Date.now();
    return Response.json({ data: { public_id: isOld ? 'r1' : 'r2', status: 'pending_approval', create_time } });
  };
  (t as TestContext).mock.method(globalThis, 'fetch', fetch as typeof globalThis.fetch);
  let tell: (rows: CustomerOrderRow[], unpaid: null) => void = () => {};
  // The list stays empty however often it is read, so sendAfterLost finds r1 on it neither before
  // nor after, and create_time has to decide.
  const read = async () => tell([], null);
  const mount = async ({ onOrders }: { onOrders: typeof tell }) => {
    tell = onOrders;
    return 0;
  };
  const orders = { mount, confirm: read, refresh: async () => 0, reconnect() {}, progress: () => '' };
  Object.assign(globalThis, { NalvoCustomerOrders: orders });
  Object.assign(visit, { storePublicId: 'shop', tableCode: 'a3', guestQrToken: null });
  state.data = smallMenu({ table: { name: 'A3', code: 'a3' } as never });
  await mountCustomerOrders();

  // Water gives 0 > 5 hours, so it is old and goes out again under a second id; soup gives 1 hour
  // > 0, so it is new and one id is enough. Water has to come first: once noteSent has run, its
  // repeated line would pass for the lost one and no second id would follow.
  const cases: [lost: number, before: number, made: () => number, ids: number][] = [
    // The first one had arrived, and is on no list any more.
    [WATER, 5 * HOUR, () => Date.now() - 5 * HOUR, 2],
    // What was chosen instead of it has taken its id.
    [SOUP, HOUR, () => Date.now(), 1],
  ];
  for (const [dish, before, time, ids] of cases) {
    posts.length = 0;
    made = time();
    state.cart = [];
    addItem(dish);
    const record = { at: Date.now() - before, signature: '', payload: { lines: state.cart.map(orderedLine) } };
    Object.assign(record.payload, { submission_id: 'lost' });
    // The key has to be the one customerSubmissionTransport builds from visit, with guest in it
    // because no member is signed in.
    sessionStorage.setItem('kuvo.qr-submit.v2.shop.guest.a3', JSON.stringify(record));
    state.cart = [];
    addItem(WATER);
    await reviewCart();
    document.querySelector<HTMLInputElement>('#guest-checkout [name="guest_name"]')!.value = 'Rani';
    await sendOrder();
    assert.deepEqual([new Set(posts).size, state.cart.length], [ids, 0]);
  }
  Object.assign(globalThis, { NalvoCustomerOrders: undefined });
});
