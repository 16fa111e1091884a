/*
 * Drives the order list, the list of cancelled orders and the report tabs on a drawn main page,
 * with the session, the route and the answers of the service made up here. A test sets state,
 * calls renderOrders, and then reads the drawn rows or the queries that were sent. State is one
 * object shared with the code under test, so beforeEach sets it anew before a test. The query log
 * is shared as well, and some answers depend on its length.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import type { Order } from '../../shared/records';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $, $$ } from '../../shell/dom';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { renderOrders } from './order-lists';
import { legacyReportNav } from './report-tabs';

/**
 * With meta the reply is taken as already paged: 120 orders at 50 a page make 3 pages.
 */
const meta = { page: 1, page_count: 3, total: 120, status_counts: [], channel_totals: [] };
const order = (id: number, more: Partial<Order> = {}) => savedOrder({ id, order_number: `SO-${id}`, ...more });

describe('the lists of orders', () => {
  usePage(MAIN_PAGE);
  const shown = () => $$('tbody [data-row]').map(({ dataset }) => dataset['row']);
  const queries: URLSearchParams[] = [];

  beforeEach(() => {
    connectSubsystems();
    drawMainPage();
    const all = { read: true, update: true };
    state.boot = sessionOf({ permissions: { orders: all, reports: all, finance: all } });
    // The empty filter fields matter: a page or a search left by the test before would go into the
    // next query.
    Object.assign(state, { storeId: 7, route: 'orders', cache: {}, backofficeOrderFilter: 'all' });
    Object.assign(state, { backofficeOrderPage: undefined, backofficeOrderSearch: '', cancellationDate: undefined });
    location.hash = '#orders';
    queries.length = 0;
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  /** Answers the list, and keeps what was asked for. */
  function answerList(t: TestContext, answer: (query: URLSearchParams) => object | Promise<object>): void {
    answerRequests(t, {});
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      const query = new URLSearchParams(url.split('?')[1]);
      // Kept before the answer is made, so queries.length already counts the request that is being
      // answered.
      queries.push(query);
      return Response.json(await answer(query));
    });
  }

  test('what was saved while a list was on its way is read again', async t => {
    answerList(t, () => {
      // The first answer comes back under another cache than the one it was asked under, so
      // readOrderPage asks once more. The rows are numbered 1 and 2, and only the second is drawn.
      if (queries.length === 1) beginCacheGeneration();
      return { data: [order(queries.length)], meta };
    });
    await renderOrders();
    assert.deepEqual([queries.length, shown()], [2, ['2']]);
  });

  test('an older service sends every order, and the page finds, counts and pages them itself', async t => {
    // Even ids are completed and odd ones cancelled, 60 of each. The reply has no meta, which
    // sends it through pageOfAll.
    const rows = Array.from({ length: 120 }, (_, index) =>
      order(index + 1, { status: index % 2 ? 'completed' : 'cancelled', channel: 'pickup', grand_total: 1000 }),
    );
    answerList(t, () => ({ data: rows }));
    // Page 9 does not exist: 60 paid orders fill two pages, so page 2 is shown with the last 10.
    // Their worth is 60 times 1000.
    Object.assign(state, { backofficeOrderFilter: 'paid', backofficeOrderPage: 9 });
    await renderOrders();
    const text = $('#order-history')!.textContent;
    assert.deepEqual([shown().length, state.backofficeOrderPage], [10, 2]);
    assert.match(text, /Server update required/);
    assert.match(text, /60 orders/);
    assert.match(text, /Rp60\.000/);
  });

  test('who types keeps the field, and gets only what the last word finds', async t => {
    const waiting: (() => void)[] = [];
    answerList(t, async query => {
      const word = query.get('q')!;
      // Only the answer to "a" is held back. The id tells which word was answered: "a" gives 2,
      // "abc" gives 4.
      if (word === 'a') await new Promise<void>(done => waiting.push(done));
      return { data: [order(word.length + 1)], meta };
    });
    await renderOrders();
    const field = $<HTMLInputElement>('[type="search"]')!;
    field.focus();
    const type = (text: string) => {
      field.value = text;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    };
    type('a');
    await until(() => waiting.length);
    // Both come within the pause of 200 ms after typing, so "ab" is never asked for.
    type('ab');
    type('abc');
    waiting[0]!();
    await until(() => shown()[0] === '4');
    assert.deepEqual(
      queries.map(query => query.get('q')),
      ['', 'a', 'abc'],
    );
    assert.ok(document.activeElement === field && field.value === 'abc');
  });

  test('cancelled orders are found by their day, and old ones say so', async t => {
    // The reason looks like a tag: it is found in textContent only if it was escaped, as a real
    // element would leave no text.
    const legacy = { cancellation_type: '', cancellation_refunded_amount: 5, cancellation_reason: '<b>' };
    answerList(t, () => ({ data: [{ ...order(4), ...legacy }], meta }));
    Object.assign(state, { backofficeOrderFilter: 'cancelled', cancellationDate: '2026-12-27' });
    await renderOrders();
    assert.match($('[data-row="4"]')!.textContent, /Legacy \/ linked bill.*—.*<b>/);
    const day = $<HTMLInputElement>('[name="day"]')!;
    // An emptied day is sent as "all" rather than left out.
    day.value = '';
    day.dispatchEvent(new Event('change', { bubbles: true }));
    await until(() => queries.length === 2);
    assert.deepEqual(
      queries.map(query => query.get('date')),
      ['2026-12-27', 'all'],
    );
  });

  test('tabs lead where the person may go', () => {
    // The session has no right to users, ingredients or inventory, so the tabs for handover and
    // materials are missing.
    const keys = [...legacyReportNav('order').matchAll(/href="([^"]+)"/g)].map(([, address]) => address);
    assert.deepEqual(keys, [
      '#reports/sales',
      '#orders',
      '#reports/transaction',
      '#pnl',
      '#finance',
      '#reports/multi-outlet/daily',
    ]);
    assert.match(legacyReportNav('order'), /Imported requests/);
    // Without an argument the sales tab is the active one, and the button belongs to the order tab
    // alone.
    assert.doesNotMatch(legacyReportNav(), /Imported requests/);
  });
});
