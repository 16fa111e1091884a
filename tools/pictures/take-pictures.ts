/*
 * Plays one order in the sandbox through a browser and photographs its stages, then the guest's
 * menu on a phone. The order of the steps matters, since each leaves the register in the state
 * where the next begins. Pictures for drawings have the same names in every language, so each run
 * replaces those of the last, and the drawings of a language have to be made before the next run.
 */
import type { Browser, Frame, Locator, Page } from 'playwright-core';
import type { Sandbox } from '../../sandbox/sandbox';
import { outlets } from '../../sandbox/service/demo/outlets';
import type { HomeLanguage } from '../../src/site/home-texts';
import { leaveAsGuest } from '../../test/guests';
import { searchProducts, signIn } from '../../test/register';
import { shippedIn, writePicture } from './draw-pictures';

/** Some are set into drawings, others ship as they are. The README shows the order. */
const FOR_DRAWINGS = 'src/site/drawings/program';

const TABLET = { width: 1200, height: 750 };
/** For where it has to be read from further away. */
const SMALLER_TABLET = { width: 1080, height: 690 };

/** One order from its table to its receipt, and the menu on a guest's phone. */
export async function takePictures(browser: Browser, sandbox: Sandbox, language: HomeLanguage): Promise<void> {
  const device = await open(browser, language, sandbox.tabletUrl, { viewport: { width: 1800, height: 1000 } });
  const screen = device.locator('#screen');
  // The drawings have frames of their own.
  await screen.evaluate(frame => {
    frame.style.borderRadius = '0';
    frame.parentElement!.style.background = 'white';
  });
  // The register runs in a frame: clicks go to its content, while pictures are taken of the
  // element around it.
  const register = (await (await screen.elementHandle())!.contentFrame())!;
  await signIn({ sandbox }, register, 'sari');
  await settled(register);
  await takePicture(screen, `${FOR_DRAWINGS}/floor`);
  await takeOrder(register);
  await takePicture(screen, `${FOR_DRAWINGS}/order`);
  await resize(screen, SMALLER_TABLET);
  await takePicture(screen, `${FOR_DRAWINGS}/order-near`);
  await resize(screen, TABLET);
  await payInCash(register);
  await takePicture(screen, `${FOR_DRAWINGS}/payment`);
  await takeChange(register, language);

  // Comes after the picture of the change; takePapers then waits for the receipt.
  await register.click('[data-checkout-key="pay"]');
  await takePapers(device);
  await device.context().close();
  await takeMenu(browser, sandbox, language);
}

/**
 * Fills table A4 with three dishes found by search and presses the first plus button in the cart.
 * Clearing the search and choosing a category then makes the picture show a part of the menu
 * instead of the last search.
 */
async function takeOrder(register: Frame): Promise<void> {
  await register.click('[data-pos-guest-key="2"]');
  await openTable(register, 'A4');
  for (const dish of ['Cappuccino', 'Nasi Goreng Kampung', 'Pisang Goreng Madu']) {
    await searchProducts(register, dish);
    await register.locator('.product-card').first().click();
    await register.click('[data-part="add"]');
  }
  await register.locator('[data-cart-inc]').first().click();
  await searchProducts(register, '');
  await register.locator('[data-pos-category]', { hasText: 'Dingin' }).click();
  await settled(register);
}

/**
 * Leaves the order, waits until the floor's tables are back, and opens the same table again to
 * pay. Stops with 200000 typed but not confirmed, which is the state that the next two pictures
 * show.
 */
async function payInCash(register: Frame): Promise<void> {
  await register.click('#review-order');
  await register.locator('.floor-table').first().waitFor();
  await openTable(register, 'A4');
  await register.click('[data-pos-pay]');
  await register.click('[data-method-key="cash"]');
  for (const key of '200000') await register.click(`[data-checkout-key="${key}"]`);
  await settled(register);
}

/**
 * The name has to match whole, so "A4" wouldn't find a table "A40". A product card tells that the
 * table's order is open.
 */
async function openTable(register: Frame, name: string): Promise<void> {
  await register.locator('.floor-table', { has: register.locator(`strong:text-is("${name}")`) }).click();
  await register.locator('.product-card').first().waitFor();
}

/** The amounts at the side of the payment, down to the change. */
async function takeChange(register: Frame, language: HomeLanguage): Promise<void> {
  const panel = register.locator('.tender');
  // Both boxes are measured from the page, but the picture starts at the panel: with the panel at
  // 100 and a change row at 400 that is 40 high, its height is 400 + 40 - 100 = 340.
  const { y = 0, height = 0 } = (await panel.locator('[data-tender="change"]').boundingBox()) ?? {};
  const top = (await panel.boundingBox())!.y;
  await takePicture(panel, `${shippedIn(language)}/program/change`, { scale: 2, height: y + height - top, margin: 14 });
}

