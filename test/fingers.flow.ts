/*
 * Plays fast finger taps on a touch screen, at two screen sizes, from choosing a table to
 * splitting the payment. The helper at the end measures where to tap, then sends the touches in
 * one go with timestamps of its own, so the page gets no pause to settle in. After a burst the
 * test checks what the page made of it: a repeated tap on one thing counts twice, while a second
 * tap that meets something new does nothing.
 */
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { searchProducts } from './register';

/** How people tap: quickly, and never twice on the same spot. */
describe('fingers at the register', () => {
  const program = useProgram();

  test('each quick tap counts once, and presses nothing that has only just come under the finger', async () => {
    const window = await program.window({ viewport: { width: 1024, height: 768 }, isMobile: true, hasTouch: true });
    const register = await openOffice(program, 'sari', window);
    const lines = () => register.locator('[data-cart-edit]').allInnerTexts();
    // A table for each screen size keeps the second round clear of the order that the first one
    // leaves behind.
    for (const [table, width, height] of [
      ['A7', 1024, 768],
      ['B7', 1280, 800],
    ] as const) {
      await register.setViewportSize({ width, height });
      await goTo(register, 'pos/tables');
      // The second tap may come down where the menu has just appeared. Had it added a product, the
      // list of lines below would be longer.
      await tap(register, [`.floor-table:has-text("${table}")`], 2);
      await register.locator('.product-card').first().waitFor();

      await searchProducts(register, 'Croissant Mentega');
      // Here the card stays under the finger, so both taps count and the quantity is 2.
      await tap(register, ['.product-card:has-text("Mentega")'], 2);
      await eventually(lines, ['Croissant Mentega\nButter croissant', '2']);

      await searchProducts(register, 'Flat White');
      await tap(register, ['.product-card:has-text("Flat White")']);
      await tap(register, ['[data-part="add"]'], 2);
      await eventually(lines, ['Croissant Mentega\nButter croissant', '2', 'Flat White\nSilky milk coffee', '1']);
      // The second tap was on "Pay".
      await eventually(() => register.locator('#review-order:enabled').count(), 1);

      await tap(register, ['[data-pos-pay]']);
      await tap(register, ['[data-method-key="cash"]']);
      // Six keys, of which the last five are the same zero: quick repeats on one key must not be
      // taken for one press.
      const keys = [...'300000'].map(key => `[data-checkout-key="${key}"]`);
      await tap(register, keys);
      await eventually(() => register.inputValue('#payment-form [name="amount"]'), '300000');

      await tap(register, ['[data-payment-action="split"]'], 2);
      await register.locator('[data-split-table=""][aria-pressed="true"]').waitFor();
    }
  });
});

/** Taps these in turn, each so many times, without waiting for the page. */
async function tap(page: Page, places: string[], times = 1): Promise<void> {
  const fingers: { x: number; y: number }[] = [];
  for (const place of places) {
    // Places are measured before the first tap, so they must all be on the screen already. One
    // without a box ends in an error here.
    const { x, y, width, height } = (await page.locator(place).first().boundingBox())!;
    // With two taps, the first hits the middle and the second lands 12 pixels to the right and 20
    // below it.
    for (let time = 0; time < times; time++)
      fingers.push({ x: x + width / 2 + (time % 2) * 12, y: y + height / 2 + (time % 2) * 20 });
  }
  const screen = await page.context().newCDPSession(page);
  // Seconds, moved on by hand: a touch starts 0.1 after the previous event and ends 0.05 later.
  // Two taps thus start at 0.10 and 0.25, however long sending them takes.
  let timestamp = Date.now() / 1000;
  const touch = (type: 'touchStart' | 'touchEnd', after: number, ...touchPoints: typeof fingers) => {
    timestamp += after;
    return screen.send('Input.dispatchTouchEvent', { type, touchPoints, timestamp });
  };
  // The calls are made in order, and so are the timestamps, but none waits for the answer to the
  // one before. A touch end carries no points, as the browser's protocol demands.
  await Promise.all(fingers.flatMap(finger => [touch('touchStart', 0.1, finger), touch('touchEnd', 0.05)]));
  await screen.detach();
}
