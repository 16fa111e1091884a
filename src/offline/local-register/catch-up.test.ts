/*
 * Runs the register's catch-up with a made-up device and service, and checks what reaches the
 * register and which revision is kept. Before each test a new set of bridge actions and a fetch
 * that answers from `replies` are put in place; a test fills in the replies, queues changes that
 * wait where it needs them, then calls `catchUpLocalRegister`. The device's side shows in
 * `revision` and `given`, the service's side in `asked`. Retries go through `setTimeout`, so the
 * tests about pauses replace it. After a test the real fetch comes back and a pending retry is
 * cleared.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, mock, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import type { LocalChange, LocalRevision, OfflineSnapshot, RegisterShift } from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import '../database/local-register-refresh.script';
import * as offline from '../index';

describe('a register database that falls behind', () => {
  usePage();
  const device = useOfflineDevice();
  useRegisterDatabase(device);
  const { fetch } = globalThis;
  let asked: string[];
  let replies: Record<string, unknown>;
  let revision: LocalRevision;
  /** What the device refuses, as it was changed here. */
  let ownKeys: string[];
  // What the database was handed last, in order: a change with a value reads as new, one with null
  // as gone.
  let given: string[];
  let paidBy: unknown;

  beforeEach(() => {
    connectDoubles({
      offline,
      orders: {
        refreshPosFromLiveEvent: () => undefined,
        invalidatePosTransactionData: () => undefined,
        rememberPaymentMethodSettings: async methods => {
          paidBy = methods;
        },
      },
      workspace: { takeDeliveredBills: async () => undefined },
    });
    state.boot = sessionOf();
    state.posData = registerData();
    // With both at 1 the catch-up reads single changes. A different `localRevisions`, or no
    // deltas, would make it copy the whole outlet anew.
    Object.assign(device.status, { localRevisions: 1, localDeltas: 1 });
    // Service order 90 is known here as -17. Without a remembered revision the catch-up has to ask
    // the device where it stands.
    Object.assign(state.offlineMode, { mappings: { orders: { '-17': 90 } }, remoteRevision: null, catchupRetry: 0 });
    // The device starts at catalog 4 and the service at 5, with orders at 9 on both sides: by
    // default just the catalog is behind.
    [asked, ownKeys, revision] = [[], [], { catalog: 4, orders: 9 }];
    replies = { '/api/pos/local-revision': { catalog: 5, orders: 9 } };
    const actions: Record<string, (request: { value?: LocalRevision; changes?: LocalChange[] }) => object> = {
      'remote-revision': ({ value }) => {
        // One action serves both ways: with a value it stores the acknowledged revision, without
        // one it tells the stored one.
        revision = value ?? revision;
        return { revision };
      },
      watermark: () => ({ revision: 3 }),
      'remote-changes': ({ changes }) => {
        given = changes!.map(({ key, value }) => `${key} ${value ? 'is new' : 'is gone'}`);
        // Like the real database, it answers with the changes it took. Those for `ownKeys` are
        // left out, and the register must not show them.
        return { changes: changes!.filter(({ key }) => !ownKeys.includes(key)) };
      },
    };
    // An action that isn't listed gets an empty object, so a call a test doesn't care about still
    // has an answer.
    const localPosData = async ({ action, ...request }: { action: string }) => actions[action]?.(request) ?? {};
    Object.assign(globalThis.POSBridge!, { localPosData });
    globalThis.fetch = async url => {
      const path = String(url).split('?')[0]!;
      asked.push(path);
      if (path === '/api/bootstrap') return Response.json({ ...state.boot, language: 'id' });
      // A number stands for a failure with that status and a path without a reply is a 404; other
      // values arrive wrapped in `data`.
      const reply = path in replies ? replies[path] : 404;
      return typeof reply === 'number' ? Response.json({}, { status: reply }) : Response.json({ data: reply });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    // A catch-up that failed or was held up leaves a timer of 15 seconds or more, which would
    // otherwise fire into a later test.
    clearTimeout(state.offlineMode.catchupTimer);
  });
  const changed = (section: string, ...keys: unknown[]) => ({
    changes: keys.map(record_key => ({ section, record_key })),
  });

  test('reads the one product that changed', async () => {
    replies['/api/pos/local-changes'] = changed('items', 1);
    replies['/api/resources/items'] = [{ id: 1, sell_price: 21_000 }];
    await offline.catchUpLocalRegister();
    assert.deepEqual(
      state.posData!.items.map(({ sell_price }) => sell_price),
      [21_000, 5000],
    );
    // `replies` keeps the order in which its keys were added, so this checks the sequence too: the
    // revision, then the list of changes, then the one product.
    assert.deepEqual(asked.slice(0, 3), Object.keys(replies));
    assert.deepEqual(revision, { catalog: 5, orders: 9 });

    asked = [];
    // An announcement may arrive late: orders 3 is older than the 9 known here. The newer of both
    // is taken for each part, which gives 5 and 9 again, so the service isn't asked.
    await offline.catchUpLocalRegister({ revision: { catalog: 5, orders: 3 } });
    assert.deepEqual(asked, []);
  });

  test('keeps what was sold here meanwhile, and knows its orders again', async () => {
    const made = savedOrder({ id: -17, order_number: 'A-17' });
    state.posData!.orders = [made, savedOrder()];
    // Order 90 has a reply and comes back paid. Order 101 has none, so its 404 turns into a
    // deletion, which the database then refuses because of `ownKeys`.
    replies['/api/pos/local-changes'] = changed('orders', 90, 101);
    replies['/api/orders/90'] = savedOrder({ id: 90, status: 'paid' });
    ownKeys = ['101'];
    const { cache } = state;
    await offline.catchUpLocalRegister({ revision: { orders: 12 } });
    // The catalog stays at 4 while orders go from 9 to 12. A new cache generation begins just when
    // the catalog moved, so the cache must be the same object.
    assert.equal(state.cache, cache, 'what is read for a view holds');
    // The paid order is filed under -17 and its service number 90 is removed in the same go;
    // otherwise the bill could stand in the register twice.
    assert.deepEqual(given, ['90 is gone', '-17 is new', '101 is gone'], 'no bill has two names');
    const { orders } = state.posData!;
    assert.deepEqual(
      orders.map(({ id, order_number, status }) => [id, order_number, status]),
      [
        [-17, 'A-17', 'paid'],
        [101, 'M-101', 'open'],
      ],
    );
  });

  const changeSettings = () => {
    // The key `$` means the section as a whole, so a change that waits for one of its records
    // matches it whatever its id.
    replies['/api/pos/local-changes'] = changed('configuration', '$');
    for (const path of ['receipt-profile', 'branding', 'sales-types'])
      replies[`/api/${path}`] = [{ id: 1, name: 'Baru' }];
    for (const path of ['barcodes', 'fees', 'toppings']) replies[`/api/catalog/item-${path}`] = [];
    replies['/api/cashier-profile'] = { behavior: { quick_order: false } };
    replies['/api/pos/local-policy'] = { fees: [{ id: 4 }], rules: { tax_on_item: true }, promotions: [] };
    replies['/api/cashier-options'] = { salesSettings: {}, paymentMethods: { methods: [] } };
    replies['/api/pos-tables'] = { tables: [{ id: 11 }], table_count: 1 };
  };

  test('leaves a setting that was just changed here for the next time', async () => {
    changeSettings();
    const profile = { behavior: { offline_mode_allowed: true, quick_order: true } };
    state.posData!.cashierProfile = profile as never;
    const request = { method: 'PUT', path: '/api/cashier-profile', body: {} };
    device.mutations.push({ mutationId: 'm', storeId: 7, userId: 3, sequence: 1, request } as never);
    device.status.pendingMutations = 1;
    await offline.catchUpLocalRegister();
    const { cashierProfile, fees } = state.posData!;
    // The waiting profile is left out while the fees are taken. The catalog stays at 4 instead of
    // 5, so that the profile is read again later.
    assert.deepEqual([cashierProfile, fees, revision.catalog], [profile, [{ id: 4 }], 4]);

    // It has gone out: now the service's settings are the newest.
    device.mutations.length = device.status.pendingMutations = 0;
    await offline.catchUpLocalRegister();
    assert.deepEqual([state.cashierProfile!.behavior!.quick_order, revision.catalog], [false, 5]);
  });

  test('opens no shift again that was closed here while the service was asked', async () => {
    const shift = { id: 55, store_id: 7, operator_id: 3, end_time: null } as RegisterShift;
    state.posData!.offlineViews!.registerShifts = [{ ...shift }];
    replies['/api/pos/local-changes'] = changed('registerShifts', 55);
    let closing: Promise<unknown> | undefined;
    // The getter runs at the moment the service's list is read, so the shift is closed here after
    // the first look at the queue and before the changes are applied.
    Object.defineProperty(replies, '/api/register-shifts', {
      get() {
        closing = offline.queueOfflineApiMutation('/api/register-shifts/55/close', { method: 'PATCH', body: '{}' });
        return [shift];
      },
    });
    await offline.catchUpLocalRegister();
    await closing;
    const [shown] = state.posData!.offlineViews!.registerShifts!;
    // The second look at the queue, just before applying, finds the closing and drops the
    // service's open shift. The catalog stays at 4, since something was held up.
    assert.deepEqual([!!shown!.end_time, revision.catalog], [true, 4]);
  });

  test('holds up no settings for a payment that waits', async () => {
    changeSettings();
    state.boot!.permissions.finance = { read: true } as never;
    replies['/api/receivables'] = { accounts: [{ id: 7 }] };
    // Changes whose rule touches `data.orders` are not counted as holding anything up. So the
    // receivables are taken and the catalog reaches 5 with the payment still in the queue.
    const request = { method: 'POST', path: '/api/orders/101/payments', body: {} };
    device.mutations.push({ mutationId: 'm', storeId: 7, userId: 3, sequence: 1, request } as never);
    device.status.pendingMutations = 1;
    await offline.catchUpLocalRegister();
    assert.deepEqual([state.posData!.offlineViews!.receivables, revision.catalog], [{ accounts: [{ id: 7 }] }, 5]);
  });

  test('takes its time to read again what a change that waits here holds up', async t => {
    const pauses: number[] = [];
    const { setTimeout } = globalThis;
    const note = (work: () => void, delay = 0) => {
      // Requests set long timers as well. The callback's source text tells the retry apart, and
      // from 1000 on a retry that came too soon would be noted too.
      if (delay >= 1000 && /catchUp/.test(`${work}`)) pauses.push(delay);
      return setTimeout(work, delay);
    };
    t.mock.method(globalThis, 'setTimeout', note as never);
    changeSettings();
    const request = { method: 'PUT', path: '/api/cashier-profile', body: {} };
    device.mutations.push({ mutationId: 'm', storeId: 7, userId: 3, sequence: 1, request } as never);
    device.status.pendingMutations = 1;
    await offline.catchUpLocalRegister();
    // The catalog is still behind after a held-up run. The usual pause of one second would ask the
    // service over and over while the change waits, perhaps for hours.
    assert.deepEqual(pauses, [15_000]);
  });

  test('takes the settings as a whole, with the new session', async () => {
    changeSettings();
    state.offlineMode.snapshot = { boot: state.boot!, storeId: 7, posData: state.posData! } as OfflineSnapshot;
    await offline.catchUpLocalRegister();
    const { fees, salesSettings, tables, offlineViews, members } = state.posData!;
    // The rules come from the policy reply and are put into the sales settings, which the cashier
    // options sent empty.
    assert.deepEqual([fees, salesSettings, tables], [[{ id: 4 }], { rules: { tax_on_item: true } }, [{ id: 11 }]]);
    assert.deepEqual([members, offlineViews!.promotions, offlineViews!.memberPrograms!.cards!.length], [[], [], 1]);
    assert.equal(state.cashierProfile!.behavior!.quick_order, false);
    assert.deepEqual([state.boot!.language, device.session?.boot.language], ['id', 'id'], 'also after a restart');
    assert.deepEqual(paidBy, { methods: [] }, 'an open payment hears of it');
    // The outlet allows no offline work any more.
    assert.equal(offline.localFirstEnabled(), false);
  });

  test('tries again later, each time after a longer pause', async t => {
    const { setTimeout } = globalThis;
    let pause = 0;
    const noteLong = (work: () => void, delay = 0) => {
      if (delay >= 15_000) pause = delay;
      return setTimeout(work, delay);
    };
    t.mock.method(globalThis, 'setTimeout', noteLong as never);
    replies['/api/pos/local-revision'] = 500;
    const pauses: number[] = [];
    for (let times = 0; times < 7; times++) {
      await offline.catchUpLocalRegister();
      pauses.push(pause / 1000);
    }
    // The pause is 15 seconds times two to the number of failures so far, at most 300: the sixth
    // would be 480 and the seventh 960.
    assert.deepEqual(pauses, [15, 30, 60, 120, 240, 300, 300]);
    assert.equal(state.offlineMode.catchupRetry, 7);
    assert.deepEqual(revision, { catalog: 4, orders: 9 });
  });

  describe('reads at its next try', () => {
    let again: (() => void) | undefined;
    beforeEach(() => {
      const { setTimeout } = globalThis;
      const keep = (work: () => void, delay = 0) => {
        // The retry is kept for the test to start by hand, while other timers run as usual. Its 0
        // is no real timer, so clearing it does nothing.
        if (delay < 1000 || !/catchUp/.test(`${work}`)) return setTimeout(work, delay);
        again = work;
        return 0;
      };
      mock.method(globalThis, 'setTimeout', keep as never);
      replies['/api/pos/local-revision'] = { catalog: 4, orders: 10 };
      replies['/api/orders/101'] = savedOrder({ status: 'paid' });
    });
    afterEach(() => mock.restoreAll());

    test('what it missed, though the last announcement is older', async () => {
      // The service stands at orders 10 and the device at 9. A retry that went by this announced 8
      // would find nothing new; it has to ask the service.
      state.offlineMode.wantedRevision = { catalog: 4, orders: 8 };
      replies['/api/pos/local-changes'] = 422;
      await offline.catchUpLocalRegister();
      replies['/api/pos/local-changes'] = changed('orders', 101);
      again!();
      // `again` starts the run before it returns, so the promise to wait for is already there.
      await state.offlineMode.localCatchup;
      assert.deepEqual([state.posData!.orders[0]?.status, revision.orders], ['paid', 10]);
    });

    test('what it was asked for while it read', async () => {
      let asks = 0;
      Object.defineProperty(replies, '/api/pos/local-changes', {
        enumerable: true,
        get() {
          replies['/api/pos/local-revision'] = { catalog: 4, orders: 11 };
          // Asked just once, or the second run would want a third. The running catch-up still aims
          // at orders 10, so 11 is reached by the retry.
          if (!asks++) void offline.catchUpLocalRegister();
          return changed('orders', 101);
        },
      });
      await offline.catchUpLocalRegister();
      again!();
      await state.offlineMode.localCatchup;
      assert.equal(revision.orders, 11);
    });
  });
});
