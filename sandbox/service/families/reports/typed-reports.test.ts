/*
 * Opens the service on an in-memory database, signs in, and reads the table reports through its
 * routes, checking the rows and totals against a handful of orders, shifts and handovers. The data
 * and the session cookie are set up once and shared; the tests only read them, so they don't
 * depend on each other's order. Their requests mostly go through `read`, which asks for 20 May
 * 2026 at store 1 unless filters widen that. The last two tests start from the report definitions
 * instead, so a newly added report is covered without a case of its own.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import summaries from '../../../../src/i18n/texts/report-summary-labels.tsv';
import workspace from '../../../../src/i18n/texts/report-workspace-labels.tsv';
import type { ReportTable } from '../../../../src/shared/reports/report-reply';
import { textsIn } from '../../../../src/shared/texts/text-table';
import { errorReply, serviceRoutes } from '../../create-service';
import { openService } from '../../open-service';
import { newRoutes, type Routes } from '../../service';
import { Unanswered } from '../../unanswered';
import { accounts } from '../accounts';
import { reports } from '.';

const DAY = 86_400_000;
const HOUR = DAY / 24;
/**
 * Months count from 0, so this is 20 May 2026, 05:00 UTC: 12:00 in Jakarta and 13:00 in Makassar.
 * Being in the middle of the day, it leaves room to add the few milliseconds of an id without
 * changing the date.
 */
const NOON = Date.UTC(2026, 4, 20, 5);

/**
 * `fields` is spread last, so a case can replace any default, such as its store or times. The id
 * is added to the closing time to keep closings distinct.
 */
const order = (id: number, status: string, fields: object) => ({
  id,
  store_id: 1,
  company_id: 1,
  status,
  order_number: `SO-${id}`,
  create_time: NOON,
  closed_time: NOON + id,
  lines: [],
  payments: [],
  fees: [],
  discount_total: 0,
  tax_total: 0,
  paid_total: 0,
  ...fields,
});
/**
 * Paid at noon unless `fields` says otherwise; a refund needs both its own status and a
 * `refunded_time`.
 */
const payment = (payment_method_name: string, amount: number, fields = {}) => ({
  method: 'custom',
  payment_method_name,
  amount,
  status: 'paid',
  paid_time: NOON,
  ...fields,
});

/** One that nobody has counted yet is open. */
const shift = (id: number, counted_cash: number | null, status = counted_cash === null ? 'open' : 'closed') => ({
  id,
  store_id: 1,
  company_id: 1,
  operator_id: 1,
  operator_name: 'Sari',
  status,
  counted_cash,
  start_time: NOON + id,
  end_time: counted_cash === null ? null : NOON + id + 1,
});

