/*
 * Times the opening of the register's views with 10,000 products, in a browser and then on the
 * tablet, against one sandbox of its own. For each, figures takes the first opening, an opening
 * from loaded data and the switches between floor and catalog. That order matters, because the
 * first opening can be measured only once in a page.
 */
import type { Frame, Page } from 'playwright-core';
import { startSandbox } from '../../sandbox/server';
import { signIn } from '../register';
import { type Measure, type Measurement, milliseconds, openAddress, percentile } from './measurement';

const PRODUCTS = 10_000;
const SWITCHES = 10;

const measure: Measure = async ({ slowPage }) => {
  const sandbox = await startSandbox({ port: 0, dataFile: ':memory:', quiet: true, items: PRODUCTS });
  try {
    const browser = await slowPage({ viewport: { width: 1280, height: 800 } });
    const { email, password } = sandbox.accounts.find(({ email }) => email.startsWith('hendra@'))!;
    await browser.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
    // Starts on the dashboard, so that the register's first opening is still to come when figures
    // begins.
    await browser.goto(`${sandbox.browserUrl}/app#dashboard`);
    await browser.locator('#main-content[aria-busy="false"]').waitFor();
    const inBrowser = await figures('in a browser', browser);
    // Closed before the tablet starts, so that the two don't compete for the processor.
    await browser.context().close();

    const device = await slowPage({ viewport: { width: 1640, height: 900 }, hasTouch: true });
    await device.goto(sandbox.tabletUrl);
    const register = (await (await device.waitForSelector('#screen')).contentFrame())!;
    await signIn({ sandbox }, register, 'sari');
    await register.locator('#main-content[aria-busy="false"]').waitFor();
    return [...inBrowser, ...(await figures('on the tablet', register))];
  } finally {
    await sandbox.close();
  }
};

async function figures(where: string, page: Page | Frame): Promise<Measurement[]> {
  // A register on the tablet starts with its floor; there the first load is that of the catalog.
  const first = await page.evaluate(openAddress, where === 'in a browser' ? '#pos' : '#pos/catalog');
  await page.waitForTimeout(3000);
  // The orders come in between so that opening the floor is a real change of view.
  await page.evaluate(openAddress, '#pos/orders');
  const again = await page.evaluate(openAddress, '#pos/tables');
  const switches: number[] = [];
  for (let round = 0; round < SWITCHES; round++)
    for (const view of ['#pos/catalog', '#pos/tables']) {
      await page.waitForTimeout(300);
      switches.push(await page.evaluate(openAddress, view));
    }
  return [
    { what: `First opening ${where}, ${PRODUCTS} products`, figure: milliseconds(first), target: '1500 ms' },
    { what: `Opening from loaded data ${where}`, figure: milliseconds(again), target: '300 ms' },
    {
      what: `Floor to catalog and back ${where}, median`,
      figure: milliseconds(percentile(switches, 0.5)),
      target: '100 ms',
    },
  ];
}

export default measure;
