/*
 * Works through the order list of a register: finding orders by date, filter, search and page,
 * with and without a network, and cancelling them with a PIN. The list and the receipt beside it
 * are drawn separately, so the steps wait for a visible sign of the new state before they read or
 * press on. The tests share the two helpers for the date and the filter, and what the program
 * already holds.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import { useProgram } from './program';
import { openRegister } from './register';

describe("the register's orders", () => {
  const program = useProgram();

  /** In the small hours the newest day has few orders, and none that is paid. */
  async function showAllDates(register: Frame): Promise<void> {
    await register.click('#cashier-order-date');
    // Waiting for the label afterwards keeps the next step from acting on the list of a single
    // day.
    await register.click('[data-calendar="all"]');
    await register.locator('#cashier-order-date', { hasText: 'All dates' }).waitFor();
  }

  /** Until the list is drawn anew, the receipt beside it is that of the filter before. */
  async function filter(register: Frame, name: string): Promise<void> {
    await register.click(`[data-pos-order-filter="${name}"]`);
    await register.locator(`[data-pos-order-filter="${name}"].active`).waitFor();
  }

  test('are found by day, filter and search, and go on without a network', async () => {
    const { device, register } = await openRegister(program, 'hendra');
    const rows = register.locator('[data-pos-order]');
    // Fits only while the receipt isn't marked busy, so a wait on it also waits for its loading to
    // end.
    const receipt = register.locator('.cashier-order-detail:not([aria-busy])');
    await register.click('.rail-tool[href="#pos/orders"]');
    await receipt.locator('.cashier-reference-actions').waitFor();

    await showAllDates(register);
    await register.getByLabel('Next page').click();
    await register.getByText('2 / ').waitFor();
    await filter(register, 'paid');
    await receipt.locator('.badge.paid').first().waitFor();

    // The last row is taken, so that the search has to bring up an order that wasn't at the top.
    // The word before the number is cut off: "Order 123" is searched as "123".
    const known = (await rows.last().locator('strong').first().textContent())!.trim();
    await register.fill('#cashier-order-search', known.replace('Order ', ''));
    await register.waitForFunction(() => document.querySelectorAll('[data-pos-order]').length === 1);
    await receipt.getByText(known.replace('Order ', '')).waitFor();
    // Drawing the list anew must not take the focus from the field, or a cashier would lose the
    // rest of the typing.
    assert.equal(await register.evaluate(() => document.activeElement?.id), 'cashier-order-search');

    // What is drawn under the finger must not take the press along.
    await register.hover('[data-pos-order-filter="all"]');
    await device.mouse.down();
    await register.evaluate(() => globalThis.operations.registerCatalog.refreshLocalPosView());
    await device.mouse.up();
    // The filter was "paid" until here, so this becomes active only if the press outlived the
    // redraw between button down and button up.
    await register.locator('[data-pos-order-filter="all"].active').waitFor();

    await device.locator('#no-network').check();
    await register.click('[data-pos-order-filter="open"]');
    await register.fill('#cashier-order-search', '');
    await register.getByText('Using the saved outlet copy').waitFor();
    await rows.nth(1).click();
    await register.locator('[data-pos-order].active').nth(0).waitFor();
    // Without a network the chosen order can be looked at, but its receipt offers no cancelling.
    assert.equal(await receipt.locator('[data-cancel-order]').count(), 0);
  });

  test('are cancelled with an admin PIN while the register goes on', async () => {
    const { register } = await openRegister(program, 'sari');
    await register.click('.rail-tool[href="#pos/orders"]');
    const receipt = register.locator('.cashier-order-detail:not([aria-busy])');
    const code = receipt.locator('dt:text-is("Code") + dd');
    await showAllDates(register);
    // Each round ends with the search emptied and more than one row in the list, which the next
    // round needs to find its order.
    for (const kind of ['open', 'paid']) {
      await filter(register, kind);
      // Kept before the cancelling, because the register then leaves this page and the order has
      // to be searched for again.
      const shown = await code.textContent();
      await receipt.locator('[data-cancel-order]').click();
      await register.fill('[name="cancellation_reason"]', 'Tamu pindah');
      await register.click('#confirm-cancellation');
      for (const digit of '1945') await register.click(`[data-pin-key="${digit}"]`);
      await register.click('.admin-pin [type="submit"]');
      // The same notice doesn't come twice while it is on the screen.
      await register.locator('.toast:has-text("Order cancelled. Kitchen cancellation ticket queued.") button').click();
      await register.waitForFunction(() => location.hash === '#pos');

      await register.click('.rail-tool[href="#pos/orders"]');
      // The cancelling changes the order's status, so the filter it was found under would no
      // longer do.
      await filter(register, 'all');
      await register.fill('#cashier-order-search', shown!);
      await receipt.getByText('Tamu pindah').waitFor();
      await register.fill('#cashier-order-search', '');
      await register.waitForFunction(() => document.querySelectorAll('[data-pos-order]').length > 1);
    }
  });
});
