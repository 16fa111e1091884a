/*
 * Drives the reopening form on a drawn main page, with the service's answers and the admin's
 * approval played by doubles. Each test opens the form for order 101 and submits it through
 * `confirm`, then looks at the requests sent, the notices, the complaint in the form and the ids
 * in `reopened`. The last one checks the button alone. The state is shared by the module, so it is
 * set before each test and emptied at the end.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import type { Order } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { openPaidOrderReopen } from './order-reopen';
import { paidOrderReopenButton } from './reopen-button';

const hour = 3_600_000;
/**
 * Within its time limit by an hour unless a test says otherwise, so that only the overridden field
 * decides the outcome.
 */
const paid = (more: Partial<Order> = {}) =>
  savedOrder({ status: 'completed', reopen_policy: { eligible: true, expires_time: Date.now() + hour }, ...more });
/**
 * Fails as a fetch without a connection does: the sender can't tell whether the service did the
 * work.
 */
const lost = () => Promise.reject(new TypeError('Failed to fetch'));

describe('reopening a paid order', () => {
  usePage(MAIN_PAGE);
  let reopened: number[];
  let approve: () => Promise<{ token: string; store_id: number; user_id: number }>;

  beforeEach(() => {
    reopened = [];
    // A test may replace this later: the double calls `approve` through a function, so it takes
    // whatever is set at that moment.
    approve = async () => ({ token: 'leave', store_id: 7, user_id: 3 });
    connectAllBut({
      ticket: { requestPosAdminApproval: (() => approve()) as never },
      workspace: { showReopenedOrder: ({ id }) => void reopened.push(id) },
    });
    drawMainPage();
    const all = { read: true, update: true };
    state.boot = sessionOf({ permissions: { orders: all, pos: all } });
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'orders', cache: {} });
    state.offlineMode.active = false;
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  async function confirm(reason: string): Promise<void> {
    $<HTMLTextAreaElement>('[name="reason"]')!.value = reason;
    $<HTMLInputElement>('[name="agreed"]')!.checked = true;
    $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // Submitting goes on after the event returns. Without this wait the assertions would run
    // before the answer has come.
    await until(() => !$('.modal[aria-busy]'));
  }
  const complaint = () => $('.form-failure:not([hidden])')?.textContent;

  test('is sent once, and without an answer the order tells whether it is open again', async t => {
    const now = paid({ status: 'confirmed', update_time: 2000 });
    // The first read fills the form with the paid order; the read after the lost answer finds it
    // confirmed, which proves that the reopening arrived.
    const orders = [paid(), now];
    const sent = answerRequests(t, {
      'GET /api/orders/101': () => ({ data: orders.shift() ?? now }),
      'POST /api/orders/101/reopen': lost,
    });
    await openPaidOrderReopen(101);
    await confirm('Tamu menambah kopi');
    assert.deepEqual(reopened, [101]);
    // The lost answer must not lead to a second POST.
    assert.equal(sent.filter(({ request }) => request.startsWith('POST')).length, 1);
    assert.match(toasts().at(-1)!, /^Order reopened\./);
  });

  test('leaves whoever has gone on to the next guest in their view', async t => {
    t.after(() => {
      location.hash = '';
    });
    answerRequests(t, {
      'GET /api/orders/101': { data: paid() },
      'POST /api/orders/101/reopen': () => {
        // Moves to another screen while the request is under way, so the success is announced but
        // the reopened order is not shown.
        location.hash = '#pos/catalog';
        return { data: paid({ status: 'confirmed' }) };
      },
    });
    await openPaidOrderReopen(101);
    await confirm('Tamu menambah kopi');
    assert.deepEqual(reopened, []);
    assert.match(toasts().at(-1)!, /^Order reopened\./);
  });

  test('a short reason, a closed question and a refusal leave the order paid and the form open', async t => {
    const sent = answerRequests(t, {
      'GET /api/orders/101': { data: paid() },
      'POST /api/orders/101/reopen': refused(409, 'ORDER_CHANGED', 'This bill changed.'),
    });
    await openPaidOrderReopen(101);
    // Six characters with the spaces, but two once trimmed, which is below the shortest of three.
    await confirm('  ab  ');
    assert.equal(complaint(), 'Enter a reopening reason between 3 and 500 characters.');
    approve = () => Promise.reject(new CodedError('ADMIN_APPROVAL_CANCELLED', 'Cancelled'));
    await confirm('Salah bayar');
    // A cancelled approval ends the attempt without a complaint, and the one from the short reason
    // is gone as well.
    assert.equal(complaint(), undefined);
    approve = async () => ({ token: 'leave', store_id: 7, user_id: 3 });
    await confirm('Salah bayar');
    assert.equal(complaint(), 'This bill changed.');
    // The version sent is the one read when the form was opened, and the token comes from the
    // approval.
    assert.deepEqual(sent.at(-1)!.body, {
      reason: 'Salah bayar',
      expected_update_time: 1000,
      admin_approval_token: 'leave',
    });
    assert.deepEqual(reopened, []);
  });

  test('the button says why it is off', () => {
    // One millisecond past the limit is enough to turn the button off.
    const ended = { reopen_policy: { eligible: true, expires_time: Date.now() - 1 } };
    // Too late or offline leaves a disabled button that names the reason; an unpaid bill or an id
    // below 1 gives no button at all.
    const cases: [Partial<Order>, RegExp][] = [
      [{}, /Admin PIN/],
      [ended, /disabled.*72h limit/],
      [{ offline_pending: true }, /disabled.*Offline/],
      [{ status: 'open' }, /^$/],
      [{ id: -4 }, /^$/],
    ];
    for (const [more, shown] of cases) assert.match(paidOrderReopenButton(paid(more), true), shown);
    // The same paid order has no button outside the register's own screen.
    state.route = 'orders';
    assert.equal(paidOrderReopenButton(paid()), '');
  });
});
