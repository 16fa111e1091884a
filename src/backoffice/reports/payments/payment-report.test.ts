/*
 * Runs the payment report through the real route on a test page, with only the server's replies
 * made up. Each test sets the shared state and the address, calls renderReports and then reads the
 * text of the main content. The queries that were sent are collected in asked, which shows when a
 * new reading took place and with what choice. The script imported for its side effect sets the
 * global top-up report, without which the page can't be drawn.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../../tools/testing/main-page';
import { usePage } from '../../../../tools/testing/page-globals';
import { sessionOf } from '../../../../tools/testing/session';
import { until } from '../../../../tools/testing/until';
import type { PaymentReport, ReportedPayment, TopupEntry } from '../../../shared/records';
import { connectSubsystems } from '../../../shell/connect-subsystems';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { defaultReportAnchor } from '../report-anchor';
import { renderReports } from '../report-route';
import './member-topup-report.script';

/**
 * The summary needs all four, as it formats each of them even when there are no payments.
 */
const totals = { payment_qty: 0, payment_amount: 0, refund_qty: 0, refund_amount: 0 };
/**
 * Has no paid time, customer or cashier, so the page has to use its fallbacks: the created time,
 * "Walk-in" and "Unassigned".
 */
const payment = (changes: Partial<ReportedPayment>): ReportedPayment => ({
  payment_number: 'PAY-1',
  order_number: 'SO-1',
  create_time: 1,
  method: 'card',
  amount: 5000,
  status: 'paid',
  ...changes,
});
/**
 * Leaves out the tendered and change amounts, which are to be drawn as dashes unless a test sets
 * them.
 */
const topup = (changes: Partial<TopupEntry>): TopupEntry => ({
  public_id: 'TOP-1',
  member_name: 'Laras',
  card_name: 'Gold',
  card_number: '70001',
  time: 1,
  payment_method_name: 'Cash',
  cashier_name: 'Sari',
  amount: 100,
  stored_value: 110,
  balance_after: 110,
  points: 0,
  status: 'paid',
  ...changes,
});

/**
 * The label is the only thing that differs between two reports, so it tells which reply is on the
 * page. The cash payment carries card digits on purpose, which must not be shown, and the second
 * top-up has a tendered amount of 0, which must not turn into a dash.
 */
const reportOf = (label: string): PaymentReport => ({
  store: { name: 'Menteng' },
  range: { label },
  available_methods: [{ key: 'cash', name: 'Cash' }],
  summary: { ...totals, net_collected: 0 },
  methods: [],
  taxes: [],
  fees: [],
  tips: [],
  cards: [],
  payments: [
    payment({ card_last6: '123456', reference: 'R1' }),
    payment({ card_last6: '654321' }),
    payment({ method: 'cash', card_last6: '111111' }),
  ],
  other_income_expenses: [],
  recap: { refunds: 100 } as PaymentReport['recap'],
  topup_summary: {
    received: 0,
    count: 0,
    refunded: 0,
    refund_count: 0,
    net_received: 0,
    net_wallet_credit: 0,
    by_method: [],
  },
  topups: [topup({ status: 'refunded', reversed: true, original_reference: 'TOP-0' }), topup({ tendered_amount: 0 })],
});

