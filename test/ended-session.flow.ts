/*
 * Takes the session cookie away from a register in use and checks that sales go on, are kept, and
 * reach the service after the next sign-in. Three cases cover a register with its own database, a
 * tablet without one, and a restart without a network. Sales carry a note, by which `served`
 * counts what has arrived at the service, so a lost sale and a doubled one both show.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { Frame } from 'playwright-core';
import type { Order } from '../src/shared/records';
import { eventually, useProgram } from './program';
import { openLocalRegister, openRegister, placeOrder, restart, serviceRows, signIn } from './register';

describe('a sign-in that ended while sales went on', () => {
  const program = useProgram();
  const served = async (note: string) =>
    (await serviceRows<Order>(program, '/api/orders')).filter(({ notes }) => notes === note).length;

  /** A press right after the one that opened the details is taken for its second half. */
  const signInAgain = (register: Frame) =>
    eventually(async () => {
      // A press that was ignored leaves the button in place, so the next round presses again. Once
      // the sign-in form is visible the rounds end.
      const button = register.locator('.offline-popover').getByRole('button', { name: 'Sign in again' });
      if (await button.isVisible()) await button.click();
      return register.locator('#login-form').isVisible();
    }, true);

  test('is told by a register with its own database, which sells on and sends all after the next one', async () => {
    const { device, register: first } = await openLocalRegister(program, 'hendra');
    // The page stays open and isn't told, so the register can find out only when it next asks the
    // service for something.
    await device.context().clearCookies({ name: 'kuvo_session' });
    await placeOrder(first, 'signed out');
    const status = first.locator('[data-offline-status-toggle]');
    await status.getByText('SIGN IN AGAIN').waitFor();
    // The unsent sale has to outlast a restart. From here on the new frame counts, not `first`.
    const register = await restart(device);
    await placeOrder(register, 'signed out');
    const again = register.locator('[data-offline-status-toggle]');
    await again.getByText('SIGN IN AGAIN').waitFor();
    await again.click();
    // One sale from before the restart and one from after it.
    await register.locator('.offline-popover').getByText('Sign in again: 2 sales not sent').waitFor();
    await signInAgain(register);
    await register.locator('#auth-unsent').getByText('Not sent yet: 2 sales by Hendra').waitFor();
    await register.getByRole('button', { name: 'Go on selling' }).click();
    await register.locator('.floor-table').first().waitFor();
    await placeOrder(register, 'signed out');
    await again.getByText('SIGN IN AGAIN').waitFor();
    await again.click();
    await signInAgain(register);
    // Zero up to here shows that the three sales were really held back, and so that the 3 below
    // comes from the sign-in.
    assert.equal(await served('signed out'), 0);
    await signIn(program, register, 'hendra');
    // The count of waiting sales has to be back at zero before the service is asked, or the number
    // read could still be growing.
    await register.waitForFunction(() => !globalThis.operations.offline.offlinePendingCount());
    assert.equal(await served('signed out'), 3);
    await register.locator('.rail-open').waitFor();
  });

  test('is made up for on a tablet without one, however long that takes', async () => {
    const { device, register } = await openRegister(program, 'sari');
    // The order matters: the sale is made without a network, the session ends meanwhile, and the
    // network returns to a register that may no longer send.
    await device.locator('#no-network').check();
    await placeOrder(register, 'before the sign-in');
    await device.context().clearCookies({ name: 'kuvo_session' });
    await device.locator('#no-network').uncheck();
    const status = register.locator('[data-offline-status-toggle]');
    await status.getByText('SIGN IN AGAIN').waitFor();
    await status.click();
    await signInAgain(register);
    // Behind the sign-in screen the sale is tried again, and refused.
    await register.evaluate(() => globalThis.operations.offline.syncOfflineOrders({ force: true }));
    await signIn(program, register, 'sari');
    // Exactly 1: the refused attempt must neither lose the sale nor make the later one send it
    // twice.
    await eventually(() => served('before the sign-in'), 1);
  });

  test('keeps nobody from selling in the morning without a network', async () => {
    const { device, register } = await openRegister(program, 'bagus');
    await device.context().clearCookies({ name: 'kuvo_session' });
    // Going to another screen without a session brings up the sign-in form, so the restart below
    // begins from a register that was signed out.
    await register.evaluate(() => {
      location.hash = '#pos/orders';
    });
    await register.locator('#login-form').waitFor();
    await device.locator('#no-network').check();
    // Nobody signs in after this restart, and without a network nobody could be checked by the
    // service. The test passes if the order can be placed all the same.
    await placeOrder(await restart(device), 'in the morning');
  });
});
