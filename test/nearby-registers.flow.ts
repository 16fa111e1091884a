/*
 * Takes the cashier's device away from a tablet that has a ticket open, and checks that the tablet
 * locks and later carries on with that same ticket. The cashier's page goes to a blank page and
 * then back to the tablet address, while the ticket stays untouched on the tablet. The order is
 * sent only after the lock is gone, and is then looked up at the service and in the kitchen.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { allPapers, exposeOperations, openRegister, serviceRows, signIn } from './register';

describe('a tablet that takes orders beside a cashier', () => {
  const program = useProgram();
  const gate = (register: Frame) => register.locator('#zazavevo-status');
  const badge = (register: Frame) => register.locator('#zazavevo-connection');

  test('locks while the cashier is away, and goes on with the same ticket', async () => {
    const cashier = await openRegister(program, 'sari');
    const tablet = await program.tablet(exposeOperations);
    const { register } = tablet;
    await signIn(program, register, 'laras');
    await badge(register).waitFor();
    await register.evaluate(() => {
      location.hash = '#pos/catalog';
    });
    await register.locator('.product-card').first().waitFor();
    await register.evaluate(() => {
      const { state, ticket } = globalThis.operations;
      const dishes = state.posData!.items.slice(0, 2);
      for (const { id, name, sell_price } of dishes)
        state.cart.push({ item_id: id, name, quantity: 1, unitPrice: sell_price });
      state.cartMeta.notes = 'two dishes';
      ticket.refreshCart();
    });

    await cashier.device.goto('about:blank');
    await gate(register).getByText('Waiting for local setup').waitFor({ timeout: 60_000 });
    // The lock has to outlast a key that commonly closes dialogs, so it must still be visible
    // afterwards.
    await register.press('#zazavevo-status', 'Escape');
    assert.ok(await gate(register).isVisible());

    await cashier.device.goto(program.sandbox.tabletUrl);
    await badge(register).waitFor({ timeout: 60_000 });
    await gate(register).waitFor({ state: 'detached' });
    await register.evaluate(() => globalThis.operations.ticket.submitOrder());
    // The note typed before the lock picks out the order, so two lines show that both dishes came
    // through.
    const [order] = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'two dishes');
    assert.equal(order?.lines?.length, 2);
    assert.ok((await allPapers(tablet, 1)).length, 'the kitchen has its ticket');
  });
});
