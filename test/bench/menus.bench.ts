/*
 * Times a menu's item library over a large catalog: eight openings by a click inside the page, and
 * then the keys of a search in it. The two parts share one page, and the search relies on the
 * library that the last opening left on the screen.
 */
import { ITEMS, officeWithItems, WORDS } from './large-catalog';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const OPENINGS = 8;

/** What a menu sells is chosen from the whole catalog. */
const measure: Measure = async bench => {
  const page = await officeWithItems(bench, '#classic/multi-menus');
  await page.locator('.row-actions [data-menu]').first().click({ timeout: 60_000 });
  await page.locator('[data-menu-items]').waitFor();

  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    // The pause lies outside the measured time and lets the work of the last closing end.
    await page.waitForTimeout(1000);
    openings.push(await page.evaluate(openLibrary));
    // Rounds 0 to 6 close the library again; round 7 leaves it open for the search below.
    if (round < OPENINGS - 1) await page.locator('.menu-library .modal-close').click();
  }
  await page.waitForTimeout(3000);
  const keys = await searchTimes(page, '.menu-library [data-search="name"]', WORDS);
  await page.context().close();
  return [
    {
      what: `Opening the item library of a menu, ${ITEMS} items, median`,
      figure: milliseconds(percentile(openings, 0.5)),
      target: '300 ms',
    },
    { what: 'Key to its items, 95 of 100', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
};

/**
 * Runs in the page, so it can use only what is global there, such as frameDrawn, and nothing from
 * this module.
 */
async function openLibrary(): Promise<number> {
  const started = performance.now();
  document.querySelector<HTMLElement>('[data-menu-items]')!.click();
  await frameDrawn();
  return performance.now() - started;
}

export default measure;
