/*
 * Creates a role and an employee in the office, and then looks at a register through that
 * employee's eyes. `offeredTo` signs in afresh each time it is called, so the two calls show what
 * the role allowed before and after it was changed. The office page stays open throughout and is
 * shared through `before`.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { useProgram } from './program';

describe('the staff of an outlet', () => {
  const program = useProgram();
  let office: Page;
  before(async () => {
    office = await openOffice(program, 'ratna');
  });
  // Has to be started together with the click that causes the notice, as the tests do with
  // `Promise.all`, because a notice may vanish again.
  const saved = (text: string) => office.locator('.toast', { hasText: text }).waitFor();

  test('somebody new can do exactly what their role allows, from the next sign-in on', async () => {
    await goTo(office, 'classic/roles');
    await office.getByText('Add role').click();
    await office.fill('.modal [name="name"]', 'Pelayan teras');
    await office.getByText('Use waiter permissions').click();
    await Promise.all([saved('Role saved.'), office.getByText('Save role').click()]);

    await goTo(office, 'classic/employees');
    await office.locator('[data-new-employee]').click();
    const password = 'teras-2026';
    const fields = { first_name: 'Putu', last_name: 'Segara', email: 'putu@kopinusantara.example' };
    // The keys are the names of the form's inputs; the password goes in twice, as its own
    // confirmation.
    for (const [name, value] of Object.entries({ ...fields, password, confirm_password: password }))
      await office.fill(`.modal [name="${name}"]`, value);
    await office.selectOption('.modal [name="role_profile_id"]', { label: 'Pelayan teras' });
    await office.click('.modal [type="submit"]');
    // The PIN has to be read before `[data-done]` closes the view that shows it.
    assert.match(await office.innerText('.shown-pin'), /^\d{4}$/);
    await office.click('[data-done]');

    // With the waiter's permissions this person can send an order but is not offered payment.
    assert.deepEqual(await offeredTo(fields.email, password), { order: 1, pay: 0 });
    await goTo(office, 'classic/roles');
    await office.locator('tr', { hasText: 'Pelayan teras' }).getByText('Manage').click();
    await office.getByLabel('Create payments').first().check();
    await Promise.all([saved('Role saved.'), office.getByText('Save role').click()]);
    // The account itself was not touched: the changed role alone adds payment at the next sign-in.
    assert.deepEqual(await offeredTo(fields.email, password), { order: 1, pay: 1 });
  });

  /** The two ways on from a ticket, for somebody who signs in at a register. */
  async function offeredTo(email: string, password: string): Promise<{ order: number; pay: number }> {
    const page = await program.window({ viewport: { width: 1280, height: 800 }, isMobile: true, hasTouch: true });
    // The request shares its cookies with the page, so the register opens signed in and skips the
    // form.
    await page.request.post(`${program.sandbox.browserUrl}/auth/login`, { data: { email, password } });
    await page.goto(`${program.sandbox.browserUrl}/app#pos/catalog`);
    await page.locator('.product-card', { hasText: 'Espresso' }).first().tap();
    // `count` does not wait, so the ticket has to be there first. Otherwise 0 could simply mean
    // that nothing is drawn yet.
    await page.locator('#review-order').waitFor();
    const offered = {
      order: await page.locator('#review-order').count(),
      pay: await page.locator('[data-pos-pay]:visible').count(),
    };
    await page.close();
    return offered;
  }
});
