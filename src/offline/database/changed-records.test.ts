/*
 * Runs `refreshRecords` against a scripted service: `replies` maps each URL to its answer, `asked`
 * logs the reads and `applied` keeps every batch handed over. A test fills `replies` before it
 * calls `refresh`, then compares the logs with what the two revisions should have led to. The last
 * test stands apart and checks by the clock and the register's state when a catch-up is due.
 */
import assert from 'node:assert/strict';
import { beforeEach, describe, test } from 'node:test';
import type { LocalChange } from '../../shared/records';
import { type Refresh, refreshRecords } from './changed-records';
import { catchUpDue } from './maintenance-rule';

describe('catching up with the service', () => {
  let replies: Record<string, unknown>;
  let asked: string[];
  let applied: LocalChange[][];

  const refresh = (more: Partial<Refresh> = {}) =>
    refreshRecords({
      storeId: 7,
      seen: { catalog: 4, orders: 9 },
      revision: { catalog: 6, orders: 9 },
      // A URL without a reply fails with 404. For a single order that means it is gone; any other
      // read makes the whole refresh fail, so a request that nobody expected shows up.
      read: async url => {
        asked.push(url);
        if (url in replies) return { data: replies[url] };
        throw Object.assign(new Error(`No reply to ${url}`), { status: 404 });
      },
      apply: async changes => applied.push(changes),
      configuration: async () => [{ section: 'data.fees', key: '$', value: [] }],
      normalizeOrders: ([order], deletedId) => [
        { section: 'data.orders', key: String(order?.id ?? deletedId), value: order ?? null },
      ],
      combo: row => Object.assign(row, { items: [] }),
      ...more,
    });
  const page = (scope: string, span: string) => `/api/pos/local-changes?store_id=7&scope=${scope}&${span}`;
  // By default only the catalog revision differs, 4 against 6. Orders stand at 9 on both sides, so
  // their scope is never read.
  const CATALOG = page('catalog', 'since=4&until=6');
  const ORDERS = { seen: { catalog: 4, orders: 9 }, revision: { catalog: 4, orders: 12 } };
  const changed = (section: string, ...keys: unknown[]) => keys.map(record_key => ({ section, record_key }));

  beforeEach(() => {
    [replies, asked, applied] = [{}, [], []];
  });

  test('reads each changed record once, and nothing else', async () => {
    // The ampersand would break the query apart if the cursor were not encoded.
    const next = { after: 'a&b' };
    replies = {
      [CATALOG]: { changes: changed('items', '3', 3, 8), next },
      [`${CATALOG}&cursor=${encodeURIComponent(JSON.stringify(next))}`]: {
        changes: [...changed('configuration', '$'), ...changed('members', 1), ...changed('combos', 2)],
      },
      '/api/resources/items?store_id=7&ids=3,8&view=pos-menu': [{ id: 3, sell_price: 5 }],
      '/api/resources/combos?store_id=7&ids=2': [{ id: 2 }],
    };
    // Members have no scripted reply, so asking for them in spite of `allowed` would end in a 404.
    assert.deepEqual(await refresh({ allowed: section => section !== 'members' }), { updated: true });
    // Sorting the expected URLs by when they were asked leaves the order open, but a repeated,
    // missing or extra request still fails.
    assert.deepEqual(
      asked,
      Object.keys(replies).sort((a, b) => asked.indexOf(a) - asked.indexOf(b)),
    );
    // '3' and 3 become one key. Item 8 was asked for but not returned, so it is recorded as gone.
    assert.deepEqual(applied.flat(), [
      { section: 'data.items', key: '3', value: { id: 3, sell_price: 5 } },
      { section: 'data.items', key: '8', value: null },
      { section: 'data.fees', key: '$', value: [] },
      { section: 'data.combos', key: '2', value: { id: 2, items: [] } },
    ]);
  });

  test('takes a hundred records in three steps', async () => {
    const ids = Array.from({ length: 100 }, (_, index) => index + 1);
    replies = { [CATALOG]: { changes: changed('fees', ...ids) } };
    replies[`/api/resources/fees?store_id=7&ids=${ids.join(',')}`] = [];
    await refresh();
    // The empty reply turns all 100 ids into removals, which are applied in slices from 0, 40 and
    // 80.
    assert.deepEqual(
      applied.map(changes => changes.length),
      [40, 40, 20],
    );
  });

  test('reads orders one by one, and forgets those that are gone', async () => {
    replies = {
      [page('orders', 'since=9&until=12')]: {
        changes: [...changed('orders', 5, 6), ...changed('registerShifts', '$')],
      },
      '/api/orders/5': { id: 5 },
      '/api/register-shifts?store_id=7&limit=50': [{ id: 1 }],
    };
    await refresh(ORDERS);
    // Order 6 has no reply, and its 404 becomes a removal through `deletedId`.
    assert.deepEqual(applied.flat(), [
      { section: 'data.orders', key: '5', value: { id: 5 } },
      { section: 'data.orders', key: '6', value: null },
      { section: 'views.registerShifts', key: '$', value: [{ id: 1 }] },
    ]);
    // Only a 404 may count as a deletion. Any other failure must come through, or a busy service
    // would wipe orders from the register.
    const failure = Object.assign(new Error('Busy'), { status: 503 });
    const busy = async (url: string) => {
      if (url === '/api/orders/5') throw failure;
      return { data: replies[url] };
    };
    await assert.rejects(refresh({ ...ORDERS, read: busy }), failure);
  });

  test('ends early when a new copy is needed or the cashier has left', async () => {
    replies = { [CATALOG]: { reset: true } };
    assert.deepEqual(await refresh(), { reset: true });
    replies = { [CATALOG]: { changes: changed('configuration', '$') } };
    let checks = 0;
    // The first check passes and the settings are read; the second, just before applying, fails.
    // What was read for a session that has ended must not be stored.
    assert.deepEqual(await refresh({ current: () => checks++ < 1 }), { cancelled: true });
    assert.deepEqual(applied, []);
  });

  test('refuses what it does not understand', async () => {
    // '3,4' is not a number and '0' is not positive, so both stop before they reach a URL. The
    // fees reply is a single record where a list is needed, and 'robots' is a section that this
    // register cannot read.
    const cases: [changes: object[], message: RegExp][] = [
      [changed('items', '3,4'), /^Error: Invalid saved catalog identity$/],
      [changed('items', '0'), /Invalid saved catalog identity/],
      [changed('fees', 1), /^Error: Invalid catalog update$/],
      [changed('robots', 1), /^Error: Update this POS to read the new saved data section$/],
    ];
    for (const [changes, message] of cases) {
      replies = { [CATALOG]: { changes }, '/api/resources/fees?store_id=7&ids=1': { id: 1 } };
      await assert.rejects(refresh(), message);
    }
  });
});

test('an idle register catches up every 15 minutes, or 30 on a slow connection', () => {
  const register = { local: true, online: true, visible: true, busy: false, slow: false, mainReachable: false };
  const due = (minutes: number, idleSeconds: number, more = {}) =>
    catchUpDue({
      ...register,
      now: 1e10,
      lastCheck: 1e10 - minutes * 60_000,
      lastInput: 1e10 - idleSeconds * 1000,
      ...more,
    });
  // Both limits are inclusive and both must be met: 15 minutes since the last check and 30 seconds
  // without input. A slow connection moves the first limit to 30 minutes.
  assert.deepEqual([due(14.98, 99), due(15, 29), due(15, 30)], [false, false, true]);
  assert.deepEqual([due(29.98, 99, { slow: true }), due(30, 99, { slow: true })], [false, true]);
  // An hour has passed, so each of these conditions must hold the check back by itself.
  for (const more of [{ local: false }, { online: false }, { visible: false }, { busy: true }, { mainReachable: true }])
    assert.equal(due(60, 99, more), false, JSON.stringify(more));
});
