/*
 * Tests two things that change under a working register. The first test slows down a read that
 * follows a payment and taps the next guest's dish meanwhile; the second takes a right away from a
 * role and looks for it on a register with its own database. `coveredDishes` and `may` run inside
 * the page, so they can use nothing from this module.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { CashierProfile } from '../src/shared/records';
import { useProgram } from './program';
import { askService, openCatalogOf, openLocalRegister, payInCash, restart } from './register';

function coveredDishes(): number {
  const change = document.querySelector('.change-due')!.getBoundingClientRect();
  const isCovered = (dish: Element) => {
    const { top, left, right, bottom } = dish.getBoundingClientRect();
    // Two boxes overlap if each begins before the other ends, across and down. Edges that merely
    // touch don't count: a dish that ends at 800 is free of a box that starts there.
    return left < change.right && right > change.left && top < change.bottom && bottom > change.top;
  };
  return [...document.querySelectorAll('.product-card')].filter(isCovered).length;
}

describe('a counter at rush hour', () => {
  const program = useProgram();

  test("the next guest's first dish stays in hand while the last payment is still being read", async () => {
    const path = '/api/cashier-profile';
    const profile = await askService<CashierProfile>(program, 'GET', `${path}?store_id=1`);
    const quick = { business_model: 'quick_service' as const, open_new_order_after_checkout: true };
    await askService(program, 'PUT', path, {
      store_id: 1,
      behavior: { ...profile.behavior, ...quick, print_label: true },
    });
    const register = await openCatalogOf(program, 'hendra');
    await register.goto(`${program.sandbox.browserUrl}/app#pos`);
    const dish = register.locator('.product-card', { hasText: 'Espresso' }).first();
    const add = register.getByRole('button', { name: 'Add to order' });
    await dish.click();
    await add.click();
    await register.click('[data-pos-pay]');
    program.sandbox.addFault({ match: '^GET /api/pos-access$', delay: 1500, times: 2 });
    // Starts listening before the payment, so that the reply can't slip by unnoticed.
    const read = register.waitForResponse(reply => reply.url().includes('/api/pos-access'));
    await payInCash(register.mainFrame(), '100000');
    await register.locator('.change-due').waitFor();
    assert.equal(await register.evaluate(coveredDishes), 0, 'the change leaves the dishes free');
    await dish.click();
    await read;
    // Gives the page time to act on the late reply. The next click needs the dish's editor to be
    // open still.
    await register.waitForTimeout(1000);
    await add.click();
    await register.locator('.ticket-line', { hasText: 'Espresso' }).waitFor();
  });

  test('a role that may do less does so on a register with its own database, after a restart, too', async () => {
    const { device, register } = await openLocalRegister(program, 'hendra');
    const may = () => globalThis.operations.state.boot!.permissions.item_prices?.update === true;
    assert.equal(await register.evaluate(may), true);
    const people = await askService<{ email: string; role_profile_id: number }[]>(
      program,
      'GET',
      '/api/users?company_id=1',
    );
    const id = people.find(({ email }) => email.startsWith('hendra@'))!.role_profile_id;
    const roles = await askService<{ id: number; permissions_json: string }[]>(
      program,
      'GET',
      '/api/resources/roles?company_id=1',
    );
    const role = roles.find(row => row.id === id)!;
    // The stored permissions are text. They are parsed and copied, and one entry is replaced, so
    // the role keeps its other rights.
    const permissions_json = { ...JSON.parse(role.permissions_json), item_prices: { update: false } };
    await askService(program, 'PATCH', `/api/resources/roles/${id}`, { permissions_json });
    await register.evaluate(() => globalThis.operations.offline.catchUpLocalRegister());
    assert.equal(await register.evaluate(may), false);
    // The restarted register has nothing left in memory, so the answer has to come from what it
    // has stored.
    assert.equal(await (await restart(device)).evaluate(may), false);
  });
});
