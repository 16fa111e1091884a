/*
 * Runs the dashboard against a drawn main page and prepared replies, and checks what the user
 * would then read. Most steps set the shared state, call the render function and look at the text
 * of the main content or at the number of requests sent. Because that state outlives a test, it is
 * set afresh before each one and cleared at the end. The last test needs no page state and
 * measures the bars of a breakdown directly.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { SalesReport } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $, $$ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { renderDashboard } from './dashboard';
import { dashboardBreakdown } from './dashboard-statistics';
import './dashboard-summary.script';
import './dashboard-reference.script';

/**
 * One grant shared by the permission tables below; a right is withheld by leaving its key out.
 */
const read = { read: true };

/**
 * The smallest reply the overview can draw: empty lists, and one order so that there is a row to
 * look for.
 */
const DASHBOARD = {
  range: { start_local: '2026-03-07T02:00', end_local: '2026-03-07T21:30' },
  business_day: '2026-03-07',
  trend: [],
  payment_breakdown: [],
  channel_breakdown: [],
  top_categories: [],
  top_items: [],
  low_stock: [],
  recent_orders: [
    { order_number: 'SO-1', channel: 'shipping', create_time: 1, status: 'completed', grand_total: 9000 },
  ],
};

/**
 * Three orders chosen so that counts by payment method and by status differ. The cast lets the
 * fixture do without the other fields of a sales report.
 */
const REPORT = {
  range: { label: '07-03-2026' },
  summary: { ordered_total: 100 },
  trend: [],
  top_items: [],
  channels: [],
  orders: [
    { status: 'completed', payment_methods: 'cash,qris' },
    { status: 'completed', payment_methods: 'qris' },
    { status: 'cancelled', payment_methods: 'cash' },
  ],
} as unknown as SalesReport;

