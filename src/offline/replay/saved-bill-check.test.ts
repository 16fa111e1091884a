/*
 * Checks what the cashier gets when paying a bill that so far has only the device's negative id:
 * the service's order, the bill itself, an error in words, or nothing. Each test fills the fake
 * device's queues and the table of replies, calls the checkout synchronization, and then looks at
 * the result, the requests sent, the queues left and the offline mode. The fake fetch reads the
 * table at each request, so a test can change the service's answer between two payments.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import type { Order } from '../../shared/records';
import { page, state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { synchronizeLegacyCheckoutBill } from './saved-bill-check';

const CLIENT = '0b26aec6-723d-4a2b-8f65-e71ac4c3c6cb';
const bill = { id: -5, store_id: 7, offline_client_id: CLIENT, offline_device_id: DEVICE_ID } as Order;
/**
 * The same client id in capitals: the tests that expect 812 also show that letter case doesn't
 * matter when the ids are compared.
 */
const onService = { ...bill, id: 812, offline_client_id: CLIENT.toUpperCase() };

describe('paying a bill that the device made', () => {
  usePage();
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  let sent: string[];
  /** The service's reply by request; an error status refuses. */
  let replies: Record<string, object | number>;

  beforeEach(() => {
    connectDoubles({ offline });
    sent = [];
    // By default the lookup finds nothing and sending the order succeeds with 812.
    replies = { 'GET /api/pos/local-identity': { data: null }, 'POST /api/orders': { data: onService } };
    state.offlineMode.active = true;
    state.offlineMode.status = { deviceId: DEVICE_ID };
    globalThis.fetch = async (url, options) => {
      const request = `${options!.method ?? 'GET'} ${String(url).split('?')[0]}`;
      sent.push(request);
      const reply = replies[request];
      // A request without an entry fails like a lost connection, so an empty table means that the
      // service is out of reach.
      if (reply === undefined) throw new TypeError('Failed to fetch');
      return typeof reply === 'number' ? Response.json({ error: {} }, { status: reply }) : Response.json(reply);
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
  });

  const pay = (isCurrent = () => true) => synchronizeLegacyCheckoutBill(bill, 7, isCurrent);
  function saveBill(): void {
    const payload = { store_id: 7, _offline: { client_id: CLIENT, device_id: DEVICE_ID } };
    // Replaces the whole order queue, so calling it again starts over with this one bill.
    device.orders = [{ clientId: CLIENT, storeId: 7, userId: 3, payload, localOrder: bill } as never];
  }
  // Adds to the queue, with the path serving as the mutation id too. The pending count has to be
  // set along with it, because with a count of zero changesWait doesn't look at the queue at all.
  function saveChange(path: string): void {
    const request = { method: 'POST', path, body: {} };
    device.mutations.push({ mutationId: path, storeId: 7, userId: 3, sequence: 1, request } as never);
    state.offlineMode.status!.pendingMutations = 1;
  }

  test("goes to the service's order: found there, or sent right now", async () => {
    saveBill();
    replies['GET /api/pos/local-identity'] = { data: onService };
    assert.equal((await pay())?.id, 812);
    // The lookup alone was enough: nothing was posted, so the order is still queued, and yet the
    // register is back on live data.
    assert.deepEqual([device.orders.length, state.offlineMode.active], [1, false], 'also while the device keeps it');

    replies['GET /api/pos/local-identity'] = { data: null };
    assert.equal((await pay())?.id, 812);
    // With nothing found, the order is posted and leaves the queue.
    assert.deepEqual([device.orders.length, sent.at(-1)], [0, 'POST /api/orders']);
    assert.equal(state.offlineMode.checkoutReplay, false);
  });

  test('comes after the items that still wait on the device, and not before they are taken', async () => {
    saveBill();
    saveChange('/api/orders/-5/lines');
    replies['POST /api/orders/-5/lines'] = 409;
    await assert.rejects(pay(), /^Error: A change of this bill was refused\. See to it/);
    // The change was marked as refused by the first payment, and the second one sends it again all
    // the same.
    replies['POST /api/orders/-5/lines'] = { data: onService };
    replies['GET /api/pos/local-identity'] = { data: onService };
    assert.equal((await pay())?.id, 812);
    // The items go out ahead of the lookup, so the bill that is paid already contains them.
    assert.deepEqual(sent.slice(-2), ['POST /api/orders/-5/lines', 'GET /api/pos/local-identity']);
  });

  test('is not kept from live data by money for another bill that the service refuses', async () => {
    saveBill();
    saveChange('/api/orders/9/payments');
    replies['POST /api/orders/9/payments'] = 409;
    replies['GET /api/orders/9'] = { data: { id: 9, status: 'completed' } };
    replies['GET /api/pos/local-identity'] = { data: onService };
    assert.equal((await pay())?.id, 812);
    // The refused payment stays queued, but it no longer counts as work that waits, so offline
    // mode ends.
    assert.deepEqual([state.offlineMode.active, device.mutations.length], [false, 1]);
  });

  test('shows no live data while another order waits, whose table would look free; a refused one may', async () => {
    // The order of the two passes matters. The first leaves the register offline, which is the
    // state the second needs to show that a refused order lets it go live.
    for (const refused of [undefined, 'Sold out.']) {
      saveBill();
      device.orders.push({ ...device.orders[0]!, clientId: 'other', localOrder: { id: -6 } as Order, refused });
      assert.equal((await pay())?.id, 812);
      assert.equal(state.offlineMode.active, !refused);
    }
  });

  test('is refused in words, or quietly when the cashier went on', async () => {
    // No order was queued here and the lookup finds none, so there is nothing to send.
    await assert.rejects(pay(), /^Error: This bill is saved on this POS\./);
    // The client id fits but the device id doesn't, and both have to.
    replies['GET /api/pos/local-identity'] = { data: { ...onService, offline_device_id: CLIENT } };
    await assert.rejects(pay(), /^Error: The server returned a different saved bill\. Reopen/);
    replies = {};
    await assert.rejects(pay(), /^Error: Connect to the POS server to synchronize this saved bill/);
    // The service still can't be reached, but a payment that is no longer current ends without an
    // error.
    assert.equal(await pay(() => false), undefined);
    const unknown = { ...bill, offline_client_id: 'x' };
    await assert.rejects(
      synchronizeLegacyCheckoutBill(unknown, 7, () => true),
      /identity is unavailable/,
    );
  });

  test('opens on a lite register beside its main one, which sends the payment after the bill', async t => {
    // Cleans up even when an assertion fails, since both values live outside the test.
    t.after(() => {
      page.zazavevoPresence.status = null;
      Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
    });
    globalThis.KuvoLocalPos = {} as never;
    Object.assign(globalThis.POSBridge!, { localPosData: async () => ({ revision: 4 }) });
    Object.assign(device.status, { localDatabase: 1, localLan: 1, deviceLite: true });
    Object.assign(state.offlineMode, { localFirst: true, status: device.status });
    page.zazavevoPresence.status = { required: true, ready: true, mainReachable: false };
    await assert.rejects(pay());
    page.zazavevoPresence.status.mainReachable = true;
    // The very bill that was passed in comes back, still with id -5, once the main register can be
    // reached.
    assert.equal(await pay(), bill);
  });

  test("takes the service's order into the register database, under the ids of the device", async () => {
    // The register database keeps the device's id and notes the service's number beside it: -5
    // with server_id 812.
    const stored = { ...onService, id: -5, server_id: 812 };
    globalThis.KuvoLocalPos = {
      acknowledgements: () => ({ orders: { '-5': 812 } }),
      acknowledgedOrder: () => [{ section: 'data.orders', key: '-5', value: stored }],
    } as never;
    let applied = true;
    // Reads the flag at each call, so the test can switch from a write that isn't applied to one
    // that is.
    const localPosData = async ({ action }: { action: string }) =>
      action === 'watermark' ? { revision: 4 } : { applied, order: stored };
    Object.assign(globalThis.POSBridge!, { localPosData });
    device.status.localDatabase = 1;
    Object.assign(state.offlineMode, { localFirst: true, status: device.status });
    replies['GET /api/pos/local-identity'] = { data: onService };
    const made = { ...bill, lines: [] };
    // The reply table holds this same object, so the lines also show up in the lookup's answer.
    onService.lines = [];
    const payMade = () => synchronizeLegacyCheckoutBill(made, 7, () => true);

    applied = false;
    await assert.rejects(payMade(), /This bill changed during synchronization\. Reopen it/);
    applied = true;
    assert.deepEqual(await payMade(), stored);
    // The third payment returns its own bill without asking the service: three calls, but two
    // requests.
    assert.equal(await payMade(), made);
    assert.equal(sent.length, 2);
    Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
  });
});
