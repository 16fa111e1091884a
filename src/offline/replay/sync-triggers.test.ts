/*
 * Checks when the network's return starts a data update: each case sets the route and the two
 * refresh marks, calls `handlePosOnline` and counts the calls of a doubled `refreshCashierData`.
 */
import assert from 'node:assert/strict';
import { afterEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { handlePosOnline } from './sync-triggers';

describe('the network is back', () => {
  usePage();
  afterEach(() => {
    // The cases write to the shared state, so its route and marks are set anew after the test.
    state.route = 'dashboard';
    Object.assign(state.offlineMode, { dataRefreshOnReconnect: false, dataRefreshInFlight: null });
  });

  test('a data update that waited for it runs, unless one does already or nobody looks', () => {
    const cases: [route: string, waits: boolean, runs: boolean, updates: number][] = [
      ['pos', true, false, 1],
      ['pos', false, false, 0],
      ['pos', true, true, 0],
      ['orders', true, false, 0],
    ];
    for (const [route, dataRefreshOnReconnect, dataRefreshInFlight, expected] of cases) {
      let updates = 0;
      connectDoubles({
        registerCatalog: {
          checkNativeImageManifest: async () => {},
          refreshCashierData: async () => {
            updates += 1;
          },
        },
      });
      state.route = route;
      Object.assign(state.offlineMode, { dataRefreshOnReconnect, dataRefreshInFlight });
      handlePosOnline();
      // The count is read without waiting, so the update has to start within the call itself.
      assert.equal(updates, expected);
    }
  });
});
