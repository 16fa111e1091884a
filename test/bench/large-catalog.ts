import type { Page } from 'playwright-core';
import type { Sandbox } from '../../sandbox/sandbox';
import { startSandbox } from '../../sandbox/server';
import { MAIN_PAGE_WITH_OPERATIONS } from '../../tools/testing/app-with-operations';
import { exposeOperations } from '../register';
import type { Bench } from './measurement';

export const ITEMS = 10_000;
/** Typed to find some of them. */
export const WORDS = ['kopi', 'susu 12', 'teh', 'nasi goreng'];

/** A page of the office, for the owner of a very large menu. */
export async function officeWithItems({ sandbox, slowPage }: Bench, address: string): Promise<Page> {
  const page = await slowPage();
  const { email, password } = sandbox.accounts.find(account => account.email.startsWith('ratna@'))!;
  await page.request.post(`${sandbox.browserUrl}/auth/login`, { data: { email, password } });
  await page.route('**/api/resources/items?*', async route => {
    const { data } = (await (await route.fetch()).json()) as { data: { id: number; name: string; sku: string }[] };
    const many = Array.from({ length: ITEMS }, (_, index) => {
      const item = data[index % data.length]!;
      // The first ones keep their ids, and with them their sizes.
      if (index < data.length) return item;
      return { ...item, id: 1_000_000 + index, name: `${item.name} ${index}`, sku: `B${index}` };
    });
    await route.fulfill({ json: { data: many } });
  });
  await page.goto(`${sandbox.browserUrl}/app${address}`);
  // The owner says first which outlet it is about.
  await page.locator('#modal-root .modal-body button').first().click({ timeout: 60_000 });
  return page;
}

/** A tablet in an outlet with that menu, at a service of its own. */
export async function tabletWithItems({ slowPage }: Bench): Promise<{ sandbox: Sandbox; device: Page }> {
  const settings = { port: 0, dataFile: ':memory:', quiet: true, otherMainPage: MAIN_PAGE_WITH_OPERATIONS };
  const sandbox = await startSandbox({ ...settings, items: ITEMS });
  const device = await slowPage({ viewport: { width: 1640, height: 900 } });
  await exposeOperations(device);
  await device.goto(sandbox.tabletUrl);
  return { sandbox, device };
}
