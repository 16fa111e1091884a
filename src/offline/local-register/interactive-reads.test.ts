/*
 * Checks how reads from the device's register database are shared, repeated and given up, and how
 * the working orders are loaded again. The tests swap `answer` to decide what the bridge replies
 * or changes while a read is under way, and `asked` counts the calls. The last test brings a
 * bridge of its own that serves orders in pages.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import { useRegisterDatabase } from '../../../tools/testing/offline-changes';
import { useOfflineDevice } from '../../../tools/testing/offline-device';
import { usePage } from '../../../tools/testing/page-globals';
import { registerData, savedOrder } from '../../../tools/testing/register-data';
import { beginCacheGenerationKeeping } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import * as offline from '../index';

describe("reading from the device's register database", () => {
  usePage();
  useRegisterDatabase(useOfflineDevice());
  let asked: number;
  // Not set back between tests, so the 1 at the end also tells that the reads before it followed
  // no bill.
  let followed = 0;
  let answer: () => Promise<object>;

  beforeEach(() => {
    connectDoubles({
      offline,
      orders: {
        refreshPosFromLiveEvent: () => undefined,
        invalidatePosTransactionData: () => undefined,
        followBillsInHand: async () => void followed++,
      },
    });
    asked = 0;
    answer = async () => ({ order: { id: 1 } });
    const localPosData = () => {
      asked++;
      return answer();
    };
    Object.assign(globalThis.POSBridge!, { localPosData });
  });
  const read = (signal?: AbortSignal) =>
    offline.readInteractiveLocalPosData<{ order: object }>({ action: 'order' }, signal);

  test('asks the same once, until something was changed', async () => {
    const [one, other] = await Promise.all([read(), read()]);
    assert.deepEqual([one, asked], [other, 1]);
    // Both callers wait for one call, yet get orders of their own: a change by one doesn't show in
    // the other's.
    assert.notEqual(one.order, other.order);
    const before = read();
    state.posWriteRevision += 1;
    await Promise.all([before, read()]);
    // The write keeps the later read from settling for the earlier answer: one call so far becomes
    // three.
    assert.equal(asked, 3);
  });

  test('reads once again what was changed in between, however often others order', async () => {
    answer = async () => {
      state.cache = {};
      return { order: { id: asked } };
    };
    // The cache is replaced during the second call as well, yet no third follows: one repeat is
    // the limit. The id is the number of the call.
    assert.deepEqual(await read(), { order: { id: 2 } });
    answer = async () => {
      beginCacheGenerationKeeping([]);
      return { order: { id: asked } };
    };
    assert.deepEqual(await read(), { order: { id: 3 } }, 'only orders changed');
  });

  test('ends when nobody waits any more, or the device is too slow', async t => {
    const abort = new AbortController();
    answer = () => new Promise(() => {});
    const cancelled = read(abort.signal);
    abort.abort();
    await assert.rejects(cancelled, { name: 'AbortError' });
    await assert.rejects(read(abort.signal), { name: 'AbortError' });

    // The clock is replaced before the read begins, so that its time limit runs on the mocked
    // timer.
    t.mock.timers.enable({ apis: ['setTimeout'] });
    const late = read();
    t.mock.timers.tick(6000);
    await assert.rejects(late, { code: 'LOCAL_POS_READ_PENDING' });
    t.mock.timers.reset();

    // Counts as a change, so that the next read doesn't join the one that never gets an answer.
    state.posWriteRevision += 1;
    answer = async () => {
      state.storeId = 2;
      return {};
    };
    await assert.rejects(read(), { name: 'AbortError' });
    answer = () => Promise.reject(Object.assign(new Error('Busy'), { code: 'BRIDGE_BUSY' }));
    await assert.rejects(read(), { code: 'LOCAL_POS_READ_PENDING' });
  });

  test('brings the working orders again, with those of the last moment', async () => {
    state.posData = registerData();
    let [watermark, orders] = [1, Array.from({ length: 40 }, (_, index) => savedOrder({ id: index + 1 }))];
    const localPosData = async ({ action, offset = 0 }: { action: string; offset?: number }) => {
      if (action === 'watermark') return { revision: watermark };
      const page = orders.slice(offset, offset + 40);
      // The page was cut before the order came in, so this second page is still empty. Only the
      // watermark, now 2 instead of 1, tells that the 40 orders read are out of date; reading
      // again gives 41.
      if (offset === 40 && watermark === 1) [watermark, orders] = [2, [savedOrder({ id: -5 }), ...orders]];
      return { orders: page };
    };
    Object.assign(globalThis.POSBridge!, { localPosData });
    await offline.reloadLocalWorkingOrders();
    assert.deepEqual([state.posData!.orders.length, state.posData!.orders[0]!.id], [41, -5]);
    assert.equal(followed, 1, 'and the bill in hand');
  });
});
