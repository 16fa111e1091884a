/*
 * Checks the finance report through its routes, on a small company with fixed times around noon of
 * 20 May 2026 in Jakarta. Three outlets, four bills and two bookkeeping entries are loaded once,
 * and two people sign in with different rights. The tests build on each other: the first pays a
 * refunded bill again, and the second counts on that. The third changes a closing time and adds a
 * late bill, so moving or running one alone changes the sums.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { resultFormula } from '../../../../src/backoffice/reports/finance/statement-rows';
import type { FinanceReport } from '../../../../src/shared/records';
import { errorReply, serviceRoutes } from '../../create-service';
import { openService } from '../../open-service';
import { newRoutes, type Routes, type Service } from '../../service';
import { Unanswered } from '../../unanswered';
import { accounts } from '../accounts';
import { reports } from '.';

const [TODAY, YESTERDAY] = ['2026-05-20', '2026-05-19'];
/**
 * Months count from 0, so 4 is May, and five o'clock UTC is noon in Jakarta.
 */
const NOON = Date.UTC(2026, 4, 20, 5);
const DAY = 86_400_000;
/** The outlet still sells for yesterday then, but the books have a new day. */
const MIDNIGHT = NOON - DAY / 2;

/**
 * Later fields win, which is how a payment is turned into a refunded one.
 */
const payment = (method: string, amount: number, paid_time: number, more = {}) => ({
  method,
  method_key: method,
  amount,
  paid_time,
  status: 'paid',
  ...more,
});
/**
 * With no discount, tax, fee or tip, the revenue of a bill equals its subtotal, which keeps the
 * sums easy to follow.
 */
const sold = { discount_total: 0, tax_total: 0, fee_total: 0, tip_total: 0, lines: [] };
/** A bill of yesterday whose payment went back today, which opened it again. */
const refunded = {
  id: 2,
  store_id: 1,
  company_id: 1,
  order_number: 'SO-2',
  ...sold,
  subtotal: 40_000,
  grand_total: 40_000,
  create_time: NOON - DAY,
  closed_time: null,
  business_date: YESTERDAY,
  status: 'confirmed',
  cogs_total: 15_000,
  paid_total: 0,
  payments: [payment('cash', 40_000, NOON - DAY, { status: 'refunded', refunded_time: NOON })],
};
/**
 * Closed and paid in cash at noon today. The cost is 30_000 whatever the total, so a bill of
 * 90_000 contributes 60_000.
 */
const bill = (id: number, store_id: number, total: number) => ({
  id,
  store_id,
  company_id: 1,
  order_number: `SO-${id}`,
  ...sold,
  subtotal: total,
  grand_total: total,
  create_time: NOON,
  closed_time: NOON,
  business_date: TODAY,
  status: 'completed',
  cogs_total: 30_000,
  paid_total: total,
  payments: [payment('cash', total, NOON)],
});
/**
 * Belongs to the first outlet. The time can be set, to put an entry on the edge between two days.
 */
const entry = (id: number, entry_type: string, amount: number, occurred_at = NOON) => ({
  id,
  store_id: 1,
  company_id: 1,
  entry_type,
  amount,
  occurred_at,
  memo: '',
});

