/*
 * Runs the register's settings in a test page against a pretend service and checks what is drawn,
 * stored and kept. Most tests set the open tab in the shared state, draw, act on a control and
 * wait for the replies to settle. The record called stored plays the service's side: changing it
 * directly stands for another register's change, while the page's own changes reach it through the
 * PUT answer. The last test needs no drawing and calls the template and copy helpers directly.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { deepCopy } from '../../shared/deep-copy';
import { draw, html } from '../../shared/page/html';
import type { CashierProfile } from '../../shared/records';
import { $, $$ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { checkerCopies } from './print-templates';
import { templatesOf } from './receipt-templates';
import { renderCashierSettings } from './register-settings';

/**
 * Five milliseconds let the pretend replies and the drawings that follow them finish before a test
 * looks at the page.
 */
const settled = () => new Promise(done => setTimeout(done, 5));

describe("the register's settings", () => {
  usePage(`${MAIN_PAGE}<main id="main-content"></main>`);
  let stored: CashierProfile;
  // Answers reads from stored and merges each saved body into it. A test that changes a profile
  // setting has to call this before it draws.
  const serve = (t: unknown) => {
    const reads = {
      'GET /api/cashier-profile': () => ({ data: deepCopy(stored) }),
      'GET /api/receipt-profile': { data: {} },
    };
    const sent = answerRequests(t as TestContext, { 'PUT /api/cashier-profile': () => save() }, reads);
    const save = () => {
      // Copies go both ways. If the page held the same objects as stored, a later change to stored
      // would alter the profile on the screen too, and the comparison would find no news.
      Object.assign(stored, deepCopy(sent.at(-1)!.body as CashierProfile));
      return { data: deepCopy(stored) };
    };
  };
  // Looks the control up on each call, because a repaint replaces it.
  const box = (setting: string) => $<HTMLInputElement>(`[data-setting="${setting}"]`)!;
  const choose = async (control: HTMLInputElement, value: boolean | string) => {
    if (typeof value === 'boolean') control.checked = value;
    else control.value = value;
    // The event bubbles as a browser's own does, so a listener on an element around the control
    // hears it as well.
    control.dispatchEvent(new Event('change', { bubbles: true }));
    await settled();
  };
  // The drawing module remembers its last panel between tests. Emptying the page disconnects that
  // panel, so a background drawing cannot keep it.
  beforeEach(() => {
    connectAllBut({});
    draw($('#main-content')!, html``);
    stored = {
      store_id: 7,
      behavior: { auto_lock: false },
      printers: { devices: [], lobby: [], kitchen: [], label: [] },
      print_rules: {},
    };
    state.boot = sessionOf({ permissions: { settings: { update: true }, pos: { read: true } } });
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'settings', cache: {}, cashierSettingsTab: 'behavior' });
    page.posSettingsApproval = null;
  });

  test('what happens elsewhere leaves a tab alone, unless it would look different', async t => {
    serve(t);
    await renderCashierSettings();
    const panel = $('#settings-panel')!;
    await choose(box('behavior.auto_lock'), true);
    assert.equal(stored.behavior.auto_lock, true);
    // An emptied cache stands for news from elsewhere. The service's profile equals the one that
    // the change left on the screen, so the panel must remain the same element.
    state.cache = {};
    await renderCashierSettings(false, null, true);
    assert.equal($('#settings-panel'), panel);

    // Changed only on the service's side, so the profiles differ. The behavior tab has no way to
    // follow news in place and is painted anew.
    stored.behavior.quick_order = true;
    state.cache = {};
    await renderCashierSettings(false, null, true);
    assert.notEqual($('#settings-panel'), panel);
    assert.ok(box('behavior.quick_order').checked);

    // One that overtakes a drawing which reads anew does that work as well.
    stored.behavior.quick_order = false;
    // The cache is not emptied this time, so the new value depends on the first call's force. The
    // second call starts while that is still owed, takes it over and may not keep the panel; the
    // first stops because it is no longer current.
    await Promise.all([renderCashierSettings(true), renderCashierSettings(false, null, true)]);
    assert.ok(!box('behavior.quick_order').checked);
  });

  test('promotions follow other registers; a lost answer to that changes nothing', async t => {
    // The reply is looked up at each request, so a test can swap it between drawings.
    let answer: () => unknown = () => ({ data: [{ id: 1, name: 'Happy hour' }] });
    answerRequests(
      t as TestContext,
      {},
      {
        'GET /api/cashier-profile': () => ({ data: deepCopy(stored) }),
        'GET /api/promotions': () => answer(),
      },
    );
    const permissions = { settings: { update: true }, pos: { read: true }, promotions: { read: true } };
    state.boot = sessionOf({ permissions });
    state.cashierSettingsTab = 'promotions';
    await renderCashierSettings();
    const namesAfterNews = async () => {
      state.cache = {};
      await renderCashierSettings(false, null, true);
      await settled();
      return $$('.settings-promotions strong').map(({ textContent }) => textContent);
    };
    // Throws what fetch throws when the network fails. The list must keep its earlier name, and
    // the register must not go offline over a background read.
    answer = () => {
      throw new TypeError('Failed to fetch');
    };
    assert.deepEqual(await namesAfterNews(), ['Happy hour']);
    assert.ok(!state.offlineMode.active);
    answer = () => ({ data: [{ id: 2, name: 'Lunch' }] });
    assert.deepEqual(await namesAfterNews(), ['Lunch']);
  });

  test('a cashier can look at every tab, and change things with an admin’s leave', async t => {
    serve(t);
    // A staff member who may read the register but not update settings: the tabs open with their
    // fields closed.
    state.boot = sessionOf({ user: { role: 'staff' }, permissions: { pos: { read: true } } });
    for (const tab of ['behavior', 'print-rules', 'notifications']) {
      state.cashierSettingsTab = tab;
      await renderCashierSettings();
      const usable = $$<HTMLInputElement>('#settings-panel :is(input, select, [data-needs-approval])');
      // The count comes first because a check on an empty list would pass without finding a single
      // control.
      assert.ok(usable.length > 3 && usable.every(({ disabled }) => disabled), tab);
    }
    // This session has no right to read promotions, so that tab is not offered.
    assert.equal($('[data-cashier-settings-tab="promotions"]'), null);
    assert.equal($('.settings-gate button')!.textContent, 'Enter admin PIN');
    // Made out for the outlet in the state and still valid for a minute. The five minutes in the
    // banner are fixed wording and do not come from this time.
    const approval = { token: 'T', admin_name: 'Hendra', store_id: 7, user_id: 3, expires_time: Date.now() + 60_000 };
    page.posSettingsApproval = approval as never;
    await renderCashierSettings();
    assert.match($('.settings-gate')!.textContent!, /^Approved by Hendra · Editing unlocks for 5 minutes/);
    assert.equal(box('order-push.enabled').disabled, false);
  });

  test('a test notification says why none comes', async t => {
    serve(t);
    state.cashierSettingsTab = 'notifications';
    await renderCashierSettings();
    // Turned off first, so that the test notification has a reason to give.
    await choose(box('order-push.enabled'), false);
    $('[data-push="test"]')!.click();
    await settled();
    assert.match(toasts()[0]!, /^Order alerts are off/);
  });

  test('on a phone, the bar of tabs stays where it was scrolled to when the next one opens', async t => {
    serve(t);
    await renderCashierSettings();
    // Looked up on each use, since opening another tab draws a new bar; the 300 must have been
    // carried over to it.
    const bar = () => $('[role="tablist"]')!;
    bar().scrollLeft = 300;
    $('[data-cashier-settings-tab="print-rules"]')!.click();
    await settled();
    assert.deepEqual([$('[role="tab"].active')!.dataset['cashierSettingsTab'], bar().scrollLeft], ['print-rules', 300]);
  });

  test('print rules: the paper footer in centimetres, and the languages of two copies', async t => {
    serve(t);
    state.cashierSettingsTab = 'print-rules';
    await renderCashierSettings();
    const footer = $<HTMLInputElement>('#cashier-paper-footer')!;
    assert.equal(footer.value, '4');
    // Typed in centimetres, shown with a comma and stored in millimetres: 7.3 becomes 73. A value
    // of 15 is cut to 10, stored as 100, and an empty field counts as 0.
    for (const [typed, shown, mm] of [
      ['7.3', '7,3', 73],
      ['15', '10', 100],
      ['', '0', 0],
    ] as const) {
      await choose(footer, typed);
      assert.deepEqual([footer.value, stored.print_rules.paper_footer_mm, footer.disabled], [shown, mm, false]);
    }
    assert.ok(box('print-rule.print_language_secondary').disabled);
    await choose(box('print-rule.print_two_language_copies'), true);
    await settled();
    assert.equal(box('print-rule.print_language_primary').getAttribute('aria-label'), 'Copy 1 language');
    assert.equal(box('print-rule.print_language_secondary').disabled, false);
  });

  test('templates that nobody has set up yet', () => {
    const { lobby, checker } = templatesOf({});
    assert.deepEqual([lobby.logo, lobby.address, lobby.checker, lobby.font_scale], [true, false, false, 100]);
    assert.equal(checker.quantity_first, true);
    // Only a lobby is stored here. Its scale of 87 becomes 75, the checker takes over its
    // bilingual flag, and the kitchen comes from the defaults.
    const older = templatesOf({ layout: { templates: { lobby: { bilingual: true, font_scale: 87 } } } });
    assert.deepEqual([older.lobby.font_scale, older.checker.bilingual, older.kitchen.waiter], [75, true, true]);
    // Keys are what somebody types, values what is kept: zero, words and negatives give 1,
    // fractions are cut off, and 7 is held at 3.
    const copies = Object.entries({ '0': 1, x: 1, '-2': 1, '2.9': 2, '7': 3 });
    for (const [typed, kept] of copies) assert.equal(checkerCopies(typed), kept, typed);
  });
});
