import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { useProgram } from './program';
import { exposeOperations, openRegister, serviceRows, signIn, startTicket } from './register';

describe('a tablet that takes orders beside a cashier', () => {
  const program = useProgram();
  const gate = (register: Frame) => register.locator('#zazavevo-status');
  const badge = (register: Frame) => register.locator('#zazavevo-connection');

  test('locks while the cashier is away, and goes on with the same ticket', async () => {
    const cashier = await openRegister(program, 'sari');
    const { device, register } = await program.tablet(exposeOperations);
    await signIn(program, register, 'laras');
    await badge(register).waitFor();
    await startTicket(register, 'two dishes');
    await startTicket(register, 'two dishes');

    await cashier.device.goto('about:blank');
    await gate(register).getByText('Waiting for local setup').waitFor({ timeout: 60_000 });
    await device.screenshot({ path: '/tmp/h36-gate.png' });
    await cashier.device.goto(program.sandbox.tabletUrl);
    await badge(register).waitFor({ timeout: 60_000 });
    await gate(register).waitFor({ state: 'detached' });
    assert.equal(await register.evaluate(() => globalThis.operations.state.cart.length), 2);
    await register.evaluate(() => globalThis.operations.ticket.submitOrder());
    const [order] = (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === 'two dishes');
    assert.equal(order?.lines?.length, 2);
  });
});
