import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const ITEMS = 10_000;
const WORDS = ['kopi', 'susu 12', 'teh', 'nasi goreng'];
const OPENINGS = 8;

/** What an offer covers is chosen from the whole catalog, single sizes included. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/items?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string; sku: string }[] };
    const many = Array.from({ length: ITEMS }, (_, index) => {
      const item = data[index % data.length]!;
      // The first ones keep their ids, and with them their sizes.
      return index < data.length
        ? item
        : { ...item, id: 1_000_000 + index, name: `${item.name} ${index}`, sku: `B${index}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/promotions`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  await page.locator('[data-add-promotion]').waitFor({ timeout: 60_000 });

  // The first one reads the catalog.
  const editors: number[] = [];
  for (let round = 0; round <= OPENINGS; round++) {
    await page.waitForTimeout(1000);
    editors.push(await page.evaluate(openEditor));
    if (round < OPENINGS) await page.locator('.modal-close').click();
  }
  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    await page.waitForTimeout(1000);
    openings.push(await page.evaluate(openLibrary));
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
