/*
 * Checks which period a report opens on and which minutes that period spans, with the clock mocked
 * at Jakarta times. `reportAnchor` remembers between calls what it last took as running, so the
 * steps of the first test depend on their order.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Store } from '../../shared/records';
import { connectDoubles } from '../../subsystems';
import { minutesOf, reportAnchor } from './report-anchor';

connectDoubles({ offline: { trustedClockNow: () => Date.now() } });

test('a statement left open over the turn of the month shows the new one, unless another was chosen', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-12-31T12:00+07:00') });
  let shown = reportAnchor('statement', 'monthly', null);
  assert.equal(shown, '2026-12');
  t.mock.timers.setTime(Date.parse('2027-01-01T08:00+07:00'));
  // The 2026-12 passed in equals the remembered running month, so it gives way to 2027-01. Once
  // 2027-01 is remembered, the same 2026-12 counts as a choice and stays.
  shown = reportAnchor('statement', 'monthly', shown);
  assert.equal(shown, '2027-01');
  assert.equal(reportAnchor('statement', 'monthly', '2026-12'), '2026-12');
  t.mock.timers.setTime(Date.parse('2027-02-01T08:00+07:00'));
  assert.equal(reportAnchor('statement', 'monthly', '2026-12'), '2026-12');
});

test('a day or a month lasts until the outlet closes, and the running one until midnight', t => {
  t.mock.timers.enable({ apis: ['Date'], now: Date.parse('2026-03-07T12:00+07:00') });
  const outlet = { timezone: 'Asia/Jakarta', daily_closing_time: '02:00' } as Store;
  // 'summary' has seven characters like 2026-03, so it is taken for a month until its date fails
  // to parse.
  const cases: [anchor: string, from?: string, to?: string][] = [
    ['2026-02', '2026-02-01T02:00', '2026-03-01T01:59'],
    ['2026-02-28', '2026-02-28T02:00', '2026-03-01T01:59'],
    ['2026-03', '2026-03-01T02:00', '2026-03-07T23:59'],
    ['2026-02-30'],
    ['summary'],
    [''],
  ];
  for (const [anchor, from, to] of cases) assert.deepEqual(minutesOf(anchor, outlet), from && { from, to }, anchor);
});
