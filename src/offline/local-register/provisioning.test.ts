/*
 * Fills a register database from the service, from data already loaded or from the main register,
 * and enters it, with doubles for the bridge, fetch and the neighbouring subsystems. Tests change
 * the prepared answers: replies for the service, database.replies for the device. The outcome is
 * then read from state, from what the database was given and from the paths that were asked. State
 * and globals are shared, so beforeEach sets them up anew.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { sessionOf } from '../../../tools/testing/session';
import * as ticketDrafts from '../../register/ticket/drafts/pos-ticket-drafts';
import type { Order, PosData } from '../../shared/records';
import { emptyCartMeta, state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { DeviceDatabase } from '../database/device-database.fixture';
import * as offline from '../index';
import { noteRefusalReason } from '../refusal-notes';
import '../database/local-pos-store.script';
import '../database/local-register-refresh.script';
import { enterLocalRegister } from './register-entry';

/**
 * Held here because afterEach deletes the global, and an imported script doesn't run a second time
 * to set it again.
 */
const { KuvoLocalPos } = globalThis;

describe('the register database', () => {
  usePage('<main id="main-content"></main>');
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  let database: DeviceDatabase;
  let asked: string[];
  /** The service's data by path; a number refuses. */
  let replies: Record<string, unknown>;

  const READ = { read: true };
  // Its own revision, 1 and 1, differs from the 4 and 9 of the service's records, so that a test
  // can tell which of them was kept.
  const policy = {
    protocol: 1,
    revision: { catalog: 1, orders: 1 },
    nextSequence: 5,
    fees: [{ id: 1 }],
    seasonalPrices: [],
    rules: { tax_on_item: true },
    operationReasons: [],
    promotions: [{ id: 91 }],
    birthdayBenefit: null,
    pointRules: { earn: 1 },
  };

  beforeEach(() => {
    connectDoubles({
      offline,
      ticket: {
        dropCartPreview: () => undefined,
        // Puts cart and header straight into state, where the placement tests look for them.
        beginTicket: ({ cart, header } = {}) =>
          void Object.assign(state, { cart, cartMeta: { ...emptyCartMeta(), ...header } }),
      },
      registerCatalog: { prefetchPosCatalogImages: () => undefined },
      orders: { connectOrderPush: () => undefined },
      workspace: { readOpenOrders: async () => replies['/api/orders'] as Order[] },
    });
    globalThis.KuvoLocalPos = KuvoLocalPos;
    database = new DeviceDatabase();
    Object.assign(device.status, { localDatabase: 1, localRevisions: 1 });
    // These go by the action asked of the bridge, while the replies further down go by path.
    database.replies = {
      commit: device.status,
      watermark: { revision: 3 },
      'remote-revision': { revision: { catalog: 4, orders: 9 } },
    };
    Object.assign(globalThis.POSBridge!, database.bridge);
    Object.assign(state, { cart: [], cartMeta: emptyCartMeta(), posPendingWrites: 0 });
    // Rights to items and fees only. Options and combos go by the right to items; the other
    // collections, members among them, must come out empty without a request.
    state.boot = sessionOf({ permissions: { items: READ, fees: READ } });
    state.offlineMode.status = device.status;
    asked = [];
    replies = {
      '/api/pos/local-revision': { catalog: 4, orders: 9 },
      '/api/pos/local-policy': policy,
      '/api/resources/items': [{ id: 1 }],
      '/api/resources/options': [{ id: 21, item_id: 1 }],
      '/api/resources/combos': [{ id: 3 }],
      '/api/combos/3/fees': [{ id: 8 }],
      '/api/cashier-profile': { behavior: { offline_mode_allowed: true } },
      '/api/orders': [{ id: 101, store_id: 7 }],
      '/api/orders/101': savedOrder(),
      '/api/coupons': 404,
    };
    // The query is cut off, so one reply serves a path whatever store or view is asked for.
    globalThis.fetch = async url => {
      const path = String(url).split('?')[0]!;
      asked.push(path);
      if (path === '/api/bootstrap') return Response.json(state.boot);
      // A path without a prepared reply gives an empty list, which is why cards and top-up plans
      // come out as [] in the first test.
      const reply = replies[path] ?? [];
      return typeof reply === 'number' ? Response.json({}, { status: reply }) : Response.json({ data: reply });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
  });

  // WHOLE stands below its use, which works because seed is first called inside a test.
  const seed = (more: Partial<PosData> = {}) => registerData({ ...WHOLE, ...more });
  const WHOLE = { catalogComplete: true, ordersComplete: true, membersComplete: true };

  test('takes in the whole outlet, and the register works from it', async () => {
    // The service has order 101 and the database 102, so the ids in state tell where they were
    // read from.
    database.orders = [savedOrder({ id: 102 })];
    assert.equal(await offline.provisionLocalRegister(null), true);
    assert.ok(offline.localFirstEnabled() && !state.offlineMode.active);
    const { items, options, combos, members, fees, orders, offlineViews, salesSettings } = state.posData!;
    // The path of the fees collection has no reply and gives an empty list, so this fee can only
    // come from the policy.
    assert.deepEqual([items, members, fees], [[{ id: 1 }], [], [{ id: 1 }]]);
    assert.deepEqual(options, [{ id: 21, item_id: 1 }]);
    assert.deepEqual(combos, [{ id: 3, items: [], barcodes: [], fee_ids: [8], details_pending: false }]);
    assert.deepEqual([salesSettings!.rules, offlineViews!.promotions], [{ tax_on_item: true }, [{ id: 91 }]]);
    // Coupons are absent altogether: their 404 is skipped and not stored as an empty list.
    assert.deepEqual(offlineViews!.memberPrograms, { pointRules: { earn: 1 }, cards: [], topupPlans: [] });
    // What the database has is newer than what was written.
    assert.deepEqual(
      orders.map(({ id }) => id),
      [102],
    );
    // The open order came as a bare row; its line shows that /api/orders/101 was read before the
    // row was written.
    assert.equal((database.rows.get('data.orders') as Order[])[0]!.lines.length, 1);
    // The watermark 3 is the database's own, and the revision is that of /api/pos/local-revision,
    // not the policy's.
    const { header } = database.begun!;
    assert.deepEqual([header._local_watermark, header._server_revision], [3, { catalog: 4, orders: 9 }]);
    assert.ok(!asked.includes('/api/resources/members'));
    // The acknowledgement isn't awaited by the code that sends it, so the test lets timers pass
    // until it has gone out.
    while (!asked.includes('/api/pos/local-ack')) await new Promise(done => setTimeout(done));
    // The saved session carries no items of its own, although the database has them.
    assert.equal(device.session!.posData.items.length, 0);
  });

  test('stands where that of the main register stood, when it comes from there', async () => {
    await offline.provisionLocalRegister(null);
    // Set only after the first run, so that the second one meets a device that has its database
    // already and now has neighbours too.
    Object.assign(device.status, { localLan: 1, deviceLite: true, localDeltas: 1 });
    await offline.refreshOfflineModeStatus(true);
    // This grant fits the user and the store and has far more than a day left, so
    // authorizeLocalLan needs no new one.
    Object.assign(database.replies, {
      'lan-authorization': { userId: state.boot!.user.id, storeId: 7, expires: Number.MAX_SAFE_INTEGER },
      'lan-ready': { ready: true, mainReachable: true },
      'remote-revision': { revision: { catalog: -1, orders: -1 } },
    });
    asked = [];
    assert.equal(await offline.provisionLocalRegister(null), true);
    // The service wasn't asked for items, so they can't have come from there.
    assert.ok(!asked.includes('/api/resources/items'));
    assert.deepEqual(state.offlineMode.remoteRevision, { catalog: 4, orders: 9 });

    // That was weeks ago, and the service has forgotten what has changed since: once more, and not again and again.
    database.replies['lan-proxy'] = { httpStatus: 200, body: { data: { reset: true } } };
    // The reset makes it start over, and it must end at the revision given here, not at 4 and 9.
    await offline.catchUpLocalRegister({ revision: { catalog: 90, orders: 95 } });
    assert.deepEqual(state.offlineMode.remoteRevision, { catalog: 90, orders: 95 });
  });

  test('knows what came in before it was made, in the shift that is open', async () => {
    const shift = { id: 6, operator_id: 3, start_time: 10, end_time: null };
    // Only the missing end_time makes a shift open: the summary is asked for shift 6, not for 5.
    replies['/api/register-shifts'] = [shift, { ...shift, id: 5, end_time: 9 }];
    replies['/api/register-shift-summary'] = { summary_version: 2, collected_total: 39_400 };
    await offline.provisionLocalRegister(null);
    const { collected_total, start_time, end_time } = state.posData!.offlineViews!.shiftBefore!;
    assert.deepEqual([collected_total, start_time], [39_400, 10]);
    assert.ok(end_time! > start_time);

    // Made anew, it goes by the service only up to what is still on its way there.
    const change = { storeId: 7, request: { method: 'POST', path: '/api/orders/101/payments', body: {} } };
    // Captured at 20, 30 and 40. The first is noted as refused and no longer counts as on its way,
    // so the summary ends at 30, which lies after the start at 10.
    const queue = [20, 30, 40].map(time => ({ ...change, mutationId: `${time}`, sequence: time, capturedAt: time }));
    device.mutations = queue as never;
    noteRefusalReason('20', 'Paid already');
    await offline.provisionLocalRegister(null);
    assert.equal(state.posData!.offlineViews!.shiftBefore!.end_time, 30);
  });

  test('is made of what the register has just loaded', async () => {
    assert.equal(await offline.provisionLocalRegister(seed()), true);
    const downloads = asked.filter(path => path.startsWith('/api/resources') || path === '/api/bootstrap');
    assert.deepEqual(downloads, []);
    // The seed has two items and the service only one, so these are the seed's.
    assert.equal(state.posData!.items.length, 2);
  });

  test('is read again when somebody sold meanwhile', async () => {
    let writes = 0;
    const { localPosData } = database.bridge;
    const selling = async (request: never) => {
      const { action } = request as { action: string };
      // Counts the reads of orders. The first reply is taken before the database changes, so it
      // lacks order -5 while the watermark moves from 3 to 4.
      if (action === 'orders' && !writes++) {
        const reply = await localPosData(request);
        database.orders = [savedOrder({ id: -5 })];
        database.replies.watermark = { revision: 4 };
        return reply;
      }
      return localPosData(request);
    };
    Object.assign(globalThis.POSBridge!, { localPosData: selling });
    await offline.provisionLocalRegister(seed());
    // Two reads: the changed watermark made the first worthless, and the second has the new order.
    assert.deepEqual([writes, state.posData!.orders[0]!.id], [2, -5]);
  });

  test('is dropped when the first copy may lack a sale, and made anew', async t => {
    const { setTimeout } = globalThis;
    let again: (() => void) | undefined;
    // Holds back the timer of 2000 ms, which is the next attempt, so that the test can fire it by
    // hand. Timers with another delay run as usual.
    const keepLong = (work: () => void, delay = 0) => {
      if (delay !== 2000) return setTimeout(work, delay);
      again = work;
      return undefined;
    };
    t.mock.method(globalThis, 'setTimeout', keepLong as never);
    const running = offline.provisionLocalRegister(seed());
    // While one run is under way a second call gets the same promise, even when it brings other
    // data.
    assert.equal(offline.provisionLocalRegister(null), running);
    // Stands for a write during the run: the seed was loaded before it and may lack what was sold.
    state.posWriteRevision += 1;
    assert.equal(await running, false);
    assert.ok(!offline.localFirstEnabled() && !database.committed);
    again!();
    // The attempt fired by hand leaves its promise in state. No seed is needed for it: it
    // downloads afresh.
    await state.offlineMode.localPreparePromise;
    assert.ok(offline.localFirstEnabled());
  });

  test('is refused in words', async () => {
    // Each case has a reply to change, the data to begin with and the words expected. With null
    // the run downloads the outlet itself.
    const cases: [reply: [path: string, value: unknown], data: PosData | null, message: RegExp][] = [
      [['/api/pos/local-policy', { protocol: 2 }], seed(), /^Error: Update this POS and reconnect once/],
      [['/api/cashier-profile', { behavior: {} }], null, /^Error: Offline work is disabled for this outlet\.$/],
      [['/api/orders/101', { id: 101 }], null, /^Error: The saved order response was incomplete\.$/],
    ];
    for (const [[path, value], data, message] of cases) {
      const before = replies[path];
      replies[path] = value;
      await assert.rejects(offline.provisionLocalRegister(data), message);
      assert.ok(!database.committed && !offline.localFirstEnabled());
      replies[path] = before;
      // Where the outlet forbids it, the device is switched off too.
      assert.equal(device.status.enabled, !message.source.includes('disabled'));
      // One new object for both, so that the next case begins enabled and state sees the same
      // status as the device.
      state.offlineMode.status = device.status = { ...device.status, enabled: true };
    }
    // Hundreds of orders are not asked for again at once.
    asked = [];
    // The last case failed on order 101 a moment ago, so this call gives false without a single
    // request.
    assert.equal(await offline.provisionLocalRegister(null), false);
    assert.deepEqual(asked, []);
  });

  describe('after an interrupted placement', () => {
    const draft = {
      state: 'prepared',
      clientId: 'c',
      capturedAt: 5,
      key: 'k',
      storeId: 7,
      userId: 3,
      cart: [{ id: 1 }],
    };
    // A function, because state.boot is only set in beforeEach, and so that each entry gets data
    // of its own.
    const copy = () => ({ schema: 1, localPricingProtocol: 1, storeId: 7, boot: state.boot, posData: seed() }) as never;

    test('has the ticket again, as the same order', async () => {
      database.replies.draft = { draft };
      assert.equal(await enterLocalRegister(copy()), true);
      assert.deepEqual(state.cart, [{ id: 1 }]);
      // Client id, time and key are what makes it the same order; the draft's other fields don't
      // go into the header.
      assert.deepEqual(state.cartMeta.localPlacement, { clientId: 'c', capturedAt: 5, key: 'k' });
    });

    test("has no ticket that was cleared since, nor another person's", async () => {
      database.replies.draft = { draft: { ...draft, userId: 4 } };
      await enterLocalRegister(copy());
      // This draft fits the person, but it is the second entry without resetOfflineContext in
      // between, and the ticket stays empty.
      database.replies.draft = { draft };
      await enterLocalRegister(copy());
      assert.deepEqual(state.cart, []);
    });

    test('has the ticket only as it was sent: refused since, it was kept anew or thrown away', async () => {
      // Set for this test alone and taken back at its end, since afterEach doesn't do it.
      globalThis.NalvoTicketDrafts = ticketDrafts;
      const ticket = { cart: [{ name: 'Kopi', quantity: 1, unitPrice: 1 }], meta: emptyCartMeta() };
      const { id, revision } = ticketDrafts.save(localStorage, 'kept', ticket);
      // Ties the placement to one kept ticket at one revision. A draft without these fields is
      // restored by itself, as the first test of this group shows.
      database.replies.draft = { draft: { ...draft, draftScope: 'kept', draftId: id, draftRevision: revision } };
      // The reset lets the next entry look for the draft again, and with the cart emptied the
      // length shows only what that entry brought back.
      const startAnew = async () => {
        offline.resetOfflineContext();
        state.cart = [];
        await enterLocalRegister(copy());
        return state.cart.length;
      };
      const asSent = await startAnew();
      // Saving raises the revision by one, so the draft now points to an older state of the
      // ticket.
      ticketDrafts.save(localStorage, 'kept', ticket, { id, revision });
      const keptAnew = await startAnew();
      ticketDrafts.remove(localStorage, 'kept', id, revision + 1);
      // One line as sent, none once it was saved anew, none once it was removed, though the draft
      // in the database is the same each time.
      assert.deepEqual([asSent, keptAnew, await startAnew()], [1, 0, 0]);
      globalThis.NalvoTicketDrafts = undefined;
    });

    test('is not opened for anybody else', async () => {
      // Each spoils one thing in a copy that would open otherwise: the store, the pricing protocol
      // or the person.
      const others = [{ storeId: 8 }, { localPricingProtocol: 2 }, { boot: sessionOf({ user: { id: 9 } }) }];
      for (const more of others)
        assert.equal(await enterLocalRegister({ ...(copy() as object), ...more } as never), false);
      assert.ok(!offline.localFirstEnabled());
    });
  });
});
