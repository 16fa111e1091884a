/*
 * Tests what the item picker lists, and how the form of a stock document behaves from opening to
 * the request that it sends. The form's tests share `stored`, `sent` and `refreshed`: a fake `api`
 * answers a read of document 9 with `stored` and notes other methods in `sent`. A test therefore
 * sets `stored` before it opens that document, presses buttons in the drawn page, and then looks
 * at the last request.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { draw, html } from '../../../shared/page/html';
import type { StockItemRow } from '../../../shared/stock/stock-items';
import type { DocumentsPage } from '../../framework/stock-workspaces';
import { type GoodsDocument, PATH } from './goods-records';
import { categoryRows, entriesOf } from './stock-item-picker';
import { create } from './tracking-documents';

/**
 * For sale unless `more` says otherwise, as it is spread last.
 */
const size = (id: number, more: object = {}) => ({ id, name: `Size ${id}`, is_for_sale: true, ...more });
const water = { id: 5, name: 'Air', sell_price: 9000, cost_price: 3500, stock_tracking_enabled: true } as StockItemRow;

test('a document can have what of an item is sold or counted', () => {
  // `water` is tracked, so `Default` stands beside its sizes. It goes when tracking is off and
  // there are choices, or when an option must be selected; without any choices it stays, even
  // untracked.
  const cases: [Partial<StockItemRow>, string[]][] = [
    [{ stock_tracking_enabled: false }, ['Default']],
    [{ options: [size(1)] }, ['Default', 'Size 1']],
    [{ options: [size(1)], variants: [size(2)], stock_tracking_enabled: false }, ['Size 1', 'Size 2']],
    [{ options: [size(1)], variants: [size(2)], option_selection_required: true }, ['Size 1']],
    [
      { options: [size(1, { is_for_sale: false }), size(2, { is_for_sale: false, stock_tracking_enabled: 1 })] },
      ['Default', 'Size 2'],
    ],
  ];
  for (const [more, names] of cases)
    assert.deepEqual(
      entriesOf({ tr: String }, { ...water, ...more }).map(({ name }) => name),
      names,
    );
});

test('categories without their parent, or in a ring, are listed all the same', () => {
  // 2 and 3 are each other's parent, and 99 doesn't exist. Those rows are listed at depth 0; only
  // 4, under the proper root 1, gets depth 1.
  const parents: [id: number, parent: number | null][] = [
    [1, null],
    [2, 3],
    [3, 2],
    [4, 1],
    [5, 99],
  ];
  const rows = parents.map(([id, parent_category_id]) => ({ id, name: `${id}`, parent_category_id }));
  assert.deepEqual(
    categoryRows(rows).map(({ id, depth }) => [id, depth]),
    [
      [1, 0],
      [4, 1],
      [2, 0],
      [3, 0],
      [5, 0],
    ],
  );
});

