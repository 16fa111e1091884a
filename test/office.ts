import type { Page } from 'playwright-core';
import type { Program } from './program';

/** The back office in a browser, with somebody signed in. People with several outlets work in the first one. */
export async function openOffice(program: Program, person: string): Promise<Page> {
  const { browserUrl, accounts } = program.sandbox;
  const page = await program.desktop();
  const { email, password } = accounts.find(account => account.email.startsWith(`${person}@`))!;
  await page.request.post(`${browserUrl}/auth/login`, { data: { email, password } });
  await page.goto(`${browserUrl}/app#dashboard`);
  const outlet = page.locator('[data-login-outlet="1"]');
  await page.locator('#main-content h1').or(outlet).first().waitFor();
  if (await outlet.isVisible()) await outlet.click();
  await page.locator('#main-content h1').waitFor();
  return page;
}
