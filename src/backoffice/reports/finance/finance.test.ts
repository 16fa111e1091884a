/*
 * Tests the finance and the profit and loss pages by drawing them into a test page, with the
 * network replaced by prepared answers. Each test sets the shared state, renders, and then presses
 * or types as a user would and reads the text that results. Because the state is one object for
 * all tests, it is set anew before each and put back at the end. The last two tests need no page:
 * they check the markup and the sums of the explanation and the statement directly.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE, toasts } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { FinanceEntry, FinanceReport, FinanceStatement, RecognizedOrder } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { renderFinance } from './finance-statements';
import { markup, values } from './pnl-calculations';
import { renderProfitLoss } from './profit-loss-report';
import { financeStatementRows } from './statement-rows';

/**
 * Holds just enough of a report to be drawn, hence the cast. What a test passes comes last and
 * wins over these values. The tag in the brand name is there to show that names are escaped, and
 * the negative result to show a loss.
 */
const report = (label: string, more: Partial<FinanceReport> = {}) =>
  ({
    range: { label },
    timezone: 'Asia/Jakarta',
    scope: 'store',
    store: { name: 'Menteng' },
    company: { brand_name: 'Kopi <b>' },
    statement: { sales_discounts: 100, net_operating_result: -5 },
    position: {},
    store_performance: [],
    payment_methods: [],
    orders: [],
    payments: [],
    receivables: [],
    inventory: [],
    ...more,
  }) as unknown as FinanceReport;

/**
 * An expenditure without a name or category unless `more` says otherwise; it is spread last, so it
 * can also turn the entry into income.
 */
const entry = (occurred_at: number, amount: number, more: Partial<FinanceEntry>): FinanceEntry => ({
  amount,
  entry_type: 'expenditure',
  occurred_at,
  store_name: 'Menteng',
  ...more,
});

