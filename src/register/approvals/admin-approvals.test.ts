/*
 * Drives the approval functions through the real PIN dialog, with the service's replies set by
 * each test. A test usually starts an approval without awaiting it, types a PIN with
 * `enterAdminPin`, and then looks at the dialog, the requests sent and the outcome of the promise.
 * Awaiting the approval first would hang, because it settles only once the dialog has its answer.
 * Tests that act as a store admin or a permitted manager get no dialog and await directly.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, refused } from '../../../tools/testing/main-page';
import { sessionOf } from '../../../tools/testing/session';
import { observeServerClock } from '../../offline/trusted-clock';
import type { ApprovedSteps } from '../../shared/requests/service/approvals';
import { $ } from '../../shell/dom';
import { lockPos } from '../../shell/lock/pos-lock';
import { removePosLock } from '../../shell/lock/pos-lock-record';
import { page, state } from '../../shell/state';
import type { Subsystems } from '../../subsystems';
import { line, useTicket } from '../ticket/ticket.fixture';
import { authorizePosLinePrice, authorizePosMenuPrice, requestPosAdminApproval } from './admin-approvals';
import { enterAdminPin } from './admin-pin.fixture';
import { posSettingsEditable, unlockPosSettings } from './settings-approval';

const APPROVE = 'POST /api/pos/admin-approval';
const UNPAID: ApprovedSteps['order_cancel'] = {
  order_id: 5,
  expected_update_time: 1,
  cancellation_type: 'before_payment',
  cancellation_reason: null,
  operation_reason_id: null,
  refund_reason_id: null,
};

describe("an admin's approval", () => {
  useTicket();
  // A dialog left open by a failed test would be the first that `$` finds in the next one, and
  // kept approvals would upset the exact comparison of `approvals` below.
  afterEach(() => {
    $('.admin-pin')?.remove();
    state.offlineMode.approvals = {};
  });
  const error = () => $('.admin-pin-error')!.textContent;
  const cancel = () => $('[data-admin-pin-cancel]')!.click();
  const actAs = (role: 'admin_store' | 'manager') => {
    const permissions = { item_prices: { update: true } };
    state.boot = sessionOf({ user: { role }, permissions });
  };

  test('comes with a PIN, after as many tries as it takes', async t => {
    // The handler reads this variable when a request arrives, so assigning it again between two
    // tries changes the second answer.
    let reply: object = refused(403, 'INVALID_ADMIN_PIN', 'This is not the PIN of an admin.');
    const sent = answerRequests(t as TestContext, { [APPROVE]: () => reply });
    const approval = authorizePosLinePrice(line(2, { variant_id: 21 }), 9_000);
    // The pad takes four digits: the fifth is dropped, and the first request below carries 1234.
    await enterAdminPin('12345');
    const field = $<HTMLInputElement>('.admin-pin input')!;
    // The field is empty because `approve` clears it before sending, and writable again because
    // its `finally` step ends the busy state.
    assert.deepEqual([error(), field.value, field.readOnly], ['This is not the PIN of an admin.', '', false]);
    reply = { data: { token: 'T', store_id: 7 } };
    await enterAdminPin('1945');
    // The reply has no `user_id`. It is added from the person who was signed in when the approval
    // was asked for.
    assert.deepEqual([await approval, $('.admin-pin')], [{ token: 'T', store_id: 7, user_id: 3 }, null]);
    const approved = { item_id: 2, combo_id: null, option_id: null, variant_ids: [21], unit_price_override: 9_000 };
    const asked = { store_id: 7, scope: 'order_price', line: approved };
    assert.deepEqual(
      sent.map(({ body }) => body),
      [
        { ...asked, pin: '1234' },
        { ...asked, pin: '1945' },
      ],
    );
  });

  test('is not for whoever came after', async t => {
    const answer = () => {
      // Another person signs in while the request is under way, after the owner was noted, so the
      // token that arrives is refused.
      state.boot = sessionOf({ user: { id: 8 } });
      return { data: { token: 'T' } };
    };
    answerRequests(t as TestContext, { [APPROVE]: answer });
    const approval = requestPosAdminApproval('order_price');
    await enterAdminPin('1945');
    assert.equal(error(), 'The current order changed. Reopen the item before saving.');
    // The refusal counts as a failure that allows another try, so the dialog stays open and the
    // promise is pending until somebody cancels.
    cancel();
    await assert.rejects(approval, { code: 'ADMIN_APPROVAL_CANCELLED' });
  });

  test('can be given up, but not while a price is checked; waiting for a cancellation can end', async t => {
    let reply = (_: object) => {};
    // The request stays open until the test calls `reply`, which makes room to click Cancel in the
    // meantime.
    answerRequests(t as TestContext, { [APPROVE]: () => new Promise<object>(resolve => (reply = resolve)) });
    const price = requestPosAdminApproval('order_price');
    await enterAdminPin('1945');
    // For a price the button stays enabled, so the click does reach `cancel`, which ignores it
    // while a request is running that may not be stopped.
    cancel();
    assert.ok($('.admin-pin'));
    reply({ data: { token: 'T' } });
    assert.equal((await price).token, 'T');

    const cancellation = requestPosAdminApproval('order_cancel', UNPAID);
    await enterAdminPin('1945');
    assert.equal($('.admin-pin-waiting')!.hidden, false);
    cancel();
    await assert.rejects(cancellation, { code: 'ADMIN_APPROVAL_CANCELLED' });
    // Whatever still comes of the request finds the dialog gone, and `approve` drops it.
    reply({ data: { token: 'late' } });
  });

  test('is asked for no longer once the register is locked', async () => {
    const approval = requestPosAdminApproval('order_price');
    state.boot!.user.has_pos_pin = true;
    lockPos();
    await assert.rejects(approval, { code: 'ADMIN_APPROVAL_CANCELLED' });
    assert.equal($('.admin-pin'), null);
    removePosLock({ clearRecord: true });
  });

  test('and its cancellation can be one request, whose failure ends the question', async () => {
    const pins: unknown[] = [];
    const failure = Object.assign(new Error('Already cancelled.'), { code: 'ORDER_CLOSED' });
    // Only the code INVALID_ADMIN_PIN keeps the dialog open. With 1945 the cancellation itself
    // fails, and that failure goes to the caller unchanged.
    const submit = async (pin?: string) => {
      pins.push(pin);
      if (pin !== '1945') throw Object.assign(new Error('Wrong PIN.'), { code: 'INVALID_ADMIN_PIN' });
      throw failure;
    };
    const done = requestPosAdminApproval('order_cancel', UNPAID, submit);
    // The promise is rejected while `enterAdminPin` is still waiting, before `assert.rejects`
    // listens. Without this handler Node would report an unhandled rejection and fail the test.
    done.catch(() => {});
    await enterAdminPin('1111');
    assert.equal(error(), 'Wrong PIN.');
    await enterAdminPin('1945');
    await assert.rejects(done, failure);
    assert.deepEqual([pins, $('.admin-pin')], [['1111', '1945'], null]);
    actAs('admin_store');
    // A store admin's cancellation is submitted at once without a PIN, so `submit` records
    // undefined and throws its "Wrong PIN." error straight to the caller.
    await assert.rejects(requestPosAdminApproval('order_cancel', UNPAID, submit), { message: 'Wrong PIN.' });
    assert.equal(pins[2], undefined);
  });

  test('is needed by nobody who may change prices, and costs an admin no PIN', async t => {
    const sent = answerRequests(t as TestContext, { [APPROVE]: { data: { token: 'T' } } });
    actAs('manager');
    const prices = { sell_price: 5 };
    assert.deepEqual(
      [await authorizePosLinePrice(line(1), 5), await authorizePosMenuPrice('items', 1, prices)],
      [null, prices],
    );
    actAs('admin_store');
    assert.equal((await requestPosAdminApproval('order_reopen')).token, 'T');
    // The one request is that of the reopening. Neither of the manager's two price changes sent
    // any.
    assert.equal(sent.length, 1);

    const doAtService: Subsystems['offline']['doAtService'] = (deed, send) => send(deed);
    connectAllBut({ offline: { localFirstEnabled: () => true, doAtService } });
    const { token } = await requestPosAdminApproval('order_cancel', UNPAID);
    assert.match(token, /^local-admin:[\da-f-]{36}$/);
    // The approval was made on the device: its details are kept under the new token, and the count
    // of requests has not moved.
    assert.deepEqual(state.offlineMode.approvals, { [token]: { ...UNPAID, scope: 'order_cancel' } });
    // After payment a cancellation may not be approved on the device, even with local-first on, so
    // this one goes to the service as the second request.
    await requestPosAdminApproval('order_cancel', { ...UNPAID, cancellation_type: 'after_payment' });
    assert.equal(sent.length, 2);
    state.offlineMode.active = true;
    // Reopening is not among the scopes approved on the device, so even a store admin needs the
    // connection for it.
    await assert.rejects(requestPosAdminApproval('order_reopen'), { message: 'Reconnect to authorize this action.' });
  });

  test('to change settings ends by itself', async t => {
    let drawn = 0;
    connectAllBut({ devices: { renderCashierSettings: async () => void drawn++ } });
    Object.assign(state, { posView: 'settings' });
    // The device's clock is an hour fast.
    const serviceTime = () => Date.now() - 3_600_000;
    observeServerClock({ ...state.boot!, epoch_time: serviceTime() });
    // The approval ends 500 ms ahead by the service's clock, which is 3,599,500 ms in the past by
    // the device's. Compared with the device's clock it would have run out on arrival.
    const approval = () => ({ data: { token: 'T', store_id: 7, expires_time: serviceTime() + 500 } });
    answerRequests(t as TestContext, { [APPROVE]: approval });
    const unlocked = unlockPosSettings();
    await enterAdminPin('1945');
    await unlocked;
    assert.deepEqual([posSettingsEditable(), drawn], [true, 1]);
    // The second drawing comes when the approval runs out. Nothing in the test triggers it, so the
    // loop polls every 20 ms.
    while (drawn < 2) await new Promise(done => setTimeout(done, 20));
    assert.deepEqual([posSettingsEditable(), page.posSettingsApproval], [false, null]);
  });
});
