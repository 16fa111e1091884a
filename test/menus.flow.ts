/*
 * Builds a combo and a lunch menu in the owner's office pages, then checks what was stored by
 * asking the service; the combo is also put on a ticket at a register. Both tests share one page,
 * signed in beforehand, and move it by changing the hash. Each goes through the form first and
 * reads the saved record afterwards, since the id or the stored prices exist only then.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import type { Combo, SalesType } from '../src/shared/records';
import { chooseItems } from './office';
import { useProgram } from './program';
import { askService, openCatalogOf, searchProducts, serviceRows } from './register';

describe('what an owner puts together is sold by the register', () => {
  const program = useProgram();
  let page: Page;
  before(async () => {
    page = await program.desktop();
    const data = { email: 'ratna@kopinusantara.example', password: 'kopi-nusantara' };
    // Requests made through the page share its cookies, so this signs the page in without the
    // login form. It has to come before the app is opened.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data });
    await page.goto(`${program.sandbox.browserUrl}/app#dashboard`);
    await page.locator('[data-login-outlet="1"]').click();
    await page.locator('#main-content h1').waitFor();
  });
  const goTo = (address: string) =>
    page.evaluate(hash => {
      // Changing the hash alone keeps the loaded app and its session. The callback runs in the
      // page, so the address has to be handed over as an argument.
      location.hash = hash;
    }, address);
  const layer = (selector: string) => page.locator(`.layer ${selector}`);

  test('a combo of rice for everybody and one of three drinks, the juice at 5.000 more', async () => {
    await goTo('catalog');
    await page.click('[data-open-tab="combos"]');
    await page.locator('[data-new-resource="combos"]').first().click();
    await page.fill('#resource-form [name="name"]', 'Paket Hujan');
    await page.click('[data-combo-key="add:0"]');
    await chooseItems(page, 'Nasi Goreng Kampung');
    await page.click('[data-combo-key="new"]');
    await layer('[name="group_name"]').fill('Minuman');
    await layer('[type="submit"]').click();
    await chooseItems(page, 'Teh Tarik', 'Es Teh Leci', 'Es Jeruk Peras');
    // The press puts the focus in the price cell, and the typing that follows goes to whatever has
    // the focus.
    await page.locator('[data-entry]', { hasText: 'Es Jeruk Peras' }).locator('[data-entry-price]').click();
    await page.keyboard.type('5.000');
    // Forgotten, the price would be nothing.
    await page.click('#save-resource');
    await page.locator('.combo-prices .field-error', { hasText: 'Fill in this field.' }).waitFor();
    // The dot groups thousands: 40.000 for the combo and 5.000 more for the juice make the
    // Rp45.000 expected on the ticket.
    await page.fill('#resource-form [name="sell_price"]', '40.000');
    await Promise.all([page.locator('.toast', { hasText: 'Combo saved.' }).waitFor(), page.click('#save-resource')]);

    const combos = await serviceRows<Combo>(program, '/api/resources/combos');
    const { id } = combos.find(({ name }) => name === 'Paket Hujan')!;
    // One rice and three drinks.
    assert.equal((await askService<object[]>(program, 'GET', `/api/combos/${id}/items`)).length, 4);
    const register = await openCatalogOf(program, 'hendra');
    await searchProducts(register, 'Paket Hujan');
    await register.locator('.product-card', { hasText: 'Paket Hujan' }).tap();
    const builder = register.getByRole('dialog', { name: 'Paket Hujan' });
    // The drink is the only choice made here; the rice, alone in its group, must not hold up the
    // confirmation.
    await builder.locator('.combo-tile', { hasText: 'Es Jeruk Peras' }).tap();
    await builder.getByRole('button', { name: 'Confirm' }).tap();
    await register.locator('.ticket-line-price', { hasText: 'Rp45.000' }).waitFor();
    await register.context().close();
  });

  test('a lunch menu takes 10 % off, keeps its hours, and tells the register of an own price', async () => {
    await goTo('classic/multi-menus');
    await page.click('[data-menu-new]');
    const field = (name: string) => page.locator(`#multi-menu-form [name="${name}"]`);
    await field('name').fill('Makan Siang');
    await field('parent_sales_type_id').selectOption({ label: 'Dine In' });
    await field('start_time').fill('11:00');
    await field('end_time').fill('14:00');
    await field('general_adjustment_percent').fill('-10');
    await page.click('[data-menu-items]');
    // Ticked before the search narrows the list, so that the whole catalogue is assigned and not
    // just the croissants.
    await layer('[data-select-all]').check();
    await layer('[data-search="name"]').fill('Croissant');
    // The same cell is filled twice. The second price must replace the first, which is why the
    // stored menu is expected to hold 12.500 and no trace of 9.000.
    for (const price of ['9.000', '12.500']) {
      await layer('[data-tier="general"]').first().click();
      await page.keyboard.type(price);
    }
    await layer('[type="submit"]').click();
    // The back-reference asks for the same number on both sides: "24 / 24" passes, "1 / 24" does
    // not.
    await page.locator('[data-assigned]', { hasText: /^(\d+) \/ \1$/ }).waitFor();
    await Promise.all([
      page.locator('.toast', { hasText: 'Multi-menu saved.' }).waitFor(),
      page.locator('.modal [type="submit"]').click(),
    ]);
    await page.locator('tr', { hasText: 'Makan Siang' }).getByText('11:00–14:00').waitFor();

    const types = await serviceRows<SalesType>(program, '/api/sales-types');
    const menu = types.find(({ name }) => name === 'Makan Siang')!;
    const { general_adjustment_percent, all_items, items } = menu.multi_menu!;
    assert.deepEqual([menu.channel, general_adjustment_percent, all_items], ['dine_in', -10, false]);
    // An own price may sit on an item or on one of its choices, so both are laid out in one list.
    // Entries with a null, missing or zero price drop out, which leaves those that differ from the
    // general 10 %.
    const priced = items!.flatMap(item => [item, ...(item.choices ?? [])]).filter(({ general_price }) => general_price);
    assert.deepEqual(
      priced.map(({ general_price }) => general_price),
      [12_500],
    );
  });
});
