/*
 * Drives the item list in browser windows against the sandbox: one test lets two managers reorder
 * rows from lists of different age, the other gives a new category to rows ticked on two separate
 * pages. Logging in, choosing an outlet if asked, and waiting for rows come first, so the helpers
 * that find rows by name or by pixel position have something to read. Both tests share one running
 * program, and the second judges by the rows of the service, not by the screen.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Item } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { openCatalogOf, serviceRows } from './register';

describe('the list of items', () => {
  const program = useProgram();

  async function openItems(person: string, page: Page): Promise<Page> {
    const data = { email: `${person}@kopinusantara.example`, password: 'kopi-nusantara' };
    // The request shares its cookies with the page, so the page opened next is already logged in.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#catalog`);
    const outlet = page.locator('[data-login-outlet="1"]');
    // Either the list or a choice of outlet comes up. Waiting for whichever is first matters,
    // since isVisible answers at once and doesn't wait.
    await page.locator('tr[data-row]').or(outlet).first().waitFor();
    if (await outlet.isVisible()) await outlet.click();
    await page.locator('tr[data-row]').first().waitFor();
    return page;
  }
  const row = (page: Page, name: string) => page.locator('tr[data-row]', { hasText: name });
  const names = (page: Page) => page.locator('tr[data-row] .name strong').allTextContents();
  const middleOf = async (page: Page, name: string) => {
    const { x, y, width, height } = (await row(page, name).locator('[data-item-drag]').boundingBox())!;
    return { x: x + width / 2, y: y + height / 2 };
  };

  test('one manager moves a row by mouse; another, whose list is older, by finger: the second move is refused', async () => {
    const desk = await openItems('ratna', await program.desktop());
    const touch = { viewport: { width: 1280, height: 800 }, hasTouch: true };
    const tablet = await openItems('bagus', await program.window(touch));
    const [first] = await names(desk);

    const [from, to] = [await middleOf(desk, 'Espresso'), await middleOf(desk, first!)];
    await desk.mouse.move(from.x, from.y);
    await desk.mouse.down();
    // Ends 12 pixels above the middle of the first row's handle, so that the drop lands before
    // that row and not after it.
    await desk.mouse.move(to.x, to.y - 12, { steps: 4 });
    await desk.mouse.up();
    await desk.getByText('Item order saved.').waitFor();
    assert.deepEqual((await names(desk)).slice(0, 2), ['Espresso', first]);

    const [start, end] = [await middleOf(tablet, 'Caffè Latte'), await middleOf(tablet, first!)];
    const finger = await tablet.context().newCDPSession(tablet);
    const press = (type: 'touchStart' | 'touchMove' | 'touchEnd', y?: number) =>
      finger.send('Input.dispatchTouchEvent', { type, touchPoints: y === undefined ? [] : [{ x: start.x, y }] });
    await press('touchStart', start.y);
    // From 400 to a handle at 112 the goal is 100, and the finger passes 340, 220 and 100.
    for (const part of [0.2, 0.6, 1]) await press('touchMove', start.y + (end.y - 12 - start.y) * part);
    // The wait begins before the finger lifts, so that a short notice isn't missed.
    await Promise.all([tablet.getByText('Item order was not saved.').waitFor(), press('touchEnd')]);
    await tablet.locator('.toast', { hasText: 'Somebody else has changed this order.' }).waitFor();
    // The desk's order is read once, as the goal; the tablet's is read again until it matches.
    await eventually(async () => (await names(tablet)).slice(0, 5), (await names(desk)).slice(0, 5));
    await Promise.all([desk, tablet].map(page => page.context().close()));

    const register = await openCatalogOf(program, 'hendra');
    assert.match((await register.locator('.product-card').first().textContent())!, /Espresso/);
    await register.context().close();
  });

  test('forty items of the first and the third page get a new category in one go', async () => {
    const page = await openItems('ratna', await program.desktop());
    await page.selectOption('[data-filter="pageSize"]', '20');
    await page.check('[data-tick-all]');
    await page.click('[data-page="2"] >> text=Next');
    await page.click('[data-page="3"] >> text=Next');
    await page.check('[data-tick-all]');
    await page.getByText('40 selected').waitFor();
    await page.click('[data-batch-menu]');
    await page.click('[data-batch="category"]');
    await page.selectOption('[name="category_id"]', { label: 'Oleh-Oleh' });
    await page.click('#modal-root [type="submit"]');
    // Without exact, "40 selected" would match as well, because it contains "0 selected".
    await page.getByText('0 selected', { exact: true }).waitFor();

    const [items, categories] = await Promise.all([
      serviceRows<Item>(program, '/api/resources/items'),
      serviceRows<{ id: number; name: string }>(program, '/api/resources/categories'),
    ]);
    const { id } = categories.find(({ name }) => name === 'Oleh-Oleh')!;
    // With 20 rows to a page, the first page is 0 to 19 and the third is 40 to 59.
    const changed = [...items.slice(0, 20), ...items.slice(40, 60)];
    assert.ok(changed.every(item => item.category_id === id));
    assert.ok(items.slice(20, 40).some(item => item.category_id !== id));
  });
});
