/*
 * Measures how fast the back office returns to a list of 10,000 items and how fast it searches
 * them. The items come from a sandbox of its own, and the first visit loads them before any
 * timing. Each round leaves for another view and comes back, with openAddress timing the way back.
 */
import { startSandbox } from '../../sandbox/server';
import { type Measure, milliseconds, openAddress, percentile, searchTimes } from './measurement';

const ITEMS = 10_000;
const WORDS = ['kopi', 'sirup pandan', 'garut 250', 'kn0'];
const OPENINGS = 8;

/** The back office's list of a very large menu. */
const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items: ITEMS });
  try {
    const page = await slowPage();
    const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
    await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
    await page.goto(`${sandbox.browserUrl}/app#catalog`);
    await page.locator('tr[data-row]').first().waitFor({ timeout: 60_000 });

    const openings: number[] = [];
    for (let round = 0; round < OPENINGS; round++) {
      // The time of leaving is dropped. The step is needed because openAddress waits for a change
      // of aria-busy, which an address that is already open would not bring.
      await page.evaluate(openAddress, '#classic/ingredient-units');
      await page.waitForTimeout(2000);
      openings.push(await page.evaluate(openAddress, '#catalog'));
    }
    await page.waitForTimeout(4000);
    // The four words have 28 characters. Typed three times and emptied 12 times, they give 96
    // samples, and share 0.95 picks index 91.
    const keys = await searchTimes(page, '[data-filter="query"]', WORDS);
    await page.context().close();
    return [
      {
        what: `Opening the list of ${ITEMS} items from loaded data, median`,
        figure: milliseconds(percentile(openings, 0.5)),
        target: '300 ms',
      },
      { what: 'Key to the items found, 95 of 100', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
    ];
  } finally {
    await sandbox.close();
  }
};

export default measure;
