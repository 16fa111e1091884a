/*
 * Runs the bookkeeping screen in a simulated page, with requests answered from a ledger that the
 * tests change themselves. Before each test the shared state, the filters and the ledger are set
 * anew; a test then adds entries, draws the screen through show and works it by clicks and form
 * values. Several tests lose the reply to a booking, to see when it may be sent again.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import {
  type Answers,
  answerRequests,
  drawMainPage,
  MAIN_PAGE,
  refused,
  toasts,
} from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { BookkeepingEntry, BookkeepingLedger } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { page, state } from '../../../shell/state';
import './bookkeeping-reference.script';
import { renderBookkeeping } from './bookkeeping-route';

const GET = 'GET /api/bookkeeping';
const POST = 'POST /api/bookkeeping/entries';
/** A time in Jakarta. */
const at = (text: string) => Date.parse(`${text}+07:00`);
/**
 * Fails as fetch does when no answer comes: the caller can't tell whether the service did the
 * work.
 */
const lost = () => Promise.reject(new TypeError('Failed to fetch'));

describe("the outlet's books", () => {
  usePage(MAIN_PAGE);
  let ledger: BookkeepingLedger;
  // Runs on through the tests without a reset, so ids stay distinct. Right after one call it is
  // the id of that entry, which the PATCH address below relies on.
  let serial = 0;
  // The defaults fit the expenditure tab and the one day in the filter, so an entry is on show
  // unless a test overrides that.
  const entry = (more: Partial<BookkeepingEntry>): BookkeepingEntry => ({
    id: ++serial,
    entry_type: 'expenditure',
    amount: 10,
    occurred_at: at('2026-05-20T09:00:00.000'),
    expense_id: 5,
    expense_name: 'Gas',
    category_id: 1,
    category_name: 'Dapur',
    payment_method_key: 'cash',
    payment_method_name: 'Cash',
    payer_name: 'Toko',
    memo: '',
    ...more,
  });

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    const finance = { read: true, create: true, update: true, delete: true };
    const stores = [{ timezone: 'Asia/Jakarta' }];
    Object.assign(state, { boot: sessionOf({ permissions: { finance }, stores }), storeId: 7, cache: {} });
    Object.assign(state, { route: 'bookkeeping', bookkeepingTab: 'expenditure' });
    const days = { from: '2026-05-20', to: '2026-05-20' };
    const filter = { ...days, category: '', expense: '', search: '', page: 1, size: 20 };
    state.bookkeepingFilters = { '7:expenditure': filter, '7:income': { ...filter }, '7:expenses': { ...filter } };
    ledger = {
      entries: [],
      categories: [
        { id: 1, name: 'Dapur', active: true, expense_count: 1 },
        { id: 2, name: 'Kantor', active: true },
      ],
      expenses: [
        { id: 5, name: 'Gas', code: 'GAS', category_id: 1, category_name: 'Dapur', active: true, entry_count: 1 },
        { id: 6, name: 'Kertas', code: 'KRT', category_id: 2, category_name: 'Kantor', active: true },
        { id: 9, name: 'Lain', code: 'OTHER_EXPENSE', category_id: 2, active: true },
      ],
      payment_methods: [{ key: 'cash', name: 'Cash' }],
      summary: { income: 0, expenditure: 0, net: 0 },
    };
  });

  // The ledger is looked up when a request comes, so one replaced later in a test is seen by the
  // next read. Reads don't count in the returned list, which holds the changes sent.
  const show = async (t: TestContext, answers: Answers = {}, reads: Answers = {}) => {
    const sent = answerRequests(t, answers, { [GET]: () => ({ data: ledger }), ...reads });
    await renderBookkeeping();
    return sent;
  };
  const field = (name: string) => $<HTMLInputElement>(`#dialog-form [name="${name}"]`)!;
  const choose = (selector: string, value: string) => {
    const control = $<HTMLInputElement>(selector)!;
    control.value = value;
    for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
  };
  const rows = () => $$('[data-results] tr[data-row]');
  const save = async () => {
    $('#dialog-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => !$('.modal[aria-busy]'));
  };

  test("shows the entries of the outlet's days, and the total of all pages", async t => {
    ledger.entries = [
      entry({ occurred_at: at('2026-05-20T23:30:00.000'), memo: 'Malam' }),
      entry({ occurred_at: at('2026-05-21T00:10:00.000') }),
      entry({ entry_type: 'income' }),
      ...Array.from({ length: 44 }, () => entry({ amount: 0.1, category_id: 2, expense_id: 6 })),
    ];
    await show(t);
    const total = () => $('.bookkeeping-total strong')!.textContent;
    // Of the 47 entries, the one at 00:10 falls on the next Jakarta day and the income under
    // another tab. The other 45 make pages of 20, 20 and 5, and 10 + 44 × 0.1 = 14.4 is shown as
    // Rp14.
    assert.deepEqual([rows().length, total()], [20, 'Total: Rp14']);
    $('[data-page="2"]')!.click();
    $('[data-page="3"]')!.click();
    assert.deepEqual([rows().length, total()], [5, 'Total: Rp14']);

    choose('[name="search"]', ' MALAM');
    assert.deepEqual([rows().length, total(), $('.pager span')!.textContent], [1, 'Total: Rp10', 'Total 1']);
    choose('[name="search"]', '');
    choose('[name="expense"]', '5');
    assert.equal(rows().length, 1);
    // The chosen expense belongs to another category.
    choose('[name="category"]', '2');
    // The expense is cleared, or no row could match both choices; 44 × 0.1 = 4.4 is shown as Rp4.
    assert.deepEqual([$<HTMLSelectElement>('[name="expense"]')!.value, total()], ['', 'Total: Rp4']);

    // The range ends on 20 May and both ends count: from 21 March it has 61 days, one too many,
    // and from 22 March exactly 60. The last shows the first 20 of the 44 rows in category 2.
    for (const [from, complaint] of [
      ['2026-05-21', 'Start date must not be after end date.'],
      ['2026-03-21', 'Choose a date range of 60 days or less.'],
      ['2026-03-22', undefined],
    ]) {
      choose('[name="from"]', from!);
      assert.equal($('[data-results] [role="alert"]')?.textContent, complaint);
      assert.equal(rows().length, complaint ? 0 : 20);
    }
  });

  test('a reply for an outlet or a screen that was left is not drawn', async t => {
    const leaveOutlet = () => Object.assign(state, { storeId: 8 });
    const leaveScreen = () => Object.assign(page, { routeRequest: page.routeRequest + 1 });
    for (const leave of [leaveOutlet, leaveScreen]) {
      Object.assign(state, { storeId: 7, route: 'bookkeeping', cache: {} });
      $('#main-content')!.textContent = 'Elsewhere';
      answerRequests(t, {}, { [GET]: { data: ledger } });
      // Not awaited until the outlet or the screen has changed, so the drawing goes on after the
      // departure.
      const drawing = renderBookkeeping();
      leave();
      await drawing;
      assert.equal($('#main-content')!.textContent, 'Elsewhere');
    }
  });

  test('a corrected memo leaves the time to the millisecond, and a method that is no longer offered', async t => {
    // The seconds and milliseconds must return in the sent body; a time rebuilt from whole minutes
    // would lose them.
    const occurred_at = at('2026-05-20T09:00:42.123');
    const kept = {
      payment_method_key: 'ovo',
      payment_method_name: 'OVO',
      expense_id: 9,
      expense_code: 'OTHER_EXPENSE',
    };
    ledger.entries = [entry({ occurred_at, ...kept, memo: 'Gass' })];
    const sent = await show(t, { [`PATCH /api/bookkeeping/entries/${serial}`]: { data: {} } });
    $('[data-open]')!.click();
    // The ledger offers cash alone, yet the entry's own method stays in the list, marked inactive.
    assert.match($('#dialog-form [name="payment_method_key"]')!.textContent!, /OVO \(Inactive\)/);
    field('memo').value = '';
    await save();
    assert.equal(sent.length, 0);
    field('memo').value = 'Gas';
    await save();
    const fields = { account_key: 'miscellaneous', occurred_at, amount: 10, payer_name: 'Toko', memo: 'Gas' };
    // The body is compared whole: the account goes out as account_key without expense_id 9, and
    // the untouched payment method is left out.
    assert.deepEqual(sent[0]!.body, { store_id: 7, entry_type: 'expenditure', ...fields });
    assert.deepEqual([toasts().at(-1), $('.modal')], ['Bookkeeping saved.', null]);
  });

  test('an entry whose reply got lost is booked once, and nothing is sent while that is unknown', async t => {
    let booked = 0;
    let isReadable = false;
    // Books the entry and then loses the reply, the case in which a plain retry would book it
    // twice.
    const book = () => {
      booked += 1;
      ledger.entries = [entry({ amount: 25_000, expense_id: 5, occurred_at: at('2026-05-20T09:00:00.000') })];
      return lost();
    };
    const read = () => (isReadable ? { data: ledger } : lost());
    await show(t);
    answerRequests(t, { [POST]: book }, { [GET]: read });
    $('[data-add]')!.click();
    field('occurred_at').value = '2026-05-20T09:00';
    field('amount').value = '0';
    choose('#dialog-form [name="account"]', '5');
    await save();
    assert.equal(booked, 0);
    field('amount').value = '25.000';
    await save();
    await save();
    // The dot in 25.000 groups thousands. The first save posts and loses the reply; the second
    // can't read the list, so it doesn't post again and the form stays open with its failure.
    assert.deepEqual([booked, !!$('.modal'), $('.form-failure')!.hidden], [1, true, false]);
    isReadable = true;
    // Now the list holds an entry with the same account, minute, amount, method and memo, so the
    // save succeeds without a second POST.
    await save();
    assert.deepEqual([booked, $('.modal'), toasts().at(-1)], [1, null, 'Bookkeeping saved.']);
    await until(() => rows().length === 1);
  });

  test('an entry of another day than those on show says where it stands', async t => {
    await show(t, { [POST]: { data: {} } });
    // The filter covers 20 May alone, so an entry of the 19th won't appear in the list, and its
    // notice adds the date and time.
    for (const [day, notice] of [
      ['19', 'Bookkeeping saved. 19-05-2026 09:00:00'],
      ['20', 'Bookkeeping saved.'],
    ]) {
      $('[data-add]')!.click();
      Object.assign(field('occurred_at'), { value: `2026-05-${day}T09:00` });
      field('amount').value = '25.000';
      choose('#dialog-form [name="account"]', '5');
      await save();
      assert.equal(toasts().at(-1), notice);
    }
  });

  test('whoever closes the form to look whether an unheard entry was booked finds it in the list', async t => {
    const book = () => {
      ledger.entries = [entry({ amount: 25_000 })];
      return lost();
    };
    let isReadable = false;
    await show(t);
    answerRequests(t, { [POST]: book }, { [GET]: () => (isReadable ? { data: ledger } : lost()) });
    $('[data-add]')!.click();
    field('amount').value = '25.000';
    choose('#dialog-form [name="account"]', '5');
    await save();
    assert.ok($('.modal'));
    isReadable = true;
    // Cancelling after an unheard save reads the ledger again, so the entry appears without a new
    // save.
    $('[data-form-cancel]')!.click();
    await until(() => rows().length === 1);
  });

  test("a colleague's entry that says the same is not taken for one that never arrived", async t => {
    let booked = 0;
    const book = () => {
      booked += 1;
      if (booked > 1) return { data: {} };
      // Agrees in what isSameEntry compares, but created_by names another user, so isOwn turns it
      // down and the second save may post again.
      ledger.entries = [entry({ amount: 25_000, payer_name: 'Toko', created_by: 99 })];
      return lost();
    };
    await show(t);
    answerRequests(t, { [POST]: book }, { [GET]: () => ({ data: ledger }) });
    $('[data-add]')!.click();
    field('occurred_at').value = '2026-05-20T09:00';
    field('payer_name').value = 'Toko';
    field('amount').value = '25.000';
    choose('#dialog-form [name="account"]', '5');
    await save();
    assert.ok($('.modal'), 'nothing was booked yet');
    await save();
    assert.deepEqual([booked, $('.modal')], [2, null]);
  });

  test('an expense needs a category, and one in use is not deleted', async t => {
    state.bookkeepingTab = 'expenses';
    const sent = await show(t, { 'DELETE /api/bookkeeping/expenses/6': () => refused(404, 'NOT_FOUND') });
    const deletion = () => $<HTMLButtonElement>('[data-delete]')!;
    $('[data-open="5"]')!.click();
    // Expense 5 has an entry_count of 1 and can't be deleted; expense 6 has none.
    assert.equal(deletion().disabled, true);
    $('[data-open="6"]')!.click();
    deletion().click();
    $('[data-answer="yes"]')!.click();
    // Somebody else was quicker.
    await until(() => toasts().at(-1) === 'Bookkeeping deleted.');
    // The 404 means the record is gone already, which deleteRecord takes as success, so nothing is
    // sent twice.
    assert.equal(sent.length, 1);

    // Without an active category an expense has nowhere to stand, so adding one opens the category
    // form instead.
    for (const category of ledger.categories) category.active = false;
    await renderBookkeeping(true);
    $('[data-add]')!.click();
    assert.deepEqual([toasts().at(-1), $('.modal h2')!.textContent], ['Create a category first.', 'Add category']);
  });
});
