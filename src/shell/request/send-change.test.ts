import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import * as offline from '../../offline';
import type { Order } from '../../shared/records';
import { connectDoubles } from '../../subsystems';
import { state } from '../state';
import { sendBillChange, sendChange } from './send-change';

const OPERATION = 'X-Nalvo-Offline-Operation-Id';
const EXPENSE = { method: 'POST', body: '{"amount":5000}' };

describe('a change that may wait', () => {
  usePage();
  const device = useOfflineDevice();
  /** The names of the changes that left, and the reads as they are. */
  let sent: string[];
  let answer: (request: string) => Response;
  const lost = (): Response => {
    throw new TypeError('Failed to fetch');
  };
  const now = (bill: Partial<Order>) => Response.json({ data: savedOrder({ update_time: 2000, ...bill }) });

  beforeEach(t => {
    sent = [];
    state.posData = registerData();
    (t as TestContext).mock.method(globalThis, 'fetch', async (url: string, { method, headers }: RequestInit) => {
      sent.push((headers as Headers).get(OPERATION) ?? url);
      return answer(`${method ?? 'GET'} ${url}`);
    });
  });
  afterEach(() => {
    state.posData = null;
  });

  test('is one operation on the tablet, whether it arrived before it had to wait or not', async () => {
    connectDoubles({ offline: { ...offline, activateOfflineMode: async () => true } });
    answer = lost;
    await sendChange('/api/pos/bookkeeping/entries', EXPENSE);
    await sendChange('/api/pos/bookkeeping/entries', EXPENSE);
    const [first, next] = device.mutations;
    assert.deepEqual([first!.mutationId], sent);
    assert.notEqual(next!.mutationId, first!.mutationId, 'another expense of the same amount');
  });

  test('is one operation in a browser, however often it is tried', async () => {
    connectDoubles({ offline: { ...offline, offlineBridgeAvailable: () => false } });
    const send = () => sendChange('/api/register-shifts', { method: 'POST', body: '{"opening_cash":0}' });
    answer = lost;
    await assert.rejects(send);
    answer = () => Response.json({ data: {} });
    await send();
    assert.equal(new Set(sent).size, 1);
    await send();
    assert.equal(new Set(sent).size, 2);
  });

  test('of a bill is found there when only the reply was lost, and then waits nowhere', async () => {
    connectDoubles({ offline });
    answer = request => (request.startsWith('GET') ? now({ guest_count: 4 }) : lost());
    const move = { method: 'PATCH', body: '{"guest_count":4}' };
    const bill = await sendBillChange(savedOrder(), '/api/orders/101', move, found => found);
    assert.deepEqual([bill.guest_count, device.mutations], [4, []]);
  });

  test('of a bill lets no other one pass in a browser until somebody knows what became of it', async () => {
    connectDoubles({ offline: { ...offline, offlineBridgeAvailable: () => false } });
    const pay = (amount: number) => {
      const payment = { method: 'POST', body: JSON.stringify({ amount }) };
      return sendBillChange(savedOrder(), '/api/orders/101/payments', payment, found =>
        found.paid_total === amount ? found : undefined,
      );
    };
    const writes = () => sent.filter(name => !name.startsWith('/')).length;
    answer = lost;
    await assert.rejects(pay(5000), /cannot be reached/);
    await assert.rejects(pay(9000), /cannot be reached/);
    assert.equal(writes(), 1);
    answer = () => now({ paid_total: 5000 });
    await assert.rejects(pay(9000), /was saved. Open the bill again/);

    answer = lost;
    await assert.rejects(pay(5000));
    answer = () => now({ paid_total: 5000 });
    assert.equal((await pay(5000)).paid_total, 5000);
    assert.equal(writes(), 2);
  });
});
