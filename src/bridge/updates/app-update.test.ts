/*
 * Takes the updater through time: what the app hears about safety, when a requested installation
 * goes ahead, when Android's question is opened again and how an old app is repaired. `connectApp`
 * answers in the app's place and returns the list of requests made to it, so the tests can check
 * their number and order. Time is the variable `now`; a test moves it forward and calls
 * `refreshNativeAppUpdate` to have the state looked at again. `nativeAppUpdate` and `state` are
 * shared by all tests, hence the setup before each one.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, mock, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { POSBridgeError } from '../android/pos-bridge-error';
import { checkBlockedZazaVevoUpdate, initializeLegacyAppUpdates, refreshNativeAppUpdate } from './app-update';
import { nativeAppUpdate } from './app-update-state';
import { connectApp, forgetRegister, leaveRegisterAlone, READY, REGISTER_PAGE } from './idle-register.fixture';
import { nativeAppUpdateInteraction } from './install-safety';
import { nativeAppUpdateInstall } from './requested-install';

const INSTALLING = { ...READY, state: 'installing' };

describe('the app’s updater', () => {
  usePage(REGISTER_PAGE);
  let now: number;
  beforeEach(() => {
    connectAllBut({});
    // Each test begins a day later, so that what the one before asked for is long ago.
    now = (now ?? Date.now()) + 86_400_000;
    // The mock reads `now` at each call, so a later `now +=` moves the clock without a new mock.
    mock.method(Date, 'now', () => now);
    leaveRegisterAlone();
  });
  after(() => {
    mock.restoreAll();
    forgetRegister();
  });

  test('hears "not safe" with every press, and "safe" only after two quiet minutes', async () => {
    const asked = connectApp({ getAppUpdateStatus: READY, setAppUpdateSafety: READY });
    nativeAppUpdateInteraction();
    now += 119_000;
    await refreshNativeAppUpdate();
    now += 1_000;
    await refreshNativeAppUpdate();
    const safety = asked.filter(request => request.startsWith('setAppUpdateSafety'));
    // The press sends the first false, the look after 119 seconds the second, and at exactly 120
    // seconds the answer turns to true.
    assert.deepEqual(
      safety,
      [false, false, true].map(safe => `setAppUpdateSafety ${safe}`),
    );
  });

  test('waits for one answer, however much is typed meanwhile, and hears "not safe" again after a "safe"', async () => {
    // Replaced by the resolver of the latest "not safe" call, so that the test decides when the
    // app answers.
    let answer = (_: unknown) => {};
    const sent: boolean[] = [];
    const setAppUpdateSafety = (safe: boolean) => {
      sent.push(safe);
      return safe ? Promise.resolve(READY) : new Promise(done => (answer = done));
    };
    connectApp({ getAppUpdateStatus: READY, setAppUpdateSafety });
    // The first call is still unanswered, so the other nineteen presses send nothing.
    for (let key = 0; key < 20; key++) nativeAppUpdateInteraction();
    assert.deepEqual(sent, [false]);
    now += 120_000;
    await refreshNativeAppUpdate();
    // The first "not safe" is still open, but a "safe" went out after it. The app would go on
    // believing that one if this press were held back.
    nativeAppUpdateInteraction();
    assert.deepEqual(sent, [false, true, false]);
    answer(READY);
    // Lets the code that waits for the answer run first; only then is the way free for a fourth
    // call.
    await new Promise(done => setTimeout(done));
    nativeAppUpdateInteraction();
    assert.equal(sent.length, 4);
  });

  test('installs at once for whoever asks at a free register, and never over a sale', async () => {
    const asked = connectApp({ getOfflineModeStatus: { pendingOperations: 0 }, installAppUpdate: INSTALLING });
    state.cart = [{}] as never;
    await nativeAppUpdateInstall();
    // The sale is refused before anything reaches the app, and the one toast tells the person why.
    assert.deepEqual([asked, toasts().length], [[], 1]);
    state.cart = [];
    // A touch just before does not matter here: whoever asks at a free register need not wait for
    // two quiet minutes.
    nativeAppUpdateInteraction();
    await nativeAppUpdateInstall();
    assert.deepEqual([asked.at(-1), nativeAppUpdate.state], ['installAppUpdate', INSTALLING]);
  });

  test('a requested installation waits for saved work, for the app, and for people to be done', async () => {
    let installs = 0;
    let pending = 1;
    connectApp({
      getAppUpdateStatus: READY,
      // A function, so that each question reads the current `pending` and the saved work can be
      // sent halfway through the test.
      getOfflineModeStatus: () => ({ pendingOperations: pending }),
      installAppUpdate: () => {
        // Only the first attempt meets a busy app. That must keep the request for a later try,
        // unlike other errors, which end it.
        if (++installs === 1) throw new POSBridgeError('APK_UPDATE_BUSY', 'Busy.');
        return INSTALLING;
      },
    });
    await nativeAppUpdateInstall();
    const banner = $('.pos-apk-update-banner')!;
    assert.deepEqual(
      [installs, $('button[disabled]', banner)?.textContent, $('.update-lines p:last-child', banner)?.textContent],
      [0, 'Saving work before update…', 'Waits: saved work is not sent yet'],
    );
    pending = 0;
    // Moves the next touch past the one stored with the request, so that it counts as somebody
    // still working.
    now += 1_000;
    nativeAppUpdateInteraction();
    await refreshNativeAppUpdate();
    assert.equal(installs, 0);
    now += 120_000;
    await refreshNativeAppUpdate();
    // One attempt was made and the app was busy; no toast appears, since the request simply goes
    // on waiting.
    assert.deepEqual([installs, toasts()], [1, []]);
    await refreshNativeAppUpdate();
    // The next look tries again without a new press, and success clears the request.
    assert.deepEqual([installs, nativeAppUpdate.request], [2, null]);
  });

  test('a request ends with its outlet, and a refusal is said', async () => {
    const refuse = () => {
      throw new POSBridgeError('NO_SPACE', 'The tablet is full.');
    };
    connectApp({
      getAppUpdateStatus: READY,
      getOfflineModeStatus: { storageError: 'locked' },
      installAppUpdate: refuse,
    });
    await nativeAppUpdateInstall();
    assert.ok(nativeAppUpdate.request);
    // The request was made for another outlet, so the next look drops it instead of installing.
    state.storeId = 8;
    await refreshNativeAppUpdate();
    assert.equal(nativeAppUpdate.request, null);
    connectApp({ getOfflineModeStatus: { pendingOperations: 0 }, installAppUpdate: refuse });
    // Removes the storage error that the first half left behind, which would keep the second
    // request waiting too.
    state.offlineMode.status = {};
    await nativeAppUpdateInstall();
    assert.deepEqual([nativeAppUpdate.request, toasts()], [null, ['The tablet is full.']]);
  });

  test('opens Android’s question again at an idle register, at most every 15 minutes for each kind', async () => {
    // The replies below hand out this same object, so each `Object.assign` changes what the app
    // reports next.
    const status = { ...READY, state: 'confirmation-required' };
    const asked = connectApp({
      getAppUpdateStatus: () => status,
      setAppUpdateSafety: () => status,
      installAppUpdate: () => status,
    });
    const prompts = () => asked.filter(request => request === 'installAppUpdate').length;
    const check = async (minutes: number) => {
      now += minutes * 60_000;
      await refreshNativeAppUpdate();
      return prompts();
    };
    // The prompts are counted from the start: one at once, still one after 14 minutes, two when
    // the 15 are full.
    const counts = [await check(0), await check(14), await check(1)];
    // A missing permission to install is another kind of question with its own 15 minutes, so it
    // is asked without any delay.
    Object.assign(status, { state: 'ready', canRequestInstall: false });
    counts.push(await check(0));
    // After a block by the installer even an hour brings no new prompt. The lower case also shows
    // that the pattern ignores case.
    Object.assign(status, { lastError: 'install_failed_blocked' });
    counts.push(await check(60));
    Object.assign(status, { lastError: '', deferredUntilNextStart: true });
    counts.push(await check(60));
    assert.deepEqual(counts, [1, 1, 2, 3, 3, 3]);
  });

  test('repairs a register that has lost its main one, once a minute and only from an old app', async () => {
    connectAllBut({ offline: { zazavevoOrderBlocked: () => true } });
    // 118 is just below the 119 from which release apps find their main register again; automatic
    // updates are off, so the repair has to switch them on.
    const old = { ...READY, installedVersionCode: 118, ready: false, automaticUpdates: false };
    const asked = connectApp({ configureAppUpdates: { ...old, automaticUpdates: true }, checkAppUpdate: old });
    // 119 is no longer too old, so the app is asked nothing although orders are blocked.
    nativeAppUpdate.state = { ...old, installedVersionCode: 119 };
    await checkBlockedZazaVevoUpdate();
    assert.deepEqual(asked, []);
    nativeAppUpdate.state = old;
    await checkBlockedZazaVevoUpdate();
    // One second short of a minute, so the second call adds nothing to the list.
    now += 59_000;
    await checkBlockedZazaVevoUpdate();
    assert.deepEqual(asked, ['configureAppUpdates true', 'checkAppUpdate']);
  });

  test('is switched to automatic once on each device, in older apps too', async () => {
    nativeAppUpdate.supported = false;
    const replies = { getAppUpdateStatus: READY, setAppUpdateSafety: READY };
    // This app can't be switched to automatic, yet its status is enough to count as supported.
    connectApp(replies);
    await initializeLegacyAppUpdates();
    assert.ok(nativeAppUpdate.supported);
    const asked = connectApp({ ...replies, configureAppUpdates: READY });
    // The attempt with the older app did not use up the one switch; it is sent now, and the call
    // after it does not repeat it.
    await initializeLegacyAppUpdates();
    await initializeLegacyAppUpdates();
    assert.equal(asked.filter(request => request === 'configureAppUpdates true').length, 1);
  });
});
