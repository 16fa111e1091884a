/*
 * A faked `localPosData` plays the main register, while `queue` sends requests that must first
 * take over the bill as it stands there. One test goes through three situations in turn: the bill
 * was paid there, it gained a line there, and nothing answers. They share `bill`, `state.posData`
 * and `device.mutations`, so their order matters.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useOfflineChanges, useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { page, state } from '../../shell/state';

describe('a lite register', () => {
  usePage();
  const { device, queue } = useOfflineChanges();
  useRegisterDatabase(device);

  test('changes bills as the main register has them, which may have been paid there a moment ago', async t => {
    Object.assign(device.status, { localLan: 1, deviceLite: true });
    page.zazavevoPresence.status = { required: true, ready: true, mainReachable: true };
    t.after(() => {
      page.zazavevoPresence.status = null;
    });
    let bill = savedOrder({ id: 101 });
    const paidThere = savedOrder({ id: 101, status: 'paid', paid_total: bill.grand_total });
    // The bill turns paid only once `lan-pull` is asked, so the refusal below proves that the pull
    // comes before the read of the order.
    const localPosData = async ({ action }: { action: string }) => {
      if (action === 'lan-pull') bill = paidThere;
      return action === 'order' ? { order: bill } : { mappings: { orders: { '-9': 109 } } };
    };
    Object.assign(globalThis.POSBridge!, { localPosData });
    const cash = { method_key: 'cash', amount: 36_000, tendered_amount: 36_000 };
    await assert.rejects(queue('POST /api/orders/101/payments', cash), /can no longer receive payment/);
    assert.equal(device.mutations.length, 0);
    assert.equal(state.posData!.orders.find(({ id }) => id === 101)?.status, 'paid');
    assert.equal(state.offlineMode.mappings!.orders!['-9'], 109);

    // Dishes that were ordered there meanwhile stay on the bill.
    const [line] = savedOrder().lines;
    bill = savedOrder({ id: 101, lines: [line!, { ...line!, id: 77 }] });
    state.posData!.orders = [savedOrder({ id: 101, lines: [line!] })];
    Object.assign(globalThis.POSBridge!, {
      localPosData: async ({ action }: { action: string }) => (action === 'order' ? { order: bill } : {}),
    });
    await queue('PATCH /api/orders/101/lines', { lines: [{ id: line!.id, quantity: 1 }] });
    assert.deepEqual(
      state.posData!.orders[0]!.lines.slice(0, 2).map(({ id }) => id),
      [line!.id, 77],
    );
    // Emptied so that the count of 1 below stands for the payment alone.
    device.mutations.length = 0;

    // A main register that doesn't answer holds nobody up for long.
    state.posData!.orders = [savedOrder({ id: 101 })];
    const silent = () => new Promise(() => {});
    Object.assign(globalThis.POSBridge!, { localPosData: silent });
    // Comes before the payment, whose patience timer of 3000 ms would otherwise be a real one. The
    // tick follows without an await, so that timer must be set in the synchronous part of the
    // `queue` call.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const paid = queue('POST /api/orders/101/payments', cash);
    t.mock.timers.tick(3000);
    t.mock.timers.reset();
    await paid;
    assert.equal(device.mutations.length, 1);
  });
});
