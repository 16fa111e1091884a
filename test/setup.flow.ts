/*
 * Sets up a business in the back office, with a large menu from a workbook and a new outlet, and
 * then tries help and Escape around payment on a register. The stored records are read from the
 * service, so that the page's own messages are not the only proof. The first two tests share the
 * office page, and the last one sells an item from the import, so the import has to run before it.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Item, Store } from '../src/shared/records';
import { type Cell, checkWorkbook, goTo, openOffice } from './office';
import { useProgram } from './program';
import { openCatalogOf, searchProducts, serviceRows } from './register';

describe('setting up a business', () => {
  const program = useProgram();
  let office: Page;
  before(async () => {
    office = await openOffice(program, 'ratna');
  });

  const items = () => serviceRows<Item>(program, '/api/resources/items');
  // Only names with this prefix are counted, so the items the business had before don't matter.
  const imported = async () => (await items()).filter(({ name }) => name.startsWith('Impor ')).length;

  test('a menu of a thousand items comes from a workbook, all of it or nothing, and once', async () => {
    // The two spreads make one row of nine cells. Index 1 holds the code, 3 the category and 5 the
    // price, which are the cells spoiled below.
    const rows = Array.from({ length: 1000 }, (_, index): Cell[] => [
      ...[`Impor ${index + 1}`, `IMP-${index + 1}`, null, 'Kopi', null],
      ...[10_000 + index, null, null, 'Yes'],
    ]);
    // Each row is copied as well, or the mistakes would end up in the rows that are imported
    // later.
    const wrong = rows.map(cells => [...cells]);
    // Index 9 is reported as row 11: one more for counting from 1, and one for the heading.
    wrong[9]![5] = 'abc';
    wrong[19]![3] = 'Tidak Ada';
    // IMP-5 already belongs to index 4, so the repeated code is reported at the later row, 31.
    wrong[29]![1] = 'IMP-5';

    await goTo(office, 'catalog');
    await office.click('[data-action="import-catalog"]');
    await checkWorkbook(office, wrong);
    // Reading all texts at once does not wait, so the third issue has to be there first.
    await office.locator('.import-issues li').nth(2).waitFor();
    assert.deepEqual(await office.locator('.import-issues strong').allTextContents(), [
      'Menu items · row 11 · General price',
      'Menu items · row 21 · Category',
      'Menu items · row 31 · Code / SKU',
    ]);
    // The 997 good rows must not have gone in either.
    assert.equal(await imported(), 0);

    await checkWorkbook(office, rows);
    await office.getByText('1000 new · 0 updated · 1000 linked').waitFor();
    assert.equal(await imported(), 0);
    // The import is carried out but its reply is lost. Checking the same workbook again then finds
    // all 1000 as updates, and the count stays 1000 instead of doubling.
    program.sandbox.addFault({ match: '^POST /api/menu-import/items/.*/commit$', cut: 'after', times: 1 });
    await office.click('[data-import="commit"]');
    await office.getByText('It may be imported already.').waitFor();
    await office.click('[data-import="validate"]');
    await office.getByText('0 new · 1000 updated · 1000 linked').waitFor();
    assert.equal(await imported(), 1000);
    await office.click('[data-import="cancel"]');
    // The dot separates thousands: 1080 records, of which 80 are not from the workbook.
    await office.getByText('1.080 records').waitFor();
  });

  test('an outlet in Makassar has its clock, and its place from the map', async () => {
    await goTo(office, 'classic/outlets');
    await office.click('[data-new-resource="stores"]');
    const form = office.locator('#resource-form');
    await form.locator('[name="name"]').fill('Losari');
    await form.locator('[name="timezone"]').fill('Asia/Makassar');
    await form.getByText('WITA · UTC+8').waitFor();
    await office.check('[name="attendance_enabled"]');
    await office.click('#save-resource');
    // Attendance needs a place, so the first save is refused and marks the empty latitude.
    await office.locator('[name="attendance_latitude"][aria-invalid]').waitFor();
    await office.locator('.leaflet-tile-loaded').first().waitFor();
    await office.click('#outlet-location-map');
    await office.locator('.map-pin').waitFor();
    // The position depends on where the click met the map, so it is read from the form and not
    // written down here.
    const latitude = Number(await office.inputValue('[name="attendance_latitude"]'));
    await office.click('#save-resource');
    await form.waitFor({ state: 'detached' });
    await office.reload();
    // Options of a closed list don't count as visible, so being attached is enough.
    await office.locator('#store-switcher option', { hasText: 'Losari' }).waitFor({ state: 'attached' });
    const losari = (await serviceRows<Store>(program, '/api/resources/stores')).find(({ name }) => name === 'Losari')!;
    assert.deepEqual([losari.timezone, losari.attendance_latitude], ['Asia/Makassar', latitude]);
  });

  test('asked what it does, "Pay" takes no money; Escape closes what lies on top', async () => {
    const register = await openCatalogOf(program, 'sari');
    await searchProducts(register, 'Impor 500');
    await register.locator('.product-card', { hasText: 'Impor 500' }).first().tap();
    await register.getByRole('button', { name: 'Add to order' }).tap();
    await register.locator('.ticket-line-name', { hasText: 'Impor 500' }).waitFor();
    const pay = register.getByRole('button', { name: /^Pay/ });
    // With nothing focused, F1 leads to the button for picking an element; further down, F1 on a
    // focused button explains that one directly.
    await register.evaluate(() => (document.activeElement as HTMLElement | null)?.blur());
    await register.keyboard.press('F1');
    await register.click('[data-help-inspect]');
    await pay.tap();
    await register.locator('.help-popover').waitFor();
    assert.ok(!(await register.locator('#payment-form').isVisible()));
    await register.keyboard.press('Escape');
    await register.locator('.help-popover').waitFor({ state: 'detached' });

    await pay.tap();
    await register.locator('#payment-form').waitFor();
    await register.locator('#payment-form button:enabled').first().focus();
    await register.keyboard.press('F1');
    await register.locator('.help-popover').waitFor();
    // The first Escape may close only the help, and the payment form below it goes with the
    // second.
    await register.keyboard.press('Escape');
    await register.locator('.help-popover').waitFor({ state: 'detached' });
    assert.ok(await register.locator('#payment-form').isVisible());
    await register.keyboard.press('Escape');
    await register.locator('#payment-form').waitFor({ state: 'detached' });
  });
});
