/*
 * Runs the tables page and its form inside a drawn main page, with requests answered from a fixed
 * list. Each test starts from a fresh shell, session and page context, then mounts the workspace
 * or opens the form and acts through real DOM events. What is checked is the drawn rows, the body
 * that a form sends, or the count of `onSaved` calls. The tests share `state` and the document, so
 * the setup before each one has to put both back.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE, refused } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { draw, html } from '../../../shared/page/html';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { tableManagementContext } from '../../framework/store-operations';
import { openTable } from './table-editor';
import { typeOf } from './table-types';
import { mount } from './table-workspace';

/**
 * A dispatched submit event returns no promise to await, so a short timer lets the handler's
 * request and what follows it finish first.
 */
const settled = () => new Promise(done => setTimeout(done, 10));
const everything = { create: true, read: true, update: true, delete: true };

describe('tables and areas', () => {
  usePage(MAIN_PAGE);
  // The two rows differ where the tests need it: table 1 seats 2 and lies in area 4, table 2 seats
  // 5 and has no area. Neither has a `table_type`, so their size decides it.
  const tables = [
    { id: 1, store_id: 7, name: 'A1', code: 'a1', capacity: 2, table_group_id: 4, surcharge_value: 10 },
    { id: 2, store_id: 7, name: 'Teras 7', code: 't7', capacity: 5, table_group_id: null },
  ];
  const reads = {
    'GET /api/resources/tables': { data: tables },
    'GET /api/resources/table-groups': { data: [{ id: 4, name: 'Dalam' }] },
    'GET /api/tables/1/qr': { data: { url: 'http://menu.test/a1', data_url: 'data:,' } },
    'POST /api/usage': {},
  };
  beforeEach(() => {
    connectSubsystems();
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    $('#modal-root')!.textContent = '';
    Object.assign(state, { boot: sessionOf({ permissions: { tables: everything } }), storeId: 7, cache: {} });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  test('an area that is gone filters nothing, and "No area" finds the rest', async t => {
    answerRequests(t, {}, reads);
    const page = tableManagementContext();
    // The only area in the answers has the id 4, so `mount` must clear '99'. Otherwise no row
    // would match and the list would be empty.
    Object.assign(page.filters, { group: '99', query: '', type: '' });
    await mount(page);
    const rows = () => $$('tr[data-row]').map(row => row.dataset['row']);
    assert.deepEqual(rows(), ['1', '2']);
    $('[data-area="ungrouped"]')!.click();
    assert.deepEqual(rows(), ['2']);
    // An empty row counts as 4 guests, which makes it 'middle'.
    assert.deepEqual([typeOf({ capacity: 2 }), typeOf({ capacity: 5 }), typeOf({})], ['small', 'big', 'middle']);
  });

  test('the last of two presses opens its table, and what is switched off keeps its value', async t => {
    const sent = answerRequests(t, { 'PATCH /api/resources/tables/1': { data: {} } }, reads);
    const page = tableManagementContext();
    // Both are started before either has its answer, so the form for table 1 must win whichever
    // answer comes last.
    await Promise.all([openTable(page, 2), openTable(page, 1)]);
    assert.equal($<HTMLInputElement>('#modal-root [name="name"]')!.value, 'A1');
    $('#modal-root form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
    const { surcharge_enabled, surcharge_value, minimum_spend, store_id } = sent[0]!.body as Record<string, unknown>;
    // Table 1 has a surcharge of 10 but no `surcharge_enabled`: the form sends it as switched off
    // and still keeps the 10. The absent minimum spend goes out as 0.
    assert.deepEqual([surcharge_enabled, surcharge_value, minimum_spend, store_id], [false, 10, 0, 7]);

    await openTable(page, 1);
    const [form, rate] = [$<HTMLFormElement>('#modal-root form')!, $<HTMLInputElement>('[name="surcharge_value"]')!];
    const choose = (calculation: string) => {
      form.querySelector<HTMLInputElement>(`[value="${calculation}"]`)!.checked = true;
      form.dispatchEvent(new Event('change', { bubbles: true }));
      // `getAttribute` gives null when there is no `max` at all, which is what a fixed amount
      // needs.
      return rate.getAttribute('max');
    };
    assert.deepEqual([choose('fixed'), choose('percentage')], [null, '100'], 'rupiah are no per cent');
  });

  test('the page is read anew once a form is closed whose table may have been made without an answer', async t => {
    let isRefused = true;
    // A 422 is an answer, so nothing was made. A failed fetch leaves open whether the table
    // exists.
    const answer = () =>
      isRefused ? refused(422, 'NO', 'Not like this.') : Promise.reject(new TypeError('Failed to fetch'));
    answerRequests(t, { 'POST /api/resources/tables': answer }, reads);
    let shown = 0;
    // A copy of the context whose `onSaved` counts its calls instead of reading the page anew.
    const page = { ...tableManagementContext(), onSaved: () => void shown++ };
    // The first round is refused and must leave the count at 0. The second gets no answer, and
    // closing its form must raise the count to 1.
    for (const isRead of [false, true]) {
      isRefused = !isRead;
      await openTable(page);
      $<HTMLInputElement>('#modal-root [name="name"]')!.value = 'Sofa';
      $('#modal-root form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
      await settled();
      assert.equal(shown, 0);
      page.closeModal();
      assert.equal(shown, Number(isRead));
    }
  });
});
