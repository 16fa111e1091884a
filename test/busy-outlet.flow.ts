/*
 * Uses a register whose requests are all held back for a while, as new orders keep arriving at the
 * outlet. The tests share that one page and go through its views in turn, checking that views
 * still open and that redrawing doesn't take away what somebody reads, presses or types.
 */
import assert from 'node:assert/strict';
import { after, before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo } from './office';
import { useProgram } from './program';
import { askService, openCatalogOf } from './register';

/**
 * Longer than ORDER_MS, so another order is usually placed while a request is still held.
 */
const LINE_MS = 500;
const ORDER_MS = 300;

describe('a slow line, and another register that orders all the time', () => {
  const program = useProgram();
  let register: Page;
  let orders: ReturnType<typeof setInterval>;

  before(async () => {
    register = await openCatalogOf(program, 'hendra');
    // The live connection is up before the line gets slow, so the orders are announced to the
    // register from the start.
    await register.waitForFunction(() => globalThis.NalvoOrderPushStatus?.status === 'live');
    await register.route(/\/api\//, async route => {
      await new Promise(done => setTimeout(done, LINE_MS));
      await route.fallback().catch(() => {});
    });
    const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }];
    const order = { store_id: 1, sales_type_id: 1, channel: 'takeaway', lines };
    // The last one may find the service closed.
    const place = () => void askService(program, 'POST', '/api/orders', order).catch(() => undefined);
    orders = setInterval(place, ORDER_MS);
  });
  // A timer left running would keep ordering and keep the process alive.
  after(() => clearInterval(orders));

  test('keep no view away', async () => {
    for (const view of ['sold-out', 'bookkeeping', 'attendance', 'settings']) {
      await goTo(register, `pos/${view}`);
      await register.locator(`.${view}-view`).waitFor();
    }
  });

  test("show an order's details", async () => {
    await goTo(register, 'pos/orders');
    await register.locator('.orders-row').nth(3).click();
    await register.locator('.cashier-order-detail:not([aria-busy]) [data-print-order]').waitFor();
  });

  test('leave the print tasks where they are', async () => {
    await goTo(register, 'pos/print-tasks');
    await register.locator('#task-tab-history').click();
    // A handle stays with this very element, while a locator would quietly find its replacement.
    // In three seconds about ten orders come in, and the list must still be the same element.
    const list = await register.locator('#pos-print-tasks').elementHandle();
    await register.waitForTimeout(3000);
    assert.equal(await list!.evaluate(element => element.isConnected), true);
  });

  test('let an amount be typed', async () => {
    await goTo(register, 'pos/bookkeeping');
    // Two pauses let the typing start at different moments. Seven keys at 80 ms take over half a
    // second, so orders arrive in the middle of the number.
    for (const wait of [400, 1000]) {
      await register.locator('.ledger-form [type="reset"]').click();
      await register.waitForTimeout(wait);
      await register.locator('.ledger-form [name="amount"]').pressSequentially('1250000', { delay: 80 });
      assert.equal(await register.locator('.ledger-form [name="amount"]').inputValue(), '1.250.000');
    }
    await register.locator('.ledger-form [type="reset"]').click();
  });

  test('let a shift begin and end', async () => {
    await goTo(register, 'pos/shift');
    await register.click('[data-shift-cash-key="5"]');
    await register.click('[data-shift-cash-start]');
    await register.locator('details.report-fold summary').first().click();
    // Time for about ten more orders, none of which may fold up the open report.
    await register.waitForTimeout(3000);
    assert.equal(await register.locator('details.report-fold[open]').count(), 1, 'what somebody reads');
    await register.click('[data-shift-cash-end]');
    await register.locator('#pos-shift-handover').waitFor();
  });
});
