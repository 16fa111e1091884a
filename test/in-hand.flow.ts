/*
 * Disturbs a register or an office screen while somebody works on it, and checks that the work
 * survives. The first two tests share one register, which hears by push of orders made elsewhere;
 * the third works in an office window, where the disturbance is a change of language or a press of
 * Escape.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Page } from 'playwright-core';
import { goTo, openOffice } from './office';
import { eventually, useProgram } from './program';
import { askService, openCatalogOf } from './register';

describe('what others change while somebody works on it', () => {
  const program = useProgram();
  let register: Page;

  before(async () => {
    register = await openCatalogOf(program, 'hendra');
    // Changes made elsewhere are announced through this connection, so no test may begin before it
    // is live.
    await register.waitForFunction(() => globalThis.NalvoOrderPushStatus?.status === 'live');
  });

  const guestOrders = async (...names: string[]): Promise<number[]> => {
    const ids = [];
    // One after another, so that the ids come back in the order of the names.
    for (const guest_name of names) {
      const body = JSON.stringify({ table_name: 'A3', guest_name });
      const headers = { 'Content-Type': 'application/json' };
      const address = `${program.sandbox.browserUrl}/sandbox/guest-requests`;
      const reply = await fetch(address, { method: 'POST', headers, body });
      ids.push(((await reply.json()) as { data: { id: number } }).data.id);
    }
    return ids;
  };

  const placeOrder = (fields: object) => {
    const lines = [{ item_id: 1, quantity: 1, variant_ids: [], toppings: [] }];
    return askService(program, 'POST', '/api/orders', { store_id: 1, sales_type_id: 1, lines, ...fields });
  };

  test("a press that was meant for one guest's order never answers the next", async () => {
    await goTo(register, 'pos/messages');
    const [first] = await guestOrders('Bagas', 'Intan');
    const rows = register.locator('.qr-request');
    await eventually(() => rows.count(), 2);
    await register.locator('[data-qr-filter="dine_in"]').click();
    // Stands for a finger already on its way: as soon as rows are added or removed, the first
    // reject button is pressed. When the first guest's row goes, the second guest's takes its
    // place, and that press must have no effect.
    await register.evaluate(() => {
      const list = document.querySelector('[data-qr-list]')!;
      const press = () => list.querySelector<HTMLElement>('[data-qr-review="rejected"]')?.click();
      new MutationObserver(press).observe(list, { childList: true });
    });
    await askService(program, 'PATCH', `/api/qr-approvals/${first}`, { status: 'approved' });
    await eventually(() => rows.count(), 1);
    await placeOrder({ channel: 'takeaway' });
    // Nothing marks a refusal that does not happen, so a fixed time has to pass before looking.
    await register.waitForTimeout(1500);
    assert.match(await rows.innerText(), /Intan/);
    assert.equal(await register.locator('[data-qr-filter="dine_in"]').getAttribute('aria-pressed'), 'true');
    // A press made later, on the row as it now stands, does count.
    await rows.locator('[data-qr-review="rejected"]').click();
    await eventually(() => rows.count(), 0);
  });

  test('a table that is taken elsewhere is marked while a field of the floor has the focus', async () => {
    await goTo(register, 'pos/tables');
    const free = register.locator('[data-pos-table]').first();
    // Kept as a number, because the locator would find the next free table once this one is taken.
    const id = Number(await free.getAttribute('data-pos-table'));
    await register.locator('#cashier-guests').focus();
    await register.keyboard.type('4');
    // Read back instead of assumed to be 4, as the field may have held something before.
    const typed = await register.locator('#cashier-guests').inputValue();
    await placeOrder({ channel: 'dine_in', table_id: id });
    await register.locator(`[data-pos-table-order][data-table-id="${id}"]`).waitFor();
    // The selector asks for the focus as well, so a field redrawn without it is not found.
    const field = register.locator('#cashier-guests:focus');
    assert.equal(await field.inputValue(), typed);
  });

  test('a form with unsaved changes asks before Escape closes it, and stays through another language', async () => {
    const office = await openOffice(program, 'ratna');
    await goTo(office, 'classic/delivery-settings');
    const rows = office.locator('[data-rows="distance_fees"] .rule-row');
    await office.locator('[data-fee-mode="distance"]').click();
    const count = await rows.count();
    await rows.first().locator('[data-remove-row]').click();
    await office.locator('.unsaved').filter({ visible: true }).waitFor();
    const kept = await rows.first().locator('[name="fee"]').inputValue();
    await office.locator('.topbar .language-switcher').selectOption('id');
    await office.getByText('Biaya', { exact: false }).first().waitFor();
    await office.waitForTimeout(500);
    // With 4 rows at first, 3 must remain, the first of them with the fee it had; a form drawn
    // anew from the stored settings would show 4.
    assert.deepEqual([await rows.count(), await rows.first().locator('[name="fee"]').inputValue()], [count - 1, kept]);
    assert.ok(await office.locator('.unsaved').isVisible());

    await goTo(office, 'classic/vouchers');
    await office.locator('[data-exit="yes"]').click();
    await office.locator('#main-content .button.primary').first().click();
    await office.locator('#modal-root input[name="name"]').pressSequentially('Hujan');
    await office.keyboard.press('Escape');
    await office.waitForTimeout(200);
    // Declining to leave must keep the form together with the text typed.
    await office.locator('[data-exit="no"]').click();
    assert.equal(await office.locator('#modal-root input[name="name"]').inputValue(), 'Hujan');
  });
});
