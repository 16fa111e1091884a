/*
 * Measures the time from a barcode event to the next drawn frame at a till with 10,000 products.
 * The benchmark starts a sandbox of its own for that many items, signs in, takes barcodes from the
 * item list and opens the catalogue. The scans then run inside the page, one after another, and
 * the slow end of the samples is reported.
 */
import type { Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { type Measure, milliseconds, percentile } from './measurement';

const ITEMS = 10_000;
/** A full basket, and each product in it several times. */
const [PRODUCTS, ROUNDS] = [12, 10];

/** A scanner at the till: as many products as a hand can move. */
const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items: ITEMS });
  try {
    const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    const { email, password } = sandbox.accounts.find(account => account.email.startsWith('sari@'))!;
    // The page's request object shares cookies with the page, so the catalogue opened below is
    // already signed in.
    await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
    const reply = await page.request.get(`${sandbox.browserUrl}/api/resources/items?store_id=1`);
    const { data } = (await reply.json()) as { data: { barcode: string; name: string }[] };
    const codes = data.slice(-PRODUCTS).map(({ barcode }) => barcode);
    await page.goto(`${sandbox.browserUrl}/app#pos/catalog`);
    await page.locator('.product-card').first().waitFor({ timeout: 60_000 });
    await page.waitForTimeout(3000);
    // Twelve codes in ten rounds make 120 scans, and a product returns only after the eleven
    // others.
    const times = await scanTimes(page, Array(ROUNDS).fill(codes).flat());
    await page.context().close();
    const figure = milliseconds(percentile(times, 0.95));
    return [{ what: `Scan to its line, ${ITEMS} products, 95 of 100`, figure, target: '50 ms' }];
  } finally {
    await sandbox.close();
  }
};

/** Each code comes as the app tells of it; a scan that the ticket doesn't show fails. */
function scanTimes(page: Page, codes: string[]): Promise<number[]> {
  return page.evaluate(async barcodes => {
    const times: number[] = [];
    for (const value of barcodes) {
      // Read before the clock starts, so that the check after the frame has something to compare
      // with.
      const before = document.querySelector('#cart-panel')!.textContent;
      const started = performance.now();
      const detail = { type: 'barcode-scanned', payload: { value } };
      dispatchEvent(new CustomEvent('pos-bridge', { detail }));
      await frameDrawn();
      times.push(performance.now() - started);
      if (document.querySelector('#cart-panel')!.textContent === before) throw new Error(`${value} was not sold.`);
      // Lets the work of one scan settle before the next, outside the measured time.
      await new Promise(done => setTimeout(done, 200));
    }
    return times;
  }, codes);
}

export default measure;
