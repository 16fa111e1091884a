/*
 * Tests the parts of the register's frame together on one small page: rail, title bar, dock,
 * icons, clock and member button. Each test starts from a fresh sign-in with selling rights, sets
 * shared state directly, draws into the main element and reads the resulting DOM. State that the
 * sign-in doesn't reset has to be put back by the test that changed it.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { translateAsBrowsersDo } from '../../../tools/testing/translated-page';
import type { PrintOwner } from '../../print/queue/print-job';
import { draw, html, nodesOf, raw } from '../../shared/page/html';
import type { PermissionAction, Permissions, Resource, Role } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $, $$ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { updateStoreClock } from '../../shell/texts/store-clock';

import { cashierMemberButton } from '../ticket/panel/member-button';
import { controlIcon } from './control-icons';
import { keepFrameSteady } from './frame-upkeep';
import { cashierDock, refreshCashierDockAction } from './register-dock';
import { cashierShell, cashierTop } from './register-frame';
import { cashierRail, countGuestOrders, showGuestCalls } from './register-rail';

/**
 * Builds nested permissions from short names: 'orders read' and 'orders create' become `{ orders:
 * { read: true, create: true } }`. Spreading the earlier entry keeps the first action when the
 * second arrives.
 */
const rights = (...names: `${Resource} ${PermissionAction}`[]): Permissions => {
  const permissions: Permissions = {};
  for (const name of names) {
    const [resource, action] = name.split(' ') as [Resource, PermissionAction];
    permissions[resource] = { ...permissions[resource], [action]: true };
  }
  return permissions;
};

const SELLS = rights('pos read', 'orders read', 'orders create', 'payments create', 'toppings read', 'finance read');
/**
 * The spread is shallow, so a resource named in both sets would lose its actions from `SELLS`. The
 * two sets share no resource; keep it so when adding rights.
 */
const MANAGES = { ...SELLS, ...rights('reports read', 'members read', 'reservations read', 'seasonal_prices read') };
const ALL_MODES_OFF = { sold_out: false, reservations: false, seasonal: false, bookkeeping: false };

