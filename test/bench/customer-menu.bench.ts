/*
 * Measures a guest's menu on a slowed phone: a first visit over a poor network, a second visit in
 * the same window, then searching and opening dishes. It starts a sandbox of its own with extra
 * dishes and closes it whatever happens. noteFirstDishes leaves the paint time on the page's
 * global object, where openMenu picks it up. The search must run before dialogTimes, which sets a
 * filter and starts a new list of times.
 */
import type { Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import {
  drawnAfter,
  type Measure,
  type Measurement,
  milliseconds,
  noteFrames,
  percentile,
  searchTimes,
} from './measurement';

/** With the dishes of the café, some 300. */
const MORE_DISHES = 220;
/** A phone on a poor network: 1.6 Mbit/s, 150 ms. */
const NETWORK = { offline: false, latency: 150, downloadThroughput: 200_000, uploadThroughput: 95_000 };
const WORDS = ['kopi', 'nasi', 'teh'];

const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items: MORE_DISHES });
  try {
    const address = `${sandbox.browserUrl}/menu/kopi-nusantara-menteng`;
    // A service has packed its files and made its pictures long before.
    const earlier = await slowPage();
    // This visit has a window of its own, so the server is warmed up while the measured phone
    // still starts with an empty cache.
    await earlier.goto(address, { waitUntil: 'networkidle' });
    await earlier.context().close();
    const page = await slowPage({ viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true });
    // An init script runs again in each new document, so both visits get a fresh observer and a
    // fresh dishesDrawnAt.
    await page.addInitScript(noteFirstDishes);
    const client = await page.context().newCDPSession(page);
    await client.send('Network.emulateNetworkConditions', NETWORK);
    const rows: Measurement[] = [];
    const first = await openMenu(page, address);
    rows.push({ what: 'A menu of 300 dishes on a poor network', figure: milliseconds(first), target: '2500 ms' });
    await page.waitForTimeout(3000);
    const again = await openMenu(page, address);
    rows.push({ what: 'The same from the saved menu', figure: milliseconds(again), target: '1000 ms' });
    await page.waitForTimeout(3000);

    const most = (times: number[]) => milliseconds(percentile(times, 0.95));
    const keys = await searchTimes(page, '#guest-search', WORDS);
    rows.push({ what: 'Key in its search to the dishes', figure: most(keys), target: '100 ms' });
    rows.push({ what: 'Press on a dish to its dialog', figure: most(await dialogTimes(page)), target: '50 ms' });
    return rows;
  } finally {
    await sandbox.close();
  }
};

/** Runs in the page: when the first dishes are painted, counted from its address. */
function noteFirstDishes(): void {
  new MutationObserver((_changes, watch) => {
    if (!document.querySelector('.dish')) return;
    watch.disconnect();
    void frameDrawn().then(() => Object.assign(globalThis, { dishesDrawnAt: performance.now() }));
  }).observe(document, { childList: true, subtree: true });
}

async function openMenu(page: Page, address: string): Promise<number> {
  // Once the navigation has committed, the wait below looks at the new document and can't pick up
  // the time left in the old one.
  await page.goto(address, { waitUntil: 'commit' });
  await page.waitForFunction(() => 'dishesDrawnAt' in globalThis, null, { timeout: 60_000 });
  return page.evaluate(() => {
    return (globalThis as { dishesDrawnAt?: number }).dishesDrawnAt!;
  });
}

async function dialogTimes(page: Page): Promise<number[]> {
  await page.locator('#guest-search').fill('nasi');
  // This puts a new list in place of the one from the search, so key times don't mix in. With
  // click as both cause and effect, the listener that stores the start was added first and runs
  // first.
  await noteFrames(page, 'click', 'click');
  // With 20 samples, share 0.95 picks index 19, so the figure reported is the slowest press. The
  // presses go round the first four dishes found.
  for (let round = 0; round < 20; round++) {
    await page
      .locator('.dish-add')
      .nth(round % 4)
      .click({ force: true });
    await page.waitForTimeout(200);
    await page.keyboard.press('Escape');
    await page.waitForTimeout(200);
  }
  return drawnAfter(page);
}

export default measure;
