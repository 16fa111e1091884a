/*
 * Runs requireOnlineAccountChange and verifiedPosNetworkStatus against a simulated Android device
 * and a service that answers its health check well or badly. Each test sets `status`, which the
 * bridge reports when asked, and the answers to requests; `outcome` then turns the result of a
 * change into one comparable text. The state and the connected subsystems are shared by all tests,
 * so they are put back after each one.
 */
import assert from 'node:assert/strict';
import { afterEach, before, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { OfflineModeStatus } from '../../shared/records';
import { connectSubsystems } from '../connect-subsystems';
import { verifiedPosNetworkStatus } from '../request/service-reach';
import { state } from '../state';
import { type AccountChange, requireOnlineAccountChange, SAVED_WORK_WAITS } from './account-checks';
import { sessionRenewed, signInAgain } from './session-renewal';

const WELL = { 'GET /health': { ok: true } };
const DOWN = { 'GET /health': { ok: false } };

describe('changes of the account', () => {
  usePage(MAIN_PAGE);
  let status: OfflineModeStatus;

  before(connectSubsystems);
  beforeEach(() => {
    drawMainPage();
    localStorage.clear();
    status = { networkAvailable: true };
    state.offlineMode.status = null;
    state.boot = sessionOf();
    state.storeId = 7;
    globalThis.POSBridge = {
      isAvailable: true,
      ready: Promise.resolve(null),
      // Reads the variable at the time of the call, so a test can change the report after the
      // bridge has been set up.
      getOfflineModeStatus: async () => status,
      stopOrderNotificationStream: async () => ({}),
    } as never;
    document.documentElement.dataset['posBridgeHost'] = 'android';
  });
  afterEach(() => {
    // Replaces the doubles that localRegister has connected, which would otherwise reach into the
    // next test.
    connectSubsystems();
    sessionRenewed();
    state.offlineMode.active = false;
    state.offlineMode.status = null;
    Reflect.deleteProperty(globalThis, 'POSBridge');
    delete document.documentElement.dataset['posBridgeHost'];
  });

  /** The register works from its own database, and so many operations wait there. */
  function localRegister(pendingOperations: number): void {
    // The count is needed in both places: saved work is looked for in the state before the device
    // is asked, and the device's report is taken over afterwards.
    status = { ...status, pendingOperations, storeId: 7 };
    state.offlineMode.status = status;
    connectAllBut({ offline: { localFirstEnabled: () => true } });
  }
  // A refusal for lack of the service carries a code; one for saved work or a pending handover has
  // only its message.
  const outcome = (action: AccountChange, request = {}) =>
    requireOnlineAccountChange(action, request).then(
      () => 'passes',
      (failure: Error & { code?: string }) => failure.code ?? failure.message,
    );

  test('need the service, whatever the device says of its network', async t => {
    // A network that the device reports is enough without a health check, hence the pass in the
    // first case although the service is down. Without one the health check decides. A pending
    // handover refuses even with network and service.
    const cases: [OfflineModeStatus, health: typeof WELL | typeof DOWN, result: string | RegExp][] = [
      [{ networkAvailable: true }, DOWN, 'passes'],
      [{ networkAvailable: false }, WELL, 'passes'],
      [{ networkAvailable: false }, DOWN, 'POS_AUTH_OFFLINE'],
      [{ networkAvailable: true, lanPending: true }, WELL, /^Serah-terima ke POS utama belum selesai/],
    ];
    for (const [reported, health, result] of cases) {
      status = reported;
      answerRequests(t as TestContext, health);
      assert.match(await outcome('logout'), new RegExp(result), JSON.stringify(reported));
    }
    // The device still reports the pending handover of the last case. That the message is about
    // Wi-Fi shows that active offline mode refuses before the device is asked.
    state.offlineMode.active = true;
    await assert.rejects(requireOnlineAccountChange('login'), { message: /^Reconnect to Wi-Fi before signing in/ });
  });

  test('wait for saved work, but let its employee back in after the session has ended', async () => {
    localRegister(0);
    assert.equal(await outcome('logout'), 'passes');
    localRegister(2);
    // Outlet 7 is the one that the register has open, so choosing it leads back to the same work;
    // 8 would leave the saved operations behind.
    const select = (store_id: number) => ({ url: '/auth/select-outlet', body: JSON.stringify({ store_id }) });
    const steps: [AccountChange, object, afterwards: boolean][] = [
      ['login', { url: '/auth/login' }, true],
      ['change', { url: '/auth/change-temporary-password' }, true],
      ['change', select(7), true],
      ['change', select(8), false],
      ['change', { url: '/auth/act-as-member' }, false],
      ['logout', { url: '/auth/logout' }, false],
    ];
    // While the session lasts, two waiting operations hold up every step, even those that would
    // lead back.
    for (const [action, request] of steps) assert.equal(await outcome(action, request), SAVED_WORK_WAITS);
    signInAgain();
    for (const [action, request, passes] of steps)
      assert.equal(await outcome(action, request), passes ? 'passes' : SAVED_WORK_WAITS, JSON.stringify(request));
  });

  // Active offline mode refuses a change by itself. The pass shows that a sign-in which renews the
  // session clears it first and then lets the health check decide.
  test('let its employee back in although the register has gone offline behind the sign-in screen', async t => {
    signInAgain();
    for (const [health, result] of [
      [WELL, 'passes'],
      [DOWN, 'POS_AUTH_OFFLINE'],
    ] as const) {
      answerRequests(t as TestContext, health);
      status = { networkAvailable: false };
      // Set anew in each round, because the attempt before may have ended offline mode.
      state.offlineMode.active = true;
      assert.equal(await outcome('login', { url: '/auth/login' }), result);
    }
  });

  test('a reported loss of the network is checked with the service, once for all who ask', async t => {
    const lost = { networkAvailable: false, networkQuality: 'none' };
    const found = { networkAvailable: true, networkQuality: 'pos_server_verified' };
    const sent = answerRequests(t as TestContext, WELL);
    // Both calls start before an answer is there and share one request; the later call still uses
    // that answer, so the count stays at 1.
    const verified = await Promise.all([verifiedPosNetworkStatus(lost), verifiedPosNetworkStatus(lost)]);
    assert.deepEqual(verified[1], { ...found, internetAvailable: false });
    await verifiedPosNetworkStatus(lost);
    assert.equal(sent.length, 1);
    // With `force` the service is asked even though the device reports a network and an earlier
    // answer exists.
    assert.deepEqual(await verifiedPosNetworkStatus({ networkAvailable: true }, { force: true }), found);
    assert.equal(sent.length, 2);
    // A status with a local database comes back as the very same object, with its reported loss
    // unchanged.
    const local = { ...lost, localDatabase: 1 };
    assert.equal(await verifiedPosNetworkStatus(local), local);
    answerRequests(t as TestContext, DOWN);
    assert.equal((await verifiedPosNetworkStatus(found, { force: true })).networkAvailable, false);
  });
});
