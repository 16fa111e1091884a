/*
 * Runs `signOutWorkAccount` on a drawn main page, with doubles for the subsystems, the device
 * bridge and the service's replies. The tests steer it through `status` and `mutations`, which the
 * bridge reads anew at each call, and through the answer to `/auth/logout`. They then look at what
 * a person or the device would notice: toasts, the question, the remembered user, the session in
 * `state.boot` and the bridge calls noted in `asked`. Page, bridge and session are set up before
 * each test, since a sign-out that succeeds clears the session.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { OfflineModeStatus } from '../../shared/records';
import { $ } from '../dom';
import { lockPos } from '../lock/pos-lock';
import { removePosLock } from '../lock/pos-lock-record';
import { showApp } from '../navigation/app-shell';
import { state } from '../state';
import { rememberedUser, rememberUser, signedOutOnPurpose } from './remembered-user';
import { signOutWorkAccount } from './sign-out';

describe('signing out', () => {
  usePage(MAIN_PAGE);
  let asked: string[];
  let status: OfflineModeStatus;
  let mutations: object[];

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    asked = [];
    status = { networkAvailable: true };
    mutations = [{ mutationId: 'refused', storeId: state.storeId, request: { path: '' } }];
    // Notes a call as text, with its options as JSON when there are any, so that order and
    // arguments can be compared in one list.
    const note = (name: string) => async (options?: object) => {
      asked.push(options ? `${name} ${JSON.stringify(options)}` : name);
      return {};
    };
    globalThis.POSBridge = {
      isAvailable: true,
      ready: Promise.resolve(null),
      // Reads the variable when called, so a test can assign a new `status` halfway through.
      getOfflineModeStatus: async () => status,
      getOfflineOrders: async () => ({}),
      getOfflineMutations: async () => ({ mutations }),
      configureOfflineMode: note('configureOfflineMode'),
      clearPosSession: note('clearPosSession'),
      configurePosPeers: note('configurePosPeers'),
      stopOrderNotificationStream: async () => ({}),
    } as never;
    state.boot = sessionOf({ user: { has_pos_pin: true } });
    // Stored as a number, but read back below as the string '3'.
    rememberUser(3);
    showApp();
  });
  afterEach(() => Reflect.deleteProperty(globalThis, 'POSBridge'));

  // Waits one turn of the event loop, in which promises that are ready run on; only then is the
  // question looked for.
  const settle = () => new Promise(setImmediate);

  test('keeps what was tapped while the session was ending', async t => {
    const kept: number[] = [];
    // `push` returns the new length, so this draft always counts as saved, while `kept` notes how
    // full the cart was.
    connectAllBut({ ticket: { saveCurrentTicketDraft: () => kept.push(state.cart.length) > 0 } });
    // Runs while the logout request is being answered, between the two times the draft is saved.
    const tapped = () => {
      state.cart.push({ name: 'Kopi', quantity: 1, unitPrice: 1 });
      return null;
    };
    answerRequests(t as TestContext, { 'POST /auth/logout': tapped });
    await signOutWorkAccount({ confirmSignOut: false });
    // The first save, before the request, finds 0 items; the second, after it, finds the Kopi. The
    // cart is empty at the end because a new ticket was begun.
    assert.deepEqual([kept, state.cart], [[0, 1], []]);
  });

  test('asks first, and only when nothing would be lost', async t => {
    const sent = answerRequests(t as TestContext, { 'POST /auth/logout': null });
    // An order that is pending and not refused stops the sign-out before any question is drawn.
    status = { networkAvailable: true, pendingOrders: 1 };
    await signOutWorkAccount();
    assert.match(toasts()[0]!, /^Synchronize all offline operations before signing out/);

    // The network is there, and reconnecting helps nobody.
    Object.assign(state.offlineMode, {
      active: true,
      refusal: { message: 'Already paid.', bill: { id: 11, number: 'M-11', amount: 5000 } },
    });
    // The refusal is told only if a failed mutation is counted and the network isn't known to be
    // down. That check reads `state.offlineMode`, hence the same status there too.
    status = { networkAvailable: true, pendingMutations: 1, failedMutations: 1 };
    state.offlineMode.status = status;
    await signOutWorkAccount();
    // `\s?` also accepts a no-break space between the currency and the amount.
    assert.match(toasts().join(), /was refused.*M-11 · Rp\s?5\.000: Already paid\./);
    Object.assign(state.offlineMode, { active: false, status: null });
    delete state.offlineMode.refusal;

    status = { networkAvailable: true };
    const answered = signOutWorkAccount();
    await settle();
    // The first call still waits for its answer, so this one returns at once and draws no second
    // question.
    void signOutWorkAccount();
    await settle();
    assert.equal(document.querySelectorAll('[data-sign-out-cancel]').length, 1);
    // The second click of a double click was meant for the button below.
    const question = $('.sign-out-question')!.parentElement!;
    question.dispatchEvent(new MouseEvent('click', { bubbles: true, cancelable: true, detail: 2 }));
    assert.ok(question.isConnected);
    assert.equal(document.activeElement, $('[data-sign-out-cancel]'));
    // Tab moves to the button that doesn't have the focus; with two buttons it goes back and forth
    // between them.
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Tab' }));
    assert.equal(document.activeElement, $('[data-sign-out-confirm]'));
    document.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape' }));
    await answered;

    // A lock covers the question, and offers a way out of its own.
    const forgotten = signOutWorkAccount();
    await settle();
    // `forgotten` is awaited next, so the test would hang if locking left the question unanswered.
    lockPos();
    await forgotten;
    removePosLock({ clearRecord: true });

    connectAllBut({ ticket: { saveCurrentTicketDraft: () => false } });
    await signOutWorkAccount({ confirmSignOut: false });
    // No attempt got as far as the logout request: not with the pending order, the refused change,
    // Escape, the lock or the draft that couldn't be saved. The session of user 3 is untouched.
    assert.deepEqual([sent.length, state.boot?.user.id], [0, 3]);
  });

  test('says what isn’t ordered or printed yet, and gives the printers time for it', async t => {
    // Only the first two are under way; 'sent' isn't counted, which makes 2. `list` reads the
    // variable, so emptying it later ends the wait.
    let jobs = [{ status: 'printing' }, { status: 'pending' }, { status: 'sent' }];
    globalThis.NalvoPrint = { list: () => jobs, configure: () => undefined } as never;
    t.after(() => Reflect.deleteProperty(globalThis, 'NalvoPrint'));
    const waitingTickets = () => ['T2', 'Take Away'];
    connectAllBut({ ticket: { saveCurrentTicketDraft: () => true, waitingTickets } });
    const sent = answerRequests(t as TestContext, { 'POST /auth/logout': null });
    const signedOut = signOutWorkAccount();
    await settle();
    assert.match($('.sign-out-question')!.textContent!, /Not ordered yet: 2\..*T2, Take Away/);
    const note = $('[data-unprinted]')!;
    assert.deepEqual([note.hidden, note.textContent], [false, 'Not printed yet: 2']);
    $('[data-sign-out-confirm]')!.click();
    // The printers are looked at every 200 ms, so 250 ms covers one more look with jobs still
    // open; the logout must not have been sent by then.
    await new Promise(done => setTimeout(done, 250));
    assert.deepEqual([sent.length, toasts()], [0, ['Waiting for the printers…']]);
    jobs = [];
    await signedOut;
    assert.equal(sent.length, 1);
  });

  test('tells of refused orders, whether or not the tablet counts them among those that wait', async t => {
    answerRequests(t as TestContext, { 'POST /auth/logout': null });
    mutations = [];
    // The refused order is counted among the pending ones, then apart from them, and in the last
    // round there is none.
    for (const [pendingOrders, failedOrders] of [
      [1, 1],
      [0, 1],
      [0, 0],
    ]) {
      status = { networkAvailable: true, pendingOrders, failedOrders };
      // The round before has set `boot` to null, so each one needs a session of its own.
      Object.assign(state, { boot: sessionOf(), offlineMode: { ...state.offlineMode, status } });
      // A toast left from an earlier round would otherwise make `told` true in the last one.
      $('#toast-stack')!.textContent = '';
      await signOutWorkAccount({ confirmSignOut: false });
      const told = toasts().some(text => text.startsWith('Refused orders stay on this POS.'));
      assert.deepEqual([state.boot, told], [null, failedOrders === 1]);
    }
  });

  test('leaves nothing behind that the device could reopen', async t => {
    // Only a refusal with 401 passes as an ended session. This 500 is thrown on before anything on
    // the device is forgotten, and its message becomes the toast.
    answerRequests(t as TestContext, { 'POST /auth/logout': refused(500, 'BROKEN', 'Not now.') });
    await signOutWorkAccount({ confirmSignOut: false });
    assert.deepEqual([toasts(), rememberedUser()], [['Not now.'], '3']);
    // A Wi-Fi's login page ends no session.
    answerRequests(t as TestContext, { 'POST /auth/logout': new Response('<html>', { status: 401 }) });
    await signOutWorkAccount({ confirmSignOut: false });
    assert.equal(rememberedUser(), '3');

    // A session that has ended already is no obstacle.
    answerRequests(t as TestContext, { 'POST /auth/logout': refused(401, 'AUTH_REQUIRED') });
    state.outletSelectionRequired = true;
    await signOutWorkAccount({ confirmSignOut: false });
    assert.deepEqual([rememberedUser(), signedOutOnPurpose()], [null, true]);
    // Just these two calls: the failed attempts above never reached the bridge, and the offline
    // mode is left alone because the sign-out could be remembered.
    assert.deepEqual(asked, ['clearPosSession', 'configurePosPeers {"enabled":false}']);
    assert.deepEqual([state.boot, state.outletSelectionRequired, $('#auth-screen')!.hidden], [null, false, false]);
  });

  test('switches the device’s offline mode off when the page can remember nothing', async t => {
    answerRequests(t as TestContext, { 'POST /auth/logout': null });
    const storage = globalThis.localStorage;
    // A getter that throws fails at the first touch of the storage, before any method of it is
    // called.
    Object.defineProperty(globalThis, 'localStorage', {
      configurable: true,
      get() {
        throw new Error('Storage is forbidden.');
      },
    });
    await signOutWorkAccount({ confirmSignOut: false });
    // Put back before the test ends, as later ones use the storage again.
    Object.defineProperty(globalThis, 'localStorage', { configurable: true, writable: true, value: storage });
    // The switch-off has to come first, before the device's session is cleared.
    assert.equal(asked[0], 'configureOfflineMode {"enabled":false}');
    assert.equal(state.boot, null);
  });
});
