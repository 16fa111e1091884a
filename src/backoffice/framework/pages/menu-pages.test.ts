/*
 * Draws whole back-office pages into a test page, with the service's replies set by each test, and
 * checks what stands on the screen and what was sent. `open` gives every page a new session,
 * outlet 7 and an empty cache; calling `renderClassic` again afterwards keeps them and tries the
 * redraw. Events return before their work is done, so `submit` waits a moment before anything is
 * checked.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html } from '../../../shared/page/html';
import type { Permissions } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openFeatureModal } from './feature-pages';
import { renderClassic } from './menu-pages';

/**
 * Long enough for the prepared replies and the handlers that wait for them to finish.
 */
const settled = () => new Promise(done => setTimeout(done, 5));

describe('the pages of the navigation groups', () => {
  usePage(MAIN_PAGE);
  // Drawing the shell replaces the main area only. Toasts and dialogs have hosts of their own and
  // are emptied by hand, or the messages of one test would be counted in the next.
  beforeEach(() => {
    connectSubsystems();
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  after(() =>
    Object.assign(state, { boot: null, storeId: null, cache: {}, route: 'dashboard', classicView: 'online-outlet' }),
  );

  // Without permissions given, the session has an empty set. The empty cache makes the page ask
  // the service, so the replies of this test are the ones that are drawn.
  function open(classicView: string, permissions: Permissions = {}): Promise<unknown> {
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {}, route: 'classic', classicView });
    return renderClassic(true);
  }
  // Cancelable, so that a handler can keep the form from being sent by the browser itself.
  const submit = async (form: Element) => {
    form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
  };

  // No view is called 'planets', so `renderClassic` falls back to 'member-management', which asks
  // for the members.
  test('an unknown one is the list of members', async t => {
    answerRequests(t, { 'GET /api/resources/members': { data: [] } });
    await open('planets');
    assert.equal($('h1')!.textContent, 'Member management');
    assert.match($('.outlet-strip')!.textContent!, /Kopi Senja Menteng\s+Asia\/Jakarta/);
  });

  test('one that still reads stays away once somebody has gone on', async t => {
    const data = [{ id: 1, name: 'Kasir', permissions: {} }];
    answerRequests(t, { 'GET /api/resources/roles': { data }, 'GET /api/resources/members': { data: [] } });
    // Not awaited: the roles are still being read when the members are opened, and their reply
    // must not replace that page.
    const late = open('roles');
    await open('member-management');
    await late;
    assert.equal($('h1')!.textContent, 'Member management');
    // Now the route itself is another one, so `renderClassic` returns before it reads or draws and
    // the text stays.
    state.route = 'reports';
    $('#main-content')!.textContent = 'Sales';
    await renderClassic(true);
    assert.equal($('#main-content')!.textContent, 'Sales');
  });

  test("a search finds any of a record's words, and the download follows it", async t => {
    const data = [
      { id: 1, name: 'Toko Es', city: 'Bandung' },
      { id: 2, name: 'Kopi Gayo', city: 'Takengon', code: '24-001', phone: '+6281255501002' },
    ];
    answerRequests(t, { 'GET /api/resources/suppliers': { data } });
    await open('tracking-suppliers', { inventory: { read: true } });
    // The role may read only, so there is no button to add a supplier.
    assert.equal($('[data-new-resource]'), null);
    const search = $<HTMLInputElement>('[data-list="search"]')!;
    const find = (typed: string) => {
      search.value = typed;
      search.dispatchEvent(new Event('input', { bubbles: true }));
      return $$('tr[data-row]').map(row => row.dataset['row']);
    };
    // Upper and lower case are alike, but a space at the end counts. The quoted "city" finds both
    // records because it is the name of a field in each.
    assert.deepEqual([find('TAKENGON'), find('takengon '), find('"city"')], [['2'], [], ['1', '2']]);
    // The leading 0 stands for the +62 of the stored number, and the hyphen and the space are
    // passed over.
    assert.deepEqual(find('0812-5550 1002'), ['2'], 'a phone number as people write it');
    // Digits with a hyphen could also be taken for a phone number; they still have to find the
    // code 24-001.
    assert.deepEqual(find('24-00'), ['2'], 'a code');
    // One row is shown, yet the count is of all records.
    assert.equal($('.count')!.textContent, '2 record(s)');
    // Unless the & is encoded in the address, `q` would end before it and the download would hold
    // other rows than the screen.
    find('es & kopi');
    const address = new URL($<HTMLAnchorElement>('[download]')!.href);
    assert.deepEqual(
      [address.pathname, address.searchParams.get('q')],
      ['/api/resources/suppliers/export', 'es & kopi'],
    );

    // A list that a save draws anew goes on in what was found; another page begins with all.
    const found = () => [$<HTMLInputElement>('[data-list="search"]')!.value, $$('tr[data-row]').length];
    find('Takengon');
    await renderClassic(true);
    assert.deepEqual(found(), ['Takengon', 1]);
    find('"city"');
    // Tells the page that the address has changed, which ends the search that a plain redraw
    // keeps.
    dispatchEvent(new Event('hashchange'));
    await renderClassic(true);
    assert.deepEqual(found(), ['', 2]);
  });

  test('switches begin as they are stored, and what was refused stays as it was set', async t => {
    const data = [
      { scope: 'online', key: 'dine_in_enabled', value: false },
      { scope: 'online', key: 'pickup_enabled', value: true },
    ];
    // One reply for each PUT in turn: seven settings are accepted and the eighth is refused.
    const replies = [
      ...Array(7).fill({ data: {} }),
      Response.json({ error: { message: 'Too late.' } }, { status: 409 }),
    ];
    // `sent` holds the requests of the first table only. Those of the second are answered without
    // being counted, so reading the settings does not change the 8 expected below.
    const sent = answerRequests(t, { 'PUT /api/settings': () => replies.shift() }, { 'GET /api/settings': { data } });
    await open('online-settings', { settings: { update: true } });
    const on = () => $$<HTMLInputElement>('[role="switch"]').map(({ checked }) => checked);
    // Two settings are stored, so at least five of the seven switches show a default.
    assert.deepEqual(on(), [true, false, false, true, false, true, true]);
    // Set without a change event: the form is read when it is submitted.
    $$<HTMLInputElement>('[role="switch"]')[1]!.checked = true;
    // Somebody else, meanwhile.
    data[1]!.value = false;
    await submit($('.settings-sheet')!);
    assert.deepEqual(sent[1]!.body, {
      company_id: 1,
      store_id: 7,
      scope: 'qr',
      key: 'temporary_guest_enabled',
      value: true,
    });
    // The refusal gives one message, and the switch stays on as it was set instead of going back.
    assert.deepEqual([sent.length, toasts(), on()[1]], [8, ['Too late.'], true]);
    // Pickup was on when the sheet was drawn and nobody touched it. The save therefore sends the
    // false stored since, and does not undo somebody else's change.
    const pickup = sent.find(({ body }) => (body as { key: string }).key === 'pickup_enabled')!;
    assert.equal((pickup.body as { value: unknown }).value, false);

    // Without the permission to update, every input and select is disabled and there is no submit
    // button.
    await open('online-settings');
    assert.equal($('.settings-sheet :is(input, select):not(:disabled), .settings-sheet [type="submit"]'), null);
  });

  test('nobody is offered what their role refuses', async t => {
    // Serves as an evaluation and as a shift. It has no `data`, so the columns of the evaluation
    // also have to manage without it.
    const row = { id: 4, name: 'Sari', shift_date: '2026-10-01', user_id: 5, create_time: 1 };
    answerRequests(t, {
      'GET /api/features/evaluations': { data: [row] },
      'GET /api/resources/shifts': { data: [row] },
      'GET /api/member-points-settings': { data: { earning_enabled: true } },
      'GET /api/users': { data: [] },
    });
    const all = { read: true, create: true, update: true };
    const offers = '[data-edit-feature], [data-new-shift], [type="submit"]';
    // Each page is opened twice, first without permissions and then with them; its name is the
    // message that tells which one failed. For evaluations the offer is the edit button, since
    // none can be added.
    for (const page of ['evaluations', 'shifts', 'point-settings']) {
      await open(page);
      assert.equal($(`#main-content :is(${offers})`), null, page);
      await open(page, { features: all, users: all, members: all });
      assert.ok($(`#main-content :is(${offers})`), page);
    }
  });

  test('a manager is offered no changes of the owner', async t => {
    // The manager gets the id 40 and the admin_store account 41.
    const data = ['manager', 'admin_store'].map((role, id) => ({ id: id + 40, name: role, role, active: true }));
    answerRequests(t, { 'GET /api/users': { data }, 'GET /api/resources/roles': { data: [] } });
    const all = { read: true, update: true, delete: true };
    await open('employees', { users: all, roles: all });
    // Only the role changes while the permissions stay full, so the role alone takes the button
    // from 41.
    state.boot!.user.role = 'manager';
    await renderClassic(true);
    assert.deepEqual(
      $$('[data-edit-employee]').map(button => button.dataset['editEmployee']),
      ['40'],
    );
  });

  test("a guest's review is changed once, however often Save is pressed", async t => {
    // `active` is the number 0 here, as a service may store it; the form has to send it back as
    // false.
    const review = { id: 4, name: 'Sari', code: null, active: 0, create_time: 1, data: { rating: 5, content: 'Enak' } };
    const sent = answerRequests(
      t,
      { 'PATCH /api/features/evaluations/4': { data: review } },
      { 'GET /api/features/evaluations': { data: [review] }, 'POST /api/usage': {} },
    );
    await open('evaluations');
    assert.deepEqual([$('[data-new-feature]'), $('[data-delete-feature]')], [null, null]);
    await openFeatureModal('evaluations', 4);
    const form = $<HTMLFormElement>('#dialog-form')!;
    $<HTMLInputElement>('[name="rating"]', form)!.value = '';
    // Not awaited, so the second submit arrives while the first is still under way. Only one PATCH
    // may come of the two.
    void submit(form);
    await submit(form);
    assert.equal(sent.length, 1);
    const { active, code, data } = sent[0]!.body as typeof review;
    // The cleared rating is sent as null and not as 0, and the feedback that nobody touched goes
    // along unchanged.
    assert.deepEqual([active, code, data.rating, data.content], [false, null, null, 'Enak']);
    assert.deepEqual(toasts(), ['Evaluation saved.']);
  });
});
