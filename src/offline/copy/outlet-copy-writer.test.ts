/*
 * Drives the writer of the outlet copy against a fake device that records which calls it gets and
 * can run a hook before one. The cases cover which loads are written, whose copy may be replaced,
 * what a change during a write does, and saving again while offline mode is active. The session
 * and the copy are checked apart, because the writer saves the session earlier and under fewer
 * conditions.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import type { PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { persistCurrentOfflineSnapshot, persistOfflineSnapshot } from './outlet-copy-writer';
import { offlineSnapshotBinding } from './snapshot-binding';

/**
 * A load that may be written as it stands; each case overrides just the fields it is about.
 */
const register = (fields: object = {}): PosData =>
  ({
    cashierProfile: { behavior: { offline_mode_allowed: true } },
    items: [{ id: 1 }],
    members: [{ id: 5 }],
    orders: [],
    ...fields,
  }) as never;

describe('the saved copy of the outlet', () => {
  usePage();
  const device = useOfflineDevice();

  test('follows whole loads only, and gets what a load left out from the copy before', async () => {
    device.status.defaultEnabled = true;
    // The order of the rows matters. The first fails for want of saved members, the second writes
    // the copy, and the last takes its members from that copy.
    const loads: [string, object, written: boolean, session: boolean][] = [
      ['without members, and none saved', { membersComplete: false }, false, true],
      ['whole', {}, true, true],
      ['for one screen', { screenDataOnly: true }, false, false],
      ['for the reservations', { reservationsScreenOnly: true }, false, false],
      ['for the orders', { ordersScreenOnly: true, catalogComplete: false }, false, false],
      ['open orders only', { ordersComplete: false }, false, true],
      ['without members', { members: [], membersComplete: false }, true, true],
    ];
    for (const [name, fields, written, session] of loads) {
      // Emptied for each load, so that a call made for an earlier row can't satisfy this one.
      device.asked = [];
      assert.equal(await persistOfflineSnapshot(register(fields)), written, name);
      assert.equal(device.asked.includes('saveOfflineSnapshot'), written, name);
      assert.equal(device.asked.includes('savePosSession'), session, name);
    }
    // The last load had an empty member list, so member 5 can only come from the copy before.
    assert.deepEqual(device.snapshot?.posData.members, [{ id: 5 }]);
    assert.deepEqual(device.snapshot?.binding, offlineSnapshotBinding());
  });

  test("takes the place of another cashier's, unless something of that one still has to be sent", async () => {
    // A waiting sale keeps the other cashier's copy in place; a refused one no longer does.
    const cases: [string, orders: object[], written: boolean][] = [
      ['a sale waits', [{ clientId: 'a' }], false],
      ['one was refused', [{ clientId: 'a', refused: 'Sold out' }], true],
      ['nothing waits', [], true],
    ];
    for (const [name, orders, written] of cases) {
      const boot = { user: { id: 4 } };
      // Set anew for each case, since a successful write replaces the snapshot of user 4 with one
      // of user 3.
      Object.assign(device, { orders, snapshot: { storeId: 7, boot } });
      assert.equal(await persistOfflineSnapshot(register()), written, name);
      assert.equal(device.snapshot?.boot.user.id, written ? 3 : 4, name);
    }
  });

  test('ends where the outlet forbids it, and the device then stops offline mode', async () => {
    const profile = { behavior: { offline_mode_allowed: false } };
    assert.equal(await persistOfflineSnapshot(register({ cashierProfile: profile })), false);
    assert.deepEqual([device.status.enabled, device.snapshot], [false, null]);
    // The session is saved before the outlet's permission is looked at, so it exists although the
    // copy doesn't.
    assert.ok(device.session);
    assert.match(state.offlineMode.lastError, /^Offline ordering was disabled/);
  });

  test("drops a write when the outlet or user changes while it waits, and keeps nobody else's views", async () => {
    device.status.defaultEnabled = true;
    // The hook changes the outlet while the writer waits for the status. The check after that wait
    // then ends the write before the device gets a copy.
    device.before['getOfflineModeStatus'] = () => {
      state.storeId = 8;
    };
    assert.equal(await persistOfflineSnapshot(register()), false);
    assert.equal(device.snapshot, null);

    device.before = {};
    state.storeId = 7;
    // Views bound to the given user. The first load brings those of user 3, the second those of
    // user 4, and the copy must still hold the first.
    const views = (userId: number) => ({ offlineViews: { binding: { ...offlineSnapshotBinding(), userId } } });
    await persistOfflineSnapshot(register(views(3)));
    await persistOfflineSnapshot(register(views(4)));
    assert.equal(device.snapshot!.posData.offlineViews?.binding?.userId, 3);
  });

  test('is known of, though an order came in while the device wrote it', async () => {
    device.status.defaultEnabled = true;
    // A new cache during the write stands for the order that came in. After the write the code
    // asks just whether the owner is the same and offline mode is still off, so status and copy
    // are taken over all the same.
    device.before['saveOfflineSnapshot'] = () => {
      state.cache = {};
    };
    await persistOfflineSnapshot(register());
    const { status, snapshot } = state.offlineMode;
    assert.deepEqual([status?.snapshotAvailable, snapshot?.posData.items], [true, [{ id: 1 }]]);
  });

  test('is saved again after a change without the service', async () => {
    device.status.defaultEnabled = true;
    state.posData = register({ items: [{ id: 2 }] });
    // Nothing is saved while offline mode is inactive, though the register has data.
    assert.equal(await persistCurrentOfflineSnapshot(), false);
    state.offlineMode.active = true;
    assert.equal(await persistCurrentOfflineSnapshot(), true);
    // With the device enabled by default, the session is written along with the copy, so the next
    // start has the change too.
    assert.deepEqual([device.snapshot?.posData.items, device.session?.posData.items], [[{ id: 2 }], [{ id: 2 }]]);
  });
});
