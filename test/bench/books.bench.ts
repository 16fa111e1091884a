/*
 * Measures two screens on long lists: searching the books and opening a customer's account. The
 * sandbox answers as usual, but routes on the page stretch its replies to thousands of entries and
 * members before the page gets them. Both routes have to be set before the page is opened. The
 * search gives many samples and the 95th percentile, the account a single time.
 */
import type { BookkeepingLedger, Member } from '../../src/shared/records';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const ENTRIES = 10_000;
const MEMBERS = 20_000;
const WORDS = ['gas', 'pasar 12', 'depot', 'cabai'];
const DAY_MS = 86_400_000;

/** The outlet's books are read whole and searched in hand; any member can be a customer who pays later. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/bookkeeping?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: BookkeepingLedger };
    // Copies are made of expenditures alone, the kind of entry the opened view is about. At least
    // one must exist, since there would be nothing to copy otherwise.
    const spent = data.entries.filter(({ entry_type }) => entry_type === 'expenditure');
    const entries = Array.from({ length: ENTRIES }, (_, index) => {
      const entry = spent[index % spent.length]!;
      // Spreads the entries over 50 days, 200 to a day: entries 0, 50 and 100 all fall on today.
      const occurred_at = Date.now() - (index % 50) * DAY_MS;
      return { ...entry, id: 1_000_000 + index, occurred_at, memo: `${entry.memo} ${index}` };
    });
    await route.fulfill({ json: { data: { ...data, entries } } });
  });
  await page.route('**/api/resources/members?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: Member[] };
    // The people repeat, but each copy gets its own id from 1 to 20,000.
    const members = Array.from({ length: MEMBERS }, (_, index) => ({ ...data[index % data.length]!, id: index + 1 }));
    await route.fulfill({ json: { data: members } });
  });
  await page.goto(`${sandbox.browserUrl}/app#bookkeeping/expenditure`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  // The filter starts 55 days back, so the oldest entries, 49 days old, lie within it.
  const from = new Date(Date.now() - 55 * DAY_MS).toISOString().slice(0, 10);
  await page.fill('.bookkeeping-filters [name="from"]', from, { timeout: 60_000 });
  const keys = await searchTimes(page, '.bookkeeping-filters [name="search"]', WORDS);

  await page.evaluate(() => {
    location.hash = '#receivables';
  });
  await page.locator('[data-settings]').first().waitFor({ timeout: 60_000 });
  await page.waitForTimeout(1000);
  // Timed inside the page, from the click to the drawn frame, so that the way between the test and
  // the browser does not count.
  const opening = await page.evaluate(async () => {
    const started = performance.now();
    document.querySelector<HTMLElement>('[data-settings]')!.click();
    await frameDrawn();
    return performance.now() - started;
  });
  await page.context().close();
  return [
    {
      what: `Key to what it finds among ${ENTRIES} entries of the books, 95 of 100`,
      figure: milliseconds(percentile(keys, 0.95)),
      target: '50 ms',
    },
    { what: `Opening a customer's account, ${MEMBERS} members`, figure: milliseconds(opening), target: '300 ms' },
  ];
};

export default measure;
