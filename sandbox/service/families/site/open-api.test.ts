/*
 * Runs the open API against a small business in memory and checks who is let in, which rows come
 * back and how pages follow each other. One service is opened before the tests and closed after
 * them; both tests only read, through the same helper, so neither depends on the other.
 */
import assert from 'node:assert/strict';
import { after, before, test } from 'node:test';
import { errorReply, serviceRoutes } from '../../create-service';
import type { Row } from '../../demo/demo-business';
import { openService } from '../../open-service';
import { tokenDigest } from '../../secrets';
import { newRoutes, type Routes } from '../../service';

let routes: Routes;
let close: () => void;

before(async () => {
  const key = (id: number, secret: string, more: object): Row => ({
    id,
    company_id: 1,
    active: true,
    scopes: ['catalog:read'],
    token_digest: tokenDigest(secret),
    ...more,
  });
  // Category 2 belongs to company 2 and has to be missing from what a key of company 1 reads.
  const categories = [1, 2, 3, 4].map(id => ({ id, company_id: id === 2 ? 2 : 1, name: `Category ${id}` }));
  // The expiry is one millisecond after the epoch, so it has long passed.
  const keys = [key(1, 'good', {}), key(2, 'revoked', { active: false }), key(3, 'expired', { expires_time: 1 })];
  const business = {
    companies: [{ id: 1, brand_name: 'Kopi' }],
    stores: [],
    users: [],
    roles: [],
    tables: {},
    resources: { categories, 'integration-keys': [...keys, { ...key(4, '', {}), token_digest: null }] },
  };
  const opened = await openService(':memory:', business, true);
  close = opened.close;
  routes = newRoutes().route('/', serviceRoutes(opened.service));
  routes.onError(errorReply);
});
after(() => close());

async function read(path: string, key?: string) {
  const headers: HeadersInit = key === undefined ? {} : { Authorization: `Bearer ${key}` };
  const reply = await routes.request(`/open-api${path}`, { headers });
  return { status: reply.status, ...(await reply.json()) };
}

test('a key of the open API reads what it may of its own company, page by page', async () => {
  for (const key of [undefined, '', 'wrong', 'revoked', 'expired'])
    assert.equal((await read('/v1/catalog/categories', key)).status, 401, key);
  // The key itself is good here, but it carries only catalog:read.
  assert.equal((await read('/v1/stores', 'good')).error.code, 'SCOPE_REQUIRED');

  const names: string[] = [];
  // With two rows a page, the first brings categories 1 and 3 with a cursor, the second brings 4
  // and null, which ends the loop.
  for (let cursor: string | null = ''; cursor !== null; ) {
    const page = await read(`/v1/catalog/categories?limit=2&cursor=${cursor}`, 'good');
    names.push(...page.data.map(({ name }: { name: string }) => name));
    cursor = page.next_cursor;
  }
  assert.deepEqual(names, ['Category 1', 'Category 3', 'Category 4']);
});

test('every address that the description names is answered', async () => {
  const { paths } = await read('/openapi.json');
  assert.equal(Object.keys(paths).length, 6);
  // Without a key, 401 proves that the route exists; an unknown address would not ask for one.
  for (const path of Object.keys(paths)) assert.equal((await read(`/v1${path}`)).status, 401, path);
});
