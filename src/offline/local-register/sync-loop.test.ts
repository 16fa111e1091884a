/*
 * Runs `syncLocalRegister` against a device and a service that live in memory. The bridge works on
 * the lists `waiting`, `aside`, `refused` and `learned`, while `fetch` records requests in `sent`
 * and lets `answer` decide the reply. A test fills `waiting`, sets `answer`, runs `sync` once or
 * several times, and then compares the lists and the register's state. Nothing runs between those
 * calls, because `sync` clears the timer of the next run. `beforeEach` sets the lists and the
 * bridge up anew, so the tests don't build on each other.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { toasts } from '../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import type { QueuePage, Resolution } from '../../bridge/bridge-records';
import type { LocalChange, Order, StoredMutation, StoredOrder } from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import '../database/local-pos-store.script';
import type { SyncOperation } from '../database/sync-operation';
import * as offline from '../index';
import { renewApproval } from '../replay/lines-put-right';
import { syncSavedWorkNow } from '../replay/sync-now';
import { changedBills } from '../status/changed-bills';
import { amountOf } from '../status/refused-money';
import { readRefusals } from '../status/refused-work';
import { syncLocalRegister } from './sync-loop';

/**
 * Held here because `afterEach` deletes the global and `beforeEach` puts it back.
 */
const { KuvoLocalPos } = globalThis;
/**
 * Where the app keeps its notes on refused work; the test of an app that ended reads and restores
 * them under this key.
 */
const NOTES = 'nalvo.pos.refused-work.v1';

