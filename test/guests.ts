import type { Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import type { Program } from './program';
import { serviceRows } from './register';

/** The bills on which something was ordered since the program began: no list says which of it came from guests. */
export async function newOrders(program: Program): Promise<Order[]> {
  const isNew = ({ lines }: Order) => lines.some(({ create_time }) => Number(create_time) >= program.begun);
  return (await serviceRows<Order>(program, '/api/orders')).filter(isNew);
}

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

export function phoneAt(program: Program, table: string): Promise<Page> {
  return openMenuAsGuest(program, `kopi-nusantara-menteng?table=menteng-${table}`);
}

/** Puts a dish that needs no choice into the cart. */
export async function choose(phone: Page, dish: string): Promise<void> {
  await phone.fill('#guest-search', dish);
  await phone.locator('.dish', { hasText: dish }).locator('[data-add]').click();
}

export async function openTray(phone: Page): Promise<void> {
  await phone.click('#guest-cart-button');
  await phone.locator('.tray').waitFor();
}

export async function send(phone: Page, name: string): Promise<void> {
  await openTray(phone);
  await phone.fill('[name="guest_name"]', name);
  await phone.click('[data-tray="send"]');
}

/** The order reaches the service, or doesn't; but the phone hears of nothing until its tries are used up. */
export async function sendUnheard(phone: Page, name: string, isArriving = true): Promise<void> {
  await phone.route(/\/store\/[^/]+\/orders$/, async route => {
    if (isArriving) await route.fetch().catch(() => {});
    await route.abort();
  });
  await phone.route(/\/my-orders/, route => route.abort());
  await phone.clock.install();
  await send(phone, name);
  await phone.getByText('Reconnecting…').waitFor();
  await phone.clock.fastForward(95_000);
  await phone.locator('.toast.error', { hasText: 'your order is placed only once' }).waitFor();
  await phone.unrouteAll({ behavior: 'ignoreErrors' });
}
