/*
 * Plays the Android app's side of offline mode in memory, so that tests can look at what was
 * stored and make actions fail. `useOfflineDevice` fills one `device` object before each test and
 * puts a bridge over it on `globalThis`. A call on that bridge is noted in `asked`, passes the
 * test's `before` hook, and then reads or changes `device`. Replies about the offline work carry a
 * status worked out at that moment from the stored entries, so nothing has to keep the counts in
 * step.
 */
import { afterEach, beforeEach } from 'node:test';
import { POSBridgeError } from '../../src/bridge/android/pos-bridge-error';
import { resetOfflineContext } from '../../src/offline/offline-context';
import type { OfflineModeStatus, OfflineSnapshot, StoredMutation, StoredOrder } from '../../src/shared/records';
import { page, state } from '../../src/shell/state';
import { sessionOf } from './session';

/** What the app keeps for a register that works from a saved copy, in memory. */
export interface OfflineDevice {
  /**
   * Holds what is set directly. The counts and the snapshot and session marks are worked out for
   * each reply, so setting those here has no effect on what the page is told.
   */
  status: OfflineModeStatus;
  snapshot: OfflineSnapshot | null;
  session: OfflineSnapshot | null;
  /**
   * `refused` holds the reason given when an entry failed. The entry stays in the list until it is
   * resolved.
   */
  orders: (StoredOrder & { refused?: string })[];
  mutations: (StoredMutation & { refused?: string })[];
  /** The actions that the page asked for, in their order. */
  asked: string[];
  /** Runs before an action; one that throws makes it fail. */
  before: Record<string, (() => void | Promise<void>) | undefined>;
}

/** An app never begins its count anew. */
let sequence = 1000;

export const DEVICE_ID = '5d1b3c1e-0f7a-4c5e-9c1d-2f6a7b8c9d0e';

/** An Android register with offline mode on, signed in as Sari in outlet 7, for each test of the `describe`. */
export function useOfflineDevice(): OfflineDevice {
  // The same object serves all tests of the `describe` and is empty until the first hook runs.
  // Read its fields inside a test: one taken out earlier would be undefined, or belong to the test
  // before.
  const device = {} as OfflineDevice;
  beforeEach(() => {
    Object.assign(device, emptyDevice());
    globalThis.POSBridge = bridgeTo(device) as never;
    Object.assign(state, { boot: sessionOf(), storeId: 7, route: 'pos', cache: {} });
    state.cashierProfile = { behavior: { offline_mode_allowed: true } } as never;
  });
  afterEach(async () => {
    // Snapshot writes still under way need the bridge, so they are awaited before it is taken off
    // `globalThis`.
    await page.offlineSnapshotWrites;
    resetOfflineContext();
    Reflect.deleteProperty(globalThis, 'POSBridge');
    Object.assign(state, { boot: null, storeId: null, route: 'dashboard', cache: {} });
    Object.assign(state.offlineMode, { lastError: '', mappings: {}, syncRetry: null });
    localStorage.removeItem('nalvo.pos.refused-work.v1');
  });
  return device;
}

function emptyDevice(): OfflineDevice {
  const status = { enabled: true, networkAvailable: true, deviceId: DEVICE_ID };
  return { status, snapshot: null, session: null, orders: [], mutations: [], asked: [], before: {} };
}

function bridgeTo(device: OfflineDevice): object {
  // The worked-out fields come after the spread and win over stored ones. Refused entries still
  // count as pending: two orders, one of them refused, give `pendingOrders` 2 and `failedOrders`
  // 1.
  const status = (): OfflineModeStatus => ({
    ...device.status,
    snapshotAvailable: device.snapshot !== null,
    sessionAvailable: device.session !== null,
    storeId: device.snapshot?.storeId ?? null,
    userId: device.snapshot?.boot.user.id ?? null,
    pendingOrders: device.orders.length,
    pendingMutations: device.mutations.length,
    failedOrders: device.orders.filter(({ refused }) => refused).length,
    failedMutations: device.mutations.filter(({ refused }) => refused).length,
  });
  // The app tells nobody what became of an entry.
  const asKept = ({ refused: _, ...entry }: { refused?: string }) => entry;
  const without = <Entry>(entries: Entry[], taken: (entry: Entry) => boolean) => entries.filter(entry => !taken(entry));
  const actions: Record<string, (...given: never[]) => object> = {
    getOfflineModeStatus: status,
    setOfflineSessionState({ active }: { active: boolean }) {
      device.status.offlineSessionActive = active;
      return status();
    },
    configureOfflineMode({ enabled }: { enabled: boolean }) {
      device.status.enabled = enabled;
      return { status: status() };
    },
    saveOfflineSnapshot(snapshot: OfflineSnapshot) {
      device.snapshot = snapshot;
      return { status: status() };
    },
    getOfflineSnapshot: () => ({ snapshot: device.snapshot, status: status() }),
    savePosSession(session: OfflineSnapshot) {
      device.session = session;
      return {};
    },
    getPosSession: () => ({ session: device.session }),
    enqueueOfflineOrder(entry: StoredOrder) {
      // Queueing an order twice under one `clientId` keeps the first entry and answers with it, so
      // a repeated send adds no second order.
      const known = device.orders.find(({ clientId }) => clientId === entry.clientId);
      if (!known) device.orders.push(entry);
      return { entry: known ?? entry, status: status() };
    },
    enqueueOfflineMutation(entry: StoredMutation) {
      sequence += 1;
      // These marks are spread last and replace any that the page sent. The sequence runs on
      // across tests, so compare its order and not a fixed number.
      const marks = { deviceId: DEVICE_ID, userId: state.boot!.user.id, sequence };
      device.mutations.push({ ...entry, ...marks });
      return { entry: device.mutations.at(-1), status: status() };
    },
    getOfflineOrders: () => ({ orders: device.orders.map(asKept), status: status() }),
    getOfflineMutations: () => ({ mutations: device.mutations.map(asKept), status: status() }),
    resolveOfflineOrder(clientId: string) {
      // An id that isn't there leaves the list as it was. The failing actions below differ: for an
      // unknown id `Object.assign` gets undefined and throws, so the page's call is rejected.
      device.orders = without(device.orders, entry => entry.clientId === clientId);
      return { status: status() };
    },
    resolveOfflineMutation(mutationId: string) {
      device.mutations = without(device.mutations, entry => entry.mutationId === mutationId);
      return { status: status() };
    },
    failOfflineOrder(clientId: string, refused: string) {
      Object.assign(device.orders.find(entry => entry.clientId === clientId)!, { refused });
      return { status: status() };
    },
    failOfflineMutation(mutationId: string, refused: string) {
      Object.assign(device.mutations.find(entry => entry.mutationId === mutationId)!, { refused });
      return { status: status() };
    },
  };
  const operations = Object.entries(actions).map(([name, action]) => [
    name,
    async (...given: unknown[]) => {
      // Noted before the hook runs, so an action that is made to fail still appears in `asked`,
      // while `device` stays unchanged by it.
      device.asked.push(name);
      await device.before[name]?.();
      // Like the app's channel, which carries text.
      return JSON.parse(JSON.stringify(action(...(JSON.parse(JSON.stringify(given)) as never[]))));
    },
  ]);
  return {
    isAvailable: true,
    ready: Promise.resolve(null),
    Error: POSBridgeError,
    // Answers at once and isn't wrapped like the actions, so it never shows up in `asked`.
    canReadPosCloud: () => false,
    ...Object.fromEntries(operations),
  };
}
