/*
 * Sets up a buy-two-get-one offer in an office window and sells it at a register, then makes a
 * second offer at the register while it is offline. Each test ends by asking the service itself,
 * so what a screen shows is checked against what was stored. Both tests share the windows opened
 * in the hook and one sandbox, so the first offer still exists during the second test and rows are
 * looked up by name.
 */
import assert from 'node:assert/strict';
import { before, describe, test } from 'node:test';
import type { Frame, Page } from 'playwright-core';
import type { Order, Promotion } from '../src/shared/records';
import { goTo, openOffice } from './office';
import { useProgram } from './program';
import { openRegister, serviceRows } from './register';

describe('a promotion', () => {
  const program = useProgram();
  // Only gives the three their types. They are undefined until the hook has run, so read them
  // inside a test or a helper, not while the suite is being described.
  let [device, register, office]: [Page, Frame, Page] = [] as never;
  before(async () => {
    ({ device, register } = await openRegister(program, 'ratna'));
    office = await openOffice(program, 'ratna');
  });

  // The exact label matters: Playwright refuses to check a locator that matches several boxes, as
  // a longer name containing this one would.
  async function pick(button: string, item: string): Promise<void> {
    await office.click(`[data-promotion-edit-${button}]`);
    await office.getByPlaceholder('Name', { exact: true }).fill(item);
    await office.getByLabel(item, { exact: true }).check();
    await office.click('[data-picker-done]');
  }

  test('is on the next bill as its owner has just set it up, one figure everywhere', async () => {
    await goTo(office, 'classic/promotions');
    await office.getByText('Add promotion').click();
    await office.click('[data-promotion-plan-trigger]');
    await office.getByRole('option', { name: 'Buy (X) Free (X)' }).click();
    const form = office.locator('#promotion-form');
    // Without its page's version, a cache may answer with the form of an older package.
    await office.locator('script[src^="/promotion-reference.js?v="]').waitFor({ state: 'attached' });
    await form.locator('[name="name"]').fill('Sore Roti');
    // One press has to bring the offer to the "Buy 2 Free 1" awaited below.
    await form.locator('[data-part="buy"] [data-step="1"]').click();
    await pick('items', 'Croissant Mentega');
    await pick('gifts', 'Es Teh Leci');
    // The offer spans the day, so the result does not hang on the hour of the run.
    await form.locator('[name="start_time"]').fill('00:00');
    await form.locator('[name="end_time"]').fill('23:59');
    await form.getByText('Buy 2 Free 1').waitFor();
    await office.click('.modal [type="submit"]');
    await office.locator('tr', { hasText: 'Sore Roti' }).getByText('Preview').click();
    await office.locator('.poster-layer').getByText('Buy 2 Free 1').waitFor();
    const offers = await serviceRows<Promotion>(program, '/api/promotions');
    assert.equal(offers.filter(({ name }) => name === 'Sore Roti').length, 1);

    await register.evaluate(() => globalThis.operations.ticket.changeTicketChannel('pickup'));
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    // Puts the goods straight into the page's state and brings back the price of the tea. Two
    // croissants earn one tea, so that single price is the whole discount expected at the end.
    const saved = await register.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      const add = (name: string, quantity: number) => {
        const { id, sell_price } = state.posData!.items.find(item => item.name === name)!;
        state.cart.push({ item_id: id, name, quantity, unitPrice: sell_price });
        return sell_price;
      };
      add('Croissant Mentega', 2);
      const tea = add('Es Teh Leci', 1);
      state.cashierProfile!.print_rules.auto_kitchen_ticket_after_approval = false;
      ticket.refreshCart();
      return tea;
    });
    // Polls until a preview has at least one promotion, passing over any without. The handle holds
    // the order itself, because the last operand of && is returned.
    const preview = await register.waitForFunction(() => {
      const { data } = globalThis.operations.state.cartPreview ?? {};
      return data?.promotions?.length && data;
    });
    const { grand_total: total } = (await preview.jsonValue()) as Order;
    // The screen groups digits the Indonesian way: 54000 is looked for as 54.000.
    await register.locator('.ticket-total strong', { hasText: total.toLocaleString('id-ID') }).waitFor();
    await register.evaluate(() => globalThis.operations.ticket.submitOrder());
    const orders = await serviceRows<Order>(program, '/api/orders');
    const order = orders.find(({ promotions }) => promotions?.some(({ name }) => name === 'Sore Roti'))!;
    assert.deepEqual([order.grand_total, order.discount_total], [total, saved]);
  });

  test('can be made at a register without a network, and is there once afterwards', async () => {
    await device.getByLabel('No network').check();
    await register.evaluate(() => {
      location.hash = '#pos/settings';
    });
    await register.getByText('Promotions', { exact: true }).click();
    await register.getByText('+ Add promotion').click();
    const form = register.locator('#promotion-form');
    await form.locator('[name="name"]').fill('Tanpa jaringan');
    await form.locator('[name="value"]').fill('10');
    await form.locator('[name="item_selection"][value="all"]').check();
    // The offer is submitted only once the form has shown that it works without the network.
    await form.getByText('Could not load the outlet QR').waitFor();
    await register.click('.modal [type="submit"]');
    await register.locator('tr', { hasText: 'Tanpa jaringan' }).getByText('Pending sync').waitFor();

    await device.getByLabel('No network').uncheck();
    // The service is asked after the row has become editable; asking sooner could miss an offer
    // still on its way.
    await register.locator('tr', { hasText: 'Tanpa jaringan' }).getByText('Edit').waitFor();
    const offers = await serviceRows<Promotion>(program, '/api/promotions');
    // Exactly one: an offer sent twice on reconnecting fails here as much as a lost one.
    assert.equal(offers.filter(({ name }) => name === 'Tanpa jaringan').length, 1);
  });
});