describe("the register's frame", () => {
  usePage('<main id="main-content"></main>');
  before(connectSubsystems);
  beforeEach(() => signIn(SELLS));
  after(() => {
    signIn({});
    state.boot = null;
    state.route = 'dashboard';
  });

  // Also used in the middle of a test, where it clears the cart, the profile and `posData` again.
  // Set those after signing in, not before. The tags in the name serve the escaping check further
  // down.
  const signIn = (permissions: Permissions, role: Role = 'staff') => {
    const session = sessionOf();
    state.boot = { ...session, permissions, user: { ...session.user, role, name: 'Sari <b>Rembulan</b>' } };
    state.route = 'pos';
    state.storeId = null;
    state.cart = [];
    state.cartMeta.hold_all_items = false;
    state.cashierProfile = null;
    state.posData = null;
    state.submittingOrder = false;
    page.posFullscreenEnabled = false;
  };
  const useModes = (quick_modes: object) => {
    state.cashierProfile = { behavior: { quick_modes } } as never;
  };
  const host = () => $('#main-content')!;
  const tools = (active = 'sale') => {
    draw(host(), cashierRail(active));
    // '#pos/orders' becomes 'orders'. The refresh tool is a button without an `href`, so it takes
    // the fallback name.
    return $$('.rail-tool').map(tool => tool.getAttribute('href')?.slice('#pos/'.length) ?? 'refresh');
  };

  test('the rail offers what the person may do here, in its order', () => {
    const always = ['tables', 'messages', 'orders', 'shift', 'refresh', 'sold-out', 'print-tasks'];
    assert.deepEqual(tools(), [...always, 'bookkeeping', 'attendance']);

    // An explicit `false` differs from a right that was not named: `SELLS` doesn't mention
    // `sales_totals` and still has the shift tool. Refusing it takes away both shift and
    // bookkeeping.
    signIn({ ...SELLS, sales_totals: { read: false } });
    assert.deepEqual(tools(), [...always.filter(view => view !== 'shift'), 'attendance']);

    // The same rights give different tools by role: a manager has no reports, an `admin_store`
    // does.
    signIn(MANAGES, 'manager');
    assert.ok(!tools().includes('reports'));
    signIn(MANAGES, 'admin_store');
    // Has to follow the sign-in above, which sets `posData` to null.
    state.posData = { items: [{ is_seasonal: 1 }], tables: [] } as never;
    const all =
      'sale messages orders reports shift members refresh reservations sold-out print-tasks seasonal bookkeeping attendance';
    assert.equal(tools().join(' '), all);
    // The floor comes without items.
    state.posData = { items: [], tables: [] } as never;
    assert.equal(tools().join(' '), all);
    // Four modes are off, and exactly reservations, sold-out, seasonal and bookkeeping leave the
    // list.
    useModes(ALL_MODES_OFF);
    assert.equal(tools().join(' '), 'sale messages orders reports shift members refresh print-tasks attendance');

    // Rights on orders don't open the rail without 'pos read'.
    signIn(rights('orders read', 'orders create'));
    assert.deepEqual(tools(), []);
  });

  test('the rail says how many prints have failed, until somebody looks at the print tasks', () => {
    const { storeId, boot } = state;
    // A second in the future, so the failure is newer than any look recorded before it.
    const job = { status: 'failed', updatedTime: Date.now() + 1000, retriedBy: null };
    const interrupted = { ...job, status: 'interrupted' };
    // Two of the four count: the sent job didn't fail, and the last one was already retried.
    const jobs = [job, interrupted, { ...job, status: 'sent' }, { ...job, retriedBy: 'again' }];
    // No outlet is chosen here, so `storeId` is null and both sides compare as 0.
    const isOwner = (owner: PrintOwner) => owner.userId === boot!.user.id && owner.storeId === Number(storeId);
    globalThis.NalvoPrint = { list: (owner: PrintOwner) => (isOwner(owner) ? jobs : []) } as never;
    tools();
    assert.equal($('[href="#pos/print-tasks"]')!.dataset['count'], '2');
    // Changes the two counted jobs in place. They now lie just before the look that the next line
    // records, so the count disappears.
    job.updatedTime = interrupted.updatedTime = Date.now() - 1;
    tools('print-tasks');
    tools();
    assert.equal($('[data-count]'), null);
    // The global outlives the test, and rails drawn later would ask it for jobs.
    Reflect.deleteProperty(globalThis, 'NalvoPrint');
  });

  test('the rail counts the guests who wait here, without taking a tool from under a finger', t => {
    const told: unknown[] = [];
    connectAllBut({ orders: { announceCall: (kind, { id }) => void told.push([kind, id]) } });
    t.after(connectSubsystems);
    tools();
    // The element is kept from the first drawing. `isConnected` stays true only if the count was
    // written into it, not into a replacement.
    const tool = $('[href="#pos/messages"]')!;
    const says = () => [tool.isConnected, tool.dataset['count'], tool.getAttribute('aria-label')];
    const call = (id: number) => ({ id, status: 'pending', order_number: `SO-${id}`, create_time: 1 });
    countGuestOrders(2);
    showGuestCalls('waiter_call', [call(1)]);
    // Two guest orders and one waiter call make 3.
    assert.deepEqual(says(), [true, '3', 'Messages (3)']);
    // A payment has tools of its own.
    host().append(nodesOf(cashierRail('orders')));
    showGuestCalls('payment_notice', [call(3)]);
    // A list replaces the one before it for its kind. Guest 3 is in both, so the total is 2 orders
    // + 1 call + 2 payments = 5, on both rails, and guest 4 alone is announced.
    showGuestCalls('payment_notice', [call(4), call(3)]);
    assert.deepEqual(
      $$('[href="#pos/messages"]').map(({ dataset }) => dataset['count']),
      ['5', '5'],
    );
    assert.deepEqual(told, [['payment_notice', 4]], 'who waited before anybody looked is only counted');
    // Order SO-4 belongs to payment call 4; once it is paid, 5 becomes 4.
    state.posData = { orders: [savedOrder({ order_number: 'SO-4', status: 'paid' })] } as never;
    tools();
    assert.equal($('[href="#pos/messages"]')!.dataset['count'], '4', 'whoever has paid waits no more');
    // Counts gathered for one outlet must not show at another.
    state.storeId = 8;
    tools();
    assert.equal($('[data-count]'), null);
  });

  test('the rail marks the view, says who works where, and waits for a data update', () => {
    tools('catalog');
    assert.equal($('.rail-tool.active')!.textContent, 'Cashier');
    // The initials are the first characters of the first two words, 'S' and '<'. The tags appear
    // as text, which shows that the name was escaped.
    assert.equal($('.rail-user')!.textContent!.replace(/\s+/g, ' ').trim(), 'S< Sari <b>Rembulan</b> Store');
    assert.equal($('.rail-logo')!.getAttribute('alt'), 'Kuvo POS');

    state.offlineMode.dataRefreshInFlight = Promise.resolve();
    tools();
    // Reset before the assertions, so a failing one can't leave an update running for later tests.
    // The button was already drawn and keeps its state.
    state.offlineMode.dataRefreshInFlight = undefined;
    const refresh = $<HTMLButtonElement>('[data-pos-refresh]')!;
    assert.deepEqual([refresh.disabled, refresh.getAttribute('aria-busy')], [true, 'true']);
    assert.equal(refresh.textContent, 'Updating data…');
  });

  test('a new frame shows the time at once, and the product logo where the outlet has none to show', async () => {
    // Must run before the drawing, since the observer reports only changes made after it starts.
    keepFrameSteady();
    state.storeId = 7;
    state.boot!.stores[0]!.logo_url = '/uploads/gone.png';
    draw(host(), cashierShell('shift', html``));
    // Mutation observers run as microtasks; one await lets the clock be filled before it is read.
    await Promise.resolve();
    assert.match($('#register-clock')!.textContent!, /:\d\d$/);
    const logo = $<HTMLImageElement>('.rail-logo')!;
    // An `error` event doesn't bubble. It reaches the handler on the document because that listens
    // in the capture phase.
    logo.dispatchEvent(new Event('error'));
    assert.equal(logo.getAttribute('src'), '/assets/logo.svg');
  });

  test('a clock goes on in a page that the browser translates', () => {
    draw(host(), html`<p id="attendance-live-clock">When it was drawn</p>`);
    translateAsBrowsersDo(host());
    updateStoreClock();
    translateAsBrowsersDo(host());
    // The pattern is anchored at both ends, so old words left before or after the time would fail,
    // as would a « in between.
    assert.match(host().textContent!, /^\d[^«]+:\d\d$/);
  });

  test('each view has one title bar and one dock, the orders view its own', () => {
    const count = (view: string, dockInContent: boolean) => {
      const own = view === 'orders' ? cashierTop('Orders') : html``;
      // The content brings no dock of its own, so `dockInContent` shows as a count of zero.
      draw(host(), cashierShell(view, html`${raw(own)}<p>Here</p>`, 'Shift', undefined, dockInContent));
      return [$$('.register-shell > .cashier-rail').length, $$('.cashier-worktop').length, $$('.cashier-dock').length];
    };
    assert.deepEqual(count('shift', false), [1, 1, 1]);
    assert.deepEqual(count('catalog', true), [1, 1, 0]);
    assert.deepEqual(count('orders', false), [1, 1, 0]);
  });

  test('pay, place and hold follow the ticket without a new frame', () => {
    const actions = html`<button id="review-order"></button><button data-action="hold-order"></button>`;
    draw(host(), html`${raw(cashierDock('catalog'))}${raw(actions)}`);
    // A button that isn't on the page gives `false`, just like a disabled one. That is why the pay
    // button's removal gets an assertion of its own below.
    const open = () => {
      refreshCashierDockAction();
      return ['[data-pos-pay]', '#review-order', '[data-action="hold-order"]'].map(
        control => $<HTMLButtonElement>(control)?.disabled === false,
      );
    };
    assert.deepEqual(open(), [false, false, false]);
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    assert.deepEqual(open(), [true, true, true]);
    state.cartMeta.hold_all_items = true;
    // Holding the whole ticket leaves hold as the one action still open.
    assert.deepEqual(open(), [false, false, true]);
    state.cartMeta.hold_all_items = false;
    state.submittingOrder = true;
    assert.deepEqual(open(), [false, false, false]);
    state.submittingOrder = false;

    state.boot!.permissions = rights('pos read', 'orders create');
    assert.deepEqual(open(), [false, true, true]);
    assert.equal($('[data-pos-pay]'), null);
    state.boot!.permissions = SELLS;
    assert.deepEqual(open(), [true, true, true]);
    // The pay button was taken out and put back; a second copy would mean the refresh adds without
    // looking.
    assert.equal($$('[data-pos-pay]').length, 1);
  });

  test('a register that depends on a main register takes no money without it', () => {
    state.cart = [{ name: 'Kopi', quantity: 1, unitPrice: 1 }];
    state.boot!.pos_role_policy = { zazavevo_dependency: true };
    draw(host(), cashierDock('catalog'));
    assert.ok($<HTMLButtonElement>('[data-pos-pay]')!.disabled);
    // The binding ties the answer to this user and outlet. With no outlet chosen it ends in
    // ':null'.
    const now = { status: { ready: true }, checkedAt: Date.now(), binding: `${state.boot!.user.id}:${state.storeId}` };
    Object.assign(page.zazavevoPresence, now);
    refreshCashierDockAction();
    assert.ok(!$<HTMLButtonElement>('[data-pos-pay]')!.disabled);
    // The same answer, aged past 30 seconds, no longer opens the pay button.
    page.zazavevoPresence.checkedAt -= 30_001;
    refreshCashierDockAction();
    assert.ok($<HTMLButtonElement>('[data-pos-pay]')!.disabled);
    // Signing in doesn't reset this record, so the test clears it itself.
    Object.assign(page.zazavevoPresence, { status: null, checkedAt: 0, binding: '' });
  });

  test('an unknown icon is the catalog', () => {
    // 'constructor' is found on the prototype of any plain object, so it checks that the lookup
    // asks for own keys.
    for (const name of ['constructor', '', undefined, 7]) assert.equal(controlIcon(name), controlIcon('catalog'));
    assert.notEqual(controlIcon('fullscreen'), controlIcon('fullscreen-exit'));
  });

  test("the ticket's member is named safely, and chosen by those who may see members", () => {
    draw(host(), cashierMemberButton({ name: '"Ayu" <i>' }));
    // An unescaped quote would end the `title` attribute early, and an unescaped tag would vanish
    // from the text.
    assert.equal($('button', host())!.title, 'Member: "Ayu" <i>');
    assert.equal($('button', host())!.textContent, '"Ayu" <i>');
    draw(host(), cashierMemberButton());
    assert.equal($('button', host())!.textContent, 'Choose member');
    const isOff = () => $<HTMLButtonElement>('button', host())!.disabled;
    // `SELLS` has no right on members, so the button is shown but disabled.
    assert.equal(isOff(), true);
    state.boot!.permissions = rights('pos read', 'members read');
    draw(host(), cashierMemberButton());
    assert.equal(isOff(), false);
  });
});
