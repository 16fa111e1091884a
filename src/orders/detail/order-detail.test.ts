/*
 * Draws the order dialog in a test page with requests answered by the test, then reads buttons,
 * amounts and texts back from the DOM. Before each test the page and the shared `state` are set up
 * as a register with all the rights used here; a test that needs the office changes the route
 * before it opens the order. Two tests skip the dialog and call the history markup and the event
 * labels directly. The upload tests share `proofOf`, which returns while the upload may still be
 * running, so they wait for its effects.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import { html } from '../../shared/page/html';
import type { Order } from '../../shared/records';
import { modal } from '../../shell/dialogs/dialogs';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { eventLabel } from './event-texts';
import { viewOrder } from './order-detail';
import { orderHistoryMarkup } from './order-history';

const cash = { id: 1, method: 'cash', payment_method_name: 'Tunai', amount: 36_000, status: 'paid' } as const;

describe("an order's details", () => {
  usePage(MAIN_PAGE);
  const buttons = () => $$('.modal-foot button').map(({ textContent }) => textContent.trim());

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    const all = { read: true, create: true, update: true };
    state.boot = sessionOf({ permissions: { orders: all, payments: all, pos: all, cogs: all } });
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'sale', cache: {}, order: null });
  });
  // `state` is one object shared by the whole program, so what these tests put there is taken out
  // again.
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', order: null, cache: {} }));

  const open = async (t: Parameters<typeof answerRequests>[0], order: Order) => {
    answerRequests(t, { [`GET /api/orders/${order.id}`]: { data: order } });
    await viewOrder(order.id);
  };

  test('the register looks at an order without taking it in hand, and offers what can be done', async t => {
    const inHand = savedOrder({ id: 5 });
    state.order = inHand;
    await open(t, savedOrder({ cogs_total: 9 }));
    // Strict equality on objects compares identity: the very bill in hand must still be there, not
    // a copy of it.
    assert.equal(state.order, inHand);
    assert.deepEqual(buttons(), ['Close', 'Cancel order', 'Print order…', 'Take payment']);
    assert.doesNotMatch($('.order-detail')!.textContent, /COGS/);
    // Given away means a paid status with a `paid_total` of 0. The sum alone would still offer
    // 'Cancel order', so it is `isPaidOrder` that has to hold the button back.
    const free = { ...cash, amount: 0, method: 'free' } as Order['payments'][number];
    await open(t, savedOrder({ grand_total: 0, payments: [free], paid_total: 0, status: 'paid' }));
    assert.ok(!buttons().includes('Cancel order'), 'it was given away');
  });

  test('the office sees costs, and changes nothing', async t => {
    state.route = 'orders';
    // The badge must read Paid although `status` says 'completed' and `paid_total` is 0.005 below
    // the 36_000 in cash: it is worked out from the amounts, by way of `covers`.
    await open(t, savedOrder({ cogs_total: 9000, payments: [cash], paid_total: 35_999.995, status: 'completed' }));
    assert.deepEqual(buttons(), ['Close', 'Email invoice', 'Print order…']);
    assert.equal($('.detail-status .badge')!.textContent, 'Paid');
    assert.match($('.bill-summary')!.textContent, /COGSRp9\.000/);
  });

  test('what the bill adds up from is all there', async t => {
    // With a tax of 990 that is all inside the prices, one row marked as included is enough. With
    // 1_060 there are 70 on top of them, so the included 990 gets a row of its own.
    const bill = async (tax_total: number) => {
      await open(t, savedOrder({ tax_total, included_tax_total: 990, rounding_adjustment: -93 }));
      return $('.bill-summary')!.textContent;
    };
    assert.match(await bill(990), /Tax · IncludedRp990.*Rounding-Rp93.*Total/s);
    // On the service fee it comes on top.
    assert.match(await bill(1060), /TaxRp1\.060.*Tax included in pricesRp990/s);
  });

  // The same history and unsent items are drawn twice, first without and then with a cancellation,
  // to show that it is the cancellation that hides them. The reason '<i>' also proves that
  // recorded text is escaped.
  test('a cancelled order tells of that alone', () => {
    const history = [{ event_type: 'paid_order_reopened', time: 5 }];
    const told = { history, legacy_unsubmitted_items: [{ event_id: 1, quantity: 1, item_name: 'Teh' }] };
    assert.match(orderHistoryMarkup(savedOrder(told)), /Saved unsubmitted items.*Paid order reopened/s);
    const cancellation = { changes: [], kind: 'after_payment' as const, reason: '<i>', paid_before: 12_000 };
    const shown = orderHistoryMarkup(savedOrder({ ...told, cancellation }));
    assert.match(shown, /After payment.*&lt;i&gt;.*Rp12\.000/s);
    assert.doesNotMatch(shown, /reopened|unsubmitted/);
  });

  test('events have names', () => {
    const cases: [object, string][] = [
      [{ event_type: 'legacy_operation_history', operation_kind: 0 }, 'Previous order activity'],
      [{ event_type: 'legacy_operation_history' }, 'Previous activity'],
      [{ event_type: 'legacy_payment_snapshot', source_payment_status: -1 }, 'Previous unsuccessful payment attempt'],
      [{ event_type: 'legacy_payment_snapshot' }, 'Previous payment confirmation'],
      [{ event_type: 'constructor_like', status: 'returned' }, 'Item returned'],
      [{ event_type: 'other' }, 'Item removed'],
    ];
    // The empty type and time 0 only fill in required fields; each case's own values come later in
    // the spread and win.
    for (const [event, name] of cases) assert.equal(eventLabel({ event_type: '', time: 0, ...event }), name);
  });

  const proofOf = async (t: Parameters<typeof answerRequests>[0], answer: () => Promise<object>) => {
    const order = savedOrder({ channel: 'delivery', payment_proof: { byte_size: 65_000 } });
    answerRequests(t, {
      'GET /api/orders/101': { data: order },
      'GET /api/cashier-profile': { data: { behavior: { delivery_payment_proof_enabled: true } } },
      'POST /api/orders/101/payment-proof': answer,
    });
    await viewOrder(101);
    const chooser = $<HTMLInputElement>('#payment-proof-file')!;
    // A script can't put a made-up list of files or a file name into a file input, so both
    // properties are replaced on the element. `value` stays writable because the upload code has
    // to be able to clear it.
    Object.defineProperty(chooser, 'files', { value: [new File(['x'], 'proof.png', { type: 'image/png' })] });
    Object.defineProperty(chooser, 'value', { value: 'proof.png', writable: true });
    chooser.dispatchEvent(new Event('change'));
    return chooser;
  };

  test('a picture that did not get through can be chosen again', async t => {
    // The first answer never arrives at all, the second is a web page where data was expected, as
    // from a network that wants a sign-in first. Each has its own message.
    const cases: [answer: () => Promise<object>, told: RegExp][] = [
      [() => Promise.reject(new TypeError('Failed to fetch')), /cannot be reached/],
      [async () => new Response('<html>Sign in to this Wi-Fi'), /Upload failed/],
    ];
    for (const [answer, told] of cases) {
      const chooser = await proofOf(t, answer);
      assert.equal($('.payment-proof img')!.getAttribute('src'), '/api/orders/101/payment-proof');
      await until(() => !chooser.disabled);
      // An input that kept its value would fire no `change` when the same picture is chosen again,
      // so it must be emptied after a failure.
      assert.equal(chooser.value, '');
      assert.match($('#payment-proof-status')!.textContent, told);
    }
    assert.ok(!toasts().includes('Payment proof saved.'));
  });

  test('a picture that has arrived leaves alone what was begun meanwhile', async t => {
    // Does nothing until the upload request has been made; from then on it lets the held answer
    // through. That leaves room to open another dialog between sending and arrival.
    let arrive = () => {};
    await proofOf(t, () => new Promise(done => (arrive = () => done({ data: {} }))));
    modal({ title: 'Payment', body: html`<p id="payment"></p>` });
    arrive();
    await until(() => toasts().length);
    assert.deepEqual(toasts(), ['Payment proof saved.']);
    // Redrawing the order after the upload would have replaced the payment dialog. The toast may
    // appear, but the dialog has to survive it.
    assert.ok($('#payment'));
  });
});
