/*
 * Tests how the device comes by its copy of the outlet: when one is prepared, when it is renewed,
 * and how it gets finished despite sales, changed prices, slow networks and failures. Most tests
 * replace the saving and loading of the offline part with doubles, and `saved` collects what would
 * have been stored. What the code decides rests on `state.offlineMode`, where `status` says what
 * is wanted and `snapshot` what is there. Mocked timers are moved in steps, with a real
 * `setImmediate` after each so that promises can go on.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { refused } from '../../../../tools/testing/main-page';
import { useOfflineDevice } from '../../../../tools/testing/offline-device';
import { usePage } from '../../../../tools/testing/page-globals';
import { registerData } from '../../../../tools/testing/register-data';
import { useRegisterService } from '../../../../tools/testing/register-service';
import type { PosData } from '../../../shared/records';
import { beginCacheGeneration, beginCacheGenerationKeeping } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import {
  prepareDefaultOfflineRegister,
  renewOutletCopy,
  scheduleOfflineSnapshot,
  startOutletCopy,
} from './offline-copy-preparation';
import { quietReads } from './quiet-reads';

describe("the device's copy of the outlet", () => {
  usePage();
  const service = useRegisterService();
  const device = useOfflineDevice();
  const saved: PosData[] = [];
  // Laid over the register's data, these marks make it count as complete; a case takes one back to
  // make it partial.
  const whole = { catalogComplete: true, ordersComplete: true, membersComplete: true };

  beforeEach(() => {
    saved.length = 0;
    connectAllBut({
      offline: {
        persistOfflineSnapshot: async data => !!saved.push(data),
        loadOfflineMenuSupport: async data => data,
      },
    });
  });

  test('is prepared only where there is to be one, and what there is is not whole', async () => {
    const ours = { storeId: 7, userId: 3, snapshotAvailable: true };
    const cases: [string, status: object, data: object, prepared: boolean][] = [
      ['not wanted by default', { enabled: true, ...ours }, {}, false],
      ['open orders only', { enabled: true, ...ours }, { ordersComplete: false }, true],
      ['none yet', { enabled: true, defaultEnabled: true }, {}, true],
      ['whole already', { enabled: true, defaultEnabled: true, ...ours }, {}, false],
      ['switched off', { enabled: false, defaultEnabled: true }, {}, false],
      ['forbidden', { enabled: true, defaultEnabled: true }, { cashierProfile: { behavior: {} } }, false],
    ];
    // The binding names the outlet and person to whom the copy belongs. It was saved at
    // millisecond 1, yet the "whole already" case expects no new one: age alone doesn't start this
    // preparation.
    const copy = { offlineViews: { binding: { schema: 1, companyId: 1, storeId: 7, userId: 3 }, savedAt: 1 } };
    for (const [name, status, data, prepared] of cases) {
      saved.length = 0;
      // Set afresh for each case, so that no case inherits a profile from the one before.
      state.cashierProfile = registerData().cashierProfile;
      Object.assign(state.offlineMode, { status, snapshot: { posData: copy } });
      await prepareDefaultOfflineRegister(registerData({ ...whole, ...data }));
      assert.equal(saved.length > 0, prepared, name);
    }
  });

  test('is renewed every hour by a register that stays on its floor', async () => {
    const status = { enabled: true, defaultEnabled: true, storeId: 7, userId: 3, snapshotAvailable: true };
    const binding = { schema: 1, companyId: 1, storeId: 7, userId: 3 };
    state.cashierProfile = registerData().cashierProfile;
    for (const [minutes, isOld] of [
      [50, false],
      [70, true],
    ] as const) {
      // The two ages lie on either side of an hour: 50 minutes must leave the catalog alone, 70
      // must have it read again.
      const offlineViews = { binding, savedAt: Date.now() - minutes * 60_000 };
      Object.assign(state.offlineMode, { status, snapshot: { posData: { offlineViews } } });
      const shown = registerData({ ...whole, items: [] });
      await startOutletCopy(shown);
      // `shown.items` is an array of its own, so a saved copy holding a different one was read
      // anew and not taken from the screen. `saved` isn't emptied between the two ages, which
      // works because the one that expects nothing comes first.
      assert.equal(
        saved.some(({ items }) => items !== shown.items),
        isOld,
        `${minutes} minutes`,
      );
    }
  });

  test('comes in the end where the network never gets better', async t => {
    t.mock.timers.enable({ apis: ['Date', 'setTimeout'] });
    // A downlink of 1 stands for a slow connection. The property is configurable so that it can be
    // deleted after the test.
    Object.defineProperty(navigator, 'connection', { value: { downlink: 1 }, configurable: true });
    t.after(() => Reflect.deleteProperty(navigator, 'connection'));
    Object.assign(state.offlineMode, { status: { enabled: true, defaultEnabled: true }, snapshot: null });
    const prepared = prepareDefaultOfflineRegister(registerData(whole));
    // Thirty steps of 2 s make a minute. Nothing may be saved at any check up to 58 s, and one
    // copy has to be there once the last step is done.
    for (let seconds = 0; seconds < 60; seconds += 2) {
      assert.equal(saved.length, 0, `after ${seconds} s`);
      t.mock.timers.tick(2000);
      await new Promise(setImmediate);
    }
    await prepared;
    assert.equal(saved.length, 1);
  });

  test('is finished by a register that only shows its floor, through sales, changed prices and failures', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    state.cashierProfile = registerData().cashierProfile;
    Object.assign(state.offlineMode, { status: { enabled: true, defaultEnabled: true }, snapshot: null });
    // What happens during each load, by attempt: first a sale, then a change of prices, then a
    // failure. From the fourth attempt on the list is used up and the load goes through.
    const meanwhile = [
      () => beginCacheGenerationKeeping([]),
      () => beginCacheGeneration(),
      () => Promise.reject(new Error('No answer.')),
    ];
    let attempts = 0;
    connectAllBut({
      offline: {
        persistOfflineSnapshot: async data => !!saved.push(data),
        loadOfflineMenuSupport: async data => {
          await meanwhile[attempts++]?.();
          return data;
        },
      },
    });
    // Starts a copy and moves the clock up to 20 times 15 s, enough for the pauses between
    // attempts. It answers with the attempts so far and whether a complete catalog was saved.
    const copied = async () => {
      const prepared = startOutletCopy(registerData(whole));
      for (let waits = 0; waits < 20; waits++) {
        t.mock.timers.tick(15_000);
        await new Promise(setImmediate);
      }
      await prepared;
      return [attempts, saved.filter(data => data.catalogComplete).length > 0];
    };
    assert.deepEqual(await copied(), [1, true], 'a sale is no reason to begin again');
    saved.length = 0;
    // `attempts` runs on from the first copy. The second one meets the price change as attempt 2
    // and the failure as attempt 3, and succeeds with attempt 4.
    assert.deepEqual(await copied(), [4, true]);
  });

  test('has what sales need before the dishes of paid bills', async t => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    state.cashierProfile = registerData().cashierProfile;
    const status = { enabled: true, defaultEnabled: true, storeId: 7, userId: 3, snapshotAvailable: true };
    Object.assign(state.offlineMode, { status, snapshot: null });
    // Notes, for each load, whether the dishes of paid bills were asked for too.
    const rounds: unknown[] = [];
    const binding = { schema: 1, companyId: 1, storeId: 7, userId: 3 };
    connectAllBut({
      offline: {
        async persistOfflineSnapshot() {
          Object.assign(state.offlineMode, { snapshot: { posData: { offlineViews: { binding, savedAt: 1 } } } });
          return true;
        },
        async loadOfflineMenuSupport(data, _progress, _read, withPaid) {
          rounds.push(withPaid);
          return data;
        },
      },
    });
    // A paid bill has to be among the orders, as it is what the second round is about.
    const orders = [{ id: 5, status: 'paid' }] as never;
    const prepared = prepareDefaultOfflineRegister(registerData({ ...whole, orders }));
    for (let waits = 0; waits < 20; waits++) {
      t.mock.timers.tick(15_000);
      await new Promise(setImmediate);
    }
    await prepared;
    // The first round leaves the paid bills out, so the device can already sell while the second
    // one fetches them.
    assert.deepEqual(rounds, [false, true]);
  });

  test('is a register database where the device has one, whichever view is open', async () => {
    const seeds: unknown[] = [];
    connectAllBut({
      offline: { localFirstSupported: () => true, provisionLocalRegister: async seed => !!seeds.push(seed) },
    });
    state.cashierProfile = registerData().cashierProfile;
    Object.assign(state.offlineMode, { status: { enabled: true, localDatabase: 1 }, snapshot: null });
    // The open view holds no complete catalog, and the database is provisioned all the same.
    await startOutletCopy(registerData({ catalogComplete: false }));
    // An undefined seed means that the database wasn't filled from the data on the screen.
    assert.deepEqual(seeds, [undefined], 'what is on the screen may be old');
  });

  test('is renewed by what was just loaded, not by an older copy that turns up meanwhile', async () => {
    const older = registerData(whole);
    // The first three saves report failure and leave the older copy in the state; the fourth
    // stores what it was given and succeeds.
    let changesUntil = 4;
    connectAllBut({
      offline: {
        async persistOfflineSnapshot(data) {
          saved.push(data);
          Object.assign(state.offlineMode, { snapshot: { posData: saved.length < changesUntil ? older : data } });
          return saved.length >= changesUntil;
        },
      },
    });
    state.boot = service.boot;
    Object.assign(state.offlineMode, { status: { enabled: true, defaultEnabled: true } });
    assert.equal(await renewOutletCopy(), true);
    // Four saves show that the renewal tried again each time the older copy had taken its place.
    assert.equal(saved.length, 4);
    // No save can succeed from here on, so the renewal has to give up and answer false rather than
    // repeat without end.
    changesUntil = Number.POSITIVE_INFINITY;
    assert.equal(await renewOutletCopy(), false, 'nobody is told that the prices are there');
  });

  test('gets the newest of what was loaded before the screen was drawn', async () => {
    const loads = [registerData(), registerData()];
    // Both are scheduled in the same turn, before either can be saved, so the second has to
    // replace the first.
    for (const data of loads) scheduleOfflineSnapshot(data);
    // Real timers are at work here, hence the polling until a copy turns up.
    while (!saved.length) await new Promise(done => setTimeout(done, 5));
    assert.deepEqual([saved.length, saved[0] === loads[1]], [1, true]);
    assert.equal(device.status.enabled, true);
  });

  test('is read in the pauses, and given up when the service fails', async t => {
    const started: number[] = [];
    service.answers['/api/cards'] = () => {
      started.push(performance.now());
      return {};
    };
    service.answers['/api/missing'] = () => refused(404, 'MISSING');
    service.answers['/api/broken'] = () => refused(503, '');
    const reads = quietReads(new AbortController().signal, async () => true);
    const pauses: number[] = [];
    const wait = globalThis.setTimeout;
    t.mock.method(globalThis, 'setTimeout', (work: () => void, ms = 0) => {
      // Notes the pauses under a second, rounded to 50 ms so that 240 counts as 250, and runs them
      // at once. Longer timers keep their time.
      if (ms < 1000) pauses.push(Math.round(ms / 50) * 50);
      return wait(work, ms < 1000 ? 0 : ms);
    });
    await Promise.all([reads.read('/api/cards'), reads.read('/api/cards'), reads.read('/api/missing').catch(() => 0)]);
    // Both reads of the same path reach the service, one after a pause of 0 and the others after
    // 250 each. A 404 is an answer about one path and doesn't mark the whole run as failed.
    assert.deepEqual([started.length, pauses, reads.failed()], [2, [0, 250, 250], false]);
    await assert.rejects(reads.read('/api/broken'));
    // After the 503 the next read is rejected as cancelled without asking the service, so
    // `started` stays at 2.
    await assert.rejects(reads.read('/api/cards'), { name: 'AbortError' });
    assert.deepEqual([started.length, reads.failed()], [2, true]);
  });
});
