/*
 * Measures searching in two finance screens when each holds 5000 rows. The finance report is
 * caught on its way to the page and its few rows are repeated up to that number, so the server
 * needs no such data. One page load serves both screens: the loop changes the hash, waits for rows
 * and hands the table's search field to searchTimes.
 */
import type { FinanceReport } from '../../src/shared/records';
import { type Measure, type Measurement, milliseconds, percentile, searchTimes } from './measurement';

const ROWS = 5000;
const SCREENS = [
  { address: '#finance', rows: 'recognised orders', table: '.recognized-orders', words: ['1028', 'menteng', 'kirana'] },
  { address: '#pnl', rows: 'entries of the books', table: '.ledger', words: ['gas', 'sewa', 'ratna', 'cabai 12'] },
] as const;

/** A busy month's statement is read whole and searched in hand. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  // The route has to be in place before the page loads, or the report would arrive at its real
  // size.
  await page.route('**/api/reports/finance?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: FinanceReport };
    // Rows repeat in turn under new ids: of 3 rows, index 3 copies the first one and gets id 4. An
    // empty list would give rows with nothing but an id.
    const many = <Row extends object>(rows: Row[]) =>
      Array.from({ length: ROWS }, (_, index) => ({ ...rows[index % rows.length]!, id: index + 1 }));
    const entries = many(data.bookkeeping_entries!).map(entry => ({ ...entry, memo: `${entry.memo} ${entry.id}` }));
    await route.fulfill({ json: { data: { ...data, orders: many(data.orders), bookkeeping_entries: entries } } });
  });
  await page.goto(`${sandbox.browserUrl}/app#finance`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  const found: Measurement[] = [];
  for (const { address, rows, table, words } of SCREENS) {
    await page.evaluate(hash => {
      location.hash = hash;
    }, address);
    await page.locator(`${table} [data-row]`).first().waitFor({ timeout: 60_000 });
    await page.waitForTimeout(1000);
    // Each call starts a new list of times, so the second screen's figure holds none of the first
    // one's keys.
    const keys = await searchTimes(page, `${table} [type="search"]`, [...words]);
    const what = `Key to what it finds among ${ROWS} ${rows}, 95 of 100`;
    found.push({ what, figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' });
  }
  await page.context().close();
  return found;
};

export default measure;
