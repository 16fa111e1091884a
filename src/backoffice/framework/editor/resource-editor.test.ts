/*
 * Drives openResourceModal against a small service held in memory. In place of fetch stands
 * answer(), which reads and changes rows, notes writes in sent and takes their outcome from fates.
 * A test fills rows, opens a dialog, sets fields, calls save() and compares what was sent with
 * what is stored or shown. The shell's state is shared by all tests, so beforeEach sets it anew.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { categoryBranchIds, categoryTreeRows } from '../../../shared/catalog/category-tree';
import { draw, html } from '../../../shared/page/html';
import { closeModal } from '../../../shell/dialogs/dialogs';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import '../../catalog/fees/fee-editor.script';
import { openResourceModal } from './resource-editor';

interface Sent {
  method: string;
  path: string;
  body: Record<string, unknown>;
}

describe('a record in its dialog', () => {
  usePage();
  /** What the service has, by the type of the rows. */
  let rows: Record<string, { id: number; name: string; [field: string]: unknown }[]>;
  // Holds writes only, in order of arrival, and notes them before their fate is decided: a refused
  // or lost one is in here too.
  let sent: Sent[];
  /** What becomes of the next writes; any other succeeds. */
  let fates: ('refused' | 'unsent' | 'lost' | 'ok')[];

  beforeEach(() => {
    [rows, sent, fates] = [{}, [], []];
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    connectDoubles({ offline, registerCatalog: { categoryBranchIds, categoryTreeRows } });
    // Set again for each test, because the two about users put a fetch of their own in its place.
    mock.method(globalThis, 'fetch', answer);
    const stores = [{ id: 7, name: 'Menteng', company_id: 3 }];
    Object.assign(state, { cache: {}, storeId: 7, boot: { user: { id: 1 }, stores, permissions: {}, company: {} } });
  });
  after(() => {
    mock.restoreAll();
    Object.assign(state, { cache: {}, storeId: null, boot: null });
  });

  async function answer(url: string, { method = 'GET', body }: RequestInit = {}): Promise<Response> {
    const path = new URL(url, 'http://x').pathname;
    // Fits addresses with a part before the type: /api/resources/suppliers/1 gives type suppliers
    // and id 1. An address like /api/users/9 would give type 9, which is why the tests about users
    // answer those themselves.
    const [, , , type = '', id] = path.split('/');
    rows[type] ??= [];
    // The query plays no part: a read for ids=5 gets the whole list, and the saver picks its row
    // by id.
    if (method === 'GET') return Response.json({ data: rows[type].map(row => ({ ...row })) });
    const fields = body instanceof FormData ? Object.fromEntries(body) : JSON.parse(String(body));
    sent.push({ method, path, body: fields });
    // Each write takes one fate from the front; once the list is empty, writes succeed.
    const fate = fates.shift() ?? 'ok';
    if (fate === 'refused') return Response.json({ error: { message: 'This code is taken.' } }, { status: 422 });
    // Thrown before rows changes, whereas 'lost' throws the same error after the change. The
    // dialog can't tell the two apart by the error, and has to find out whether its record exists.
    if (fate === 'unsent') throw new TypeError('Failed to fetch');
    let row = rows[type].find(each => each.id === Number(id));
    if (row) Object.assign(row, fields);
    else if (!path.startsWith('/api/media/')) {
      // Ids follow the length of the list, so the first record added to one row gets id 2.
      // Pictures under /api/media/ are noted in sent but never become rows.
      row = { ...fields, id: rows[type].length + 1 };
      rows[type].push(row!);
    }
    if (fate === 'lost') throw new TypeError('Failed to fetch');
    return Response.json({ data: row });
  }

  const field = (name: string) => $<HTMLInputElement>(`#resource-form [name="${name}"]`)!;
  async function save(): Promise<void> {
    $('#resource-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    // The submit event gives back no promise to wait for. Twelve turns of the event loop let the
    // reads, writes and redrawing behind it finish; a longer chain of requests would need more.
    for (let turn = 0; turn < 12; turn++) await new Promise(done => setImmediate(done));
  }

  test('is there once, whatever happened to its first saves', async () => {
    rows['suppliers'] = [{ id: 1, name: 'Toko Es' }];
    await openResourceModal('suppliers');
    await save();
    assert.equal(sent.length, 0, 'a name is missing');
    field('name').value = 'Kopi Gayo';
    // The second press is refused and stores nothing. The third stores row 2 and then loses its
    // reply, yet the dialog closes after two POSTs in all: the new row was recognised, not sent
    // again.
    fates = ['refused', 'lost'];
    await save();
    assert.deepEqual([$('.form-failure')!.textContent, field('name').value], ['This code is taken.', 'Kopi Gayo']);
    field('code').value = 'SUP-2';
    await save();
    assert.deepEqual(
      sent.map(({ method, path }) => `${method} ${path}`),
      ['POST /api/resources/suppliers', 'POST /api/resources/suppliers'],
    );
    assert.deepEqual(
      rows['suppliers'].map(({ name, code }) => [name, code]),
      [
        ['Toko Es', undefined],
        ['Kopi Gayo', 'SUP-2'],
      ],
    );
    assert.equal($('#resource-form'), null);
  });

  test('who has just become a member at the register is the one shown there', async t => {
    const shown: unknown[] = [];
    connectDoubles({ offline, workspace: { refreshMemberActions: async id => void shown.push(id) } });
    const { route } = state;
    // beforeEach doesn't set the route, so without this the register would stay the current screen
    // for the tests that follow.
    t.after(() => Object.assign(state, { route }));
    Object.assign(state, { route: 'pos' });
    rows['members'] = [{ id: 1, name: 'Budi' }];
    await openResourceModal('members');
    field('name').value = 'Maya';
    field('phone').value = '+6281255503333';
    await save();
    // One member was there, so Maya is made with id 2. That number reaches the register through
    // edit.id, which is filled by the save.
    assert.deepEqual(shown, [2]);
  });

  test('a member that a colleague has just added under the same name is somebody else', async () => {
    rows['members'] = [];
    await openResourceModal('members');
    // Added after the dialog has read its list, so this row isn't among the known ones and bears
    // the very name about to be typed. Only the telephone number tells the two people apart.
    rows['members'].push({ id: 1, name: 'Budi Santoso', phone: '+6281255501111' });
    field('name').value = 'Budi Santoso';
    field('phone').value = '+6281255502222';
    // Nothing is stored by the first press. If the second took the colleague's row for its own,
    // the list would stay at one member instead of two.
    fates = ['unsent'];
    await save();
    assert.notEqual($('.form-failure')!.textContent, '');
    await save();
    assert.equal(rows['members'].length, 2);
  });

  test('what moves by itself is sent only when somebody has changed it', async () => {
    rows['members'] = [{ id: 5, name: 'Dewi', phone: '+6281234567890', points_balance: 12_000 }];
    await openResourceModal('members', 5);
    assert.equal(field('points_balance').value, '12.000');
    field('email').value = 'dewi@example.com';
    await save();
    // The balance was left alone, so it stays out of the request: a sale in the meantime may have
    // moved it, and sending 12000 would undo that.
    assert.ok(!('points_balance' in sent[0]!.body));

    await openResourceModal('members', 5);
    field('points_balance').value = '13.500';
    await save();
    assert.equal(sent[1]!.body['points_balance'], '13500');

    await openResourceModal('members', 5);
    // The dialog opened with 13.500 and the service now has 14000. Saving 13.600 would wipe out
    // the movement in between, so it ends in a message and the dialog stays open until closeModal.
    rows['members'][0]!['points_balance'] = 14_000;
    field('points_balance').value = '13.600';
    await save();
    assert.match($('.form-failure')!.textContent!, /Somebody else has changed this/);
    closeModal(true);
    await openResourceModal('members', 5);
    assert.equal(field('points_balance').value, '14.000');
  });

  test('an offer without a maximum has none, and not one of nothing', async () => {
    rows['promotions'] = [{ id: 5, name: 'Sore', scope: 'order', discount_type: 'percentage', value: 10 }];
    await openResourceModal('promotions', 5);
    await save();
    // The row has no max_discount, so nothing is typed there. It has to go out as null, since 0
    // would be a maximum of nothing.
    assert.equal(sent[0]!.body['max_discount'], null);
  });

  test('a telephone number that somebody else has put right meanwhile stays so', async () => {
    rows['suppliers'] = [{ id: 1, name: 'Toko Es', phone: '0811', active: 1 }];
    await openResourceModal('suppliers', 1);
    // Changed behind the open dialog, which still shows 0811 and active. Only the code is typed,
    // so the other two must follow the service's newer values; the stored 0 goes out as false.
    Object.assign(rows['suppliers'][0]!, { phone: '0822', active: 0 });
    field('code').value = 'ES';
    await save();
    const { code, phone, active } = sent[0]!.body;
    assert.deepEqual([code, phone, active], ['ES', '0822', false]);
  });

  test('a picture that fails is tried again, not the record and not the pictures before it', async () => {
    rows['units'] = [{ id: 1, name: 'Gram' }];
    await openResourceModal('ingredients');
    field('name').value = 'Gula aren';
    field('unit_id').value = '1';
    field('cost_per_unit').value = '25.000';
    const { File } = document.defaultView!;
    const pictures = ['a', 'b'].map(name => new File([name], `${name}.png`));
    // The files of an input can't be filled with a plain array by assignment, so the property
    // itself is replaced on this one element.
    Object.defineProperty(field('_image'), 'files', { value: pictures });
    // One fate for each write of the first press: the record, a.png, b.png. The second press has
    // an id by then and sends a PATCH instead of a POST, skips a.png because it is in uploaded,
    // and repeats b.png alone.
    fates = ['ok', 'ok', 'refused'];
    await save();
    await save();
    assert.deepEqual(
      sent.map(({ method, path, body }) => `${method} ${path} ${(body['image'] as File)?.name ?? ''}`),
      [
        'POST /api/resources/ingredients ',
        'POST /api/media/ingredient/1 a.png',
        'POST /api/media/ingredient/1 b.png',
        'PATCH /api/resources/ingredients/1 ',
        'POST /api/media/ingredient/1 b.png',
      ],
    );
    assert.equal(sent[0]!.body['cost_per_unit'], '25000');
  });

  test('a category goes below any but its own branch; one that was deleted stays chosen', async () => {
    rows['categories'] = [
      { id: 1, name: 'Minuman' },
      { id: 2, name: 'Kopi', parent_category_id: 1 },
      { id: 3, name: 'Es kopi', parent_category_id: 2 },
      { id: 4, name: 'Makanan', parent_category_id: 99 },
    ];
    const offered = () => [...field('parent_category_id').querySelectorAll('option')].map(option => option.textContent);
    await openResourceModal('categories', 2);
    // Kopi is left out as the category being edited, and Es kopi because it lies below it; either
    // as parent would close a circle. Makanan is offered although its parent 99 isn't in the list.
    assert.deepEqual(offered(), ['Select parent category…', 'Minuman', 'Makanan']);
    const toggle = $<HTMLInputElement>('#category-subcategory-toggle')!;
    toggle.checked = false;
    toggle.dispatchEvent(new Event('change', { bubbles: true }));
    await save();
    // An empty string, not a missing field, is what takes the category out from under its parent.
    assert.deepEqual([sent[0]!.body['parent_category_id'], $('#resource-form')], ['', null]);
    await openResourceModal('categories', 4);
    // A select without an option for 99 would fall back to another value, and the next save would
    // move the category unasked.
    assert.equal(field('parent_category_id').value, '99');
  });

  test('members have a tier only for those who may see tiers', async () => {
    rows['members'] = [{ id: 5, name: 'Dewi', phone: '+6281234567890' }];
    for (const [read, seen] of [
      [true, 1],
      [false, 0],
    ] as const) {
      // The same member is opened twice, and only the right to read tiers differs.
      state.boot!.permissions = { member_levels: { read } };
      await openResourceModal('members', 5);
      assert.equal(document.querySelectorAll('#resource-form [name="level_id"]').length, seen);
    }
  });

  test('a fixed fee of 25.000 is twenty-five thousand, and no percentage', async () => {
    rows['fees'] = [{ id: 1, name: 'Service', fee_type: 'service', calculation: 'percentage', value: 5, enabled: 1 }];
    await openResourceModal('fees', 1);
    // How the fee is calculated decides how its value is read, so this comes before the typing: as
    // a fixed amount 25.000 has a dot between thousands and goes out as 25000.
    $('#resource-form [value="fixed"]')!.click();
    field('value').value = '25.000';
    field('enabled').click();
    await save();
    // The row has no is_global at all, and it still goes out as false. The fee type, which nobody
    // touched, keeps its value.
    const { value, enabled, is_global, fee_type, calculation } = sent[0]!.body;
    assert.deepEqual([value, enabled, is_global, fee_type, calculation], ['25000', false, false, 'service', 'fixed']);
  });

  test("an area's own menu has at least one dish; those in sizes cost what their sizes do", async () => {
    rows['table-groups'] = [{ id: 1, name: 'Teras', menu_restricted: 0 }];
    rows['items'] = [{ id: 4, name: 'Kopi', sell_price: 18_000 }];
    // Two sizes of item 4, both dearer than its own 18.000. The line in the menu must show their
    // range, from 19.500 to 22.000, and not the price of the item.
    rows['options'] = [19_500, 22_000].map(general_price => ({
      id: general_price,
      name: '',
      item_id: 4,
      general_price,
    }));
    // Without 'advanced' this type would be handed to the table management's own form, and the one
    // tested here would never open.
    await openResourceModal('table-groups', 1, 'advanced');
    assert.equal($('#table-group-menu .tick-line b')!.textContent, 'Rp19.500– Rp22.000');
    field('menu_restricted').click();
    await save();
    // Restricted with nothing ticked is stopped by the check, before any request.
    assert.deepEqual([$('.form-failure')!.textContent, sent.length], ['Choose at least one item.', 0]);
    $('[data-group-item="4"]')!.click();
    await save();
    // The dishes don't travel with the record: the PATCH goes first and without them, then a PUT
    // carries their ids.
    assert.deepEqual(
      sent.map(({ method, body }) => [method, body['item_ids']]),
      [
        ['PATCH', undefined],
        ['PUT', [4]],
      ],
    );

    // One that has been left without any can be closed.
    rows['table-groups'] = [{ id: 1, name: 'Teras', menu_restricted: 1, active: 1 }];
    await openResourceModal('table-groups', 1, 'advanced');
    field('active').click();
    await save();
    // Index 2 is the third write, after the PATCH and PUT above. The area is still restricted and
    // has no dish, yet closing it passes the check.
    assert.equal(sent[2]!.body['active'], false);
  });

  test('nothing opens for somebody who has gone to another screen', async () => {
    const opening = openResourceModal('suppliers');
    // The screen changes while the dialog's reads are still under way, so the finished reading
    // must be dropped.
    location.hash = '#orders';
    await opening;
    assert.equal($('#resource-form'), null);
    // An id that the service doesn't list rejects the promise instead of opening an empty form.
    await assert.rejects(openResourceModal('suppliers', 5), /Record not found/);
  });

  test('people keep their password and a role that the list does not have', async () => {
    const address = '/api/users';
    rows['users'] = [];
    mock.method(globalThis, 'fetch', async (url: string, options: RequestInit = {}) => {
      if (!url.startsWith(address)) return answer(url, options);
      if (options.method === 'PATCH') sent.push({ method: 'PATCH', path: url, body: JSON.parse(String(options.body)) });
      const owner = { id: 9, name: 'Ratna', email: 'ratna@example.com', role: 'owner', store_ids: [7], active: 1 };
      return Response.json({ data: options.method === 'PATCH' ? owner : [owner] });
    });
    await openResourceModal('users', 9);
    assert.equal(field('password').autocomplete, 'new-password');
    await save();
    const { role, store_ids, active, password } = sent[0]!.body;
    // The owner's role comes back unchanged although the form doesn't offer it. The password was
    // left empty, and savingRecord takes an empty one out of a PATCH, so the field is missing
    // altogether.
    assert.deepEqual(
      [sent[0]!.path, role, store_ids, active, password],
      ['/api/users/9?company_id=3', 'owner', [7], true, undefined],
    );
  });

  test('a new colleague’s PIN for the register is shown: nobody could ask for it later', async () => {
    const shown: unknown[] = [];
    connectDoubles({ offline, settings: { showPin: (...of) => void shown.push(of) } });
    const putu = { id: 10, name: 'Putu', email: 'putu@example.com', role: 'staff' };
    rows['users'] = [];
    mock.method(globalThis, 'fetch', async (url: string, options: RequestInit = {}) => {
      if (!url.startsWith('/api/users')) return answer(url, options);
      // The PIN stands beside data, not in it, and comes with the reply to the POST only.
      if (options.method === 'POST') return Response.json({ data: putu, generated_pos_pin: '0417' });
      if (options.method === 'PATCH') sent.push({ method: 'PATCH', path: url, body: {} });
      return Response.json({ data: options.method ? putu : rows['users'] });
    });
    const add = async () => {
      await openResourceModal('users');
      for (const [name, value] of Object.entries({ name: 'Putu', email: 'putu@example.com', password: 'rahasia-2026' }))
        field(name).value = value;
      await save();
    };
    await add();
    // splice(0) also empties the list, so the next comparison doesn't see this PIN again.
    assert.deepEqual(shown.splice(0), [['Putu', '0417']], 'there is no other outlet');
    state.boot!.stores.push({ ...state.boot!.stores[0]!, id: 8, name: 'Kemang' });
    await add();
    // With a second outlet there is a choice to make, and the save stops until one is ticked. The
    // dialog stays open, so the tick and second press below complete the same form.
    assert.deepEqual(shown, [], 'without an outlet, Putu would work in all of them');
    field('store_ids').checked = true;
    await save();
    assert.deepEqual(shown, [['Putu', '0417']]);

    rows['users'] = [{ ...putu, store_ids: [] }];
    // The rows were replaced behind the page's back; a list kept from before would not have Putu
    // in it.
    state.cache = {};
    await openResourceModal('users', 10);
    await save();
    // Only PATCH requests are noted here, so the one entry shows that an empty list of outlets
    // holds up a new colleague but not an existing one.
    assert.equal(sent.length, 1, 'whoever works in all of them already can be changed');
  });

  test('a new outlet has a clock that the platform knows, and is there with its logo also after a lost reply', async () => {
    rows['stores'] = [{ id: 1, name: 'Menteng' }];
    await openResourceModal('stores', 1);
    assert.equal(field('attendance_radius_m').value, '100', 'where the operator has set none');
    await openResourceModal('stores');
    const setZone = (name: string) => {
      field('timezone').value = name;
      field('timezone').dispatchEvent(new Event('input', { bubbles: true }));
    };
    field('name').value = 'Kemang';
    const logo = new File(['x'], 'logo.png', { type: 'image/png' });
    Object.defineProperty($('[data-outlet-logo-input]'), 'files', { value: [logo] });
    setZone('Asia/Nowhere');
    await save();
    // The unknown zone marks the field itself and holds the save back before anything is sent.
    assert.deepEqual([sent.length, field('timezone').validationMessage], [0, 'Choose a valid time zone.']);
    setZone('Asia/Makassar');
    // The outlet is stored but its reply is lost. It must be found again without a second POST,
    // because the logo is sent only after the outlet is known to exist.
    fates = ['lost'];
    await save();
    assert.equal(sent[0]!.body['timezone'], 'Asia/Makassar');
    assert.deepEqual(
      state.boot!.stores.map(({ name }) => name),
      ['Menteng', 'Kemang'],
    );
    assert.deepEqual(
      sent.map(({ path }) => path),
      ['/api/resources/stores', '/api/branding/logo'],
    );
  });
});
