/*
 * Tests the catalog page as a person uses it: renderCatalog draws into a simulated page, the tests
 * click, type and press keys, and then read the page and the requests it sent. A replaced fetch
 * plays the server. It answers reads from `rows`, records writes in `sent`, and lets `fate` decide
 * how a write ends. Writes don't change `rows`, so a test changes them itself when the server
 * should hold something new. Session, cache, filters and ticks live in the shared `state`, which
 * is reset before each test.
 */
import assert from 'node:assert/strict';
import { after, before, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../../tools/testing/session';
import { until } from '../../../../../tools/testing/until';
import { draw, html } from '../../../../shared/page/html';
import type { Permissions } from '../../../../shared/records';
import { connectSubsystems } from '../../../../shell/connect-subsystems';
import { closeModal, modal } from '../../../../shell/dialogs/dialogs';
import { $ } from '../../../../shell/dom';
import { beginCacheGeneration } from '../../../../shell/request/request-cache';
import { state } from '../../../../shell/state';
import { bind } from '../../../catalog/order/row-ordering';
import { mergeVisibleOrder } from '../../../catalog/order/visible-order';
import { catalogMarkup } from './catalog-markup';
import type { CatalogRow } from './catalog-reads';
import { renderCatalog } from './catalog-section';

const ALL = { read: true, create: true, update: true, delete: true };
/**
 * Kopi lies below Minuman, so choosing 1 must also find items of 2. Roti is inactive and is
 * missing from the choices when items are moved to another category.
 */
const categories = [
  { id: 1, name: 'Minuman', active: 1 },
  { id: 2, name: 'Kopi', parent_category_id: 1, active: 1 },
  { id: 3, name: 'Roti', active: 0 },
];

describe('the lists of the catalog', () => {
  usePage();
  // What the server holds, by the last part of the path: 'variants' answers any read whose path
  // ends in /variants.
  let rows: Record<string, { id: number; name?: string; [field: string]: unknown }[]>;
  let sent: { path: string; body: Record<string, unknown> }[];
  /** What becomes of the next write. */
  let fate: 'done' | 'refused' | 'changed elsewhere' | 'lost';

  before(connectSubsystems);
  // Storage is cleared because a page size chosen in one test would otherwise be the usual one in
  // the next. The rows are made anew, since tests change them in place.
  beforeEach(() => {
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    localStorage.clear();
    location.hash = 'catalog';
    globalThis.NalvoCatalogOrder = { bind, mergeVisibleOrder };
    [rows, sent, fate] = [{ categories, items: items(12), 'topping-categories': [] }, [], 'done'];
    signIn({ items: ALL, variants: ALL, categories: ALL });
    mock.method(globalThis, 'fetch', answer);
  });
  // `state` and globalThis outlive this suite, so what the tests put there is taken away again.
  after(() => {
    mock.restoreAll();
    globalThis.NalvoCatalogOrder = undefined;
    Object.assign(state, { boot: null, storeId: null, cache: {}, catalogFilters: {}, activeTab: {} });
  });

  // Starts a session at outlet 7 with just these rights. The cache is emptied too, so the next
  // draw reads `rows` again. Tests call it a second time to change the rights that beforeEach
  // gave.
  function signIn(permissions: Permissions): void {
    const boot = sessionOf({ permissions });
    Object.assign(state, { boot, storeId: 7, route: 'catalog', cache: {}, catalogFilters: {}, activeTab: {} });
    state.catalogSelectedItemIds.clear();
  }
  /** In turn a coffee, a bread and one without a category. */
  function items(count: number) {
    // Categories repeat 2, 3, 0: items 1, 4, 7 are coffee, 2, 5, 8 bread, and 3, 6, 9 have none.
    // Index 4, which is item 5, is the one recommended item.
    return Array.from({ length: count }, (_, index) => ({
      id: index + 1,
      name: `Item ${index + 1}`,
      sku: `KN${index + 1}`,
      sell_price: 5,
      category_id: [2, 3, 0][index % 3],
      is_recommended: index === 4,
      sort_order: index,
    }));
  }
  // Reads succeed whatever `fate` says, so the page can look up what became of a failed write. A
  // name without rows gives an empty list.
  async function answer(url: string, { method = 'GET', body }: RequestInit = {}): Promise<Response> {
    const { pathname } = new URL(url, 'http://x');
    if (method === 'GET') return Response.json({ data: rows[pathname.split('/').at(-1)!] ?? [] });
    // Recorded before the fate is looked at, so a write that is refused or lost still counts as
    // sent.
    sent.push({ path: pathname, body: JSON.parse(String(body)) });
    // fetch itself rejects with a TypeError when no reply comes, so the page can't tell whether
    // the write arrived.
    if (fate === 'lost') throw new TypeError('Failed to fetch');
    if (fate === 'done') return Response.json({ message: 'Done.', data: {} });
    // 422 stands for a plain refusal, 409 for records that somebody else has changed.
    const status = fate === 'refused' ? 422 : 409;
    return Response.json({ error: { message: 'Not like this.' } }, { status });
  }

  const host = () => $('#main-content')!;
  const choice = (answer: 'yes' | 'no') => $(`.question [data-answer="${answer}"]`);
  const shown = () =>
    [...host().querySelectorAll<HTMLElement>('tbody tr[data-row]')].map(row => Number(row.dataset['row']));
  // The event has to be sent by hand, as setting a value in code fires none.
  const choose = (name: string, value: string) => {
    const field = $<HTMLInputElement>(`[data-filter="${name}"]`, host())!;
    field.value = value;
    field.dispatchEvent(new Event('input', { bubbles: true }));
  };
  // A click toggles, so ticking an id that is ticked already takes the tick away.
  const tick = (...ids: number[]) => {
    for (const id of ids) $(`[data-tick="${id}"]`, host())!.click();
  };
  const batch = (action: string) => $(`[data-batch="${action}"]`, host())!.click();
  // Moves a row by keyboard, through its handle, by one place among the rows shown.
  const moveDown = (id: number) =>
    $(`[data-item-drag="${id}"]`, host())!.dispatchEvent(
      new KeyboardEvent('keydown', { key: 'ArrowDown', bubbles: true, cancelable: true }),
    );
  const status = () => $('[data-order-status]', host())!.textContent;
  const told = () => $('#toast-stack')!.textContent;

  test('fees say whom they are charged to, and those of a sales type’s platform stay with that type', async () => {
    const fee = { fee_type: 'other', calculation: 'fixed', value: 2000, enabled: true };
    rows['fees'] = ['Service', 'Packaging', 'Platform', 'Left over'].map((name, place) => ({
      ...fee,
      id: place + 1,
      name,
    }));
    // Fee 3 is the platform fee of a type in use and is left out. The second type is deleted, so
    // its fees 1 and 4 count as global and stay in the list.
    rows['sales-types'] = [
      { id: 1, fee_ids: [2, 3], data: { platform_fee_id: 3 } },
      { id: 2, fee_ids: [1, 4], data: { platform_fee_id: 4 }, delete_time: 5 },
    ];
    signIn({ fees: ALL, orders: ALL });
    await renderCatalog();
    const texts = [...host().querySelectorAll('tbody tr')].map(row => row.textContent!);
    assert.equal(texts.length, 3, 'what is charged everywhere can be seen, also when it was made for a type');
    for (const [place, status] of [
      /Service.*Global charge on/s,
      /Packaging.*Sales-type fee/s,
      /Left.*Global/s,
    ].entries())
      assert.match(texts[place]!, status);
  });

  test('show what search and category leave, page by page', async () => {
    // 25 is not among the sizes on offer (10, 15, 20), so the stored value is passed over and 15
    // rows are shown.
    localStorage.setItem('nalvo.catalog.items.page_size', '25');
    rows['items'] = items(47);
    await renderCatalog();
    assert.deepEqual([shown().length, $('.count', host())!.textContent], [15, '47 records']);
    choose('pageSize', '20');
    assert.equal(localStorage.getItem('nalvo.catalog.items.page_size'), '20');
    $('[data-page="3"]', host())!.click();
    // Of 47 items at 20 a page, the third page has the last seven.
    assert.deepEqual(shown(), [41, 42, 43, 44, 45, 46, 47]);

    // A category has what lies below it, and the choice begins at the first page.
    choose('category', '1');
    // Kopi's 16 items, found through its parent Minuman. They fit on one page of 20, and the
    // choice was made on page 3.
    assert.deepEqual(shown(), [1, 4, 7, 10, 13, 16, 19, 22, 25, 28, 31, 34, 37, 40, 43, 46]);
    $('[data-rail-category="uncategorised"]', host())!.click();
    assert.equal(shown()[0], 3);
    choose('category', 'recommended');
    assert.deepEqual(shown(), [5]);
    // The blanks are trimmed. Item 5 is the only recommended one and its code is KN5, so both
    // conditions together leave nothing.
    choose('query', ' KN4 ');
    assert.match(host().textContent!, /No menu items.*Try another category or search/s);
    choose('category', '');
    assert.deepEqual(shown(), [4, 40, 41, 42, 43, 44, 45, 46, 47]);

    // The last page may be gone by the next time, and so may a category.
    state.catalogFilters['7:items'] = { query: '', category: '99', page: 3 };
    rows['items'] = items(3);
    await renderCatalog(true);
    assert.deepEqual(shown(), [1, 2, 3]);
  });

  test('save an order with the one that was read; other pages and filtered rows keep their places', async () => {
    await renderCatalog();
    choose('category', '2');
    moveDown(4);
    const before = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
    // Only 1, 4, 7 and 10 are in view. Moving 4 down swaps it with 7, and the two trade places 4
    // and 7 in the full order, while the hidden 5 and 6 stay between them.
    const now = [1, 2, 3, 7, 5, 6, 4, 8, 9, 10, 11, 12];
    // Checked without waiting: the new order is on the page before the server has answered.
    assert.deepEqual(shown(), [1, 7, 4, 10]);
    assert.equal(status(), 'Saving order…');
    await until(() => status() === 'Item order saved.');
    // The order that was read goes along with the new one, so the server can notice a change made
    // in between.
    assert.deepEqual(sent, [
      { path: '/api/items/reorder', body: { store_id: 7, item_ids: now, expected_item_ids: before } },
    ]);
    // The rows are drawn again, yet the handle of the moved item keeps the focus, so a keyboard
    // user can press on.
    assert.equal((document.activeElement as HTMLElement).dataset['itemDrag'], '4');
  });

  test('take back a move that was refused, and show what a colleague has moved', async () => {
    await renderCatalog();
    fate = 'refused';
    moveDown(1);
    await until(() => status() === 'Item order was not saved.');
    assert.deepEqual(shown().slice(0, 3), [1, 2, 3]);
    fate = 'changed elsewhere';
    // The server's order now differs from what the page has read. After the 409 the page has to
    // show this one, with 12 first, and not merely put its own move back.
    rows['items'] = items(12).reverse();
    moveDown(1);
    await until(() => shown()[0] === 12);
    assert.equal(status(), 'Item order was not saved.');
    assert.match(told()!, /Not like this/);
  });

  test('tell what became of a move whose reply got lost', async () => {
    await renderCatalog();
    fate = 'lost';
    moveDown(1);
    // The rows read afterwards still have the old order, so the move didn't arrive and is taken
    // back.
    await until(() => status() === 'Item order was not saved.');
    assert.deepEqual(shown().slice(0, 2), [1, 2]);
    moveDown(1);
    // This runs before the failed request is dealt with, so the next read finds 2 before 1, as the
    // move wanted. The same lost reply now has to be told as saved.
    Object.assign(rows['items']![0]!, { sort_order: 1 });
    Object.assign(rows['items']![1]!, { sort_order: 0 });
    rows['items']!.sort((one, other) => Number(one['sort_order']) - Number(other['sort_order']));
    await until(() => status() === 'Item order saved.');
    assert.deepEqual(shown().slice(0, 2), [2, 1]);
  });

  test('say that rows can be dragged only where they have handles', () => {
    // Sharing one variant takes the handles from the whole list, and so does a list without rows.
    // The right to update is there in all three cases, so the rows alone make the difference.
    const saysSo = (...rows: CatalogRow[]) =>
      catalogMarkup('variants', { rows, categories: [], groups: [] }).includes('Drag variants');
    assert.deepEqual(
      [saysSo({ id: 1 }), saysSo({ id: 1 }, { id: 2, shared_variant_id: 7 }), saysSo()],
      [true, false, false],
    );
  });

  test('offer for many items what the person may do', async () => {
    const cases: [permissions: Permissions, actions: string[]][] = [
      [{ items: ALL, variants: ALL }, ['category', 'add_variant', 'clear_variants', 'delete']],
      [{ items: { read: true, delete: true } }, ['delete']],
      [{ items: { read: true } }, []],
    ];
    for (const [permissions, actions] of cases) {
      signIn(permissions);
      await renderCatalog();
      const offered = [...host().querySelectorAll<HTMLElement>('[data-batch]')].map(({ dataset }) => dataset['batch']);
      assert.deepEqual(offered, actions);
      // Without an action to offer, the rows have no tick boxes either.
      assert.equal(!!$('[data-tick]', host()), actions.length > 0);
    }
  });

  test('change ticked items of several pages at once; a refusal leaves the dialog and the ticks', async () => {
    rows['items'] = items(40);
    await renderCatalog();
    tick(2);
    // At 15 a page the third begins with 31, so the ticks have to outlast the change of page.
    $('[data-page="3"]', host())!.click();
    tick(31);
    assert.equal($('[data-selected]', host())!.textContent, '2 selected');
    batch('category');
    const field = $<HTMLSelectElement>('#dialog-form [name="category_id"]')!;
    // The first two options are skipped. Of the real categories, the inactive Roti is not offered,
    // and Kopi is indented below its parent.
    assert.deepEqual([...field.options].map(({ text }) => text).slice(2), ['Minuman', '— Kopi']);
    field.value = 'none';
    const submit = () => $('#dialog-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    fate = 'refused';
    submit();
    await until(() => /Not like this/.test($('.form-failure')!.textContent!));
    // The ticks are cleared after a successful reply, so a refused batch can be sent again from
    // the same dialog.
    assert.deepEqual([...state.catalogSelectedItemIds], [2, 31]);
    fate = 'done';
    submit();
    await until(() => !$('#dialog-form'));
    // sent[0] is the refused attempt, sent[1] the one that went through.
    assert.deepEqual(sent[1], {
      path: '/api/items/batch',
      body: { item_ids: [2, 31], action: 'category', category_id: 'none' },
    });
    assert.equal(state.catalogSelectedItemIds.size, 0);
  });

  test('what somebody else has deleted leaves the ticked items, and the others can be changed', async () => {
    for (const way of ['category', 'delete']) {
      rows['items'] = items(12);
      // The round before has left a list without item 1 in the cache; emptying it makes this round
      // read all 12 again.
      state.cache = {};
      await renderCatalog();
      tick(1, 2);
      // Item 1 disappears from the server after it was ticked, and the batch then fails with 409.
      rows['items'] = items(12).slice(1);
      fate = 'changed elsewhere';
      globalThis.confirm = () => true;
      batch(way);
      if (way === 'category') {
        $<HTMLSelectElement>('#dialog-form [name="category_id"]')!.value = 'none';
        $('#dialog-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
        await until(() => /Not like this/.test($('.form-failure')!.textContent!));
        closeModal();
      }
      await until(() => !shown().includes(1));
      assert.deepEqual([...state.catalogSelectedItemIds], [2], way);
      // Unticks item 2. Otherwise the next round's tick(1, 2) would take its tick away.
      tick(2);
    }
  });

  test('what is deleted is named, also what a search hides', async () => {
    await renderCatalog();
    tick(1, 2);
    // KN12 leaves one row in view, and neither of the ticked ones.
    choose('query', 'KN12');
    let question = '';
    globalThis.confirm = (text = '') => {
      question = text;
      return false;
    };
    batch('delete');
    await until(() => !!question);
    assert.match(question, /2 selected.*\n\nItem 1\nItem 2$/s);
    // Answering no to the question sends nothing.
    assert.deepEqual(sent, []);

    // Nobody can buy a combo without what it includes.
    rows['combos'] = [1, 2].map(id => ({ id, name: `Paket ${id}` }));
    // Paket 1 includes item 2 and Paket 2 item 3. Items 1 and 2 are ticked, so the question may
    // name Paket 1 alone.
    const details = [2, 3].map((item_id, place) => ({
      id: place + 1,
      items: [{ item_id }],
      barcodes: [],
      fee_ids: [],
    }));
    rows['combo-details'] = details;
    state.cache = {};
    question = '';
    batch('delete');
    await until(() => !!question);
    assert.match(question, /Item 2\n\nThese combos include what you delete, and may go off sale: Paket 1$/);
  });

  test('what is opened while items are being deleted stays open', async () => {
    await renderCatalog();
    tick(1);
    globalThis.confirm = () => {
      // The microtask runs after confirm has returned, so the dialog opens while the deletion is
      // under way. Finishing the deletion must not close it.
      queueMicrotask(() => modal({ title: 'Item 2', body: html`<input value="half typed">` }));
      return true;
    };
    batch('delete');
    await until(() => /Done/.test(told()!));
    assert.ok($('#modal-root [value="half typed"]'));
    closeModal();
  });

  test('items show the prices of their sizes, also when something changes elsewhere while they are read', async () => {
    rows['options'] = [5, 8].map((general_price, id) => ({ id, item_id: 1, general_price: general_price * 1000 }));
    mock.method(globalThis, 'fetch', async (url: string, options?: RequestInit) => {
      // A new cache generation begins just as the items are asked for, while the sizes are being
      // read as well. Both prices, 5.000 and 8.000, still have to reach the row.
      if (url.includes('/items')) beginCacheGeneration();
      return answer(url, options);
    });
    await renderCatalog();
    assert.match($('[data-row="1"] .price', host())!.textContent!, /5\.000.*8\.000/);
  });

  test('a variant is added where it leaves an item with one set of prices', async () => {
    const size = (item_id: number, more: object = {}) => ({ id: item_id, item_id, general_price: 9, ...more });
    rows['options'] = [size(2)];
    // Item 1 has no sizes, 2 has an option, 3 a priced variant in no group, 4 a priced one in a
    // group, and 5 a variant without a price.
    rows['variants'] = [size(3), size(4, { group_name: 'Size' }), size(5, { general_price: null })];
    await renderCatalog();
    const refused = async (general_price: string) => {
      const names: number[] = [];
      for (const id of [1, 2, 3, 4, 5]) {
        // A refused item keeps its tick, so the ticks are cleared and drawn again before the next
        // one is tried.
        state.catalogSelectedItemIds.clear();
        await renderCatalog();
        tick(id);
        batch('add_variant');
        const count = sent.length;
        $<HTMLInputElement>('#dialog-form [name="name"]')!.value = 'Large';
        $<HTMLInputElement>('#dialog-form [name="general_price"]')!.value = general_price;
        $('#dialog-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
        // An attempt may be sent, refused, or held up by the question about the present price,
        // which item 1 brings up. That is answered yes, and the second wait sees how it ends.
        await until(() => sent.length > count || !$<HTMLElement>('.form-failure')!.hidden || !!choice('yes'));
        choice('yes')?.click();
        await until(() => sent.length > count || !$<HTMLElement>('.form-failure')!.hidden);
        if (sent.length === count) names.push(id);
        closeModal();
      }
      return names;
    };
    // With a price, 2, 4 and 5 are refused, as their sizes are not all priced variants outside a
    // group. Without one, 3 is refused, because its other size has a general price.
    assert.deepEqual([await refused('30.000'), await refused('')], [[2, 4, 5], [3]]);
  });

  test('items without sizes are named before a size takes the place of their price, and asked about once', async () => {
    // Item 2 already has a priced size and loses nothing, so the question names items 1 and 3.
    rows['variants'] = [{ id: 92, item_id: 2, name: 'Kecil', general_price: 20_000 }];
    await renderCatalog();
    tick(1, 2, 3);
    batch('add_variant');
    const form = $('#dialog-form')!;
    const submit = () => form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    const isIdle = () => !$('.modal[aria-busy]');
    $<HTMLInputElement>('[name="name"]', form)!.value = 'Besar';
    $<HTMLInputElement>('[name="general_price"]', form)!.value = '25.000';
    $<HTMLInputElement>('[name="is_for_sale"]', form)!.checked = false;
    submit();
    await until(() => !!choice('no'));
    assert.match($('.question')!.textContent!, /"Sold out" until .*: Item 1, Item 3\s/);
    choice('no')!.click();
    await until(isIdle);
    // Saying no throws an error with an empty message: the dialog stays, but shows no failure.
    assert.deepEqual([sent.length, $<HTMLElement>('.form-failure')!.hidden], [0, true]);
    fate = 'refused';
    submit();
    await until(() => !!choice('yes'));
    choice('yes')!.click();
    await until(isIdle);
    fate = 'done';
    submit();
    // No answer is given here. The same question was agreed to before the refusal, and if it were
    // asked again the form would stay open.
    await until(() => !$('#dialog-form'));
    assert.equal(sent.filter(({ path }) => path === '/api/items/batch').length, 2);
  });

  test('a variant whose reply got lost is looked for before it is sent again', async () => {
    // A priced size on both items lets the new price through without a question. Their ids, 91 and
    // 92, are known before anything is sent.
    rows['variants'] = [1, 2].map(item_id => ({ id: item_id + 90, item_id, name: 'Kecil', general_price: 20_000 }));
    await renderCatalog();
    tick(1, 2);
    batch('add_variant');
    $<HTMLInputElement>('#dialog-form [name="name"]')!.value = 'Besar';
    $<HTMLInputElement>('#dialog-form [name="general_price"]')!.value = '25.000';
    const submit = () => $('#dialog-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    fate = 'lost';
    submit();
    await until(() => !$<HTMLElement>('.form-failure')!.hidden);
    // The server did add the variant: the rows have new ids and the typed name and price. The
    // second submit finds them on both items and finishes without sending.
    rows['variants'] = [1, 2].map(item_id => ({ id: item_id, item_id, name: 'Besar', general_price: 25_000 }));
    submit();
    await until(() => !$('#dialog-form'));
    assert.equal(sent.filter(({ path }) => path === '/api/items/batch').length, 1);
    const { variant } = sent[0]!.body as { variant: object };
    // The price typed as 25.000 is sent as plain digits; prices left empty stay empty.
    assert.deepEqual(variant, {
      name: 'Besar',
      sku_suffix: '',
      price_delta: '0',
      general_price: '25000',
      member_price: '',
      cost_price: '',
      is_for_sale: true,
    });
  });

  test('a variant that never arrived is not told as added because the items had one like it before', async () => {
    // The same name as the new variant, and no price is typed that could tell them apart. What
    // keeps these rows from counting as added is that their ids were read beforehand.
    rows['variants'] = [1, 2].map(item_id => ({ id: item_id, item_id, name: 'Besar', delete_time: 1 }));
    await renderCatalog();
    tick(1, 2);
    batch('add_variant');
    $<HTMLInputElement>('#dialog-form [name="name"]')!.value = 'Besar';
    fate = 'lost';
    $('#dialog-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    // Waits for either outcome, so a dialog that closed wrongly fails at the assertion below
    // instead of running out of time.
    await until(() => !$('#dialog-form') || !$<HTMLElement>('.form-failure')!.hidden);
    assert.ok($('#dialog-form'));
    closeModal();
  });
});
