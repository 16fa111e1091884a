/*
 * Builds a small subsystem out of plain descriptions (a collection, a settings document, two
 * reports), mounts it beside the sign-in routes on a service in memory, and checks it through
 * requests alone. The before hook signs in once and keeps the cookie, which ask and sheetTexts
 * send along. The tests share one database and run in order: the report test counts and adds up
 * the books that the first test has written. The last test empties the shared cookie, so a test
 * that needs a sign-in has to stand above it.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import { strFromU8, unzipSync } from 'fflate';
import { errorReply, serviceRoutes } from '../create-service';
import { accounts } from '../families/accounts';
import { openService } from '../open-service';
import { newRoutes, type Routes } from '../service';
import { ServiceError } from '../service-error';
import type { Subsystem } from '../subsystem';
import { Unanswered } from '../unanswered';
import type { Collection } from './collections';

/**
 * Field types decide how input is read: '50000' is kept as the number 50000, and 'on' as true. A
 * book without a title is refused, and one that says nothing of lent starts with false.
 */
const books: Collection = {
  path: '/api/books',
  right: 'items',
  fields: { price: 'number', lent: 'flag' },
  required: ['title'],
  initial: { lent: false },
  workbook: { title: 'Title', price: 'Price' },
  // Runs once the row has been written, as row.id is already there to use. Throwing here takes the
  // written book back as well, which the count of three books further down depends on.
  written: ({ service, row, before }) => {
    if (row?.title === 'Forbidden') throw new ServiceError(422, 'FORBIDDEN_BOOK', 'Not this one.');
    // Without a row from before, the write is a creation. The PATCH that lends a book therefore
    // adds no arrival, and three books leave exactly three arrivals.
    if (!before) service.records.create('arrivals', { book_id: row!.id, store_id: row!.store_id });
  },
};

/** A subsystem that is nothing but rows. Pages know no books. */
const library = {
  collections: { books },
  documents: { 'opening-rules': { path: '/api/opening-rules', right: 'settings', initial: { rules: { late: true } } } },
  reports: [
    {
      path: '/api/reports/books',
      filters: ['search'],
      columns: { title: ['Title', 'text'], price: ['Price', 'money'] },
      totals: ['price'],
      sort: '-price',
      sql: `SELECT id, body ->> 'title' AS title, body ->> 'price' AS price FROM books
        WHERE store_id = @store AND delete_time IS NULL AND instr(lower(body ->> 'title'), lower(@search))
        AND body ->> 'printed' BETWEEN @from AND @to`,
    },
    {
      path: '/api/reports/shelf',
      figures: { summary: { one: 'SELECT count(*) AS books FROM books' }, arrivals: 'SELECT id FROM arrivals' },
    },
  ],
} as object as Subsystem;

