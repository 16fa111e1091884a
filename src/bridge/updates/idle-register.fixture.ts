/*
 * Puts the shared state, the page and the app bridge into one known condition for a test: a
 * register in the sale view, left alone just long enough to count as idle. leaveRegisterAlone ends
 * all work through endWork, then signs in and fills nativeAppUpdate, while connectApp separately
 * puts an app behind globalThis.POSBridge. Tests change single things afterwards, so whatever then
 * holds an update back comes from that change. forgetRegister takes the state and the bridge down
 * again.
 */
import { sessionOf } from '../../../tools/testing/session';
import { $ } from '../../shell/dom';
import { emptyCartMeta, page, state } from '../../shell/state';
import type { POSBridge } from '../android/pos-bridge';
import { POSBridgeError } from '../android/pos-bridge-error';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate } from './app-update-state';
import { IDLE_AFTER_MS } from './register-idleness';

/** What of the main page the update flows look at. */
export const REGISTER_PAGE = `<div id="toast-stack"></div><main id="auth-screen" class="hidden" hidden></main>
  <main id="main-content"></main><div id="modal-root"></div><div id="extras"></div>`;

/**
 * Version code 200 waits over the installed 190, and nobody has to allow it first. Tests share
 * this object, so copy it before changing it, as leaveRegisterAlone does.
 */
export const READY: AppUpdateStatus = {
  installedVersion: '1.9.0',
  installedVersionCode: 190,
  availableVersion: '2.0.0',
  availableVersionCode: 200,
  channel: 'release',
  state: 'ready',
  ready: true,
  automaticUpdates: true,
  canRequestInstall: true,
};

/** A register at which nobody has done anything for two minutes, and nothing is left to do. */
export function leaveRegisterAlone(): void {
  document.documentElement.dataset['posBridgeHost'] = 'android';
  for (const id of ['toast-stack', 'modal-root', 'extras']) $(`#${id}`)!.textContent = '';
  document.querySelector('.pos-apk-update-banner')?.remove();
  endWork();
  state.boot = { ...sessionOf(), session: { selected_store_id: 7, offline_allowed: true } };
  Object.assign(state, { storeId: 7, route: 'pos' });
  Object.assign(nativeAppUpdate, { state: { ...READY }, supported: true });
  // Exactly the limit, by the clock as it stands now: a test that mocks Date.now has to do so
  // before this runs.
  nativeAppUpdate.lastInteraction = Date.now() - IDLE_AFTER_MS;
}

/**
 * Set-up and teardown both pass through here, so a state that holds updates back has to be reset
 * here or it leaks into the next test.
 */
function endWork(): void {
  Object.assign(state, {
    posView: 'sale',
    cart: [],
    cartMeta: emptyCartMeta(),
    order: null,
    editingOrderId: null,
    cashierTableOrder: null,
    cashierTableEdit: null,
    cashierTableOperations: null,
    submittingOrder: false,
    checkoutOpening: false,
    posPendingWrites: 0,
    posRefreshing: false,
    posRefreshRestarting: false,
  });
  const idle = { active: false, syncing: false, syncPromise: null, checkoutReplay: false, localCatchup: null };
  Object.assign(state.offlineMode, { status: { pendingOperations: 0 }, dataRefreshInFlight: null, ...idle });
  page.qrPrintPending.clear();
  Object.assign(nativeAppUpdate, { dismissed: 0, request: null });
}

export function forgetRegister(): void {
  endWork();
  Object.assign(state, { boot: null, storeId: null, route: 'dashboard' });
  Object.assign(state.offlineMode, { status: null });
  Object.assign(nativeAppUpdate, { state: null, supported: false });
  globalThis.POSBridge = undefined;
}

type Replies = { [Name in keyof POSBridge]?: unknown };

/** An app that answers what the test gives, and says no to everything else. Returns what it was asked. */
export function connectApp(replies: Replies): string[] {
  const asked: string[] = [];
  const operation = (name: string) => async (payload?: unknown) => {
    asked.push(payload === undefined ? name : `${name} ${JSON.stringify(payload)}`);
    const reply = replies[name as keyof POSBridge];
    // Only undefined counts as no answer; null goes out as a reply. The call is noted already, so
    // refused ones are in the list too.
    if (reply === undefined) throw new POSBridgeError('UNKNOWN_ACTION', `The app does not know ${name}.`);
    return typeof reply === 'function' ? reply(payload) : reply;
  };
  globalThis.POSBridge = new Proxy({ isAvailable: true } as POSBridge, {
    has: () => true,
    // An operation without a reply is still a function, so calling it gives a rejected promise and
    // not a TypeError.
    get: (bridge, name) => (name in { isAvailable: 1 } ? bridge.isAvailable : operation(String(name))),
  });
  return asked;
}
