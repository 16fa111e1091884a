/*
 * Drives saved-work triggers end to end, from a device report, a presence check or a wake-up to
 * what reaches the service and what is drawn. A fake device holds the snapshot and the queue, and
 * a fake fetch notes the path of each request in sent, or fails as a lost network does while
 * online is false. Redraws land in drawn as 'live' or 'offline', so a test can tell which view the
 * register took. The shared state is put back after each test, because the next one starts from
 * it.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { refreshZazaVevoPresence } from '../lite/presence-check';
import { handleOfflineModeStatus } from './status-event';
import { resumeSavedPosWork } from './sync-triggers';

describe('when saved work is sent', () => {
  usePage();
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  let sent: string[];
  let drawn: string[];
  let online: boolean;
  let busy: boolean;

  beforeEach(() => {
    sent = [];
    drawn = [];
    online = true;
    busy = false;
    connectDoubles({
      offline,
      orders: { refreshPosFromLiveEvent: () => drawn.push('live'), posLiveInputFocused: () => busy },
      registerCatalog: { renderPOS: async () => drawn.push('offline') },
    });
    device.snapshot = {
      storeId: 7,
      boot: sessionOf(),
      posData: { cashierProfile: state.cashierProfile, orders: [] },
    } as never;
    // One reply has to suit each caller: it carries the session's fields for a bootstrap and an ok
    // with empty data for the rest. The query is cut off, so the expected lists name bare paths.
    globalThis.fetch = async url => {
      if (!online) throw new TypeError('Failed to fetch');
      sent.push(String(url).split('?')[0]!);
      return Response.json({ ...sessionOf(), ok: true, data: {} });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    Object.assign(state, { posView: 'sale', submittingOrder: false, checkoutOpening: false, posPendingWrites: 0 });
  });

  function saveChange(): void {
    const request = { method: 'POST', path: '/api/orders/1/lines', body: {} };
    const marks = { deviceId: DEVICE_ID, storeId: 7, userId: 3, sequence: 1, capturedAt: 1 };
    device.mutations = [{ mutationId: 'change', request, ...marks } as never];
  }

  test('the device loses its network and finds it again: the register follows, and then has live data', async () => {
    const report = (networkAvailable: boolean) => {
      Object.assign(device.status, { networkAvailable });
      online = networkAvailable;
      return globalThis.POSBridge!.getOfflineModeStatus().then(handleOfflineModeStatus);
    };
    await report(false);
    assert.deepEqual([state.offlineMode.active, drawn], [true, ['offline']]);
    saveChange();
    await report(false);
    // The second report finds offline mode active already, so nothing is drawn again, and without
    // a network the change stays on the device.
    assert.deepEqual([state.offlineMode.active, drawn.length, sent], [true, 1, []]);
    await report(true);
    assert.deepEqual([state.offlineMode.active, drawn.at(-1), sent], [false, 'live', ['/api/orders/1/lines']]);
  });

  test('waiters nearby are locked until it has arrived: it goes as soon as the service answers their cashier', async () => {
    state.boot!.permissions = { pos: { read: true } };
    await refreshZazaVevoPresence({ force: true });
    sent = [];
    saveChange();
    // Five minutes of the pause are left. Without the wake-up that ends it, the change would still
    // be waiting when the last assertion runs.
    const pause = { storeId: 7, userId: 3, delay: 300_000, after: Date.now() + 300_000 };
    Object.assign(state.offlineMode, { active: true, syncRetry: pause });
    const report = async () => {
      await refreshZazaVevoPresence({ force: true });
      // The running check is kept in savedSyncCheck; waiting for it lets the sending finish before
      // sent is compared.
      await state.offlineMode.savedSyncCheck;
      return sent;
    };
    online = false;
    assert.deepEqual(await report(), []);
    online = true;
    assert.deepEqual(await report(), ['/api/pos/presence', '/api/orders/1/lines']);
  });

  test('a report that was overtaken while it was checked counts no more', async () => {
    let lose = () => {};
    globalThis.fetch = () =>
      new Promise((_resolve, reject) => {
        lose = () => reject(new TypeError('Failed to fetch'));
      });
    // Not awaited on purpose: its network check hangs until lose() is called, and by then the
    // second report is the newest.
    const late = handleOfflineModeStatus({ ...device.status, networkAvailable: false });
    await handleOfflineModeStatus({ ...device.status, networkAvailable: true });
    lose();
    await late;
    assert.deepEqual([state.offlineMode.active, state.offlineMode.status?.networkAvailable], [false, true]);
  });

  test('a network that is back before the saved copy is open is not waited for', async () => {
    online = false;
    // The hook runs while the saved copy is being opened. It removes itself first, so that it
    // can't run a second time, and then reports the network as back. The outer report still draws
    // the offline view, and goes live because it reads the latest status instead of its own.
    device.before['getOfflineMutations'] = async () => {
      device.before = {};
      online = true;
      device.status.networkAvailable = true;
      await handleOfflineModeStatus(await globalThis.POSBridge!.getOfflineModeStatus());
    };
    device.status.networkAvailable = false;
    await handleOfflineModeStatus(await globalThis.POSBridge!.getOfflineModeStatus());
    assert.deepEqual([state.offlineMode.active, drawn], [false, ['offline', 'live']]);
  });

  test('a lost network takes nothing out of the hands of a busy cashier', async () => {
    busy = true;
    Object.assign(device.status, { networkAvailable: false });
    online = false;
    await handleOfflineModeStatus(await globalThis.POSBridge!.getOfflineModeStatus());
    // Offline mode is on, yet the gentle refresh was chosen over a full redraw, which would take
    // away what is being typed.
    assert.deepEqual([state.offlineMode.active, drawn], [true, ['live']]);
  });

  test('comes back to live data only once the session is renewed, and asks once for many triggers', async () => {
    state.offlineMode.active = true;
    Object.assign(state.boot!, { permissions: { orders: {} } });
    // Both calls share one running check, hence a single bootstrap request. Afterwards nothing is
    // offline or pending, so a further wake-up stops before it asks the service.
    await Promise.all([resumeSavedPosWork({ wake: true }), resumeSavedPosWork({ wake: true })]);
    assert.deepEqual([sent, drawn, state.offlineMode.active], [['/api/bootstrap'], ['live'], false]);
    sent = [];
    await resumeSavedPosWork({ wake: true });
    assert.deepEqual(sent, []);
  });

  test('never while the cashier is busy, nobody looks, or the device cannot read its queues', async () => {
    document.body.innerHTML = '<form id="payment-form"></form>';
    saveChange();
    await resumeSavedPosWork();
    assert.deepEqual([sent, device.mutations.length], [[], 1], 'paying');
    document.body.innerHTML = '';
    const busy: [string, object][] = [
      ['opening the checkout', { checkoutOpening: true }],
      ['placing an order', { submittingOrder: true }],
      ['writing', { posPendingWrites: 1 }],
      ['in the back office', { route: 'orders' }],
    ];
    // Each round starts from these values, so just one field at a time can be what holds the
    // change back.
    const idle = { posView: 'sale', checkoutOpening: false, submittingOrder: false, posPendingWrites: 0, route: 'pos' };
    saveChange();
    for (const [name, fields] of busy) {
      Object.assign(state, idle, fields);
      await resumeSavedPosWork();
      assert.deepEqual([sent, device.mutations.length], [[], 1], name);
    }
    Object.assign(state, idle);
    // A storage error ends the check before anything is sent, even though the cashier is idle and
    // a change waits.
    device.status.storageError = 'damaged';
    await resumeSavedPosWork();
    assert.deepEqual(sent, []);
    device.status.storageError = undefined;
    await resumeSavedPosWork();
    assert.deepEqual(sent, ['/api/orders/1/lines']);
  });
});
