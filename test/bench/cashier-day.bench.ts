/*
 * Measures how fast long lists open and answer to typing in three views: sold-out products, the
 * register's sales report and the office's report. It starts a sandbox of its own with 10,000
 * products, while the long sales report is made by a route that copies the orders of the real
 * reply. Each view gets a fresh signed-in page, and figures takes both measurements on it. The
 * sandbox is closed in the end even if a view fails.
 */
import type { Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import type { SalesReport } from '../../src/shared/records';
import { drawnAfter, type Measure, type Measurement, milliseconds, noteFrames, percentile } from './measurement';

const [ITEMS, ORDERS, ROUNDS] = [10_000, 5000, 7];

/** Long lists of the register's other views: from loaded data to the screen, and from a key to what it finds. */
const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', items: ITEMS });
  const open = async (person: string, view: string) => {
    const page = await slowPage({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
    await page.request.post(`${sandbox.browserUrl}/auth/login`, { data });
    await page.route(
      ({ pathname }) => /^\/api\/(pos\/)?reports\/sales$/.test(pathname),
      async route => {
        const reply = await route.fetch();
        await route.fulfill({ json: { data: longReport(((await reply.json()) as { data: SalesReport }).data) } });
      },
    );
    await page.goto(`${sandbox.browserUrl}/app#pos/${view}`);
    const outlet = page.locator('[data-login-outlet="1"]');
    // Somebody may first have to choose an outlet. Whichever of the two appears first ends the
    // wait, and the outlet is clicked only if it is there.
    await page.locator('.cashier-rail').or(outlet).first().waitFor({ timeout: 60_000 });
    if (await outlet.isVisible()) await outlet.click();
    await page.locator('.cashier-rail').waitFor({ timeout: 60_000 });
    return page;
  };
  try {
    const soldOut = await open('hendra', 'sold-out');
    const rows = await figures(
      soldOut,
      `Sold out, ${ITEMS} products`,
      'pos/sold-out',
      '.product-card',
      '#sold-out-search',
    );
    await soldOut.context().close();
    const report = await open('ratna', 'reports');
    const more = await figures(
      report,
      `Sales of ${ORDERS} orders`,
      'pos/reports',
      '.sales-order',
      '#sales-report-search',
    );
    await report.context().close();
    const office = await open('ratna', 'reports');
    const search = '.report-orders [type="search"]';
    const last = await figures(
      office,
      'The same in the office',
      'reports/details',
      '.report-orders [data-row]',
      search,
    );
    return [...rows, ...more, ...last];
  } finally {
    await sandbox.close();
  }
};

/**
 * Repeats the few real orders up to 5,000, each with its own id and number. The rest of the
 * report, its totals included, stays as the service gave it.
 */
function longReport(report: SalesReport): SalesReport {
  const { orders } = report;
  const copies = Array.from({ length: ORDERS }, (_, index) => {
    const id = 1_000_000 + index;
    return { ...orders[index % orders.length]!, id, order_number: `M-${id}` };
  });
  return { ...report, orders: copies };
}

async function figures(page: Page, what: string, address: string, row: string, search: string): Promise<Measurement[]> {
  const opened: number[] = [];
  // Rounds 0 to 7 make eight openings. The first is dropped below, and the median is taken of the
  // other seven.
  for (let round = 0; round <= ROUNDS; round++) opened.push(await page.evaluate(openOnce, { address, row }));
  await page.waitForTimeout(2000);
  await noteFrames(page, 'keydown', 'input');
  await page.locator(search).focus();
  // The order numbers run from M-1000000 to M-1004999, so "m-10004" fits the hundred from
  // M-1000400 to M-1000499. Other words may find nothing in a view, which is timed as well.
  for (const word of ['kopi', 'sari', 'teh', 'm-10004', 'madu']) {
    for (const letter of word) {
      await page.keyboard.press(letter);
      await page.waitForTimeout(120);
    }
    await page.keyboard.press('ControlOrMeta+a');
    await page.keyboard.press('Backspace');
    await page.waitForTimeout(400);
  }
  const keys = await drawnAfter(page);
  // The first time, its data was still on the way.
  const figure = milliseconds(percentile(opened.slice(1), 0.5));
  return [
    { what: `${what}: opening`, figure, target: '300 ms' },
    { what: '  key to what it finds', figure: milliseconds(percentile(keys, 0.95)), target: '50 ms' },
  ];
}

/**
 * Goes to the bookkeeping view first, so that the measured view has to be opened anew each time.
 * This runs in the browser and can use only its argument and the page's globals.
 */
async function openOnce({ address, row }: { address: string; row: string }): Promise<number> {
  const shown = async (selector: string) => {
    while (!document.querySelector(selector)) await new Promise(requestAnimationFrame);
    await frameDrawn();
  };
  location.hash = 'pos/bookkeeping';
  await shown('.ledger-form');
  // Lets the work of the view just opened die down before the clock starts.
  await new Promise(done => setTimeout(done, 800));
  const pressed = performance.now();
  location.hash = address;
  await shown(row);
  return performance.now() - pressed;
}

export default measure;
