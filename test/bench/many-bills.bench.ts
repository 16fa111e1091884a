/*
 * Measures an outlet with 30,000 closed bills on a line of 20 Mbit/s: opening the reservations,
 * and copying the register's data to a tablet. The sandbox keeps its data in a temporary file, so
 * that addClosedBills can write the bills straight into it over a second connection. That happens
 * before a page opens. The two measurements follow one after the other, each in its own window,
 * and the folder goes when the sandbox has closed.
 */
import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import Database from 'better-sqlite3';
import type { Page } from 'playwright-core';
import type { Sandbox } from '../../sandbox/sandbox';
import { startSandbox } from '../../sandbox/server';
import { MAIN_PAGE_WITH_OPERATIONS } from '../../tools/testing/app-with-operations';
import { exposeOperations, provideDatabase } from '../register';
import { type Bench, type Measure, milliseconds, openAddress } from './measurement';

const BILLS = 30_000;
/** 20 Mbit/s, in bytes. */
const LINE = 2_500_000;

/** An outlet that has sold for a year, on an ordinary line. */
const measure: Measure = async bench => {
  const folder = mkdtempSync(join(tmpdir(), 'kuvo-bench-'));
  const dataFile = join(folder, 'outlet.sqlite');
  const settings = { port: 0, quiet: true, days: 1, otherMainPage: MAIN_PAGE_WITH_OPERATIONS };
  const sandbox = await startSandbox({ ...settings, dataFile });
  try {
    addClosedBills(dataFile);
    const opening = await openReservations(bench, sandbox);
    const copy = await copyOutlet(bench, sandbox);
    return [
      { what: `Open "Reserve" after ${BILLS} bills`, figure: milliseconds(opening), target: '1500 ms' },
      { what: `A tablet's register database after ${BILLS} bills`, figure: milliseconds(copy), target: '120000 ms' },
    ];
  } finally {
    await sandbox.close();
    // Removed only after the sandbox has closed, as it works on the file in this folder until
    // then.
    rmSync(folder, { recursive: true, force: true });
  }
};

/** Copies of one that the demo outlet has, six minutes apart. */
function addClosedBills(dataFile: string): void {
  const db = new Database(dataFile);
  // Joins the numbers 1 to 30,000 with one completed bill of outlet 1, giving ids 1000001 to
  // 1030000. Each step goes back 360,000 ms, so the last copy lies 125 days before the pattern. Id
  // and time stand both in columns and in the JSON body, and both have to agree. Without a
  // completed bill the join is empty and nothing is added.
  db.prepare(`WITH RECURSIVE numbers(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM numbers WHERE n < ?),
    pattern AS (SELECT * FROM orders WHERE store_id = 1 AND body ->> 'status' = 'completed' LIMIT 1)
    INSERT INTO orders (id, company_id, store_id, update_time, body)
    SELECT 1000000 + n, company_id, store_id, update_time - n * 360000,
      json_set(body, '$.id', 1000000 + n, '$.create_time', update_time - n * 360000,
        '$.update_time', update_time - n * 360000, '$.closed_time', update_time - n * 360000)
    FROM numbers, pattern`).run(BILLS);
  db.close();
}

async function openReservations({ slowPage }: Bench, sandbox: Sandbox): Promise<number> {
  const page = await onLine(await slowPage());
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${sandbox.browserUrl}/app#pos/tables`);
  // The register must be up first, since openAddress needs #main-content and should time the
  // change of view alone.
  await page.locator('#main-content[aria-busy="false"] .cashier-rail, .cashier-rail').first().waitFor();
  const took = await page.evaluate(openAddress, '#pos/reservations');
  await page.context().close();
  return took;
}

async function copyOutlet({ slowPage }: Bench, sandbox: Sandbox): Promise<number> {
  const device = await onLine(await slowPage({ viewport: { width: 1640, height: 900 } }));
  await exposeOperations(device);
  await device.goto(sandbox.tabletUrl);
  // The page is already open here, so the time covers what provideDatabase does. It is taken in
  // this process, not in the page.
  const begun = performance.now();
  await provideDatabase({ sandbox }, device, 'sari');
  const took = performance.now() - begun;
  await device.context().close();
  return took;
}

async function onLine(page: Page): Promise<Page> {
  const network = await page.context().newCDPSession(page);
  const speed = { downloadThroughput: LINE, uploadThroughput: LINE };
  // Applied before the page goes anywhere, so its first files come over the slow line as well. The
  // speeds are in bytes per second.
  await network.send('Network.emulateNetworkConditions', { offline: false, latency: 30, ...speed });
  return page;
}

export default measure;
