/*
 * Takes one new item from an empty back-office form to a ticket on the register, in real browsers.
 * The form is filled section by section and saved twice, because the first save is cut off halfway
 * on purpose. Between the two saves the register must refuse the half-saved item; after them the
 * service must hold one row and the same picture. Selling it at the end brings the prices typed at
 * the start back as a ticket line and its fees.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { openCatalogOf, searchProducts, serviceRows } from './register';

describe('an item from its drawer to the register', () => {
  const program = useProgram();

  test('a coffee with sizes, sugar, an extra, a fee, a recipe, hours and a picture', async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, 'catalog');
    await office.locator('[data-new-resource="items"]').first().click();
    const form = office.locator('#resource-form[data-reference-item]');
    await form.locator('[name="name"]').fill('Es Kopi Aren');
    await form.locator('[name="sell_price"]').fill('22.000');
    await office.getByRole('button', { name: 'Add price' }).click();
    const sizes = form.locator('.catalog-option-row');
    await sizes.nth(0).getByLabel('Variant name').fill('Small');
    await sizes.nth(1).getByLabel('Variant name').fill('Large');
    await sizes.nth(1).getByLabel('General price').fill('27.000');

    const picker = office.locator('.item-picker');
    // Ticks names in the picker, then waits until it is gone. The same locator serves the next
    // section and the fee, so a picker that is still closing could take their clicks. Exact names
    // keep a longer label from matching too.
    const choose = async (section: string, names: string[], apply = 'Yes') => {
      await office.getByRole('button', { name: `Add ${section}` }).click();
      for (const name of names) await picker.getByLabel(name, { exact: true }).check();
      await picker.getByRole('button', { name: apply }).click();
      await picker.waitFor({ state: 'detached' });
    };
    await choose('Variant', ['Less sugar', 'No sugar']);
    await choose('Topping', ['Jelly kopi']);

    await office.getByRole('button', { name: 'Add Extra Fee' }).click();
    await office.getByRole('button', { name: 'Add fee' }).click();
    await picker.locator('[name="name"]').fill('Gelas');
    await picker.getByLabel('Fixed amount').check();
    await picker.locator('[name="value"]').fill('1.000');
    await picker.getByRole('button', { name: 'Yes' }).click();
    await form.locator('.chip', { hasText: 'Gelas' }).waitFor();

    await form.getByRole('switch', { name: 'Automatically On/Off Sale' }).click();
    // Midnight to 23:59, so the item is on sale at practically whatever time the test runs.
    await form.getByLabel('Daily start time').fill('00:00');
    await form.getByLabel('Daily end time').fill('23:59');
    const buffer = await office.screenshot();
    await form.locator('[name="_image"]').setInputFiles({ name: 'coffee.png', mimeType: 'image/png', buffer });
    await form.getByText('Advanced settings', { exact: true }).click();
    await form.locator('.catalog-ingredient-section > summary').click();
    await form.locator('.checklist-row', { hasText: 'Kopi Gayo' }).locator('.recipe-check').check();
    await form.locator('.recipe-qty').first().fill('0.018');

    // The item is there when the network goes, and its sizes aren't.
    program.sandbox.addFault({ match: '^POST /api/resources/options$', times: 1, cut: 'before' });
    await office.getByRole('button', { name: 'Save', exact: true }).click();
    await office.locator('.form-failure:not([hidden])').waitFor();
    const register = await openCatalogOf(program, 'sari');
    await searchProducts(register, 'Es Kopi Aren');
    assert.ok(await register.locator('.product-card', { hasText: 'Es Kopi Aren' }).isDisabled());

    await Promise.all([
      office.locator('.toast', { hasText: 'saved' }).waitFor(),
      office.getByRole('button', { name: 'Save', exact: true }).click(),
    ]);
    const items = await serviceRows<{ id: number; name: string; image_url: string }>(program, '/api/resources/items');
    // A second element would mean that saving again had made the item again instead of completing
    // it.
    const [coffee, second] = items.filter(({ name }) => name === 'Es Kopi Aren');
    assert.equal(second, undefined);
    const picture = await office.request.get(`${program.sandbox.browserUrl}${coffee!.image_url}`);
    assert.deepEqual(await picture.body(), buffer);

    // The register got its catalogue while the sizes were missing, so it has to load again before
    // the item can be tapped.
    await register.reload();
    await register.locator('.cashier-order-setup').waitFor();
    await goTo(register, 'pos/catalog');
    await register.locator('.product-card').first().waitFor();
    await searchProducts(register, 'Es Kopi Aren');
    await register.locator('.product-card', { hasText: 'Es Kopi Aren' }).tap();
    const customize = register.getByRole('region', { name: 'Customize Es Kopi Aren' });
    await customize.waitFor();
    const large = await customize.locator('option', { hasText: 'Large' }).getAttribute('value');
    await customize.locator('select').first().selectOption(large);
    await customize.getByLabel('Less sugar').check();
    // Playwright rejects a locator with several matches here, so this also holds the item to the
    // one topping chosen for it.
    await customize.locator('[data-topping]').check();
    await register.getByRole('button', { name: 'Add to order' }).tap();
    // The line is 27.000 for Large plus the topping, without the cup. The fees below are 1.000 for
    // the cup, 1.600 service on 32.000 and 3.460 tax on 34.600, together 6.060. Service on the cup
    // as well would make it 6.115.
    await register.locator('.ticket-line', { hasText: 'Rp32.000' }).waitFor();
    // The cup, 5% service, and 10% tax on all of it.
    await register.getByText('incl. Rp6.060 fees').waitFor();
  });
});
