/*
 * Feeds made-up events to handleOrderPush and announceCall and reads the outcome from
 * page.orderPushBannerState and the toasts. The time is mocked, so the delayed second look at an
 * order that is being sent happens only when a test ticks the clock. The module under test
 * remembers announced requests and placed orders from one test to the next, which is why the tests
 * use ids of their own.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { savedOrder } from '../../../tools/testing/register-data';
import { html } from '../../shared/page/html';
import type { OrderEvent, SplitBills } from '../../shared/records';
import { setOrderPushPreference } from '../../shell/alerts/order-alert-preferences';
import { closeModal, isDialogOpen, modal } from '../../shell/dialogs/dialogs';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { useLiveRegister } from './live.fixture';
import { announceCall, handleOrderPush, notePlacedHere, noticeOf, whileSplitting } from './order-events';

describe('an order that arrives', () => {
  useLiveRegister();
  // Banners go by themselves, and views are drawn anew a little later.
  beforeEach(() => mock.timers.enable({ apis: ['setTimeout'] }));
  afterEach(() => mock.timers.reset());
  const event = (fields: Partial<OrderEvent> = {}): OrderEvent => ({
    event_type: 'order.created',
    store_id: 7,
    order_id: 5,
    order_number: 'SO-5',
    item_count: 2,
    ...fields,
  });
  // The banner is emptied first, so true means that this very event has raised one, at once and
  // not after a delay.
  const announced = (fields: Partial<OrderEvent>) => {
    page.orderPushBannerState = null;
    handleOrderPush(event(fields));
    return page.orderPushBannerState !== null;
  };
  // A guest's request has no order yet. Its public id is what makes it known, so an id that was
  // used in one test is old news in the next.
  const request = (id: string): Partial<OrderEvent> => ({
    event_type: 'qr.requested',
    order_id: null,
    request_id: 1,
    request_public_id: id,
  });

  test('is announced once, where it belongs', () => {
    // The rows build on each other: 'a' is news once, so neither its repetition nor the order that
    // was approved from it by itself is announced. 'b' was never asked for here, so its approved
    // order is the first news of it.
    const cases: [Partial<OrderEvent>, expected: boolean][] = [
      [{}, true],
      [{ store_id: 8 }, false],
      [request('a'), true],
      [request('a'), false],
      [{ qr_request_public_id: 'a', qr_auto_approved: true }, false],
      [{ qr_request_public_id: 'b', qr_auto_approved: true }, true],
    ];
    for (const [fields, expected] of cases) assert.equal(announced(fields), expected, JSON.stringify(fields));
    // Away from the register a request is dropped before it is remembered, so 'c' is still news
    // once the register is open.
    state.route = 'orders';
    assert.equal(announced(request('c')), false);
    state.route = 'pos';
    assert.equal(announced(request('c')), true);
  });

  test('is no news where it was placed, until others add to it', () => {
    notePlacedHere(6);
    assert.equal(announced({ order_id: 6 }), false);
    mock.timers.reset();
    // Ten seconds on, the five in which news of order 6 counts as its own are over.
    mock.timers.enable({ apis: ['setTimeout', 'Date'], now: Date.now() + 10_000 });
    assert.equal(announced({ order_id: 6, event_type: 'order.updated' }), true);
    // While an order is being sent, order 7 may turn out to be that one, so it is held back, not
    // dropped. By the time of the second look it has been noted as placed here, and stays silent.
    state.submittingOrder = true;
    assert.equal(announced({ order_id: 7 }), false);
    notePlacedHere(7);
    assert.equal(announced(request('meanwhile')), true, 'a guest’s order never is one’s own');
    page.orderPushBannerState = null;
    state.submittingOrder = false;
    mock.timers.tick(1000);
    assert.equal(page.orderPushBannerState, null);
  });

  test('is no news to whoever splits a bill, however late the answer comes', async () => {
    // Keeps the resolver, so the test decides when the reply to the split comes.
    let answer!: (reply: { data: SplitBills }) => void;
    const split = whileSplitting(new Promise<{ data: SplitBills }>(done => (answer = done)));
    assert.equal(announced({ order_id: 9 }), false);
    // Longer than the five seconds for own news: these count from the reply that names bill 9, not
    // from its event.
    mock.timers.tick(8000);
    answer({ data: { source: savedOrder(), separated: savedOrder({ id: 9 }) } });
    await split;
    mock.timers.tick(1000);
    assert.equal(page.orderPushBannerState, null);
  });

  test('lets a payment go on: only a guest is told of there, the rest is afterwards', () => {
    modal({ title: 'Take payment', body: html`` });
    const { hash } = location;
    // A request gets through an open payment as an urgent toast; orders 8 wait until the dialog
    // has closed.
    assert.equal(announced(request('pay')), true);
    assert.equal(announced({ order_id: 8 }), false);
    assert.equal(announced({ order_id: 8, qr_request_id: 1 }), false, 'a colleague has accepted it');
    const notice = $('#toast-stack .order-push-alert.urgent')!;
    assert.match(notice.title, /^New QR order/);
    notice.click();
    // The click takes the notice away but must neither close the payment nor lead to another page.
    assert.deepEqual([notice.isConnected, isDialogOpen(), location.hash], [false, true, hash]);
    announceCall('waiter_call', { id: 1, status: 'pending', table_name: 'B5', create_time: 1 });
    assert.equal($('#toast-stack .order-push-alert')?.title, 'Waiter calls: B5');
    closeModal();
    assert.equal(page.orderPushBannerState!.event.event_type, 'guest.called', 'a guest who waits comes first');
    modal({ title: 'Take payment', body: html`` });
    assert.equal(announced({ order_id: 8 }), false);
    // Even a minute behind the dialog does not lose the news of order 8: closing the payment
    // brings it up.
    mock.timers.tick(60_000);
    closeModal();
    assert.equal(page.orderPushBannerState!.event.order_id, 8);
  });

  test('says nothing where alerts are off', () => {
    setOrderPushPreference('enabled', false);
    state.cache = { 'cashierOrders:7': [] };
    assert.equal(announced({}), false);
    // The cached orders are still there, since the preference is checked before they are dropped.
    assert.equal(Object.keys(state.cache).length, 1);
    setOrderPushPreference('enabled', true);
  });

  test("a guest's order is quiet once a cashier has accepted it", () => {
    assert.equal(announced(request('d')), true);
    assert.ok($('.order-push-alert'));
    // Accepting is handled ahead of the preference, so an alert that is already showing goes away
    // even with alerts turned off.
    setOrderPushPreference('enabled', false);
    handleOrderPush(event({ qr_request_id: 1, qr_request_public_id: 'd' }));
    assert.equal($('.order-push-alert'), null);
  });

  test('is told in a line', () => {
    // Parts that are missing leave no separator behind: without a table, the number is followed
    // directly by the count. A request shows neither order number nor amount.
    const cases: [Partial<OrderEvent>, title: string, body: RegExp][] = [
      [{ channel: 'pickup', grand_total: 75_000 }, 'New Pickup order', /^SO-5 · 2 item\(s\) · Rp\s?75\.000$/],
      [{ event_type: 'order.updated', table_name: 'A3' }, 'Items added · SO-5', /^SO-5 · A3 · 2 item/],
      [{ ...request('e'), customer_name: 'Rani' }, 'New QR order', /^Rani · 2 item\(s\) · Awaiting cashier approval$/],
    ];
    for (const [fields, title, body] of cases) {
      const notice = noticeOf(event(fields));
      assert.equal(notice.title, title);
      assert.match(notice.body, body);
    }
  });
});
