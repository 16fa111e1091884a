/*
 * Checks the small helpers of the console: figures as text, table markup, the view an address
 * opens, and the request function. The first group compares results of direct calls. The second
 * puts canned answers in place of the global fetch and watches which addresses are asked and how
 * often the end of a session is reported. Its cases share the state of the request module, so
 * calls added there can shift the expected numbers.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { RequestError } from '../../shared/requests/module-request';
import { bytes, decimal, duration, number, percent, shortTime } from './format';
import { renderDataTable } from './markup';
import { api, onSessionEnd } from './request';
import { state } from './state';
import { viewAfterSignIn, viewOfAddress } from './views';

describe('helpers of the console', () => {
  test('figures read at a glance', () => {
    // 1536 / 1024 gives 1.50, from 10 on one decimal is kept, and sizes beyond the last unit stay
    // in TB.
    assert.deepEqual([0, 1023, 1536, 10_240, 5e18].map(bytes), ['0 B', '1023 B', '1.50 KB', '10.0 KB', '4547473.5 TB']);
    // 90,061 seconds are a day, an hour and 61 seconds, of which the two largest units are shown.
    // Negative and missing values count as 0.
    assert.deepEqual([90_061, 3700, 59, -5, undefined].map(duration), ['1d 1h', '1h 1m', '0m 59s', '0m 0s', '0m 0s']);
    // A total of 0 gives 0, and 150 of 100 is cut to 100.
    assert.deepEqual([percent(5, 0), percent(150, 100), percent(1, 4)], [0, 100, 25]);
    assert.deepEqual([number(undefined), decimal(1234.567), shortTime(0)], ['0', '1,234.57', '—']);
  });

  test('a table shows any record, and its texts stay texts', () => {
    assert.match(renderDataTable(['id'], []), /No records found\./);
    const table = renderDataTable(['id', 'body'], [{ id: null, body: { name: '<b>' } }], {
      sortable: true,
      sort: 'id',
    });
    assert.match(table, /data-db-sort="id">id ↑</);
    assert.match(table, /<i>NULL<\/i>/);
    // An object is written as JSON and then escaped, so its tag appears as text.
    assert.match(table, />\{&quot;name&quot;:&quot;&lt;b&gt;&quot;\}</);
  });

  test('the address names the view', () => {
    // The host only serves to parse the relative address; nothing is requested from it.
    const opened = (address: string) => {
      const { pathname, hash } = new URL(address, 'http://localhost');
      return viewOfAddress({ pathname, hash });
    };
    const addresses = ['/zorim#server', '/zorim#logs', '/zorim#tenants', '/migration#tenants', '/migration#server'];
    // An unknown name such as #logs falls back to the overview, while under /migration the name
    // tenants leads to the migration view.
    assert.deepEqual(addresses.map(opened), ['server', 'overview', 'tenants', 'migration', 'server']);
    // After a sign-in #tenants leads to the overview, although the address alone would open the
    // tenants.
    assert.deepEqual(['#tenants', '#database', ''].map(viewAfterSignIn), ['overview', 'database', 'overview']);
  });
});

describe('requests of the console', () => {
  const realFetch = globalThis.fetch;
  afterEach(() => {
    globalThis.fetch = realFetch;
  });
  // Returns a list that fills as requests are made, so a test can look at the addresses
  // afterwards.
  const answer = (status: number, body: string | null) => {
    const asked: string[] = [];
    globalThis.fetch = async url => {
      asked.push(String(url));
      // Made anew for each request, since the body of a response can be read only once.
      return new Response(body, { status });
    };
    return asked;
  };

  test('only a session that has ended leads to the sign-in screen', async () => {
    let shown = 0;
    onSessionEnd(() => shown++);
    // Turns a rejection into a value, so an expected failure does not end the test.
    const failure = (url: string) => api(url).catch((error: RequestError) => error);
    const refusal = (code: string) => JSON.stringify({ error: { code, message: 'No.' } });
    // Both this code and the next come with 401, yet neither means that the session has ended.
    answer(401, refusal('ZORIM_SQL_REAUTH_REQUIRED'));
    await failure('/api/zorim/sql');
    answer(401, refusal('INVALID_CREDENTIALS'));
    await failure('/api/zorim/login');
    // The body is not JSON, so the message has to be made from the status.
    answer(502, '<html>');
    assert.equal(((await failure('/api/zorim/health')) as Error).message, 'Request failed with HTTP 502');
    assert.equal(shown, 0);
    answer(401, refusal('ZORIM_AUTH_REQUIRED'));
    await failure('/api/zorim/health');
    assert.equal(shown, 1);

    // Sent in a session that another one has followed.
    const late = failure('/api/zorim/health');
    // Changed while the request is under way: its 401 belongs to the former session and must not
    // end the new one.
    state.session = { name: 'Putri', migration_only: false };
    await late;
    assert.equal(shown, 1);
  });

  test('no cache answers for the state of a run, and an empty reply is no failure', async () => {
    const asked = answer(200, '');
    assert.equal(await api('/api/zorim/migrations/runs'), undefined);
    await api('/api/zorim/migrations/runs/7?full=1');
    await api('/api/zorim/migrations/runs', { method: 'POST', body: '{}' });
    // The mark ends in a running number, 1 and then 2 here. It joins an existing query with & and
    // is left off a POST.
    assert.match(asked[0]!, /runs\?_fresh=\d+-1$/);
    assert.match(asked[1]!, /\?full=1&_fresh=\d+-2$/);
    assert.equal(asked[2], '/api/zorim/migrations/runs');
    // A 204 response may not be built with a body, hence null.
    answer(204, null);
    assert.equal(await api('/api/zorim/logout'), undefined);
    // A login page in its place is no answer of the service.
    answer(200, '<html>');
    await assert.rejects(api('/api/zorim/logout', { method: 'POST' }), RequestError);
  });
});