describe('the dashboard', () => {
  usePage(MAIN_PAGE);
  const main = () => $('#main-content')!.textContent!;

  // Both rights are granted here, so a test about a missing right replaces the permissions itself.
  // The date range isn't reset, which is why the test that sets it removes it again.
  beforeEach(() => {
    connectSubsystems();
    drawMainPage();
    state.boot = sessionOf({ permissions: { dashboard: read, reports: read } });
    Object.assign(state, { storeId: 7, route: 'dashboard', cache: {}, dashboardView: 'overview' });
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, cache: {}, dashboardView: 'overview' }));

  test('opens only for those who may see it, and without statistics for those who read no reports', async t => {
    const sent = answerRequests(t, { 'GET /api/dashboard': { data: DASHBOARD } });
    state.boot!.permissions = { reports: read };
    await renderDashboard();
    assert.match(main(), /Dashboard access required/);
    // The refusal must come before the request, not after its reply.
    assert.equal(sent.length, 0);
    state.boot!.permissions = { dashboard: read };
    // Asks for the view this account may not see. The order row found below shows that the
    // overview was drawn in its place.
    state.dashboardView = 'statistics';
    await renderDashboard();
    assert.deepEqual(
      $$('[data-dashboard-view]').map(tab => tab.textContent),
      ['Overview'],
    );
    // The order's completed status reads as Paid, and 9000 as Rp9.000. The s flag lets the dot run
    // across line breaks in the page text.
    assert.match(main(), /D\s*SO-1\s*Shipping.*Paid\s*Rp9\.000/s);
  });

  test('of two readings the one that was begun last is drawn', async t => {
    // Each request leaves its resolver here, so the test decides in which order the replies
    // arrive.
    const waiting: ((reply: object) => void)[] = [];
    answerRequests(t, { 'GET /api/dashboard': () => new Promise(resolve => waiting.push(resolve)) });
    const readings = [renderDashboard(), renderDashboard()];
    await until(() => waiting.length === 2);
    const of = (timezone: string) => ({ data: { ...DASHBOARD, timezone } });
    // The second request is answered first. The first reply then comes late and must not replace
    // what is drawn; the time zone tells the two apart.
    waiting[1]!(of('Asia/Makassar'));
    await readings[1];
    waiting[0]!(of('Asia/Jakarta'));
    await readings[0];
    assert.match(main(), /Asia\/Makassar/);
  });

  test('the month to date goes on with the days; the same days stay when they were chosen', async t => {
    // Only Date is replaced, so real timers and promises go on working while the day is moved by
    // hand.
    t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-03-07T12:00+07:00') });
    answerRequests(t, { 'GET /api/dashboard': { data: DASHBOARD } });
    const month = (day: string) => ({ start: '2026-03-01T00:00', end: `2026-03-${day}T23:59` });
    const rangeOn = async (day: string) => {
      t.mock.timers.setTime(Date.parse(`2026-03-${day}T08:00+07:00`));
      await renderDashboard();
      return state.dashboardDateRange;
    };
    await renderDashboard();
    $('[data-dashboard-month]')!.click();
    // Pressed on the 7th and drawn on the 8th, the range must now end on the 8th.
    assert.deepEqual(await rangeOn('08'), month('08'));
    // The page still shows yesterday when the button is pressed.
    t.mock.timers.setTime(Date.parse('2026-03-09T08:00+07:00'));
    $('[data-dashboard-month]')!.click();
    assert.deepEqual(await rangeOn('09'), month('09'));
    const form = $<HTMLFormElement>('.range-fold form')!;
    for (const [name, value] of Object.entries({ start_time: '00:00', end_time: '23:59' }))
      (form.elements.namedItem(name) as HTMLInputElement).value = value;
    // The day buttons carry the chosen date as their text, so the test can pick a day without
    // opening the calendar.
    $('[data-dashboard-day="start"]')!.textContent = '2026-03-01';
    $('[data-dashboard-day="end"]')!.textContent = '2026-03-09';
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    // These are the same days as the month to date, but sent through the form. On the 10th the
    // range must therefore still end on the 9th.
    assert.deepEqual(await rangeOn('10'), month('09'));
    delete state.dashboardDateRange;
  });

  test('statistics reuse a report that was read before, and count what it holds', async t => {
    const paymentMethods = { methods: [{ key: 'qris', name: 'QRIS' }] };
    const names = { 'GET /api/cashier-options': { data: { paymentMethods } } };
    const sent = answerRequests(t, { 'GET /api/reports/sales': { data: REPORT } }, names);
    Object.assign(state, {
      dashboardView: 'statistics',
      dashboardAnchor: '2026-03-07',
      dashboardAnchorPeriod: 'daily',
    });
    await renderDashboard();
    await renderDashboard();
    assert.equal(sent.length, 1);
    // An order paid with "cash,qris" counts once for each method, which makes QRIS 2. Cash stays
    // at 1 because the cancelled order's payment isn't counted, though the order does appear under
    // its status.
    assert.match(main(), /QRIS\s*2 orders.*Cash\s*1 orders.*Completed\s*2 orders.*Cancelled\s*1 orders/s);
    assert.doesNotMatch(main(), /COGS/);
    // A forced render must ask again even though the report is at hand.
    await renderDashboard(true);
    assert.equal(sent.length, 2);
  });

  test('a small share can be seen, and none is longer than its track', () => {
    // Reads the last rectangle of the svg, the one that shows the share.
    const width = (value: number, total: number) =>
      /<rect width="([\d.]+)%" height="6" rx="3"\/><\/svg>/.exec(
        dashboardBreakdown([{}], total, String, () => value, String),
      )![1];
    // A total of 0 gives no bar instead of a division by zero, and a value of 0 stays at 0. One of
    // 100 is raised to 3 percent to be visible, and 300 of 100 is cut to 100.
    const cases: [value: number, total: number, width: string][] = [
      [5, 0, '0'],
      [0, 100, '0'],
      [1, 100, '3'],
      [50, 100, '50'],
      [300, 100, '100'],
    ];
    for (const [value, total, expected] of cases) assert.equal(width(value, total), expected);
  });
});
