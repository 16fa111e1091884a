/*
 * Checks that a register stops working from its own database when offline work is switched off,
 * first on the device and then in the cashier profile at the service. Orders with numbered notes
 * are placed after each switch and restart, and the service is asked which of them arrived. At the
 * end a second tablet adds an order, which the first register can learn of only from the service.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { CashierProfile, Order } from '../src/shared/records';
import { eventually, type Program, useProgram } from './program';
import { askService, exposeOperations, openLocalRegister, placeOrder, restart, serviceRows, signIn } from './register';

describe('a register that works from its own database', () => {
  const program = useProgram();

  test('where offline work is switched off, it sells through the service', async () => {
    const { device, register: first } = await openLocalRegister(program, 'hendra');
    let register = first;
    // Reads the variable on each call, so after a restart it asks the new frame.
    const isLocal = () => register.evaluate(() => globalThis.operations.offline.localFirstEnabled());
    const arrived = async () => {
      const notes = (await serviceRows<Order>(program, '/api/orders')).map(order => order.notes ?? '');
      // Sorted, so that the comparison does not depend on the order in which the service lists
      // them.
      return notes.filter(text => text.startsWith('through')).sort();
    };
    await register.evaluate(() => globalThis.operations.offline.disableOfflineMode());
    await placeOrder(register, 'through 1');
    register = await restart(device);
    await placeOrder(register, 'through 2');
    assert.deepEqual([await isLocal(), await arrived()], [false, ['through 1', 'through 2']]);

    // Puts the register back to local work with fresh data, so that the switch at the service has
    // something to turn off.
    await register.evaluate(async () => {
      const { offline, registerCatalog } = globalThis.operations;
      const data = await registerCatalog.posData(true, true);
      await offline.enableOfflineMode(offline.offlineSnapshotDocument(data!), '1234');
    });
    await eventually(isLocal, true);
    // Nobody tells the register about this change, hence the repeated asking until it has noticed.
    await allowOfflineWork(program, false);
    await eventually(isLocal, false);
    await placeOrder(register, 'through 3');
    register = await restart(device);
    const other = await program.tablet(exposeOperations);
    await signIn(program, other.register, 'sari');
    await placeOrder(other.register, 'through 4');
    // The copy that the device still has is of another day.
    register = await restart(device);
    await eventually(
      () =>
        register.evaluate(() => globalThis.operations.state.posData?.orders.some(({ notes }) => notes === 'through 4')),
      true,
    );
    assert.deepEqual([await isLocal(), (await arrived()).length], [false, 4]);
  });
});

/** As somebody switches it in the office. */
async function allowOfflineWork(program: Program, offline_mode_allowed: boolean): Promise<void> {
  const profile = await askService<CashierProfile>(program, 'GET', '/api/cashier-profile?store_id=1');
  // The other settings in behavior are read first and sent back along with the changed one, so the
  // PUT does not drop them.
  const behavior = { ...profile.behavior, offline_mode_allowed };
  await askService(program, 'PUT', '/api/cashier-profile', { store_id: 1, behavior });
}
