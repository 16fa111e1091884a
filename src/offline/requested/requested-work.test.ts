/*
 * Drives the register's talk with the service through one entry, `checkRequestedRegisterSync`,
 * against doubles of the device, the app and the service. A test sets `asks` and the answer
 * statuses, lets visits run, and then reads what the doubles collected, such as `reported`,
 * `chunks` and `installed`. Longer requests need several visits, and the record in
 * `state.offlineMode.requestedSyncCheck` carries their progress from one to the next. `beforeEach`
 * sets this shared state back.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { DEVICE_ID, useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import type { AppUpdateStatus, QueuePage } from '../../bridge/bridge-records';
import type { StoredMutation, StoredOrder } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { checkRequestedRegisterSync } from './requested-sync';

describe('what the service asks of one register', () => {
  usePage('<div id="modal-root"></div>');
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  const PERMIT = {
    id: '0b7e0f0a-1111-4222-8333-444455556666',
    max_chunk_bytes: 98_304,
    max_chunks: 32,
    max_entries: 128,
  };
  /** What the service asks for, and the status of its answers to what it is told. */
  let asks: object;
  let status: Record<'ask' | 'report' | 'order', number>;
  let asked: number;
  let reported: Record<string, unknown>[];
  let chunks: { content_base64: string }[];
  let app: AppUpdateStatus;
  let isIdle: boolean;
  // Somebody comes right after the service has received a report, which is the gap between the
  // claim and the installation.
  let isNeededAfterReport: boolean;
  // How often the app was told to install, not a version.
  let installed: number;
  /** The device has a register database, and the service has refused what it keeps. */
  let countsApart: boolean;

  // `uuid(3)` ends in 000000000003. Changes count from 100, which keeps their ids apart from those
  // of the few orders here.
  const uuid = (last: number) => `0b7e0f0a-1111-4222-8333-${String(last).padStart(12, '0')}`;
  // Fills the device and also the status that the register last knew: the known counts decide
  // whether it asks for a capture permit, while the device has the entries themselves.
  const queue = (orders: number, bodies: object[] = []) => {
    const marks = { deviceId: DEVICE_ID, storeId: 7, userId: 3, capturedAt: 5 };
    device.orders = Array.from({ length: orders }, (_, place) => ({
      ...{
        ...marks,
        clientId: uuid(place),
        payload: { store_id: 7, _offline: { client_id: uuid(place), device_id: DEVICE_ID } },
        localOrder: { id: -1 - place },
      },
    })) as unknown as StoredOrder[];
    device.mutations = bodies.map((body, place) => ({
      ...marks,
      mutationId: uuid(100 + place),
      sequence: place + 1,
      request: { method: 'POST', path: '/api/orders/5/payments', body },
    })) as StoredMutation[];
    state.offlineMode.status = { pendingOrders: orders, pendingMutations: bodies.length };
  };
  // Each piece is base64 of its own, so it is decoded before joining. Without pieces the result is
  // null.
  const handedIn = () =>
    JSON.parse(chunks.map(({ content_base64 }) => atob(content_base64)).join('') || 'null') as {
      orders: { clientId: string }[];
    } | null;
  // Clears the waiting time of a minute but keeps the rest of the record, so an unsent report or a
  // started update goes on.
  const nextTime = async () => {
    if (state.offlineMode.requestedSyncCheck) state.offlineMode.requestedSyncCheck.next = 0;
    await checkRequestedRegisterSync();
  };

  beforeEach(() => {
    [asks, asked, reported, chunks, installed] = [{}, 0, [], [], 0];
    [isIdle, isNeededAfterReport, countsApart] = [true, false, false];
    status = { ask: 200, report: 204, order: 200 };
    // Else a completed capture, an unsent report or a started update would carry over into the
    // next test.
    delete state.offlineMode.requestedSyncCheck;
    state.cart = [];
    state.boot!.session.offline_allowed = true;
    app = {
      installedVersionCode: 190,
      channel: 'release',
      state: 'up-to-date',
      canRequestInstall: true,
      lastCheckTime: 1,
    };
    // Taken before they are replaced below; `counted` would otherwise call itself.
    const { getOfflineModeStatus, getOfflineOrders, getOfflineMutations } = globalThis.POSBridge!;
    // With `countsApart`, two pending orders turn into `failedOrders: 2` and `pendingOrders: 0`;
    // `apart` is spread last so that it wins.
    const counted = async () => {
      const read = await getOfflineModeStatus();
      const pendingOperations = Number(read.pendingOrders) + Number(read.pendingMutations);
      const apart = { localDatabase: 1, failedOrders: read.pendingOrders, pendingOrders: 0, pendingOperations: 0 };
      return { ...read, storeId: 7, userId: 3, pendingOperations, ...(countsApart && apart) };
    };
    Object.assign(globalThis.POSBridge!, {
      getOfflineModeStatus: counted,
      getOfflineOrders: async (page?: QueuePage) => ({ ...(await getOfflineOrders(page)), status: await counted() }),
      getOfflineMutations: async (page?: QueuePage) => ({
        ...(await getOfflineMutations(page)),
        status: await counted(),
      }),
      failOfflineOrder: async () => ({ status: await counted() }),
      getAppUpdateStatus: async () => app,
      // The look is over at once: the time goes from 1 to 2, which the next visit takes as fresh.
      // Its outcome is the `state` that the test has set.
      checkAppUpdate: async () => Object.assign(app, { lastCheckTime: app.lastCheckTime! + 1 }),
      installAppUpdate: async () => ++installed,
    });
    connectDoubles({
      offline,
      bridge: { nativeAppUpdateIdle: () => isIdle, nativeAppInstallerNeedsAttention: () => false },
      orders: { refreshPosFromLiveEvent: () => undefined },
      registerCatalog: { posData: async () => null },
      ticket: {},
    });
    // Calls to other addresses are taken for saved orders being sent. Capture messages get their
    // own answer and stay out of `reported`.
    globalThis.fetch = async (address, { method = 'GET', body } = {}) => {
      if (!String(address).startsWith('/api/pos/sync-request')) return answerOrder(JSON.parse(String(body ?? '{}')));
      if (method === 'GET') asked++;
      if (method === 'GET') return Response.json(asks, { status: status.ask });
      const message = JSON.parse(String(body));
      if (message.kind === 'offline_capture') return Response.json({ data: await takeCapture(message) });
      reported.push(message);
      if (isNeededAfterReport) isIdle = false;
      // A 204 must have no body: `Response` throws on one.
      return new Response(status.report === 204 ? null : '{}', { status: status.report });
    };
    return () => {
      globalThis.fetch = fetch;
    };
  });
  const answerOrder = ({ _offline: stamp }: { _offline?: { client_id: string } }) => {
    const made = { id: 900, store_id: 7, offline_client_id: stamp?.client_id, offline_device_id: DEVICE_ID };
    const body =
      status.order === 200 ? { ok: true, data: made } : { error: { code: 'SOLD_OUT', message: 'Sold out.' } };
    return Response.json(body, { status: status.order });
  };

  // Answers a piece with its index, its size and the SHA-256 of its decoded bytes, and `finish`
  // with the counts read from the joined pieces.
  async function takeCapture(message: Record<string, unknown>): Promise<object> {
    if (message['action'] === 'finish') {
      const { orders, mutations } = handedIn() as unknown as Record<'orders' | 'mutations', unknown[]>;
      return { secured: true, orders: orders.length, mutations: mutations.length };
    }
    chunks.push(message as never);
    const bytes = Uint8Array.from(atob(String(message['content_base64'])), sign => sign.charCodeAt(0));
    const hash = new Uint8Array(await crypto.subtle.digest('SHA-256', bytes));
    const sha256 = [...hash].map(byte => byte.toString(16).padStart(2, '0')).join('');
    return { index: message['chunk_index'], sha256, bytes: bytes.length };
  }

  test('is heard once a minute, while nobody works here', async () => {
    state.cart = [{ name: 'Kopi', quantity: 1 }] as never;
    await checkRequestedRegisterSync();
    state.cart = [];
    $('#modal-root')!.innerHTML = '<div></div>';
    await checkRequestedRegisterSync();
    $('#modal-root')!.innerHTML = '';
    assert.deepEqual([asked, state.offlineMode.requestedSyncCheck], [0, undefined]);
    await checkRequestedRegisterSync();
    await checkRequestedRegisterSync();
    assert.equal(asked, 1);
    status.ask = 404;
    await nextTime();
    // A 404 puts five minutes in place of the usual one. The lower bound leaves room for the time
    // that the test itself takes.
    const pause = state.offlineMode.requestedSyncCheck!.next - Date.now();
    assert.ok(pause > 290_000 && pause <= 300_000);
  });

  test('to send its work is reported when it is done, until the service has noted it', async () => {
    asks = { data: { request_id: 'now' } };
    // `report` accepts only a 204, so the result is kept and the next visit sends it again without
    // asking: two reports, one question.
    status.report = 200;
    await nextTime();
    status.report = 204;
    await nextTime();
    const nothing = { store_id: 7, request_id: 'now', result: 'nothing_pending', synced: 0, remaining: 0 };
    assert.deepEqual([reported, asked], [[nothing, nothing], 1]);

    queue(2);
    asks = { data: { request_id: 'again' } };
    await nextTime();
    assert.deepEqual(reported.at(-1), { ...nothing, request_id: 'again', result: 'synced', synced: 2 });
    queue(1);
    asks = { data: { request_id: 'refused' } };
    status.order = 422;
    await nextTime();
    assert.deepEqual(reported.at(-1), { ...nothing, request_id: 'refused', result: 'needs_attention', remaining: 1 });
    // With a 503 the visit ends without a result, so the number of reports stays the same.
    status.order = 503;
    const before = reported.length;
    asks = { data: { request_id: 'no network' } };
    await nextTime();
    assert.equal(reported.length, before);
  });

  test('also counts what a register database counts apart', async t => {
    countsApart = true;
    queue(2);
    for (const order of device.orders) order.refused = 'Sold out.';
    const localPosData = async () => ({});
    Object.assign(globalThis.POSBridge!, { localPosData });
    Object.assign(globalThis, { KuvoLocalPos: {} });
    t.after(() => {
      Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
      state.offlineMode.localFirst = false;
    });
    state.offlineMode.status = await globalThis.POSBridge!.getOfflineModeStatus();
    state.offlineMode.localFirst = true;
    // One visit does both, the capture first. The register asks for a permit although
    // `pendingOrders` is 0, because the two refused orders are added.
    asks = { data: { request_id: 'aside' }, offline_capture: { ...PERMIT, expires_at: Date.now() + 9000 } };
    status.order = 422;
    await nextTime();
    const { result, remaining } = reported.at(-1)!;
    assert.deepEqual([result, remaining, handedIn()?.orders.length], ['needs_attention', 2, 2]);
  });

  test('to hand in a copy of its queue is done exactly or not at all', async () => {
    const permit = (more = {}) => ({ offline_capture: { ...PERMIT, expires_at: Date.now() + 9000, ...more } });
    // Four entries. The first three permits go one above a value in `PERMIT`, the fourth allows
    // only 3 entries, and the last has expired.
    queue(3, [{ amount: 5 }]);
    for (const spoilt of [
      { max_chunk_bytes: 98_305 },
      { max_chunks: 33 },
      { max_entries: 129 },
      { max_entries: 3 },
      { expires_at: 1 },
    ]) {
      asks = permit(spoilt);
      await nextTime();
    }
    // Found in a nested object, behind punctuation and inside a list: `pin_hash` is compared as
    // `pinhash`. One such field keeps the whole queue back, the order included.
    for (const secret of [
      { approval: { pin_hash: 'x' } },
      { 'X-Auth-Token': 'x' },
      { lines: [{ localAdminProof: 'x' }] },
    ]) {
      queue(1, [secret]);
      asks = permit();
      await nextTime();
    }
    // The id isn't noted as completed, so a good permit with the same id still works below.
    assert.deepEqual([chunks.length, state.offlineMode.requestedSyncCheck?.completedCaptureId], [0, undefined]);

    queue(3, [{ amount: 5 }]);
    asks = permit({ max_chunk_bytes: 500 });
    await nextTime();
    assert.ok(chunks.length > 1);
    assert.deepEqual(
      handedIn()!.orders.map(({ clientId }) => clientId),
      device.orders.map(({ clientId }) => clientId),
    );
    // The same permit comes again, but its id is noted by now: no more pieces.
    const { length } = chunks;
    await nextTime();
    assert.deepEqual([chunks.length, state.offlineMode.requestedSyncCheck!.completedCaptureId], [length, PERMIT.id]);
  });

  test('to update the app waits for saved work and for people', async () => {
    const request = { request_id: 'u', status: 'queued', expires_at: Date.now() + 99_000 };
    const stages = () => reported.map(report => report['status']);
    const ready = { state: 'ready', ready: true, availableVersionCode: 200 };
    // 190 is installed already, so `applied` comes without a look. The request after it names no
    // version past `queued` and is passed over.
    asks = { app_update: { ...request, target_version_code: 190 } };
    await nextTime();
    asks = { app_update: { ...request, status: 'waiting_for_approval' } };
    await nextTime();
    assert.deepEqual(stages(), ['applied']);

    asks = { app_update: { ...request, request_id: 'v' } };
    await nextTime();
    await nextTime();
    assert.deepEqual(stages(), ['applied', 'up_to_date']);

    asks = { app_update: { ...request, request_id: 'w' } };
    await nextTime();
    Object.assign(app, ready);
    // First a saved order holds the installation back, then a person; neither is reported.
    queue(1);
    await nextTime();
    queue(0);
    isIdle = false;
    await nextTime();
    assert.deepEqual([stages().length, installed], [2, 0]);
    isIdle = true;
    isNeededAfterReport = true;
    await nextTime();
    // The service has the claim, so the request returns as `applying` with its version. The
    // register is still needed, and the visit stops again.
    asks = { app_update: { ...request, request_id: 'w', status: 'applying', target_version_code: 200 } };
    await nextTime();
    assert.deepEqual([stages().slice(2), installed], [['applying'], 0], 'somebody came just before it installed');
    // The standing claim is used: the app installs without a second `applying`.
    isIdle = true;
    await nextTime();
    assert.deepEqual([stages().slice(2), installed], [['applying'], 1]);
    // The app was asked once and still has 190, so the service hears `needs_attention` and no
    // second installation starts.
    await nextTime();
    assert.deepEqual([stages().at(-1), installed], ['needs_attention', 1]);
  });

  test('is looked for twice when the app fails to find it', async () => {
    asks = { app_update: { request_id: 'x', status: 'queued', expires_at: Date.now() + 99_000 } };
    app.state = 'error';
    // The first visit looks (1 to 2), the second meets the error and looks again (2 to 3), the
    // third gives up and reports.
    for (let time = 0; time < 3; time++) await nextTime();
    assert.deepEqual([app.lastCheckTime, reported.map(({ status }) => status)], [3, ['needs_attention']]);
  });
});
