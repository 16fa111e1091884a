/*
 * Sets `location.hash`, runs the route and looks at which screen gets called or what the built-in
 * sales report draws. Recording screens are put on `globalThis` under the names the route looks
 * up; without them the built-in report appears. Where timing matters, `fetch` is replaced by a
 * version that holds replies back or fails from the second reading on. The session, the globals
 * and the shared `opened` list are reset before each test, since they outlive it.
 */
import assert from 'node:assert/strict';
import { after, beforeEach, describe, type TestContext, test } from 'node:test';
import { answerRequests, drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { until } from '../../../tools/testing/until';
import type { SalesReport } from '../../shared/records';
import type { ReportModuleContext } from '../../shared/reports/report-reply';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { $, $$ } from '../../shell/dom';
import { state } from '../../shell/state';
import { downloadSalesReport } from './preview/report-export';
import { defaultReportAnchor } from './report-anchor';
import { renderReports } from './report-route';

describe('the route of the reports', () => {
  usePage(MAIN_PAGE);
  const opened: unknown[][] = [];
  // Notes what the route handed over instead of drawing. It has one title and supports one kind,
  // so the cases can tell which check of the route led to which module.
  const screen = (name: string) => ({
    titles: { 'item-sales': 'Item Sales Summary' },
    supports: (kind?: string) => kind === 'materials',
    render: async ({ group, kind, isCurrent }: ReportModuleContext) => {
      opened.push([name, group, kind, isCurrent?.()]);
    },
  });
  const modules = ['NalvoSalesReports', 'NalvoOperationsReports', 'NalvoWorkspaceReports', 'NalvoHandoverReports'];

  beforeEach(() => {
    connectSubsystems();
    drawMainPage();
    const read = { read: true };
    state.boot = sessionOf({ permissions: { reports: read, orders: read } });
    Object.assign(state, { storeId: 7, route: 'reports', cache: {}, reportPeriod: undefined, reportAnchor: null });
    for (const name of modules) Object.assign(globalThis, { [name]: undefined });
    opened.length = 0;
  });
  after(() => void Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} }));

  test('leads to the screen that has the report', async t => {
    answerRequests(t, {}, { 'GET /api/reports/sales': { data: report('May') } });
    // Characters 5 to 9 of the names tell the modules apart: NalvoHandoverReports gives 'Hando'.
    for (const name of modules) Object.assign(globalThis, { [name]: screen(name.slice(5, 10)) });
    // Each row expects a module, a group, a kind and the result of `isCurrent`. That is undefined
    // for the materials because the route withholds the function from the workspace screens.
    const cases: [hash: string, ...opened: unknown[]][] = [
      ['#reports', 'Sales', undefined, 'monthly-sales', true],
      ['#reports/sales', 'Sales', undefined, 'monthly-sales', true],
      ['#reports/item-sales', 'Sales', undefined, 'item-sales', true],
      ['#reports/transaction', 'Opera', 'transaction', 'summary', true],
      ['#reports/transaction/tips', 'Opera', 'transaction', 'tips', true],
      ['#reports/topups', 'Opera', 'transaction', 'topups', true],
      ['#reports/materials/suppliers', 'Works', 'materials', 'suppliers', undefined],
      ['#reports/handover/shifts', 'Hando', undefined, 'shifts', true],
    ];
    for (const [hash, ...expected] of cases) {
      location.hash = hash;
      await renderReports();
      // Taking the record out leaves the list empty, which the check for the built-in report below
      // counts on.
      assert.deepEqual(opened.pop(), expected, hash);
    }
    // 'constructor' is a property that plain objects inherit, and it must not pass for a title of
    // the sales screen. Both kinds end in the built-in report, whose label is May.
    for (const hash of ['#reports/details', '#reports/constructor']) {
      location.hash = hash;
      await renderReports();
      assert.equal(opened.length, 0);
      assert.match($('#main-content')!.textContent!, /Sales reports.*May/s);
    }
  });

  test('a report of several outlets takes one in that somebody opened elsewhere', async t => {
    const stores = [{ id: 7 }, { id: 8, name: 'Kemang' }];
    answerRequests(t, {}, { 'GET /api/bootstrap': { stores } });
    // The length is noted at each drawing because the route adds to the same array: 1 at first,
    // then 2, since outlet 7 is known already and just Kemang is new.
    const shown: (number | undefined)[] = [];
    const render = async (context: ReportModuleContext) => void shown.push(context.stores?.length);
    Object.assign(globalThis, { NalvoWorkspaceReports: { supports: () => true, render } });
    location.hash = '#reports/multi-outlet';
    await renderReports();
    await until(() => shown.length === 2);
    assert.deepEqual(shown, [1, 2]);
    assert.match($('#store-switcher')!.textContent!, /Kemang/);
  });

  // Two orders, 5 and 6, whose tax of 100 is wholly included in the subtotal, so the fee of 50 is
  // what remains to be shown as an addition. The label tells which reply has been drawn.
  const report = (label: string): SalesReport => ({
    store: { name: 'Menteng' },
    range: { label, start: 0, end: 1 },
    summary: { ordered_total: 100, gross_profit: -5, net_sales: 10 } as SalesReport['summary'],
    trend: [],
    top_items: [{ name: 'Tea', quantity: 2, sales: 10, cogs: 4, gross_profit: 6 }],
    channels: [],
    orders: [5, 6].map(id => ({
      id,
      order_number: `SO-${id}`,
      channel: 'dine_in',
      create_time: id,
      status: 'completed',
      grand_total: 150,
      table_name: `Table ${id}`,
      tax_total: 100,
      included_tax_total: 100,
      fee_total: 50,
    })),
  });

  test('the built-in report shows costs only to those who may see them, and finds orders', async t => {
    answerRequests(t, {}, { 'GET /api/reports/sales': { data: report('May') } });
    location.hash = '#reports/details';
    await renderReports();
    assert.equal($$('.report-orders th').length, 14);
    assert.doesNotMatch($('#main-content')!.textContent!, /COGS/);
    assert.match($('.report-orders tbody')!.textContent!, /Rp50Tax included in subtotal: Rp100/);
    const field = $<HTMLInputElement>('.report-orders [type="search"]')!;
    // The capitals show that the search ignores case; 'Table 5' matches and 'Table 6' does not.
    field.value = 'TABLE 5';
    field.dispatchEvent(new Event('input'));
    assert.deepEqual(
      $$('[data-view-order]').map(({ dataset }) => dataset['viewOrder']),
      ['5'],
    );
    // With the right to see costs, the order table grows from 14 columns to 17 at the next
    // drawing.
    state.boot!.permissions.cogs = { read: true };
    await renderReports();
    assert.equal($$('.report-orders th').length, 17);
  });

  test('the newest choice of a period is drawn, however late the other answers', async t => {
    answerRequests(t, {});
    // Holds for each period the function that lets its reply through, so the test decides the
    // order in which replies arrive.
    const answers = new Map<string, () => void>();
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/api/reports/')) return Response.json({ data: {} });
      const period = new URLSearchParams(url.split('?')[1]).get('period')!;
      await new Promise<void>(done => answers.set(period, done));
      return Response.json({ data: report(period) });
    });
    location.hash = '#reports/details';
    const first = renderReports();
    await until(() => answers.has('daily'));
    answers.get('daily')!();
    // Taken out so that a size of 2 below means two new requests are waiting, without counting the
    // finished first one.
    answers.delete('daily');
    await first;
    $('[data-sales-period="monthly"]')!.click();
    $('[data-sales-period="daily"]')!.click();
    await until(() => answers.size === 2);
    // The later choice, daily, is answered first; the monthly reply that follows must be ignored.
    answers.get('daily')!();
    await until(() => state.reportAnchor!.endsWith('-01'));
    answers.get('monthly')!();
    await new Promise(done => setTimeout(done, 20));
    assert.equal($('.report-period strong')!.textContent, 'daily');
    assert.equal($('[data-sales-period="daily"]')!.getAttribute('aria-pressed'), 'true');
  });

  test('after a failed reading, exports and choices are those of the figures on show', async t => {
    answerRequests(t, {});
    const asked: string[] = [];
    t.mock.method(globalThis, 'fetch', async (url: string) => {
      if (!url.includes('/api/reports/')) return Response.json({ data: {} });
      const { pathname, searchParams } = new URL(url, 'http://localhost');
      asked.push([pathname.split('/').at(-1), searchParams.get('period'), searchParams.get('anchor')].join(' '));
      // The first reading succeeds and each later request is turned down, the export too, so the
      // figures on show stay those of today.
      return asked.length === 1 ? Response.json({ data: report('day') }) : new Response('{}', { status: 422 });
    });
    location.hash = '#reports/details';
    await renderReports();
    const today = defaultReportAnchor('daily');
    const asks = (count: number) => until(() => asked.length === count);
    const settled = () => new Promise(done => setTimeout(done, 20));
    const field = $<HTMLInputElement>('[data-sales-anchor]')!;
    // Both clicks ask for the same month, since the first one failed and left the day on show. The
    // pause lets that failure be dealt with before the next click.
    for (const count of [2, 3]) {
      $('[data-sales-period="monthly"]')!.click();
      await asks(count);
      await settled();
    }
    field.value = '2026-01-05';
    field.dispatchEvent(new Event('change'));
    await asks(4);
    await settled();
    $('[data-sales-export="xlsx"]')!.click();
    await asks(5);
    // The rejected 2026-01-05 has left the field again, and the export asks for the day still on
    // show.
    assert.equal(field.value, today);
    const month = `sales monthly ${today.slice(0, 7)}`;
    assert.deepEqual(asked.slice(1), [month, month, 'sales daily 2026-01-05', `export daily ${today}`]);
  });

  test('takes today from the clock of the outlet, where a day lasts until it closes', t => {
    // 17:30 UTC on 31 December is 00:30 on 1 January in Jakarta, hence 2027. With a closing time
    // of 02:00 the clock counts as two hours earlier, 22:30 on the 31st, so the old day, month and
    // year still run.
    t.mock.timers.enable({ apis: ['Date'], now: Date.UTC(2026, 11, 31, 17, 30) });
    assert.deepEqual(['daily', 'monthly', 'yearly'].map(defaultReportAnchor), ['2027-01-01', '2027-01', '2027']);
    state.boot = sessionOf({ stores: [{ daily_closing_time: '02:00' }] });
    assert.deepEqual(['daily', 'monthly'].map(defaultReportAnchor), ['2026-12-31', '2026-12']);
  });

  // The replies are functions, so `file`, declared below the table, exists by the time one is
  // called.
  const exports: [title: string, reply: () => Response, saved: string[], notice: RegExp][] = [
    [
      'saves the file under its name',
      () => file({ 'content-disposition': 'a; filename="May.pdf"' }),
      ['May.pdf'],
      /downloaded/,
    ],
    ['has a name for a file without one', () => file({}), ['kuvo-pos-sales.pdf'], /downloaded/],
    ['says why there is none', () => new Response('<oops>', { status: 500 }), [], /Export failed/],
  ];
  const file = (headers: Record<string, string>) => new Response('%PDF', { headers });
  for (const [title, reply, saved, notice] of exports)
    test(`an export ${title}`, async (t: TestContext) => {
      answerRequests(t, {});
      t.mock.method(globalThis, 'fetch', async () => reply());
      const names: string[] = [];
      // The bridge notes the name it is given; a failed export must leave that list empty and
      // still give the button its text back.
      Object.assign(globalThis, { POSBridge: { saveFile: async (_: Blob, name: string) => names.push(name) } });
      const button = document.createElement('button');
      button.textContent = '↓ Export PDF';
      await downloadSalesReport('pdf', button);
      assert.deepEqual([names, button.textContent, button.disabled], [saved, '↓ Export PDF', false]);
      assert.match(document.body.textContent!, notice);
    });
});
