import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const ITEMS = 10_000;
const WORDS = ['kopi', 'susu 12', 'teh', 'nasi goreng'];
const OPENINGS = 8;

/** A coupon's items are chosen from the whole catalog. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/items?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string }[] };
    const many = Array.from({ length: ITEMS }, (_, index) => {
      const item = data[index % data.length]!;
      return index < data.length ? item : { ...item, id: 1_000_000 + index, name: `${item.name} ${index}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/item-coupons`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  await page.locator('.offer-name').first().waitFor({ timeout: 60_000 });

  /** Until what a press opens is painted. */
  const timeTo = (press: string, shown: string) =>
    page.evaluate(
      async ([press, shown]) => {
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
    await page.locator('.picker-layer .modal-close').click();
    await page.locator('.modal-close').click();
  }
  const keys = await searchTimes(page, '.picker [data-search]', WORDS);
  await page.context().close();
  const figure = (times: number[], part: number) => milliseconds(percentile(times, part));
  return [
    { what: `Opening an item coupon, ${ITEMS} items, median`, figure: figure(editors, 0.5), target: '1,000 ms' },
    { what: 'Opening its item library, median', figure: figure(libraries, 0.5), target: '300 ms' },
    { what: 'Key to its items, 95 of 100', figure: figure(keys, 0.95), target: '50 ms' },
  ];
};

export default measure;
