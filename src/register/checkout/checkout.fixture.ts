/*
 * Sets up and clears away the page and the shared register state for checkout tests. A test file
 * calls the function once while its suite is being defined: the hooks it registers fill the state
 * before each test and blank it after the last one. The returned record stays the same object
 * throughout.
 */
import { after, beforeEach } from 'node:test';
import { connectAllBut } from '../../../tools/testing/doubles';
import { MAIN_PAGE } from '../../../tools/testing/main-page';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';

const EVERYTHING = { read: true, create: true, update: true };

/** A register at which Sari takes payments, in a page without the checkout's panels; `printed` says what it prints. */
export function useCheckout(): { printed: string[] } {
  const register = { printed: [] as string[] };
  usePage(`${MAIN_PAGE}<div id="main-content"></div>`);
  beforeEach(() => {
    // Emptied in place, because the tests hold on to this very array; a new one would leave them
    // reading the old.
    register.printed.length = 0;
    connectAllBut({
      print: { openReceipt: (id, type) => void register.printed.push(`${type} ${id}`) as never },
      devices: { pulseCashDrawer: async () => ({}) },
    });
    const permissions = { members: EVERYTHING, orders: EVERYTHING, payments: EVERYTHING, vouchers: EVERYTHING };
    const posData = registerData();
    Object.assign(state, { boot: sessionOf({ permissions }), storeId: 7, route: 'pos', posView: 'orders', posData });
    // The profile is the one inside the register data, so both places in the state show the same
    // object.
    Object.assign(state, { order: null, cashierTableOrder: null, cache: {}, cashierProfile: posData.cashierProfile });
    sessionStorage.clear();
    for (const id of ['toast-stack', 'modal-root']) $(`#${id}`)!.textContent = '';
  });
  after(() => {
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', posView: 'sale', posData: null });
    Object.assign(state, { order: null, cashierTableOrder: null, cache: {}, cashierProfile: null });
  });
  return register;
}
