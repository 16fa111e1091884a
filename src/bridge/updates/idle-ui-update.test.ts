/*
 * Runs checkIdleUiUpdate and maintainLocalRegister against a scripted app and a clock that the
 * tests move by hand. Before each test the clock is mocked, the doubles are connected and the
 * register is left alone. Most tests then connect an app, run a check and look through the asked
 * operations for a reload or a check for newer pages. The limits on how often these may happen
 * live in module variables that outlast a test, whereas attempted versions lie in localStorage,
 * which is cleared.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, mock, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../../shell/state';
import { POSBridgeError } from '../android/pos-bridge-error';
import type { UiPackageStatus } from '../bridge-records';
import { nativeAppUpdate } from './app-update-state';
import { connectApp, forgetRegister, leaveRegisterAlone, READY, REGISTER_PAGE } from './idle-register.fixture';
import { checkIdleUiUpdate } from './idle-ui-update';
import { maintainLocalRegister } from './register-maintenance';

const version = (digit: string) => `ui-${digit.repeat(20)}`;
const ACTIVE = version('a');
const PACKAGE: UiPackageStatus = { activeVersion: ACTIVE, updateEnabled: true, reloadSupported: true };

describe('an idle register', () => {
  usePage(REGISTER_PAGE);
  let now: number;
  let usageStatus: number;
  let reported: string[];

  beforeEach(() => {
    // A day passes between tests, so the five minutes between checks and the one minute between
    // reloads, both kept by the module, have run out when a test starts. Only the first run takes
    // the real time.
    now = (now ?? Date.now()) + 86_400_000;
    mock.method(Date, 'now', () => now);
    usageStatus = 201;
    reported = [];
    connectAllBut({
      framework: {
        submitUsage: async usage => {
          reported.push((usage as { menu_key: string }).menu_key);
          return { status: usageStatus } as Response;
        },
      },
    });
    leaveRegisterAlone();
    // The register at work is 1:7. The entry before it and the double space show that the list is
    // split at white space and searched as a whole.
    document.documentElement.dataset['posIdleUiUpdateScopes'] = '6:8  1:7';
    localStorage.clear();
  });
  after(() => {
    mock.restoreAll();
    globalThis.KuvoLocalMaintenance = undefined;
    forgetRegister();
  });

  // By default nothing stands in the way of a reload: the app is online, has nothing pending and
  // isn't installing. Replies from a test come last and replace these.
  const app = (ui: UiPackageStatus, replies: Parameters<typeof connectApp>[0] = {}) =>
    connectApp({
      getUiPackageStatus: ui,
      checkUiPackageUpdate: ui,
      getOfflineModeStatus: { networkAvailable: true, pendingOperations: 0 },
      setAppUpdateSafety: READY,
      reloadUiPackage: {},
      ...replies,
    });
  const reloads = (asked: string[]) => asked.includes('reloadUiPackage');

  test('restarts into pages that it has not tried before', async () => {
    const asked = app({ ...PACKAGE, downloadedVersion: version('b') });
    await checkIdleUiUpdate();
    assert.deepEqual([reloads(asked), state.posRefreshRestarting], [true, true]);
    leaveRegisterAlone();
    // The one-minute limit on reloads has run out by then, so only the remembered attempt can hold
    // the second reload back.
    now += 60_000;
    const again = app({ ...PACKAGE, downloadedVersion: version('b') });
    await checkIdleUiUpdate();
    assert.equal(reloads(again), false);
  });

  test('tries the same pages again only when the app was busy', async () => {
    const failing = (code: string) =>
      app(
        { ...PACKAGE, downloadedVersion: version('c') },
        {
          reloadUiPackage: () => {
            throw new POSBridgeError(code, 'No.');
          },
        },
      );
    const tries: boolean[] = [];
    // At 0 s the busy answer removes the remembered attempt. At 30 s the one-minute limit stops
    // the next try. At 90 s the reload is tried again and breaks, so the attempt stays remembered,
    // and at 150 s that stops the last try.
    for (const code of ['POS_RELOAD_BUSY', 'POS_RELOAD_BUSY', 'BROKEN', 'BROKEN']) {
      const asked = failing(code);
      await checkIdleUiUpdate();
      tries.push(reloads(asked));
      assert.equal(state.posRefreshing, false);
      // The second try comes too soon.
      now += tries.length === 1 ? 30_000 : 60_000;
      nativeAppUpdate.lastInteraction = now - 120_000;
    }
    assert.deepEqual(tries, [true, false, true, false]);
  });

  test('stays as it is without cause, or while anything could be lost', async () => {
    const next = { ...PACKAGE, downloadedVersion: version('d') };
    // Each case gives the package status, replies that differ from the defaults, and a change made
    // after leaveRegisterAlone, which would otherwise undo it. A missing count of pending
    // operations blocks just like a count of 1.
    const cases: [UiPackageStatus, Parameters<typeof connectApp>[0]?, (() => unknown)?][] = [
      [{ ...PACKAGE, downloadedVersion: 'ui-1234' }],
      [{ ...PACKAGE, downloadedVersion: ACTIVE }],
      [{ ...next, lastError: 'Broken' }],
      [next, { getOfflineModeStatus: { networkAvailable: true } }],
      [next, { getOfflineModeStatus: { networkAvailable: true, pendingOperations: 1 } }],
      [next, { setAppUpdateSafety: { ...READY, state: 'installing' } }],
      [next, {}, () => Object.assign(state.offlineMode, { localCatchup: Promise.resolve() })],
      [next, {}, () => Object.assign(nativeAppUpdate, { lastInteraction: now })],
      [next, {}, () => Object.assign(document.documentElement.dataset, { posIdleUiUpdateScopes: '1:8' })],
      [next, {}, () => Object.assign(document.documentElement.dataset, { posIdleUiUpdateScopes: '' })],
    ];
    for (const [index, [ui, replies, happen]] of cases.entries()) {
      leaveRegisterAlone();
      const asked = app(ui, replies);
      happen?.();
      await checkIdleUiUpdate();
      assert.equal(reloads(asked), false, `case ${index}`);
    }
  });

  test('asks for newer pages at most every five minutes, and tells the service which it runs', async () => {
    const asks = async (minutes: number) => {
      now += minutes * 60_000;
      nativeAppUpdate.lastInteraction = now - 120_000;
      const asked = app({ ...PACKAGE, activeVersion: version('e') });
      await checkIdleUiUpdate();
      return asked.includes('checkUiPackageUpdate');
    };
    usageStatus = 202;
    // These run at minutes 0, 4 and 5. The first check sets the next one for minute 5, and that
    // minute itself is already allowed.
    const asked = [await asks(0), await asks(4), await asks(1)];
    assert.deepEqual([asked, reported.length], [[true, false, true], 1]);
    usageStatus = 201;
    await asks(10);
    await asks(60);
    assert.deepEqual(reported, [version('e'), version('e')]);
  });

  test('catches up with the service when that is due', async () => {
    const calls: unknown[] = [];
    connectAllBut({
      offline: { catchUpLocalRegister: async () => void calls.push('register') },
      orders: {
        catchUpQrOrders: async () => {
          throw new Error('No answer.');
        },
      },
    });
    let due = false;
    globalThis.KuvoLocalMaintenance = {
      due: ({ busy, lastCheck, now: time }) => {
        calls.push([busy, lastCheck === time]);
        return due;
      },
    };
    // No earlier check is on record, so the current time is passed as the last one. The answer is
    // no, and nothing catches up.
    await maintainLocalRegister();
    due = true;
    state.offlineMode.lastMaintenanceCheck = 1;
    state.posPendingWrites = 1;
    await maintainLocalRegister();
    const { lastError, lastMaintenanceCheck } = state.offlineMode;
    // endWork doesn't reset this field, so it is removed here before the next test.
    delete state.offlineMode.lastMaintenanceCheck;
    assert.deepEqual(calls, [[false, true], [true, false], 'register']);
    assert.deepEqual([lastError, lastMaintenanceCheck], ['No answer.', now]);
  });
});
