/*
 * Times the stock page with 2,000 goods: how long it takes to open from data already loaded, and
 * how soon a typed key shows its result. The reply of the stock request is replaced before the
 * page is first opened, so the page itself works as usual. Openings are timed by switching
 * addresses within the running app, and the search is timed afterwards on the same page.
 */
import type { Page } from 'playwright-core';
import { drawnAfter, type Measure, milliseconds, noteFrames, openAddress, percentile, typeWords } from './measurement';

const ROWS = 2000;
const WORDS = ['mineral 17', 'kopi', 'kn0', 'tumbler'];
const OPENINGS = 8;

/** All goods that an outlet counts one by one stand on one page. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/item-stock/items?*', async route => {
    const { data } = (await (await route.fetch()).json()) as {
      data: { name: string; stock_tracking_enabled?: boolean }[];
    };
    const counted = data.filter(item => item.stock_tracking_enabled);
    const many = Array.from({ length: ROWS }, (_, index) => {
      // Goes round the counted goods until there are 2,000. With 30 of them, index 31 copies the
      // second one, gets id 32 and a name ending in 31, so no two rows share an id.
      const item = counted[index % counted.length]!;
      return { ...item, id: index + 1, name: `${item.name} ${index}`, options: [], variants: [] };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/tracking-stock`);
  await page.locator('tr[data-row]').first().waitFor({ timeout: 60_000 });

  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    // Another view has to be open first, or there would be nothing to open again.
    await page.evaluate(openAddress, '#classic/ingredient-units');
    await page.waitForTimeout(1500);
    openings.push(await page.evaluate(openAddress, '#classic/tracking-stock'));
  }
  await page.waitForTimeout(2000);
  const keys = await searchTimes(page);
  await page.context().close();
  return [
    {
      what: `Opening ${ROWS} goods in stock from loaded data, median`,
      figure: milliseconds(percentile(openings, 0.5)),
      target: '500 ms',
    },
    { what: 'Key to the goods found, 95 of 100', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
};

async function searchTimes(page: Page): Promise<number[]> {
  // The listeners must be in place before the first key, since the times are collected as the keys
  // arrive.
  await noteFrames(page, 'keydown', 'input');
  await page.locator('[data-stock-search]').focus();
  await typeWords(page, [...WORDS, ...WORDS]);
  return drawnAfter(page);
}

export default measure;
