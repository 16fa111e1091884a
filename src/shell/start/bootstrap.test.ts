/*
 * Runs bootstrap against a drawn main page with prepared answers from the service, and checks
 * where the person ends up: a form, a lock, an outlet choice or an address. A test sets up the
 * remembered user, the address and, for a register, the Android device; then it starts the session
 * and compares the hash, the page, the requests sent and the recorded steps. State, page memory
 * and storage are shared by the whole module, so they are reset before each test, and several
 * tests start more than once on purpose to see what carries over.
 */
import assert from 'node:assert/strict';
import { afterEach, before, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, refused, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import * as offline from '../../offline';
import type { Boot, OfflineModeStatus, User } from '../../shared/records';
import { SAVED_WORK_WAITS } from '../account/account-checks';
import { signedOutOnPurpose } from '../account/remembered-user';
import { signInAgain } from '../account/session-renewal';
import { submitPosLogin } from '../account/sign-in';
import { connectSubsystems } from '../connect-subsystems';
import { closeModal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { route } from '../navigation/router';
import { api } from '../request/request';
import { page, state } from '../state';
import { bootstrap } from './bootstrap';

/**
 * Holds the id of the remembered user as text; the sessions built here belong to user 3 unless a
 * test gives another id.
 */
const USER = 'nalvo.pos.authenticated-user.v1';
const SESSION = 'GET /api/bootstrap';

/** How an Android register stands when it starts. */
interface Device {
  /**
   * Laid over a status that has a network, so a case names only what differs.
   */
  status?: OfflineModeStatus;
  /** The app has a session to reopen. */
  savedSession?: boolean;
  /** The saved copy of the outlet can take over. */
  canGoOffline?: boolean;
  /** It works from its own database, whose copy of the session this is. */
  local?: Boot;
}

describe('the start of a session', () => {
  usePage(MAIN_PAGE);
  // What the device did and which failures reached the splash, in order.
  let steps: string[];

  before(connectSubsystems);
  beforeEach(() => {
    steps = [];
    drawMainPage();
    localStorage.clear();
    history.replaceState(null, '', '/app');
    // Bootstrap compares the new person with the one remembered by the page and keeps the outlet
    // of the same person, so leftovers of an earlier test would change the result.
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard' });
    state.offlineMode.status = null;
    page.lastUserId = null;
    // Only failures are recorded; the stages and the end of the splash do nothing here.
    globalThis.KuvoAppStartup = { stage() {}, finish() {}, fail: (message: string) => steps.push(message) } as never;
  });
  afterEach(() => {
    closeModal(true);
    // Puts the real subsystems back, and the lines below remove the Android marks; otherwise the
    // next test would start on a register.
    connectSubsystems();
    delete document.documentElement.dataset['posBridgeHost'];
    Reflect.deleteProperty(globalThis, 'POSBridge');
    Reflect.deleteProperty(globalThis, 'KuvoAppStartup');
  });

  function onAndroid({ status = {}, savedSession = false, canGoOffline = false, local }: Device = {}): void {
    document.documentElement.dataset['posBridgeHost'] = 'android';
    globalThis.POSBridge = {
      isAvailable: true,
      ready: Promise.resolve(null),
      getOfflineModeStatus: async () => ({ networkAvailable: true, ...status }),
      canReadPosCloud: () => false,
      stopOrderNotificationStream: async () => ({}),
      getFullscreenStatus: async () => ({}),
    } as never;
    // A step counts once and only if it works. One that returns false leaves no trace, and
    // bootstrap goes on to the next way of starting.
    const said = (step: string, result: boolean) => async () => {
      // A failed request tries the saved copy as well.
      if (result && !steps.includes(step)) steps.push(step);
      return result;
    };
    connectAllBut({
      offline: {
        restoreApkSession: said('reopened', savedSession),
        activateOfflineMode: said('offline', canGoOffline),
        finishOfflineBootstrap: async () => void steps.push('register'),
        ...(local && {
          // A device without a local copy keeps the real functions, since spreading undefined adds
          // nothing.
          localFirstSupported: () => true,
          localFirstEnabled: () => true,
          offlineReadResponse: () => local,
        }),
      },
    });
  }

  // A manager with two outlets, 7 and 8, who may read the register. What `more` holds replaces
  // whole top-level entries: given permissions take the place of the register's, they don't add to
  // them.
  const session = (user: Partial<User>, more: Partial<Boot> = {}): Boot => ({
    ...sessionOf({ user: { role: 'manager', ...user }, stores: [{}, { id: 8 }], permissions: { pos: { read: true } } }),
    pos_entry: true,
    ...more,
  });
  const shownForm = () => document.querySelector<HTMLElement>('.auth-form:not([hidden])')?.id;
  // Returns the requests in the order they were sent, such as "GET /api/bootstrap". With
  // chooseContext the start counts as one right after a sign-in.
  const start = async (t: unknown, answers: Parameters<typeof answerRequests>[1], chooseContext = false) => {
    const sent = answerRequests(t as TestContext, answers);
    await bootstrap(chooseContext);
    return sent.map(({ request }) => request);
  };

  test('a refusal ends where the person can go on', async t => {
    await start(t, { [SESSION]: refused(401, 'AUTH_REQUIRED') });
    assert.equal(shownForm(), 'login-form');
    await start(t, { [SESSION]: refused(403, 'PASSWORD_CHANGE_REQUIRED') });
    assert.equal(shownForm(), 'temporary-password-form');
    await start(t, { [SESSION]: refused(409, 'POS_ACCOUNT_IN_USE') });
    assert.equal($('#app-modal-title')!.textContent, 'Account already signed in');
    await start(t, { [SESSION]: refused(500, 'BROKEN', 'The service broke.') });
    // Only the last refusal, which has no form or dialog of its own, reaches the splash and a
    // toast; the three before it leave neither.
    assert.deepEqual([steps, toasts()], [['The service broke.'], ['The service broke.']]);
  });

  test('the device goes first, and stands in when the service cannot be reached', async t => {
    const saved = { enabled: true, snapshotAvailable: true };
    // Fails as fetch does when there is no connection, unlike `busy`, which is an answer from the
    // service.
    const gone = () => Promise.reject(new TypeError('Failed to fetch'));
    const busy = refused(503, '');
    // A read whose line was cut is repeated once.
    const cases: [Device, answer: Response | (() => Promise<never>), reads: number, steps: string[]][] = [
      [{ savedSession: true }, busy, 0, ['reopened']],
      [{ status: { enabled: true, networkAvailable: false }, canGoOffline: true }, busy, 0, ['offline', 'register']],
      [{ status: saved, canGoOffline: true }, gone, 2, ['offline', 'register']],
      [{ status: saved, canGoOffline: true }, busy, 1, ['offline', 'register']],
      [{}, gone, 4, []],
    ];
    // No read at all means that the device opened the session first. With a saved copy, a cut line
    // costs two reads and an answered 503 only one before the copy takes over.
    for (const [device, answer, reads, expected] of cases) {
      // The recorders look up this variable when they run, so a new array is enough. Without it, a
      // step of the case before would not be recorded again.
      steps = [];
      onAndroid(device);
      const sent = await start(t, { [SESSION]: answer, 'GET /health': { ok: false } });
      assert.equal(sent.filter(request => request === SESSION).length, reads, JSON.stringify(device));
      assert.deepEqual(steps, expected, JSON.stringify(device));
    }
    // The last case had nothing saved and nobody remembered, so it ends at the login form.
    assert.equal(shownForm(), 'login-form');

    // On the same bare device, a remembered user gets a message on the splash instead of being
    // asked to sign in.
    localStorage.setItem(USER, '3');
    await start(t, { [SESSION]: gone });
    assert.deepEqual(steps, ['The POS server cannot be reached. Check the connection, then try again.']);
  });

  test('cashiers begin at the register, unless they came for their orders', async t => {
    // This session names no work mode, which for staff means cashier.
    const cashier = session({ role: 'staff' }, { session: { selected_store_id: 7 } });
    // In the third case "auto" comes to the same as cashier, because this person has the register
    // but no dashboard. Without any permission the register's address gives way to the dashboard,
    // and a manager keeps the address that was asked for.
    const cases: [address: string, Boot, begins: string][] = [
      ['#dashboard', cashier, '#pos'],
      ['#orders', cashier, '#orders'],
      ['#dashboard', session({ role: 'staff', work_mode: 'auto' }, { session: { selected_store_id: 7 } }), '#pos'],
      ['#pos', { ...cashier, permissions: {} }, '#dashboard'],
      ['#reports', session({}, { session: { selected_store_id: 7 } }), '#reports'],
    ];
    for (const [address, boot, begins] of cases) {
      history.replaceState(null, '', address);
      await start(t, { [SESSION]: boot });
      assert.equal(location.hash, begins, address);
    }
    // A start that succeeds remembers its user for the next one.
    assert.equal(localStorage.getItem(USER), '3');
  });

  test('whoever may not see the dashboard begins at their work, and comes back to it', async t => {
    const drawn = async () => {};
    const renderPOS = async () => true;
    // The screens draw nothing, as only the address counts here.
    connectAllBut({ framework: { renderClassic: drawn, renderCatalog: drawn }, registerCatalog: { renderPOS } });
    const [read, all] = [{ read: true }, { read: true, update: true }];
    // Reading alone doesn't make something a person's work: with items to read and ingredients to
    // update, the start is the ingredient library. The second case may read the register too, yet
    // "backoffice" leads it to the members. Whoever has no permission at all still gets the
    // dashboard.
    const cases: [permissions: Boot['permissions'], begins: string, view?: 'backoffice'][] = [
      [{ pos: read, orders: all }, '#pos'],
      [{ pos: read, items: read, members: all }, '#classic/member-management', 'backoffice'],
      [{ items: read, ingredients: all }, '#classic/ingredient-library'],
      [{ items: all, categories: all }, '#catalog'],
      [{ dashboard: read, ingredients: all }, '#dashboard'],
      [{}, '#dashboard'],
    ];
    const work = { memberships: [], work: { url: '/app#dashboard' } };
    for (const [permissions, begins, work_mode = 'auto'] of cases) {
      const boot = session({ role: 'supervisor', work_mode }, { session: { selected_store_id: 7 }, permissions });
      history.replaceState(null, '', '/app');
      await start(t, { [SESSION]: { ...boot, pos_entry: !!permissions.pos }, 'GET /auth/contexts': work }, true);
      // An address left without a hash counts as the dashboard.
      assert.equal(location.hash || '#dashboard', begins);
      // Asking for the dashboard later has to lead to the same place as the start did.
      location.hash = 'dashboard';
      await route();
      assert.equal(location.hash, begins);
    }
  });

  test('who goes on while the first screen still loads stays there', async t => {
    const boot = session({}, { session: { selected_store_id: 7 }, permissions: { dashboard: { read: true } } });
    // Stands for a person who opens another screen while the dashboard loads. The request then
    // fails as well, so the start goes on with an address that is no longer its own.
    const goOn = () => {
      history.replaceState(null, '', '#team');
      return refused(500, 'BROKEN');
    };
    const work = { memberships: [], work: { url: '/app#dashboard' } };
    const sent = await start(t, { [SESSION]: boot, 'GET /api/dashboard': goOn, 'GET /auth/contexts': work }, true);
    // Without this check the test would also pass if the start had stopped before it asked for the
    // work address, which is what could have replaced #team.
    assert.ok(sent.includes('GET /auth/contexts'));
    assert.equal(location.hash, '#team');
  });

  test('whose session had only ended goes on where they were, as does who opens an address; somebody else goes to their work', async t => {
    const permissions = { pos: { read: true }, dashboard: { read: true } };
    const owner = session({}, { pos_entry: true, session: { selected_store_id: 7 }, permissions });
    const work = { memberships: [], work: { url: '/app#dashboard' } };
    const renderClassic = async () => {
      // Makes one address fail only when its screen is drawn, so that the fallback to the person's
      // work is tested after a refusal by the screen too.
      if (state.classicView === 'roles') throw new Error('Your role may not do this.');
    };
    connectAllBut({ framework: { renderClassic } });
    // `before` is the user remembered in storage and `onThisPage` the one this page remembers. The
    // session is always user 3's: a 3 keeps the address, a 4 in either place loses it, and with
    // nobody before it is kept if the person may open it.
    for (const [before, onThisPage, address, leadsTo] of [
      ['3', null, '#classic/merchant', '#classic/merchant'],
      ['4', null, '#classic/merchant', '#dashboard'],
      [null, null, '#classic/merchant', '#classic/merchant'],
      // The person before has signed out in another tab.
      [null, 4, '#classic/merchant', '#dashboard'],
      // Not theirs.
      [null, null, '#classic/roles', '#dashboard'],
      [null, null, '#analytics', '#dashboard'],
    ] as const) {
      localStorage.clear();
      if (before) localStorage.setItem(USER, before);
      page.lastUserId = onThisPage;
      // Replacing the history entry fires no hashchange, so nothing but the start itself reacts to
      // the new address.
      history.replaceState(null, '', address);
      await start(t, { [SESSION]: owner, 'GET /auth/contexts': work }, true);
      assert.equal(location.hash, leadsTo, `${address}, after ${before ?? onThisPage}`);
    }
  });

  test('the lock comes before the choice of the outlet, and that before any screen', async t => {
    const lock = { user_public_id: 'u3', name: 'Sari', store_id: 7, store_name: 'Menteng', locked_at: 1 };
    localStorage.setItem('nalvo.pos.lock.v1', JSON.stringify(lock));
    // The service asks for a choice, but it only takes place if there is more than one outlet.
    const choosing = { session: { selected_store_id: null, requires_outlet_selection: true } };
    await start(t, { [SESSION]: session({}, choosing), 'POST /auth/unlock-pos': null });
    assert.ok($('#pos-lock-screen'));
    $<HTMLInputElement>('#pos-unlock-pin')!.value = '2468';
    $('#pos-unlock-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // Lets the promises behind the unlock request settle before the page is read.
    await new Promise(setImmediate);
    assert.ok($('[data-login-outlet="8"]'));
    // Neither the lock nor the choice may have a screen drawn behind it.
    assert.equal($('#main-content')!.textContent, '');

    closeModal(true);
    // With a single outlet there is nothing to choose: the start goes on by itself and takes
    // outlet 7.
    const [only] = session({}).stores;
    await start(t, { [SESSION]: session({}, { ...choosing, stores: [only!] }) });
    assert.equal($('[data-login-outlet]'), null);
    assert.equal(state.storeId, 7);
  });

  test('the outlet and the ticket of the person before are put away, one’s own are kept', async t => {
    const saved: unknown[] = [];
    // Records under which scope tickets are put away, in place of really storing them.
    globalThis.NalvoTicketDrafts = {
      save: (_: Storage, scope: string) => {
        saved.push(scope);
        return { id: 'draft', revision: 1 };
      },
    } as never;
    const signInTo = (id: number, store: number) =>
      start(t, { [SESSION]: session({ id }, { session: { selected_store_id: store } }) });
    await signInTo(3, 7);
    const ticket = [{ quantity: 1 }] as typeof state.cart;
    state.cart = ticket;
    signInAgain();
    // The service now names outlet 8, but the same person on the same page keeps outlet 7 and the
    // open ticket.
    await signInTo(3, 8);
    assert.deepEqual([state.storeId, state.cart], [7, ticket]);
    signInAgain();
    // Another person takes the outlet that the service names and begins with an empty ticket.
    await signInTo(4, 8);
    assert.deepEqual([state.storeId, state.cart], [8, []]);
    // The ticket is put away under user 3 and outlet 7, so it must be saved before the outlet
    // changes. A set is compared because saving more than once does no harm.
    assert.deepEqual(new Set(saved), new Set(['nalvo.ticket-drafts.v1.3.7']));
    // The shared clean-up doesn't remove this global.
    Reflect.deleteProperty(globalThis, 'NalvoTicketDrafts');
  });

  test('a session that ended before the register’s sales were sent is renewed by their employee alone', async t => {
    const sari = session({ id: 3 }, { session: { selected_store_id: 7 } });
    history.replaceState(null, '', '#classic/roles');
    // The session is first opened with the service and becomes a register's only afterwards, so
    // that there is somebody whose work can wait.
    await start(t, { [SESSION]: sari, 'GET /api/resources/roles': { data: [] } });
    // Two changes wait in a register that works from its own database, where Sari's session is
    // kept as well.
    onAndroid({ status: { pendingOperations: 2 }, local: sari });
    const signIn = () => submitPosLogin('/auth/login', { email: 'x', password: 'y' }, () => bootstrap(true));
    // Brings the two waiting changes into the state before the sign-in is tried.
    await offline.refreshOfflineModeStatus(true);
    answerRequests(t as TestContext, {});
    // While her session still stands, even a sign-in is refused, as it could put somebody else in
    // front of her unsent sales.
    await assert.rejects(signIn(), { message: SAVED_WORK_WAITS });

    const lock = { user_public_id: 'u3', name: 'Sari', store_id: 7, store_name: 'Menteng', locked_at: 1 };
    localStorage.setItem('nalvo.pos.lock.v1', JSON.stringify(lock));
    signInAgain();
    assert.equal(signedOutOnPurpose(), false, 'their employee opens the register again without a network');
    const answers = { 'POST /auth/login': {}, 'POST /auth/logout': null };
    // The service accepts user 4, so it is the start that notices the wrong person and signs them
    // out again.
    const sent = answerRequests(t as TestContext, { ...answers, [SESSION]: session({ id: 4 }) });
    await signIn();
    assert.deepEqual([sent.at(-1)!.request, shownForm()], ['POST /auth/logout', 'login-form']);
    // The session on the page is still user 3's, because the other employee is sent away before
    // the new session is stored.
    assert.deepEqual([toasts(), state.boot!.user.id], [['Another employee has to sign in here first.'], 3]);
    assert.match($('#auth-unsent')!.textContent!, /^\s*Not sent yet: 2 saved changes by Sari/);
    assert.equal($('#sell-on')!.hidden, true, 'nobody else opens the register that she locked');

    // Her own sign-in passes the same check. It also removes the lock without a PIN, since she has
    // just proved who she is.
    answerRequests(t as TestContext, { ...answers, [SESSION]: sari });
    await signIn();
    assert.deepEqual([$('#auth-screen')!.hidden, $('#pos-lock-screen')], [true, null]);
    // Signing out is still refused after the renewal, as the two changes have not been sent.
    await assert.rejects(api('/auth/logout', { method: 'POST' }), { message: SAVED_WORK_WAITS });

    // Now nothing waits and the register no longer works from its own database, which leaves only
    // the ended session to be judged.
    Object.assign(state.offlineMode, { status: { pendingOperations: 0 }, localFirst: false });
    signInAgain();
    assert.equal(signedOutOnPurpose(), false, 'nor does it take a network when nothing waits');
  });
});
