/*
 * Runs the imported request dialogs and the placing of saved items against a drawn page with
 * answered requests. Most of the cases turn on a lost answer: the change may have reached the
 * service although the page only sees a failed fetch. They check that nothing is sent twice and
 * that the kitchen gets its lines exactly when this page has to tell it. State, page and the list
 * of printed lines are shared by the cases and set anew before each.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { type ImportedRequest, importedRequestLinePreview } from './imported-request';
import { openImportedOrderRequests } from './imported-requests';
import { placeLegacyOrderDrafts } from './legacy-order-drafts';

/**
 * The request is open unless a case overrides it. Overrides replace whole top-level fields, so a
 * case that passes its own imported part has to give all of it.
 */
const request = (more: Partial<ImportedRequest> = {}): ImportedRequest => ({
  id: 4,
  name: 'DV-4',
  status: 'pending',
  active: true,
  update_time: 900,
  imported: {
    source_order_time: 800,
    source_total: 40_000,
    source_table_name: 'Teras 9',
    lines: [{ quantity: 2, name: 'Kopi', source_total: 40_000 }],
    payload: { channel: 'dine_in', table_id: 99 },
  },
  ...more,
});
/**
 * The request was saved for table 99, which is not among these, so no table is preselected and one
 * has to be chosen.
 */
const tables = { data: [{ id: 11, name: 'A1', active: true }] };
/**
 * A TypeError is what fetch rejects with when the network fails, so this stands for a request
 * whose outcome is unknown.
 */
const lost = () => Promise.reject(new TypeError('Failed to fetch'));

