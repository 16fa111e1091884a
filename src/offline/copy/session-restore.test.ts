/*
 * Restarts the register from a saved session and checks whether it comes up offline or live,
 * depending on the orders and changes still queued. The cases run one after the other on the same
 * state, so a live case that follows an offline one also shows that the offline mode doesn't
 * linger.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { connectSubsystems } from '../../shell/connect-subsystems';
import { state } from '../../shell/state';
import { setRefused } from '../device-queues';
import { restoreApkSession } from './session-restore';

describe('a tablet that starts anew with its saved session', () => {
  usePage(MAIN_PAGE);
  const device = useOfflineDevice();
  beforeEach(() => {
    drawMainPage();
    localStorage.clear();
    const behavior = { offline_mode_allowed: true };
    const copy = { storeId: 7, boot: sessionOf(), posData: { cashierProfile: { behavior }, orders: [] } } as never;
    // The same copy serves as the session to reopen and as the snapshot that going offline reads.
    Object.assign(device, { snapshot: copy, session: copy });
    // Nothing is drawn.
    state.outletSelectionRequired = true;
    connectAllBut({ orders: { connectOrderPush: () => undefined, refreshPosFromLiveEvent: () => undefined } });
  });
  afterEach(() => {
    state.outletSelectionRequired = false;
    connectSubsystems();
  });

  const order = (clientId: string) => ({ clientId, storeId: 7, userId: 3, payload: {}, localOrder: { id: -5 } });
  const change = (mutationId: string, sequence: number, path: string) => ({
    mutationId,
    sequence,
    storeId: 7,
    userId: 3,
    request: { method: 'POST', path, body: {} },
  });
  const added = change('added', 1, '/api/orders/9/lines');
  // It follows the other change to order 9, so once that one is refused, this one waits behind it
  // without a refusal of its own.
  const addedLater = change('added later', 2, '/api/orders/9/lines');
  // It belongs to order 8, so a refusal on order 9 doesn't hold it back; that alone keeps the last
  // case offline.
  const paid = change('paid', 3, '/api/orders/8/payments');

  test('shows what others do, unless live data lacks what may still go out', async () => {
    const cases = [
      { saved: [], refused: [], isOffline: false },
      { saved: [order('sold')], refused: [], isOffline: true },
      { saved: [order('sold')], refused: ['sold'], isOffline: false },
      { saved: [order('sold'), added, addedLater], refused: ['sold', 'added'], isOffline: false },
      { saved: [order('sold'), added, paid], refused: ['sold', 'added'], isOffline: true },
    ];
    for (const { saved, refused, isOffline } of cases) {
      // Orders carry a clientId and changes a mutationId, which is how one list fills both queues.
      const isOrder = (entry: object) => 'clientId' in entry;
      device.orders = saved.filter(isOrder) as never;
      device.mutations = saved.filter(entry => !isOrder(entry)) as never;
      for (const id of refused) await setRefused(id === 'sold' ? 'order' : 'mutation', id, 'This item is sold out.');
      // Asked for after the queues are filled, because the restore looks at the pending count in
      // the status before it reads the queues.
      const status = await globalThis.POSBridge!.getOfflineModeStatus();
      assert.equal(await restoreApkSession(status), true);
      assert.equal(state.offlineMode.active, isOffline, saved.map(entry => Object.values(entry)[0]).join());
      localStorage.clear();
    }
  });
});
