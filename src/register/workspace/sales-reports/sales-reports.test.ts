/*
 * Draws the report view on a test page from a made-up report and reads the outcome from the
 * elements: sizes of bars, rows, count and dates. Before each test an admin of outlet 7 is signed
 * in on the report of one day with an empty cache, so the first drawing has to ask for its
 * figures. Tests that need another role, another clock or another order of replies arrange that
 * themselves.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { ReportedOrder, SalesReport } from '../../../shared/records';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { renderCashierSalesReports } from './cashier-sales-reports';

const GET = 'GET /api/pos/reports/sales';

describe('sales reports at the register', () => {
  usePage(MAIN_PAGE);
  // Without `more` an order is open and has no table, member, cashier or payment, so its row shows
  // the words that stand for these.
  const order = (id: number, more: Partial<ReportedOrder>) =>
    ({
      id,
      order_number: `M-${id}`,
      channel: 'dine_in',
      create_time: id,
      grand_total: 10,
      status: 'open',
      ...more,
    }) as ReportedOrder;
  // The 1 collected beside 1000 lies below the least height, and the second hour is all zeros. The
  // ninth dish sells best but comes after the seven that are shown, and the gross profit is a
  // loss.
  const report: SalesReport = {
    store: { name: 'Menteng' },
    range: { label: 'May' },
    summary: { ordered_total: 100, gross_profit: -5, net_sales: 10 } as SalesReport['summary'],
    trend: [
      { label: '09:00', sales: 1000, collected: 1 },
      { label: '10:00', sales: 0, collected: 0 },
    ],
    top_items: Array.from({ length: 9 }, (_, index) => ({
      name: `Dish ${index}`,
      quantity: 1,
      sales: index === 8 ? 50 : 25,
    })),
    channels: [],
    orders: [
      order(1, { staff_name: 'Sari', status: 'completed', payment_methods: 'cash,qris', paid_total: 10 }),
      order(2, { member_name: 'Laras', outstanding: 4 }),
    ],
  };

  beforeEach(() => {
    connectAllBut({});
    drawMainPage();
    const read = { read: true };
    const boot = sessionOf({ permissions: { pos: read, reports: read }, stores: [{}] });
    boot.user.role = 'admin_store';
    Object.assign(state, { boot, storeId: 7, route: 'pos', posView: 'reports', cache: {} });
    Object.assign(state, { cashierReportPeriod: 'daily', cashierReportAnchor: '2024-05-17' });
    // The blanks and capitals must not matter: the first drawing finds the order of 'Laras' and no
    // other.
    Object.assign(state, { cashierReportAnchorPeriod: 'daily', cashierReportSearch: ' LARAS ' });
  });

  test('scale their bars, and show what somebody may see', async t => {
    answerRequests(t, {}, { [GET]: { data: report } });
    await renderCashierSalesReports();
    const heights = $$('.sales-trend i').map(({ style }) => style.height);
    // Two bars for each hour, ordered before collected. 1000 sets the scale, 1 is raised from 0.1
    // to 4 percent, and zeros stay flat.
    assert.deepEqual(heights, ['100%', '4%', '0%', '0%']);
    const widths = $$('.sales-ranking i').map(({ style }) => style.width);
    // Seven rows of the nine dishes, each with 25 measured against the 50 of the last one. The
    // report has no channels, so they add no bars.
    assert.deepEqual(widths, Array(7).fill('50%'));
    assert.equal($$('.sales-profit dt').length, 1);

    // The permission is asked at each drawing, so the same report now shows three figures, and the
    // loss of 5 is the one marked negative.
    state.boot!.permissions.cogs = { read: true };
    await renderCashierSalesReports();
    assert.deepEqual([$$('.sales-profit dt').length, $$('.negative').length], [3, 1]);
    // The role is looked at before anything is read, so the refusal comes although the report is
    // at hand.
    state.boot!.user.role = 'manager';
    await assert.rejects(renderCashierSalesReports(), { code: 'POS_REPORT_ADMIN_REQUIRED' });
  });

  test('keep the last sale when the figures from before it come last', async t => {
    const waiting: ((reply: object) => void)[] = [];
    answerRequests(t, {}, { [GET]: () => new Promise(done => waiting.push(done)) });
    // With the search set before each test one of the two orders would be hidden, and the count at
    // the end would be 1.
    state.cashierReportSearch = '';
    // Both are forced, so that each sends a request of its own whose reply the test can hold back.
    const drawn = [renderCashierSalesReports(true), renderCashierSalesReports(true)];
    await until(() => waiting[1]);
    // The second request is answered first, with two orders, and then the first one with none.
    // Each drawing is awaited, so the late one has had its chance to paint before the rows are
    // counted.
    for (const [at, orders] of [report.orders, []].entries()) {
      waiting[1 - at]!({ data: { ...report, orders } });
      await drawn[1 - at];
    }
    assert.equal($$('.sales-order').length, 2);
  });

  test('find their orders, and count them', async t => {
    answerRequests(t, {}, { [GET]: { data: report } });
    await renderCashierSalesReports();
    // Runs of blanks become one, since the markup has line breaks and `.*` in the patterns below
    // does not cross them.
    const shown = () => [
      $('[data-report-count]')!.textContent,
      $$('.sales-order').map(row => row.textContent!.replace(/\s+/g, ' ')),
    ];
    const [count, [row]] = shown() as [string, string[]];
    assert.equal(count, '1 records');
    assert.match(row!, /M-2.*Laras.*Unassigned.*Unpaid.*Rp4 outstanding/);
    const search = $<HTMLInputElement>('#sales-report-search')!;
    // The name is that of the cashier of M-1, so the search covers more than number and member.
    // The field has to be told by an event, as a value set by script fires none.
    search.value = 'sari';
    search.dispatchEvent(new Event('input'));
    assert.match((shown() as [string, string[]])[1][0]!, /M-1.*Walk-in.*Cash, Qris.*Paid.*Rp10 paid/);
  });

  test('are of the running day again once it has turned, unless another was chosen', async t => {
    answerRequests(t, {}, { [GET]: { data: report } });
    t.mock.timers.enable({ apis: ['Date'], now: Date.UTC(2026, 4, 20, 5) });
    const days: string[] = [];
    // After each drawing the clock goes on by a day, so the next one happens on the following
    // date.
    const open = async (chosen: string | null) => {
      state.cashierReportAnchor = chosen;
      await renderCashierSalesReports();
      days.push($<HTMLInputElement>('[data-report-anchor]')!.value);
      t.mock.timers.tick(24 * 3_600_000);
    };
    // Nothing chosen gives the running day, the 20th. Handed back a day later, that anchor turns
    // into the 21st, whereas 2 May was chosen and stays while the clock goes on.
    await open(null);
    await open(state.cashierReportAnchor);
    await open('2026-05-02');
    await open(state.cashierReportAnchor);
    assert.deepEqual(days, ['2026-05-20', '2026-05-21', '2026-05-02', '2026-05-02']);
  });

  test('go from a day to its month, and back to its first day', async t => {
    answerRequests(t, {}, { [GET]: { data: report } });
    await renderCashierSalesReports();
    // The second step starts from '2024-05', which no longer knows of the 17th, and so it lands on
    // the first.
    for (const [period, anchor] of [
      ['monthly', '2024-05'],
      ['daily', '2024-05-01'],
    ]) {
      $(`[data-report-period="${period}"]`)!.click();
      // The click does not hand back its drawing, so the test waits for the button to be marked,
      // which comes with the new markup. The field read next is then the new one too.
      await until(() => $(`[data-report-period="${period}"].active`));
      assert.equal($<HTMLInputElement>('[data-report-anchor]')!.value, anchor);
    }
  });
});