describe('what a day earned', () => {
  let routes: Routes;
  let service: Service;
  let close: () => void;
  const cookies: Record<string, string> = {};

  before(async () => {
    const person = { company_id: 1, active: true, password: 'counts-it-all', role: 'admin_store' };
    // Closing at two in the night makes the business day of sales differ from the calendar day of
    // the books.
    const store = { company_id: 1, timezone: 'Asia/Jakarta', daily_closing_time: '02:00' };
    const opened = await openService(':memory:', {
      companies: [{ id: 1, brand_name: 'Kopi' }],
      stores: [1, 2, 3].map(id => ({ ...store, id, name: `Branch ${id}` })),
      users: [
        { ...person, id: 1, name: 'Sari', email: 'owner@buku.example', store_ids: [1, 2] },
        {
          ...person,
          id: 2,
          name: 'Adi',
          email: 'other@buku.example',
          store_ids: [1],
          role: 'manager',
          role_profile_id: 1,
        },
      ],
      roles: [{ id: 1, company_id: 1, name: 'Reader', active: true, permissions_json: '{"reports":{"read":true}}' }],
      resources: {},
      tables: {
        orders: [bill(1, 1, 90_000), refunded, bill(3, 2, 50_000), bill(4, 3, 7000)],
        'bookkeeping-entries': [entry(1, 'income', 20_000), entry(2, 'expenditure', 500_000, MIDNIGHT)],
      },
    });
    ({ close, service } = opened);
    // Only the families for accounts and reports are mounted, enough to sign in and to ask for
    // figures.
    routes = newRoutes().route('/', serviceRoutes(service, new Unanswered(), [accounts, reports]));
    routes.onError(errorReply);
    // Both sign in through the route itself. Only the part before the first semicolon is kept, as
    // the rest are attributes that a browser doesn't send back.
    for (const name of ['owner', 'other']) {
      const body = JSON.stringify({ email: `${name}@buku.example`, password: person.password });
      const headers = { 'Content-Type': 'application/json' };
      const login = await routes.request('/auth/login', { method: 'POST', headers, body });
      cookies[name] = login.headers.get('Set-Cookie')!.split(';')[0]!;
    }
  });
  after(() => close());

  const ask = (query: string, who = 'owner') =>
    routes.request(`/api/reports/${query}`, { headers: { Cookie: cookies[who]! } });
  const statementOf = async (anchor: string, scope = 'store'): Promise<FinanceReport> =>
    (await (await ask(`finance?store_id=1&period=daily&anchor=${anchor}&scope=${scope}`)).json()).data;
  // The formula is made for the screen, so its tags are taken out before it is compared.
  const formulaOf = ({ statement }: FinanceReport) => resultFormula(statement).replace(/<[^>]+>/g, '');

  test('adds the books to the sales, and takes a refund off on its own day', async () => {
    const today = await statementOf(TODAY);
    // The bill of 90_000 less its cost of 30_000 gives 60_000. The refunded bill is open again and
    // adds neither revenue nor cost.
    assert.equal(formulaOf(today), 'Rp60.000 + Rp20.000 − Rp500.000 = -Rp420.000');
    // Collected is 90_000 less the 40_000 that went back today, and that same 40_000 is owed
    // again.
    assert.deepEqual([today.position.collections, today.position.receivables], [50_000, 40_000]);
    const { statement, position } = await statementOf(YESTERDAY);
    // The refunded bill left yesterday's revenue as well. The expense at midnight is on today's
    // books, although the outlet was still open for yesterday.
    assert.deepEqual([statement.operating_revenue, statement.operating_expenses], [0, 0]);
    // Yesterday still has the money it took, and nothing was owed at its end, since the refund
    // came later.
    assert.deepEqual([position.collections, position.receivables], [40_000, 0]);

    // The sales report says the same.
    const { summary } = (await (await ask(`sales?store_id=1&period=daily&anchor=${TODAY}`)).json()).data;
    const { net_item_sales, cogs } = today.statement;
    assert.deepEqual([net_item_sales, cogs], [summary.net_sales, summary.cogs_total]);

    const again = { status: 'completed', closed_time: NOON + 1, paid_total: 40_000 };
    // The list of payments is replaced as a whole, so the refunded one has to be given again next
    // to the new one.
    const payments = [...refunded.payments, payment('card', 40_000, NOON + 1)];
    service.records.change('orders', service.records.get('orders', 2)!, { ...again, payments });
    const later = await statementOf(TODAY);
    // Revenue is now 130_000 and cost 45_000, which leaves 85_000: the bill counts on the day when
    // it was paid again.
    assert.equal(formulaOf(later), 'Rp85.000 + Rp20.000 − Rp500.000 = -Rp395.000');
    // Cash of 90_000, less 40_000 refunded, plus 40_000 by card gives 90_000, with nothing left
    // open.
    assert.deepEqual([later.position.collections, later.position.receivables], [90_000, 0]);

    const own = { company_id: 1, store_id: 1, account_id: 1 };
    const onAccount = (transaction_type: string, amount: number, occurred_at: number) =>
      service.records.create('receivable-entries', { ...own, transaction_type, amount, occurred_at });
    // Written straight to the records, without a bill. The charge of yesterday is owed in full at
    // that day's end, and today's repayment of 20_000 brings it down to 50_000.
    onAccount('charge', 70_000, NOON - DAY);
    onAccount('repayment', 20_000, NOON);
    const owed = async (day: string) => (await statementOf(day)).position.receivables;
    assert.deepEqual([await owed(YESTERDAY), await owed(TODAY)], [70_000, 50_000]);
  });

  test('of the company are the outlets that the person works in', async () => {
    // Branch 1 has the 85_000 that the test before led to, and Branch 2 has 50_000 less 30_000.
    // The third outlet and its bill of 7000 are missing, because the owner doesn't work there, so
    // three orders remain.
    const { store_performance: outlets, statement, orders } = await statementOf(TODAY, 'company');
    assert.deepEqual(
      outlets.map(({ name, operating_contribution }) => [name, operating_contribution]),
      [
        ['Branch 1', 85_000],
        ['Branch 2', 20_000],
      ],
    );
    assert.deepEqual([statement.operating_contribution, orders.length], [105_000, 3]);
    // The second person's role may read reports, which isn't enough for the finance report.
    assert.equal((await ask(`finance?store_id=1&period=daily&anchor=${TODAY}`, 'other')).status, 403);
  });

  test('of an outlet is the same in the report of all, however late the others close', async () => {
    const { records } = service;
    records.change('stores', records.get('stores', 2)!, { daily_closing_time: '05:00' });
    // Three in the morning is still 20 May for an outlet that closes at five, but already the next
    // day for one that closes at two.
    const late = Date.parse('2026-05-21T03:00+07:00');
    // The id is left out, so that the store gives the new bill one of its own.
    const { id: _id, ...last } = bill(5, 2, 45_000);
    records.create('orders', { ...last, closed_time: late, payments: [payment('cash', 45_000, late)] });
    const own = (await (await ask(`finance?store_id=2&period=daily&anchor=${TODAY}&scope=store`)).json()).data;
    const { store_performance } = await statementOf(TODAY, 'company');
    // Outlets are sorted by id, so the second row is Branch 2. It must equal the row in the
    // outlet's own report, which holds only if each outlet is measured by its own closing time.
    assert.deepEqual(store_performance[1], own.store_performance[0]);
    const { operating_revenue, collections } = own.store_performance[0];
    // The bill of 50_000 at noon and the late one of 45_000 both count for 20 May.
    assert.deepEqual([operating_revenue, collections], [95_000, 95_000]);
  });

  test('can be taken along', async () => {
    // The first characters tell the formats apart: a PDF starts with its name, and a workbook is a
    // zip archive, which starts with PK.
    for (const [format, head] of [
      ['pdf', '%PDF'],
      ['xlsx', 'PK'],
    ] as const) {
      const file = await ask(`finance/export?store_id=1&period=daily&anchor=${TODAY}&format=${format}`);
      assert.equal((await file.text()).slice(0, head.length), head);
      assert.match(file.headers.get('Content-Disposition')!, /finance-2026-05-20/);
    }
  });
});
