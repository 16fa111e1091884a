/*
 * Runs the settings pages of one outlet in a simulated page. Each test scripts the service with
 * `answerRequests`, whose first list answers the writes and whose second answers the reads; only
 * the writes show up in the array it returns. A test then draws a page or a form, changes fields
 * with `set`, submits with `press`, and compares what was sent with what the page shows. All tests
 * share the document and the global `state`, so `beforeEach` must put both back before the next
 * one draws.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, MAIN_PAGE, toasts } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import { draw, html } from '../../shared/page/html';
import type { Fee, PaymentMethod, PointRules, RoundingRule, SalesType } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $, $$ } from '../../shell/dom';
import { route } from '../../shell/navigation/router';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { OF_POINTS } from './counting-rules';
import { moved, renderPaymentMethods } from './payment-methods';
import { renderClassicPrinterSettings } from './printer-settings';
import { renderSalesSettings } from './sales-settings';
import { openSalesTypeEditor } from './sales-type-editor';
import * as rounding from './sales-type-rounding';
import { feesLeftBy } from './sales-types';
import { renderSettings } from './settings-route';
import { renderBackofficeAttendance } from './staff/attendance-history';

/**
 * Waits for a timer of 5 ms, which lets answers that are ready at once pass through their promise
 * chains. Slower answers need several rounds of it, or `until` with a condition.
 */
const settled = () => new Promise(done => setTimeout(done, 5));
const everything = { create: true, read: true, update: true, delete: true };
const permissions = { settings: everything, fees: everything, stores: everything };