/** What the kitchen and the guest get, as the printers put it on paper: in the outlet's language. */
async function takePapers(device: Page): Promise<void> {
  const paper = (printer: string) => device.locator('.paper', { hasText: printer }).locator('img').first();
  const [kitchen, receipt] = [paper('Kitchen printer'), paper('Built-in printer')];
  await receipt.waitFor();
  const sheet = await device.context().newPage();
  // Puts one paper alone on the sheet; "above" shifts it up by that many pixels, and the hidden
  // overflow cuts them off.
  const show = async (picture: Locator, style = '', above = 0) =>
    sheet.setContent(`<style>
      body { margin: 0; background: none }
      div { overflow: hidden; width: fit-content; ${style} }
      img { display: block; margin-top: -${above}px }
    </style><div><img alt="" src="${await picture.getAttribute('src')}"></div>`);
  await show(kitchen);
  await takePicture(sheet.locator('div'), `${FOR_DRAWINGS}/kitchen-ticket`);
  await show(receipt);
  await takePicture(sheet.locator('div'), `${FOR_DRAWINGS}/receipt`);
  // Skips the top 526 pixels and keeps the next 452, the height in TORN.
  await show(receipt, TORN, 526);
  await takePicture(sheet.locator('div'), `${shippedIn('en')}/program/receipt-torn`);
}

/** From the dishes to the change, with the teeth of the printer's edge. */
const TORN = `height: 452px;
  -webkit-mask: conic-gradient(from -45deg at bottom, #0000, #000 1deg 89deg, #0000 90deg) bottom / 24px 12px repeat-x,
    linear-gradient(#000, #000) top / 100% calc(100% - 12px) no-repeat;`;

async function takeMenu(browser: Browser, sandbox: Sandbox, language: HomeLanguage): Promise<void> {
  const phone = { viewport: { width: 390, height: 844 }, isMobile: true };
  const address = `${sandbox.browserUrl}/menu/${outlets[0]!.public_id}?table=menteng-a3`;
  const menu = await open(browser, language, address, phone);
  await leaveAsGuest(menu);
  await settled(menu);
  await takePicture(menu.locator('body'), `${shippedIn(language)}/program/customer-menu`, { scale: 2, height: 844 });
}

/**
 * The language is in local storage, under the address's origin, before the first load, so the page
 * finds it when it starts. The caller's settings come last and win over the defaults.
 */
async function open(
  browser: Browser,
  language: HomeLanguage,
  address: string,
  settings: Parameters<Browser['newContext']>[0],
): Promise<Page> {
  const localStorage = [{ name: 'zavpos_language', value: language === 'zh' ? 'zh-CN' : language }];
  const storageState = { cookies: [], origins: [{ origin: new URL(address).origin, localStorage }] };
  const context = await browser.newContext({ hasTouch: true, timezoneId: 'Asia/Jakarta', storageState, ...settings });
  const page = await context.newPage();
  await page.goto(address);
  return page;
}

/** Notices have gone, and every picture that can be seen is there. */
async function settled(page: Page | Frame): Promise<void> {
  await page.locator('.toast').first().waitFor({ state: 'detached' });
  // Pictures that start above or below the window aren't waited for, as lazy ones there may never
  // load.
  await page.waitForFunction(() =>
    [...document.images].every(({ complete, y }) => complete || y < 0 || y > innerHeight),
  );
  await page.evaluate(() => new Promise(drawn => setTimeout(drawn, 500)));
}

async function resize(screen: Locator, size: { width: number; height: number }): Promise<void> {
  await screen.evaluate((frame, { width, height }) => {
    frame.setAttribute('width', String(width));
    frame.setAttribute('height', String(height));
  }, size);
  await screen.page().waitForTimeout(500);
}

/**
 * Photographs one element by its box on the page: margin widens the cut on all four sides, height
 * replaces the element's own, and scale multiplies the pixels. A body 390 wide at scale 2 gives a
 * file 780 wide.
 */
async function takePicture(
  part: Locator,
  name: string,
  { scale = 1, height, margin = 0 }: { scale?: number; height?: number; margin?: number } = {},
): Promise<void> {
  const area = (await part.boundingBox())!;
  const browser = await part.page().context().newCDPSession(part.page());
  await browser.send('Emulation.setDefaultBackgroundColorOverride', { color: { r: 0, g: 0, b: 0, a: 0 } });
  const { data } = await browser.send('Page.captureScreenshot', {
    format: 'webp',
    quality: 86,
    captureBeyondViewport: true,
    clip: {
      x: area.x - margin,
      y: area.y - margin,
      width: area.width + 2 * margin,
      height: (height ?? area.height) + 2 * margin,
      scale,
    },
  });
  writePicture(name, data);
  await browser.detach();
}
