/*
 * Times how fast the office opens an item coupon, opens the item library inside it and searches
 * there, on the catalog that officeWithItems provides. Eight rounds press, wait and close again;
 * the last one leaves the library open, because searchTimes types into its search field. Opening
 * times are reported as medians, key times as a 95th percentile.
 */
import { ITEMS, officeWithItems, WORDS } from './large-catalog';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const OPENINGS = 8;

/** A coupon's items are chosen from the whole catalog. */
const measure: Measure = async bench => {
  const page = await officeWithItems(bench, '#classic/item-coupons');
  await page.locator('.offer-name').first().waitFor({ timeout: 60_000 });

  /** Until what a press opens is painted. */
  const timeTo = (press: string, shown: string) =>
    page.evaluate(
      async ([press, shown]) => {
        // The clock starts before the click, so the page's own click handlers count too. The loop
        // looks once per frame and has no time limit of its own.
        const started = performance.now();
        document.querySelector<HTMLElement>(press)!.click();
        while (!document.querySelector(shown)) await new Promise(done => requestAnimationFrame(done));
        await frameDrawn();
        return performance.now() - started;
      },
      [press, shown] as const,
    );
  const [editors, libraries]: [number[], number[]] = [[], []];
  for (let round = 0; round < OPENINGS; round++) {
    await page.waitForTimeout(1000);
    editors.push(await timeTo('.offer-name', '#coupon-form'));
    await page.locator('.chip', { hasText: 'Croissant' }).first().waitFor({ timeout: 60_000 });
    await page.waitForTimeout(1000);
    libraries.push(await timeTo('[data-choose-items]', '.picker-rows [data-row]'));
    if (round === OPENINGS - 1) break;
    // The library closes before the form. Playwright refuses a click whose locator matches several
    // elements, so the plain .modal-close has to wait until one is left.
    await page.locator('.picker-layer .modal-close').click();
    await page.locator('.modal-close').click();
  }
  const keys = await searchTimes(page, '.picker [data-search]', WORDS);
  await page.context().close();
  // For the 8 openings, share 0.5 picks index 4, the fifth smallest.
  const figure = (times: number[], part: number) => milliseconds(percentile(times, part));
  return [
    { what: `Opening an item coupon, ${ITEMS} items, median`, figure: figure(editors, 0.5), target: '1,000 ms' },
    { what: 'Opening its item library, median', figure: figure(libraries, 0.5), target: '300 ms' },
    { what: 'Key to its items, 95 of 100', figure: figure(keys, 0.95), target: '50 ms' },
  ];
};

export default measure;
