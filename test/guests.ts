import type { Page } from 'playwright-core';
import type { Program } from './program';

/** An outlet's menu on a phone of its own, past the question who orders. */
export async function openMenuAsGuest(program: Program, address: string, timezoneId = 'Asia/Jakarta'): Promise<Page> {
  const phone = { viewport: { width: 390, height: 844 }, isMobile: true, hasTouch: true, timezoneId };
  const page = await program.window(phone);
  await page.goto(`${program.sandbox.browserUrl}/menu/${address}`);
  await leaveAsGuest(page);
  return page;
}

export async function leaveAsGuest(page: Page): Promise<void> {
  const guest = page.locator('[data-member="guest"]');
  await guest.waitFor();
  await page.keyboard.press('Escape');
  await guest.waitFor({ state: 'detached' });
}
