/*
 * Runs the page's request functions in an otherwise empty browser page, so that slow, cut and late
 * replies can be tested without screens. The `before` hook bundles the functions, loads them as
 * `globalThis.requests` and signs in, and both tests then share that page and its `state`. Slow
 * and broken replies come from faults set in the sandbox; a late one comes from a Playwright route
 * that holds it back.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import { buildSync } from 'esbuild';
import type { Page, Route } from 'playwright-core';
import type { Table } from '../src/shared/records';
import type { api } from '../src/shell/request/request';
import type { resource } from '../src/shell/request/request-cache';
import type { state } from '../src/shell/state';
import { useProgram } from './program';

declare global {
  /** The main page's requests, without its screens. */
  var requests: { api: typeof api; resource: typeof resource; state: typeof state };
}

const REQUESTS = `
  import { connectSubsystems } from './src/shell/connect-subsystems';
  import { api } from './src/shell/request/request';
  import { resource } from './src/shell/request/request-cache';
  import { state } from './src/shell/state';
  connectSubsystems();
  state.storeId = 1;
  globalThis.requests = { api, resource, state };
`;

describe('requests over a bad connection', () => {
  const program = useProgram();
  let page: Page;

  before(async () => {
    page = await program.desktop();
    const empty = { contentType: 'text/html', body: '<!doctype html><title>Requests</title>' };
    // Answering this address here gives the page the sandbox's origin, so paths such as
    // `/auth/login` resolve there, while none of the app's own markup loads.
    await page.route('**/empty.html', route => route.fulfill(empty));
    await page.goto(`${program.sandbox.browserUrl}/empty.html`);
    const stdin = { contents: REQUESTS, resolveDir: '.' };
    // An immediately invoked bundle, because `evaluate` runs its text as a script, where `import`
    // would be a syntax error.
    const { outputFiles } = buildSync({ stdin, bundle: true, write: false, format: 'iife' });
    await page.evaluate(outputFiles[0]!.text);
    const { email, password } = program.sandbox.accounts[0]!;
    await page.evaluate(
      body => requests.api('/auth/login', { method: 'POST', body }),
      JSON.stringify({ email, password }),
    );
  });

  // Turns a failure into its message, so a test can compare either outcome as a plain value.
  const countRows = (name: string, timeoutMs = 5000) =>
    page.evaluate(
      ([list, time]) =>
        requests.api<{ data: unknown[] }>(`/api/resources/${list}?store_id=1`, { timeoutMs: time }).then(
          ({ data }) => data.length,
          (failure: Error) => failure.message,
        ),
      [name, timeoutMs] as const,
    );

  test('a first read that takes too long, and a reply cut off in the middle, fail in words; the next read works', async () => {
    program.sandbox.addFault({ match: '^GET /api/resources/fees$', delay: 300, times: 1 });
    assert.equal(await countRows('fees', 100), 'The POS server connection timed out.');
    // Two cut replies stand against one expected failure: a single call has to use up both before
    // the next one can succeed.
    program.sandbox.addFault({ match: '^GET /api/resources/tables$', cut: 'midway', times: 2 });
    assert.equal(await countRows('tables'), 'The POS response was incomplete. Saved work will retry safely.');
    assert.ok(Number(await countRows('tables')) > 0);
  });

  test('a write during a refresh is not undone by the older reply', async () => {
    // Resolves once the service has answered the first read, with a function that lets this reply
    // through. The rows are thus fixed before the write.
    const answered = new Promise<() => Promise<void>>(resolve => {
      const hold = async (route: Route) => {
        const response = await route.fetch();
        resolve(() => route.fulfill({ response }));
      };
      void page.route('**/api/resources/tables?*', hold, { times: 1 });
    });
    const older = page.evaluate(() => requests.resource('tables').then(rows => rows.length));
    const letGo = await answered;
    const hasNew = (rows: Table[]) => rows.some(({ name }) => name === 'Teras 12');
    await page.evaluate(async () => {
      const table = { store_id: 1, name: 'Teras 12' };
      await requests.api('/api/resources/tables', { method: 'POST', body: JSON.stringify(table) });
      requests.state.cache = {};
    });
    const newer = await page.evaluate(() => requests.resource('tables'));
    await letGo();
    assert.equal(await older, newer.length - 1);
    assert.ok(hasNew(newer));
    // Asked again after the older reply has arrived: had that replaced the newer rows, the table
    // would be missing here.
    assert.ok(hasNew(await page.evaluate(() => requests.resource('tables'))));
  });
});
