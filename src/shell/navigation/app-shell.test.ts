/*
 * Draws the sign-in screen and the shell on a small page and checks what showAuth and showApp make
 * of a session: which form shows, which outlet is taken and which links are visible. The helpers
 * signedIn and begin fill state.boot and call showApp; the outcome is then read from the page or
 * from state. Both screens are drawn anew before each test, while the session is left for each
 * test to set.
 */
import assert from 'node:assert/strict';
import { before, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { draw } from '../../shared/page/html';
import type { Boot, Permissions } from '../../shared/records';
import { showAuth } from '../account/auth-screen';
import { signInScreen } from '../account/sign-in-screen';
import { connectSubsystems } from '../connect-subsystems';
import { $, $$ } from '../dom';
import { state } from '../state';
import { showApp } from './app-shell';
import { ownPage } from './navigation-rights';
import { shellFrame } from './shell-frame';

/** Pages that need no right. */
const ALWAYS = ['public-library', 'operation-reasons', 'shifts'];
const read = { read: true };

const PAGE = '<main id="auth-screen" hidden></main><div id="app-shell" hidden></div>';

describe('sign-in screen and shell', () => {
  usePage(PAGE);
  before(connectSubsystems);
  beforeEach(() => {
    draw($('#auth-screen')!, signInScreen());
    draw($('#app-shell')!, shellFrame());
    // The register test sets this marker on the root element, where drawing the screens anew
    // wouldn't remove it.
    delete document.documentElement.dataset['posBridgeHost'];
    history.replaceState(null, '', '#');
    state.route = 'dashboard';
    state.storeId = null;
  });

  const shownForms = () => $$('.auth-form').flatMap(form => (form.hidden ? [] : [form.id]));
  const signedIn = (permissions: Permissions, role = 'manager', selected: number | null = null) => {
    // The second store has no brand_name, so the switcher's text covers both forms of title: with
    // a brand before the name and without.
    const stores = [{ id: 1, name: 'Menteng', brand_name: 'Kopi' } as never, { id: 2, name: 'Kemang' } as never];
    const session = { selected_store_id: selected };
    state.boot = { user: { name: 'Sari Rahayu', role }, company: {}, stores, session, permissions } as unknown as Boot;
    showApp();
  };

  test('one form shows at a time, with its tab marked', () => {
    showAuth('signup');
    assert.deepEqual(shownForms(), ['signup-form']);
    assert.equal($('.tabs .active')!.dataset['authTab'], 'signup');
    showAuth('otp');
    assert.deepEqual(shownForms(), ['otp-form']);
    assert.equal($('.tabs .active'), null);
    showAuth();
    assert.deepEqual(shownForms(), ['login-form']);
    assert.ok($('#app-shell')!.hidden);
  });

  test('on the register companies are not created, and every address is the register', () => {
    document.documentElement.dataset['posBridgeHost'] = 'android';
    showAuth('signup');
    // The marker makes showAuth fall back to the login form although signup was asked for.
    assert.deepEqual(shownForms(), ['login-form']);
    history.replaceState(null, '', '#dashboard');
    signedIn({ pos: { read: true } });
    assert.equal(location.hash, '#pos');
    assert.ok(document.body.classList.contains('register-mode'));
  });

  test('the outlet is the one that the session chose, or none', () => {
    signedIn({}, 'manager', 2);
    assert.equal($<HTMLSelectElement>('#store-switcher')!.value, '2');
    assert.equal($('#store-switcher')!.textContent!.replace(/\s+/g, ' ').trim(), 'Kopi · MentengKemang');
    // Outlet 9 isn't in the list, and with two stores and nothing selected in the session there is
    // none to fall back on, so it is cleared.
    state.storeId = 9;
    signedIn({});
    assert.equal(state.storeId, null);
  });

  test('a page that begins anew stays in its outlet, whatever another tab has chosen', () => {
    const begin = (selected: number | null, { role = 'manager', id = 5, stores = [1, 2, 3] } = {}) => {
      // Stands for a fresh page load: with no outlet in state, showApp has to choose between the
      // remembered one and the session's.
      state.storeId = null;
      const session = { selected_store_id: selected };
      const outlets = stores.map(id => ({ id, name: `Outlet ${id}` }));
      state.boot = {
        user: { id, name: 'Sari', role },
        company: {},
        stores: outlets,
        session,
        permissions: {},
      } as unknown as Boot;
      showApp();
      return state.storeId;
    };
    // The first call takes 1 from the session and remembers it. The second session names 2, but
    // the remembered 1 is still in the list and wins.
    assert.deepEqual([begin(1), begin(2)], [1, 1]);
    assert.equal($<HTMLAnchorElement>('.vorn-nav [data-menu-key="kitchen"]')!.search, '?store=1');
    // Here 1 is missing from the list, so it is passed over for the session's 2.
    assert.equal(begin(2, { stores: [2, 3] }), 2, 'nobody stays in an outlet that they may no longer enter');
    assert.equal(begin(3, { id: 6 }), 3, 'nor in that of the person before');
    // Outlet 3 was just remembered for person 6. After the sign-in screen it no longer counts,
    // although the same person comes back.
    showAuth();
    assert.equal(begin(2, { id: 6 }), 2, 'a new sign-in begins where it was chosen to');
    // Without a selected outlet in the session the remembered one isn't consulted, and three
    // stores leave no sole one to take.
    assert.equal(begin(null, { id: 6 }), null, 'or asks');
    // Operators skip the remembered outlet, so the second call follows the session from 1 to 2.
    begin(1, { role: 'admin_it_provider' });
    assert.equal(begin(2, { role: 'admin_it_provider' }), 2);
  });

  test('links and groups show what the person may read', () => {
    const visible = (selector: string) => !$(selector)!.hidden;
    // The group has no id of its own, so it is found through a link inside it.
    const library = '.nav-group:has([data-menu-key="library_items"])';
    signedIn({ orders: { read: true } });
    assert.equal(visible('[data-menu-key="library_items"]'), false);
    assert.equal(visible('[data-menu-key="library_orders"]'), true);
    // One visible link is enough to keep its group: Order shows, though Items is hidden.
    assert.equal(visible(library), true);
    // Both links carry the menu key online_store, yet Blacklist also needs the right to read
    // features. The first round leaves that right out, the second adds it.
    for (const features of [{}, { features: { read: true } }]) {
      signedIn({ stores: { read: true }, ...features });
      const blacklist = '[data-classic-view="blacklist"]';
      assert.deepEqual([visible('[data-classic-view="qr-code"]'), visible(blacklist)], [true, 'features' in features]);
    }
    const pages: [Permissions, leadTo: string[]][] = [
      [{ ingredients: read }, ['ingredient-library', 'ingredient-categories']],
      [{ inventory: read }, ['tracking-suppliers', 'tracking-stock', 'tracking-in', 'tracking-out', 'tracking-opname']],
      [{ users: read }, ['employees', 'attendance', 'drivers']],
    ];
    for (const [permissions, views] of pages) {
      signedIn(permissions);
      // Links in ALWAYS show whatever the rights are, so they are taken out before the rest is
      // compared, in menu order.
      const shown = $$('[data-classic-view]').filter(
        link => !link.hidden && !ALWAYS.includes(link.dataset['classicView']!),
      );
      assert.deepEqual(
        shown.map(({ dataset }) => dataset['classicView']),
        views,
      );
    }
    // The right to read orders was enough for the library group above; sales_totals set to false
    // takes the group away again.
    signedIn({ orders: read, sales_totals: { read: false } });
    assert.deepEqual([visible('#backoffice-report-link'), visible(library)], [false, false]);
    signedIn({ pos: read });
    // Shifts is one of the pages that need no right, so it is left as the office page for a person
    // who may only read pos.
    assert.equal(ownPage(true), '#classic/shifts', 'who only comes and goes gets from the register to the office, too');
    signedIn({});
    assert.equal(visible(library), false);
    // The permissions are empty in both rounds, so the role alone decides about these two links.
    for (const [role, shown] of [
      ['admin_store', false],
      ['admin_it_provider', true],
    ] as const) {
      signedIn({}, role);
      assert.equal(visible('#usage-heatmap-link'), shown);
      assert.equal(visible('#vorn-system-debug-link'), shown);
    }
    // The last round signed in an operator with two stores and none selected, so the bar asks for
    // a choice.
    assert.equal($('#provider-client-name')!.textContent, 'Choose a client company or store');
  });
});
