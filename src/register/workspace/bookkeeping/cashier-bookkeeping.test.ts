/*
 * Runs the cashier's bookkeeping screen on a test page with answered requests, from the first
 * drawing to the entry that is sent. Most cases deal with time: replies that are lost, late or out
 * of order, and days that change while the form is open. The tests share one global state, which
 * is set anew before each of them, and drive the form through type and confirm. What they compare
 * is the request body, the notices and what is left in the fields.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { BookkeepingEntry } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { renderCashierBookkeeping } from './cashier-bookkeeping';

const DAY = '2026-05-20';
/**
 * Five o'clock UTC is noon at UTC+7. Date.UTC counts months from zero, so 4 is May, and this falls
 * on DAY.
 */
const NOON = Date.UTC(2026, 4, 20, 5);
const POST = 'POST /api/pos/bookkeeping/entries';
const GET = 'GET /api/pos/bookkeeping';

describe("a cashier's bookkeeping", () => {
  usePage(MAIN_PAGE);
  const entry = (more: Partial<BookkeepingEntry>) => ({ occurred_at: NOON, amount: 10, memo: 'a', ...more });
  // One expense is inactive and one category has the code of miscellaneous income, so the ledger
  // also holds accounts that the form doesn't offer.
  const ledger = (entries: object[]) => ({
    data: {
      entries,
      categories: [
        { id: 1, name: 'Dapur', active: 1 },
        { id: 2, name: 'Lain', code: 'MISC_INCOME', active: 1 },
      ],
      expenses: [
        { id: 5, name: 'Gas', category_id: 1, active: 1 },
        { id: 6, name: 'Lama', category_id: 1, active: 0 },
      ],
      payment_methods: [{ key: 'cash', name: 'Cash' }],
    },
  });

  // The cache is emptied as well, or a ledger read in one test could be shown in the next.
  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    const permissions = { pos: { read: true }, finance: { read: true, create: true } };
    Object.assign(state, { boot: sessionOf({ permissions, stores: [{}] }), storeId: 7, route: 'pos', cache: {} });
    Object.assign(state, { posView: 'bookkeeping', cashierLedgerDate: DAY, cashierLedgerCategory: 'all' });
    state.cashierLedgerType = 'expenditure';
  });

  // Sets the values without firing input or change events, so what the screen does on those isn't
  // set off here.
  const type = (fields: Record<string, string>) => {
    for (const [name, value] of Object.entries(fields))
      $<HTMLInputElement>(`.ledger-form [name="${name}"]`)!.value = value;
  };
  // The event has to be cancelable for preventDefault to work on it. The button is looked up again
  // at each try, since the form may have been redrawn, and being enabled again is the sign that
  // the submit is over.
  const confirm = async () => {
    $('.ledger-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => !$<HTMLButtonElement>('.ledger-form [type="submit"]')!.disabled);
  };
  // The dot separates thousands, as in Indonesian writing: the amount is expected as 25,000. There
  // is no date, so an entry typed from this goes to the day the form already has.
  const gas = {
    amount: '25.000',
    payment_method_key: 'cash',
    account: 'miscellaneous',
    payer_name: 'Toko',
    memo: 'LPG',
  };

  test('shows the day by category; its totals stay those of the day', async t => {
    const spent = { entry_type: 'expenditure', category_id: 1, expense_id: 5, expense_name: 'Gas' } as const;
    // Twelve hours after noon is midnight, which belongs to the next day. This third entry must
    // therefore appear neither in the rows nor in the totals.
    const late = NOON + 12 * 3_600_000;
    const earned = { entry_type: 'income', category_id: 2, category_name: 'Lain', amount: 7 } as const;
    const entries = [entry(spent), entry(earned), entry({ ...spent, occurred_at: late })];
    answerRequests(t, {}, { [GET]: ledger(entries) });
    await renderCashierBookkeeping();
    const rows = () => $$('.ledger-entry').map(row => row.textContent!.replace(/\s+/g, ' ').trim());
    const totals = () => $$('.ledger-board header strong').map(({ textContent }) => textContent);
    assert.deepEqual([rows().length, totals()], [2, ['Rp10', 'Rp7']]);

    type({ payer_name: 'Toko' });
    // The choice of an expense leaves one of the two rows, while the income total stays at Rp7
    // although its entry is hidden.
    $('[data-ledger-category="expense:5"]')!.click();
    await until(() => $('[data-ledger-category="expense:5"].active'));
    assert.deepEqual([rows().length, totals()], [1, ['Rp10', 'Rp7']]);
    assert.match(rows()[0]!, /^Gas.*−Rp10$/);
    // What was typed is still there.
    assert.equal($<HTMLInputElement>('.ledger-form [name="payer_name"]')!.value, 'Toko');
  });

  test('notes an entry at noon of its day, by the account that was chosen', async t => {
    const sent = answerRequests(t, { [POST]: { data: {} } }, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    // An amount of zero must be stopped in the form. The ledger reads aren't among the requests in
    // sent, so its length of zero means that nothing was posted.
    type({ ...gas, amount: '0' });
    await confirm();
    assert.equal(sent.length, 0);
    type({ ...gas, date: '2026-05-19' });
    await confirm();
    const rest = {
      store_id: 7,
      source: 'pos',
      entry_type: 'expenditure',
      amount: 25_000,
      payer_name: 'Toko',
      memo: 'LPG',
    };
    // The date typed is the day before DAY, hence noon less 86,400,000 milliseconds. The
    // miscellaneous option travels as account_key.
    const body = { ...rest, payment_method_key: 'cash', occurred_at: NOON - 86_400_000, account_key: 'miscellaneous' };
    assert.deepEqual(sent, [{ request: POST, body }]);
    assert.deepEqual([toasts().at(-1), $<HTMLInputElement>('[name="memo"]')!.value], ['Expense recorded.', '']);

    // A real account goes out as a numeric expense_id, and account_key must then be absent.
    type({ ...gas, account: '5' });
    await confirm();
    const { expense_id, account_key } = sent[1]!.body as Partial<BookkeepingEntry>;
    assert.deepEqual([expense_id, account_key], [5, undefined]);

    // The service need not say more than that it is done.
    answerRequests(t, { [POST]: {} }, { [GET]: ledger([]) });
    type(gas);
    await confirm();
    assert.deepEqual([toasts().at(-1), $<HTMLInputElement>('[name="memo"]')!.value], ['Expense recorded.', '']);
  });

  test('keeps what was typed until it is known to be booked, and is sent once', async t => {
    // A TypeError is what fetch rejects with when the network fails, so the screen can't tell
    // whether the entry was booked.
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    const booked = entry({ entry_type: 'expenditure', amount: 25_000, payer_name: 'Toko', memo: 'LPG' });
    let entries: object[] = [];
    const sent = answerRequests(t, { [POST]: lost }, { [GET]: () => ledger(entries) });
    await renderCashierBookkeeping();
    type(gas);
    await confirm();
    assert.equal($<HTMLInputElement>('[name="memo"]')!.value, 'LPG');
    assert.equal($<HTMLButtonElement>('.ledger-form [type="submit"]')!.disabled, false);
    // The second press loses its reply as well, but now the ledger holds a matching entry. That is
    // enough to count it as recorded and to empty the form.
    entries = [booked];
    await confirm();
    assert.deepEqual([toasts().at(-1), $<HTMLInputElement>('[name="memo"]')!.value], ['Expense recorded.', '']);
    assert.equal(sent.filter(({ request }) => request === POST).length, 2, 'each press one request');
  });

  test('an entry for another day isn’t taken for the one like it that stood there before', async t => {
    const like = { id: 4, entry_type: 'expenditure', amount: 25_000, payer_name: 'Toko', memo: 'LPG' } as const;
    const yesterday = entry({ ...like, occurred_at: NOON - 86_400_000 });
    // The day first shown is read as empty, so the like entry of the day before turns up only
    // after the request was lost. From that alone nobody can tell whether it is the new one, so
    // the form has to keep its content.
    answerRequests(t, {}, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    answerRequests(
      t,
      { [POST]: () => Promise.reject(new TypeError('Failed to fetch')) },
      { [GET]: ledger([yesterday]) },
    );
    type({ ...gas, date: '2026-05-19' });
    await confirm();
    assert.equal($<HTMLInputElement>('[name="memo"]')!.value, 'LPG');
    assert.ok(!toasts().includes('Expense recorded.'));
  });

  test('counts in the drawer without a network, also when the service names nothing but its id', async t => {
    const noted: unknown[] = [];
    connectAllBut({ offline: { noteEntry: ({ id, amount }) => void noted.push([id, amount]) } });
    const booked = entry({ id: 9, entry_type: 'expenditure', amount: 25_000, payer_name: 'Toko', memo: 'LPG' });
    let entries: object[] = [];
    // The entry is in the ledger by the time the reply comes, and the reply itself carries just
    // the id. The drawer must still be told the amount of 25,000, and once.
    const book = () => {
      entries = [booked];
      return { data: { id: 9 } };
    };
    answerRequests(t, { [POST]: book }, { [GET]: () => ledger(entries) });
    await renderCashierBookkeeping();
    type(gas);
    await confirm();
    assert.deepEqual(noted, [[9, 25_000]]);
  });

  test('stays in the form when the network goes with the answer: a tablet would book it once more', async t => {
    const kept: unknown[] = [];
    // Everything here allows the tablet to queue the change, so an empty kept shows that the
    // screen itself held back.
    connectAllBut({
      offline: {
        offlineNetworkFailure: () => true,
        offlineBridgeAvailable: () => true,
        activateOfflineMode: async () => true,
        offlineMutationAllowed: () => true,
        queueOfflineApiMutation: async (...change) => ({ data: kept.push(change) }),
      },
    });
    answerRequests(t, {}, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    const lost = () => Promise.reject(new TypeError('Failed to fetch'));
    // The ledger can't be read either, which leaves no way to find out whether the entry arrived.
    // The cashier is asked to look instead.
    answerRequests(t, { [POST]: lost, [GET]: lost });
    type(gas);
    await confirm();
    assert.deepEqual([kept, $<HTMLInputElement>('[name="memo"]')!.value], [[], 'LPG']);
    assert.match(toasts().at(-1)!, /^No answer came\. Look whether/);
  });

  test('has what was begun when somebody comes back from a guest, but not the next day', async t => {
    let entries: object[] = [];
    answerRequests(t, { [POST]: { data: {} } }, { [GET]: () => ledger(entries) });
    // Stands for leaving the screen and coming back: the old navigation is aborted, the page is
    // drawn from scratch, and the screen is rendered on it. Text that survives this can't have
    // been kept in the old fields.
    const visit = async () => {
      state.posNavigationController?.abort();
      state.posNavigationController = new AbortController();
      drawMainPage();
      await renderCashierBookkeeping(true);
    };
    const memo = () => $<HTMLInputElement>('.ledger-form [name="memo"]')!.value;
    await visit();
    type(gas);
    await visit();
    assert.equal(memo(), 'LPG');
    entries = [entry({ entry_type: 'expenditure' })];
    await confirm();
    await until(() => $('.ledger-entry'));
    assert.equal(memo(), '');
    type(gas);
    // With the ledger on another day, what was begun must not come back.
    state.cashierLedgerDate = '2026-05-21';
    await visit();
    assert.equal(memo(), '');
    // The setup before each test doesn't reset the controller, so it is cleared here for those
    // that follow.
    state.posNavigationController = null;
  });

  test('left open over night, it books on the new day, and on another one only as long as that was chosen', async t => {
    let today = DAY;
    connectAllBut({ reports: { defaultReportAnchor: () => today } });
    // An empty date means that no day was chosen and the screen goes by the report anchor, which
    // is today in this test.
    state.cashierLedgerDate = '';
    const sent = answerRequests(t, { [POST]: { data: {} } }, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    // Another day is chosen first and then today again. Going back to today has to end the choice,
    // or the form would stay on DAY when the date moves on.
    for (const day of ['2026-05-19', DAY]) {
      const chosen = $<HTMLInputElement>('[data-ledger-date]')!;
      chosen.value = day;
      chosen.dispatchEvent(new Event('change'));
      await until(() => $<HTMLInputElement>('.ledger-form [name="date"]')!.value === day);
    }
    today = '2026-05-21';
    $('.ledger-form [name="memo"]')!.focus();
    type(gas);
    await confirm();
    const { occurred_at } = sent[0]!.body as Partial<BookkeepingEntry>;
    assert.equal(occurred_at, NOON + 86_400_000);
  });

  test('left open over two nights with an entry that was begun, it books that on the new day, where the list shows it', async t => {
    let today = DAY;
    connectAllBut({ reports: { defaultReportAnchor: () => today } });
    state.cashierLedgerDate = '';
    const sent = answerRequests(t, { [POST]: { data: {} } }, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    type({ payer_name: 'Toko Gas' });
    today = '2026-05-21';
    $('.ledger-form [name="memo"]')!.focus();
    type(gas);
    // Enter in the field that has the keyboard since yesterday.
    today = '2026-05-22';
    await confirm();
    const { occurred_at } = sent[0]!.body as Partial<BookkeepingEntry>;
    assert.equal(occurred_at, NOON + 2 * 86_400_000);
  });

  test('an entry that was begun for a chosen day keeps it when the list goes back to today', async t => {
    connectAllBut({ reports: { defaultReportAnchor: () => '2026-05-22' } });
    const sent = answerRequests(t, { [POST]: { data: {} } }, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    type(gas);
    // The list goes back to today, the 22nd, while the form on the screen was drawn for DAY. The
    // entry must still carry noon of DAY.
    state.cashierLedgerDate = '';
    $('.ledger-form [name="memo"]')!.focus();
    await confirm();
    const { occurred_at } = sent[0]!.body as Partial<BookkeepingEntry>;
    assert.equal(occurred_at, NOON);
  });

  test('books what the form on the screen is for, also when the other one or another day has been pressed and is still read', async t => {
    answerRequests(t, {}, { [GET]: ledger([]) });
    await renderCashierBookkeeping();
    // From here on a read of the ledger doesn't end. With the cache emptied, the presses below
    // can't finish, and the expenditure form for DAY stays on the screen.
    const sent = answerRequests(t, { [POST]: { data: {} } }, { [GET]: () => new Promise(() => {}) });
    state.cache = {};
    $('[data-ledger-type="income"]')!.click();
    const day = $<HTMLInputElement>('[data-ledger-date]')!;
    day.value = '2026-05-19';
    day.dispatchEvent(new Event('change'));
    $('.ledger-form [name="memo"]')!.focus();
    type({ ...gas, account: '5' });
    $('.ledger-form')!.dispatchEvent(new Event('submit', { cancelable: true }));
    // Waits for the request itself, because the reads that hang would keep the screen from
    // settling.
    await until(() => sent.length);
    const { entry_type, expense_id, category_id, occurred_at } = sent[0]!.body as Partial<BookkeepingEntry>;
    assert.deepEqual([entry_type, expense_id, category_id, occurred_at], ['expenditure', 5, undefined, NOON]);
  });

  test('takes the next entry while the day is read anew', async t => {
    let readAgain: (() => void) | undefined;
    const read = () => new Promise<object>(done => (readAgain = () => done(ledger([]))));
    let isFirst = true;
    // The first read is answered at once to draw the screen. Later ones wait for readAgain, which
    // leaves time to type between the booking and the redrawing.
    const answer = () => {
      if (!isFirst) return read();
      isFirst = false;
      return ledger([]);
    };
    answerRequests(t, { [POST]: { data: { id: 8 } } }, { [GET]: answer });
    await renderCashierBookkeeping();
    type(gas);
    await confirm();
    await until(() => readAgain);
    type({ memo: 'Es' });
    readAgain!();
    // Gives the late read time to redraw the screen, so that a lost memo would show. The amount
    // has to be empty, as it belonged to the entry already booked.
    await new Promise(done => setTimeout(done, 20));
    const { memo, amount } = $<HTMLFormElement>('.ledger-form')!.elements as unknown as Record<
      string,
      HTMLInputElement
    >;
    assert.deepEqual([memo!.value, amount!.value], ['Es', '']);
  });

  test('keeps a new entry when what was asked before it comes last', async t => {
    const waiting: ((reply: object) => void)[] = [];
    answerRequests(t, { [POST]: { data: { id: 8 } } }, { [GET]: () => new Promise(done => waiting.push(done)) });
    // Answers the read at the given place among those still waiting and takes it off the list, so
    // 0 is the oldest one left.
    const answer = async (entries: object[], at = 0) => {
      await until(() => waiting[at]);
      waiting.splice(at, 1)[0]!(ledger(entries));
    };
    await Promise.all([renderCashierBookkeeping(), answer([])]);
    // This read is asked for before the booking and answered after the one that follows it. Its
    // empty ledger is outdated by then and must not wipe out the row of the new entry.
    const before = renderCashierBookkeeping(true);
    type(gas);
    await confirm();
    await answer([entry({ entry_type: 'expenditure' })], 1);
    await until(() => $('.ledger-entry'));
    await Promise.all([before, answer([])]);
    assert.equal($$('.ledger-entry').length, 1);
  });

  test('books on the evening until the outlet closes, like the sales', async t => {
    // Only the date is faked; real timers go on, which waiting in the test may need. In Jakarta
    // this moment is 02:30 on 1 January 2027. With closing at 05:00 it still counts as 31
    // December, and with closing at 23:59 the new day has begun.
    (t as TestContext).mock.timers.enable({ apis: ['Date'], now: Date.UTC(2026, 11, 31, 19, 30) });
    answerRequests(t as TestContext, { [GET]: ledger([]) });
    for (const [daily_closing_time, date] of [
      ['05:00', '2026-12-31'],
      ['23:59', '2027-01-01'],
    ]) {
      // The date and the cache are cleared in each round, so the day has to be worked out again
      // from the new closing time.
      Object.assign(state, { cashierLedgerDate: undefined, cache: {} });
      Object.assign(state.boot!.stores[0]!, { timezone: 'Asia/Jakarta', daily_closing_time });
      await renderCashierBookkeeping(true);
      assert.equal($<HTMLInputElement>('.ledger-form [name="date"]')!.value, date);
    }
  });
});
