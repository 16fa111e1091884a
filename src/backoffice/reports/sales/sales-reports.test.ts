/*
 * Runs the sales summaries in a test page, with an api function that records each query and
 * replies with whatever answer currently gives. The helper open renders one kind of summary; the
 * tests then click, choose or send the form and wait until the page or the recorded queries show
 * the effect. Before each test the user changes, the recorded queries are emptied and the answer
 * goes back to the fixed report.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../../tools/testing/page-globals';
import { until } from '../../../../tools/testing/until';
import { html } from '../../../shared/page/html';
import type { ReportModuleContext, ReportTable } from '../../../shared/reports/report-reply';
import { render } from './sales-reports';

describe('the sales summaries', () => {
  usePage('<main id="main-content"></main>');
  const $ = <Found extends HTMLElement>(selector: string) => document.querySelector<Found>(selector)!;
  const $$ = (selector: string) => [...document.querySelectorAll<HTMLElement>(selector)];
  const asked: URLSearchParams[] = [];
  // Goes up before each test, so each one opens the summaries as a different user.
  let userId = 0;

  // One reply serves most tests. Its 41 rows at 20 a page make 3 pages, its only row has a child
  // to open, and Fried lies two levels below Food by way of Rice.
  const report: ReportTable = {
    columns: [
      { key: 'name', label: 'Category Name', type: 'text' },
      { key: 'sales', label: 'Sales Amount', type: 'money' },
    ],
    rows: [{ key: '4', name: 'Drinks', category: 'Drinks', sales: 9, children: [{ name: 'Hot', sales: 5 }] }],
    totals: { sales: 9 },
    numbered: true,
    page: 1,
    pages: 3,
    page_size: 20,
    total_rows: 41,
    sort: 'sales',
    direction: 'asc',
    warnings: [],
    notes: ['Sales count paid bills.'],
    filters: {
      categories: [
        { id: 1, name: 'Food' },
        { id: 2, name: 'Rice', parent_category_id: 1 },
        { id: 3, name: 'Fried', parent_category_id: 2 },
        { id: 4, name: 'Drinks', parent_category_id: null },
        { id: 5, name: 'Hot', parent_category_id: 4 },
      ],
    },
  };
  // Tests replace this to delay, refuse or change a reply.
  let answer: (query: URLSearchParams) => Promise<ReportTable> | ReportTable = () => report;

  const open = (kind: string, more: Partial<ReportModuleContext> = {}) =>
    render({
      kind,
      userId,
      store: { id: 7, name: 'Menteng', company_id: 1, public_id: 's7' },
      api: (async (url: string) => {
        const query = new URLSearchParams(url.split('?')[1]);
        // Recorded before the answer is awaited, so a query counts as soon as it is sent, even if
        // its reply is held back or fails.
        asked.push(query);
        return { data: await answer(query) };
      }) as ReportModuleContext['api'],
      esc: String,
      tr: String,
      idr: value => `Rp${value}`,
      number: String,
      can: () => true,
      nav: () => html``,
      ...more,
    });

  beforeEach(() => {
    userId++;
    asked.length = 0;
    answer = () => report;
  });

  test('ask for a page with all that was chosen, and remember it', async () => {
    await open('category-sales');
    // The reply says it is sorted by sales ascending, so pressing that same column has to ask for
    // descending.
    $('[data-report-sort="sales"]').click();
    await until(() => asked.length === 2);
    assert.equal(asked[1]!.get('direction'), 'desc');
    // A second recorded query only proves that the request went out. The next press waits until
    // the reply has arrived and the results are no longer busy.
    const isRead = () => $('.report-results').getAttribute('aria-busy') === 'false';
    await until(isRead);
    $('[data-report-page="3"]').click();
    assert.equal(asked[2]!.get('page'), '3');
    await until(isRead);
    await open('category-sales');
    const { page, sort, layout, from } = Object.fromEntries(asked[3]!);
    // Opened again, the summary keeps its sort but starts at page 1 instead of 3. The first ten
    // characters of from are the date, so slice(10) leaves just the time.
    assert.deepEqual([page, sort, layout, from?.slice(10)], ['1', 'sales', 'dodaviv', 'T00:00']);
  });

  test('open a category without reading, and say what there is in all', async () => {
    await open('category-sales');
    // The child is already in the reply but is not drawn until its row is opened, which is why the
    // number of reads stays at 1 further down.
    assert.deepEqual([asked.length, $$('[data-report-child]').length], [1, 0]);
    $('[data-report-open]').click();
    assert.match($('[data-report-child]').textContent!, /HotRp5/);
    assert.equal(asked.length, 1);
    assert.match($('[data-report-totals]').textContent!, /TotalRp9/);
    assert.equal($('[data-report-count]').textContent, 'Total 41');
  });

  test('offer what lies below a category at any depth', async () => {
    await open('item-sales');
    const offered = () => $$('[name="subcategory"] option').map(({ textContent }) => textContent);
    // With no category chosen, all entries that have a parent are offered; Food and Drinks have
    // none and are left out.
    assert.deepEqual(offered(), ['Subcategory (View All)', 'Rice', 'Fried', 'Hot']);
    $<HTMLSelectElement>('[name="category"]').value = '1';
    // The event has to bubble, because the listener sits on the form and not on the field.
    $('[name="category"]').dispatchEvent(new Event('change', { bubbles: true }));
    // Rice belongs to 1 and Fried to 2, which itself lies below 1, so both stay. Hot belongs to 4
    // and goes.
    assert.deepEqual(offered(), ['Subcategory (View All)', 'Rice', 'Fried']);
    assert.equal(asked.length, 1);
  });

  test('draw only the newest of two reads', async () => {
    // Each read leaves a function here, so the test decides when and in which order the replies
    // arrive.
    const replies: (() => void)[] = [];
    answer = ({ size }) =>
      new Promise(done => replies.push(() => done({ ...report, total_rows: size + replies.length })));
    const first = open('daily-sales');
    await until(() => replies.length === 1);
    // Cancelable, so that the form's listener can stop the browser from sending the form itself.
    $('form').dispatchEvent(new Event('submit', { cancelable: true }));
    await until(() => replies.length === 2);
    // The newer read is answered first and the older one afterwards, the order in which a stale
    // reply could overwrite the page.
    replies[1]!();
    await until(() => $('[data-report-count]').textContent !== '');
    const shown = $('[data-report-count]').textContent;
    replies[0]!();
    // Waits for the older read to finish completely; comparing earlier could pass before it had a
    // chance to draw.
    await first;
    assert.equal($('[data-report-count]').textContent, shown);
  });

  test('say why there is nothing, and can be asked again', async () => {
    answer = () => Promise.reject(new Error('Too busy.'));
    await open('daily-sales');
    assert.match($('.report-status').textContent!, /Unable to load report\. Too busy\./);
    assert.equal($<HTMLButtonElement>('[data-report-export]').disabled, true);
    // From here on reads succeed, so pressing retry must replace the failure with a table, its day
    // turned from 2026-03-15 to 15-03-2026.
    answer = () => ({
      ...report,
      rows: [{ period: '2026-03-15' }],
      columns: [{ key: 'period', label: 'Date', type: 'text' }],
    });
    $('[data-report-retry]').click();
    await until(() => /15-03-2026/.test($('.table-region').textContent!));
  });

  test('need a right of their own for members', async () => {
    // Refuses every permission, yet only the member kinds depend on it here: the monthly summary
    // still opens, with ten kinds left in its links.
    const can = () => false;
    await assert.rejects(open('member-list', { can }), /Member report access is required/);
    await open('monthly-sales', { can });
    assert.equal($$('.report-kinds a').length, 10);
    await open('member-list');
    // The member list asks for a single day, so both ends of its range are the same.
    assert.equal(asked.at(-1)!.get('from'), asked.at(-1)!.get('to'));
  });
});
