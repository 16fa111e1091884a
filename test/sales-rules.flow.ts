/*
 * Checks that an open register follows what the owner saves in the office. Both pages open once in
 * `before` and stay open: the tests fill in the office's forms, then wait for the register to show
 * or hold the change without reloading it. The first test leaves a line on the ticket beforehand,
 * so that there is a sum to recount.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { PaymentMethod } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { openRegister } from './register';

describe('how an outlet sells', () => {
  const program = useProgram();
  let register: Frame;
  let office: Page;
  before(async () => {
    ({ register } = await openRegister(program, 'sari'));
    office = await openOffice(program, 'ratna');
  });
  // Started together with the click that saves, so a toast that goes away soon is still seen.
  const saved = (text: string) => office.locator('.toast', { hasText: text }).waitFor();

  test('the open register counts the next bill by what the owner has just changed', async () => {
    await register.evaluate(() => globalThis.operations.ticket.changeTicketChannel('pickup'));
    await register.selectOption('#cashier-sales-type', { label: 'Take Away' });
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    await register.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      // A line without an item has its own price, so the sum below depends on the outlet's rules
      // and not on the catalog.
      state.cart.push({ item_id: null, name: 'Pesanan khusus', quantity: 1, unitPrice: 45_300 } as never);
      ticket.refreshCart();
    });

    await goTo(office, 'classic/sales-settings');
    await office.locator('.switch-line', { hasText: 'Opening Tax' }).click();
    await Promise.all([saved('Sales settings saved.'), office.getByText('Save sales settings').click()]);
    await goTo(office, 'classic/sales-types');
    await office.locator('tr', { hasText: 'Take Away' }).getByText('Edit').click();
    await office.getByLabel('Kemasan').uncheck();
    await office.selectOption('[name="fee_mode"]', 'percentage');
    await office.fill('[name="fee_value"]', '10');
    // The form's own example shows that it has taken in the percentage before it is saved.
    await office.getByText('+ Rp10.000 fee').waitFor();
    await office.selectOption('[name="rounding_unit"]', '500');
    await Promise.all([saved('Sales type and fee saved.'), office.click('.modal [type="submit"]')]);
    await office.locator('tr', { hasText: 'Take Away' }).getByText('Take Away · 10%').waitFor();

    // 45300 and a fee of 10% make 49830, which is rounded down to a multiple of 500: 49500. The
    // nearest multiple would be 50000. Neither the tax nor "Kemasan" adds to it any more.
    await register.locator('.ticket-total strong', { hasText: 'Rp49.500' }).waitFor();
  });

  test('a new way to pay stands first among the others, and asks for its reference', async () => {
    await goTo(office, 'classic/payment-methods');
    await office.getByText('Add method').click();
    await office.fill('.modal [name="name"]', 'GoPay');
    await office.locator('.modal .switch-line', { hasText: 'Require reference' }).click();
    await office.locator('.modal .switch-line', { hasText: 'Include this payment line' }).click();
    await office.click('.modal [type="submit"]');
    const row = office.locator('.method-rows li', { hasText: 'GoPay' });
    const up = row.locator('[data-move="-1"]');
    // The button is disabled once the row is at the top, which ends the loop however many methods
    // there are.
    while (await up.isEnabled()) await up.click();
    await Promise.all([saved('Payment methods saved.'), office.getByText('Save payment methods').click()]);

    const offered = await register.waitForFunction(() => {
      const { methods } = globalThis.operations.state.posData!.paymentMethods!;
      const first = methods.find(({ group }) => group === 'other')!;
      // `false` keeps the wait going; the method itself ends it and becomes its result.
      return first.name === 'GoPay' && first;
    });
    const { requires_reference, exclude_receipt, enabled } = (await offered.jsonValue()) as PaymentMethod;
    // The second switch was clicked to leave the line off the receipt, hence `exclude_receipt`.
    // `enabled` wasn't touched: a new method starts that way.
    assert.deepEqual([requires_reference, exclude_receipt, enabled], [true, true, true]);
  });
});
