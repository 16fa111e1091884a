/*
 * Measures the register's catalog with 1,000 and with 10,000 products: from a key to the search
 * result, and from a tap on a category to its products. Each size has its own sandbox, closed
 * before the next one starts, so the two do not burden each other. In both measurements noteFrames
 * is set up first, then the page is worked by keys or touches, and drawnAfter collects the times.
 * The figure is the 95th percentile.
 */
import type { Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { drawnAfter, type Measure, type Measurement, milliseconds, noteFrames, percentile } from './measurement';

const WORDS = ['kopi', 'sirup pandan', 'garut 250', 'teh', 'madu'];
/** Some 150 keys and as many taps: with fewer, one hiccup of the machine would be the figure. */
const [WORD_ROUNDS, TAP_ROUNDS] = [4, 15];
/** A quick tap. It counts from when the finger lifts, with the frame by which the browser delays a simulated touch. */
const FINGER_DOWN_MS = 60;

const measure: Measure = async ({ slowPage }) => {
  const rows: Measurement[] = [];
  for (const items of [1_000, 10_000]) {
    const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items });
    try {
      const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
      const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
      await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
      await page.goto(`${sandbox.browserUrl}/app#pos/catalog`);
      await page.locator('.product-card').first().waitFor({ timeout: 60_000 });
      await page.waitForTimeout(3000);
      const most = (times: number[]) => ({ figure: milliseconds(percentile(times, 0.95)), target: '50 ms' });
      rows.push({ what: `Key to search result, ${items} products`, ...most(await searchTimes(page)) });
      rows.push({ what: `Category to its products, ${items} products`, ...most(await categoryTimes(page)) });
      await page.context().close();
    } finally {
      await sandbox.close();
    }
  }
  return rows;
};

async function searchTimes(page: Page): Promise<number[]> {
  await noteFrames(page, 'keydown', 'input');
  await page.locator('#pos-search').focus();
  // The five words have 32 characters, so four rounds type 128, and each of the 20 words is then
  // selected and deleted.
  for (const word of Array(WORD_ROUNDS).fill(WORDS).flat() as string[]) {
    for (const letter of word) {
      await page.keyboard.press(letter === ' ' ? 'Space' : letter);
      // A pause between keys, so that one key's work does not pile up on the next.
      await page.waitForTimeout(120);
    }
    await page.keyboard.press('ControlOrMeta+a');
    await page.waitForTimeout(120);
    await page.keyboard.press('Backspace');
    await page.waitForTimeout(200);
  }
  return drawnAfter(page);
}

async function categoryTimes(page: Page): Promise<number[]> {
  await noteFrames(page, 'pointerup', 'click');
  // Bare taps: those of a locator look at the page first, which costs the page time.
  const places = await page.locator('[data-pos-category]').evaluateAll(categories =>
    categories.map(category => {
      const { x, y, bottom } = category.getBoundingClientRect();
      return { x: x + 20, y: (y + bottom) / 2 };
    }),
  );
  // Touches go to the browser directly through a DevTools session, which needs plain coordinates
  // and does no checks of its own.
  const touches = await page.context().newCDPSession(page);
  // The places were read once, relative to the window. Categories from 600 px down are left out of
  // the 800 px high view.
  const inSight = places.filter(({ y }) => y < 600);
  // Each round goes through all categories in sight, so with more than one of them every tap asks
  // for other products than the tap before.
  for (let round = 0; round < TAP_ROUNDS; round++)
    for (const { x, y } of inSight) {
      await touches.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x, y }] });
      await page.waitForTimeout(FINGER_DOWN_MS);
      // The protocol wants an empty list of points when a touch ends.
      await touches.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] });
      await page.waitForTimeout(200);
    }
  return drawnAfter(page);
}

export default measure;
