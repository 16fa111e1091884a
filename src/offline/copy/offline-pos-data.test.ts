/*
 * Checks the register data that is put together from the saved copy and the device's queues. One
 * order may be known in three forms: queued on the device, saved in the copy, and stored by the
 * service under another id. The tests establish which form wins, which copies are refused with
 * which message, and which queued changes belong to this user and outlet.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../../shell/state';
import { offlineQueuedMutations } from '../device-queues';
import { offlinePosData } from './offline-pos-data';

const CLIENT = '0b26aec6-723d-4a2b-8f65-e71ac4c3c6cb';

describe('the register data without the service', () => {
  usePage();
  const device = useOfflineDevice();

  // A form paid at the service wins over everything. Otherwise the later update time decides
  // between the saved and the queued form.
  test('has each order once: as the service paid it, as it was changed last, else as it waits', async () => {
    const queued = { id: -5, store_id: 7, offline_client_id: CLIENT, update_time: 20, status: 'open' };
    // The service has its own id for the order, 812 in place of -5. The two are matched by client
    // id, here in the other letter case, and by device.
    const onService = { id: 812, store_id: 7, offline_client_id: CLIENT.toUpperCase(), offline_device_id: DEVICE_ID };
    const other = { id: 3, store_id: 7 };
    // Each case lists the saved forms, then the id and update time that must remain. With the
    // queued form at 20, a saved 10 loses and a saved 30 wins, while the paid 812 beats even that
    // 30 without having a time.
    const cases: [string, saved: object[], id: number, updateTime: number | undefined][] = [
      ['not saved yet', [], -5, 20],
      ['saved before its last change', [{ ...queued, update_time: 10 }], -5, 20],
      ['changed since', [{ ...queued, update_time: 30 }], -5, 30],
      ['open at the service', [{ ...onService, status: 'open' }], -5, 20],
      [
        'paid at the service',
        [
          { ...onService, status: 'paid' },
          { ...queued, update_time: 30 },
        ],
        812,
        undefined,
      ],
    ];
    const entry = { clientId: CLIENT, deviceId: DEVICE_ID, storeId: 7, userId: 3, payload: {}, localOrder: queued };
    device.orders = [entry as never];
    for (const [name, saved, id, updateTime] of cases) {
      const posData = { cashierProfile: { store_id: 7 }, orders: [other, ...saved] };
      state.offlineMode.snapshot = { storeId: 7, boot: sessionOf(), posData } as never;
      const { orders } = await offlinePosData();
      // Exactly two rows: the disputed order once and first, then order 3, which has to come
      // through untouched.
      assert.deepEqual(
        orders.map(order => [order.id, order.update_time]),
        [
          [id, updateTime],
          [3, undefined],
        ],
        name,
      );
    }
    // Reading the data also puts the copy's cashier profile into the state.
    assert.equal(state.cashierProfile?.store_id, 7);
  });

  test('says what is wrong with a copy that cannot serve', async () => {
    // No snapshot has been set in this test, so the copy counts as unavailable.
    await assert.rejects(offlinePosData, /unavailable. Reconnect and download it again\.$/);
    // The copy belongs to user 4 while user 3 is signed in.
    const boot = sessionOf({ user: { id: 4 } });
    state.offlineMode.snapshot = { storeId: 7, boot, posData: {} } as never;
    await assert.rejects(offlinePosData, /different employee or outlet/);
  });

  test('knows the changes that wait, in their order, without those of others', async () => {
    // Sequences may be text or numbers and are ordered as numbers: 2, 9, 10. Compared as text, 10
    // would come first. Outlet '7' matches 7, and an entry with no user or user 0 counts as this
    // user's, while outlet 8 and user 4 are left out.
    const entries = [
      { mutationId: 'c', sequence: '10', storeId: 7, userId: 3 },
      { mutationId: 'a', sequence: 2, storeId: '7' },
      { mutationId: 'other outlet', sequence: 3, storeId: 8, userId: 3 },
      { mutationId: 'other user', sequence: 4, storeId: 7, userId: 4 },
      { mutationId: 'b', sequence: 9, storeId: 7, userId: 0 },
    ];
    device.mutations = entries as never;
    assert.deepEqual(
      (await offlineQueuedMutations()).map(({ mutationId }) => mutationId),
      ['a', 'b', 'c'],
    );
  });
});
