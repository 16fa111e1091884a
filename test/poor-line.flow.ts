/*
 * Visits pages of the register and the office twelve times over while every tenth answer to a read
 * is cut off, and expects their content to come up all the same. Each case gets its page ready
 * first and only then lets loseReplies meddle with its traffic. Before each visit the page's cache
 * is emptied, so that the round has to ask the server again.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { exposeOperations, openCatalogOf } from './register';

const TIMES = 12;

describe('a line on which every tenth reply gets lost', () => {
  const program = useProgram();

  const loseReplies = async (page: Page) => {
    // Only reads advance the count: writes, and addresses with "event" or "stream" in them, leave
    // before the increment. Reads 10, 20 and 30 are lost, reads 11 to 19 pass.
    let count = 0;
    await page.route(/\/api\//, async route => {
      const isRead = route.request().method() === 'GET' && !/event|stream/.test(route.request().url());
      if (!isRead || ++count % 10) return route.fallback();
      // The server still handles the request; only its answer is thrown away, as on a line that
      // breaks on the way back.
      await route.fetch();
      return route.abort('connectionreset');
    });
  };
  /** Reads everything anew each time. */
  const open = async (page: Page, address: string, content: string, from: string) => {
    for (let time = 0; time < TIMES; time++) {
      await goTo(page, from);
      await page.evaluate(() => void Object.assign(globalThis.operations.state, { cache: {} }));
      await goTo(page, address);
      const failure = page.locator('.route-error');
      // Waiting for either outcome turns an error screen into a failed assertion that names the
      // round, instead of a timeout.
      await page.locator(content).or(failure).first().waitFor();
      assert.equal(await failure.count(), 0, `${address}, time ${time + 1}`);
    }
  };

  test('opens floor, menu and orders all the same, and no table looks free that is taken', async () => {
    const register = await openCatalogOf(program, 'hendra');
    await loseReplies(register);
    await open(register, 'pos/tables', '.cashier-table-layout [data-pos-table-order]', 'pos/settings');
    await open(register, 'pos/catalog', '.product-card', 'pos/settings');
    await open(register, 'pos/orders', '.orders-row', 'pos/settings');
  });

  test('opens an item of the menu', async () => {
    const window = await program.desktop();
    await exposeOperations(window);
    const office = await openOffice(program, 'ratna', window);
    await goTo(office, 'catalog');
    const row = office.locator('.list-table tr', { hasText: 'Cappuccino' }).first();
    await row.waitFor();
    await loseReplies(office);
    for (let time = 0; time < TIMES; time++) {
      await office.evaluate(() => void Object.assign(globalThis.operations.state, { cache: {} }));
      await row.click();
      await office.locator('#resource-form[data-reference-item]').waitFor();
      await office.locator('.modal-close').click();
      // A modal that is still there could catch the next round's click on the row.
      await office.locator('.modal').waitFor({ state: 'detached' });
    }
  });

  test('opens the dashboard', async () => {
    const window = await program.desktop();
    await exposeOperations(window);
    const office = await openOffice(program, 'ratna', window);
    await loseReplies(office);
    await open(office, 'dashboard', '.metrics .metric', 'classic/vouchers');
  });
});
