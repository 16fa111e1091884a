/*
 * Plays a barcode scanner as a burst of keys on a desktop page and compares the ticket with the
 * expected counts. `scan` sends its keys without a pause, while typing by hand is played with held
 * keys, and the page has to tell the two apart. The first test scans from different places of
 * focus and into an open editor; the second tries an unknown code and slow typing.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { exposeOperations } from './register';

/**
 * The tests rely on a difference: water and crisps go straight onto the ticket, while the beans
 * open the editor first.
 */
const [WATER, BEANS, CRISPS] = ['2000000000671', '2000000000749', '2000000000787'] as const;

/** A scanner doesn't wait for the page. */
async function scan(page: Page, code: string): Promise<void> {
  // Sends the keys in order without waiting for one to be handled before the next. A code of 13
  // digits and Enter makes 28 events.
  await Promise.all([...code, 'Enter'].flatMap(key => [page.keyboard.down(key), page.keyboard.up(key)]));
}

describe('a scanner at a PC', () => {
  const program = useProgram();

  async function openCatalog(person: string): Promise<Page> {
    const page = await program.desktop();
    await exposeOperations(page);
    await openOffice(program, person, page);
    await goTo(page, 'pos/catalog');
    await page.locator('.product-card').first().waitFor();
    return page;
  }

  /** How many of each product the ticket has. */
  const ticket = (page: Page) =>
    page.evaluate(() => {
      const counts: Record<string, number> = {};
      // A product may stand on several lines, so quantities are added up by name.
      for (const { name, quantity } of globalThis.operations.state.cart) counts[name] = (counts[name] ?? 0) + quantity;
      return counts;
    });

  test('each scan lands on the ticket once, wherever the focus is, or is refused with a word', async () => {
    const page = await openCatalog('sari');
    const search = page.locator('#pos-search');
    const water = page.locator('.ticket-line', { hasText: 'Air Mineral' });
    const mineral = async () => {
      const others = page.locator('.product-card', { hasNotText: 'Mineral' });
      await search.fill('mineral');
      // Until the other products have gone, the click below would match more than one card, which
      // Playwright refuses.
      await others.first().waitFor({ state: 'detached' });
      await page.locator('.product-card').click();
    };
    // `adds` is what getting to the place does to the water by itself: the plus adds one and the
    // minus takes one off.
    const places: [name: string, go: () => Promise<unknown>, adds?: number][] = [
      ['nowhere', () => page.evaluate(() => (document.activeElement as HTMLElement).blur())],
      ['a product', mineral, 1],
      ['a category', () => page.locator('[data-pos-category="all"]').click()],
      ["a line's plus", () => water.locator('[data-cart-inc]').first().click(), 1],
      ["a line's minus", () => water.locator('[data-cart-dec]').first().click(), -1],
      ['the search', () => search.click()],
      ['a search that goes on', () => search.fill('air')],
    ];
    const expected = { 'Air Mineral': 0, 'Keripik Tempe': 0 };
    // One round brings 7 water by scans and 1 + 1 - 1 by clicks, so three rounds end at 24 water
    // and 21 crisps.
    for (let round = 0; round < 3; round++)
      for (const [place, go, adds = 0] of places) {
        await search.fill('');
        await go();
        // The scanned digits mustn't stay in the search, and a text such as "air" must survive the
        // scan.
        const before = await search.inputValue();
        for (const code of [CRISPS, WATER]) await scan(page, code);
        expected['Air Mineral'] += 1 + adds;
        expected['Keripik Tempe'] += 1;
        assert.deepEqual(await ticket(page), expected, `from ${place}`);
        assert.equal(await search.inputValue(), before);
      }

    await scan(page, BEANS);
    const editor = page.locator('#cashier-product-editor');
    await editor.waitFor();
    const quantity = editor.locator('[name="quantity"]');
    for (const focused of [editor.locator('[data-step="1"]'), quantity, editor.locator('[data-part="add"]')]) {
      // Removes the old toasts, so that the wait below can't be met by the message from the scan
      // before.
      await page.locator('.toast').evaluateAll(toasts => toasts.map(toast => toast.remove()));
      await focused.focus();
      await scan(page, CRISPS);
      await page.getByText('Finish or close the current item before scanning another barcode.').waitFor();
      // Neither the digits nor Enter may have changed the quantity, even when its field has the
      // focus.
      assert.equal(await quantity.inputValue(), '1');
    }
    await editor.locator('[data-editor-close]').first().click();
    await scan(page, CRISPS);
    expected['Keripik Tempe'] += 1;
    // The beans are missing from `expected`, so this also shows that closing the editor has added
    // nothing.
    assert.deepEqual(await ticket(page), expected);
  });

  test('a code with an N in it opens nothing, and what is typed by hand stays', async () => {
    const page = await openCatalog('ratna');
    await scan(page, 'N20N67');
    await page.getByText('No item matches this barcode.').waitFor();
    assert.match(page.url(), /#pos\/catalog$/);
    await page.locator('#pos-search').click();
    // Each key is held for 60 ms, so this counts as typing. The code stays in the search, and
    // Enter adds one water.
    for (const key of WATER) await page.keyboard.press(key, { delay: 60 });
    await page.keyboard.press('Enter');
    await eventually(() => ticket(page), { 'Air Mineral': 1 });
    await page.locator('.ticket-line-name', { hasText: 'Air Mineral' }).click();
    const quantity = page.locator('[name="quantity"]');
    await quantity.click();
    for (const key of '12') await page.keyboard.press(key, { delay: 40 });
    await page.keyboard.press('Enter');
    // The typed 12 replaces the 1 in the field, and Enter saves it to the line.
    await eventually(() => ticket(page), { 'Air Mineral': 12 });
  });
});
