/*
 * Times the choice of a kitchen's dishes from 10,000 products in the printer settings: how long
 * the picker takes to open, and how long a key takes to its result. It runs on a sandbox of its
 * own, which is closed even if a step fails. Both measurements follow one pattern: noteFrames
 * starts the notes in the page, the clicks or keys follow, and drawnAfter fetches the times.
 */
import type { Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { drawnAfter, type Measure, milliseconds, noteFrames, percentile, typeWords } from './measurement';

const ITEMS = 10_000;
const WORDS = ['kopi', 'sirup pandan', 'teh', 'madu'];
const OPENINGS = 8;

/** Choosing the dishes of a kitchen from a very large menu. */
const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items: ITEMS });
  try {
    const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    const { email, password } = sandbox.accounts.find(account => account.email.startsWith('hendra@'))!;
    await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
    await page.goto(`${sandbox.browserUrl}/app#pos/settings`);
    await page.locator('[data-cashier-settings-tab="printers"]').click({ timeout: 60_000 });
    await page.locator('[data-printer-destination="kitchen"]').click();
    await page.locator('[data-printer-action="pick-items"]').first().waitFor({ timeout: 60_000 });
    // Lets the settings come to rest, so that the first opening isn't slowed by their loading.
    await page.waitForTimeout(2000);
    const opening = await openingTimes(page);
    const keys = await keyTimes(page);
    return [
      {
        what: `Items of a kitchen plan, ${ITEMS} products`,
        figure: milliseconds(percentile(opening, 0.95)),
        target: '300 ms',
      },
      { what: 'Key to its result there', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
    ];
  } finally {
    await sandbox.close();
  }
};
export default measure;

async function openingTimes(page: Page): Promise<number[]> {
  // Eight rounds of two clicks give 16 times, and places 0, 2, 4 up to 14 are the openings.
  // Another click in the loop would shift them.
  await noteFrames(page, 'click', 'click');
  for (let opening = 0; opening < OPENINGS; opening++) {
    await page.locator('[data-printer-action="pick-items"]').first().click();
    await page.locator('.picker-rows [data-row]').first().waitFor();
    // Time for the frame of one click to be drawn before the next click comes.
    await page.waitForTimeout(300);
    await page.locator('[data-layer-close]').first().click();
    await page.waitForTimeout(300);
  }
  // Every second one is the click that closes it.
  return (await drawnAfter(page)).filter((_time, index) => index % 2 === 0);
}

async function keyTimes(page: Page): Promise<number[]> {
  // The last round of openingTimes closed the picker, so it is opened again, before the notes on
  // keys begin.
  await page.locator('[data-printer-action="pick-items"]').first().click();
  await page.locator('[data-search="0"]').focus();
  await page.waitForTimeout(500);
  await noteFrames(page, 'keydown', 'input');
  await typeWords(page, WORDS);
  return drawnAfter(page);
}
