/*
 * Runs a table of cases through `runningPromotions`, each laying a few fields over a promotion
 * that runs as it stands. A case may also move the clock or change the order. Since one promotion
 * goes in at a time, a result of length 1 means that it runs.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { Promotion } from '../records';
import { runningPromotions } from './running-promotions';

const HAPPY_HOUR = {
  id: 1,
  name: 'Happy hour',
  enabled: 1,
  auto_apply: 1,
  applies_outlet: 1,
  scope: 'item',
  value: 20,
} as Partial<Promotion> as Promotion;

/** 2 January 2026 is a Friday. */
const SUNDAY_NOON = '2026-01-04T12:00';

test('a promotion runs by itself where, when and from what amount it says', () => {
  const friday = { weekdays: '5' };
  // A start that sorts after its end makes the hours overnight. At 01:30 on Saturday the day
  // counts as (6 + 6) % 7 = 5, Friday, so it runs; at 01:30 on Friday it counts as 4, so it
  // doesn't.
  const night = { ...friday, start_time: '22:00', end_time: '02:00' };
  const cases: [boolean, Partial<Promotion>, string?, object?][] = [
    [true, {}],
    [true, { weekdays: [0] }],
    [false, { weekdays: [1, 2] }],
    [false, { enabled: 0 }],
    [false, { auto_apply: 0 }],
    [false, { delete_time: 1 }],
    [true, { minimum_spend: 50_000 }],
    [false, { minimum_spend: 50_001 }],
    [false, { valid_from: Date.parse('2026-01-05') }],
    [false, { valid_to: Date.parse('2026-01-03') }],
    [false, {}, SUNDAY_NOON, { channel: 'delivery' }],
    [true, { applies_delivery: 1, applies_outlet: 0 }, SUNDAY_NOON, { channel: 'delivery' }],
    [true, { start_time: '12:00', end_time: '12:00' }],
    [false, { start_time: '12:01' }],
    // The hours after midnight belong to the evening before.
    [true, night, '2026-01-02T22:00'],
    [true, night, '2026-01-03T01:30'],
    [false, night, '2026-01-02T01:30'],
    [false, night, '2026-01-03T02:01'],
    [false, night, '2026-01-03T22:30'],
  ];
  for (const [runs, promotion, clock = SUNDAY_NOON, more] of cases) {
    // The offset must match the time zone below, or the weekday and hours would differ from those
    // written in the case.
    const at = Date.parse(`${clock}:00+07:00`);
    // `more` is spread last so that a case can replace the channel.
    const moment = { channel: 'dine_in' as const, subtotal: 50_000, at, timeZone: 'Asia/Jakarta', ...more };
    const running = runningPromotions([{ ...HAPPY_HOUR, ...promotion }], moment);
    assert.equal(running.length === 1, runs, JSON.stringify([promotion, clock, more]));
  }
});