describe("a document's form", () => {
  usePage();
  let sent: [method: string, url: string, body: Pick<GoodsDocument, 'lines' | 'supplier_id' | 'status'>][];
  let stored: GoodsDocument;
  let refreshed: number;

  beforeEach(() => {
    // `stored` isn't reset here, so a test that opens document 9 has to set its own.
    [sent, refreshed] = [[], 0];
    // The fake `modal` draws into `#modal-root`, which must be there before a form opens.
    draw(document.body, html`<main id="main-content"></main><div id="modal-root"></div>`);
  });

  // Makes the pages anew on a fake `DocumentsPage`, with `goods` as the catalogue that they read.
  function pages(goods = [water]) {
    // Name and code are the same for both, so the id alone tells them apart; the test of two
    // suppliers rests on this.
    const suppliers = [3, 4].map(id => ({ id, name: 'Susu Lembah', code: 'SUP', active: true }));
    const page = {
      state: { storeId: 1, classicView: 'tracking-opname' },
      ...{
        tr: String,
        can: () => true,
        toast() {},
        closeModal() {},
        beginCacheGeneration() {},
        // The returned check stays true, so these fakes never call a reply late. The test of a
        // late save changes `location.hash` instead.
        notePage: () => () => true,
        noteOpening: () => () => true,
        idr: String,
        stockNumber: String,
      },
      dateTime: String,
      storeDateTimeInput: () => '2026-12-27T08:00',
      // Equals `document_time` in `draft`, whatever the field holds.
      epochFromStoreDateTime: () => 1000,
      ...{
        categoryPathLabel: () => '',
        languageText: () => 'No',
        directStockItems: async () => goods,
        async refresh() {
          refreshed += 1;
        },
      },
      resource: async (name: string) => (name === 'suppliers' ? suppliers : []),
      // Puts body and footer into one dialog, so that `press` finds the footer's buttons too.
      // Title and other options are ignored.
      modal: ({ body, footer }: { body: string; footer: string }) =>
        draw(
          document.getElementById('modal-root')!,
          `<div class="modal">${body}${footer}</div>` as ReturnType<typeof html>,
        ),
      async api(url: string, { method = 'GET', body }: { method?: string; body?: string } = {}) {
        // A request other than GET needs a JSON body here: without one, `JSON.parse` throws.
        if (method !== 'GET') sent.push([method, url, JSON.parse(body!)]);
        // Goes by the address alone, so a PATCH to `/9` is answered with `stored` as well.
        return { data: url === `${PATH}/9` ? stored : [] };
      },
    };
    return create(page as unknown as DocumentsPage);
  }
  // `more` replaces whole fields, so given `lines` take the place of the one here. That line is
  // made anew at each call, and tests may change it.
  const draft = (more: Partial<GoodsDocument>): GoodsDocument => ({
    id: 9,
    document_number: 'ADJ-9',
    status: 'draft',
    document_time: 1000,
    movement_type: 'opname',
    item_count: 1,
    total_quantity: 0,
    total_amount: 0,
    update_time: 1,
    lines: [{ item_id: 5, option_id: null, variant_id: null, quantity: -5, unit_cost: 3500 }],
    ...more,
  });
  const press = async (selector: string) => {
    document.querySelector<HTMLElement>(selector)!.click();
    // Lets the promises that the click has started settle against the fakes before the test looks
    // at the result.
    await new Promise(done => setTimeout(done));
  };

  test('goods that arrive are found by the barcode of the item, or of one of its sizes', async () => {
    const sold = { ...water, barcode: '899001', options: [size(1, { barcode: '899002' })] };
    await pages([sold]).open('in');
    await press('[data-choose]');
    for (const search of document.querySelectorAll<HTMLInputElement>('.item-library [data-search]')) {
      const found = ['899001', '899002', '899003', ''].map(code => {
        search.value = code;
        // Setting `value` from a script raises no event, so the search has to be told.
        search.dispatchEvent(new Event('input', { bubbles: true }));
        return document.querySelectorAll('.item-library [data-row]').length;
      });
      // The item's own code and that of its size both leave the one row, an unknown code leaves
      // none, and an empty search brings it back.
      assert.deepEqual(found, [1, 1, 0, 1]);
    }
  });

  test('a correction keeps its sign, a count is sent as counted, all else as an amount', async () => {
    // The stored line has quantity -5 and a count of 12. A correction goes out as -5, a loss as
    // the amount 5, and a count as 0 with the 12 beside it.
    const cases: [reason: string, quantity: number, counted: number | null][] = [
      ['adjustment', -5, null],
      ['loss', 5, null],
      ['count', 0, 12],
    ];
    for (const [stock_reason, quantity, counted_quantity] of cases) {
      stored = draft({ stock_reason });
      stored.lines[0]!.counted_quantity = 12;
      await pages().open('opname', 9);
      await press('[type="submit"].primary');
      const [method, , { lines }] = sent.pop()!;
      assert.deepEqual([method, lines[0]!.quantity, lines[0]!.counted_quantity], ['PATCH', quantity, counted_quantity]);
    }
  });

  test('the price that its field shows is booked, however it was typed', async () => {
    stored = draft({ stock_reason: 'loss' });
    await pages().open('opname', 9);
    const cost = document.querySelector<HTMLInputElement>('[name="cost-0"]')!;
    // Typed one after the other, and the last one stands: `3.500` is read as 3500, so 5 pieces
    // show 17500.
    for (const text of ['3.5000', '3.500']) {
      cost.value = text;
      cost.dispatchEvent(new Event('input', { bubbles: true }));
    }
    assert.equal(document.querySelector('[data-line="0"] output')!.textContent, '17500');
    await press('[type="submit"].primary');
    assert.equal(sent.pop()![2].lines[0]!.unit_cost, 3500);
  });

  test('a draft can go on without what was deleted since', async () => {
    const of = (item_id: number, option_id: number | null, quantity: number) => ({
      item_id,
      option_id,
      variant_id: null,
      quantity,
      unit_cost: 3500,
    });
    // The catalogue has item 5 with size 1, but neither size 2 nor item 6. The last two lines,
    // with quantities 3 and 4, are therefore lost.
    const lines = [of(5, null, 1), of(5, 1, 2), of(5, 2, 3), of(6, null, 4)];
    stored = draft({ stock_reason: 'loss', lines });
    await pages([{ ...water, options: [size(1)] }]).open('opname', 9);
    const names = [...document.querySelectorAll('.line-name')].map(({ textContent }) => textContent!);
    assert.deepEqual(
      names.map(name => name.endsWith('Unavailable item')),
      [false, false, true, true],
    );
    // The later line goes first, so that its removal can't shift the number of the other.
    await press('[data-remove-line="3"]');
    await press('[data-remove-line="2"]');
    await press('[type="submit"].primary');
    assert.deepEqual(
      sent.pop()![2].lines.map(({ quantity }) => quantity),
      [1, 2],
    );
  });

  test('a finished count adds up what was counted', async () => {
    stored = draft({ status: 'posted', stock_reason: 'count', total_quantity: -34, total_amount: -119_000 });
    // 150 counted at 3500 make 525000, which the form has to show; the booked difference is -34 ×
    // 3500 = -119000.
    Object.assign(stored.lines[0]!, { quantity: -34, counted_quantity: 150, total_amount: -119_000 });
    await pages().open('opname', 9);
    assert.equal(document.querySelector('[data-line="0"] output')!.textContent, '525000');
    assert.match(document.querySelector('.line-sums')!.textContent!, /150 {3}Total: 525000$/);
  });

  test('a draft stays one in browsers that do not say which button has sent a form', async () => {
    // `capture` lets this run before the form's own listeners, and `once` keeps it from reaching
    // later submits.
    addEventListener('submit', event => Object.defineProperty(event, 'submitter', { value: undefined }), {
      capture: true,
      once: true,
    });
    stored = draft({ stock_reason: 'loss' });
    await pages().open('opname', 9);
    await press('.save-draft');
    assert.equal(sent.pop()![2].status, 'draft');
  });

  test('of two suppliers with one name, the stored one stays', async () => {
    // 4 comes second in the list, so taking the first supplier of that name would send 3.
    stored = draft({ movement_type: 'in', stock_reason: 'purchase', supplier_id: 4, supplier_name: 'Susu Lembah' });
    await pages().open('in', 9);
    await press('.save-draft');
    assert.equal(sent.pop()![2].supplier_id, 4);
  });

  test('once saved, the page is read anew, which tells a failure; saved late, it leaves alone where somebody has gone on', async () => {
    // Fits `classicView` of the fake state, so the first save ends on the page where it began.
    location.hash = '#classic/tracking-opname';
    stored = draft({ stock_reason: 'loss' });
    await pages().open('opname', 9);
    await press('.save-draft');
    assert.equal(refreshed, 1);
    await pages().open('opname', 9);
    // Not awaited yet: the address changes while the save is under way. It is still sent, which
    // makes two requests, but `refreshed` stays at 1.
    const saved = press('.save-draft');
    location.hash = '#dashboard';
    await saved;
    assert.deepEqual([sent.length, refreshed], [2, 1]);
  });

  test('what was withdrawn cannot be withdrawn again, whatever its status', async () => {
    // The status is `posted` both times, so the button can depend on nothing but the time: there
    // for null, gone for 5000.
    for (const withdrawn_time of [null, 5000]) {
      stored = draft({ status: 'posted', stock_reason: 'loss', withdrawn_time });
      await pages().open('opname', 9);
      assert.equal(!!document.querySelector('[data-withdraw]'), !withdrawn_time);
    }
  });
});
