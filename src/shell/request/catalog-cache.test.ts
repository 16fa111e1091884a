/*
 * Drives the catalog cache through api with a fake fetch, and judges it by the If-None-Match
 * header of each read. A tag in that list means an entry was kept and offered for confirmation;
 * null means none was. Each test sets the next reply, reads, and compares the headers with what
 * should have survived.
 */
import assert from 'node:assert/strict';
import { afterEach, beforeEach, describe, type TestContext, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import * as offline from '../../offline';
import { connectDoubles } from '../../subsystems';
import { state } from '../state';
import { dropPosCatalogCache } from './catalog-cache';
import { api, type RequestOptions } from './request';

/**
 * Repeats the character to 64 places, the length the cache accepts. Lower-case hex digits pass its
 * pattern; 'A' does not.
 */
const tag = (digit: number | string) => `"pos-catalog-${String(digit).repeat(64).slice(0, 64)}"`;

describe('catalog reads', () => {
  usePage();
  /** What each read sent as the tag that it knows. */
  let known: (string | null)[];
  let reply: () => Response;
  const read = (query = 'items?store_id=7', options: RequestOptions = {}) =>
    api<{ data: unknown[] }>(`/api/resources/${query}`, { posCatalogRead: true, ...options });
  const list = (etag: string, data: unknown = [1]) => Response.json({ data }, { headers: { ETag: etag } });
  const unchanged = (etag: string) => new Response(null, { status: 304, headers: { ETag: etag } });

  beforeEach(t => {
    connectDoubles({ offline });
    // The cache lives in its module, so entries of one test would otherwise show up in the next.
    dropPosCatalogCache();
    Object.assign(state, { route: 'pos', storeId: 7, boot: sessionOf() });
    known = [];
    (t as TestContext).mock.method(globalThis, 'fetch', async (_url: string, { headers }: { headers: Headers }) => {
      known.push(headers.get('If-None-Match'));
      return reply();
    });
  });

  afterEach(() => {
    Object.assign(state, { route: 'dashboard', storeId: null, boot: null });
  });

  test('are confirmed by their tag, and each caller gets a list of its own', async () => {
    reply = () => list(tag('a'));
    // Changes the received list on purpose. If callers shared it, the last read below would return
    // the 2 and 3 as well.
    (await read()).data.push(2);
    reply = () => unchanged(tag('a'));
    (await read()).data.push(3);
    assert.deepEqual(await read(), { data: [1] });
    reply = () => list(tag('b'));
    await read(undefined, { forceCatalogRead: true });
    // The cache now holds tag b, so a confirmation of tag a fits nothing that was sent and has to
    // be refused.
    reply = () => unchanged(tag('a'));
    await assert.rejects(read(), { code: 'POS_CATALOG_VALIDATOR_INVALID' });
    assert.deepEqual(known, [null, tag('a'), tag('a'), null, tag('b')]);
  });

  test('are kept only in a form that can be confirmed', async () => {
    // In turn a foreign tag, upper-case hex, data that is no list, and a text of 2 Mi characters,
    // which at two bytes each plus overhead exceeds the 4 MiB limit.
    const replies = [
      () => list('"other"'),
      () => list(tag('A')),
      () => list(tag('a'), { not: 'a list' }),
      () => list(tag('a'), ['x'.repeat(2 * 1024 * 1024)]),
    ];
    // A good entry is stored first, so the null at the end proves that the unusable reply also
    // removed the older one.
    for (const answer of replies) {
      reply = () => list(tag('a'));
      await read();
      reply = answer;
      await read();
      known = [];
      await read();
      assert.deepEqual(known, [null]);
    }
    reply = () => new Response('{"data":[');
    await assert.rejects(read(), { name: 'TypeError', message: /^The POS data response was incomplete/ });
  });

  test('the least recently used gives way, by number and by size', async () => {
    const lists = Array.from({ length: 9 }, (_, page) => `items?page=${page}`);
    const cases: [data: unknown[], kept: number][] = [
      [[1], 8],
      // 800 kB each: five fit into 4 MiB.
      [['x'.repeat(400_000)], 5],
    ];
    for (const [data, kept] of cases) {
      dropPosCatalogCache();
      reply = () => list(tag('a'), data);
      for (const name of lists.slice(0, kept)) await read(name);
      reply = () => unchanged(tag('a'));
      // Confirming the first list makes it the newest, so the extra list pushes out the second.
      // Hence the first still sends its tag and the second sends null.
      await read(lists[0]);
      reply = () => list(tag('a'), data);
      await read(lists[kept]);
      known = [];
      for (const name of [lists[0], lists[1]]) await read(name);
      assert.deepEqual(known, [tag('a'), null]);
    }
  });

  test('belong to one user, outlet and language', async () => {
    reply = () => list(tag('a'));
    await read();
    reply = () => {
      // The outlet changes while the read is on its way, so the answer belongs to a scope that has
      // ended.
      state.storeId = 8;
      return unchanged(tag('a'));
    };
    await assert.rejects(read(), { name: 'AbortError', code: 'POS_CATALOG_SCOPE_CHANGED' });
    reply = () => list(tag('a'));
    await read();
    // Outside the register route the cache isn't consulted, although an entry for outlet 8 was
    // just stored.
    state.route = 'catalog';
    await read();
    assert.deepEqual(known, [null, tag('a'), null, null]);
  });
});
