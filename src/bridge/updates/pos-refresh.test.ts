/*
 * Runs refreshPosPage from the press of the button to its outcome, with a fake app behind the
 * bridge and doubles for the offline service. The doubles write to variables that beforeEach
 * resets, and a test steers a run by replacing syncOfflineOrders or by handing other replies to
 * app. What app returns lists the bridge calls in order, so its last entry tells how far a run
 * came. state.posRefreshing tells the rest: it stays true only while a restart is under way.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, mock, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import type { ReplayResult } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { POSBridgeError } from '../android/pos-bridge-error';
import { connectApp, forgetRegister, leaveRegisterAlone, READY, REGISTER_PAGE } from './idle-register.fixture';
import { nativeAppUpdateInteraction } from './install-safety';
import { onReloadFailed, swallowKeysDuringRestart } from './page-refresh-guard';
import { refreshPosPage } from './pos-refresh';

/**
 * Spreads READY first, so that the later fields win. The 5 is the check time from which the fake
 * app counts up.
 */
const CURRENT = { ...READY, state: 'up-to-date', ready: false, lastCheckTime: 5 };
const NOTHING_SAVED = { pendingOperations: 0, networkAvailable: true };

describe('refreshing the register', () => {
  usePage(REGISTER_PAGE);
  // Each progress report as percentage and text, in the order in which they came.
  let notes: string[];
  /** What the service does while a run sends saved work. */
  let syncOfflineOrders: () => Promise<ReplayResult>;
  // How many checks the fake app was asked for. It moves lastCheckTime, by which a fresh answer is
  // told from an old one.
  let checks: number;
  let wentLive: number;

  beforeEach(t => {
    notes = [];
    checks = 0;
    wentLive = 0;
    syncOfflineOrders = async () => ({ synced: 1, pending: 0 });
    connectAllBut({
      offline: {
        // Looks the variable up at the call, so a test can still assign another syncOfflineOrders
        // after this double is connected.
        syncOfflineOrders: () => syncOfflineOrders(),
        workLive: async () => {
          wentLive += 1;
        },
        localRegisterProgress: (note, done) => {
          notes.push(`${done} ${note}`);
          return undefined;
        },
      },
    });
    leaveRegisterAlone();
    answerRequests(t as TestContext, { 'GET /health': { ok: true } });
  });
  after(() => {
    mock.restoreAll();
    forgetRegister();
  });

  /** An app that has finished looking for updates when it is asked. */
  const app = (replies: Parameters<typeof connectApp>[0] = {}) =>
    connectApp({
      getOfflineModeStatus: NOTHING_SAVED,
      // Before a check this gives 5. checkAppUpdate raises the counter first and gives 6, and
      // since 6 > 5 the run takes that reply at once. With a postfix increment it would reply 5
      // and cost the test a real wait of 750 ms.
      getAppUpdateStatus: () => ({ ...CURRENT, lastCheckTime: 5 + checks }),
      checkAppUpdate: () => ({ ...CURRENT, lastCheckTime: 5 + ++checks }),
      checkUiPackageUpdate: { result: 'up-to-date', reloadSupported: true },
      reloadUiPackage: {},
      ...replies,
    });

  test('restarts into the app’s newest pages, behind a dialog that takes no keys', async () => {
    const asked = app();
    await refreshPosPage();
    // The order matters: saved work is dealt with before any update is looked for. The offline
    // status is read once, as nothing was saved that a pass could have changed.
    assert.deepEqual(asked, [
      'setAppUpdateSafety false',
      'getOfflineModeStatus',
      'getAppUpdateStatus',
      'checkAppUpdate',
      'checkUiPackageUpdate',
      'reloadUiPackage',
    ]);
    // The 25 appears even with nothing to send, because it is reported before the sending loop is
    // entered.
    assert.deepEqual(notes, [
      '10 Reconnecting to POS…',
      '25 Syncing saved changes',
      '60 Checking for updates…',
      '100 Restarting POS…',
    ]);
    // The bridge has replied, but this page still stands, so the flag and the closed dialog have
    // to hold until the new page comes.
    assert.ok(state.posRefreshing && $('#modal-root .restarting') && !$('#modal-root .modal-close'));

    const key = () => {
      // Without cancelable, defaultPrevented would stay false whatever the handler does.
      const event = new KeyboardEvent('keydown', { key: 'Enter', cancelable: true });
      swallowKeysDuringRestart(event);
      return event.defaultPrevented;
    };
    // Has to be taken before the failure is reported, while the restart still holds the keyboard.
    const swallowed = key();
    const failed = new CustomEvent('pos-bridge', {
      detail: { type: 'ui-reload-failed', payload: { message: 'No file.' } },
    });
    // The same failure is reported twice, yet one toast is expected: the second report finds no
    // restart to end.
    onReloadFailed(failed);
    onReloadFailed(failed);
    assert.deepEqual(
      [swallowed, key(), toasts(), state.posRefreshing, !!$('#modal-root .modal')],
      [true, false, ['No file.'], false, false],
    );
  });

  test('installs a newer app instead, and goes on without an updater', async () => {
    // The check time 9 is later than 5, so the ready update is accepted without another round. An
    // app that is installing ends the run before the pages are looked at, which is why
    // installAppUpdate comes last.
    const asked = app({
      checkAppUpdate: { ...READY, lastCheckTime: 9 },
      installAppUpdate: { ...READY, state: 'installing' },
    });
    await refreshPosPage();
    assert.deepEqual([asked.at(-1), state.posRefreshing], ['installAppUpdate', false]);

    // This code stands for an app without an updater. checkPosRefreshApk turns it into null, and
    // the run goes on to the pages.
    const unknown = () => {
      throw new POSBridgeError('UNKNOWN_ACTION', 'Unknown.');
    };
    // A downloaded version without reloadSupported can't be applied from here, so the run ends in
    // a notice instead of a restart.
    const older = app({ getAppUpdateStatus: unknown, checkUiPackageUpdate: { downloadedVersion: 'ui-2' } });
    await refreshPosPage();
    assert.deepEqual([older.at(-1), state.posRefreshing], ['checkUiPackageUpdate', false]);
    assert.match($('#modal-root')!.textContent!, /Close and reopen Kuvo POS/);
  });

  test('restarts into new pages all the same when the app’s update is stopped, but not under Android’s question', async () => {
    // Also used as the reply to the check, to show that an earlier stop doesn't keep the run from
    // asking for the installation again.
    const stopped = { ...READY, lastCheckTime: 9, installerNeedsAttention: true };
    // The last case carries the same attention flag as the first, but its state means that
    // Android's question is on the screen. A reload would pull the page away beneath it, so the
    // run ends there.
    const cases: [reply: object, last: string][] = [
      [stopped, 'reloadUiPackage'],
      [{ ...READY, state: 'error', lastError: 'The tablet is full.' }, 'reloadUiPackage'],
      [{ ...stopped, state: 'confirmation-required' }, 'installAppUpdate'],
    ];
    for (const [installAppUpdate, last] of cases) {
      leaveRegisterAlone();
      const asked = app({ checkAppUpdate: stopped, installAppUpdate });
      await refreshPosPage();
      assert.deepEqual([asked.includes('installAppUpdate'), asked.at(-1)], [true, last]);
    }
  });

  test('a refused order keeps no register from new pages, and its table stays taken until they come', async () => {
    const refused = { networkAvailable: true, pendingOperations: 1, failedOrders: 1, offlineSessionActive: true };
    // A pass with a failed order ends the sending loop after one round, even though one order is
    // still pending.
    syncOfflineOrders = async () => ({ synced: 0, failed: 1, pending: 1 });
    const asked = app({ getOfflineModeStatus: refused });
    await refreshPosPage();
    // The order that is still pending keeps workLive from being called, although the offline
    // session is active.
    assert.deepEqual([asked.at(-1), wentLive], ['reloadUiPackage', 0]);

    leaveRegisterAlone();
    // The session is active as before, but nothing is pending now, so this second run goes live
    // exactly once.
    app({ getOfflineModeStatus: { ...NOTHING_SAVED, offlineSessionActive: true } });
    await refreshPosPage();
    assert.equal(wentLive, 1);
  });

  test('sends saved work first, as long as each pass leaves less', async () => {
    let saved = 3;
    const status = () => ({ networkAvailable: true, pendingOperations: saved });
    // Each pass takes one off 3 and puts the rest on the state, where the loop reads it. After the
    // first pass the progress is 25 + 30 × 1/3 = 35, after the second 45. The third leaves 0 and
    // returns before it reports, so no 55 follows.
    syncOfflineOrders = async () => {
      state.offlineMode.status = { pendingOperations: --saved };
      return { synced: 1, pending: saved };
    };
    const asked = app({ getOfflineModeStatus: status });
    await refreshPosPage();
    assert.deepEqual(
      [notes.slice(1, 4), asked.at(-1)],
      [['25 Syncing saved changes', '35 Syncing saved changes', '45 Syncing saved changes'], 'reloadUiPackage'],
    );

    leaveRegisterAlone();
    saved = 2;
    // Leaves the 2 where they are. A deferred pass ends the loop at once, and the work still
    // unsent then stops the run before any update check.
    syncOfflineOrders = async () => ({ synced: 0, pending: saved, deferred: true });
    app({ getOfflineModeStatus: status });
    await refreshPosPage();
    assert.deepEqual(
      [toasts(), state.posRefreshing],
      [['Your work is saved. POS will keep syncing before it updates.'], false],
    );
  });

  test('starts nothing over open work, and restarts nothing that somebody began to use', async () => {
    // The last entry tells whether the app may be called at all. Both obstacles exist before the
    // run begins, so no bridge call is expected.
    const cases: [happen: () => unknown, message: string, asks: boolean][] = [
      [
        () => Object.assign(state, { submittingOrder: true }),
        'Finish the current operation before refreshing POS.',
        false,
      ],
      [
        () => Object.assign(state, { cashierTableEdit: {} }),
        'Save or close the current dialog before refreshing POS.',
        false,
      ],
    ];
    for (const [happen, message, asks] of cases) {
      leaveRegisterAlone();
      const asked = app();
      happen();
      await refreshPosPage();
      assert.deepEqual([toasts(), asked.length > 0], [[message], asks]);
    }

    // These come up while the run is already waiting for the app, so only the checks made during
    // the run can notice them.
    const during: [happen: () => unknown, message: string][] = [
      [() => nativeAppUpdateInteraction(), 'POS is ready to refresh when the register is idle.'],
      [() => Object.assign(state, { storeId: 8 }), 'POS could not refresh. Try again.'],
      [
        () => $('#modal-root')!.append(document.createElement('p')),
        'Save or close the current dialog before refreshing POS.',
      ],
    ];
    for (const [happen, message] of during) {
      leaveRegisterAlone();
      const asked = app({
        checkUiPackageUpdate: async () => {
          // The wait lets the run suspend on this reply first. What happens next is then met by
          // checkRestart, the last gate before the reload.
          await new Promise(done => setTimeout(done, 2));
          happen();
          return { result: 'up-to-date', reloadSupported: true };
        },
      });
      await refreshPosPage();
      assert.deepEqual([toasts(), asked.includes('reloadUiPackage'), state.posRefreshing], [[message], false, false]);
    }
  });

  test('a service that does not answer leaves everything as it is', async t => {
    // Replaces the healthy answer from beforeEach for this test.
    answerRequests(t as TestContext, { 'GET /health': new Response(null, { status: 503 }) });
    const asked = app();
    await refreshPosPage();
    assert.deepEqual(toasts(), ['POS could not reconnect. Your work is saved on this device.']);
    // The offline status is the last thing asked for, so no update check was begun.
    assert.deepEqual([asked.at(-1), state.posRefreshing], ['getOfflineModeStatus', false]);
  });

  test('in a browser loads the page from a new address', async () => {
    // With neither the host mark nor a bridge, both the app's check and the pages' check step
    // aside, and reloadPage is what remains.
    delete document.documentElement.dataset['posBridgeHost'];
    globalThis.POSBridge = undefined;
    const { location } = globalThis;
    const replaced: string[] = [];
    // The address has a query and a fragment, to show that both survive the added parameter.
    const spied = { href: 'https://pos.example/app?a=1#pos', replace: (address: string) => replaced.push(address) };
    Object.defineProperty(globalThis, 'location', { value: spied, configurable: true, writable: true });
    try {
      await refreshPosPage();
    } finally {
      // Put back even when the refresh or an assertion fails, since later code shares this global.
      Object.defineProperty(globalThis, 'location', { value: location, configurable: true, writable: true });
    }
    // The 13 digits are Date.now() in milliseconds, which make the address a new one at each
    // refresh.
    assert.match(replaced.join(), /^https:\/\/pos\.example\/app\?a=1&_pos_refresh=\d{13}#pos$/);
  });
});