describe('payments, when the reports of their parts are missing', () => {
  usePage(MAIN_PAGE);
  /** Cells next to each other have a blank between them. */
  const main = () =>
    $('#main-content')!
      .innerHTML.replace(/<[^>]+>|\s+/g, ' ')
      .replace(/ +/g, ' ');
  const press = (selector: string) => $(`#main-content ${selector}`)!.click();
  // Shared by the tests and emptied before each one, so counts start at zero.
  const asked: URLSearchParams[] = [];

  beforeEach(async () => {
    connectSubsystems();
    drawMainPage();
    state.boot = sessionOf({ permissions: { reports: { read: true } } });
    // No anchor is set, so the report has to find its own day. The fresh cache object keeps
    // replies of an earlier test from being carried over.
    Object.assign(state, { storeId: 7, route: 'reports', cache: {}, reportPeriod: 'daily', reportAnchor: null });
    // With tab and method undefined, the report fills in "summary" and "all" by itself.
    Object.assign(state, { paymentReportTab: undefined, paymentReportMethod: undefined, paymentReportSearch: '' });
    asked.length = 0;
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  const answerWith = (t: Parameters<typeof answerRequests>[0], reply: () => object | Promise<object>) => {
    answerRequests(t, { 'GET /api/reports/payments': reply });
    // Taken after answerRequests has set up its replies. The wrapper below only notes the query
    // and hands the call on to it.
    const fetched = globalThis.fetch;
    t.mock.method(globalThis, 'fetch', (url: string, options: RequestInit) => {
      // The requested path is relative, and URL needs a base to parse it. Only the query is kept.
      asked.push(new URL(url, 'http://localhost').searchParams);
      return fetched(url, options);
    });
  };

  test('its parts are drawn without another reading', async t => {
    answerWith(t, () => ({ data: reportOf('May') }));
    location.hash = '#reports/transaction';
    await renderReports();
    assert.match(main(), /Payment reports.*Payment Summary Menteng · May.*Total/);
    // The top-up line traces two entries: the reversal has no tendered or change amount and zero
    // points, hence "— — 0", while the other has a tendered amount of zero, hence "Rp 0 — 0". In
    // the recap, refunds of 100 appear with a minus.
    const parts: [tab: string, shown: RegExp][] = [
      ['detail', /Card ending 123456 · R1 .*Card ending 654321 .*Walk-in Unassigned — Rp 5\.000/],
      ['tax', /No tax was collected in this period\./],
      ['recap', /Refunds - ?Rp 100/],
      ['topups', /Member Top-ups.*Original transaction: TOP-0.*— — 0 Refund \/ reversal.*Rp 0 — 0 Paid/],
    ];
    for (const [tab, shown] of parts) {
      press(`[data-payment-tab][value="${tab}"]`);
      await until(() => shown.test(main()));
    }
    // Four tabs were pressed after the first drawing, yet there was one request: the tab is not
    // part of what is asked for.
    assert.equal(asked.length, 1);
    location.hash = '#reports/topups';
    // The address wins over the tab kept in state. "Top-up received" with a capital T is not on
    // the tax tab, which has just "Net top-up received".
    state.paymentReportTab = 'tax';
    await renderReports();
    assert.match(main(), /Top-up received/);
  });

  test('the period in use leads back to today, and what is searched is sent without its blanks', async t => {
    answerWith(t, () => ({ data: reportOf('May') }));
    location.hash = '#reports/transaction';
    // The period of the anchor has to be set with it, as an anchor kept for another period is
    // dropped.
    Object.assign(state, { reportAnchor: '2026-01-05', reportAnchorPeriod: 'daily' });
    await renderReports();
    // Daily is already active. Pressing it again must still ask anew, with the default anchor in
    // place of 5 January.
    press('[data-payment-period][value="daily"]');
    await until(() => asked.length === 2);
    assert.deepEqual(
      asked.map(query => query.get('anchor')),
      ['2026-01-05', defaultReportAnchor('daily')],
    );
    const form = $<HTMLFormElement>('.topup-search')!;
    $<HTMLInputElement>('[name="search"]', form)!.value = '  "Laras" ';
    // Made by hand, so it has to be cancelable for the handler's preventDefault to count.
    form.dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => asked.length === 3);
    // Only the blanks at both ends go. The quotes belong to the search and stay.
    assert.equal(asked[2]!.get('search'), '"Laras"');
  });

  test('a slow reply never covers what was chosen after it', async t => {
    // Holds the way to answer each request, in the order they were made, so the test decides which
    // reply comes first.
    const waiting: ((reply: object) => void)[] = [];
    answerWith(t, () => new Promise(resolve => waiting.push(resolve)));
    location.hash = '#reports/transaction';
    const first = renderReports();
    // Another method means another cache key, so the second rendering sends a request of its own
    // and doesn't share the first one's.
    state.paymentReportMethod = 'cash';
    const second = renderReports();
    await until(() => waiting.length === 2);
    waiting[1]!({ data: reportOf('cash only') });
    await second;
    // The older request is answered last. Waiting for first gives it every chance to paint before
    // the page is checked.
    waiting[0]!({ data: reportOf('all methods') });
    await first;
    assert.match(main(), /cash only/);
  });
});
