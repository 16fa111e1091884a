/*
 * These tests use the office pages for categories, toppings and variants, and then ask the service
 * whether the change was really stored. They share one page that is opened before the first test,
 * so each begins by going to its own list through the navigation. Confirmations are awaited
 * together with the press that causes them.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Category, Topping, Variant } from '../src/shared/records';
import { openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService, serviceRows } from './register';

describe('what orders and groups the menu', () => {
  const program = useProgram();
  let page: Page;
  before(async () => {
    page = await openOffice(program, 'ratna');
  });
  const showList = (name: string) => page.locator('.main-nav a', { hasText: name }).first().click();
  // Start this wait together with the press, in one `Promise.all`. A toast that comes and goes
  // before anyone waits would be missed.
  const saved = (text: string) => page.locator('.toast', { hasText: text }).waitFor();

  test('categories move among their siblings, and stay there', async () => {
    await showList('Categories');
    await page.click('[data-expand]');
    // Rows with an empty parent id are top categories, so these are the first two children. Both
    // locators go by position and would point at other rows after the move, which is why the name
    // is read before it.
    const [hot, iced] = [0, 1].map(place => page.locator('tbody tr:not([data-category-parent-id=""])').nth(place));
    const name = await iced!.locator('strong').textContent();
    await Promise.all([
      page.getByText('Category order saved.').waitFor(),
      hot!.locator('[data-item-drag]').press('ArrowDown'),
    ]);
    const rows = await serviceRows<Category>(program, '/api/resources/categories');
    // The first row with a parent must now be the one that stood second, so the list's order comes
    // from the service and not just from the page.
    assert.equal(rows.find(({ parent_category_id }) => parent_category_id)!.name, name);
  });

  test('a topping gets a category that its form has made', async () => {
    await showList('Toppings');
    await page.click('.modifiers [data-edit-resource]');
    await page.click('.topping-category-field summary');
    await page.fill('[data-new-category]', 'Sirup');
    await Promise.all([saved('Topping category created and selected.'), page.press('[data-new-category]', 'Enter')]);
    await Promise.all([saved('Topping saved.'), page.click('#save-resource')]);
    await page.locator('.modifier-groups [data-group]', { hasText: 'Sirup' }).click();
    // The category is new, so the topping that was just saved is the only one its group can show.
    await eventually(() => page.locator('.modifiers [data-modifier-id]').count(), 1);
    const toppings = await serviceRows<Topping>(program, '/api/resources/toppings');
    assert.ok(toppings[0]!.category_id);
  });

  test('a shared variant changes on all its items, unless somebody else was quicker', async () => {
    const variants = async (name: string) =>
      (await serviceRows<Variant>(program, '/api/resources/variants')).filter(variant => variant.name === name);
    // The number is taken before the renaming. Afterwards just as many variants must carry the new
    // name, so none of the items was left out.
    const count = (await variants('Less sugar')).length;
    const open = (name: string) =>
      page.locator('.modifiers .person', { has: page.getByText(name, { exact: true }) }).click();
    await showList('Variants');
    await open('Less sugar');
    await page.fill('#dialog-form [name="name"]', 'Sedikit gula');
    await Promise.all([saved('Variant saved.'), page.click('.modal [type="submit"]')]);
    assert.equal((await variants('Sedikit gula')).length, count);

    await open('Sedikit gula');
    await page.locator('#dialog-form').waitFor();
    // From here to the request the dialog stays open with the values it was opened with, while the
    // service's rows change behind it.
    const [first] = (await variants('Sedikit gula')) as [Variant];
    const beside = (await serviceRows<Variant>(program, '/api/resources/variants')).filter(
      ({ item_id }) => item_id === first.item_id,
    );
    // Only the sku changes: `A1` becomes `A1-2`, and a missing one becomes `-2`. The names stay,
    // so the refusal below cannot come from a clash over the name.
    const changed = beside.map(({ id, name, sku }) => ({ id, name, sku: `${sku ?? ''}-2` }));
    await askService(program, 'PUT', `/api/items/${first.item_id}/variants`, { variants: changed });
    await page.fill('#dialog-form [name="name"]', 'Hampir tanpa gula');
    await page.click('.modal [type="submit"]');
    await page.locator('.form-failure', { hasText: 'Somebody else has changed this variant.' }).waitFor();
    // The refusal must leave the typed name in the form, so the user does not lose it.
    assert.equal(await page.inputValue('#dialog-form [name="name"]'), 'Hampir tanpa gula');
  });
});