describe('settings of an outlet', () => {
  usePage(MAIN_PAGE);
  // Nothing may be carried over from the test before: an active tab left in the page, for one,
  // would decide which tab `renderSettings` opens.
  beforeEach(() => {
    connectSubsystems();
    globalThis.NalvoSalesTypeRounding = rounding;
    draw($('#app-shell')!, html`<main id="main-content"></main>`);
    // These two lie outside the shell that was just redrawn, so they are emptied by themselves.
    // Otherwise `toasts()` would also return messages of an earlier test.
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
    // Outlet 7 is the one that the test about changing outlets expects in each request. The new
    // cache object drops whatever an earlier test had loaded.
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, cache: {} });
  });
  after(() => Object.assign(state, { boot: null, storeId: null, cache: {} }));

  // Dispatches the event itself instead of clicking the button, so the browser's own validation
  // does not step in and the checks of the form's code are what counts. It has to be cancelable,
  // or `preventDefault` in the handlers would do nothing.
  const press = async (form: Element) => {
    form.dispatchEvent(new Event('submit', { bubbles: true, cancelable: true }));
    await settled();
  };
  // Assigning to a field from a script fires no event, so the one that the page listens for is
  // sent afterwards. Settings that are saved at once react to `change`; the fee fields of the
  // editor are given `input`, as if somebody were typing. It bubbles, because a listener may sit
  // on the form rather than on the field.
  const set = (name: string, value: string | boolean, event = 'change') => {
    const field = $<HTMLInputElement>(`[name="${name}"]`)!;
    if (typeof value === 'boolean') field.checked = value;
    else field.value = value;
    field.dispatchEvent(new Event(event, { bubbles: true }));
  };

  test('the discount before taxes is stored as its opposite, and what was refused stays on the page', async t => {
    const rules = { daily_closing_time: '02:00', closing_day: 'next_day', tax_enabled: true };
    // Taken from the front one by one: the first submit is refused with status 422, the second is
    // accepted.
    const replies = [Response.json({ error: { message: 'Not now.' } }, { status: 422 }), { data: { rules } }];
    const sent = answerRequests(
      t,
      { 'PUT /api/sales-settings': () => replies.shift() },
      { 'GET /api/sales-settings': { data: { rules } } },
    );
    await renderSalesSettings();
    const field = $<HTMLInputElement>('[name="tax_before_discount"]')!;
    // The rules above say nothing about the order, and the box is ticked then: without a stored
    // value, the discount comes first.
    assert.ok(field.checked);
    field.checked = false;
    await press($('form')!);
    // After the refusal the message is shown once, the box is still unticked as the person left
    // it, and it can be used again, so the same form can be submitted a second time.
    assert.deepEqual([toasts(), field.checked, field.disabled], [['Not now.'], false, false]);
    await press($('form')!);
    // The refused request was recorded as well, so the accepted one is the last. The unticked box
    // arrives as `true`, and the closing day, which nobody touched, goes along unchanged.
    const { rules: stored } = sent.at(-1)!.body as { rules: Record<string, unknown> };
    assert.deepEqual([stored['tax_before_discount'], stored['closing_day']], [true, 'next_day']);
  });

  test('day and time of the closing are shown and sent as they are stored', async t => {
    // The day does not follow from the hour in these pairs: 02:00 belongs to today in the first,
    // and 15:00 to the next day in the second. A page that worked out one from the other would
    // fail here.
    for (const closing of ['today 02:00', 'next_day 15:00', 'today 22:00']) {
      const [closing_day, daily_closing_time] = closing.split(' ');
      const data = { rules: { closing_day, daily_closing_time } };
      const sent = answerRequests(t, { 'PUT /api/sales-settings': { data } }, { 'GET /api/sales-settings': { data } });
      await renderSalesSettings();
      // Changes a field that has nothing to do with the closing, so the closing in the request can
      // only be what was read before.
      set('member_balance_email_enabled', true);
      await press($('form')!);
      const { rules } = sent.at(-1)!.body as typeof data;
      assert.equal(`${rules.closing_day} ${rules.daily_closing_time}`, closing);
    }
  });

  test('a fee that is switched off stays with its sales type, and a platform fee has its limits', async t => {
    const fee = { fee_type: 'other', calculation: 'fixed', value: 2000 };
    // Three fees for three cases: 1 is switched off, 2 is an ordinary choice, and 3 is the
    // platform fee, because `platform_fee_id` of the type below points to it.
    const fees = [
      { id: 1, name: 'Kemasan', enabled: false, ...fee },
      { id: 2, name: 'Layanan', enabled: true, ...fee },
      { id: 3, name: 'Platform', enabled: true, ...fee },
    ];
    const type = {
      id: 9,
      name: 'Bawa pulang',
      category: 'take_away',
      fee_ids: [1, 2, 3],
      active: true,
      rounding_rule: null,
      platform_fee: { calculation: 'fixed', value: 2000 },
      data: { platform_fee_id: 3 },
    };
    // Neither of these lists a fee, but only the first is active, which decides whether it is
    // named in the warning.
    const others = [
      { id: 10, name: 'Makan di sini', category: 'dine_in', fee_ids: [], active: true },
      { id: 11, name: 'Dulu', category: 'delivery', fee_ids: [], active: false },
    ];
    const sent = answerRequests(
      t,
      { 'PATCH /api/sales-types/9': { data: type } },
      { 'GET /api/sales-types': { data: [type, ...others] }, 'GET /api/resources/fees': { data: fees } },
    );
    await openSalesTypeEditor(9);
    // The pattern is anchored at both ends, so it also proves that the inactive type "Dulu" is
    // left out of the warning.
    assert.match($('.loses-fee')!.textContent!, /^No longer charged at: Makan di sini$/);
    // Only fee 2 is offered as a box. Fee 1 is off, and fee 3 has fields of its own.
    assert.deepEqual(
      $$<HTMLInputElement>('[name="fee_ids"]').map(({ value }) => value),
      ['2'],
    );
    set('fee_mode', 'percentage', 'input');
    // 150 percent is above what a platform fee may be, so the submit below must send nothing at
    // all.
    set('fee_value', '150', 'input');
    await press($('#modal-root form')!);
    assert.equal(sent.length, 0);
    // A comma is accepted as the decimal sign, and 12.5 % of the example's Rp100.000 gives the
    // Rp12.500 expected below.
    set('fee_value', '12,5', 'input');
    set('rounding_unit', '1');
    assert.match($('[data-fee-example]')!.textContent!, /Rp100\.000 in items \+ Rp12\.500 fee/);
    await press($('#modal-root form')!);
    // The ticked fee 2 comes first, then fee 1, which was not on the form but must not be lost.
    // Fee 3 is absent from the list and travels as `platform_fee`. Choosing only a rounding unit,
    // where there was no rule before, gives one that rounds down.
    const { fee_ids, platform_fee, rounding_rule } = sent[0]!.body as Record<string, unknown>;
    assert.deepEqual(
      [fee_ids, platform_fee, rounding_rule],
      [[2, 1], { calculation: 'percentage', value: 12.5 }, { calculation: 'floor', unit: 1 }],
    );
  });

  test('whoever takes a fee from its last sales type reads that all are charged with it then', async t => {
    const fee = { fee_type: 'other', calculation: 'fixed', value: 2000, enabled: true } as const;
    const named = [
      { id: 1, name: 'Kemasan' },
      { id: 2, name: 'Sewa alat' },
      { id: 3, name: 'Layanan' },
    ];
    const fees = named.map(names => ({ ...fee, ...names }) as Fee);
    // Fee 1 is held by both types, fee 2 by type 9 alone, and fee 3 by none. Type 10 is inactive
    // but still counts as a holder.
    const types = [
      { id: 9, name: 'Katering', category: 'delivery', fee_ids: [1, 2], active: true },
      { id: 10, name: 'Bawa pulang', category: 'take_away', fee_ids: [1], active: false },
    ] as SalesType[];
    answerRequests(t, {}, { 'GET /api/sales-types': { data: types }, 'GET /api/resources/fees': { data: fees } });
    await openSalesTypeEditor(9);
    // Collects the names of the fees that carry the note. Fee 1 has none, since type 10 would
    // still hold it if it were unticked here.
    const told = $$('.spreads-fee').map(note => note.closest('label')!.querySelector('strong')!.textContent);
    assert.deepEqual(told, ['Sewa alat', 'Layanan']);
    // Asks what would happen if a type let go of its fees. Without type 9, fee 2 has no holder
    // left and would spread to all; without type 10, fee 1 is still held by type 9, so the text is
    // empty.
    const left = [9, 10].map(id => feesLeftBy(id, types, fees));
    assert.deepEqual(left, ['Then charged at all sales types: Sewa alat', '']);
  });

  test('whoever closes a form to look whether an unheard record was made finds it on the page', async t => {
    const types = [{ id: 9, name: 'Bawa pulang', category: 'take_away', fee_ids: [], active: true }];
    let isReachable = true;
    // `fetch` rejects with a `TypeError` when the connection fails, so to the form this looks like
    // a lost line and not like a refusal.
    const cut = () => Promise.reject(new TypeError('Failed to fetch'));
    answerRequests(
      t,
      {
        'POST /api/sales-types': () => {
          // The record is made before the line is cut: the service has it, but the person never
          // hears so. The list read later returns this same array and therefore includes it.
          types.push({ ...types[0]!, id: 10, name: 'Drive-in' });
          // From here on the list of sales types cannot be read either, so the form has no way to
          // find out by itself what became of the record.
          isReachable = false;
          return cut();
        },
      },
      {
        'GET /api/sales-types': () => (isReachable ? { data: types } : cut()),
        'GET /api/resources/fees': { data: [] },
        'POST /api/usage': {},
      },
    );
    // The page behind the form has to be opened through the router, so that there is a current
    // page which can be drawn anew once the form closes.
    location.hash = '#classic/sales-types';
    state.boot!.permissions!.features = everything;
    await route(true);
    await openSalesTypeEditor();
    set('name', 'Drive-in');
    await press($('#modal-root form')!);
    // The form must have reported its failure before the line comes back; otherwise the test would
    // not pass through the doubtful state it is about.
    await until(() => !$('.form-failure')!.hidden);
    isReachable = true;
    // Cancelling is what brings the list up to date: the new name must appear on the page without
    // a second submit.
    $('[data-form-cancel]')!.click();
    await until(() => /Drive-in/.test($('#main-content')!.textContent!));
  });

  test('the example shows what each rule does to two amounts', () => {
    // Both amounts lie around half a unit above 10,000: one just below the half, one exactly on
    // it. With a unit of 500 the half is 10,250, so `round` sends 10,249.999 down to 10,000 and
    // 10,250 up to 10,500, while `floor` and `ceil` treat both alike. For a unit of 0.01 the half
    // is 0.005.
    const cases: [RoundingRule, string][] = [
      [{ calculation: 'floor', unit: 500 }, 'Rp10,249.999 → Rp10,000  ·  Rp10,250 → Rp10,000'],
      [{ calculation: 'round', unit: 500 }, 'Rp10,249.999 → Rp10,000  ·  Rp10,250 → Rp10,500'],
      [{ calculation: 'ceil', unit: 500 }, 'Rp10,249.999 → Rp10,500  ·  Rp10,250 → Rp10,500'],
      [{ calculation: 'round', unit: 1 }, 'Rp10,000.499 → Rp10,000  ·  Rp10,000.5 → Rp10,001'],
      [{ calculation: 'ceil', unit: 0.01 }, 'Rp10,000.004 → Rp10,000.01  ·  Rp10,000.005 → Rp10,000.01'],
    ];
    for (const [rule, example] of cases) {
      // Each rule gets a new form, so that listeners mounted for the rule before cannot answer for
      // this one.
      draw($('#main-content')!, html`<form></form>`);
      const form = $<HTMLFormElement>('form')!;
      draw(form, rounding.markup(rule, true));
      // The tests' page takes no option as chosen by its markup.
      set('rounding_unit', String(rule.unit));
      // The rule read back from the fields must equal the one they were drawn from, including a
      // unit below one.
      assert.deepEqual(rounding.mount(form).rule(), rule);
      assert.equal($('[data-rounding-example]', form)!.textContent, example);
    }
  });

  test('a page appears, however many orders are placed while it is read', async t => {
    const profile = { behavior: {}, printers: { devices: [], lobby: [], kitchen: [], label: [] }, print_rules: {} };
    const pages = { printers: renderClassicPrinterSettings, attendance: renderBackofficeAttendance };
    answerRequests(
      t,
      {},
      { 'GET /api/cashier-profile': { data: profile }, 'GET /api/attendance/history': { data: [] } },
    );
    for (const [name, render] of Object.entries(pages)) {
      draw($('#main-content')!, html``);
      // Not awaited yet: the orders have to be invalidated while the page is still waiting for its
      // reads. The page was blanked before, so a heading found afterwards can only come from this
      // drawing.
      const drawn = render();
      orders.invalidatePosTransactionData();
      await drawn;
      assert.ok($('#main-content h1'), name);
    }
  });

  test('methods change places behind the built-in ones', () => {
    const method = (key: string, group: string) => ({ key, group }) as PaymentMethod;
    // The built-in method stands in the middle on purpose, to show that the result puts it first
    // whatever its place in the input.
    const methods = [method('a', 'other'), method('cash', 'primary'), method('b', 'other')];
    const keys = (rows: PaymentMethod[]) => rows.map(({ key, sort_order }) => `${sort_order}${key}`).join(' ');
    // Moving "b" up by one step puts it before "a", and `sort_order` is counted anew from 0.
    assert.equal(keys(moved(methods, methods[2]!, -1)), '0cash 1b 2a');
    // "a" already leads its group, so the step up changes nothing: it cannot pass "cash", which is
    // in the primary group.
    assert.equal(keys(moved(methods, methods[0]!, -1)), '0cash 1a 2b');
  });

  test('a method that is changed while the page is drawn anew is saved', async t => {
    // The scripted reply holds this very array, so taking an entry out of it later changes what
    // the next read returns.
    const methods = ['plaza', 'mall'].map(key => ({ key, name: key, type: 'custom', group: 'other', enabled: true }));
    const reply = { data: { methods } };
    const sent = answerRequests(t, { 'PUT /api/payment-methods': reply }, { 'GET /api/payment-methods': reply });
    await renderPaymentMethods();
    // The form is opened while "mall" is second in the list. After the redraw it is first, so the
    // form has to find its method by key and not by position or by the row it was opened from.
    $('[data-method="mall"] [data-edit-method]')!.click();
    // An earlier save ends.
    methods.shift();
    await renderPaymentMethods(true);
    set('name', 'Voucher');
    await press($('#modal-root form')!);
    // The form's submit puts the new name on the page; the list is then sent with the page's own
    // form below.
    assert.match($('[data-method="mall"]')!.textContent, /Voucher/);
    await press($('#main-content form')!);
    await until(() => sent.some(({ body }) => body));
    const saved = sent.find(({ body }) => body)!.body as { methods: PaymentMethod[] };
    assert.deepEqual(
      saved.methods.map(({ name }) => name),
      ['Voucher'],
    );
  });

  test('a switch that could not be saved goes back, and a figure is sent as it was typed', async t => {
    const none = { data: [] };
    // The first answer refuses the switch with status 409, and the second accepts the figure. Two
    // more are appended further down.
    const replies: unknown[] = [Response.json({ error: { message: 'Too late.' } }, { status: 409 }), { data: {} }];
    const sales = { tax_enabled: true, closing_day: 'today' };
    const sent = answerRequests(
      t,
      {
        'PUT /api/settings': () => replies.shift(),
        'PUT /api/sales-settings': { data: {} },
        'PUT /api/member-points-settings': { data: {} },
      },
      {
        'GET /api/settings': none,
        'GET /api/sales-settings': { data: { rules: { ...sales, unlisted: 1 } } },
        'GET /api/member-points-settings': {
          data: { earn_spend_amount: 10_000, earn_points: 1, redeem_points: 1, redeem_amount: 500, unlisted: 1 },
        },
        'GET /api/company': { data: { id: 1 } },
        'GET /api/resources/fees': none,
        'GET /api/resources/tables': none,
        'GET /api/resources/table-groups': none,
      },
    );
    await renderSettings();
    // One point worth 500 for each 10,000 spent is 500 / 10,000 = 5 %. The list of plain settings
    // is empty, so a page that ignored the rule would show its initial 10.
    assert.equal($<HTMLInputElement>('[name="member.earn_percent"]')!.value, '5', 'the rule that counts is shown');
    set('sales.tax_enabled', false);
    await settled();
    // The refused switch is back to what is stored.
    assert.ok($<HTMLInputElement>('[name="sales.tax_enabled"]')!.checked);
    set('member.earn_percent', '10');
    await settled();
    // The first request was the refused switch, the second holds the setting as typed, and the
    // third is the rule that follows from it.
    const { scope, key, value } = sent[1]!.body as Record<string, unknown>;
    assert.deepEqual([scope, key, value], ['member', 'earn_percent', '10']);
    const { rules } = sent[2]!.body as { rules: PointRules };
    // At 10 %, a point worth 500 is earned for each 5,000 spent, because 500 / 0.10 = 5,000.
    assert.deepEqual([rules.earn_spend_amount, rules.earn_points, rules.redeem_amount], [5000, 1, 500]);
    assert.ok(!('unlisted' in rules), 'the service may tell more than it takes back');

    let answer = () => {};
    // A promise runs its function at once, so `answer` already ends this reply by the time it is
    // called below.
    const slow = new Promise(end => {
      answer = () => end({ data: {} });
    });
    replies.push(slow, { data: {} });
    for (const isOn of [false, true]) {
      set('sales.tax_enabled', isOn);
      await settled();
    }
    // Three requests came before, and the fourth is the first of the two choices, still
    // unanswered. The second choice waits for it.
    assert.equal(sent.length, 4, 'the last choice never arrives before the first');
    answer();
    await settled();
    // Each choice is a pair, the setting and then the rule, and the pairs do not mix. The rules go
    // out without the `unlisted` entry that was read.
    assert.deepEqual(
      sent.slice(3).map(({ body }) => {
        const { value, rules } = body as { value?: boolean; rules?: object };
        return rules ?? value;
      }),
      [false, { ...sales, tax_enabled: false }, true, sales],
    );
  });

  test('drawn anew, the page stays on its tab, and opens on the first one from elsewhere', async t => {
    const tables = [{ id: 1, name: 'A1', capacity: 2 }];
    const none = { data: [] };
    const reads = {
      'sales-settings': { data: { rules: {} } },
      'member-points-settings': { data: {} },
      company: { data: { id: 1 } },
    };
    const lists = { settings: none, 'resources/fees': none, 'resources/table-groups': none };
    // Tables are answered by a function, so each read builds its reply from the array as it is by
    // then, including the table pushed later.
    const all = Object.entries({ ...reads, ...lists, 'resources/tables': () => ({ data: tables }) });
    answerRequests(t, {}, Object.fromEntries(all.map(([path, answer]) => [`GET /api/${path}`, answer])));
    const open = () => $('[data-settings-tab][aria-pressed="true"]')!.dataset['settingsTab'];
    await renderSettings();
    $('[data-settings-tab="tables"]')!.click();
    tables.push({ id: 2, name: 'A2', capacity: 2 });
    await renderSettings(true);
    // The `s` flag lets the dot match line breaks, since the two names stand in different rows.
    assert.deepEqual([open(), /A1.*A2/s.test($('#settings-panel')!.textContent!)], ['tables', true]);
    $('[data-settings-tab="sales"]')!.click();
    await settled();
    assert.equal(open(), 'sales');
    // Another page takes the place of the settings, and no tab is left in it to remember, so the
    // next drawing falls back to the first one.
    draw($('#main-content')!, html`<h1>Tables</h1>`);
    await renderSettings();
    assert.equal(open(), 'sales');
  });

  test('a percentage of the bill is what its points are worth, however much each of them is', () => {
    const worth = (redeem_amount: number) => ({ redeem_points: 1, redeem_amount });
    // With a point worth 500, 5 % gives one point for 100 × 500 / 5 = 10,000, and 3 % for
    // 16,666.666…, cut to 16,666.66 and not rounded up. A point worth 1 gives 7 points for each
    // 100. Zero percent keeps a spend of 100 with no points, which avoids a division by zero.
    // Doubling the worth of a point doubles the spend, so the share stays at 5 %.
    const cases: [name: string, value: string, before: Partial<PointRules>, after: Partial<PointRules>][] = [
      ['earn_percent', '7', worth(1), { earn_spend_amount: 100, earn_points: 7 }],
      ['earn_percent', '5', worth(500), { earn_spend_amount: 10_000, earn_points: 1 }],
      ['earn_percent', '3', worth(500), { earn_spend_amount: 16_666.66, earn_points: 1 }],
      ['earn_percent', '0', worth(500), { earn_spend_amount: 100, earn_points: 0 }],
      [
        'point_value',
        '1000',
        { ...worth(500), earn_spend_amount: 10_000, earn_points: 1 },
        { ...worth(1000), earn_spend_amount: 20_000, earn_points: 1 },
      ],
    ];
    for (const [name, value, before, after] of cases)
      assert.deepEqual(OF_POINTS[`member.${name}`]!.change(value, before), after, `${name} ${value}`);
  });

  test('what was chosen goes to the outlet that was open, though another one is by the time of an answer', async t => {
    const sent = answerRequests(
      t,
      {
        'PUT /api/settings': () => new Promise(end => setTimeout(() => end({ data: {} }), 10)),
        'PUT /api/sales-settings': { data: {} },
      },
      {
        'GET /api/settings': { data: [] },
        'GET /api/sales-settings': { data: { rules: { tax_enabled: true } } },
        'GET /api/member-points-settings': { data: {} },
        'GET /api/company': { data: { id: 1 } },
        'GET /api/resources/fees': { data: [] },
        'GET /api/resources/tables': { data: [] },
        'GET /api/resources/table-groups': { data: [] },
      },
    );
    await renderSettings();
    set('sales.tax_enabled', false);
    set('sales.reservations_enabled', false);
    await settled();
    state.storeId = 8;
    // Five rounds of 5 ms cover both slow answers. The three requests are the tax setting, its
    // rule, and the reservations setting, which stands for no rule; the last two leave after the
    // change to outlet 8.
    for (let waits = 0; waits < 5; waits++) await settled();
    const outlets = sent.map(({ body }) => (body as { store_id: number }).store_id);
    assert.deepEqual(outlets, [7, 7, 7]);
  });
});
