/*
 * Follows the stock of one ingredient through a purchase, a sale, a loss and a withdrawn document,
 * and compares the amount in the library after the steps that change it. Each figure builds on the
 * one before, so the steps cannot be reordered or left out. Most of it is done in the office; the
 * sale goes directly to the service. Amounts are typed and shown with a comma for decimals and a
 * dot for thousands.
 */
import assert from 'node:assert/strict';
import { readFile } from 'node:fs/promises';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { askService, serviceRows } from './register';

describe('what a kitchen has', () => {
  const program = useProgram();
  // A spreadsheet would take it for a formula.
  const milk = '=Susu';
  // `first` is needed because several notices may stand at once, and a locator that matches more
  // than one element would throw.
  const told = (page: Page, text: string) => page.locator('.toast', { hasText: text }).first().waitFor();
  const row = (page: Page, text: string) => page.locator('tr[data-row]', { hasText: text }).first();

  async function startDocument(page: Page, view: string, quantity: string): Promise<void> {
    await goTo(page, `classic/${view}`);
    await page.locator('.stock-documents').waitFor();
    await page.click('[data-add]');
    await page.selectOption('[name="ingredient-0"]', { label: milk });
    await page.fill('[name="quantity-0"]', quantity);
  }

  // `exact` matters here, since 12,125 is also the end of 1.512,125 and would be found in it.
  async function leftInLibrary(page: Page, amount: string): Promise<void> {
    await goTo(page, 'classic/ingredient-library');
    await row(page, milk).getByText(amount, { exact: true }).waitFor();
  }

  test('is what was bought, less what was sold and lost, to the drop', async () => {
    const page = await openOffice(program, 'ratna');
    await goTo(page, 'classic/ingredient-library');
    await page.click('[data-add]');
    await page.fill('.modal [name="name"]', milk);
    await page.selectOption('.modal [name="unit_id"]', { label: 'Liter (l)' });
    await page.fill('.modal [name="initial_quantity"]', '12,125');
    await Promise.all([told(page, 'Ingredient saved.'), page.click('.modal [type="submit"]')]);

    const documents = '/api/ingredient-workspace/documents';
    // The sandbox may already hold documents, so the check below counts from this number.
    const before = (await serviceRows(program, documents)).length;
    // Typed as the lists write it.
    await startDocument(page, 'ingredient-in', '1.500');
    await page.fill('[name="cost-0"]', '18.000');
    // The total shows how the typed text was read: 1500 litres at 18000 each make 27000000. Read
    // as 1.5 litres it would be 27000.
    await page.locator('.line-sums', { hasText: 'Total: Rp27.000.000' }).waitFor();
    // The document is saved but its reply is lost, and the next two reads of the list fail as
    // well, so the page cannot find out what happened. It shows a failure, and finishing again
    // must not save a second document.
    program.sandbox.addFault({ match: `^POST ${documents}$`, cut: 'after', times: 1 });
    program.sandbox.addFault({ match: `^GET ${documents}$`, cut: 'before', times: 2 });
    const finish = page.locator('.modal [type="submit"].primary');
    await finish.click();
    await page.locator('.modal .form-failure:not([hidden])').waitFor();
    await Promise.all([told(page, 'Stock document finished.'), finish.click()]);
    assert.equal((await serviceRows(program, documents)).length, before + 1);
    // 12.125 from the start and 1500 bought make 1512.125.
    await leftInLibrary(page, '1.512,125');
    await row(page, milk).click();
    // The initial quantity is kept apart from the current stock, so the purchase leaves it at
    // 12,125.
    assert.equal(await page.locator('.modal [name="initial_quantity"]').inputValue(), '12,125');

    await goTo(page, 'classic/ingredient-ratio');
    await row(page, 'Caffè Latte').click();
    await page.click('[data-add-line="base"]');
    const line = page.locator('.ratio-lines .sheet-row').last();
    await line.locator('select').selectOption({ label: milk });
    // Each latte takes 0.2 litres, so the ten ordered below use up 2.
    await line.locator('input').fill('0,2');
    await Promise.all([told(page, 'Ingredient ratios saved.'), page.click('.modal [type="submit"]')]);
    const items = await serviceRows<{ id: number; name: string }>(program, '/api/resources/items');
    const latte = { item_id: items.find(({ name }) => name === 'Caffè Latte')!.id, quantity: 10 };
    const lines = [{ ...latte, variant_ids: [], toppings: [], combo_selections: [] }];
    const asked = { store_id: 1, channel: 'dine_in', sales_type_id: 1, lines };
    const order = await askService<Order>(program, 'POST', '/api/orders', asked);
    // Pays exactly what the service says is still open, so the order is settled in full.
    const payment = { method_key: 'cash', amount: order.outstanding };
    await askService(program, 'POST', `/api/orders/${order.id}/payments`, payment);

    // Here the dot stands for decimals, because no group of three digits follows it. This view
    // takes stock away: 1512.125 less 2 sold and 0.3 lost leaves 1509.825.
    await startDocument(page, 'ingredient-profit', '0.3');
    await finish.click();
    // The notice of the document before it may still stand there.
    await finish.waitFor({ state: 'detached' });
    await leftInLibrary(page, '1.509,825');
    // The wait starts before the click, or a quick download could be missed.
    const download = page.waitForEvent('download');
    await page.click('[data-export]');
    const file = await readFile(await (await download).path(), 'utf8');
    // The apostrophe in front keeps a spreadsheet from reading the name as a formula. Amounts are
    // written with a plain decimal dot here, unlike on the page.
    assert.match(file, /"'=Susu","","Uncategorised","l","18000","1509\.825"/);

    await goTo(page, 'classic/ingredient-profit');
    await page.locator('.stock-documents tr[data-row]').first().click();
    await page.click('[data-withdraw]');
    await Promise.all([told(page, 'Document withdrawn.'), page.click('[data-answer="yes"]')]);
    // Withdrawing the loss gives its 0.3 back: 1509.825 becomes 1510.125, while the sale still
    // counts.
    await leftInLibrary(page, '1.510,125');
  });
});