describe('what an earlier system left open', () => {
  usePage(MAIN_PAGE);
  const printed: number[][] = [];

  beforeEach(() => {
    printed.length = 0;
    connectAllBut({
      ticket: { printPlacedKitchenLines: async ({ kitchen_print }) => void printed.push(kitchen_print!.line_ids!) },
      registerCatalog: { renderPOS: async () => undefined },
    });
    drawMainPage();
    // Without create and update on orders the footer would leave out the preview, restore and
    // dismiss buttons that the cases press.
    const all = { read: true, create: true, update: true };
    state.boot = sessionOf({ permissions: { orders: all, tables: all } });
    Object.assign(state, { storeId: 7, route: 'pos', posView: 'orders', cache: {} });
    state.offlineMode.active = false;
  });
  // The state object is shared by the whole module graph, so it is put back for whatever runs
  // after this suite.
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  const press = (selector: string) => $<HTMLButtonElement>(selector)!.click();
  const said = (text: string) => until(() => toasts().includes(text));

  test('a bill is restored for the table whose price was seen, and once only when the answer is lost', async t => {
    const restored = request({ active: false, decision: { action: 'restored', time: 950 } });
    let isSent = false;
    // The review arrives although its answer is lost: from here on the list shows the request as
    // restored, which is how the page can find out.
    const review = () => {
      isSent = true;
      return lost();
    };
    const sent = answerRequests(t, {
      'GET /api/imported-order-requests': () => ({ data: [isSent ? restored : request()] }),
      'GET /api/tables': tables,
      'POST /api/imported-order-requests/4/preview': { data: { grandTotal: 44_000 } },
      'POST /api/imported-order-requests/4/review': review,
    });
    await openImportedOrderRequests();
    press('[data-review-request]');
    await until(() => $('#restore-request'));
    const restore = $<HTMLButtonElement>('#restore-request')!;
    press('#preview-request');
    await said('Choose a current table.');
    const table = $<HTMLSelectElement>('[name="table"]')!;
    // Setting a value by script fires no event, so the change event is sent by hand. It has to
    // bubble, because the listener sits on the form.
    const choose = (value: string) => {
      table.value = value;
      table.dispatchEvent(new Event('change', { bubbles: true }));
    };
    choose('11');
    press('#preview-request');
    await until(() => !restore.disabled);
    assert.equal($('#current-total')!.textContent, 'Current total Rp44.000');
    // Leaving the table drops the preview. Choosing 11 again does not bring it back, so a second
    // preview is needed before restoring.
    choose('');
    assert.ok(restore.disabled);
    choose('11');
    press('#preview-request');
    await until(() => !restore.disabled);
    restore.click();
    await said('Request restored as a new bill.');
    const reviews = sent.filter(({ request }) => request.endsWith('/review'));
    const asked = { action: 'restored', expected_update_time: 900, reason: '', table_id: 11 };
    const wanted = { ...asked, accept_current_prices: true };
    // Comparing the whole list also proves that the review was sent once, without a second try
    // after the lost answer.
    assert.deepEqual(
      reviews.map(({ body }) => body),
      [wanted],
    );
  });

  test('a decided request is only shown', async t => {
    const decision = { action: 'dismissed', time: 950 };
    answerRequests(t, {
      'GET /api/imported-order-requests': { data: [request({ active: false, decision })] },
      'GET /api/tables': tables,
    });
    await openImportedOrderRequests();
    press('[data-review-request]');
    await until(() => $('#back-to-requests'));
    // The one button left is the way back to the list; a decided request offers no decision.
    assert.equal($('.modal-foot')!.querySelectorAll('button').length, 1);
  });

  test('the kitchen gets what was placed by a press without an answer, but not what others placed', async t => {
    const items = [{ event_id: 8, quantity: 1, item_name: 'Teh' }];
    const order = savedOrder({ legacy_unsubmitted_items: items });
    const reply = { data: { ...order, kitchen_print: { mode: 'device', line_ids: [3] } }, already_placed: true };
    // The answer is looked up on every call, so a case can change it between two presses.
    let answer: () => object | Promise<object> = () => reply;
    answerRequests(t, {
      'GET /api/orders/101': { data: order },
      'POST /api/orders/101/legacy-drafts/place': () => answer() as object,
    });
    const submit = () => $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await placeLegacyOrderDrafts(101);
    submit();
    await said('These items were already placed.');
    // The first press already hears that the items were placed, so somebody else did it and
    // nothing is printed here.
    assert.deepEqual(printed, []);
    await placeLegacyOrderDrafts(101);
    // The bill still lists item 8 as waiting, so looking it up cannot show that the lost press
    // went through, and the form reports a failure.
    answer = lost;
    submit();
    await until(() => $('.form-failure:not([hidden])'));
    answer = () => reply;
    submit();
    await said('Saved items placed on the bill.');
    // The same reply as at first now leads to a print, because the unanswered press of this dialog
    // may be the one that placed the items.
    assert.deepEqual(printed, [[3]]);
  });

  test('the kitchen gets what was placed when the answer is lost, without another press', async t => {
    const items = [{ event_id: 8, quantity: 1, item_name: 'Teh' }];
    const before = savedOrder({ legacy_unsubmitted_items: items });
    // One more line, id 9, for the one item that was waiting: this is how the page recognises its
    // own placing.
    const placed = savedOrder({ lines: [...before.lines, { ...before.lines[0]!, id: 9 }], update_time: 1001 });
    let now = before;
    answerRequests(t, {
      'GET /api/orders/101': () => ({ data: now }),
      'POST /api/orders/101/legacy-drafts/place': () => {
        now = placed;
        return lost();
      },
    });
    await placeLegacyOrderDrafts(101);
    $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await said('Saved items placed on the bill.');
    assert.deepEqual(printed, [[9]]);
  });

  test('a set is shown with its parts', () => {
    const part = { quantity: 1, name: 'Roti <b>', source_total: 0 };
    const line = { quantity: 2, option_name: 'Besar', variant_names: ['Panas'], source_total: 9000, notes: 'Cepat' };
    // Each tag becomes a bar, so the nesting shows: the part stands in its own list inside the
    // line. The name with <b> must come out escaped, and a total of 0 is still written.
    assert.equal(
      importedRequestLinePreview({ ...line, name: 'Paket', components: [part] }).replace(/<[^>]+>/g, '|'),
      '|2 × Paket Besar · Panas · Rp9.000 · Cepat||1 × Roti &lt;b&gt; · Rp0|||',
    );
  });
});
