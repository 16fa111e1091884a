/*
 * Drives the promotion editor through its form, with `fetch` replaced by a small server in memory.
 * A test puts offers into `rows`, opens the editor, changes fields with `type` or `choose`, and
 * submits with `save`, which returns the complaint shown. What the editor wrote is then read from
 * `sent`. These variables are shared by the helpers and reset before each test. The last import is
 * there for its effect alone, as the editor takes its form from a global.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import * as offline from '../../../offline';
import { draw, html } from '../../../shared/page/html';
import { runningPromotions } from '../../../shared/prices/running-promotions';
import type { Promotion } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { connectDoubles } from '../../../subsystems';
import * as framework from '../../framework';
import { openPromotionEditor } from './promotion-editor';
import './promotion-reference.script';

describe("a promotion's editor", () => {
  usePage();
  let rows: Partial<Promotion>[];
  let sent: { method: string; path: string; body: Partial<Promotion> }[];
  /** What becomes of the next writes; any other succeeds. */
  let fates: ('lost' | 'cut')[];
  // Counts the calls of the editor's callback after saving.
  let saved: number;

  beforeEach(() => {
    [rows, sent, fates, saved] = [[], [], [], 0];
    draw(document.body, html`<div id="modal-root"></div><div id="toast-stack"></div><main id="main-content"></main>`);
    connectDoubles({ offline, framework });
    mock.method(globalThis, 'fetch', answer);
    // Both outlets belong to one company, so the editor offers both, and both are seven hours
    // ahead of UTC, which the expected moments below rely on.
    const stores = [
      { id: 7, name: 'Menteng', company_id: 3, timezone: 'Asia/Jakarta' },
      { id: 8, name: 'Kemang', company_id: 3, timezone: 'Asia/Jakarta' },
    ];
    // The current outlet, 7, is where a new offer starts.
    Object.assign(state, { cache: {}, storeId: 7, boot: { user: { id: 1 }, stores, permissions: {}, company: {} } });
  });
  afterEach(() => {
    mock.restoreAll();
    Object.assign(state, { cache: {}, storeId: null, boot: null });
  });

  // Answers reads from `rows` and a fixed list of items, with an empty list for other paths.
  // Writes are recorded, and a POST also adds a row with the next id.
  async function answer(url: string, { method = 'GET', body }: RequestInit = {}): Promise<Response> {
    const path = new URL(url, 'http://x').pathname;
    // The live poster asks for previews while the form is open. They are refused here, before
    // recording, so that `sent` holds only real saves.
    if (path.endsWith('poster-preview')) return Response.json({}, { status: 500 });
    // Item 3 alone is marked as non-discounted, which matters for the gifts of the older offer
    // tested below.
    const items = [1, 2, 3].map(id => ({ id, name: `Item ${id}`, is_non_discounted: id === 3 }));
    const lists: Record<string, unknown[]> = { '/api/promotions': rows, '/api/resources/items': items };
    if (method === 'GET') return Response.json({ data: lists[path] ?? [] });
    const fields = JSON.parse(String(body)) as Partial<Promotion>;
    // Recorded before the fate is applied, so a write that fails still counts as sent.
    sent.push({ method, path, body: fields });
    const fate = fates.shift();
    // The two failures differ here: "lost" stores the offer and loses only the reply, "cut" stores
    // nothing. The caller sees the same network error for both.
    if (fate !== 'cut' && method === 'POST') rows = [...rows, { ...fields, id: rows.length + 1 }];
    if (fate) throw new TypeError('Failed to fetch');
    return Response.json({ data: rows.at(-1) });
  }

  const field = (name: string) => $<HTMLInputElement>(`#promotion-form [name="${name}"]`)!;
  // Setting a value by script fires no event, so the change is announced by hand. It has to
  // bubble, because the editor listens on the form.
  function type(name: string, value: string): void {
    field(name).value = value;
    field(name).dispatchEvent(new Event('change', { bubbles: true }));
  }
  function choose(name: string, value: string): void {
    const choice = $<HTMLInputElement>(`#promotion-form [name="${name}"][value="${value}"]`)!;
    choice.checked = true;
    choice.dispatchEvent(new Event('change', { bubbles: true }));
  }
  // Nothing signals that a save has ended, so this gives pending promises twenty turns of the
  // event loop. A failure of the whole form is returned before that of a field, and an empty text
  // means that neither is shown.
  async function save(): Promise<string> {
    $('#promotion-form')!.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    for (let turn = 0; turn < 20; turn++) await new Promise(done => setImmediate(done));
    return $('.form-failure')?.textContent || $('.field-error')?.textContent || '';
  }
  const open = (id: number | null = null) => openPromotionEditor(id, () => saved++);

  test('makes an offer of a name, a value and all items', async () => {
    await open();
    type('name', 'Sore');
    type('value', '10');
    // A new offer starts with chosen items but has none yet, so the first attempt is refused
    // without a request.
    assert.equal(await save(), 'Choose at least one promotion item or SKU.');
    choose('item_selection', 'all');
    // A highest discount of 0 means no limit here: the body below carries null.
    type('max_discount', '0');
    await save();
    assert.equal(saved, 1);
    // The whole body is compared, so a new field in the payload needs a line here too. Weekdays
    // come in the order of the form, Monday first, with Sunday as 0 at the end.
    assert.deepEqual(sent[0]!.body, {
      ...{
        company_id: 3,
        store_id: 7,
        name: 'Sore',
        description: '',
        scope: 'item',
        marketing_plan: 'item_percentage',
      },
      gift_item_selection: null,
      gift_item_ids: [],
      minimum_repeat: false,
      multiply_limit_enabled: false,
      ...{
        multiply_limit: 1,
        buy_quantity: 1,
        free_quantity: 1,
        nth_quantity: 2,
        discount_type: 'percentage',
        value: 10,
      },
      max_discount: null,
      minimum_spend: 0,
      item_selection: 'all',
      item_ids: [],
      option_ids: [],
      qualification_type: 'none',
      qualification_min_quantity: 1,
      qualifying_item_ids: [],
      weekdays: [1, 2, 3, 4, 5, 6, 0],
      start_time: '09:00',
      end_time: '22:00',
      valid_from: null,
      valid_to: null,
      auto_apply: true,
      applies_outlet: true,
      applies_delivery: true,
      discount_non_discounted: false,
      stackable: false,
      cashier_only: false,
      allow_other_discounts: true,
      enabled: true,
    });
  });

  test('keeps what its outlet doesn’t sell, and the moments behind untouched days', async () => {
    const offer = {
      id: 5,
      store_id: null,
      name: 'Semua',
      discount_type: 'percentage',
      value: 10,
      scope: 'item',
    } as const;
    // The form shows only the day, yet the offer starts at 10:20. Left untouched, that exact
    // moment must come back, not midnight.
    const times = { valid_from: Date.parse('2026-03-01T10:20:00+07:00'), valid_to: null, weekdays: '2' };
    // Items 91 and option 92 are in none of the lists the server gives. They must still be counted
    // and survive the save.
    rows = [{ ...offer, ...times, item_selection: 'selected', item_ids: [1, 91], option_ids: [92], applies_outlet: 1 }];
    await open(5);
    assert.equal($('[data-promotion-associated-count]')!.textContent, '2 item(s) · 1 SKU(s)');
    await save();
    const { store_id, item_ids, option_ids, valid_from, weekdays } = sent[0]!.body;
    assert.deepEqual(
      [store_id, item_ids, option_ids, valid_from, weekdays],
      [null, [1, 91], [92], times.valid_from, [2]],
    );
  });

  test('the hours past midnight belong to the evening before, on the first and the last day, too', async () => {
    // Reads a time as Jakarta's, whatever zone the tests run in.
    const at = (time: string) => Date.parse(`${time}+07:00`);
    const offer = { id: 5, store_id: 7, name: 'Malam', discount_type: 'percentage', value: 10, scope: 'item' } as const;
    const more = { item_selection: 'all', weekdays: '0,1,2,3,4,5,6', applies_outlet: 1, auto_apply: 1, enabled: 1 };
    const night = { start_time: '20:00', end_time: '02:00' };
    const day = { start_time: '09:00', end_time: '22:00' };
    // A day from midnight to midnight: the end is the last millisecond of 28 February.
    const midnights = { valid_from: at('2028-02-28T00:00'), valid_to: at('2028-02-29T00:00') - 1 };
    // The same day for an offer from 20:00 to 02:00. The closing minute still counts, so the day
    // runs from 02:01 to just before 02:01 on the 29th.
    const nights = { valid_from: at('2028-02-28T02:01'), valid_to: at('2028-02-29T02:01') - 1 };
    // One hour earlier serves two cases: closing at 01:00 moves the turn of the day to 01:01, and
    // 02:01 in a zone an hour further east is 01:01 in Jakarta.
    const elsewhere = { valid_from: nights.valid_from - 3_600_000, valid_to: nights.valid_to - 3_600_000 };
    // Each case gives what is stored, what is typed into the form, and the moments that must be
    // sent.
    const cases: [stored: Partial<Promotion>, typed: Record<string, string>, ends: Partial<Promotion>][] = [
      [{ ...night, ...nights }, {}, nights],
      [{ ...night, ...nights }, { end_time: '22:00' }, midnights],
      [{ ...night, ...nights }, { end_time: '01:00' }, elsewhere],
      [{ ...night, ...nights }, { valid_to: '' }, { ...nights, valid_to: null }],
      // As they were stored once.
      [{ ...night, ...midnights }, {}, nights],
      [{ ...day, ...midnights }, {}, midnights],
      [{ ...day, ...midnights }, { start_time: '20:00', end_time: '02:00' }, nights],
      [{ ...day, ...midnights }, { start_time: '00:00', end_time: '00:00' }, midnights],
      // From an outlet an hour further east.
      [{ ...night, ...elsewhere, store_id: null }, {}, elsewhere],
    ];
    for (const [stored, typed, ends] of cases) {
      rows = [{ ...offer, ...more, ...stored } as Partial<Promotion>];
      await open(5);
      // However the moments were stored, both fields show 28 February, the day on which the
      // evening begins.
      assert.deepEqual([field('valid_from').value, field('valid_to').value], ['2028-02-28', '2028-02-28']);
      for (const [name, value] of Object.entries(typed)) type(name, value);
      await save();
      const { valid_from, valid_to } = sent.at(-1)!.body;
      assert.deepEqual({ valid_from, valid_to }, ends, JSON.stringify([stored, typed]));
    }

    // Somebody else has given it another day meanwhile.
    rows = [{ ...offer, ...more, ...night, ...nights } as Partial<Promotion>];
    await open(5);
    type('end_time', '22:00');
    // The form still holds 28 February as its last day when the stored one moves to 4 March. Only
    // the closing time was typed, so the save must keep the newer day and recount its end at
    // midnight.
    rows = [{ ...rows[0]!, valid_to: at('2028-03-05T02:01') - 1 }];
    await save();
    assert.equal(sent.at(-1)!.body['valid_to'], at('2028-03-05T00:00') - 1);

    const saved = { ...offer, ...more, ...night, ...nights } as unknown as Promotion;
    const holds = (time: string) =>
      runningPromotions([saved], { subtotal: 1, at: at(time), timeZone: 'Asia/Jakarta' }).length > 0;
    // At 01:00 on the 28th the offer doesn't hold yet, as that hour belongs to the 27th. The night
    // of the 28th lasts through 02:00 on the 29th, and the next evening is out.
    const times = ['28T01:00', '28T20:00', '29T00:30', '29T02:00', '29T02:01', '29T20:00'];
    assert.deepEqual(
      times.filter(time => holds(`2028-02-${time}`)),
      ['28T20:00', '29T00:30', '29T02:00'],
    );
  });

  test('keeps the rules of older offers until somebody changes them', async () => {
    const old = { name: 'Lama', store_id: 7, applies_outlet: 1, enabled: 1 } as const;
    const once = { scope: 'order', discount_type: 'fixed', value: 5_000, minimum_spend: 50_000 } as const;
    const pool = { marketing_plan: 'buy_x_get_y', buy_quantity: 2, free_quantity: 1, value: 100 } as const;
    // The first has a minimum spend on the whole order, the second the same without a minimum, and
    // the third gives free items without saying which may be the gifts.
    rows = [
      { id: 1, ...old, ...once },
      { id: 2, ...old, ...once, minimum_spend: 0 },
      {
        id: 3,
        ...old,
        ...pool,
        discount_type: 'percentage',
        scope: 'item',
        item_selection: 'selected',
        item_ids: [1, 3],
      },
    ];
    // Opens an offer, applies the change, requires a save without complaint and returns only the
    // fields that hold its rule.
    const body = async (id: number, change = () => {}) => {
      await open(id);
      change();
      assert.equal(await save(), '');
      const { marketing_plan, scope, minimum_repeat, gift_item_selection, gift_item_ids } = sent.at(-1)!.body;
      return [marketing_plan, scope, minimum_repeat, gift_item_selection, gift_item_ids];
    };
    // Saved untouched, the offer keeps its order scope and doesn't repeat.
    assert.deepEqual(await body(1), ['minimum_purchase', 'order', false, null, []]);
    const twice = () => {
      type('multiply_limit', '2');
      choose('item_selection', 'all');
    };
    // Once its limit and items are changed, it takes the newer rule: item scope with a repeating
    // minimum.
    assert.deepEqual(await body(1, twice), ['minimum_purchase', 'item', true, null, []]);
    assert.deepEqual(await body(2), [null, 'order', false, null, []]);
    assert.deepEqual(await body(3), ['buy_x_get_y', 'item', false, null, []]);
    const other = () => type('item_ids', '1,2');
    // A change of items makes the gifts explicit. Of the former items 1 and 3, only 1 is sent as a
    // gift.
    assert.deepEqual(await body(3, other), ['buy_x_get_y', 'item', false, 'selected', [1]]);
  });

  test('makes one offer, also when its reply is lost', async () => {
    // After "lost" the offer already exists and a second POST would double it; after "cut" it has
    // to be sent again. Both must end with one row.
    for (const fate of ['lost', 'cut'] as const) {
      await open();
      type('name', fate);
      type('value', '10');
      choose('item_selection', 'all');
      fates = [fate];
      await save();
      // A form that is still open means the first attempt did not settle, so it is submitted once
      // more, as a user would.
      if ($('#promotion-form')) await save();
      assert.equal($('#promotion-form'), null, fate);
      assert.equal(rows.filter(({ name }) => name === fate).length, 1, fate);
    }
  });

  test('says what is missing, and where it stands', async () => {
    await open();
    type('name', 'Sore');
    type('value', '100');
    // A percentage of 100 is refused, with 99 named in the message.
    assert.match(await save(), /99/);
    type('value', '10');
    choose('item_selection', 'all');
    type('qualification_type', 'same_day_paid_item');
    type('qualification_min_quantity', '0');
    assert.notEqual(await save(), '');
    // The wrong field sits in a folded part of the form, which has to open or the complaint would
    // point at something hidden.
    assert.ok($<HTMLDetailsElement>('#promotion-form details')!.open, 'the part with the wrong field');
    // This page counts steps less exactly than browsers.
    field('qualification_min_quantity').step = 'any';
    type('qualification_min_quantity', '1.5');
    type('store_id', '');
    assert.equal(await save(), 'Choose one outlet for a same-day purchase condition.');
    type('store_id', '8');
    assert.match(await save(), /Each outlet has items of its own/);
    type('store_id', '7');
    assert.equal(await save(), 'Choose at least one item the member must buy first.');
    type('qualifying_item_ids', '2');
    type('valid_from', '2026-03-02');
    type('valid_to', '2026-03-01');
    assert.equal(await save(), 'End date must be after the start date.');
    type('valid_to', '2026-03-02');
    await save();
    // The same day at both ends is allowed and covers that whole day, up to its last millisecond.
    assert.equal(sent.at(-1)!.body.valid_to, Date.parse('2026-03-03T00:00:00+07:00') - 1);
  });
});
