/*
 * Checks doAtService against a simulated offline device. The first test records which bills are
 * handed to the register's database and whether the service's version came along; the second
 * expects a refused bill to stop the deed with its reason.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { savedOrder } from '../../../tools/testing/register-data';
import { connectDoubles } from '../../subsystems';
import { noteRefusalReason } from '../refusal-notes';
import { doAtService } from './service-deeds';

usePage();
const device = useOfflineDevice();

test("the register's database hears of each bill that the service changed, told or not", async () => {
  const stored: unknown[] = [];
  // The double notes each order id and whether a second argument was given. It returns undefined,
  // so doAtService falls back to the normalized bill from the reply.
  connectDoubles({
    orders: {
      refreshLocalPushedOrder: async ({ order_id }, told) => {
        stored.push([order_id, !!told]);
        return undefined;
      },
    },
  });
  Object.assign(globalThis.POSBridge!, { localPosData: async () => ({ revision: 3 }) });
  // True means that the reply contained the bill, false that it has to be fetched. The merge reply
  // holds 101 but not the source 102, hence one of each; the email reply names no bill, so nothing
  // is stored.
  const cases: [url: string, body: object, reply: object | null, expected: typeof stored][] = [
    [
      '/api/orders/101/merge',
      { source_order_id: 102 },
      { data: { target: savedOrder() } },
      [
        [101, true],
        [102, false],
      ],
    ],
    ['/api/orders/101/timed-items/1', { action: 'finish' }, null, [[101, false]]],
    ['/api/orders/101/timed-items/1', { action: 'finish' }, { data: savedOrder() }, [[101, true]]],
    ['/api/orders/101/receipt/email', {}, { message: 'Sent' }, []],
  ];
  for (const [url, body, reply, expected] of cases) {
    // Emptied in place, because the double keeps pushing into this same array.
    stored.length = 0;
    await doAtService({ method: 'POST', url, body: JSON.stringify(body) }, async () => reply);
    assert.deepEqual(stored, expected, url);
  }
});

test('who splits or merges a bill that was refused hears so: it is no longer on its way', async () => {
  // The negative id is the register's own, and the merge below names it as its source.
  const localOrder = savedOrder({ id: -5 });
  device.orders = [{ clientId: 'c', storeId: 7, userId: 3, payload: {}, localOrder } as never];
  noteRefusalReason('c', 'V60 is sold out.');
  const deed = { method: 'POST', url: '/api/orders/101/merge', body: '{"source_order_id":-5}' };
  await assert.rejects(
    doAtService(deed, async () => null),
    /^Error: This bill was refused\. .* V60 is sold out\.$/,
  );
});
