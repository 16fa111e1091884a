/*
 * Opens the program in a low laptop window and in a phone's, and checks that the buttons people
 * need can really be hit. `reach` and `reachInDialog` scroll as a person could and then test the
 * button's middle. `isInSight` is stricter and scrolls nothing. Both run inside the page, so they
 * can use nothing from this module, and they are polled through `eventually` until the layout has
 * settled.
 */
import { describe, test } from 'node:test';
import type { BrowserContext, Page } from 'playwright-core';
import { leaveAsGuest } from './guests';
import { goTo, openOffice } from './office';
import { eventually, type Program, useProgram } from './program';

const PHONE = 'Mozilla/5.0 (Linux; Android 13; Pixel 7) AppleWebKit/537.36 Chrome/120.0 Mobile Safari/537.36';

/**
 * Sizes are in CSS pixels: 1366 / 1.25 is 1092.8, hence 1093. In height the same scaling gives
 * 614, of which the page gets 500.
 */
const WINDOWS = {
  // 1366 x 768 with the usual 125 % of Windows.
  laptop: { viewport: { width: 1093, height: 500 } },
  phone: { viewport: { width: 360, height: 560 }, isMobile: true, hasTouch: true, userAgent: PHONE },
};

/** What the payment offers that opens a dialog, and the button for which people open it. */
const PAYMENT_DIALOGS = {
  '[data-checkout-action="fees"]': '.checkout-adjust-confirm',
  '[data-checkout-action="tip"]': '.checkout-adjust-confirm',
  '[data-checkout-action="whole-discount"]': '.checkout-adjust-confirm',
  '[data-checkout-action="partial-discount"]': '.checkout-adjust-confirm',
  '[data-checkout-action="voucher"]': '.checkout-adjust-confirm',
  '[data-method-key="member_card"]': '.card-keys .strong',
};

/** While a phone shows its address bar, `vh` still counts the window without it. */
async function showAddressBar(context: BrowserContext): Promise<void> {
  // Rewrites each stylesheet on its way to the page, so 100vh becomes about 110vh and reaches
  // below the window. Units such as `dvh` stay as they are, because the digits must stand directly
  // before `vh`. It affects later requests only and so has to be set before the page is opened.
  await context.route(/\.css(\?|$)/, async route => {
    const response = await route.fetch();
    const styles = (await response.text()).replace(/([\d.]+)vh\b/g, (_, share) => `${share * 1.1}vh`);
    await route.fulfill({ response, body: styles });
  });
}

/** Whether a pointer at the button's middle hits it, after scrolling only what people can scroll. */
function isInReach(button: Element): boolean {
  // Goes outwards from the button. If its lower edge is at 620 and that of a scrolling box at 500,
  // the box is scrolled by 120. Boxes that cut off their content without scrolling are left alone,
  // so a button lost in one stays out of reach.
  for (let box = button.parentElement; box; box = box.parentElement) {
    // Measured anew for each box, because scrolling an inner one has moved the button.
    const hidden = button.getBoundingClientRect().bottom - box.getBoundingClientRect().bottom;
    if (hidden > 0 && /auto|scroll/.test(getComputedStyle(box).overflowY)) box.scrollTop += hidden;
  }
  const { x, y, width, height } = button.getBoundingClientRect();
  // Outside the window `elementFromPoint` gives null, and `contains(null)` is false. An icon or
  // label inside the button counts as the button.
  return button.contains(document.elementFromPoint(x + width / 2, y + height / 2));
}

async function reach(page: Page, button: string, dialog = ''): Promise<void> {
  const found = page.locator(button).last();
  // `dialog` and `button` are carried along only so that a failed comparison names the place.
  const read = async () => ({ dialog, button, isInReach: await found.evaluate(isInReach) });
  await eventually(read, { dialog, button, isInReach: true });
}

async function reachInDialog(page: Page, opener: string, button: string): Promise<void> {
  await page.locator(opener).first().click();
  await reach(page, button, opener);
  await page.keyboard.press('Escape');
  // Without this wait the closing dialog could still cover the next opener, or its old button
  // could pass for the new one.
  await page.locator(button).waitFor({ state: 'detached' });
}

