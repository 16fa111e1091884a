/*
 * Checks which picture addresses are kept and when the app is asked to fetch them, against a
 * bridge double that records each batch in `sent`. A test sets `pending` and `reply` to steer the
 * double's answers, moves the mocked timers and lets promises settle before it counts batches. The
 * time of the last key press is kept in a module and outlasts its test, so the tests after it move
 * `performance.now` well ahead.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { connectAllBut } from '../../../../tools/testing/doubles';
import { usePage } from '../../../../tools/testing/page-globals';
import { useRegisterService } from '../../../../tools/testing/register-service';
import type { PosData } from '../../../shared/records';
import { page, state } from '../../../shell/state';
import { posImagePrefetchDeferred } from './background-pause';
import { cacheablePosImageUrls } from './cacheable-pictures';
import { checkNativeImageManifest } from './picture-manifest';
import { prefetchNativeImageUrls, prefetchPosCatalogImages } from './picture-prefetch';

const HERE = 'http://localhost';

test("the app keeps the service's own pictures, each once", () => {
  usePageless(() => {
    const kept = [
      '/media/12?size=2',
      '/brand-media/3',
      '/api/public/outlet-photos/4',
      '/media/12?size=2',
      `${HERE}/media/9`,
    ];
    // One reason each: a leading zero, the id 0, a further path segment, an unknown folder,
    // another origin, two empty values and an address that `URL` can't parse.
    const others = [
      '/media/012',
      '/media/0',
      '/media/12/x',
      '/other/1',
      'https://elsewhere.example/media/1',
      '',
      null,
      'http://[',
    ];
    // The order is that of text, not of numbers, so /media/12 comes before /media/9.
    assert.deepEqual(
      cacheablePosImageUrls([...kept, ...others]).map(url => url.slice(HERE.length)),
      ['/api/public/outlet-photos/4', '/brand-media/3', '/media/12?size=2', '/media/9'],
    );
    assert.equal(cacheablePosImageUrls(Array.from({ length: 2001 }, (_, id) => `/media/${id + 1}`)).length, 2000);
  });
});

function usePageless(work: () => void): void {
  // The work has to be synchronous, since `location` is gone as soon as it returns.
  Object.defineProperty(globalThis, 'location', { value: { origin: HERE }, configurable: true });
  work();
  Reflect.deleteProperty(globalThis, 'location');
}

describe('the pictures that the app fetches ahead', () => {
  usePage();
  const service = useRegisterService();
  const sent: string[][] = [];
  let pending: unknown;
  let reply: object;
  const urls = (count: number) => Array.from({ length: count }, (_, id) => `/media/${id + 1}`);
  // Relies on setImmediate, which stays real while setTimeout is mocked.
  const flush = async () => {
    for (let step = 0; step < 5; step++) await new Promise(done => setImmediate(done));
  };

  beforeEach(() => {
    connectAllBut({});
    sent.length = 0;
    // The page remembers the last catalog key and revision; left over, they could make a test's
    // pictures look already fetched.
    Object.assign(page, { nativeImagePrefetchKey: '', nativeImageManifestRevision: '' });
    [pending, reply] = [0, {}];
    globalThis.POSBridge = {
      isAvailable: true,
      canReadPosCloud: () => false,
      ready: Promise.resolve(null),
      getImageCacheStatus: async () => ({ pending }),
      prefetchImages: async (batch: string[]) => {
        sent.push(batch);
        return reply;
      },
    } as never;
  });
  afterEach(() => Reflect.deleteProperty(globalThis, 'POSBridge'));

  const clock = (t: TestContext) => {
    t.mock.timers.enable({ apis: ['setTimeout'] });
    return async (ms: number) => {
      // The code under test must reach its setTimeout first, or the tick finds no timer to fire.
      await flush();
      t.mock.timers.tick(ms);
      await flush();
    };
  };

  test('go out three at a time, with a rest between', async t => {
    const later = clock(t);
    // Each reply counts as one failure, 3 accepted less 2 queued. Four batches thus give 4, though
    // the last holds a single picture.
    reply = { accepted: 3, queued: 2 };
    const result = prefetchNativeImageUrls(urls(10));
    await later(999);
    assert.equal(sent.length, 1);
    // 999 and 1 make up the first rest of 1000 ms; each full rest after that releases one more
    // batch.
    for (const rest of [1, 1000, 1000]) await later(rest);
    assert.deepEqual(
      sent.map(batch => batch.length),
      [3, 3, 3, 1],
    );
    assert.deepEqual(await result, { failed: 4 });
  });

  test('wait for the app, and for the cashier', async t => {
    const later = clock(t);
    pending = 5;
    const result = prefetchNativeImageUrls(urls(1));
    await later(2000);
    pending = 0;
    // A key holds batches back for 2500 ms of `performance.now`, which the mocked timers don't
    // move. The next round therefore ends in waiting although the app has nothing pending.
    document.dispatchEvent(new Event('keydown'));
    await later(2000);
    assert.equal(sent.length, 0);
    const now = performance.now();
    // 2600 ms is just past the hold of 2500 ms, so the next attempt goes out.
    t.mock.method(performance, 'now', () => now + 2600);
    await later(2000);
    assert.deepEqual([sent.length, await result], [1, { failed: 0 }]);

    // A count that isn't a number means the app is unsupported: all 4 pictures count as failed at
    // once, with no wait and no batch.
    pending = 'many';
    assert.deepEqual(await prefetchNativeImageUrls(urls(4)), { failed: 4, cancelled: false });
  });

  test('hold back while the service is slow, but not for a stream', t => {
    const later = performance.now() + 60_000;
    t.mock.method(performance, 'now', () => later);
    const read = (name: string, age: number, duration: number) =>
      t.mock.method(performance, 'getEntriesByType', () => [
        { initiatorType: 'fetch', name, duration, responseEnd: later - age },
      ]);
    // A read counts as slow from 1200 ms on and for 30,000 ms after its end. The second case is
    // too old, the third too quick, and the fourth is a stream.
    const cases: [string, number, number, boolean][] = [
      ['/api/orders?store_id=7', 10_000, 1300, true],
      ['/api/orders?store_id=7', 31_000, 1300, false],
      ['/api/orders?store_id=7', 10_000, 1100, false],
      ['/api/order-events?store_id=7', 10_000, 9000, false],
    ];
    for (const [name, age, duration, deferred] of cases) {
      read(name, age, duration);
      assert.equal(posImagePrefetchDeferred(), deferred, `${name}, ${age} ms ago, ${duration} ms`);
    }
  });

  test('of the catalog go out once, and again after a failure', async t => {
    const later = clock(t);
    const now = performance.now() + 120_000;
    t.mock.method(performance, 'now', () => now);
    const rows = { items: [{ id: 1, image_url: '/media/1' }], variants: [], toppings: [], combos: [], categories: [] };
    const data = rows as unknown as PosData;
    const ask = async () => {
      prefetchPosCatalogImages(data);
      await later(0);
      return sent.length;
    };
    // The failure clears the remembered key, so the second request sends again. After its success
    // the third finds the key and sends nothing, which leaves the count at 2.
    reply = { failed: 1 };
    assert.equal(await ask(), 1);
    reply = {};
    assert.deepEqual([await ask(), await ask()], [2, 2]);
  });

  test('of the outlet go out again when the service has others', async t => {
    const later = clock(t);
    const now = performance.now() + 180_000;
    t.mock.method(performance, 'now', () => now);
    const check = async (revision: string, force = true) => {
      service.answers['/api/pos-image-manifest'] = { data: { revision, images: ['/media/1', { url: '/media/2' }] } };
      const done = checkNativeImageManifest(force);
      // The check awaits the manifest, the bridge and the batch in turn, so it needs several
      // rounds to get to its end.
      for (let step = 0; step < 10; step++) await later(0);
      await done;
      return [sent.length, localStorage.getItem('nalvo.pos-image-manifest.7')];
    };
    assert.deepEqual(await check('a'), [1, 'a']);
    assert.deepEqual(await check('b', false), [1, 'a'], 'asked less than a minute ago');
    // A rejected picture counts as failed, so the stored revision stays "a" and the next check
    // still sees "b" as a change.
    reply = { rejected: 1 };
    assert.deepEqual(await check('b'), [2, 'a'], 'to be tried again');
    reply = {};
    assert.deepEqual(await check('b'), [3, 'b']);
    // Being offline stops even a forced check before it asks for the manifest.
    state.offlineMode.active = true;
    assert.deepEqual(await check('c'), [3, 'b']);
    state.offlineMode.active = false;
  });
});
