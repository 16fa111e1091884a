/*
 * Runs the loader of the extra views against a fake reader that answers four paths and throws for
 * the rest. A first load checks permissions, fallbacks and which orders are read; a second load on
 * the same data checks that a view known before outlives a failed read.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import { usePage } from '../../../tools/testing/page-globals';
import { sessionOf } from '../../../tools/testing/session';
import type { PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { connectDoubles } from '../../subsystems';
import { loadOfflineMenuSupport } from './offline-views';

describe('the views that a copy takes along', () => {
  usePage();

  test('are read as far as the person may see them; what fails stays as it was known', async () => {
    connectDoubles({ ticket: { cashierViewAllowed: () => true }, reports: { defaultReportAnchor: period => period } });
    const boot = sessionOf({ permissions: { orders: { read: true }, reports: { read: true } } });
    Object.assign(state, { boot, storeId: 7 });
    // The first shift has no end and no summary, so it gets the summary read; the second has
    // ended. The promotions answer is a string, which counts as a failed list.
    const replies: Record<string, unknown> = {
      '/api/register-shifts': [
        { id: 1, operator_id: 4, start_time: 10 },
        { id: 2, end_time: 9 },
      ],
      '/api/register-shift-summary': { sales: 5 },
      '/api/promotions': 'busy',
      '/api/orders/6': { id: 6, lines: [{ id: 61 }], payments: [] },
    };
    const asked: string[] = [];
    const read = async (url: string) => {
      const path = url.split('?')[0]!;
      // The period is kept beside the path, as both sales reports share one path and would look
      // alike without it.
      asked.push(path + (/period=\w+/.exec(url)?.[0] ?? ''));
      if (path in replies) return { data: replies[path] } as never;
      throw new Error('Not now.');
    };
    // Order 5 is whole and needs no read, 6 gets its line from the service, and 8 fails and ends
    // with no lines.
    const data = { orders: [{ id: 5, lines: [], payments: [] }, { id: 6 }, { id: 8 }] } as never as PosData;
    await loadOfflineMenuSupport(data, undefined, read);
    const { registerShifts, promotionsLoaded, promotions, receivables } = data.offlineViews!;
    assert.deepEqual(registerShifts![0]!.summary, { sales: 5 });
    assert.deepEqual([promotionsLoaded, promotions, receivables], [false, [], { accounts: [], summary: {} }]);
    assert.deepEqual(
      data.orders.map(({ id, lines }) => [id, lines.length]),
      [
        [5, 0],
        [6, 1],
        [8, 0],
      ],
    );
    // Bookkeeping and reservations lack their permission here.
    for (const path of ['/api/pos/bookkeeping', '/api/reservation-availability', '/api/orders/5'])
      assert.ok(!asked.includes(path), path);
    assert.deepEqual(
      asked.filter(path => path.startsWith('/api/pos/reports/sales')).map(path => path.split('=')[1]),
      ['daily', 'monthly'],
    );

    // The first load left a matching binding on the views, so this branding counts as known when
    // its read throws.
    const branding = { company: null, store: { id: 1, url: '/logo.png' } };
    data.offlineViews!.branding = branding;
    await loadOfflineMenuSupport(data, undefined, read);
    assert.deepEqual(data.offlineViews!.branding, branding);
  });
});