describe('what a day or a month earned', () => {
  usePage(MAIN_PAGE);

  beforeEach(() => {
    connectSubsystems();
    drawMainPage();
    state.boot = sessionOf({ permissions: { finance: { read: true } } });
    Object.assign(state, { storeId: 7, route: 'finance', cache: {}, pnlBookkeepingSearch: '' });
    // With no period or anchor chosen, the pages fall back on their own defaults, which the first
    // test shows to be the store and a month.
    Object.assign(state, { financeScope: undefined, financePeriod: undefined, financeAnchor: null });
  });
  // The state outlives this suite, so what the tests changed is put back. `void` drops the object
  // that Object.assign returns.
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  // Line breaks and indents of the templates shrink to single spaces. A missing element gives
  // undefined, so the comparison fails with a readable difference instead of an exception.
  const text = (selector: string) => $(selector)?.textContent?.replace(/\s+/g, ' ').trim();
  const press = (selector: string) => $(selector)!.click();

  /** Answers each read when the test says so. */
  function slowService(t: TestContext): Map<string, (reply?: Response) => void> {
    // This comes first, because the mock below has to replace the fetch that it sets up. The mock
    // of `t` ends with its test.
    answerRequests(t, {});
    const answers = new Map<string, (reply?: Response) => void>();
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/api/reports/')) return Response.json({ data: {} });
      const { scope, anchor } = Object.fromEntries(new URLSearchParams(url.split('?')[1]));
      // The request hangs until the test calls the function kept under its scope. Two open reads
      // of one scope would share a key, and only the later could still be answered.
      const reply = await new Promise<Response | undefined>(done => answers.set(scope!, done));
      // The label tells which request was answered: an anchor such as 2026-03 has seven
      // characters, so a month of the store reads `store 7`, where a day would read `store 10`.
      return reply ?? Response.json({ data: report(`${scope} ${anchor!.length}`) });
    });
    return answers;
  }

  for (const [name, render] of [
    ['finance', renderFinance],
    ['pnl', renderProfitLoss],
  ] as const)
    test(`${name}: the newest choice is drawn, however late the other answers`, async t => {
      state.route = name;
      const answers = slowService(t);
      // Not awaited yet: the render can't end before its request is answered, and that happens two
      // lines further on.
      const first = render();
      await until(() => answers.has('store'));
      answers.get('store')!();
      await first;
      assert.equal(text('.statement-bar strong'), 'store 7');

      // Without this the answered request would still be in the map, and a size of 2 would be
      // reached before both new requests were sent.
      answers.clear();
      press('[data-statement-scope="store"]');
      press('[data-statement-scope="company"]');
      await until(() => answers.size === 2);
      // The later choice is answered first, and the earlier one only once that is on the page.
      answers.get('company')!();
      await until(() => text('.statement-bar strong') === 'company 7');
      answers.get('store')!();
      // The expected outcome is that nothing changes, so there is no condition to wait for, only
      // some time in which the late answer could do harm.
      await new Promise(done => setTimeout(done, 20));
      assert.equal(text('.statement-bar strong'), 'company 7');
      // The tag shows up as text, which proves that the brand name was escaped.
      assert.equal(text('.statement-bar small'), 'Kopi <b> · Asia/Jakarta');

      // What fails leaves the figures, and says for whom they are.
      answers.clear();
      press('[data-statement-scope="store"]');
      await until(() => answers.size === 1);
      answers.get('store')!(Response.json({ error: { message: 'Not now.' } }, { status: 500 }));
      await until(() => toasts().includes('Not now.'));
      // The pressed button must go with the figures that stayed, not with the choice that failed.
      assert.equal($('[data-statement-scope="company"]')!.getAttribute('aria-pressed'), 'true');
      assert.equal(text('.statement-bar strong'), 'company 7');
    });

  test('a period begins with today, and only the statements take an empty one for it', async t => {
    const sent: string[] = [];
    answerRequests(t, {});
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/api/reports/')) return Response.json({ data: {} });
      sent.push(new URLSearchParams(url.split('?')[1]).get('anchor')!);
      return Response.json({ data: report('') });
    });
    const write = async (value: string) => {
      // Looked up at each write, since a render may have put another field in the place of the
      // last one.
      const field = $<HTMLInputElement>('[data-statement-anchor]')!;
      field.value = value;
      field.dispatchEvent(new Event('change'));
      // A fixed pause, because an emptied field on the profit and loss page sends no request that
      // could be waited for.
      await new Promise(done => setTimeout(done, 20));
    };
    state.financePeriod = 'daily';
    await renderFinance();
    // Today is taken from the page's own first request, so the test needs no idea of the store's
    // time zone.
    const [today] = sent;
    assert.match(today!, /^\d{4}-\d\d-\d\d$/);
    await write('2026-03-07');
    await write('');
    // splice hands over what was sent and empties the list, so the next check counts from zero.
    assert.deepEqual(sent.splice(0), [today, '2026-03-07', today]);

    state.route = 'pnl';
    await renderProfitLoss();
    await write('2026-03-08');
    await write('');
    // One request for three steps: the first render needs none for the day that was just read, and
    // the emptied field sends none either.
    assert.deepEqual(sent.splice(0), ['2026-03-08']);
    press('[data-statement-period="monthly"]');
    await until(() => sent.length === 1);
    // Going over to months begins with the current month, not with March, where the last chosen
    // day was.
    assert.equal(sent[0], today!.slice(0, 7));
  });

  test('recognised orders are found by who was there', async t => {
    const order = (id: number, member_name: string) =>
      ({
        order_number: `SO-${id}`,
        member_name,
        status: 'completed',
        operating_contribution: -5,
      }) as RecognizedOrder;
    const orders = [order(1, 'Laras'), order(2, 'Bima')];
    answerRequests(t, {}, { 'GET /api/reports/finance': { data: report('May', { orders }) } });
    await renderFinance();
    // A discount of 100 is stored as a positive number and shown as a deduction.
    assert.equal(text('.statement .sum-list > :nth-child(2) dd'), '-Rp100');
    assert.ok($('.result-figures .result.loss'));
    const field = $<HTMLInputElement>('.recognized-orders [type="search"]')!;
    // Reduces each visible row to its order number or to the message of the empty table, so one
    // comparison covers both outcomes.
    const shown = () =>
      $$('.recognized-orders tbody tr:not([hidden])').map(row => row.textContent!.match(/SO-\d|No recog\w+/)?.[0]);
    // The first word of each case is typed, the rest is what should be left: a name in other
    // letters' case, a part of the number that both share, and a name nobody has.
    for (const [words, ...found] of [
      ['LARAS', 'SO-1'],
      ['so-', 'SO-1', 'SO-2'],
      ['nobody', 'No recognized'],
    ]) {
      field.value = words!;
      field.dispatchEvent(new Event('input'));
      assert.deepEqual(shown(), found);
    }
    // The last search found nothing, yet the heading still says 2: it counts the orders of the
    // report, not the matches.
    assert.match(text('.recognized-orders .list-heading')!, /^Recognized order detail 2 paid/);
  });

  // The two Gas entries of 10 become one account of 20. Rent goes by its name although it has a
  // category, and entries without a name fall under Other income or Operating expense.
  test('profit and loss groups the books by account, and finds their entries', async t => {
    const bookkeeping_entries = [
      entry(1, 10, { expense_name: 'Gas', memo: 'Two BOTTLES' }),
      entry(2, 20, { expense_name: 'Rent', category_name: 'Shop' }),
      entry(3, 10, { expense_name: 'Gas' }),
      entry(4, 5, { entry_type: 'income' }),
      entry(5, 1, {}),
    ];
    answerRequests(t, {}, { 'GET /api/reports/finance': { data: report('May', { bookkeeping_entries }) } });
    state.route = 'pnl';
    // Has to be set here, as the preparation before each test resets the search but not this
    // filter.
    state.pnlBookkeepingFilter = 'all';
    await renderProfitLoss();
    const accounts = $$('.statement-row.even .statement-entries li').map(row => row.textContent!.replace(/\s+/g, ' '));
    assert.deepEqual(accounts, [
      'Other income 1 transactionRp5',
      'Gas 2 transactionsRp20',
      'Rent 1 transactionRp20',
      'Operating expense 1 transactionRp1',
    ]);
    // The row with the message has no data-row, so it appears as null.
    const rows = () => $$('.ledger tbody tr:not([hidden])').map(row => row.getAttribute('data-row'));
    const field = $<HTMLInputElement>('.ledger [type="search"]')!;
    // The spaces and the small letters differ from the memo's BOTTLES on purpose: neither may
    // prevent the match.
    field.value = ' bottles ';
    field.dispatchEvent(new Event('input'));
    assert.deepEqual(rows(), ['1']);
    // Filter and search apply together. The one income entry has no bottles in it, so nothing
    // remains.
    press('[data-ledger-type="income"]');
    assert.match(text('.ledger tbody')!, /No matching bookkeeping records/);

    // Who comes back finds the choice as it was.
    await renderProfitLoss();
    assert.deepEqual([$<HTMLInputElement>('.ledger [type="search"]')!.value, rows()], [' bottles ', [null]]);
  });

  test('what is sold, less discounts and the tax in the prices, is what the statement goes on with', () => {
    // The dot doesn't match a line break, so the label, the minus and the 90 must stand on one
    // line of the markup. At zero tax the line is left out.
    const shown = (included_tax: number) =>
      /Tax already included in item prices.*-.*90/.test(financeStatementRows({ included_tax } as FinanceStatement));
    assert.deepEqual([shown(90), shown(0)], [true, false]);
  });

  test('the explanation shows a difference that the bills’ own rounding made', () => {
    const gross = { gross_item_sales: '100000', sales_discounts: 10_000, included_tax: 5000 };
    // The adjustment is the stored net less what the parts give: 100,000 − 10,000 − 5,000 =
    // 85,000, so a net of 84,999.99 leaves −0.01. In the last case 1,000 − 2,000 gives −1,000, and
    // a net stopped at 0 leaves 1,000. Amounts may come as text, and a cost that is no number must
    // not disturb the sum.
    const cases: [statement: object | undefined, adjustment: number, line: RegExp | null][] = [
      [undefined, 0, null],
      [{ ...gross, net_item_sales: 85_000, cogs: 'much' }, 0, null],
      [{ ...gross, net_item_sales: 84_999.99 }, -0.01, /adjustment− Rp0/],
      [{ gross_item_sales: 1000, sales_discounts: 2000, net_item_sales: 0 }, 1000, /adjustment\+ Rp1\.000/],
    ];
    for (const [statement, adjustment, line] of cases) {
      const given = statement ? { statement } : {};
      assert.equal(values(given).net_sales_adjustment, adjustment);
      // With the tags gone, label, sign and amount follow each other directly. The line appears
      // even for −0.01, which is written as Rp0.
      const shown = markup(given).replace(/<[^>]+>/g, '');
      if (line) assert.match(shown, line);
      else assert.doesNotMatch(shown, /floor adjustment/);
    }
    // An unknown code falls back to English. `toString` is among them because every plain object
    // inherits a member of that name, which must not be taken for a language.
    const languages = { ko: '순이익', ja: '純利益', zh: 'How net', '': 'How net', toString: 'How net' };
    for (const [language, title] of Object.entries(languages))
      assert.match(markup({}, { language }), new RegExp(title));
    const { store: _, ...nameless } = report('May');
    assert.match(markup(nameless), /Kopi &lt;b&gt;/);
    assert.match(markup({ ...report('May'), scope: 'company' }), /Permitted outlets in this company/);
  });
});