describe('a subsystem made of rows', () => {
  const unanswered = new Unanswered();
  let routes: Routes;
  let close: () => void;
  let Cookie = '';

  before(async () => {
    // He may work at outlet 1 only, although outlet 2 belongs to the same company; that is what
    // makes the OUTLET_FORBIDDEN case below possible.
    const user = { company_id: 1, role: 'admin_store', active: true, password: 'reads-a-lot' };
    const opened = await openService(':memory:', {
      companies: [{ id: 1 }],
      stores: [1, 2].map(id => ({ id, company_id: 1, name: `Branch ${id}`, timezone: 'Asia/Jakarta' })),
      users: [{ ...user, id: 1, name: 'Sari', email: 'sari@buku.example', store_ids: [1] }],
      roles: [],
      resources: {},
      tables: {},
    });
    close = opened.close;
    routes = newRoutes().route('/', serviceRoutes(opened.service, unanswered, [accounts, library]));
    routes.onError(errorReply);
    const login = await ask('POST /auth/login', { email: 'sari@buku.example', password: user.password });
    // Keeps the name and value and drops attributes such as Path and HttpOnly, which a browser
    // does not send back either.
    Cookie = login.headers.get('Set-Cookie')!.split(';')[0]!;
  });
  after(() => close());

  // Sends a request written as "METHOD /path". The fields of a JSON reply are spread over the
  // result, so that tests read data, meta or error directly; a reply of another type leaves just
  // status, headers and text.
  async function ask(request: string, body?: object) {
    const [method, path] = request.split(' ') as [string, string];
    const reply = await routes.request(path, {
      method,
      headers: { Cookie },
      ...(body && { body: JSON.stringify(body) }),
    });
    const text = await reply.text();
    const json = reply.headers.get('Content-Type')?.includes('json');
    return { status: reply.status, headers: reply.headers, text, ...(json ? JSON.parse(text) : {}) };
  }

  // A workbook is a zip archive whose cell texts stand together in one shared part, so finding a
  // text there shows that it was stored as text and not as a formula. It does not go through ask,
  // since reading the archive as a string would spoil its bytes.
  async function sheetTexts(address: string): Promise<string> {
    const workbook = await routes.request(address, { headers: { Cookie } });
    const parts = unzipSync(new Uint8Array(await workbook.arrayBuffer()));
    return strFromU8(parts['xl/sharedStrings.xml']!);
  }

  test('keeps records as their types say, and what follows a write is done with it or not at all', async () => {
    // 17:00 UTC on 19 May is midnight in Jakarta (UTC+7), the first moment of 20 May there. Laut
    // and =Bumi fall on that day; Langit, a millisecond earlier, still belongs to the 19th.
    const printed = Date.UTC(2026, 4, 19, 17);
    const { data } = await ask('POST /api/books', { store_id: 1, title: 'Laut', price: '50000', printed });
    assert.deepEqual([data.price, data.lent, data.company_id], [50_000, false, 1]);
    assert.deepEqual((await ask(`PATCH /api/resources/books/${data.id}`, { lent: 'on' })).data.lent, true);
    const more = [
      { title: '=Bumi', price: 70_000, printed },
      { title: 'Langit', price: 1, printed: printed - 1 },
    ];
    for (const book of more) await ask('POST /api/books', { store_id: 1, ...book });

    // Each of these must leave nothing behind. 'Forbidden' matters most, because it fails only
    // after its row was written, and the total of 3 below would otherwise be 4.
    for (const [request, body, status, code] of [
      ['POST /api/books', { store_id: 1 }, 422, 'MISSING_FIELD'],
      ['POST /api/books', { store_id: 1, title: 'A', price: 'much' }, 422, 'INVALID_NUMBER'],
      ['POST /api/books', { store_id: 2, title: 'A' }, 403, 'OUTLET_FORBIDDEN'],
      ['POST /api/books', { store_id: 1, title: 'Forbidden' }, 422, 'FORBIDDEN_BOOK'],
      [`PATCH /api/books/${data.id}`, { title: 'A', expected_update_time: 1 }, 409, 'RECORD_CHANGED'],
    ] as const) {
      const reply = await ask(request, body);
      assert.deepEqual([reply.status, reply.error.code], [status, code]);
    }
    const texts = await sheetTexts('/api/books/export?store_id=1&q=lau');
    assert.deepEqual([texts.includes('Laut'), texts.includes('Bumi')], [true, false]);
    // Three books in pages of two leave one for the second page.
    const page = await ask('GET /api/books?page=2&page_size=2');
    assert.deepEqual([page.data.length, page.meta], [1, { page: 2, page_count: 2, total: 3 }]);
  });

  test('reports a day by the clocks of the outlet, in pages, with totals over all of them, and as a file', async () => {
    const day = 'from=2026-05-20&to=2026-05-20';
    // Sorted by falling price, =Bumi (70,000) comes before Laut (50,000). The page holds one row,
    // yet the total is 50,000 + 70,000 = 120,000, and Langit's price of 1 is missing from it
    // because of its day.
    const { data } = await ask(`GET /api/reports/books?store_id=1&${day}&page_size=1`);
    assert.deepEqual([data.rows[0].title, data.pages, data.totals], ['=Bumi', 2, { price: 120_000 }]);
    // The month takes Langit in again, and the search ignores case: "la" is found in Laut and
    // Langit but not in =Bumi. Falling by title, "Lau" precedes "Lan".
    const byTitle = await ask('GET /api/reports/books?anchor=2026-05&sort=title&direction=desc&search=LA');
    assert.deepEqual(
      byTitle.data.rows.map(({ title }: { title: string }) => title),
      ['Laut', 'Langit'],
    );
    const texts = await sheetTexts(`/api/reports/books/export?${day}`);
    assert.deepEqual([texts.includes('=Bumi'), texts.includes('Langit')], [true, false]);
    const { summary, arrivals } = (await ask('GET /api/reports/shelf')).data;
    assert.deepEqual([summary, arrivals.length], [{ books: 3 }, 3]);
  });

  test('keeps settings part by part, and refuses a change that rests on an old version', async () => {
    const read = async () => (await ask('GET /api/opening-rules?store_id=1')).data;
    assert.deepEqual((await read()).rules, { late: true });
    // Sends only the new part; late must survive from the initial rules, so the two are merged
    // instead of replaced.
    const { data } = await ask('PUT /api/opening-rules', { store_id: 1, rules: { early: false } });
    assert.deepEqual((await read()).rules, { late: true, early: false });
    const stale = { store_id: 1, rules: {}, expected_update_time: data.update_time - 1 };
    assert.equal((await ask('PUT /api/opening-rules', stale)).status, 409);
  });

  test('collects what nobody answers', async () => {
    // Two ids and a query string come down to a single entry, with {id} in place of the number.
    // The request without a cookie is listed too, so collecting does not depend on being signed
    // in.
    await ask('GET /api/magazines/12/pages');
    await ask('GET /api/magazines/13/pages?of=1');
    Cookie = '';
    await ask('GET /api/public/magazines');
    assert.deepEqual(unanswered.list(), ['GET /api/magazines/{id}/pages', 'GET /api/public/magazines']);
  });
});
