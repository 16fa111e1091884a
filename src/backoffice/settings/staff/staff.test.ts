/*
 * Runs the staff dialogs and pages against a test page, with answers set up for the requests they
 * make. A test prepares its answers, opens a dialog, changes fields as somebody would, submits,
 * and then looks at what was sent or shown. answerRequests takes the writes first and the reads
 * after them; the list it returns holds the writes, so `sent[0]` is the first save. The session,
 * cache and dialogs are reset before each test, since the code under test shares one `state` and
 * one document.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import { draw, html } from '../../../shared/page/html';
import type { StaffShift } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { openEmployeeEditor } from './employee-editor';
import { renderDriverWorkflow } from './employees-page';
import { openRoleEditor } from './role-editor';
import { openShiftEditor, renderShiftWorkflow, shiftGroups } from './work-shifts';

/**
 * Gives the promises behind a press time to finish. Where 10 ms may not be enough, the tests wait
 * with `until` for what they expect.
 */
const settled = () => new Promise(done => setTimeout(done, 10));
const everything = { create: true, read: true, update: true, delete: true };

describe('staff in the office', () => {
  usePage(MAIN_PAGE);
  beforeEach(() => {
    connectSubsystems();
    // The main part is drawn anew and the dialogs and notices emptied, so a form left open by one
    // test can't be found by the next, whose `field` looks under `modal-root`.
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
    const permissions = { users: everything, roles: everything };
    // An empty cache makes the next `resource` call ask for the rows of this test and not reuse
    // those of the last.
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  const field = (name: string) => $<HTMLInputElement>(`#modal-root [name="${name}"]`)!;
  const pair = (name: string) => $$<HTMLInputElement>(`#modal-root [data-pair="${name}"]`);
  const submit = async () => {
    $('#modal-root form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
  };

  test('boxes of one permission stand alike, reports bring the turnover, and unknown entries stay', async t => {
    // `reports` brings the turnover though `sales_totals` is absent; `close` and `moon` have no
    // box, and have to come through the save untouched.
    const permissions_json = JSON.stringify({
      reports: { read: true },
      pos: { read: true, close: true },
      moon: { read: true },
    });
    const role = { id: 4, name: 'Kasir', permissions_json, active: true };
    const sent = answerRequests(
      t,
      { 'PATCH /api/resources/roles/4': { data: role } },
      { 'GET /api/resources/roles': { data: [role] }, 'GET /api/users': { data: [] }, 'POST /api/usage': {} },
    );
    await openRoleEditor(4);
    const turnover = pair('sales_totals read')[0]!;
    assert.deepEqual([turnover.checked, turnover.disabled], [true, true]);

    // Four boxes carry this pair. Only the first gets the event, so the other three can be ticked
    // by nothing but the form's own handler.
    const [cancel, ...same] = pair('orders update');
    cancel!.checked = true;
    cancel!.dispatchEvent(new Event('change', { bubbles: true }));
    assert.ok(same.length > 2 && same.every(({ checked }) => checked));
    // Takes `reports read` away, which unlocks the turnover but leaves it ticked, and takes
    // `orders update` from the register's boxes too. `pos read` has no box in the office and
    // stays.
    $<HTMLElement>('[data-role-panel="office"] [data-tick-all="no"]')!.click();
    assert.deepEqual([turnover.checked, turnover.disabled, pair('pos read')[0]!.checked], [true, false, true]);
    assert.ok(!cancel!.checked);
    await submit();
    const { permissions_json: saved } = sent[0]!.body as { permissions_json: Record<string, Record<string, boolean>> };
    assert.deepEqual(
      [saved['pos'], saved['moon'], saved['reports']!['read'], saved['zazavevo_dependency']],
      [{ read: true, close: true }, { read: true }, false, { read: false }],
    );
  });

  test('what somebody else has taken from a role meanwhile is not given back', async t => {
    const roleWith = (orders: object) => ({
      id: 4,
      name: 'Kasir',
      permissions_json: JSON.stringify({ orders }),
      active: true,
    });
    let stored = roleWith({ read: true, delete: true });
    const sent = answerRequests(
      t,
      { 'PATCH /api/resources/roles/4': () => ({ data: stored }) },
      { 'GET /api/resources/roles': () => ({ data: [stored] }), 'GET /api/users': { data: [] }, 'POST /api/usage': {} },
    );
    await openRoleEditor(4);
    const [create] = pair('orders create');
    create!.dispatchEvent(new Event('beforeinput', { bubbles: true }));
    create!.checked = true;
    create!.dispatchEvent(new Event('change', { bubbles: true }));
    // Another session takes `delete` away while the dialog, drawn with it ticked, is still open.
    stored = roleWith({ read: true, delete: false });
    await submit();
    const { permissions_json: saved } = sent[0]!.body as { permissions_json: Record<string, object> };
    // `create` comes from the form, `delete` from the newer role, and `update` is false because
    // its box was empty. Sending the form alone would have given `delete` back.
    assert.deepEqual(saved['orders'], { read: true, create: true, update: false, delete: false });
    assert.ok(!('sales_totals' in saved), 'a role that is older than this right loses no shifts by it');
  });

  test('shifts and drivers open for who may not see people: their names are left out', async t => {
    // Without the right to `users`, peopleIfAllowed gives an empty list, so nothing from there can
    // name user 5.
    state.boot!.permissions = {};
    const shift = {
      id: 1,
      user_id: 5,
      shift_date: '2026-10-01',
      start_time: '08:00',
      end_time: '16:00',
      notes: 'Pagi',
    };
    answerRequests(t, {}, { 'GET /api/resources/shifts': { data: [{ ...shift, status: 'scheduled' }] } });
    await renderShiftWorkflow();
    // The `s` flag lets the dot run over line breaks between cells. The count stands where a name
    // would.
    assert.match($('#main-content tbody')!.textContent!, /Pagi.*1 employee/s);
    await renderDriverWorkflow();
    assert.match($('#main-content')!.textContent!, /Ask a manager for access/);
  });

  test('who sees one outlet leaves somebody the others, and a manager their view', async t => {
    // Belongs to outlets 7 and 8 while the session stands in 7; outlet 8 must come back in the
    // save although only the phone number is typed.
    const person = {
      id: 5,
      name: 'Sari Rembulan',
      email: 'sari@example.test',
      role: 'manager',
      active: true,
      role_profile_id: 4,
      store_ids: [7, 8],
    };
    const sent = answerRequests(
      t,
      { 'PATCH /api/users/5': { data: person } },
      {
        'GET /api/users': { data: [person] },
        'POST /api/usage': {},
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: false }] },
      },
    );
    await openEmployeeEditor(5);
    field('phone').value = '0812';
    await submit();
    const { store_ids, phone, name, ...fields } = sent[0]!.body as Record<string, unknown>;
    assert.deepEqual([store_ids, phone, name], [[7, 8], '0812', 'Sari Rembulan']);
    // Checks for the keys, not for their values: sent as null or empty, they would still be part
    // of the change.
    assert.ok(!('work_mode' in fields || 'role' in fields || 'password' in fields || 'pos_pin' in fields));
  });

  test('a driver can become a cashier again, and only owners make owners', async t => {
    const person = {
      id: 5,
      name: 'Sari',
      email: 's@example.test',
      role: 'staff',
      work_mode: 'delivery',
      store_ids: [7],
    };
    const sent = answerRequests(
      t,
      { 'PATCH /api/users/5': { data: person } },
      {
        'GET /api/users': { data: [person] },
        'POST /api/usage': {},
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: true }] },
      },
    );
    await openEmployeeEditor(5);
    assert.equal(field('work_mode').querySelector<HTMLOptionElement>('[selected]')!.value, 'delivery');
    assert.equal(field('work_mode').disabled, false);
    field('work_mode').value = 'cashier';
    await submit();
    assert.equal((sent[0]!.body as { work_mode: string }).work_mode, 'cashier');
    for (const [role, offered] of [
      ['manager', false],
      ['admin_store', true],
    ] as const) {
      state.boot!.user.role = role;
      await openEmployeeEditor();
      assert.equal(!!$('#modal-root [name="role"] [value="admin_store"]'), offered);
    }
  });

  test('an owner without outlets of their own has all of them', async t => {
    const person = { name: 'Ratna', email: 'ratna@example.test', active: true, role_profile_id: null };
    // Neither has `store_ids`. What an absent list means hangs on the role: everything for the
    // owner, nothing for staff.
    const data = [
      { ...person, id: 5, role: 'admin_store' },
      { ...person, id: 6, role: 'staff' },
    ];
    const reads = { 'GET /api/users': { data }, 'GET /api/resources/roles': { data: [] }, 'POST /api/usage': {} };
    answerRequests(t, {}, reads);
    for (const [id, text] of [
      [5, 'All company outlets'],
      [6, 'No outlets assigned'],
    ] as const) {
      await openEmployeeEditor(id);
      assert.equal($('[data-outlet-chips]')!.textContent, text);
    }
  });

  test('another owner gets the outlets of who makes the account, unless somebody chooses them', async t => {
    const owner = { id: 1, name: 'Ratna', email: 'ratna@example.test', role: 'admin_store', active: true };
    let own: number[] | undefined;
    const sent = answerRequests(
      t,
      { 'POST /api/users': { data: { ...owner, id: 9 }, generated_pos_pin: '0417' } },
      {
        'GET /api/users': () => ({ data: [{ ...owner, store_ids: own }] }),
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: true }] },
        'POST /api/usage': {},
      },
    );
    const { boot } = state;
    boot!.stores = [7, 8, 9].map(id => ({ ...boot!.stores[0]!, id, name: `Outlet ${id}` }));
    Object.assign(boot!.user, { id: 1, role: 'admin_store' });
    const type = () => {
      const typed = { first_name: 'Dina', email: 'dina@example.test', role_profile_id: '4' };
      for (const [name, value] of Object.entries(typed)) field(name).value = value;
      for (const name of ['password', 'confirm_password']) field(name).value = 'rahasia-2026';
    };
    const become = (role: string) => {
      field('role').value = role;
      field('role').dispatchEvent(new Event('change', { bubbles: true }));
    };
    // Toggles, so naming an outlet that is ticked already takes it off.
    const tick = (id: string) => $<HTMLElement>(`#modal-root [name="store_ids"][value="${id}"]`)!.click();
    // Text of the chips, steps in order, outlets sent, and the signed-in owner's own outlets if
    // any. Outlet 7 starts ticked: '8', '7', 'admin_store' adds 8, takes 7 off and keeps [8], for
    // a choice made by hand outlasts a change of role. Without one, 'admin_store' takes the
    // maker's outlets: none, sent as [] and shown as all, or 7 and 8 in the last row.
    const roads: [shown: string, steps: string[], store_ids: number[], outlets?: number[]][] = [
      ['All company outlets', ['admin_store'], []],
      ['Outlet 7 ×', ['admin_store', 'staff'], [7]],
      ['Outlet 8 ×', ['8', '7', 'admin_store'], [8]],
      ['Outlet 8 ×', ['admin_store', '8'], [8]],
      ['Outlet 8 ×', ['admin_store', '8', 'staff'], [8]],
      ['Outlet 7 ×Outlet 8 ×', ['admin_store'], [7, 8], [7, 8]],
    ];
    for (const [shown, steps, store_ids, outlets] of roads) {
      own = outlets;
      // Otherwise the people of the last road, with its owner's outlets, would be used again.
      state.cache = {};
      await openEmployeeEditor();
      type();
      // Number('admin_store') is NaN and thus falsy, so words go to `become` and outlet numbers to
      // `tick`.
      for (const step of steps) (Number(step) ? tick : become)(step);
      assert.equal($('[data-outlet-chips]')!.textContent, shown);
      await submit();
      assert.deepEqual((sent.at(-1)!.body as { store_ids: number[] }).store_ids, store_ids);
    }
    assert.equal(sent.length, roads.length);
  });

  test('who has no PIN gets one with the next save, though nothing was typed', async t => {
    const person = { id: 5, name: 'Sari', email: 'sari@example.test', role: 'staff', active: true, store_ids: [7] };
    const sent = answerRequests(
      t,
      { 'PATCH /api/users/5': { data: person, generated_pos_pin: '0417' } },
      {
        'GET /api/users': { data: [{ ...person, role_profile_id: 4, has_pos_pin: false }] },
        'POST /api/usage': {},
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: true }] },
      },
    );
    await openEmployeeEditor(5);
    await submit();
    await until(() => $('.shown-pin'));
    assert.deepEqual([sent.length, $('.shown-pin')!.textContent], [1, '0417']);

    // Its answer got lost: the next one has none.
    let isThere = false;
    // The first call notes the PIN as made and then fails the way a cut connection does; a later
    // one answers without `generated_pos_pin`. The list reads the same flag, so after the loss it
    // says that there is a PIN, which nobody has seen.
    const save = () => {
      if (isThere) return { data: person };
      isThere = true;
      throw new TypeError('Failed to fetch');
    };
    answerRequests(
      t,
      { 'PATCH /api/users/5': save },
      {
        'GET /api/users': () => ({ data: [{ ...person, role_profile_id: 4, has_pos_pin: isThere }] }),
        'POST /api/usage': {},
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: true }] },
      },
    );
    state.cache = {};
    await openEmployeeEditor(5);
    await submit();
    // The first press meets the lost answer; after the second, the dialog has to tell that the PIN
    // can't be shown.
    await submit();
    await until(() => /its PIN got lost/.test($('#modal-root')!.textContent!));
  });

  test('somebody new gets the responsibility that was chosen', async t => {
    const sent = answerRequests(
      t,
      { 'POST /api/users': { data: { id: 9, name: 'Rina' } } },
      {
        'GET /api/users': { data: [] },
        'POST /api/usage': {},
        'GET /api/resources/roles': { data: [{ id: 4, name: 'Kasir', active: true }] },
      },
    );
    await openEmployeeEditor();
    const typed = {
      email: 'rina@example.test',
      password: 'rahasia-2026',
      confirm_password: 'rahasia-2026',
      first_name: 'Rina',
      role_profile_id: '4',
      role: 'manager',
    };
    for (const [name, value] of Object.entries(typed)) field(name).value = value;
    await submit();
    await until(() => sent.length);
    assert.equal((sent[0]!.body as { role: string }).role, 'manager');
  });

  test('after a shift was saved for some of its people only, the next press sends the rest', async t => {
    const people = [1, 2, 3].map(id => ({ id, name: `P${id}`, role: 'staff', active: true, store_ids: [7] }));
    const stored: object[] = [];
    let isDown = true;
    const sent = answerRequests(
      t,
      {
        'POST /api/resources/shifts': () => {
          // The write is in `sent` before its answer is made, so the last entry is the one being
          // answered.
          const { user_id } = sent.at(-1)!.body as { user_id: number };
          // Refuses the second person only while `isDown`, so the first press ends half done.
          if (isDown && user_id === 2) return Response.json({ error: { message: 'No.' } }, { status: 422 });
          stored.push(sent.at(-1)!.body as object);
          return { data: {} };
        },
      },
      {
        'GET /api/users': { data: people },
        'GET /api/resources/shifts': () => ({ data: stored }),
        'GET /api/resources/roles': { data: [] },
        'POST /api/usage': {},
      },
    );
    await openShiftEditor();
    for (const [name, value] of Object.entries({ notes: 'Pagi', start_time: '07:00', end_time: '15:00' }))
      field(name).value = value;
    for (const box of $$<HTMLInputElement>('[name="user_id"]')) box.checked = true;
    await submit();
    isDown = false;
    await submit();
    // Three rows mean that nobody was saved twice: sending all again would give more.
    assert.equal(stored.length, 3);
    // The rows differ in the person alone, so they must fall into one group; the second person is
    // saved late, hence the sorting before the comparison.
    const [group] = shiftGroups(stored as StaffShift[]);
    assert.deepEqual([...group!.userIds].sort(), [1, 2, 3]);
  });
  test('what was made without an answer is found, and not sent again', async t => {
    const cut = () => Promise.reject(new TypeError('Failed to fetch'));
    const role = { id: 4, name: 'Kasir', active: true };
    const people: object[] = [{ id: 1, name: 'Ayu', role: 'staff', active: true, store_ids: [7] }];
    const planned = { user_id: 1, shift_date: '2026-10-01', start_time: '07:00', end_time: '15:00', notes: 'Pagi' };
    // An equal shift stands there already. The save may not take it for its own, so one write
    // still has to go out, after which there are two.
    const shifts: object[] = [{ id: 1, ...planned }];
    // Stores the row and then loses the answer, which is what a save looks like when the
    // connection breaks after the server did its work.
    const keep = (rows: object[]) => () => {
      rows.push({ id: 9, has_pos_pin: true, ...(sent.at(-1)!.body as object) });
      return cut();
    };
    const sent = answerRequests(
      t,
      { 'POST /api/resources/shifts': keep(shifts), 'POST /api/users': keep(people) },
      {
        'GET /api/users': () => ({ data: [...people] }),
        'GET /api/resources/shifts': () => ({ data: [...shifts] }),
        'GET /api/resources/roles': { data: [role] },
        'POST /api/usage': {},
      },
    );
    const type = (typed: object) => {
      for (const [name, value] of Object.entries(typed)) field(name).value = value;
    };
    await openShiftEditor();
    // The person is chosen by a box, so `user_id` is taken out before the rest is typed into
    // fields of the same names.
    const { user_id: _ayu, ...hours } = planned;
    type(hours);
    $<HTMLInputElement>('[name="user_id"]')!.checked = true;
    await submit();
    await until(() => !$('#modal-root form'));
    assert.deepEqual([sent.length, shifts.length], [1, 2]);

    await openEmployeeEditor();
    type({ email: 'Rina@example.test', password: 'rahasia-2026', confirm_password: 'rahasia-2026' });
    type({ first_name: 'Rina', role_profile_id: '4' });
    $<HTMLInputElement>('[name="store_ids"]')!.checked = true;
    await submit();
    // `has_pos_pin` in the list shows that the account was made with a PIN, which went with the
    // lost answer, so the dialog says so instead of sending again.
    await until(() => /its PIN got lost/.test($('#modal-root')!.textContent!));
    assert.equal(sent.length, 2);
  });
});
