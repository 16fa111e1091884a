/*
 * Works the register lock through the drawn page, with pressed keys, a submitted form and storage
 * events, while the service and the app's bridge are replaced by doubles. The lock lives in three
 * places that the tests compare: the record in `localStorage`, the screen in the page, and what
 * waits in the module for the PIN. These outlast a single test, so the setup signs in an employee
 * with a PIN and the cleanup removes record and screen.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { $ } from '../dom';
import { page, state } from '../state';
import { lockPos, lockWithOtherTabs, showPosLock } from './pos-lock';
import { LOCK_KEY, OPENED, posLockRequired, readPosLock, removePosLock } from './pos-lock-record';

const UNLOCK = 'POST /auth/unlock-pos';

describe('the register lock', () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    state.boot = sessionOf({ user: { has_pos_pin: true } });
    state.storeId = 7;
  });
  afterEach(() => {
    // Without `clearRecord` the record would stay in `localStorage` and meet the next test.
    removePosLock({ clearRecord: true });
    Object.assign(state.offlineMode, { active: false, status: null, snapshot: null });
    Reflect.deleteProperty(globalThis, 'POSBridge');
  });

  const field = () => $<HTMLInputElement>('#pos-unlock-pin')!;
  const error = () => $('#pos-unlock-error')!.textContent;
  const press = (...keys: string[]) => {
    for (const key of keys) $(`[data-pin-key="${key}"]`)!.click();
  };
  async function unlock(pin: string): Promise<void> {
    // Clearing first keeps digits of an earlier try out of the PIN.
    press('clear', ...pin);
    $('#pos-unlock-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // The submit listener doesn't wait for `unlock`, so the test lets the pending promises run
    // before it looks.
    await new Promise(setImmediate);
  }

  test('takes four digits, from its keys or the keyboard', async t => {
    const sent = answerRequests(t as TestContext, {});
    lockPos();
    // The fifth digit makes `12345`, which is cut to `1234`; the back key then leaves `123`.
    press('1', '2', '3', '4', '5', 'back');
    assert.equal(field().value, '123');
    await unlock('123');
    // A short PIN is turned down before `checkPin`, so no request goes out.
    assert.deepEqual([error(), sent.length], ['Enter all four digits.', 0]);
    field().value = '1a2b34567';
    field().dispatchEvent(new Event('input'));
    assert.deepEqual([field().value, error()], ['1234', '']);
  });

  test('covers the other tabs of its employee too, and a PIN opens them all', () => {
    lockWithOtherTabs();
    // A browser sends storage events to the other tabs, not to the one that wrote, so the test
    // plays the other tab itself. The default stands in for `undefined` but not for `null`, which
    // is what a removed record reports.
    const hear = (newValue = localStorage.getItem(LOCK_KEY)) =>
      dispatchEvent(new StorageEvent('storage', { key: LOCK_KEY, newValue }));
    lockPos();
    // The screen goes and the record stays, as in a tab that has yet to hear of the lock.
    removePosLock();
    hear();
    const screen = $('#pos-lock-screen');
    assert.ok(screen);
    hear();
    assert.ok($('#pos-lock-screen') === screen, 'a PIN that is being typed stays');
    hear(null);
    assert.ok($('#pos-lock-screen'), 'a sign-out elsewhere opens nothing');

    let goesOn = 0;
    showPosLock(async () => void goesOn++);
    page.registerLastActivity = 0;
    // `open` calls what waits before its first real wait, so the count can be checked at once.
    hear(OPENED);
    assert.deepEqual([$('#pos-lock-screen'), goesOn], [null, 1]);
    assert.ok(page.registerLastActivity, 'or it would lock them all again');
    state.boot!.user.public_id = 'somebody else';
    // Nothing has cleared the record, and it names the first employee, so it doesn't cover the
    // page of another.
    hear();
    assert.equal($('#pos-lock-screen'), null);
  });

  test('opens for the PIN of its employee, and goes on with what waited', async t => {
    // The code matters: a 401 with any other code counts as a lost session and leads to signing in
    // again.
    const answer = { [UNLOCK]: () => refused(401, 'INVALID_POS_PIN', 'Wrong.') as Response | null };
    const sent = answerRequests(t as TestContext, answer);
    lockPos();
    assert.ok($('#app-shell')!.hasAttribute('inert'));
    let goesOn = 0;
    showPosLock(async () => void goesOn++);
    await unlock('1111');
    // A wrong PIN empties the field but keeps the record and what waits, so the next try can still
    // go on with it.
    assert.deepEqual([error(), field().value, goesOn, posLockRequired()], ['Wrong.', '', 0, true]);
    answer[UNLOCK] = () => null;
    page.registerLastActivity = 0;
    await unlock('2468');
    assert.deepEqual(sent.at(-1)!.body, { pin: '2468' });
    assert.deepEqual([$('#pos-lock-screen'), readPosLock(), goesOn], [null, null, 1]);
    assert.ok(page.registerLastActivity > 0 && !$('#app-shell')!.hasAttribute('inert'));
  });

  test('gives way to the sign-in screen when the session is gone, and to nobody who passes that by', async t => {
    answerRequests(t as TestContext, { [UNLOCK]: refused(401, 'AUTH_REQUIRED') });
    lockPos();
    await unlock('2468');
    assert.deepEqual([$('#pos-lock-screen'), state.boot, $('#auth-screen')!.hidden], [null, null, false]);
    // The record outlives the session, so the register is still locked when the same employee
    // signs in again.
    assert.ok(readPosLock() && $('#sell-on')!.hidden);
  });

  test('the app checks the PIN when the service cannot, and learns it when it can', async t => {
    const asked: unknown[] = [];
    globalThis.POSBridge = {
      isAvailable: true,
      canReadPosCloud: () => false,
      getOfflineModeStatus: async () => ({}),
      verifyOfflinePin: async (check: { pin: string }) => {
        if (check.pin !== '2468') throw new Error('This PIN does not match.');
      },
      configureOfflineMode: async (options: object) => asked.push(options),
    } as never;
    let canGoOffline = false;
    // The double reads `canGoOffline` when it is called, so the same set-up first refuses to go
    // offline and later agrees.
    connectAllBut({ offline: { activateOfflineMode: async () => canGoOffline } });
    answerRequests(t as TestContext, { [UNLOCK]: () => Promise.reject(new TypeError('Failed to fetch')) });
    lockPos();
    await unlock('2468');
    // When going offline fails, `checkPin` throws the service's failure on, and the app is never
    // asked.
    assert.match(error()!, /^The POS server cannot be reached/);
    canGoOffline = true;
    await unlock('1111');
    assert.equal(error(), 'This PIN does not match.');
    await unlock('2468');
    assert.equal($('#pos-lock-screen'), null);

    // This request gets no answer and ends when its signal is aborted, so the time limit has to
    // end it.
    const silence = (_: string, { signal }: RequestInit) =>
      new Promise((_, reject) => signal!.addEventListener('abort', () => reject(signal!.reason)));
    // Just `setTimeout` is mocked: `unlock` in this test needs a real `setImmediate`.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    t.mock.method(globalThis, 'fetch', silence);
    lockPos();
    await unlock('2468');
    // As long as `SERVICE_MS`; the aborted request then counts as a network failure and the app
    // checks the PIN.
    t.mock.timers.tick(6000);
    await new Promise(setImmediate);
    assert.ok(!$('#pos-lock-screen'));
    t.mock.timers.reset();

    answerRequests(t as TestContext, { [UNLOCK]: null });
    const snapshot = { storeId: 7 } as never;
    // The app learns a PIN when offline mode is enabled, a snapshot exists and the cashier's
    // profile allows it; the next line adds the last of these.
    Object.assign(state.offlineMode, { status: { enabled: true }, snapshot });
    state.cashierProfile = { behavior: { offline_mode_allowed: true } } as never;
    lockPos();
    await unlock('2468');
    assert.deepEqual(asked, [{ enabled: true, snapshot, pin: '2468' }]);

    // Without the service, only who can open it again may lock it.
    state.offlineMode.active = true;
    // The device noted its PIN for this user at outlet 7, so locking without the service is
    // allowed.
    lockPos();
    assert.ok($('#pos-lock-screen'));
    removePosLock({ clearRecord: true });
    // The noted owner is made of user id and outlet, so another id no longer matches and `lockPos`
    // stops before it stores a record.
    state.boot!.user.id = 4;
    lockPos();
    assert.deepEqual([$('#pos-lock-screen'), readPosLock()], [null, null]);
    assert.match(toasts().at(-1)!, /^This device can’t check your PIN/);
  });

  test('needs a PIN, ends an admin’s leave, and holds for its own employee only', async t => {
    const sent = answerRequests(t as TestContext, { 'DELETE /api/pos/admin-approval': null });
    page.posSettingsApproval = { token: 'leave', store_id: 7, user_id: 3, expires_time: Date.now() + 1000 };
    state.boot!.user.has_pos_pin = false;
    lockPos();
    assert.match(toasts()[0]!, /^This employee does not have a POS PIN yet/);
    assert.equal(posLockRequired(), false);
    state.boot!.user.has_pos_pin = true;
    lockPos();
    await new Promise(setImmediate);
    // The refused lock sent nothing, so the first request is the one that ends the leave.
    assert.deepEqual([sent[0]?.body, page.posSettingsApproval], [{ store_id: 7 }, null]);
    state.boot!.user.public_id = 'somebody else';
    // `showPosLock` just declines and leaves the record; `posLockRequired` then removes it
    // together with the screen. The other way round, the first check would pass merely for want of
    // a record.
    assert.equal(showPosLock(), false);
    assert.equal(posLockRequired(), false);
    assert.deepEqual([readPosLock(), $('#pos-lock-screen')], [null, null]);
  });
});
