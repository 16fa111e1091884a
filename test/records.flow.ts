/*
 * Works through the back office's lists and forms in a browser and compares the outcome with what
 * the service holds. All tests but the last use one page, opened once for `ratna`, so each goes to
 * its own screen first and finds what earlier tests saved. The small helpers reach buttons and
 * fields by their data attributes and names, and `saved` waits for the toast. Faults set on the
 * sandbox make the service refuse a request or lose its answer at a chosen moment.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo as open, openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService, serviceRows } from './register';

/**
 * The fields of several kinds of records in one shape. Those a kind may lack are optional: points
 * belong to members, a picture to ingredients.
 */
interface Row {
  id: number;
  name: string;
  email?: string;
  points_balance?: number;
  image_url?: string;
}

describe('records of the back office', () => {
  const program = useProgram();
  let page: Page;
  before(async () => {
    page = await openOffice(program, 'ratna');
  });

  // The default for `on` is read at each call, so it is the page that `before` has opened by then.
  const goTo = (address: string, on = page) => open(on, address);
  const add = (type: string) => page.locator(`[data-new-resource="${type}"]`).first().click();
  const edit = (type: string, id: number) => page.click(`[data-edit-resource="${type}"][data-id="${id}"]`);
  const field = (name: string) => page.locator(`#resource-form [name="${name}"]`);
  const save = () => page.click('#save-resource');
  const saved = (text: string) => page.locator('.toast', { hasText: text }).waitFor();

  test('a supplier that is refused, then saved without an answer, is there once with all that was typed', async () => {
    await goTo('classic/tracking-suppliers');
    await add('suppliers');
    await field('name').fill('Toko Biji Kopi Toraja');
    await field('province').fill('Sulawesi Selatan');
    const cities = page.locator('#city-options option');
    const offered = () => cities.evaluateAll(all => all.map(city => (city as HTMLOptionElement).value));
    // The cities offered follow from the province that was just typed.
    await eventually(offered, ['Makassar', 'Parepare', 'Palopo']);
    const request = '^POST /api/resources/suppliers$';
    // Both faults match the same request and serve once each, in this order: the first save is
    // refused, the second is carried out but its answer is lost.
    program.sandbox.addFault({ match: request, times: 1, fail: { status: 422, message: 'This code is taken.' } });
    program.sandbox.addFault({ match: request, times: 1, cut: 'after' });
    await save();
    await page.locator('.form-failure', { hasText: 'This code is taken.' }).waitFor();
    // A refusal must leave the form open with what was typed, since the second save sends it
    // again.
    assert.equal(await field('name').inputValue(), 'Toko Biji Kopi Toraja');
    // The wait for the toast starts before the click, so a toast that shows only briefly is not
    // missed.
    await Promise.all([saved('Supplier saved.'), save()]);
    const suppliers = await serviceRows<Row>(program, '/api/resources/suppliers');
    // The service had already stored the supplier when its answer was lost. Trying again must not
    // add a second one.
    assert.equal(suppliers.filter(({ name }) => name === 'Toko Biji Kopi Toraja').length, 1);
  });

  test("a member's address is mended while she is given points", async () => {
    await goTo('classic/member-management');
    await edit('members', 1);
    await field('email').fill('anjani@contoh.example');
    // Read while the form is open and before the gift, to have the balance that the form was
    // opened with. The first row is taken to be member 1.
    const [member] = await serviceRows<Row>(program, '/api/resources/members');
    await askService(program, 'POST', '/api/members/1/gifts', { type: 'points', points: 100 });
    await Promise.all([saved('Member saved.'), save()]);
    const [after] = await serviceRows<Row>(program, '/api/resources/members');
    // With 20 points before, 120 are expected. A form that sent back its old balance along with
    // the address would wipe out the gift.
    assert.deepEqual([after!.email, after!.points_balance], ['anjani@contoh.example', member!.points_balance! + 100]);
  });

  test('one that is deleted without an answer is gone with the next press', async () => {
    // Playwright dismisses dialogs unless somebody listens, and the deletion would then be called
    // off. The listener stays on the shared page for the tests that follow.
    page.on('dialog', dialog => dialog.accept());
    const { id } = await askService<Row>(program, 'POST', '/api/resources/suppliers', { name: 'Pemasok lama' });
    await goTo('classic/tracking-suppliers');
    // The supplier was added directly at the service, so the list is loaded afresh to show it.
    await page.reload();
    const remove = page.locator(`[data-delete-resource="suppliers"][data-id="${id}"]`);
    await remove.waitFor();
    program.sandbox.addFault({ match: `^DELETE /api/resources/suppliers/${id}$`, times: 1, cut: 'after' });
    // This one has no limit of times. As long as the list cannot be read again, the page cannot
    // find out that the supplier is gone, and the row stays for a second press.
    program.sandbox.addFault({ match: '^GET /api/resources/suppliers', cut: 'before' });
    await remove.click();
    await saved('cannot be reached');
    // The page has to be done with its failed reading first. One still under way when the faults
    // are lifted could remove the row before the second press.
    await page.locator('#main-content[aria-busy="false"]').waitFor();
    program.sandbox.clearFaults();
    // This deletes something that the service no longer has, which must count as done and not as a
    // failure.
    await remove.click();
    await remove.waitFor({ state: 'detached' });
  });

  test('amounts are typed as people write them, and pictures arrive', async () => {
    await goTo('customers');
    await page.click('[data-tab="member-levels"]');
    await add('member-levels');
    await field('name').fill('Berlian');
    // The dots separate thousands. Read as a decimal point, the first would turn twelve and a half
    // million into 12.5.
    await field('minimum_spend').fill('12.500.000');
    await Promise.all([saved('Loyalty Tier saved.'), save()]);
    await page.locator('tr', { hasText: 'Berlian' }).getByText('Rp12.500.000').waitFor();

    // Their list is still to come; any screen opens them with a button like this one.
    await page.evaluate(() => {
      const button = document.createElement('button');
      // These names become `data-edit-resource` and `data-id`, the attributes that `edit` looks
      // for too.
      Object.assign(button.dataset, { editResource: 'ingredients', id: '1' });
      document.getElementById('main-content')!.append(button);
      button.click();
    });
    // A screenshot serves as a real PNG without a file in the project.
    const buffer = await page.screenshot();
    await field('_image').setInputFiles({ name: 'beans.png', mimeType: 'image/png', buffer });
    await Promise.all([saved('Ingredient saved.'), save()]);
    const [beans] = await serviceRows<Row>(program, '/api/resources/ingredients');
    const picture = await page.request.get(`${program.sandbox.browserUrl}${beans!.image_url}`);
    // The picture must come back byte for byte, so a service that scaled or encoded it anew would
    // fail here.
    assert.deepEqual(await picture.body(), buffer);
  });

  test('an item is edited and saved with the keyboard alone, which stays at its place in the list', async () => {
    await goTo('catalog');
    // The focus is known by its label and not by its element, because saving draws the list anew
    // and replaces the button.
    const focused = () => page.evaluate(() => document.activeElement!.getAttribute('aria-label'));
    await page.getByRole('button', { name: 'Edit: Espresso', exact: true }).press('Enter');
    // The caret goes to the end, so that the typing below adds to `Espresso` instead of landing
    // before it.
    await field('name').press('End');
    // As quickly as a person, from whom a form that has only just opened takes no save.
    await page.keyboard.type(' Gayo', { delay: 150 });
    const list = await page.locator('#main-content table').elementHandle();
    await Promise.all([saved('Menu Item saved.'), page.press('#save-resource', 'Enter')]);
    // The old table has to leave the document first; what is checked after this is the new list,
    // where the button carries the new name.
    await page.waitForFunction(table => !table!.isConnected, list);
    await eventually(focused, 'Edit: Espresso Gayo');
    // Pressed on the keyboard and not on a chosen element, so it works only if the focus really is
    // on the button.
    await page.keyboard.press('Enter');
    await eventually(() => field('name').inputValue(), 'Espresso Gayo');
    await page.keyboard.press('Escape');
    await eventually(focused, 'Edit: Espresso Gayo');
  });

  test('every entry of the menu leads to its page', async () => {
    const addresses = await page
      .locator('.main-nav a[href*="#"]')
      .evaluateAll(links => links.map(link => new URL((link as HTMLAnchorElement).href).hash.slice(1)));
    // Addresses that occur twice are visited once, and those of the register, which start with
    // `pos`, are left out.
    const pages = new Set(addresses.filter(address => !address.startsWith('pos')));
    // Without this, a menu that was not found would give an empty set and the loop would pass
    // without visiting anything.
    assert.ok(pages.size > 40);
    for (const address of pages) {
      // The mark is set by hand because the page before has left it at `false`; the wait below
      // would otherwise end before the new page had begun to load.
      await page.locator('#main-content').evaluate(host => host.setAttribute('aria-busy', 'true'));
      await goTo(address);
      await page.locator('#main-content[aria-busy="false"]').waitFor();
      assert.equal(await page.locator('.route-error').count(), 0, address);
    }
  });

  test('whoever may only read suppliers is refused by the service too', async () => {
    const supervisor = await openOffice(program, 'hendra');
    await goTo('classic/tracking-suppliers', supervisor);
    // Counting does not wait, and an empty screen has no button either. So the list has to be
    // there before the missing button means anything.
    await supervisor.getByText('Susu Lembah Hijau').waitFor();
    assert.equal(await supervisor.locator('[data-new-resource]').count(), 0);
    // Sent with this person's session but past the screen, to show that the service itself refuses
    // and does not rely on the hidden button.
    const reply = await supervisor.request.post(`${program.sandbox.browserUrl}/api/resources/suppliers`, {
      data: { name: 'Toko Baru' },
    });
    assert.equal(reply.status(), 403);
  });
});
