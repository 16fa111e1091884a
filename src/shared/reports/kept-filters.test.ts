/*
 * Reopens one report on successive days to check that an untouched period moves with the day,
 * while a chosen one stays.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { keptFilters } from './kept-filters';

test('a report left open over the night shows the new day, unless another time was chosen', () => {
  const keptFilter = keptFilters<{ from: string; to: string; search: string; page: number }>();
  const open = (day: string) => keptFilter('orders', { from: day, to: day }, { search: '', page: 1 });
  // The returned filter is the kept object itself, so writing to it is what a later opening finds.
  Object.assign(open('2026-12-27'), { search: 'SO', page: 3 });
  assert.deepEqual(open('2026-12-27'), { from: '2026-12-27', to: '2026-12-27', search: 'SO', page: 3 });
  assert.deepEqual(open('2026-12-28'), { from: '2026-12-28', to: '2026-12-28', search: 'SO', page: 1 });
  // Changing `from` alone also pins `to` at the 28th.
  Object.assign(open('2026-12-28'), { from: '2026-12-01', page: 2 });
  for (const day of ['2026-12-29', '2026-12-30'])
    assert.deepEqual(open(day), { from: '2026-12-01', to: '2026-12-28', search: 'SO', page: 2 });
});
