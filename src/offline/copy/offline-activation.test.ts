/*
 * Checks the switch from the live service to the saved copy, from the first failure to the opened
 * register. A simulated device supplies the snapshot, the queued work and its status, and records
 * what it was asked. The tests cover what the opened data consists of, the conditions that refuse
 * the switch, and that simultaneous or repeated calls open the copy once. A refused or failed
 * switch has to leave the register inactive.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { OfflineSnapshot } from '../../shared/records';
import { state } from '../../shell/state';
import { activateOfflineMode } from './offline-activation';

/**
 * A copy of outlet 7 that may be opened by default. Passing an empty behavior takes away the
 * outlet's permission, which must be exactly true.
 */
const copyOf = (boot = sessionOf(), behavior: object = { offline_mode_allowed: true }): OfflineSnapshot =>
  ({ storeId: 7, boot, posData: { cashierProfile: { behavior }, orders: [{ id: 1, store_id: 7 }] } }) as never;

describe('going over to the saved copy', () => {
  usePage();
  const device = useOfflineDevice();
  beforeEach(() => {
    device.snapshot = copyOf();
    localStorage.clear();
  });

  test('opens the copy with what waits on the device, and tells the device why', async () => {
    // As after a fresh start: nobody is known yet, so user and outlet have to come from the copy.
    Object.assign(state, { boot: null, storeId: null });
    const localOrder = { id: -5, store_id: 7 };
    device.orders = [{ clientId: 'a', storeId: 7, userId: 3, payload: {}, localOrder } as never];
    assert.equal(await activateOfflineMode(new TypeError('Failed to fetch')), true);
    // The queued order -5 joins order 1 of the copy and stands before it.
    assert.deepEqual(
      state.posData!.orders.map(({ id }) => id),
      [-5, 1],
    );
    assert.deepEqual([state.boot!.user.id, state.storeId, state.offlineMode.active], [3, 7, true]);
    assert.deepEqual([state.offlineMode.lastError, device.status.offlineSessionActive], ['Failed to fetch', true]);
  });

  test('sells what the office has added since the copy was made', async () => {
    // The copy has epoch 5 and item 1. A menu on the screen with epoch 9 is newer and keeps item
    // 2; one with epoch 3 is older, so the copy's single item counts. The orders come from the
    // copy both times, hence one order although the screen had none.
    const menu = (seasonalEpoch: number, ...ids: number[]) => ({ items: ids.map(id => ({ id })), seasonalEpoch });
    for (const [shownAt, known] of [
      [9, [1, 2]],
      [3, [1]],
    ] as const) {
      Object.assign(device.snapshot!.posData, menu(5, 1));
      Object.assign(state, { posData: { ...menu(shownAt, 1, 2), catalogComplete: true, orders: [] } });
      // An active register answers true at once, so the second round would otherwise pass without
      // a switch.
      state.offlineMode.active = false;
      assert.equal(await activateOfflineMode(), true);
      const { items, orders } = state.posData!;
      assert.deepEqual([items.map(({ id }) => id), orders.length], [known, 1]);
    }
  });

  test('opens nothing that belongs to others or is forbidden', async () => {
    const refusals: Record<string, () => void> = {
      'signed out': () => localStorage.setItem('nalvo.pos.signed-out.v1', '1'),
      'another user worked here last': () => localStorage.setItem('nalvo.pos.authenticated-user.v1', '8'),
      'another user is signed in': () => Object.assign(state, { boot: sessionOf({ user: { id: 8 } }) }),
      'another outlet': () => Object.assign(state, { storeId: 8 }),
      'no offline work in this session': () => Object.assign(state.boot!.session, { offline_allowed: false }),
      'no offline work in the outlet': () => Object.assign(device, { snapshot: copyOf(sessionOf(), {}) }),
      'offline mode is off': () => Object.assign(device.status, { enabled: false }),
      'nothing saved': () => Object.assign(device, { snapshot: null }),
      'signed out meanwhile': () => {
        // The queues are read after the first permission check, so this sign-out is caught only by
        // the check that follows them.
        device.before['getOfflineOrders'] = () => localStorage.setItem('nalvo.pos.signed-out.v1', '1');
      },
    };
    // Every refusal starts from a state in which the switch would succeed, so that the one thing
    // prepare changes is the reason for the false. The session is made anew because one case
    // alters it in place.
    for (const [name, prepare] of Object.entries(refusals)) {
      localStorage.clear();
      device.before = {};
      Object.assign(device, { snapshot: copyOf() });
      device.status.enabled = true;
      Object.assign(state, { boot: sessionOf(), storeId: 7 });
      prepare();
      assert.equal(await activateOfflineMode(), false, name);
      assert.deepEqual([state.offlineMode.active, state.posData], [false, null], name);
    }
  });

  test('happens once, and a copy that cannot be read leaves the register as it was', async () => {
    device.before['getOfflineOrders'] = () => {
      throw new Error('The queue is damaged.');
    };
    // The damaged queue must not reject to the caller: the answer is false and the message is kept
    // as the last error.
    assert.equal(await activateOfflineMode(), false);
    assert.deepEqual([state.offlineMode.active, state.offlineMode.lastError], [false, 'The queue is damaged.']);

    device.before = {};
    device.asked = [];
    // This try succeeds, so the failed one before it didn't block later ones. The two calls share
    // a single switch.
    assert.deepEqual(await Promise.all([activateOfflineMode(), activateOfflineMode()]), [true, true]);
    const { posData } = state;
    assert.equal(await activateOfflineMode(), true);
    // The same object, not an equal one: opening the copy again would replace the data that the
    // cashier has worked on since.
    assert.equal(state.posData, posData);
    assert.equal(device.asked.filter(name => name === 'getOfflineSnapshot').length, 1);
  });
});
