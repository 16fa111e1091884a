/*
 * Checks how the device's list of orders is matched with the service's copies and cut down, and
 * how reads are pooled. The order tests share one local order, which a mapping ties to service
 * order 90. Each puts its own list into the shared state, calls the function, and looks at what it
 * returns or leaves there. The pool test needs none of that state.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import type { Boot, Order } from '../../shared/records';
import { state } from '../../shell/state';
import { noteRefusalReason } from '../refusal-notes';
import { localReadPool } from './read-pool';
import { normalizeLocalServerOrders, trimLocalWorkingOrders } from './working-orders';

describe('the orders of a register database', () => {
  usePage();
  useRegisterDatabase(useOfflineDevice());
  const own = { id: -17, order_number: 'A-17', offline_client_id: 'c', status: 'open' } as Order;

  // The tests push to the order list or replace it, so each starts from a new one.
  beforeEach(() => {
    state.posData = registerData({ orders: [own] });
    state.offlineMode.mappings = { orders: { '-17': 90 }, order_lines: { '-3': 91 } };
  });

  test('keep the ids and numbers that were printed', () => {
    const orders = [
      { id: 90, order_number: 'S-90', lines: [{ id: 91 }, { id: 92 }] },
      { id: 95, order_number: 'S-95', lines: [] },
    ] as unknown as Order[];
    const [made, other] = normalizeLocalServerOrders(orders);
    assert.deepEqual(made, {
      id: -17,
      server_id: 90,
      order_number: 'A-17',
      server_order_number: 'S-90',
      offline_client_id: 'c',
      lines: [
        { id: -3, server_id: 91, order_id: -17 },
        { id: 92, server_id: 92, order_id: -17 },
      ],
    });
    assert.deepEqual([other!.id, other!.server_id, other!.order_number], [95, 95, 'S-95']);
    // Linked tablets get bills from their main register, with what the service calls them.
    state.posData!.orders.push({ id: -18, server_id: 95 } as Order);
    // No mapping names 95; the server_id on the local order is enough to find -18.
    assert.equal(normalizeLocalServerOrders(orders)[1]!.id, -18);
  });

  test('leave a refused one to whoever placed it', () => {
    state.boot = { user: { id: 3 } } as Boot;
    const refused = { id: -18, offline_client_id: 'r', offline_device_id: DEVICE_ID, status: 'open' } as Order;
    noteRefusalReason('r', 'Sold out.');
    const shownTo = (assigned_staff_id: number) => {
      state.posData!.orders = [{ ...refused, assigned_staff_id }];
      trimLocalWorkingOrders();
      return state.posData!.orders.length;
    };
    // User 3 is signed in, so the refused order stays when assigned to 3 and goes when assigned to
    // 4.
    assert.deepEqual([3, 4].map(shownTo), [1, 0]);
  });

  test('are the open ones, and the closed among the newest 200', () => {
    const many = (count: number, status: string, from: number) =>
      Array.from({ length: count }, (_, index) => ({ id: from + index, status, create_time: from + index }) as Order);
    const orders = [own, { id: 90, status: 'open' } as Order, ...many(10, 'open', 1000), ...many(250, 'paid', 2000)];
    // The service's copy of an order whose sender never heard that it arrived.
    orders.push({ id: 91, offline_client_id: 'c', status: 'open' } as Order);
    state.posData!.orders = orders;
    trimLocalWorkingOrders();
    assert.equal(state.posData!.orders, orders);
    // 1 own, 10 open and 200 paid make 211. Order 90 goes as the mapped copy of -17, and 91
    // because it shares client id c. Of paid 2000 to 2249, the oldest fifty go, so 2050 comes
    // first.
    assert.deepEqual([orders.length, orders[0], orders[1]!.id, orders[11]!.id], [211, own, 1000, 2050]);
  });
});

test('reads run two at a time and answer in their order', async () => {
  let [running, most] = [0, 0];
  const jobs = [1, 5, 1, 1, 1].map((wait, index) => async () => {
    most = Math.max(most, ++running);
    await new Promise(done => setTimeout(done, wait));
    running--;
    return index;
  });
  const seen: number[] = [];
  assert.deepEqual(await localReadPool(jobs, done => seen.push(done)), [0, 1, 2, 3, 4]);
  // The callback gets a running count of finished jobs, not their indexes.
  assert.deepEqual([seen, most], [[1, 2, 3, 4, 5], 2]);
});
