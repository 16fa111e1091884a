/*
 * Runs the offline status functions against a POSBridge made here, and checks what they store,
 * count and draw. The bridge answers with whatever `reported` holds at that moment and collects in
 * `sent` what it is told. All tests work on the program's one shared `state`, so what a test
 * changes has to be put back, and the steps within a test build on each other.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { OfflineModeStatus } from '../../shared/records';
import { state } from '../../shell/state';
import { nativeLanSupported } from '../device-support';
import { offlineNetworkFailure, posGatewayUnavailable } from '../network-failures';
import { resetOfflineContext } from '../offline-context';
import { renewApproval } from '../replay/lines-put-right';
import {
  offlinePendingCount,
  offlineStatusMatchesSession,
  refreshOfflineModeStatus,
  reportOfflineSessionState,
  sendableCount,
} from './offline-status';
import { offlineStatusControlMarkup } from './offline-status-markup';

describe('the state of offline work', () => {
  usePage();
  let reported: OfflineModeStatus | Error;
  let sent: object[];

  beforeEach(() => {
    reported = { enabled: true };
    sent = [];
    globalThis.POSBridge = {
      isAvailable: true,
      ready: Promise.resolve(null),
      localPosData: async () => ({}),
      async getOfflineModeStatus() {
        // An Error in `reported` makes the device fail instead of answering.
        if (reported instanceof Error) throw reported;
        return reported;
      },
      async setOfflineSessionState(session: object) {
        sent.push(session);
        // The report comes wrapped in `status` here, so statusIn has to unwrap it.
        return { status: { offlineSessionActive: true } };
      },
    } as never;
  });
  afterEach(() => {
    resetOfflineContext();
    Reflect.deleteProperty(globalThis, 'POSBridge');
    // takeStatus sets this when a report has localLan 1 and doesn't take it back, so it would last
    // into the next tests.
    delete state.nativeLocalLanCap;
    state.offlineMode.lastError = '';
  });

  test('comes from the device, and its last report holds when it falls silent', async () => {
    reported = { enabled: true, localLan: 1 };
    await refreshOfflineModeStatus();
    reported = { enabled: false };
    // Without force the kept report answers, so the device's new "false" goes unseen until the
    // forced call below.
    assert.equal((await refreshOfflineModeStatus()).enabled, true);
    assert.equal((await refreshOfflineModeStatus(true)).enabled, false);
    // The newer report doesn't mention localLan, yet what the first one told still holds.
    assert.ok(nativeLanSupported());
    reported = new Error('');
    // The device now fails, so this "false" is that of the last report kept. The error has no text
    // of its own, hence the general one in lastError.
    assert.equal((await refreshOfflineModeStatus(true)).enabled, false);
    assert.equal(state.offlineMode.lastError, 'Offline storage is unavailable.');

    // With no report kept, a failing device yields the defaults. `supported` is still true because
    // the bridge is there; once it is removed below, it turns false.
    resetOfflineContext();
    assert.deepEqual(await refreshOfflineModeStatus(true), {
      supported: true,
      enabled: false,
      networkAvailable: true,
      pendingOrders: 0,
      failedOrders: 0,
    });
    Reflect.deleteProperty(globalThis, 'POSBridge');
    assert.equal((await refreshOfflineModeStatus()).supported, false);
    // Defaults are handed to the caller but not stored as if the device had reported them.
    assert.equal(state.offlineMode.status, null);
  });

  test('is told to the device in few words, and its answer is dropped when the register has moved on', async () => {
    state.offlineMode.active = true;
    // Not awaited yet: the register has to change its mind while the answer is still on its way.
    const report = reportOfflineSessionState(true, 'x'.repeat(500));
    state.offlineMode.active = false;
    await report;
    // The reason of 500 characters is cut to 300. The status stays null, because the answer was
    // for active and the register no longer is.
    assert.deepEqual([sent, state.offlineMode.status], [[{ active: true, reason: 'x'.repeat(300) }], null]);
    // Now the report and the register agree on false, so the answer is taken over.
    await reportOfflineSessionState(false);
    assert.equal(state.offlineMode.status?.offlineSessionActive, true);
  });

  test("is this register's only for its user and outlet, and while the outlet allows it", () => {
    Object.assign(state, { boot: sessionOf(), storeId: 7 });
    // The outlet's id is text here and a number in `state`; both must count as the same.
    const own = { enabled: true, snapshotAvailable: true, storeId: '7', userId: 3 };
    const allow = (offline_mode_allowed: boolean) => {
      state.cashierProfile = { behavior: { offline_mode_allowed } } as never;
    };
    allow(true);
    assert.ok(offlineStatusMatchesSession(own));
    // Each case spoils one condition and leaves the others met.
    for (const other of [{ userId: 4 }, { storeId: 8 }, { enabled: false }, { snapshotAvailable: false }])
      assert.ok(!offlineStatusMatchesSession({ ...own, ...other }));
    allow(false);
    assert.ok(!offlineStatusMatchesSession(own));
    Object.assign(state, { boot: null, storeId: null });
  });

  test('counts what waits, and what of it can still go out by itself', () => {
    // Together these make 2 refused, one of them given as text.
    const refused = { failedOrders: 1, failedMutations: '1' };
    // A pendingOperations of 0 still wins over 3 orders, as only a missing value makes orders and
    // mutations be added: 2 + "1" is 3. With 2 refused, 2 waiting leave 0 to send and 3 leave 1. A
    // register database counts refused ones apart, so all 2 remain; so does the 1 that waits
    // beside 2 refused, which can't be among it.
    const cases: [OfflineModeStatus | null, waiting: number, sendable: number][] = [
      [{ pendingOperations: 0, pendingOrders: 3 }, 0, 0],
      [{ pendingOrders: 2, pendingMutations: '1' }, 3, 3],
      [null, 0, 0],
      [{ pendingOperations: 2, ...refused }, 2, 0],
      [{ pendingOperations: 3, ...refused }, 3, 1],
      [{ pendingOperations: 2, ...refused, localDatabase: 1 }, 2, 2],
      [{ pendingOperations: 1, ...refused }, 1, 1],
    ];
    for (const [status, ...counts] of cases)
      assert.deepEqual([offlinePendingCount(status), sendableCount(status)], counts);
    // With the same numbers the table above expects 0. Lines put right make everything that waits
    // sendable again.
    renewApproval('ended', 'new');
    assert.equal(sendableCount({ pendingOperations: 2, ...refused }), 2, 'what was put right goes out by itself');
  });

  test('tells failures of the network from those of the service', () => {
    // Words about a connection don't suffice: with a status of 409 or the code for a pending read,
    // neither answer is true. A bare 503 is the gateway's, but one that carries the code BUSY is
    // not. A cancelled request is neither.
    const cases: [failure: object, network: boolean, gateway: boolean][] = [
      [new TypeError('Load failed'), true, false],
      [new Error('Could not fetch this.'), true, false],
      [{ code: 'LOCAL_LAN_NO_MAIN' }, true, false],
      [{ code: 'LOCAL_POS_READ_PENDING', message: 'No connection yet.' }, false, false],
      [{ status: 409, message: 'Connection changed.' }, false, false],
      [{ status: 503 }, false, true],
      [{ status: 503, code: 'BUSY' }, false, false],
      [{ status: 500, code: 'MYSQL_CLOSED', posReadUnavailable: true }, false, true],
      [new DOMException('Request cancelled', 'AbortError'), false, false],
    ];
    for (const [failure, network, gateway] of cases)
      assert.deepEqual([offlineNetworkFailure(failure), posGatewayUnavailable(failure)], [network, gateway]);
  });

  test('needs somebody on a register with its own database only when something was refused', () => {
    globalThis.KuvoLocalPos = {} as never;
    const status = { localDatabase: 1, pendingOperations: 2 };
    Object.assign(state.offlineMode, { localFirst: true, status });
    // Two operations wait, but on a register with its own database that alone shows nothing.
    assert.equal(offlineStatusControlMarkup(), undefined);
    // `status` is the same object that `state` holds, so this changes the report in place.
    Object.assign(status, { failedOrders: 1 });
    state.offlineMode.refusals = ['Sold out.', 'This bill is closed.'].map(message => ({ message }));
    // Nor is it forgotten once the register has left its database.
    for (const localFirst of [true, false]) {
      Object.assign(state.offlineMode, { localFirst });
      // The s flag lets the pattern run across lines. It also fixes the order: the word on the
      // button, both refusals, then the sync button.
      assert.match(
        String(offlineStatusControlMarkup()),
        /SYNC ISSUE.*Sold out\..*This bill is closed\..*data-offline-sync-now/s,
      );
    }
    // Those of others are nothing that this person could send.
    Object.assign(state.offlineMode, { refusals: [], refusedToOthers: true, status: { failedMutations: 1 } });
    // Nothing waits in this report and the list is empty, so the missing button depends on the
    // refusal being somebody else's.
    const ofOthers = String(offlineStatusControlMarkup());
    assert.match(ofOthers, /another employee was refused/);
    assert.doesNotMatch(ofOthers, /data-offline-sync-now/);
    Reflect.deleteProperty(globalThis, 'KuvoLocalPos');
  });

  test('leads to a refused bill only where there is one', () => {
    state.offlineMode.status = { failedOrders: 1 } as never;
    // Draws a refusal for bill `id` while the register has the orders in `kept`, and tells whether
    // the button to the bill is there.
    const opens = (id: number, kept: number[]) => {
      state.posData = { orders: kept.map(order => ({ id: order })) } as never;
      state.offlineMode.refusals = [{ message: 'Sold out.', bill: { id, number: 'OFF-1', amount: 1000 } }];
      return /data-refused-bill/.test(String(offlineStatusControlMarkup()));
    };
    // The device's own order -5 opens only while the register has it; 11, an id above 0, opens
    // without being among the orders.
    assert.deepEqual([opens(-5, []), opens(-5, [-5]), opens(11, [])], [false, true, true]);
    state.posData = null;
  });
});