describe('the reports that stand in tables', () => {
  let routes: Routes;
  let close: () => void;
  let Cookie = '';

  // Runs once before the tests. The login needs the user seeded here, and the reports need the
  // cookie that the login returns, so the steps can't change places.
  before(async () => {
    const user = { company_id: 1, role: 'admin_store', active: true, password: 'counts-it-all' };
    // Store 3 belongs to company 2 and is not among the user's `store_ids`; its order of 5 must
    // not show up in any sum below.
    const opened = await openService(':memory:', {
      companies: [{ id: 1 }],
      stores: ['Asia/Jakarta', 'Asia/Makassar'].map((timezone, place) => ({
        ...{ id: place + 1, company_id: 1, name: `Branch ${place + 1}`, timezone },
      })),
      users: [{ ...user, id: 1, name: 'Sari', email: 'sari@buku.example', store_ids: [1, 2] }],
      roles: [],
      resources: {},
      tables: {
        orders: [
          order(1, 'completed', {
            subtotal: 100_000,
            discount_total: 10_000,
            grand_total: 90_000,
            paid_total: 90_000,
            payments: [payment('Cash', 50_000, { points_amount: 3000 }), payment('QRIS', 40_000)],
          }),
          order(2, 'open', { local_order_number: 'OFF-7A2', subtotal: 60_000, grand_total: 60_000 }),
          order(3, 'cancelled', {
            ...{ local_order_number: 'OFF-7A3', cancellation_type: 'before_payment' },
            ...{ subtotal: 30_000, grand_total: 30_000 },
          }),
          order(4, 'cancelled', {
            create_time: NOON - DAY,
            subtotal: 40_000,
            grand_total: 40_000,
            cancellation_type: 'after_payment',
            cancellation: { paid_before: 40_000, reason: 'Cold' },
            payments: [payment('Card', 40_000, { status: 'refunded', paid_time: NOON - DAY, refunded_time: NOON })],
          }),
          // Half past eleven in Jakarta, and the next day in Makassar.
          order(6, 'completed', {
            ...{ store_id: 2, create_time: NOON + 11.5 * HOUR, business_date: '2026-05-21' },
            ...{ grand_total: 7, paid_total: 7 },
          }),
          order(5, 'completed', { store_id: 3, company_id: 2, grand_total: 5, paid_total: 5 }),
        ],
        // The last one lasted over two days.
        'register-shifts': [shift(1, 500), shift(2, null), shift(3, 900), { ...shift(4, 400), start_time: NOON - DAY }],
        'register-handovers': [shift(1, 500), shift(3, 800, 'reversed'), shift(2, 700, 'reversed')].map(
          (saved, place) => ({ ...saved, id: place + 1 }),
        ),
      },
    });
    close = opened.close;
    routes = newRoutes().route('/', serviceRoutes(opened.service, new Unanswered(), [accounts, reports]));
    routes.onError(errorReply);
    const body = JSON.stringify({ email: 'sari@buku.example', password: user.password });
    const login = await routes.request('/auth/login', {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body,
    });
    // Only the name and value before the first semicolon go back to the service; the attributes
    // after it are not part of a request's cookie.
    Cookie = login.headers.get('Set-Cookie')!.split(';')[0]!;
  });
  after(() => close());

  // Returns the `data` of a reply that must be 200. The filters are appended to the fixed store
  // and day.
  async function read(path: string, filters = ''): Promise<ReportTable> {
    const day = 'store_id=1&from=2026-05-20T00:00&to=2026-05-20T23:59';
    const reply = await routes.request(`/api/reports/${path}?${day}${filters}`, { headers: { Cookie } });
    // The failure message is built even when the status is right, and a body can be read only
    // once, so it reads a clone and leaves the original for `json()`.
    assert.equal(reply.status, 200, `${path}: ${await reply.clone().text()}`);
    return (await reply.json()).data;
  }

  // The 3000 in points is part of the cash payment's record but gets a row of its own. The card
  // payment came a day earlier and went back at noon, so this day shows its refund of 40,000 and
  // no payment.
  test('money counts when it came and when it went back', async () => {
    const { rows, totals } = await read('operations/transaction/summary');
    const amounts = rows.map(row => [row['method_name'], row['payment_amount'], row['refund_amount']]);
    const excluded = await read('operations/transaction/summary', '&receipt_type=excluded');
    assert.deepEqual([excluded.total_rows, excluded.totals['net_amount']], [1, 3000]);
    assert.deepEqual(amounts, [
      ['Cash', 50_000, 0],
      ['QRIS', 40_000, 0],
      ['Points', 3000, 0],
      ['Card', 0, 40_000],
    ]);
    // 50,000 + 40,000 + 3000 came in and 40,000 went back, which leaves 53,000.
    assert.equal(totals['net_amount'], 53_000);
  });

  test('orders are found by how far they are paid, and cancelled ones by their story', async () => {
    // Sorted because the cases compare which orders are found, not the order of the rows.
    const codes = async (path: string, filters: string) =>
      (await read(path, filters)).rows.map(({ order_id }) => order_id).sort();
    // Here `all` still leaves out cancelled orders, which have a report of their own. `col` finds
    // order 4 by its reason, "Cold", and the lower-case `off-7a` shows that the search ignores
    // case.
    for (const [path, filters, ids] of [
      ['operations/order/history', '&status=paid', [1]],
      ['operations/order/history', '&status=open', [2]],
      ['operations/order/history', '&status=all', [1, 2]],
      ['operations/order/cancelled', '&cancellation_type=all', [3, 4]],
      ['operations/order/cancelled', '&cancellation_type=after_payment', [4]],
      ['operations/order/cancelled', '&search=col', [4]],
      // By the number on the papers of a register that has its own.
      ['operations/order/history', '&status=all&search=off-7a', [2]],
      ['operations/order/cancelled', '&search=off-7a', [3]],
    ] as const)
      assert.deepEqual(await codes(path, filters), ids, path + filters);
  });

  test('outlets stand side by side', async () => {
    const { rows } = await read('workspace/multi-outlet/daily', '&month=2026-05&store_ids=1,2');
    // The newest day comes first, so Branch 2's late order, already on 21 May there, stands above
    // Branch 1's day.
    const [tomorrow, today] = rows;
    assert.deepEqual([tomorrow?.['day'], tomorrow?.['outlet_name']], ['2026-05-21', 'Branch 2']);
    // Both outlets are asked for, yet the sum is 90,000 and not 90,007: the order of 7 was made at
    // 00:30 on 21 May by Makassar time, outside the day asked for.
    const history = await read('workspace/multi-outlet/orders', '&store_ids=1,2');
    assert.equal(history.totals['grand_total'], today?.['total']);
    assert.deepEqual([today?.['outlet_name'], today?.['order_quantity'], today?.['total']], ['Branch 1', 1, 90_000]);
    for (const [filters, count] of [
      ['&store_ids=2', 1],
      ['', 2],
    ] as const)
      assert.equal((await read('workspace/multi-outlet/daily', `&month=2026-05${filters}`)).total_rows, count);
    // Asked directly, as `read` insists on a 200. One outlet out of reach is enough to refuse the
    // whole list.
    const other = await routes.request('/api/reports/workspace/multi-outlet/daily?store_id=1&store_ids=1,3', {
      headers: { Cookie },
    });
    assert.equal(other.status, 403);
  });

  test('a closed shift leads to no handover that was reversed', async () => {
    // Newest start first gives shifts 3, 2, 1, 4. Shift 3 is closed and its handover reversed, so
    // null; shift 2 is still open and keeps its reversed handover 3; shift 4 has none.
    const { rows, handover_details } = await read('workspace/handover/shifts');
    assert.deepEqual(
      rows.map((row, place) => [row['counted_cash'], handover_details?.[place]]),
      [
        [900, null],
        [null, 3],
        [500, 1],
        [400, null],
      ],
    );
  });

  test('all that they say has its translation', () => {
    const known = new Set([summaries, workspace].flatMap(list => textsIn(list, 'id')).map(([english]) => english));
    const tables = reports.reports!.filter(report => 'columns' in report);
    // Column labels and notes are both shown to people, so both are gathered.
    const said = tables.flatMap(({ columns, notes = [] }) => [
      ...Object.values(columns).map(([label]) => label),
      ...notes,
    ]);
    // Comparing with an empty list makes a failure print the untranslated texts themselves.
    assert.deepEqual(
      [...new Set(said)].filter(text => !known.has(text)),
      [],
    );
  });

  test('each can be read, and sorted by each of its columns', async () => {
    const typed = reports.reports!.filter(({ path }) => /operations|workspace/.test(path));
    // Keeps the loop from passing on an empty or shortened list; the nine workspace reports alone
    // would not be enough.
    assert.ok(typed.length > 9);
    // A report without `columns` is still read once, with an empty sort.
    for (const { path, ...report } of typed)
      for (const column of 'columns' in report ? Object.keys(report.columns!) : [''])
        await read(path.replace('/api/reports/', ''), `&sort=${column}`);
  });
});
