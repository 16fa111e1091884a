import type { Frame, Page } from 'playwright-core';
import type { Program } from './program';

/** The back office in a browser. People with several outlets work in the first one. */
export async function openOffice(program: Program, person: string): Promise<Page> {
  const page = await program.desktop();
  const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
  await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
  await page.goto(`${program.sandbox.browserUrl}/app#dashboard`);
  const outlet = page.locator('[data-login-outlet="1"]');
  await page.locator('#main-content h1').or(outlet).first().waitFor();
  if (await outlet.isVisible()) await outlet.click();
  await page.locator('#main-content h1').waitFor();
  return page;
}

export async function goTo(page: Page | Frame, address: string): Promise<void> {
  await page.evaluate(hash => {
    location.hash = hash;
  }, address);
}
