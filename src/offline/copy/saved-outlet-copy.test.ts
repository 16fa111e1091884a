/*
 * Checks the queue that device writes go through, the binding that ties saved data to a company,
 * outlet and user, and the cleaning of a copy when it is opened. The last group reads a copy
 * through the local database and checks which views survive for a different user.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { OfflineSnapshot } from '../../shared/records';
import { state } from '../../shell/state';
import { queueOfflineSnapshotWrite, readDeviceSnapshot, sanitizeOfflineSnapshot } from './saved-outlet-copy';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';

describe('what the device keeps', () => {
  usePage();
  // The tests set the session and outlet on the shared state, which would otherwise leak into the
  // next one.
  afterEach(() => {
    Object.assign(state, { boot: null, storeId: null });
  });

  test('is written one after the other, whatever becomes of those before', async () => {
    const steps: string[] = [];
    const write = (name: string, fails = false) =>
      queueOfflineSnapshotWrite(async () => {
        steps.push(`${name} begins`);
        // Gives way to other work in the middle of a write. Without the queue, the second would
        // begin before the first ends, and the steps would show it.
        await new Promise(setImmediate);
        steps.push(`${name} ends`);
        if (fails) throw new Error(name);
        return name;
      });
    // Both are queued before either is awaited; the failure of the first reaches its own caller
    // and doesn't stop the second.
    const [first, second] = [write('first', true), write('second')];
    await assert.rejects(first, { message: 'first' });
    assert.equal(await second, 'second');
    assert.deepEqual(steps, ['first begins', 'first ends', 'second begins', 'second ends']);
  });

  test("loses another user's saved views when it is opened", () => {
    const boot = sessionOf();
    // The copies differ in the user of the views' binding alone: 3 is the session's user, 4 is
    // somebody else.
    const saved = (userId: number) =>
      ({
        boot,
        storeId: 7,
        posData: { items: [], offlineViews: { binding: { ...offlineSnapshotBinding(boot, 7), userId } } },
      }) as unknown as OfflineSnapshot;
    const [mine, other] = [saved(3), saved(4)];
    assert.deepEqual(sanitizeOfflineSnapshot(mine), mine);
    assert.deepEqual(sanitizeOfflineSnapshot(other).posData, { items: [] });
    // Cleaning gives back a new copy, and the one passed in keeps its views.
    assert.ok(other.posData.offlineViews);
    assert.equal(sanitizeOfflineSnapshot(null), null);
  });

  test('belongs to one company, outlet and user', () => {
    state.boot = sessionOf({ stores: [{ id: 7, company_id: 2 }, { id: 8 }] });
    state.storeId = 7;
    const mine = offlineSnapshotBinding();
    // The company comes from the entry of outlet 7 in the session's store list.
    assert.deepEqual(mine, { schema: 1, companyId: 2, storeId: 7, userId: 3 });
    assert.ok(offlineBindingsMatch(structuredClone(mine)));
    assert.ok(!offlineBindingsMatch(offlineSnapshotBinding(state.boot, 8)));
    // A company of 0 matches nothing, not even an equal binding; otherwise two copies of unknown
    // companies would pass for the same.
    const unknown = { ...mine, companyId: 0 };
    assert.ok(!offlineBindingsMatch(unknown, unknown));
  });
});

describe('a copy that came from the main register', () => {
  usePage();
  useRegisterDatabase(useOfflineDevice());

  test('has the offers of the outlet for a waiter too, but nobody else’s shifts', async () => {
    const boot = state.boot!;
    const views = { promotions: [{ id: 1 }], promotionsLoaded: true, registerShifts: [{ id: 2 }] };
    // The copy's session and outlet stay the same throughout, so the binding of the views alone
    // decides what is kept.
    const copy = (binding: object) => ({ boot, storeId: 7, posData: { offlineViews: { binding, ...views } } });
    const own = offlineSnapshotBinding(boot, 7);
    const read = async (binding: object) => {
      globalThis.KuvoLocalPos = { read: async () => copy(binding) } as never;
      const { snapshot } = await readDeviceSnapshot();
      return sanitizeOfflineSnapshot(snapshot)!.posData.offlineViews;
    };
    // Same company and outlet, other user: the promotions are kept and the shifts are dropped.
    const waiters = await read({ ...own, userId: 4 });
    assert.deepEqual([waiters?.promotions, waiters?.registerShifts], [views.promotions, undefined]);
    assert.deepEqual((await read(own))?.registerShifts, views.registerShifts);
    // With another outlet in the binding the promotions go as well, and no views are left.
    assert.equal(await read({ ...own, storeId: 8 }), undefined);
  });
});