// The test titles read on from this one: the work of a register database "arrives in its order",
// "stays in line" and so on.
describe('the work of a register database', () => {
  usePage('<div id="toast-stack"></div>');
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  // What is still to be sent, in its order. A refused entry moves from here to `aside`, which is
  // still on the device.
  let waiting: (StoredOrder | StoredMutation)[];
  // The ids in the order of the refusals. An id that is refused twice stands here twice.
  let refused: string[];
  let aside: (StoredOrder | StoredMutation)[];
  // The orders that the database knows: tests put them here, and resolved entries add their
  // projection.
  let learned: LocalChange[];
  let sent: { path: string; query: string; body: { path?: string; payload?: string } }[];
  /** What the service makes of a request; a thrown status refuses. */
  let answer: (path: string, body: never) => unknown;

  const idOf = (entry: object) =>
    ('clientId' in entry ? entry.clientId : (entry as StoredMutation).mutationId) as string;
  // Counted from the lists at each call, so every reply of the bridge has the present numbers.
  const status = () => ({ ...device.status, pendingOperations: waiting.length, failedMutations: aside.length });
  // Looks in both lists, so a refused entry that gets through later disappears from `aside`, too.
  const takeOff = (id: string) => {
    const others = (entry: object) => idOf(entry) !== id;
    [waiting, aside] = [waiting.filter(others), aside.filter(others)];
    return { status: status() };
  };
  /** What is refused comes only with all others. */
  const queue = (member: string, limit?: number) => {
    // A page with a limit holds waiting entries alone; without one the refused follow. `member`
    // tells orders from changes, as only orders have a `clientId` and only changes a `mutationId`.
    const entries = limit ? waiting : [...waiting, ...aside];
    return entries.filter(entry => member in entry).slice(0, limit);
  };

  beforeEach(() => {
    connectDoubles({
      offline,
      orders: {
        posLiveInputFocused: () => true,
        refreshPosFromLiveEvent: () => undefined,
        storePushedOrder: () => undefined,
      },
    });
    globalThis.KuvoLocalPos = KuvoLocalPos;
    [waiting, refused, learned, sent, aside] = [[], [], [], [], []];
    device.status.localDatabase = 1;
    // Keeps the projection but not the mappings: those reach the tests through
    // `state.offlineMode.mappings`.
    const resolve = async (id: string, { projection = [] }: Resolution = {}) => {
      learned.push(...projection);
      return takeOff(id);
    };
    const fail = async (id: string) => {
      refused.push(id);
      // Looked up before `takeOff`, which removes it from both lists. An entry refused again
      // therefore moves to the end of `aside` instead of standing there twice.
      const entry = [...waiting, ...aside].find(other => idOf(other) === id)!;
      takeOff(id);
      aside.push(entry);
      return { status: status() };
    };
    Object.assign(globalThis.POSBridge!, {
      resolveOfflineOrder: resolve,
      resolveOfflineMutation: resolve,
      failOfflineOrder: fail,
      failOfflineMutation: fail,
      getOfflineOrders: async ({ limit }: QueuePage = {}) => ({ orders: queue('clientId', limit) }),
      getOfflineMutations: async ({ limit }: QueuePage = {}) => ({ mutations: queue('mutationId', limit) }),
      // Any action but `order` gets its own `changes` back. So `remote-changes` accepts all it is
      // given, and `watermark` has no revision, which compares as equal each time and lets a
      // steady read end after one round.
      localPosData: async ({ action, id, changes }: { action: string; id?: string; changes?: object[] }) =>
        action === 'order' ? { order: learned.find(({ key }) => key === id)?.value } : { changes },
    });
    state.posData = registerData({ orders: [orderOf(-5), orderOf(-6)] });
    Object.assign(state.offlineMode, { localFirst: true, mappings: {} });
    globalThis.fetch = async (url, options) => {
      const [path, query = ''] = String(url).split('?') as [string, string?];
      const body = JSON.parse(String(options?.body ?? '{}'));
      sent.push({ path, query, body });
      // A returned number becomes a refusal with that status, a ready `Response` goes out as it
      // is, and anything else is wrapped as `data`. With undefined the reply has no `data` at all,
      // which `sendEntry` takes for incomplete.
      const reply = answer(path, body as never);
      if (reply instanceof Response) return reply;
      return typeof reply === 'number'
        ? Response.json({ error: {} }, { status: reply })
        : Response.json({ data: reply });
    };
  });
  afterEach(() => {
    globalThis.fetch = fetch;
    Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
    // A pause left over from one test would lengthen the first pause of the next, and the link to
    // other registers would change how bodies are built.
    delete state.offlineMode.localRetryDelay;
    delete state.nativeLocalLanCap;
  });

  // The numbers hang together: order -5 has the client id c5 and one line with the id -50.
  const orderOf = (id: number, more: Partial<Order> = {}) =>
    savedOrder({
      id,
      offline_client_id: `c${Math.abs(id)}`,
      lines: [{ id: id * 10, item_id: 1, quantity: 1 } as never],
      ...more,
    });
  const placed = (id: number) =>
    ({ clientId: `c${-id}`, storeId: 7, payload: { id }, localOrder: orderOf(id) }) as unknown as StoredOrder;
  // A payment of 5 by user 3, with sequence 1. Tests with several changes whose order matters to
  // the service give their own sequence.
  const paid = (id: number, mutationId = `pay${id}`) =>
    ({
      mutationId,
      storeId: 7,
      userId: 3,
      deviceId: 'd',
      sequence: 1,
      capturedAt: 1,
      request: { method: 'POST', path: `/api/orders/${id}/payments`, body: { amount: 5 } },
      optimistic: null,
    }) as StoredMutation;
  /** The service numbers orders from 800. */
  const takes = (path: string, { id, path: changed }: { id: number; path?: string }) =>
    path === '/api/orders' ? orderOf(800 - id, { offline_client_id: `c${-id}` }) : { id: 1, of: changed };
  // One run of the loop. The status is counted afresh first, since tests change the lists
  // directly, and the timer is removed so that no further run starts by itself.
  const sync = async (force = false) => {
    state.offlineMode.status = status();
    const result = await syncLocalRegister({ force });
    clearTimeout(state.offlineMode.localSyncTimer);
    delete state.offlineMode.localSyncTimer;
    return result;
  };

  /** The app itself says what the service gets. */
  const linkRegisters = (request: object) => {
    // Makes the register one of several linked ones. The bridge then grants the authorization and
    // names the forwarded request itself; other actions still reach the former `localPosData`. A
    // second call wraps the first, and its own replies win.
    state.nativeLocalLanCap = 1;
    const replies: Record<string, object> = {
      'lan-authorization': { userId: state.boot!.user.id, storeId: 7, expires: Date.now() + 1e9 },
      'lan-forward': { request },
    };
    const bridge = globalThis.POSBridge as unknown as { localPosData: (asked: { action: string }) => Promise<object> };
    const { localPosData } = bridge;
    bridge.localPosData = async asked => replies[asked.action] ?? localPosData(asked);
  };

  test("arrives in its order, under the service's ids, and stays under those of the device", async () => {
    waiting = [placed(-5), paid(-5)];
    answer = takes;
    const { synced, pending } = await sync();
    assert.deepEqual([synced, pending], [2, 0]);
    // An order is posted to its own path, whereas a change goes to the common command path and
    // names its target in the body.
    assert.deepEqual(
      sent.map(({ path, body }) => body.path ?? path),
      ['/api/orders', '/api/orders/805/payments'],
    );
    const [order] = state.posData!.orders;
    // The order made as -5 is answered with 800 + 5 = 805. The register goes on showing it as -5
    // and keeps 805 beside it, so whatever refers to -5 remains valid.
    assert.deepEqual([order!.id, order!.server_id, order!.offline_pending], [-5, 805, false]);
  });

  test('stays in line when the network or the service has a hiccup', async () => {
    waiting = [placed(-5)];
    const pauses: number[] = [];
    // None of these statuses says that the order itself is wrong, so it must not be refused. The
    // pause doubles with each failure: 15, 30, 60 and 120 seconds.
    for (const failure of [500, 503, 504, 408]) {
      answer = () => failure;
      assert.equal((await sync()).networkFailed, true);
      pauses.push(state.offlineMode.localRetryDelay! / 1000);
    }
    // A success without data doesn't count as taken either.
    answer = () => undefined;
    await sync();
    assert.deepEqual([refused, waiting.length, pauses], [[], 1, [15, 30, 60, 120]]);
  });

  test('is done as soon as the service has it, whatever else is on the bill', async () => {
    const read: number[] = [];
    connectDoubles({
      offline,
      orders: { refreshPosFromLiveEvent: () => {}, storePushedOrder: id => void read.push(id) },
    });
    waiting = [placed(-5)];
    // Fewer lines than were sent, but the right client id: that is enough, and the bill need not
    // be read again.
    answer = () => ({ ...orderOf(805, { offline_client_id: 'c5' }), lines: [] });
    assert.equal((await sync()).pending, 0);
    waiting = [placed(-6)];
    // With another client id the reply can't be matched to order -6. The id is mapped nonetheless,
    // and bill 806 is read from the service, as the one entry in `read` shows.
    answer = () => orderOf(806, { offline_client_id: 'another' });
    assert.equal((await sync()).pending, 0);
    assert.deepEqual([refused, read, state.offlineMode.mappings!.orders], [[], [806], { '-5': 805, '-6': 806 }]);
  });

  test('of the settings takes back nothing that others have changed', async () => {
    // Three versions meet here. `quick_order` was changed on this device from false to true, so
    // true is sent. `auto_lock` was left at true here but is false at the service by now, so false
    // is sent.
    const before = { behavior: { quick_order: false, auto_lock: true } };
    const body = { store_id: 7, behavior: { quick_order: true, auto_lock: true } };
    const request = { method: 'PUT', path: '/api/cashier-profile', body };
    waiting = [{ ...paid(1), request, optimistic: { data: {}, before } }];
    answer = path => (path === request.path ? { behavior: { quick_order: false, auto_lock: false } } : { id: 1 });
    assert.equal((await sync()).synced, 1);
    const { behavior } = (sent.at(-1)!.body as unknown as { body: typeof body }).body;
    assert.deepEqual(behavior, { quick_order: true, auto_lock: false });
  });

  test('that was refused is sent again when somebody asks for it', async () => {
    waiting = [placed(-5), paid(-5)];
    // Null says that the service doesn't know the order, so its payment has no bill to go to.
    answer = path => (path === '/api/pos/local-identity' ? null : 422);
    await sync();
    await sync();
    assert.deepEqual(refused, ['c5', 'pay-5']);
    answer = takes;
    // The service would take both now, but an ordinary run leaves refused work alone; it needs
    // `force`.
    assert.equal((await sync()).synced, 0);
    const { synced, failed } = await sync(true);
    assert.deepEqual([synced, failed, aside], [2, 0, []]);
  });

  for (const [from, lan] of [
    ['', undefined],
    [' of a lite register', { command: { deviceId: 'lite' } }],
  ] as const)
    test(`that was refused goes out as a new change once others have passed it${from}`, async () => {
      // Makes an id in the form of a UUID. `place` has to be a single digit, or the last group
      // gets too long.
      const id = (place: number) => `00000000-0000-4000-8000-0000000000${place}0`;
      const pay = (order: number, sequence: number) => ({ ...paid(order, id(sequence)), sequence });
      // Work that is saved anew gets the place 3, behind the two that are there from the start.
      globalThis.POSBridge!.enqueueOfflineMutation = async change => {
        waiting.push({ ...pay(8, 3), ...change } as StoredMutation);
        return { status: status() };
      };
      waiting = [{ ...pay(8, 1), ...(lan && { lan }) }, pay(9, 2)];
      const taken: number[] = [];
      let isWelcome = false;
      answer = (path, { sequence, path: changed }: { sequence: number; path: string }) => {
        if (path.startsWith('/api/orders/')) return { id: 8, status: 'open', lines: [] };
        // The service takes no sequence below the highest it has had. Once 2 is in, the refused 1
        // can't succeed under its old number, even when bill 8 is welcome; the 0 covers the empty
        // list.
        if (sequence < Math.max(0, ...taken) || (changed.includes('/8/') && !isWelcome)) return 422;
        // `push` gives the new length, which serves as the id in the reply.
        return { id: taken.push(sequence) };
      };
      await sync();
      await sync();
      assert.deepEqual([refused, taken], [[id(1)], [2]]);
      isWelcome = true;
      // The payment of bill 8 arrives as 3, and its refused predecessor is gone from the device,
      // so it isn't paid twice.
      await sync(true);
      assert.deepEqual([taken, waiting, aside], [[2, 3], [], []]);
    });

  test('that was refused and put right is a new change, and tells what was taken when that is refused, too', async () => {
    const id = (place: number) => `00000000-0000-4000-8000-0000000000${place}0`;
    globalThis.POSBridge!.enqueueOfflineMutation = async change => {
      // The sequence stands last so that it wins over one that comes with `change`.
      waiting.push({ ...paid(-5), ...change, sequence: 2 } as StoredMutation);
      return { status: status() };
    };
    const told = orderOf(-5, { grand_total: 100, paid_total: 100 });
    // The guest gave 150 for 100 and got 50 back.
    const request = { ...paid(-5).request, body: { amount: 100, tendered_amount: 150 } };
    waiting = [{ ...paid(-5, id(1)), request, optimistic: { data: told } }];
    state.offlineMode.mappings = { orders: { '-5': 805 } };
    // The service's bill comes to 80, and it refuses both the first payment and the corrected one.
    answer = path => (path === '/api/orders/805' ? { ...told, grand_total: 80, paid_total: 0 } : 422);
    await sync();
    const payments = sent.filter(({ path }) => path === '/api/pos/local-command').map(({ body }) => body);
    assert.deepEqual(
      (payments as unknown as SyncOperation[]).map(({ sequence, body }) => [sequence, body]),
      [
        [1, { amount: 100, tendered_amount: 150 }],
        [2, { amount: 80, tendered_amount: 130 }],
      ],
    );
    // The corrected payment has another content, so it needs an operation id of its own.
    assert.equal(new Set(payments.map(body => (body as unknown as SyncOperation).operation_id)).size, 2);
    const [left] = aside as StoredMutation[];
    // One entry is left of the two, and it tells the 100 that the cashier took, not the 80 of the
    // correction.
    assert.deepEqual([aside.length, amountOf(left!), state.offlineMode.refusal!.bill!.amount], [1, 100, 100]);
  });

  for (const [what, unheard] of [
    ['perhaps taken', () => 504],
    ['still worked on', () => Response.json({ error: { code: 'OFFLINE_OPERATION_IN_PROGRESS' } }, { status: 409 })],
  ] as const)
    test(`that was refused, and then ${what} as the app ended, keeps its name and goes first`, async () => {
      const id = (place: number) => `00000000-0000-4000-8000-0000000000${place}0`;
      const pay = (order: number, sequence: number) => ({ ...paid(order, id(sequence)), sequence });
      globalThis.POSBridge!.enqueueOfflineMutation = async change => {
        waiting.push({ ...pay(8, 3), ...change } as StoredMutation);
        return { status: status() };
      };
      const names: string[] = [];
      let kept = '';
      let reply: () => object | number = () => 422;
      answer = (path, { operation_id, path: changed }: { operation_id: string; path: string }) => {
        if (path !== '/api/pos/local-command') return { id: 8, status: 'open', lines: [] };
        // Repeated sending under the same id counts once, so `names` shows where the id changes.
        if (names.at(-1) !== operation_id) names.push(operation_id);
        // Read while the request is out, which is what storage holds if the app ends before the
        // reply.
        kept = localStorage.getItem(NOTES)!;
        return changed.includes('/8/') ? reply() : { id: 9 };
      };
      waiting = [pay(8, 1)];
      await sync();
      reply = unheard;
      await sync(true);
      // Puts the notes back to that moment, as after a restart in the middle of the request.
      localStorage.setItem(NOTES, kept);
      waiting = [pay(9, 2)];
      await sync();
      reply = () => ({ id: 8 });
      await sync(true);
      // Since the first payment may have been booked, it must keep its id: a new one could book it
      // again. It also goes before the later payment of bill 9.
      assert.deepEqual([names, waiting, aside], [[id(1), id(2)], [], []]);
    });

  test("that was refused, and isn't this person's, goes out in nobody else's name, and holds up nobody after a restart", async () => {
    const pay = (order: number, sequence: number) => ({ ...paid(order), sequence });
    waiting = [pay(8, 1), pay(9, 2)];
    answer = (path, { path: changed }: { path: string }) => {
      if (path.startsWith('/api/orders/')) return { id: 8, status: 'open', lines: [] };
      return changed.includes('/8/') ? 422 : { id: 9 };
    };
    await sync();
    await sync();
    assert.deepEqual(refused, ['pay8']);
    // The same refused payment now belongs to user 99. `sent` is emptied so that the last
    // comparison covers just what follows.
    [waiting, aside, sent] = [[{ ...pay(8, 1), userId: 99 }, pay(10, 3)], [], []];
    await sync();
    await sync();
    // The payment of the other person is refused a second time without being sent: the paths below
    // name bill 10 alone.
    assert.deepEqual([waiting.length, refused], [0, ['pay8', 'pay8']]);
    assert.deepEqual(
      sent.map(({ body }) => body.path),
      ['/api/orders/10/payments'],
    );
  });

  test('is looked for on its bill when it is unheard', async () => {
    const lines = [{ item_id: 1, quantity: 2 }];
    const [clientId, capturedAt] = [crypto.randomUUID(), Date.now()];
    // The note has the same client id as the change, which links the two when the bill is
    // searched.
    offline.noteUnheardAddition({ clientId, capturedAt, key: JSON.stringify({ lines }), known: [] });
    const request = { method: 'POST', path: '/api/orders/8/lines', body: { lines } };
    waiting = [{ ...paid(8, clientId), request }];
    answer = () => orderOf(8, { lines: [{ id: 81, item_id: 1, quantity: 2, create_time: capturedAt } as never] });
    await sync();
    // The bill has a line with the same dish and quantity from the same time, so a single read
    // settles the change. Posting it as well would put the dishes on the bill twice.
    assert.deepEqual([sent.map(({ path }) => path), waiting], [['/api/orders/8'], []]);
  });

  test('leads to its own bill when that costs more at the service', async () => {
    const told = orderOf(-5, { grand_total: 100, paid_total: 100 });
    waiting = [{ ...paid(-5), optimistic: { data: told } }];
    state.offlineMode.mappings = { orders: { '-5': 805 } };
    // The register was told 100 and took 100, the service says 120: 20 are still due. The bill is
    // listed under -5, the id by which this register knows it.
    answer = () => ({ ...told, id: 805, grand_total: 120 });
    await sync();
    assert.deepEqual(
      changedBills().map(({ bill, due }) => [bill.id, due]),
      [[-5, 20]],
    );
  });

  test('of a shift that was opened or closed elsewhere is settled', async () => {
    const shift = { id: -9, operator_id: 3 };
    const change = (mutationId: string, method: string, path: string) =>
      ({ ...paid(-5, mutationId), request: { method, path, body: {} }, optimistic: { data: shift } }) as StoredMutation;
    waiting = [
      change('open', 'POST', '/api/register-shifts'),
      change('close', 'PATCH', '/api/register-shifts/-9/close'),
    ];
    // The shift that the service has open, in whose place -9 was opened here. The refused opening
    // maps -9 to 70, and the refused closing then finds its shift.
    let open = [{ id: 70, start_time: 0 }];
    answer = (path, { path: changed }: { path?: string }) => {
      if (path === '/api/register-shifts') return open;
      const isOpening = changed === '/api/register-shifts';
      // It is closed elsewhere right afterwards.
      if (!isOpening) open = [];
      const code = isOpening ? 'REGISTER_SHIFT_ALREADY_OPEN' : 'REGISTER_SHIFT_ENDED';
      return Response.json({ error: { code, message: code } }, { status: 409 });
    };
    assert.equal((await sync()).pending, 0);
    assert.deepEqual([refused, state.offlineMode.mappings!.register_shifts], [[], { '-9': 70 }]);
    // The list is read once both are settled, and by then the service has no open shift any more.
    assert.deepEqual(state.posData!.offlineViews!.registerShifts, []);
  });

  const TIP = '/api/orders/9/checkout-adjustments';
  const adjusted = (mutationId: string) => ({
    ...paid(9, mutationId),
    request: { method: 'PATCH', path: TIP, body: { action: 'charges' } },
  });

  // Two ways to block the queue: a change at which the service breaks down each time, and one for
  // a shift that was never mapped. `reply` is used for the path `TIP` alone, so the 200 of the
  // second case never goes out.
  for (const [what, first, reply] of [
    ['the service fails at each time', adjusted('first'), 500],
    [
      'belongs to nothing',
      { ...paid(9, 'first'), request: { ...adjusted('').request, path: '/api/register-shifts/-9/close' } },
      200,
    ],
  ] as const)
    test(`that ${what} is named, and the rest goes on once it is set aside`, async () => {
      waiting = [first, placed(-5), paid(-5)];
      answer = (path, body: { id: number; path?: string }) => {
        // The service is well otherwise, so the fault lies with this one change.
        if (path === '/health') return Response.json({ ok: true });
        return body.path === TIP ? reply : takes(path, body);
      };
      const remediesAfter = async (runs: number) => {
        for (let run = 0; run < runs; run++) await sync();
        await readRefusals();
        return (state.offlineMode.refusals ?? []).map(({ entryId, remedies }) => [entryId, remedies]);
      };
      // Two failures may be chance; from the third run on the change is named, and the person may
      // set it aside.
      assert.deepEqual(await remediesAfter(2), []);
      assert.deepEqual(await remediesAfter(1), [['first', ['aside']]]);
      // Up to here nothing is refused, and the later work still waits behind the first entry.
      assert.deepEqual([refused, waiting.at(-1)], [[], paid(-5)]);
      const button = document.createElement('button');
      button.dataset['entryId'] = 'first';
      await offline.seeToRefusal('aside', button);
      // Once aside, the entry can merely be given up, and further runs don't alter that.
      for (const runs of [1, 2]) assert.deepEqual(await remediesAfter(runs), [['first', ['give-up']]]);
      // Compared as a set, because the number of refusals of the same entry doesn't matter here.
      assert.deepEqual([new Set(refused), waiting], [new Set(['first']), []]);
    });

  test('is never set aside by itself while nobody knows whether it was done', async () => {
    waiting = [adjusted('tip'), placed(-5), paid(-5)];
    for (const status of [503, 500]) {
      // Either the service is up but answers 503, or the health check fails with 500 as well.
      // Neither shows that the change itself is at fault, so even five runs leave the three
      // entries waiting and unnamed.
      answer = path => (path === '/health' && status === 503 ? Response.json({ ok: true }) : status);
      for (let run = 0; run < 5; run++) await sync();
      await readRefusals();
      assert.deepEqual([waiting.length, refused, state.offlineMode.refusals ?? []], [3, [], []]);
    }
  });

  test('that waits is named when somebody wants it sent, with what stands against it', async () => {
    const close = { method: 'PATCH', path: '/api/register-shifts/-9/close', body: {} };
    waiting = [{ ...paid(9, 'waits'), request: close }];
    state.offlineMode.status = status();
    // Goes past the `sync` helper, as the message comes from the button's own path; hence the
    // timer is cleared by hand.
    await syncSavedWorkNow(document.createElement('button'));
    clearTimeout(state.offlineMode.localSyncTimer);
    delete state.offlineMode.localSyncTimer;
    assert.match(toasts().at(-1)!, /^Not sent yet: 1 saved change\..* An earlier local record must/);
  });

  test('of one refused bill holds up no other', async () => {
    waiting = [placed(-5), paid(-5), placed(-6), paid(-6)];
    answer = (path, body: { id: number }) => {
      if (path === '/api/pos/local-identity') return null;
      // Refuses the order alone. Its payment fails because no bill -5 can be found, while order -6
      // and its payment go through.
      return body.id === -5 ? 422 : takes(path, body);
    };
    assert.equal((await sync()).failed, 1);
    assert.equal((await sync()).pending, 0);
    assert.deepEqual(refused, ['c5', 'pay-5']);
    assert.equal(sent.at(-1)!.body.path, '/api/orders/806/payments');
  });

  for (const [method, arrives] of [
    ['PATCH', true],
    ['POST', false],
  ] as const)
    test(`of dishes ${arrives ? 'goes on behind a refused change of' : 'waits for refused dishes on'} their bill`, async () => {
      const lines = (sequence: number, kind: string) => {
        const request = { method: kind, path: '/api/orders/8/lines', body: { sequence } };
        return { ...paid(8, `lines${sequence}`), request, sequence };
      };
      waiting = [lines(1, method), lines(2, 'POST')];
      // The service would take the second change in both cases. So when it is refused after a
      // POST, that is the device's decision: the dishes before it are missing on the bill.
      answer = (_path, { body }: { body: { sequence: number } }) => (body?.sequence === 2 ? { id: 8 } : 422);
      await sync();
      assert.equal((await sync()).pending, 0);
      assert.deepEqual(refused, arrives ? ['lines1'] : ['lines1', 'lines2']);
    });

  for (const payment_method_type of ['member_card', 'credit'] as const)
    test(`of a bill whose ${payment_method_type} was refused goes on with what was paid instead`, async () => {
      // The refused payment names its type, while the later one has no payments in its data.
      const optimistic = { data: { id: -5, payments: [{ payment_method_type }] } };
      waiting = [placed(-5), { ...paid(-5, 'refused'), optimistic }];
      let status = 'confirmed';
      answer = (path, body: { id: number }) => {
        if (path === '/api/orders/805') return { id: 805, status };
        return path === '/api/orders' || status === 'paid' ? takes(path, body) : 422;
      };
      await sync();
      assert.deepEqual(refused, ['refused']);
      // Meanwhile the bill counts as paid at the service. The cash then goes through, and the
      // refused payment no longer stands aside, since nothing is owed on it.
      status = 'paid';
      waiting = [{ ...paid(-5, 'cash'), optimistic: { data: { id: -5 } } }];
      assert.equal((await sync()).synced, 1);
      assert.deepEqual([refused, aside], [['refused'], []]);
    });

  for (const isLinked of [false, true])
    test(`of a bill that was changed elsewhere is laid over it${isLinked ? ', on linked registers, too' : ''}`, async () => {
      const request = { method: 'PATCH', path: '/api/orders/8', body: { guest_count: 4, expected_update_time: 7 } };
      // The change was made from a bill with 2 guests, as of update time 7. The service is at 9
      // and takes nothing that doesn't name 9.
      waiting = [
        { ...paid(8), request, optimistic: { data: {}, was: { fields: { guest_count: 2 }, quantities: [] } } },
      ];
      let guest_count = 2;
      answer = (path, { body }: { body: Fields }) => {
        if (path === '/api/orders/8') return { id: 8, update_time: 9, guest_count };
        if (body.expected_update_time === 9) return { id: 8 };
        return Response.json({ error: { message: 'Changed.' } }, { status: 409 });
      };
      type Fields = Record<string, unknown>;
      const [change] = waiting;
      if (isLinked) linkRegisters(request);
      assert.equal((await sync()).synced, 1);
      // The same change again, but somebody else has set 3 guests. Now both sides changed the same
      // field, and the service's value may not be overwritten: the change fails.
      [waiting, guest_count] = [[change!], 3];
      assert.equal((await sync()).failed, 1);
    });

  test('goes out with the new approval of a price, on linked registers, too', async () => {
    renewApproval('ended', 'new');
    const lines = [{ item_id: 1, quantity: 1, price_approval_token: 'ended' }];
    const request = { method: 'POST', path: '/api/orders/8/lines', body: { lines } };
    const order = placed(-5);
    // An order is forwarded with its lines at the top, a change with them inside `body`. The new
    // approval has to reach both.
    for (const [entry, forwarded] of [
      [order, { ...order.payload, lines }],
      [{ ...paid(8), request }, request],
    ] as const) {
      waiting = [entry as StoredOrder];
      answer = takes;
      linkRegisters(forwarded);
      assert.equal((await sync()).synced, 1);
    }
    const approvals = sent.map(({ body }) => /"price_approval_token":"(.*?)"/.exec(JSON.stringify(body))?.[1]);
    assert.deepEqual(approvals, ['new', 'new']);
  });

  test('of a refused order is welcome without the dish that was taken off since', async () => {
    const read: number[] = [];
    connectDoubles({
      offline,
      orders: { refreshPosFromLiveEvent: () => {}, storePushedOrder: id => void read.push(id) },
    });
    const order = placed(-5);
    const lines = [
      { id: -51, item_id: 1, quantity: 1 },
      { id: -52, item_id: 2, quantity: 1 },
    ];
    // The local order and the payload have to list the same dishes, as the one is shown and the
    // other is sent.
    Object.assign(order.localOrder, { lines });
    Object.assign(order.payload, { lines: lines.map(({ item_id }) => ({ item_id, quantity: 1 })), _offline: {} });
    waiting = [order];
    answer = (path, body: { id: number; lines: { item_id: number }[] }) => {
      if (path === '/api/pos/local-identity') return null;
      // The second dish is what the service objects to.
      if (path === '/api/orders') return body.lines.some(({ item_id }) => item_id === 2) ? 422 : takes(path, body);
      return takes(path, body);
    };
    await sync();
    // Quantity 0 takes the line off, so the refused order can go out again with the first dish
    // alone.
    const left = [
      { id: -51, quantity: 1 },
      { id: -52, quantity: 0 },
    ];
    const request = { method: 'PATCH', path: '/api/orders/-5/lines', body: { lines: left } };
    waiting = [{ ...paid(-5, 'return'), request }, paid(-5)];
    assert.equal((await sync()).pending, 0);
    // The order has left `aside`, and the bill is read once from the service under its new id 805.
    assert.deepEqual([aside, read], [[], [805]]);
  });

  test('of a refused order ends with that, when somebody cancels it, whoever placed it', async () => {
    // Apart from the refused order everything is answered with null, which doesn't pass for a
    // complete reply. The cancellation therefore has to be settled without the service booking it.
    answer = path => (path === '/api/orders' ? 422 : null);
    for (const userId of [3, 4]) {
      const { user } = state.boot!;
      state.boot!.user = { ...user, id: userId };
      waiting = [
        { ...placed(-5), userId },
        { ...paid(-5, 'more'), userId },
      ];
      await sync();
      await sync();
      assert.equal(aside.length, 2);
      // The former user is back before the cancellation, so in one of the rounds somebody else's
      // order is cancelled.
      state.boot!.user = user;
      const request = { method: 'PATCH', path: '/api/orders/-5/status', body: { status: 'cancelled' } };
      waiting = [{ ...paid(-5, 'off'), request }];
      assert.equal((await sync()).pending, 0);
      // The refused payment goes along with the order: without a bill there is nothing left to
      // pay.
      assert.deepEqual(aside, []);
    }
  });

  test('finds the order that the service took without anybody hearing of it', async () => {
    // The device has order -5 but no mapping for it, as if the reply had been lost. Asking for its
    // identity yields 805, and the payment goes there.
    learned = [{ section: 'data.orders', key: '-5', value: orderOf(-5) }];
    waiting = [paid(-5)];
    answer = (path, body) => (path === '/api/pos/local-identity' ? orderOf(805) : takes(path, body));
    assert.equal((await sync()).pending, 0);
    assert.equal(sent.at(-1)!.body.path, '/api/orders/805/payments');
  });

  for (const [what, path] of [
    ['payment', 'payments'],
    ['dish', 'lines'],
  ] as const)
    test(`of a ${what} whose record can't be looked for right now stays in line`, async () => {
      // Starts with refused work on the device, since a refusal elsewhere must not make this
      // change count as refused, too.
      waiting = [paid(9)];
      answer = () => 422;
      await sync();
      const isKnown = what === 'dish';
      if (isKnown) {
        aside = [];
        // For the dish the bill is known as 805 from the start; what has to be looked for is its
        // line -50.
        state.offlineMode.mappings = { orders: { '-5': 805 } };
      }
      learned = [{ section: 'data.orders', key: '-5', value: orderOf(-5, isKnown ? { server_id: 805 } : {}) }];
      const request = { method: 'PATCH', path: `/api/orders/-5/${path}`, body: { lines: [{ id: -50, quantity: 3 }] } };
      waiting = [{ ...paid(-5), ...(isKnown && { request }) }];
      // A search that fails says nothing about whether the record exists, so the change waits
      // instead of being refused.
      answer = () => 503;
      await sync();
      assert.deepEqual([refused, waiting.length], [['pay9'], 1]);
      answer = (at, body) => (/local-identity|orders\/805$/.test(at) ? orderOf(805) : takes(at, body));
      assert.equal((await sync()).pending, 0);
      assert.equal(sent.at(-1)!.body.path, `/api/orders/805/${path}`);
    });

  test('of a bill that the tablet has no more holds up nothing behind it', async () => {
    waiting = [paid(9)];
    answer = () => 422;
    await sync();
    // `learned` has no order -5, and there is no mapping for it either. Its payment can't be
    // addressed and is refused, and the one for bill 7 goes out in the same run.
    waiting = [paid(-5), paid(7)];
    answer = takes;
    await sync();
    assert.deepEqual(
      [refused, waiting.length, sent.at(-1)!.body.path],
      [['pay9', 'pay-5'], 0, '/api/orders/7/payments'],
    );
  });

  for (const [begun, bill] of [
    ['began on another main register', { offline_device_id: 'first' }],
    ['was split off there', { offline_mutation_id: 'split', server_id: 805 }],
  ] as const)
    test(`of a lite register goes on with a bill that ${begun}`, async () => {
      learned = [{ section: 'data.orders', key: '-5', value: orderOf(-5, bill) }];
      waiting = [{ ...paid(-5), lan: { command: { deviceId: 'lite' } } }, placed(-6)];
      answer = (path, body) => {
        if (path === '/api/orders/805') return orderOf(805);
        if (path !== '/api/pos/local-identity') return takes(path, body);
        // `fetch` records a request before it asks `answer`, so the last one in `sent` is the
        // present one. The order is found under the device that began it; asking with another
        // device id gets null.
        return new URLSearchParams(sent.at(-1)!.query).get('device_id') === 'first' ? orderOf(805) : null;
      };
      assert.equal((await sync()).pending, 0);
      assert.equal(sent.at(-1)!.body.path, '/api/orders/805/payments');
    });

  test('of an order that was refused, and then taken without a word, goes on', async () => {
    waiting = [placed(-5)];
    answer = () => 422;
    await sync();
    learned = [{ section: 'data.orders', key: '-5', value: orderOf(-5) }];
    waiting = [paid(-5)];
    answer = (path, body) => (path === '/api/pos/local-identity' ? orderOf(805) : takes(path, body));
    assert.equal((await sync()).pending, 0);
    // The refusal of c5 happened, but the order turned out to be at the service, so it no longer
    // stands aside.
    assert.deepEqual([refused, aside], [['c5'], []]);
    assert.equal(sent.at(-1)!.body.path, '/api/orders/805/payments');
  });

  test('goes on when the outlet has forbidden more of it, and gives way to the cashier', async () => {
    waiting = [placed(-5)];
    answer = takes;
    // While the cashier is placing an order, a run sends nothing and leaves the queue as it is.
    state.submittingOrder = true as never;
    assert.equal((await sync()).synced, 0);
    state.submittingOrder = false as never;
    // Switching this off stops new work from being saved first, but what is already saved still
    // has to reach the service.
    state.offlineMode.localFirst = false;
    assert.equal((await sync()).synced, 1);
  });
});
