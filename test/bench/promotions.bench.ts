/*
 * Times the promotion editor over a large catalog in three steps on one page: opening the editor,
 * opening the item library inside it, and searching there. Each loop leaves its last window open,
 * because the next step works in it. The two functions at the end run in the page and time a click
 * up to the drawn frame.
 */
import { ITEMS, officeWithItems, WORDS } from './large-catalog';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const OPENINGS = 8;

/** What an offer covers is chosen from the whole catalog, single sizes included. */
const measure: Measure = async bench => {
  const page = await officeWithItems(bench, '#classic/promotions');
  await page.locator('[data-add-promotion]').waitFor({ timeout: 60_000 });

  // The first one reads the catalog.
  const editors: number[] = [];
  // Nine rounds for eight samples: round 0 is cut off below. Round 8 doesn't close the editor,
  // since the button of the library is in it.
  for (let round = 0; round <= OPENINGS; round++) {
    await page.waitForTimeout(1000);
    editors.push(await page.evaluate(openEditor));
    if (round < OPENINGS) await page.locator('.modal-close').click();
  }
  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    await page.waitForTimeout(1000);
    openings.push(await page.evaluate(openLibrary));
    // Limited to the picker's layer, as the editor beneath it has a close button of the same
    // class.
    if (round < OPENINGS - 1) await page.locator('.picker-layer .modal-close').click();
  }
  await page.waitForTimeout(3000);
  const keys = await searchTimes(page, '.picker-layer [data-search="0"]', WORDS);
  await page.context().close();
  const median = (times: number[]) => milliseconds(percentile(times, 0.5));
  return [
    { what: `Opening a promotion, ${ITEMS} items, median`, figure: median(editors.slice(1)), target: '1000 ms' },
    { what: 'Its item library, median', figure: median(openings), target: '300 ms' },
    { what: 'Key to its items, 95 of 100', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
};

async function openEditor(): Promise<number> {
  const started = performance.now();
  document.querySelector<HTMLElement>('[data-add-promotion]')!.click();
  // The form may come some time after the click, so it is looked for every 5 ms, which can add
  // about that much to a time.
  while (!document.querySelector('#promotion-form')) await new Promise(done => setTimeout(done, 5));
  await frameDrawn();
  return performance.now() - started;
}

async function openLibrary(): Promise<number> {
  const started = performance.now();
  document.querySelector<HTMLElement>('[data-promotion-edit-items]')!.click();
  await frameDrawn();
  return performance.now() - started;
}

export default measure;
