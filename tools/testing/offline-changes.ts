/*
 * Sets up a register without service and lets a test send changes through the real offline queue.
 * The device's hook first lays out the bridge and the session; this one then fills `state` with
 * register data, connects the doubles and puts the pricing and split globals in place. `queue`
 * hands a request to `queueOfflineApiMutation`, and the test reads the outcome from its answer or
 * from `device`. `useRegisterDatabase` adds to that setup, so call it after `useOfflineChanges`.
 */
import { afterEach, beforeEach } from 'node:test';
import { queueOfflineApiMutation } from '../../src/offline/changes/mutation-queue';
import { offlineData } from '../../src/offline/offline-data';
import { quoteOrder } from '../../src/offline/quote/order-quote';
import { repriceLocalOrder } from '../../src/register/ticket/prices/local-pricing-lines';
import { money } from '../../src/shared/money/money';
import { state } from '../../src/shell/state';
import { connectDoubles } from '../../src/subsystems';
import { type OfflineDevice, useOfflineDevice } from './offline-device';
import { registerData, savedOrder } from './register-data';

interface OfflineChanges {
  device: OfflineDevice;
  /** Sends "METHOD /address" as the request layer does while there is no service, and answers its `data`. */
  queue<Data = Record<string, unknown>>(request: string, body?: unknown, more?: object): Promise<{ data: Data }>;
}

/** A register that works from its saved copy, for each test of the `describe`. */
export function useOfflineChanges(): OfflineChanges {
  // This comes before the hook below because hooks run in the order they are registered, and that
  // one writes to `state.boot`, which the device's hook sets.
  const device = useOfflineDevice();
  beforeEach(() => {
    state.posData = registerData();
    state.cashierProfile = state.posData.cashierProfile;
    state.offlineMode.active = true;
    state.boot!.permissions = { orders: { update: true } };
    // Saved data and repricing are the real functions; the cart payload and the card number are
    // fixed, so a test can compare results.
    connectDoubles({
      offline: { offlineData },
      ticket: { cartOrderPayload: () => ({ lines: [] }) as never, repriceLocalOrder },
      loyalty: { randomMemberCardNumber: () => '123456789012' },
      workspace: {
        cashierShiftBelongsTo: ({ store_id, operator_id }, { storeId, userId }) =>
          store_id === storeId && operator_id === userId,
      },
    });
    globalThis.KuvoLocalPricing = { quote: quoteOrder, money };
    globalThis.NalvoCheckoutSplit = {
      quantityStep: () => 1,
      // The source bill comes back with a grand total of 1 and the separated one with id -1, so a
      // test can tell both from the bill it sent.
      offlinePreview: source => ({ source: { ...source!, grand_total: 1 }, separated: savedOrder({ id: -1 }) }),
    } satisfies Partial<NonNullable<typeof NalvoCheckoutSplit>> as never;
  });
  afterEach(() => {
    Reflect.deleteProperty(globalThis, 'KuvoLocalPricing');
    Reflect.deleteProperty(globalThis, 'NalvoCheckoutSplit');
  });
  return {
    device,
    async queue(request, body = {}, more = {}) {
      const [method, url] = request.split(' ') as [string, string];
      // A string goes out untouched, so a test can choose the exact text. `more` is spread last
      // and may replace even the method or the body.
      const text = typeof body === 'string' ? body : JSON.stringify(body);
      return (await queueOfflineApiMutation(url, { method, body: text, ...more })) as never;
    },
  };
}

/** The same register, but working from its own database. */
export function useRegisterDatabase(device: OfflineDevice): void {
  beforeEach(() => {
    globalThis.KuvoLocalPos = {} as never;
    // The bridge is built anew before each test, so this has to be added each time, after the
    // device's hook has run.
    Object.assign(globalThis.POSBridge!, { localPosData: async () => ({}) });
    device.status.localDatabase = 1;
    Object.assign(state.offlineMode, { localFirst: true, status: device.status });
  });
  afterEach(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPos'));
}
