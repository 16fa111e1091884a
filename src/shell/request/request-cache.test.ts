/*
 * Exercises the cached reads with loads that the tests finish or fail by hand, so the order of
 * events is exact. Each started load lands in a shared list, whose length shows how many reads
 * really went out and whose index picks the one to settle. The cases cover sharing, expiry, forced
 * and abandoned reads, and what survives a new cache generation; the last one checks the addresses
 * and options of record lists.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, test } from 'node:test';
import { sessionOf } from '../../../tools/testing/session';
import { state } from '../state';
import { beginCacheGenerationKeeping, cachedPosRequest, resource } from './request-cache';

describe('cached reads', () => {
  let loads: { finish: (value: unknown) => void; fail: (failure: Error) => void }[];
  const load = () => new Promise<unknown>((finish, fail) => loads.push({ finish, fail }));
  const read = (maxAgeMs?: number, force = false, signal?: AbortSignal) =>
    cachedPosRequest('orders:7', force, load, maxAgeMs, signal);

  beforeEach(() => {
    loads = [];
    // Reads are tracked by the cache object itself, so a fresh object also forgets reads left
    // pending by an earlier test.
    state.cache = {};
  });
  afterEach(() => {
    state.boot = null;
    state.storeId = null;
  });

  test('share the load on its way, then its value until that is too old', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: 1000 });
    const both = [read(), read()];
    loads[0]!.finish('first');
    assert.deepEqual(await Promise.all(both), ['first', 'first']);
    t.mock.timers.setTime(30_999);
    assert.equal(await read(), 'first');
    assert.equal(loads.length, 1);
    // The value was stored at 1000 and lasts 30,000 ms: it still counts at 30,999, but no longer
    // at 31,000.
    t.mock.timers.setTime(31_000);
    void read(0);
    loads[1]!.finish('second');
    // This turn lets the finished load store its value; without it the next read would share the
    // pending load and the count would stay at 2.
    await Promise.resolve();
    void read(0);
    assert.equal(loads.length, 3);
  });

  test('whoever shares a load that was given up loads anew', async () => {
    const [owner, other] = [read(), read()];
    // The failure removes the read before the second caller retries, so that caller starts
    // `loads[1]`.
    loads[0]!.fail(new DOMException('Left.', 'AbortError'));
    await assert.rejects(owner);
    loads[1]!.finish('orders');
    assert.equal(await other, 'orders');
  });

  test('only the newest load of this generation counts, and only while somebody wants it', async () => {
    const [old, forced] = [read(), read(undefined, true)];
    loads[1]!.finish('new');
    await forced;
    loads[0]!.finish('old');
    // The overtaken load still answers its own caller, but doesn't replace the newer value.
    assert.equal(await old, 'old');
    assert.equal(await read(), 'new');

    const failed = read(undefined, true);
    loads[2]!.fail(new Error('No.'));
    await assert.rejects(failed);
    const caller = new AbortController();
    const abandoned = read(undefined, false, caller.signal);
    caller.abort();
    const next = read();
    // The aborted read is still pending here, yet a new caller doesn't join it: that makes the
    // fifth load.
    assert.equal(loads.length, 5);
    loads[3]!.finish('abandoned');
    assert.equal(await abandoned, 'abandoned');
    loads[4]!.finish('next');
    await next;

    const late = read(undefined, true);
    // The late load looks itself up under the new object, finds nothing and stores nothing.
    state.cache = {};
    loads[5]!.finish('late');
    await late;
    assert.deepEqual(state.cache, {});
  });

  test('what a change leaves alone is read once, however many changes come while it is on its way', async () => {
    const asked = read();
    beginCacheGenerationKeeping(['orders:']);
    const shared = read();
    beginCacheGenerationKeeping(['orders:']);
    loads[0]!.finish('kept');
    assert.deepEqual(await Promise.all([asked, shared, read()]), ['kept', 'kept', 'kept']);
    assert.equal(loads.length, 1);

    const overtaken = read(undefined, true);
    beginCacheGenerationKeeping([]);
    loads[1]!.finish('too late');
    await overtaken;
    assert.deepEqual(state.cache, {});
  });

  test('what stops on its way is asked for again after a while', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: 0 });
    void read();
    beginCacheGenerationKeeping(['orders:']);
    void read();
    assert.equal(loads.length, 1);
    // The age runs from when the read began, even across generations, so 90,000 ms is past the
    // limit of 60,000.
    t.mock.timers.setTime(90_000);
    const again = read();
    loads[1]?.finish('there');
    // If the read still waited for the stopped load, the race would yield undefined and fail the
    // test instead of hanging.
    assert.equal(await Promise.race([again, new Promise(setImmediate)]), 'there');
  });

  test('record lists are asked for by outlet and company and kept as long as the generation', async t => {
    t.mock.timers.enable({ apis: ['Date'], now: 0 });
    state.boot = sessionOf();
    state.storeId = 7;
    const asked: unknown[] = [];
    const reader = async <Reply>(url: string, options: object = {}) => {
      asked.push([url, options]);
      // The count serves as the row, so [2] proves that a second request went out.
      return { data: [asked.length] } as Reply;
    };
    const list = (force = false) => resource('tables', force, '&active=1&ids=1&ids=2', reader);
    assert.deepEqual(await list(), [1]);
    t.mock.timers.setTime(1e9);
    assert.deepEqual(await list(), [1]);
    assert.deepEqual(await list(true), [2]);
    const url = '/api/resources/tables?store_id=7&company_id=1&active=1&ids=1&ids=2';
    assert.deepEqual(asked, [
      [url, { posCatalogRead: true, forceCatalogRead: false, signal: null }],
      [url, { posCatalogRead: true, forceCatalogRead: true, signal: null }],
    ]);
  });
});
