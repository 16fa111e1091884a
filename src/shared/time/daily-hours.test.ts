/*
 * Counts, minute by minute over a whole day, how long hours hold once lastMinute has settled their
 * end.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import { isOpenAt } from '../prices/running-promotions';
import { lastMinute } from './daily-hours';

test('hours between two equal times hold all day', () => {
  // The end minute counts too: 09:00 to 22:00 is 13 × 60 + 1 = 781. Equal times end a minute
  // earlier, 07:30 at 07:29.
  const cases: [start: string, end: string, minutes: number][] = [
    ['00:00', '00:00', 1440],
    ['07:30', '07:30', 1440],
    ['09:00', '22:00', 781],
    ['22:00', '02:00', 241],
  ];
  for (const [start_time, end, minutes] of cases) {
    const hours = { start_time, end_time: lastMinute(start_time, end) };
    const clocks = Array.from({ length: 1440 }, (_, minute) => new Date(minute * 60_000).toISOString());
    assert.equal(clocks.filter(clock => isOpenAt(hours, clock)).length, minutes, `${start_time}–${end}`);
  }
});
