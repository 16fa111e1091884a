/*
 * Puts the page and the shared state into a known condition before each test, and clears the main
 * parts of it after the last one. Calling useLiveRegister within a describe installs these hooks
 * and returns one object shared with the doubled subsystems: tests switch isLocal and isMain on
 * it, and read caughtUp and priced as counters. Between a change and its assertion, settled lets
 * the pending answers come in.
 */
import { after, beforeEach } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';

/** Lets everything go on that only waits for answers. */
export async function settled(): Promise<void> {
  // One round is one turn of the event loop, with its promise callbacks; five let a handler await
  // several answers in a row.
  for (let round = 0; round < 5; round++) await new Promise(setImmediate);
}

/**
 * Sari's register, with bill 101 in hand; `isLocal` has it work from a database of its own, `isMain` also for lite
 * registers.
 */
export function useLiveRegister(): { isLocal: boolean; isMain: boolean; caughtUp: number; priced: number } {
  const register = { isLocal: false, isMain: false, caughtUp: 0, priced: 0 };
  usePage(`${MAIN_PAGE}<div id="main-content"></div>`);
  beforeEach(() => {
    // Filled anew, not replaced: the tests and the doubles below hold on to this very object.
    Object.assign(register, { isLocal: false, isMain: false, caughtUp: 0, priced: 0 });
    connectAllBut({
      registerCatalog: { renderPOS: async () => undefined, priceBehindSearch: async () => void register.priced++ },
      offline: {
        localFirstEnabled: () => register.isLocal,
        nativeLanSupported: () => register.isMain,
        catchUpLocalRegister: async () => void register.caughtUp++,
      },
    });
    const permissions = { orders: { read: true } };
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, route: 'pos', posView: 'tables' });
    // The bill in hand has version 1, so an answer with update_time 2 is newer.
    Object.assign(state, { posData: registerData(), order: savedOrder({ update_time: 1 }), cache: {} });
    Object.assign(state, { cashierTableOrder: null, cashierTableOperations: null });
    Object.assign(page, { outletSyncTimer: null, posLiveRefreshTimer: null });
    localStorage.clear();
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null });
    Object.assign(state, { order: null, cashierTableOrder: null, cache: {} });
  });
  return register;
}
