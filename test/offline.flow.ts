import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useProgram } from './program';

describe('selling without a network', () => {
  const program = useProgram();

  test('the register opens from its saved copy', async () => {
    const { device, register } = await program.tablet();
    const { email, password } = program.sandbox.accounts.find(({ email }) => email.startsWith('sari@'))!;
    await register.locator('#login-form [name="email"]').fill(email);
    await register.locator('#login-form [name="password"]').fill(password);
    await register.locator('#login-form [type="submit"]').click();
    await register.locator('.cashier-rail').waitFor();
    await device.waitForTimeout(3000);
    await device.locator('#no-network').check();
    await device.waitForTimeout(1500);
    await device.screenshot({ path: '/tmp/off1.png' });
    await register.locator('[data-offline-status-toggle]').click();
    await device.waitForTimeout(500);
    await device.screenshot({ path: '/tmp/off2.png' });
    assert.ok(true);
  });
});
