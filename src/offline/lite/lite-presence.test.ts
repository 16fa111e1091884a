/*
 * Checks how a register that depends on a nearby cashier is locked, unlocked and kept informed,
 * from the proofs it collects to the requests it lets through. The service is a replaced fetch and
 * the app a replaced POSBridge; both write to one list, asked, so the tests can compare what was
 * sent and in which order. Tests steer them through answer and peers, and set checkedAt back
 * instead of waiting. Those about a lite register replace localPosData as well, so that the device
 * and not the role decides.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { drawMainPage, MAIN_PAGE } from '../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import type { PosPeer } from '../../bridge/bridge-records';
import * as orders from '../../orders';
import * as ticket from '../../register/ticket';
import { $ } from '../../shell/dom';
import { page, state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';
import { zazavevoCashierProofs, zazavevoLog, zazavevoOrderBlocked, zazavevoRequired } from './lite-presence';
import { cashierProofHeaders, prepareZazaVevoRequest } from './prepare-request';
import { followNeighbours, refreshZazaVevoPresence } from './presence-check';

describe('depending on a cashier nearby', () => {
  usePage(MAIN_PAGE);
  const device = useOfflineDevice();
  const { fetch } = globalThis;
  /** What the page asks of the service and of the app, with what it sends. */
  let asked: [name: string, sent: Record<string, unknown>][];
  // The service's word on presence; undefined makes it fail with status 503.
  let answer: object | undefined;
  // What the app reports as nearby from the next status on, since status() reads it anew at each
  // call.
  let peers: PosPeer[];
  // Counts the drawings of the register view, which show whether a check replaced what was on
  // screen.
  let drawings: number;
  const doors = () => ({
    offline,
    ticket,
    orders,
    bridge: { renderZazaVevoAppUpdate: () => undefined },
    registerCatalog: {
      canShowLoadedPosView: () => false,
      renderPOS: async () => {
        drawings++;
        return undefined;
      },
    },
  });
  const names = () => asked.map(([name]) => name);

  // As it stands, this neighbour passes each condition of verifiedNeighbours. A test breaks one of
  // them through more. Device id and proof are the same text, so either can be compared with the
  // other.
  const neighbour = (proof: string, more: Partial<PosPeer> = {}): PosPeer => ({
    deviceId: proof,
    sameOutlet: true,
    authenticated: true,
    available: true,
    lastSeenAt: Date.now(),
    state: { zazavevoCashierProof: proof },
    ...more,
  });

  beforeEach(() => {
    drawings = 0;
    drawMainPage();
    location.hash = '#pos';
    connectDoubles(doors());
    [asked, answer, peers] = [[], { required: true, ready: true, verified_cashier_proof: 'seen' }, []];
    state.posPeers = null;
    state.boot!.permissions = { pos: { read: true } };
    state.boot!.pos_role_policy = { zazavevo_dependency: true };
    // Holds what configurePosPeers was last given and shows it in later statuses, so the page can
    // see how the app is set up.
    let outlet = {};
    const status = () => ({ deviceId: 'own', ...outlet, peers });
    const note =
      (name: string) =>
      async (sent = {}) => {
        asked.push([name, sent]);
        // Only this call changes the setup; discoverPosPeers is merely noted.
        if (name === 'configurePosPeers') outlet = sent;
        return status();
      };
    Object.assign(globalThis.POSBridge!, {
      getPermissionStatus: async () => ({}),
      // Not noted in asked, so reading the status leaves no trace in the lists that the tests
      // compare.
      getPosPeerStatus: async () => status(),
      discoverPosPeers: note('discoverPosPeers'),
      configurePosPeers: note('configurePosPeers'),
    });
    globalThis.fetch = async (address, request) => {
      // The query is cut off, so names are plain paths.
      const [path = ''] = String(address).split('?');
      asked.push([path, JSON.parse(String(request?.body ?? '{}'))]);
      // Any other path gets one fixed answer, whichever it is; the tests care only that it was
      // asked for.
      if (path !== '/api/pos/presence')
        return Response.json({ data: { store_id: 7, outlet_tag: 't', secret: 's', outlet_name: 'Menteng' } });
      return answer ? Response.json({ data: answer }) : Response.json({}, { status: 503 });
    };
    return () => {
      globalThis.fetch = fetch;
    };
  });

  test('is for the device to say, else for the role', () => {
    state.offlineMode.status = { deviceLite: false };
    // The device says false, but without LAN support in the app its word isn't taken, and the
    // role's true stands.
    assert.equal(zazavevoRequired(), true);
    Object.assign(globalThis.POSBridge!, { localPosData: async () => ({}) });
    state.offlineMode.status = { deviceLite: false, localLan: 1 };
    // With localPosData in the bridge and localLan in the status, the same false from the device
    // now outweighs the role.
    assert.equal(zazavevoRequired(), false);
  });

  test('keeps the last eighty steps of the search', () => {
    for (let step = 1; step <= 85; step++) zazavevoLog(String(step));
    const { logs } = page.zazavevoPresence;
    // Step 81 pushes out step 1, and so on up to step 85, which pushes out step 5; so the oldest
    // one left is 6.
    assert.deepEqual([logs.length, logs[0]!.message, logs.at(-1)!.message], [80, '6', '85']);
  });

  test('takes proofs of verified neighbours only, and not too many', () => {
    const old = Date.now() - 40_000;
    // Each entry fails for one reason: a proof one character over 2048, last heard 40 seconds ago,
    // another outlet, not authenticated, this register itself, and an empty proof.
    const useless = [
      neighbour('x'.repeat(2049)),
      neighbour('silent', { lastSeenAt: old }),
      neighbour('other outlet', { sameOutlet: false }),
      neighbour('unverified', { authenticated: false }),
      neighbour('own'),
      neighbour(''),
    ];
    // Ten good ones for eight places: the first eight are taken in the order of the list, after
    // the useless ones have been dropped, so those don't use up places.
    const useful = Array.from({ length: 10 }, (_, place) => neighbour(`proof ${place}`));
    state.posPeers = { deviceId: 'own', peers: [...useless, ...useful] };
    assert.deepEqual(
      zazavevoCashierProofs(),
      useful.slice(0, 8).map(({ deviceId }) => deviceId),
    );
  });

  test('lets requests through while somebody vouches, and locks with the first check that fails', async () => {
    peers = [neighbour('near')];
    assert.equal(await prepareZazaVevoRequest('GET', '/api/orders'), 'seen');
    // The presence report is the first thing noted, since the status read before it isn't.
    assert.deepEqual(asked[0]![1]['cashier_proofs'], ['near']);
    assert.deepEqual([zazavevoOrderBlocked(), drawings], [false, 1]);

    // An answer holds for 30 seconds, so at 31 it no longer vouches, though nothing else has
    // changed.
    page.zazavevoPresence.checkedAt -= 31_000;
    assert.equal(zazavevoOrderBlocked(), true);
    page.zazavevoPresence.checkedAt += 31_000;
    // From here on the service answers 503. The last good answer is less than 30 seconds old, yet
    // the failed check sets it aside.
    answer = undefined;
    await refreshZazaVevoPresence({ force: true });
    assert.equal(zazavevoOrderBlocked(), true);
    const locked = { code: 'ZAZAVEVO_CASHIER_REQUIRED', status: 409 };
    await assert.rejects(prepareZazaVevoRequest('GET', '/api/orders'), locked);
    // These must work on a locked register, or nobody could sign out or ask for the presence that
    // unlocks it. A query doesn't change that.
    for (const path of ['/api/bootstrap', '/api/pos/presence?x=1', '/auth/logout'])
      assert.equal(await prepareZazaVevoRequest('POST', path), undefined);
    assert.match(page.zazavevoPresence.logs.at(-1)!.message, /could not be completed/);
  });

  test('what somebody has in hand is still there when the gate has gone', async () => {
    const check = () => refreshZazaVevoPresence({ force: true });
    // Locks the register with a failed check, unlocks it with a good one, and returns how many
    // drawings that took.
    const gates = async () => {
      const before = drawings;
      answer = undefined;
      await check();
      answer = { required: true, ready: true };
      await check();
      return drawings - before;
    };
    const dialogs = $('#modal-root')!;
    dialogs.innerHTML = '<textarea></textarea>';
    // With a dialog open the view isn't drawn again, and the text field in it survives; with none
    // open, it is drawn once.
    assert.deepEqual([await gates(), dialogs.childElementCount], [0, 1]);
    dialogs.innerHTML = '';
    assert.equal(await gates(), 1);
  });

  test('asks at most every eight seconds, or once a minute where the service wants it', async () => {
    // Sets the last answer to the given age, then calls twice at once. A count of 1 therefore also
    // shows that the second call shares the running check.
    const checks = async (age: number) => {
      asked = [];
      page.zazavevoPresence.checkedAt = Date.now() - age;
      await Promise.all([refreshZazaVevoPresence(), refreshZazaVevoPresence()]);
      return names().filter(name => name === '/api/pos/presence').length;
    };
    // At 7000 ms the answer is still fresh; at exactly 8000 it no longer is.
    assert.deepEqual([await checks(99_000), await checks(7000), await checks(8000)], [1, 0, 1]);
    answer = { required: false, ready: true, enabled: false };
    // The first check still goes by the earlier answer, which named no enabled, so 9 seconds are
    // enough to ask. It brings enabled false, and from then on 50 seconds are too few and 60 are
    // enough.
    assert.deepEqual([await checks(9000), await checks(50_000), await checks(60_000)], [1, 0, 1]);
  });

  test("shows a cashier's proof to the others also when it comes late, and each new one", async () => {
    const shown = () => asked.flatMap(([name, sent]) => (name === 'configurePosPeers' ? [sent['cashierProof']] : []));
    answer = { required: false, ready: true };
    await refreshZazaVevoPresence({ force: true });
    for (const cashier_proof of ['first', 'first', 'second']) {
      answer = { required: false, ready: true, cashier_proof };
      await refreshZazaVevoPresence({ force: true });
    }
    // Four checks, three settings: the one without a proof shows an empty text, and the repeated
    // proof isn't shown again.
    assert.deepEqual(shown(), ['', 'first', 'second']);
    // The credential is fetched once and serves the later settings too.
    assert.equal(names().filter(name => name === '/api/pos-peer-credential').length, 1);
    // Nothing is required here, so there is no cashier to look for.
    assert.ok(!names().includes('discoverPosPeers'));
    assert.doesNotMatch(JSON.stringify([page.zazavevoPresence.logs, { ...localStorage }]), /secret|first/);
  });

  test('keeps to itself what Android does not allow it to show', async () => {
    // The other tests return an empty permission status, which refuses nothing. Here one
    // permission is refused outright.
    Object.assign(globalThis.POSBridge!, { getPermissionStatus: async () => ({ nearbyWifi: { granted: false } }) });
    await refreshZazaVevoPresence({ force: true });
    // The service is still asked, but no credential is fetched and the app isn't set up to show
    // anything.
    assert.deepEqual(names(), ['/api/pos/presence']);
  });

  test('a lite register follows its main register without waiting for itself', async t => {
    const done: string[] = [];
    // What the app's local data answers for each action; an action not listed gets an empty
    // record.
    const lan: Record<string, object> = {
      'lan-authorization': { userId: 3, storeId: 7, expires: Date.now() + 9e8 },
      'lan-ready': { ready: true, mainReachable: true, hostDeviceId: 'main', proof: 'lan' },
    };
    Object.assign(globalThis.POSBridge!, { localPosData: async ({ action }: { action: string }) => lan[action] ?? {} });
    Object.assign(device.status, { localLan: 1, deviceLite: true });
    state.offlineMode.status = device.status;
    state.posPeers = { peers: [neighbour('main', { state: { localLan: { claim: { notice: 'new', revision: 2 } } } })] };
    // What it does there sends requests, which wait for the check.
    const catchUpQrOrders = async () => {
      // If the check waited for this to finish, each would wait for the other and the test would
      // never end.
      await prepareZazaVevoRequest('GET', '/api/qr-approvals');
      done.push('guests’ orders');
      return undefined;
    };
    const connectOrderPush = () => void done.push(`from ${page.orderPushConnection.status}`);
    connectDoubles({ ...doors(), orders: { catchUpQrOrders, connectOrderPush } });
    assert.equal((await refreshZazaVevoPresence())?.mainReachable, true);
    await refreshZazaVevoPresence({ force: true });
    // Two checks heard the same notice, and the guests' orders were caught up once.
    assert.deepEqual([done, zazavevoOrderBlocked()], [['guests’ orders'], false]);
    // The service tells of orders until the register works from its database, which may be later than the first check.
    globalThis.KuvoLocalPos = {} as never;
    // The global would otherwise outlive this test and change what later ones find supported.
    t.after(() => Reflect.deleteProperty(globalThis, 'KuvoLocalPos'));
    device.status.localDatabase = 1;
    state.offlineMode.localFirst = true;
    for (const status of ['live', 'stopped'] as const) {
      page.orderPushConnection = { ...page.orderPushConnection, status };
      await refreshZazaVevoPresence({ force: true });
    }
    // The first entry is the guests' orders from before. Of the two checks since, only the one
    // with a live connection called connectOrderPush; a stopped one is left as it is.
    assert.deepEqual(done.slice(1), ['from live']);
    // Pages of their own, such as a kitchen ticket's, prove the same to the service.
    assert.deepEqual(await cashierProofHeaders('GET', '/api/orders/5/receipt'), { 'X-ZazaVevo-Local-Proof': 'lan' });
    state.offlineMode.active = true;
    // Being offline blocks a register only where the app has no LAN support; here the answer over
    // the LAN still vouches.
    assert.equal(zazavevoOrderBlocked(), false);
  });

  test('a lite register that has just started goes on as soon as its main one is heard', async () => {
    let ready = false;
    const grant = { userId: 3, storeId: 7, expires: Date.now() + 9e8 };
    // Every action but lan-ready gets the grant, which lasts 9e8 ms, a little over ten days.
    const localPosData = async ({ action }: { action: string }) =>
      action === 'lan-ready' ? { ready, mainReachable: ready } : grant;
    Object.assign(globalThis.POSBridge!, { localPosData });
    Object.assign(device.status, { localLan: 1, deviceLite: true });
    state.offlineMode.status = device.status;
    await refreshZazaVevoPresence();
    ready = true;
    // Shows the neighbour in the given state, lets the register follow, and waits for the check if
    // one was started.
    const hears = async (shown: PosPeer['state']) => {
      state.posPeers = { peers: [neighbour('main', { state: shown })] };
      followNeighbours();
      await page.zazavevoPresence.pending;
      return !zazavevoOrderBlocked();
    };
    // ready is already true in both cases. A neighbour without localLan starts no check, so the
    // lock stays; one with a claim starts the check that finds it out.
    assert.deepEqual([await hears({}), await hears({ localLan: { claim: {} } })], [false, true]);
  });
});
