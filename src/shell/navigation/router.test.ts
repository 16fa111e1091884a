/*
 * Drives the real router through addresses and checks which screen is drawn, with what state and
 * whether it is read anew. The screens are doubles that write their own name into the page, so the
 * page's text tells which one was painted last. A test changes what a screen does through
 * `renders`, and `drawn` keeps the order of the paintings. The page and the main fields of the
 * state are set afresh before each test.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import * as framework from '../../backoffice/framework';
import * as offline from '../../offline';
import * as orders from '../../orders';
import * as ticket from '../../register/ticket';
import { begin } from '../../register/views/opening/pos-loading';
import { draw, html } from '../../shared/page/html';
import { connectDoubles } from '../../subsystems';
import { closeModal, modal } from '../dialogs/dialogs';
import { $ } from '../dom';
import { ApiError } from '../request/api-error';
import { page, state } from '../state';
import { retryWithNetwork } from './route-error';
import { route } from './router';

/**
 * Enough to open the dashboard, the register and the finances; tests that need less empty the
 * permissions themselves.
 */
const EVERYTHING = { dashboard: { read: true }, pos: { read: true }, finance: { read: true } };

describe('the router', () => {
  usePage(MAIN_PAGE);
  /** What the next render of a screen does, by the name of its function. */
  let renders: Record<string, (force: boolean) => unknown>;
  // Names of the screens in the order in which they finished painting.
  let drawn: string[];
  /** The next view of the register has been loaded before. */
  let loaded: boolean;

  // Builds a double for each name. It looks up its behaviour at the call, so a test can change
  // `renders` between two visits.
  const screens = <Door>(...names: (keyof Door & string)[]) =>
    Object.fromEntries(
      names.map(name => [
        name,
        async (force: boolean) => {
          // The name is painted after the wait, without asking whether the screen is still wanted.
          // A late screen thus really covers a newer one, and the router has to put that right.
          // The answer `stays away` is for a screen that ends without painting.
          const result = await renders[name]?.(force);
          if (result === 'stays away') return undefined;
          drawn.push(name);
          $('#main-content')!.textContent = name;
          return result;
        },
      ]),
    ) as Partial<Door>;

  beforeEach(() => {
    renders = {};
    drawn = [];
    loaded = false;
    drawMainPage();
    // The doubles are spread after the real modules, so that they replace the functions of the
    // same name and leave the rest real.
    connectDoubles({
      offline,
      ticket,
      orders: { ...orders, ...screens('renderOrders', 'renderLibraryOrders') },
      registerCatalog: {
        ...screens('renderPOS'),
        // A function, so that a change of `loaded` during a test is seen.
        canShowLoadedPosView: () => loaded,
        canOpenLoadedPosCatalog: () => true,
      },
      reports: screens(
        'renderDashboard',
        'renderReports',
        'renderProfitLoss',
        'renderFinance',
        'renderBookkeeping',
        'renderReceivables',
      ),
      framework: { ...framework, ...screens('renderCatalog', 'renderClassic'), recordUsage: () => undefined },
      settings: screens('renderTeam', 'renderSettings', 'renderSettingsView', 'renderStoreQrCode'),
      consoles: screens('renderUsageAnalytics'),
      workspace: { leaveView: () => undefined },
    });
    // The state is shared by the tests, and several of them empty the permissions or change the
    // outlet.
    state.boot = { ...sessionOf({ permissions: EVERYTHING }), pos_entry: true };
    state.storeId = 7;
    state.route = 'dashboard';
    // Takes back what `onAndroid` sets.
    delete document.documentElement.dataset['posBridgeHost'];
  });

  // Replacing the address fires no `hashchange`, so the router runs just once, by the call below.
  // An empty address drops the hash by going to the bare path.
  const go = (address: string, force = false) => {
    history.replaceState(null, '', address || location.pathname);
    return route(force);
  };
  const onAndroid = () => {
    document.documentElement.dataset['posBridgeHost'] = 'android';
  };
  // Joins the text of nested elements into one line, so that the indentation of the markup doesn't
  // matter.
  const shown = () => $('#main-content')!.textContent!.replace(/\s+/g, ' ').trim();

  test('leads each address to its screen, and what nobody may see to the dashboard', async () => {
    // `constructor` is a name that plain objects inherit, so a careless lookup would find
    // something for it. An unknown tab such as `later` falls back to `expenses`.
    const cases: [address: string, screen: string, expected?: Partial<typeof state>][] = [
      ['', 'renderDashboard'],
      ['#constructor', 'renderDashboard'],
      ['#bookkeeping/later', 'renderBookkeeping', { bookkeepingTab: 'expenses' }],
      ['#bookkeeping/income', 'renderBookkeeping', { bookkeepingTab: 'income' }],
      ['#classic', 'renderClassic', { classicView: 'online-outlet' }],
      ['#classic/qr-code', 'renderStoreQrCode'],
      ['#orders/cancelled', 'renderOrders', { backofficeOrderFilter: 'cancelled' }],
      ['#orders', 'renderOrders', { backofficeOrderFilter: 'all' }],
      ['#analytics', 'renderDashboard'],
      ['#pos/settings/peers', 'renderPOS', { posView: 'settings', cashierSettingsTab: 'peers' }],
      ['#finance', 'renderFinance'],
    ];
    // The cases run on one state, one after another: `#orders` follows `#orders/cancelled` and so
    // shows that the filter goes back to `all`.
    for (const [address, screen, expected = {}] of cases) {
      await go(address);
      assert.equal(drawn.at(-1), screen, address);
      for (const [field, value] of Object.entries(expected))
        assert.equal(state[field as keyof typeof state], value, `${address} ${field}`);
    }
    assert.equal($('#main-content')!.getAttribute('aria-busy'), 'false');
    // Even the right to the dashboard is gone now, yet it remains the place where these addresses
    // end.
    state.boot!.permissions = {};
    for (const address of ['#finance', '#pos', '#receivables']) {
      await go(address);
      assert.equal(drawn.at(-1), 'renderDashboard', address);
    }
  });

  test('a screen that is read anew stays in sight; another outlet never sees it', async () => {
    await go('#team');
    const seen: string[] = [];
    // Notes what the page shows at the moment the reading begins. For the same outlet that is the
    // old screen; after the change to outlet 8 it is the loading notice.
    renders['renderTeam'] = () => void seen.push(shown());
    await go('#team', true);
    state.storeId = 8;
    await go('#team', true);
    assert.deepEqual(seen, ['renderTeam', 'Loading…']);
  });

  test('another page of the office is read anew now and then, but for the menu, whose changes are told', async t => {
    // Just the clock is faked, so waits stay real. It stands still until `tick` moves it.
    t.mock.timers.enable({ apis: ['Date'], now: Date.now() + 60_000 });
    const kept = () => Object.keys(state.cache);
    // One entry of the menu and one of the bookkeeping, both for outlet 7, to see which of them is
    // dropped.
    const readBefore = () => Object.assign(state.cache, { 'items:7:': [], 'bookkeeping:7:/api/bookkeeping': {} });
    await go('#bookkeeping/income');
    readBefore();
    await go('#bookkeeping/income');
    assert.equal(kept().length, 2, 'the same page draws what it has');
    page.orderPushConnection.status = 'live';
    // After 31 seconds a change of page drops the bookkeeping and keeps the menu, whose changes
    // come over the live connection.
    t.mock.timers.tick(31_000);
    await go('#finance');
    assert.deepEqual(kept(), ['items:7:']);
    // The clock hasn't moved since the last change of page, so both entries stay.
    readBefore();
    await go('#reports');
    assert.equal(kept().length, 2, 'read a moment ago');
    t.mock.timers.tick(31_000);
    await go('#finance');
    // The menu's entry alone is left at this point. It outlasts a connection that is reconnecting,
    // but not one that has stopped. Each round goes to a page other than the one before, as the
    // same page would drop nothing.
    for (const [status, left] of [
      ['reconnecting', 1],
      ['stopped', 0],
    ] as const) {
      page.orderPushConnection.status = status;
      t.mock.timers.tick(31_000);
      await go(`#${status === 'stopped' ? 'team' : 'bookkeeping'}`);
      assert.equal(kept().length, left, status);
    }
  });

  test('two quick changes end on the second screen, whichever arrives last', async () => {
    // Takes the promise's `done`, so that the test decides when the report arrives.
    let arrive = () => {};
    const late = new Promise<void>(done => {
      arrive = done;
    });
    renders['renderReports'] = () => late;
    const first = go('#reports');
    await go('#orders');
    assert.equal(shown(), 'renderOrders');
    // The report now paints over the orders, and the orders have to be back at the end.
    arrive();
    await first;
    // Lets work finish that the first call doesn't wait for.
    await new Promise(setImmediate);
    assert.equal(shown(), 'renderOrders');

    let stayAway = (_answer: string) => {};
    renders['renderReports'] = () =>
      new Promise(done => {
        stayAway = done;
      });
    const second = go('#reports');
    await go('#orders');
    modal({ title: 'Employee', body: html`<input value="typed">` });
    // Counted before the late answer, to show that the orders are not drawn a second time.
    const before = drawn.length;
    // This late screen paints nothing, so there is nothing to repair; drawing the orders again
    // could cost somebody the text typed in the dialog.
    stayAway('stays away');
    await second;
    await new Promise(setImmediate);
    assert.deepEqual([drawn.length, !!$('.modal input')], [before, true], 'nothing was covered: the dialog stays');
    closeModal();

    // A failure of a screen that has been left must neither replace the newer one nor raise a
    // toast.
    renders['renderReports'] = () => Promise.reject(new Error('too late to matter'));
    await Promise.all([go('#reports'), go('#team')]);
    assert.equal(shown(), 'renderTeam');
    assert.deepEqual(toasts(), []);
  });

  test('without an outlet, only the team and the settings have something to show', async () => {
    state.storeId = null;
    await go('#team');
    assert.equal(shown(), 'renderTeam');
    // The text depends on the right to create stores: without it the person is told that there is
    // no outlet, with it they are asked to add one.
    await go('#orders');
    assert.match(shown(), /^You have no outlet to work in/, 'nobody is asked for what they may not do');
    state.boot!.permissions.stores = { read: true, create: true };
    await go('#orders');
    assert.match(shown(), /^Add your first store/);
    // The team would otherwise be drawn without an outlet, as above; the former text staying in
    // place shows that nothing was painted.
    state.outletSelectionRequired = true;
    await go('#team');
    // Put back by hand, since `beforeEach` doesn't reset this field.
    state.outletSelectionRequired = false;
    assert.match(shown(), /^Add your first store/, 'nothing is drawn behind the choice of an outlet');
  });

  test('what adds up money is read whenever it is opened, as long as there is a network', async () => {
    // In the same order as the addresses below, because the two lists are compared as they stand.
    const pages = ['Dashboard', 'Reports', 'ProfitLoss', 'Finance', 'Bookkeeping', 'Receivables'];
    const read: string[] = [];
    // Notes the name just when the screen is told to read anew.
    for (const name of pages) renders[`render${name}`] = force => force && read.push(name);
    const openAll = async () => {
      for (const address of ['', '#reports', '#pnl', '#finance', '#bookkeeping', '#receivables']) await go(address);
      // Hands over the names and empties the list for the next round.
      return read.splice(0);
    };
    // The first round merely opens the pages, and its result is dropped; the second shows that
    // pages opened before are read again.
    await openAll();
    assert.deepEqual(await openAll(), pages);
    const connection = page.orderPushConnection;
    // A changed copy takes the connection's place, so that the original can be put back unchanged.
    page.orderPushConnection = { ...connection, status: 'reconnecting' };
    assert.deepEqual(await openAll(), []);
    page.orderPushConnection = connection;
  });

  test('what was opened together with the next screen stays over it, also when a late save has that read anew', async () => {
    await go('#team');
    // Opened before the address changes, so it belongs to the team's page and goes with it.
    modal({ title: 'Before', body: html`` });
    await go('#orders');
    assert.equal($('.modal'), null);
    // Here the address changes first and the dialog opens before the router runs, as when one
    // press does both. It belongs to the new page and must survive the drawing.
    history.replaceState(null, '', '#reports');
    modal({ title: 'Birthday', body: html`` });
    await route();
    assert.equal($('.modal h2')!.textContent, 'Birthday');
    await route(true);
    assert.equal($('.modal h2')?.textContent, 'Birthday');
  });

  test('what is saved late in the office closes no payment, and draws nothing over what somebody types in a sheet', async () => {
    await go('#pos');
    modal({ title: 'Payment', body: html`` });
    // With the payment open the register isn't drawn again.
    await route(true);
    // Keeps a refresh that was put off from running after the test.
    clearTimeout(page.posLiveRefreshTimer ?? undefined);
    assert.equal($('.modal h2')?.textContent, 'Payment');
    closeModal();
    await go('#classic/receipts');
    // A sheet for the current address with unsaved changes: reading the page anew would wipe them
    // out.
    draw($('#main-content')!, html`<form data-sheet-address="#classic/receipts"></form>`);
    globalThis.NalvoModalExit = { hasChanges: () => true } as unknown as typeof globalThis.NalvoModalExit;
    await route(true);
    globalThis.NalvoModalExit = undefined;
    // Each screen was painted once, on opening; neither forced call painted again.
    assert.deepEqual(drawn, ['renderPOS', 'renderClassic']);
  });

  test('a failed screen says why and offers another try', async () => {
    renders['renderReports'] = () => Promise.reject(new ApiError(500, { error: { message: 'The report broke.' } }));
    await go('#reports');
    assert.match(shown(), /We could not load this page The report broke\. Retry$/);
    assert.deepEqual(toasts(), ['The report broke.']);
    const forced: boolean[] = [];
    // `push` returns the new length, which the double passes on like any other result.
    renders['renderReports'] = force => forced.push(force);
    $('#retry-current-view')!.click();
    await new Promise(setImmediate);
    assert.deepEqual([shown(), forced], ['renderReports', [true]]);

    // The way `fetch` reports a lost network. On the register it brings the message about saved
    // work instead of the error's own text, inside the register's shell.
    renders['renderPOS'] = () => Promise.reject(new TypeError('Failed to fetch'));
    await go('#pos');
    assert.match(shown(), /POS could not reconnect\. Your work is saved on this device\. Retry Sign out$/);
    assert.ok($('.register-shell #retry-current-view'));
    renders['renderPOS'] = () => true;
    // Presses the marked Retry button, just as when the connection returns.
    retryWithNetwork();
    await new Promise(setImmediate);
    assert.equal(shown(), 'renderPOS');
    // Saved data that can't be read yet brings a link to the sale in place of signing out; on the
    // sale itself there would be no link.
    renders['renderPOS'] = () => Promise.reject(Object.assign(new Error('Wait.'), { code: 'LOCAL_POS_READ_PENDING' }));
    await go('#pos/orders');
    assert.equal($('.route-error a')!.getAttribute('href'), '#pos');

    // A missing session leads to the sign-in screen.
    renders['renderReports'] = () => Promise.reject(new ApiError(401));
    await go('#reports');
    assert.equal($('#auth-screen')!.hidden, false);
  });

  test('the register gets another chance from a service that is just coming back, until somebody leaves', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    for (const failure of [new ApiError(503), new ApiError(409, { error: { code: 'NOT_NOW', message: 'Not now.' } })]) {
      const forced: boolean[] = [];
      renders['renderPOS'] = force => {
        // `push` returns the new length: 1 at the first call, which fails, and 2 at the second,
        // which passes.
        if (forced.push(force) < 2) throw failure;
      };
      const opened = go('#pos', true);
      // The first attempt must have failed and begun its pause before the clock moves; 700 is the
      // length of that pause.
      await new Promise(setImmediate);
      t.mock.timers.tick(700);
      await opened;
      assert.deepEqual([forced, shown()], [[true, false], 'renderPOS'], 'what has come is not asked for again');
      // Leaves the register, so that the next round opens it anew.
      await go('#orders');
    }

    renders['renderPOS'] = () => Promise.reject(new ApiError(503));
    // Not awaited, because the call is still in its pause when somebody leaves.
    const left = go('#pos');
    await new Promise(setImmediate);
    await go('#orders');
    // Longer than both pauses together, 2,700 milliseconds, so that any attempt still planned
    // would come due.
    t.mock.timers.tick(10_000);
    await left;
    assert.equal(shown(), 'renderOrders');
  });

  test('a loaded view is shown without the notice of the one that was still loading', async () => {
    globalThis.NalvoPosLoading = { begin, markup: () => html`` };
    await go('#pos');
    // This view never finishes loading, so its call can't be awaited, and its notice would stay
    // for good.
    renders['renderPOS'] = () => new Promise(() => undefined);
    void go('#pos/orders');
    assert.ok($('.pos-loading-status'));
    // From here on the register says that the next view can be shown from what is loaded.
    loaded = true;
    renders['renderPOS'] = () => undefined;
    void go('#pos/catalog');
    // Checked without any wait: the old notice has to be gone as soon as the call returns.
    assert.ok(!$('.pos-loading-active'));
    // The notice is global, so it is removed again for the tests that follow.
    globalThis.NalvoPosLoading = undefined;
  });

  test('the Android register shows nothing but the register', async () => {
    onAndroid();
    await go('#reports');
    // The address is corrected too, so that it fits what is shown.
    assert.deepEqual([drawn, location.hash], [['renderPOS'], '#pos']);
    // Other devices fall back to the dashboard here; the Android register has none and explains
    // the refusal.
    state.boot!.permissions = {};
    await go('#pos');
    assert.match(shown(), /^POS access required/);
  });

  test('opens the settings view that was asked for, with its data', async t => {
    const sent = answerRequests(t as TestContext, {
      'GET /api/company': { data: { id: 1 } },
      'GET /api/resources/tables': { data: [] },
      'GET /api/resources/table-groups': { data: [] },
    });
    state.settingsTarget = 'merchant';
    await go('#settings');
    // The frame of the settings comes first, then the chosen view inside it.
    assert.deepEqual(drawn, ['renderSettings', 'renderSettingsView']);
    assert.equal(sent.length, 3);
    // The target counts for one visit and is cleared once it has been used.
    assert.equal(state.settingsTarget, null);
  });
});
