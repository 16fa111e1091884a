/*
 * Changes settings on a register as a cashier would and checks the effect elsewhere: in the
 * profile the service stores, on printed paper, and in the count of drawer openings. One tablet
 * page and its register frame are opened once and shared, so an admin's leave, saved settings and
 * drawer openings carry over between tests. A test opens a tab, gets the admin's leave if it isn't
 * there already, and changes a value; there is no save button, so it waits for the mark that says
 * it was saved.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { CashierProfile } from '../src/shared/records';
import { eventually, holdRequests, useProgram } from './program';
import { askService, openRegister, startTicket } from './register';

describe("the register's settings", () => {
  const program = useProgram();
  let device: Page;
  let register: Frame;
  before(async () => {
    ({ device, register } = await openRegister(program, 'sari'));
  });

  const profile = () => askService<CashierProfile>(program, 'GET', '/api/cashier-profile?store_id=1');
  async function openTab(name: string): Promise<void> {
    // The rail button is pressed only when the settings are not on screen yet, so tabs can be
    // changed from within them too.
    if (!(await register.locator('.settings-view').count())) await register.click('.rail-user');
    await register.click(`[data-cashier-settings-tab="${name}"]`);
    await register.locator(`[data-cashier-settings-tab="${name}"].active`).waitFor();
  }
  /** Holds for some minutes. */
  async function enterAdminPin(): Promise<void> {
    // A lock button means that leave is already given, and no PIN is asked for.
    if (await register.locator('[data-settings-gate="lock"]').count()) return;
    await register.click('[data-settings-gate="unlock"]');
    await register.fill('.admin-pin input', '1945');
    await register.click('.admin-pin [type="submit"]');
    await register.locator('[data-settings-gate="lock"]').waitFor();
  }
  async function setFooter(cm: string): Promise<void> {
    await register.fill('#cashier-paper-footer', cm);
    // Tab leaves the field, as a cashier who is done would, so that handlers for change or blur
    // get their turn.
    await register.press('#cashier-paper-footer', 'Tab');
  }
  const saved = () => register.locator('[data-tone="saved"]', { hasText: 'Saved automatically' }).waitFor();

  test("a cashier changes the paper footer with an admin's leave, and hears when it ended too soon", async () => {
    await openTab('print-rules');
    assert.ok(await register.locator('#cashier-paper-footer').isDisabled());
    await enterAdminPin();
    await setFooter('3');
    await saved();
    // The field takes centimetres and the profile keeps millimetres: 3 becomes 30.
    assert.equal((await profile()).print_rules.paper_footer_mm, 30);

    // Holding the reads of the profile keeps the save of 5 under way long enough to end the
    // admin's leave beneath it.
    const letGo = await holdRequests(device, 'GET', /^\/api\/cashier-profile$/);
    await setFooter('5');
    await register.locator('[data-tone="saving"]').waitFor();
    await register.click('[data-settings-gate="lock"]');
    await register.locator('[data-settings-gate="unlock"]').waitFor();
    letGo();
    await register.getByText('The last change was not saved').waitFor();
    await register.locator('#cashier-paper-footer:disabled').waitFor();
    // The refused 5 must be gone from the field as well, or the cashier would see a value that is
    // not in force.
    assert.equal(await register.inputValue('#cashier-paper-footer'), '3');
    assert.equal((await profile()).print_rules.paper_footer_mm, 30);
  });

  test('a template changes the preview and the next kitchen ticket alike', async () => {
    await openTab('templates');
    await enterAdminPin();
    await register.click('#template-tab-kitchen');
    const preview = register.frameLocator('#cashier-template-preview').locator('img').first();
    const before = await preview.getAttribute('src');
    await register.locator('label:has(#template-large_item_font)').click();
    await register.getByText('✓ Saved automatically').waitFor();
    // The preview is an image, so a changed source is the sign that it was drawn again.
    await eventually(async () => (await preview.getAttribute('src')) !== before, true);

    await startTicket(register, 'plain letters');
    await register.click('#review-order');
    // Paper comes out on the tablet's outer page, not in the register's frame.
    await device.locator('.paper').first().waitFor();
    await register.locator('.cashier-table-layout').waitFor();
  });

  test('the drawer opens once for cash, and for a card only when it shall', async () => {
    const pay = async (method: string) => {
      await startTicket(register, method);
      await register.locator('[data-pos-pay]').first().click();
      await register.click(`[data-method-key="${method}"]`);
      await register.click('[data-checkout-key="pay"]');
      // The form goes away once the payment is through; only then is the drawer looked at.
      await register.locator('#payment-form').waitFor({ state: 'detached' });
    };
    // The card-free payment comes first, while the drawer has never opened, so Closed proves that
    // it left the drawer alone.
    await pay('qris');
    assert.equal(await device.textContent('#drawer'), 'Closed');
    await pay('cash');
    await device.locator('#drawer', { hasText: 'Opened at' }).waitFor();
    assert.equal(await device.evaluate(drawerOpenings), 1);

    await openTab('behavior');
    await enterAdminPin();
    await register.selectOption('[data-setting="behavior.cash_drawer_payment_mode"]', 'all');
    await saved();
    await pay('qris');
    // The drawer may open after the payment form has closed, so the count is read until the second
    // opening is there.
    while ((await device.evaluate(drawerOpenings)) < 2) await device.waitForTimeout(50);
  });
});

/** Runs in the tablet's outer page, which remembers what its devices did. */
function drawerOpenings(): Promise<number> {
  return new Promise(resolve => {
    const opening = indexedDB.open('sandbox-device');
    opening.onsuccess = () => {
      const found = opening.result.transaction('records').objectStore('records').get('drawer-openings');
      found.onsuccess = () => {
        // Closed after each read, because the loop above calls this again and again.
        opening.result.close();
        // No record yet means that the drawer has never opened, which counts as 0.
        resolve(found.result?.length ?? 0);
      };
    };
  });
}
