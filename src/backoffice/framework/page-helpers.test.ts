/*
 * Checks the small helpers behind the back office's pages: that words given to heads and badges
 * come out escaped, that rows without a label or a usable number can still be counted and drawn,
 * and that a dashboard render is refused once the screen has moved on. The last test writes to the
 * shared `state` and `page`, so the values are put back afterwards.
 */
import assert from 'node:assert/strict';
import { after, describe, test } from 'node:test';
import { html } from '../../shared/page/html';
import { page, state } from '../../shell/state';
import { chartPalette, chartSeries, countEntries } from './chart-series';
import { dashboardRenderCurrent } from './dashboard-guard';
import { pageHead, statusBadge } from './page-helpers';

describe("helpers of the back office's pages", () => {
  after(() => Object.assign(state, { storeId: null, route: 'dashboard', dashboardView: 'overview' }));

  test('only actions are markup', () => {
    const head = pageHead('<i>', '<img src=x>', '<b>', html`<a href="#pos">New</a>`);
    assert.doesNotMatch(head, /<(i|img|b)\b/);
    assert.match(head, /<a href="#pos">New<\/a>/);
    assert.match(statusBadge('picked_up'), /class="badge picked_up">Picked Up</);
    assert.doesNotMatch(statusBadge('"><script>'), /<script>/);
  });

  test('rows are counted by kind, the most frequent first', () => {
    // Null, undefined and the word 'unassigned' fall into one group of 3, and the number 1 joins
    // the text '1' for 2. At equal counts '1' stands before 'A'.
    const kinds = ['b', null, 1, 'a', '1', undefined, 'unassigned', 'a'];
    const counts = countEntries(kinds, kind => kind).map(({ label, value }) => [label, value]);
    assert.deepEqual(counts, [
      ['Unassigned', 3],
      ['1', 2],
      ['A', 2],
      ['B', 1],
    ]);
    assert.deepEqual(
      countEntries([''], kind => kind),
      [{ label: 'Unassigned', value: 1 }],
    );
  });

  test('charts can draw any entry', () => {
    // -5 and NaN become 0 and the text '7' becomes a number. There are nine values because the
    // ninth row has to take the first palette colour again.
    const values = [-5, Number.NaN, '7', 1, 1, 1, 1, 1, 1];
    const rows = chartSeries(values.map(value => ({ label: '', value: value as number })));
    assert.deepEqual(
      rows.slice(0, 3).map(({ label, value }) => [label, value]),
      [
        ['Unassigned', 0],
        ['Unassigned', 0],
        ['Unassigned', 7],
      ],
    );
    assert.equal(rows[8]!.color, chartPalette[0]);
  });

  test('a late dashboard is not drawn over another', () => {
    // Each call starts from a state that fits the render, so exactly the given change makes the
    // difference.
    const change = (changes: object, target: object = state) => {
      Object.assign(state, { storeId: 7, route: 'dashboard', dashboardView: 'overview' });
      const render = { request: ++page.dashboardRenderRequest, storeId: 7, view: 'overview' };
      Object.assign(target, changes);
      return dashboardRenderCurrent(render);
    };
    assert.ok(change({}));
    for (const changes of [{ storeId: 8 }, { route: 'orders' }, { dashboardView: 'statistics' }])
      assert.ok(!change(changes));
    // The number goes to `page`, not to `state`: a later request makes the earlier render stale.
    assert.ok(!change({ dashboardRenderRequest: 1e6 }, page));
    page.dashboardRenderRequest = 0;
  });
});