async function workThrough(program: Program, window: Page): Promise<void> {
  const page = await openOffice(program, 'ratna', window);
  await goTo(page, 'catalog');
  await reachInDialog(page, '[data-new-resource="items"]', '#modal-root [type="submit"]');

  await goTo(page, 'pos/sold-out');
  await reach(page, '.sold-out-view .product-card');
  await reach(page, '.rail-tool.active');
  await goTo(page, 'pos/tables');
  await page.locator('[data-pos-table-order]').first().click();
  await page.locator('.pay').last().click();
  // The dialogs are opened one after another on the same payment, so each has to close without
  // settling it.
  for (const [opener, button] of Object.entries(PAYMENT_DIALOGS)) await reachInDialog(page, opener, button);
}

async function orderAsGuest(program: Program, page: Page): Promise<void> {
  await page.goto(`${program.sandbox.browserUrl}/menu/kopi-nusantara-menteng`);
  await leaveAsGuest(page);
  await reachInDialog(page, '[data-add]', '#guest-item-form .primary');
}

/** Whether it can be seen and pressed near its upper and its lower edge, as the page stands. */
function isInSight(element: Element): boolean {
  const { x, y, width, height } = element.getBoundingClientRect();
  // Tests two points, 4 pixels inside the upper and the lower edge. In a window 640 high, a button
  // 48 high at y 580 passes with 584 and 624; at y 600 the lower point is 644, outside the window,
  // and it fails.
  const edges = [y + 4, y + height - 4];
  return edges.every(edge => element.contains(document.elementFromPoint(x + width / 2, edge)));
}

/** One more dish for a table's open bill, ordered at once. */
async function addToBill(page: Page, table: string, textSize: string, part: string): Promise<void> {
  await goTo(page, 'pos/tables');
  // Enlarges text without changing the boxes. It is set on the root element and therefore has to
  // be set again after a page load.
  await page.evaluate(size => document.documentElement.style.setProperty('text-size-adjust', size), textSize);
  await page.locator('[data-pos-table-order]', { hasText: table }).click();
  await page.locator('.product-card', { hasText: 'Espresso' }).click();
  await page.click('[data-phone-pos-target="#cart-panel"]');
  // Both have to be in sight on the same unscrolled view: the part that this person needs, and the
  // button that sends the order.
  for (const needed of [part, '#review-order']) {
    const read = async () => ({ textSize, needed, isInSight: await page.locator(needed).last().evaluate(isInSight) });
    await eventually(read, { textSize, needed, isInSight: true });
  }
  await page.click('#review-order');
  // Back at the tables the order is through, and the next round can begin there.
  await page.locator('.cashier-table-grid').waitFor();
}

describe('in a small window', () => {
  const program = useProgram();

  for (const [name, size] of Object.entries(WINDOWS))
    test(`of a ${name}, everybody reaches the button that they came for`, async () => {
      const [own, guests] = await Promise.all([program.window(size), program.window(size)]);
      // Done before either page is opened, so that their first stylesheets are already rewritten.
      if (name === 'phone') await Promise.all([own, guests].map(page => showAddressBar(page.context())));
      await Promise.all([workThrough(program, own), orderAsGuest(program, guests)]);
    });

  // Phones and the app enlarge all text as their owner wishes, and leave the boxes as they are.
  test('of a phone, a waiter sees what is added to a bill, a cashier sees "Pay", and both can order', async () => {
    const phone = { ...WINDOWS.phone, viewport: { width: 360, height: 640 } };
    // Person, table and the part that must be visible. Each has a table of their own, because both
    // work at the same time.
    const people = [
      ['wulan', 'A3', '.ticket-line-name'],
      ['sari', 'A6', '.pay'],
    ] as const;
    const work = people.map(async ([person, table, part]) => {
      const page = await program.window(phone);
      // An init script runs before the page's own scripts, so the first view is already drawn in
      // this language.
      await page.addInitScript(() => localStorage.setItem('zavpos_language', 'id'));
      await openOffice(program, person, page);
      // One after the other, so the second round adds to a bill that already has the dish from the
      // first.
      for (const textSize of ['100%', '130%']) await addToBill(page, table, textSize, part);
    });
    await Promise.all(work);
  });
});
