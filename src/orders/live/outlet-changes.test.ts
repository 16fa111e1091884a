/*
 * Sends changes made elsewhere through handleOutletSync and followBillsInHand, and checks what the
 * page drops, reads again or leaves alone. A test sets up a bill, a view or a payment form, names
 * the service's answers by request, and then lets mocked timers and settled carry the change
 * through. The outcome is read from the state, the page and the requests that were sent. For a
 * register with a database of its own, a made-up POSBridge takes the part of the device and
 * records or answers its calls.
 */
import assert from 'node:assert/strict';
import { describe, type TestContext, test } from 'node:test';
import { answerRequests, refused, toasts } from '../../../tools/testing/main-page';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { billFace } from '../../register/ticket/open-bill';
import { draw, html } from '../../shared/page/html';
import type { OrderEvent } from '../../shared/records';
import { $ } from '../../shell/dom';
import { sendBillChange } from '../../shell/request/send-change';
import { page, state } from '../../shell/state';
import { connectOrderPush } from './connection';
import { settled, useLiveRegister } from './live.fixture';
import type { OrderPushStatus } from './order-push';
import { handleOutletSync } from './outlet-changes';
import { followBillsInHand } from './shown-bill';

const BILL = 'GET /api/orders/101';

describe('a change elsewhere', () => {
  const register = useLiveRegister();
  // Without fields, it is another user's change to order 101, the bill that the fixture has put in
  // hand.
  const change = (fields: Partial<OrderEvent> = {}) =>
    handleOutletSync({
      event_type: 'outlet.changed',
      store_id: 7,
      entity_type: 'order',
      order_id: 101,
      actor_user_id: 8,
      ...fields,
    });
  const useTimers = (t: TestContext) => t.mock.timers.enable({ apis: ['setTimeout'] });
  const pass = async (t: TestContext, ms: number) => {
    // Work is put off by timers and then waits for answers, so the clock has to move first and the
    // promises settle after it. Only setTimeout is mocked, which leaves settled its setImmediate.
    t.mock.timers.tick(ms);
    await settled();
  };
  // The form was opened for version 1 of the bill, and the answers in these tests bring later
  // ones. The face is what billFace makes of a bill: given that of the new bill, the form counts
  // as still up to date.
  const showPayment = (face = '') => {
    const form = html`<form id="payment-form" data-order="101" data-order-version="1" data-order-face="${face}"><button class="confirm-payment"></button></form>`;
    draw($('#modal-root')!, html`<div class="pos-checkout-screen"></div>`);
    draw($('.pos-checkout-screen')!, form);
  };

  test('of an order leaves the menu alone; any other has everything read again', t => {
    useTimers(t);
    const kept = (fields: Partial<OrderEvent>) => {
      // Two entries, one of the menu and one of orders, so the number left tells how far a change
      // reaches.
      state.cache = { 'items:7:': [], 'cashierOrders:7': [] };
      change(fields);
      return Object.keys(state.cache).length;
    };
    const of = (entity_type: string) => kept({ entity_type, order_id: null });
    // Orders and kitchen orders drop one entry, a table both, and a change in store 8 none.
    assert.deepEqual([of('order'), of('kitchen_order'), of('table'), kept({ store_id: 8 })], [1, 1, 0, 2]);
  });

  test('of members has them read again, and nothing else', () => {
    let report: ((status: OrderPushStatus) => void) | undefined;
    // Takes the place of the real factory and keeps the onState it is given, so the test can
    // report a status itself.
    const connect = (options: { onState: typeof report }) => {
      report = options.onState;
      return { connect: () => true, disconnect: () => undefined, reconnect: () => true };
    };
    Object.assign(globalThis, { NalvoOrderPush: { create: connect } });
    connectOrderPush();
    state.cache = { 'items:7:': [], 'members:7:': [] };
    // The catalog revision alone, without an event, has to drop the members while the items stay.
    report!({ status: 'live', store_id: 7, transport: 'sse', revision: { catalog: 5 } });
    assert.deepEqual(Object.keys(state.cache), ['items:7:']);
    // The controller and the global would otherwise live on into the tests that follow.
    page.orderPushController = null;
    Object.assign(globalThis, { NalvoOrderPush: undefined });
  });

  test('of what a ticket is charged has it priced again', t => {
    useTimers(t);
    const dropped = (entity_type: string) => {
      // Put back before each change, so a null afterwards comes from that change alone.
      state.cartPreview = { key: 'known', data: {} };
      change({ entity_type, order_id: null });
      return state.cartPreview === null;
    };
    // A payment changes what has been paid, not what the ticket costs, so its preview may stay.
    assert.deepEqual(['fee', 'sales_type', 'promotion', 'payment'].map(dropped), [true, true, true, false]);
  });

  test('of prices reaches the ticket while the view waits, once for several; one of orders has none', async t => {
    useTimers(t);
    state.route = 'pos';
    // Both changes fall into one wait of 120 ms, so the ticket is priced once for the two. The
    // order after them leaves the count at 1.
    for (const entity_type of ['item', 'promotion']) change({ entity_type, order_id: null });
    await pass(t, 120);
    assert.equal(register.priced, 1);
    change({ order_id: 55 });
    await pass(t, 120);
    assert.equal(register.priced, 1);
  });

  test("is counted on the office's bell, which had a bill that is paid by now", async t => {
    useTimers(t);
    Object.assign(state, { route: 'catalog', order: null });
    // The cached count and the bell both start at 1, so a 0 at the end can only come from the
    // answer.
    state.cache = { 'operational-notifications:7': { dashboard: { open_orders: 1 } } };
    $('#main-content')!.insertAdjacentHTML(
      'afterend',
      html`<button id="notification-button" data-count="1"><b class="count-badge">1</b></button>`,
    );
    const ends: (() => void)[] = [];
    // A request stays open until the test calls its entry in ends, and the length of ends is the
    // number of requests.
    const slow = () => new Promise(end => ends.push(() => end({ data: { open_orders: 0, low_stock: [] } })));
    answerRequests(t, { 'GET /api/dashboard': slow });
    // Five changes, each with time enough to send a request of its own; as the first is still
    // unanswered, no other goes out.
    for (let order = 0; order < 5; order++) {
      change({ entity_type: 'payment' });
      await pass(t, 120);
    }
    assert.equal(ends.length, 1, 'a slow line is left to what people wait for');
    ends[0]!();
    await settled();
    assert.equal($('#notification-button')!.dataset['count'], '0');
  });

  test('reaches the bill in hand, also when another order changes right after it', async t => {
    useTimers(t);
    const sent = answerRequests(t, { [BILL]: { data: savedOrder({ update_time: 2, guest_count: 6 }) } });
    change();
    // Less than the wait, so the change to order 55 comes while the one to 101 is pending and must
    // not take its place. Only 101 is asked for.
    await pass(t, 50);
    change({ order_id: 55 });
    await pass(t, 120);
    assert.deepEqual([sent.length, state.order?.guest_count], [1, 6]);
    // A bill that the service no longer knows is taken out of hand.
    answerRequests(t, { [BILL]: refused(404, 'NOT_FOUND') });
    change();
    await pass(t, 120);
    assert.equal(state.order, null);
  });

  test('that was made here leaves the bill open for the next one, and no late answer takes that back', async t => {
    useTimers(t);
    const inHand = savedOrder({ update_time: 2, guest_count: 3 });
    // Version of the answer, then the guests and the open operations expected. In hand is version
    // 2 with 3 guests: the same version and the older one change nothing, while version 3 brings
    // its 6 guests and closes the operations.
    const cases = [
      [2, 3, 101],
      [1, 3, 101],
      [3, 6, null],
    ] as const;
    for (const [update_time, guests, operations] of cases) {
      Object.assign(state, { order: inHand, cashierTableOrder: inHand, cashierTableOperations: 101 });
      // The older answer also says 6 guests, so it would show if it were taken.
      const guest_count = update_time === 2 ? 3 : 6;
      answerRequests(t, { [BILL]: { data: savedOrder({ update_time, guest_count }) } });
      change();
      await pass(t, 120);
      assert.deepEqual(
        [state.order?.guest_count, state.cashierTableOperations],
        [guests, operations],
        String(update_time),
      );
    }
  });

  test("is read for the device's copy, unless the floor reads it anyway", async t => {
    useTimers(t);
    // There is a copy on the device that has to be kept up to date.
    state.offlineMode.status = { snapshotAvailable: true } as typeof state.offlineMode.status;
    Object.assign(state, { order: null, route: 'pos' });
    const sent = answerRequests(t, { 'GET /api/orders/55': { data: savedOrder({ id: 55 }) } });
    // The reads add up over the rounds: 'orders' makes the first, 'tables' adds none, and
    // 'catalog' makes the second.
    for (const [view, reads] of [
      ['orders', 1],
      ['tables', 1],
      ['catalog', 2],
    ] as const) {
      state.posView = view;
      change({ order_id: 55 });
      await pass(t, 120);
      assert.equal(sent.length, reads, view);
    }
    // The fixture does not reset the offline mode, so this test does.
    state.offlineMode.status = null;
  });

  test('closes the payment of an old bill and says why, but never while the money is being taken', async t => {
    useTimers(t);
    const now = savedOrder({ update_time: 2 });
    answerRequests(t, { [BILL]: { data: now } });
    // Only its version is another: the register's own work has reached the service.
    showPayment(billFace(now));
    change();
    await pass(t, 120);
    assert.ok($('#payment-form'));

    showPayment();
    // The same change, but by user 3: the form stays, though its face is not that of the new bill.
    // By user 8, below, it has to go.
    change({ actor_user_id: 3 });
    await pass(t, 120);
    assert.ok($('#payment-form'));

    const confirm = $<HTMLButtonElement>('.confirm-payment')!;
    // A disabled button tells that the payment is under way. Closing the form now would take it
    // from under the cashier.
    confirm.disabled = true;
    change();
    await pass(t, 120);
    // However long it takes, the form waits; the closing is put off, not forgotten.
    await pass(t, 5000);
    assert.ok($('#payment-form'));
    confirm.disabled = false;
    // Within a quarter of a second after the button is free again, the form goes, and the reason
    // is given once.
    await pass(t, 250);
    assert.ok(!$('#payment-form'));
    assert.deepEqual(toasts(), ['M-101 changed on another register. The latest bill is now shown.']);
  });

  test('that closes a bill closes its payment and says so, though it has the same dishes for the same money', async t => {
    useTimers(t);
    // The form gets the face of this very bill, so comparing faces would find nothing new. It is
    // the status that has to close it.
    const cancelled = savedOrder({ update_time: 2, status: 'cancelled' });
    answerRequests(t, { [BILL]: { data: cancelled } });
    // Once by an event and once by looking at the bills directly; both ways must come to the same
    // end.
    for (const hear of [change, followBillsInHand]) {
      // With no bill in hand, only the form itself still names order 101.
      state.order = null;
      showPayment(billFace(cancelled));
      await hear();
      await pass(t, 120);
      assert.ok(!$('#payment-form'), hear.name);
    }
    // Both rounds may leave their toast, so equal texts are counted as one.
    assert.deepEqual([...new Set(toasts())], ['This table bill is already closed.']);
  });

  test("in the register's own database closes no payment for what this register has just done to the bill", async t => {
    // The result of the register's own work: version 2 with a new total, while the form still
    // carries version 1.
    const done = savedOrder({ update_time: 2, grand_total: 5000 });
    // The service has it by now.
    answerRequests(t, { [BILL]: { data: { ...done, update_time: 3 } } });
    // With that result in hand, the service's version 3 brings nothing new and the form stays.
    // With version 1 in hand the same answer is news, and the form closes.
    for (const [order, stays] of [
      [done, true],
      [savedOrder({ update_time: 1 }), false],
    ] as const) {
      state.order = order;
      showPayment();
      await followBillsInHand();
      assert.equal(!!$('#payment-form'), stays);
    }
  });

  test('that a main register has made itself closes no payment when the service announces it', async t => {
    Object.assign(register, { isLocal: true, isMain: true });
    state.offlineMode.status = { deviceId: 'till' };
    // One answer fits all actions here: a revision, and the order handed back as applied.
    const localPosData = async ({ order }: { order?: object }) => ({ revision: 4, applied: true, order });
    globalThis.POSBridge = { localPosData } as unknown as typeof globalThis.POSBridge;
    t.after(() => {
      globalThis.POSBridge = undefined;
      state.offlineMode.status = null;
    });
    const done = savedOrder({ update_time: 2, grand_total: 5000 });
    const served = { ...done, update_time: 3 };
    answerRequests(t, { [BILL]: { data: served } });
    for (const [order, stays] of [
      [done, true],
      [savedOrder({ update_time: 1 }), false],
    ] as const) {
      Object.assign(state, { order, posData: registerData({ orders: [served] }) });
      showPayment();
      // The origin is this device and the user is 3: the service is announcing the register's own
      // work to it.
      change({ origin_device_id: 'till', actor_user_id: 3 });
      await settled();
      // A second round, as the way through device, service and bill takes more turns than one
      // settled waits for.
      await settled();
      assert.equal(!!$('#payment-form'), stays);
    }
  });

  test('beside this register leaves a bill that was opened to add to: its first dish still knows the table', async t => {
    const asked = answerRequests(t, { [BILL]: { data: savedOrder({ update_time: 1 }) } });
    // An open bill with an empty cart: reading it now could lose what the first dish needs to
    // know. Once there is a dish, the bill is asked for as usual.
    Object.assign(state, { editingOrderId: 101, cart: [] });
    await followBillsInHand();
    assert.equal(asked.length, 0);
    state.cart = [{} as never];
    await followBillsInHand();
    assert.equal(asked.length, 1);
    Object.assign(state, { editingOrderId: null, cart: [] });
  });

  test('comes into a database of its own one order after another, each once; what fails comes by revision', async t => {
    useTimers(t);
    register.isLocal = true;
    state.offlineMode.status = { deviceId: 'till' };
    // Keeps the calls to the device in order, which is what this test is about.
    const device: string[] = [];
    let answer = () => {};
    const localPosData = async ({ action, order }: { action: string; order?: { id: number } }) => {
      device.push(`${action}${order ? ` ${order.id}` : ''}`);
      // The watermark hangs until the test answers, so changes can arrive while an order is being
      // read.
      if (action === 'watermark') await new Promise<void>(done => (answer = done));
      return action === 'watermark' ? { revision: 4 } : { applied: true, order };
    };
    globalThis.POSBridge = { localPosData } as unknown as typeof globalThis.POSBridge;
    t.after(() => {
      globalThis.POSBridge = undefined;
      state.offlineMode.status = null;
    });
    const order = (id: number) => ({ [`GET /api/orders/${id}`]: { data: savedOrder({ id }) } });
    const down = refused(500, 'DOWN');
    answerRequests(t, { ...order(1), ...order(2), 'GET /api/orders/3': down, 'PATCH /api/orders/2/lines': down });
    // Made by this device, so it leaves no trace in the list of calls.
    change({ order_id: 9, origin_device_id: 'till' });
    // Order 1 starts at once and the rest line up. The second 2 joins the one that is waiting,
    // while 1, already being read, is lined up again behind it.
    for (const order_id of [1, 2, 2, 1, 3]) change({ order_id });
    await settled();
    assert.deepEqual(device, ['watermark']);
    // One answer for each watermark: orders 1, 2, 1 and 3. Order 3 fails at the service, so it
    // never reaches the device, and the register catches up by revision instead.
    for (let round = 0; round < 4; round++) {
      answer();
      await settled();
    }
    // The first one changed once more while it was being read.
    assert.deepEqual(device, [
      'watermark',
      'remote-order 1',
      'watermark',
      'remote-order 2',
      'watermark',
      'remote-order 1',
      'watermark',
    ]);
    assert.equal(register.caughtUp, 1);

    // The change fails with an error that leaves open whether the service has made it, so the
    // event that follows is taken in, though it comes from this device.
    await sendBillChange({ id: 2 }, '/api/orders/2/lines', { method: 'PATCH', body: '{}' }).catch(() => undefined);
    change({ order_id: 2, origin_device_id: 'till' });
    await settled();
    answer();
    await settled();
    // The first seven calls belong to the part above.
    assert.deepEqual(device.slice(7), ['watermark', 'remote-order 2'], 'it never heard what became of its own change');

    // With the sign-in of this register, a lite one may have changed the bill.
    register.isMain = true;
    change({ order_id: 9, origin_device_id: 'till' });
    await settled();
    // Seven calls and two more, then the watermark for order 9: the same event that was passed
    // over at the start is now taken in.
    assert.equal(device.length, 10);
  });
});
