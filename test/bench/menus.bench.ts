import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const ITEMS = 10_000;
const WORDS = ['kopi', 'susu 12', 'teh', 'nasi goreng'];
const OPENINGS = 8;

/** What a menu sells is chosen from the whole catalog. */
const measure: Measure = async ({ sandbox, slowPage }) => {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/items?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string; sku: string }[] };
    // The first ones keep their ids, and with them their options.
    const many = Array.from({ length: ITEMS }, (_, index) => {
      const item = data[index % data.length]!;
      if (index < data.length) return item;
      return { ...item, id: 1_000_000 + index, name: `${item.name} ${index}`, sku: `B${index}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app#classic/multi-menus`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  await page.locator('.row-actions [data-menu]').first().click({ timeout: 60_000 });
  await page.locator('[data-menu-items]').waitFor();

  const openings: number[] = [];
  for (let round = 0; round < OPENINGS; round++) {
    await page.waitForTimeout(1000);
    openings.push(await page.evaluate(openLibrary));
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

async function openLibrary(): Promise<number> {
  const started = performance.now();
  document.querySelector<HTMLElement>('[data-menu-items]')!.click();
  await frameDrawn();
  return performance.now() - started;
}

export default measure;
