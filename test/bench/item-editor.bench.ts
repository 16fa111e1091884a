/*
 * Measures an item's drawer in an outlet with 500 ingredients and 300 toppings, and the ingredient
 * search inside it. A sandbox of its own is filled through the same API that the page reads,
 * before the page opens. The drawer is then opened eight times by openDrawer, and the last one
 * stays open for searchTimes.
 */
import type { APIRequestContext } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { type Measure, milliseconds, percentile, searchTimes } from './measurement';

const INGREDIENTS = 500;
const TOPPINGS = 300;
const OPENINGS = 8;

/** The item's drawer in an outlet with long lists to choose from. */
const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true });
  try {
    const page = await slowPage();
    const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
    await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
    const resources = `${sandbox.browserUrl}/api/resources`;
    // These go to outlet 1, the one chosen below when the office opens.
    await addRows(page.request, `${resources}/ingredients`, INGREDIENTS, { unit_id: 1 });
    await addRows(page.request, `${resources}/toppings`, TOPPINGS, { price: 1000 });
    await page.goto(`${sandbox.browserUrl}/app#catalog`);
    await page.locator('[data-login-outlet="1"]').click({ timeout: 60_000 });
    await page.locator('tr[data-row]').first().waitFor({ timeout: 60_000 });

    const openings: number[] = [];
    for (let round = 0; round < OPENINGS; round++) {
      await page.waitForTimeout(1000);
      openings.push(await page.evaluate(openDrawer));
      await page.waitForTimeout(1000);
      if (round < OPENINGS - 1) await page.locator('.modal-close').click();
    }
    // Both sections are folded at first, and a search field inside a closed one can't take the
    // focus that searchTimes gives it. The outer one opens first.
    await page.locator('.item-advanced > summary').click();
    await page.locator('.catalog-ingredient-section > summary').click();
    const keys = await searchTimes(page, '.catalog-ingredient-section [type="search"]', ['bahan 12', 'kopi']);
    await page.context().close();
    return [
      {
        what: `An item's drawer with ${INGREDIENTS} ingredients and ${TOPPINGS} toppings, from loaded data, median`,
        // The first one loads them.
        figure: milliseconds(percentile(openings.slice(1), 0.5)),
        target: '500 ms',
      },
      {
        what: 'Key to the ingredients found, 95 of 100',
        figure: milliseconds(percentile(keys, 0.95)),
        target: '50 ms',
      },
    ];
  } finally {
    await sandbox.close();
  }
};

async function addRows(service: APIRequestContext, address: string, count: number, fields: object): Promise<void> {
  const { data: rows } = (await (await service.get(`${address}?store_id=1`)).json()) as { data: { name: string }[] };
  // Counts on from the rows already there: with 40 present and 500 wanted, it adds "Bahan 40" to
  // "Bahan 499". An outlet that has enough gets none.
  for (let number = rows.length; number < count; number++) {
    const reply = await service.post(address, { data: { name: `Bahan ${number}`, store_id: 1, ...fields } });
    if (!reply.ok()) throw new Error(await reply.text());
  }
}

/** Runs in the page: from the press until the drawer has been drawn. */
function openDrawer(): Promise<number> {
  const started = performance.now();
  return new Promise(done => {
    // The observer is set up before the click, so a drawer built at once in the click handler is
    // noticed too. It ignores changes until the drawer's ingredient or topping data shows as a
    // reference item.
    const drawn = new MutationObserver(() => {
      if (!document.querySelector('[data-reference-item]')) return;
      drawn.disconnect();
      void frameDrawn().then(() => done(performance.now() - started));
    });
    drawn.observe(document.getElementById('modal-root')!, { childList: true, subtree: true });
    document.querySelector<HTMLElement>('tr[data-row]')!.click();
  });
}

export default measure;
