/*
 * Checks at single moments whether an outlet is open or delivers, with the cases set right before
 * and at the borders of its hours. A start belongs to the hours and an end doesn't. Moments are
 * written in Jakarta's time and become epochs, which the tested functions turn back into the
 * outlet's wall clock.
 */
import assert from 'node:assert/strict';
import { describe, test } from 'node:test';
import type { OnlineOutletRules, OutletDayHours, Weekday } from '../records';
import { isDeliveryOpen, isOutletOpen } from './opening-hours';

const at = (time: string) => Date.parse(`${time}+07:00`);
/**
 * The first interval also fills the day's own start and end, but the intervals decide whenever
 * there are some.
 */
const day = (weekday: Weekday, ...hours: [string, string][]): OutletDayHours => {
  const intervals = hours.map(([start, end]) => ({ start, end }));
  return { day: weekday, enabled: true, ...intervals[0]!, intervals };
};

describe('opening hours', () => {
  test('hold by the clock of the outlet and past midnight', () => {
    const usual = { enabled: true, start: '08:00', end: '22:00' };
    const late = { enabled: true, start: '17:00', end: '02:00' };
    // 26 December 2026 is a Saturday; on Sundays nobody opens.
    const week = {
      by_week: true,
      days: [day(6, ['08:00', '12:00'], ['17:00', '02:00']), day(1, ['09:00', '09:00'])],
    };
    // A weekday that is switched off is closed, whereas daily hours that are switched off set no
    // limit.
    const closedSaturday = { by_week: true, days: [{ ...day(6, ['08:00', '22:00']), enabled: false }] };
    // Sunday 01:59 is open through Saturday's 17:00 to 02:00. Monday's equal times hold all of
    // Monday but don't run on into Tuesday.
    const cases: [Partial<OnlineOutletRules>, time: string, isOpen: boolean][] = [
      [{}, '2026-12-26T03:00', true],
      [{ daily_hours: { ...usual, enabled: false } }, '2026-12-26T23:00', true],
      [{ daily_hours: usual }, '2026-12-26T07:59', false],
      [{ daily_hours: usual }, '2026-12-26T08:00', true],
      [{ daily_hours: usual }, '2026-12-26T22:00', false],
      [{ daily_hours: late }, '2026-12-26T01:59', true],
      [{ daily_hours: late }, '2026-12-26T02:00', false],
      [week, '2026-12-26T01:00', false],
      [week, '2026-12-26T13:00', false],
      [week, '2026-12-26T23:00', true],
      [week, '2026-12-27T01:59', true],
      [week, '2026-12-27T02:00', false],
      [week, '2026-12-28T08:59', true],
      [week, '2026-12-29T08:59', false],
      [closedSaturday, '2026-12-26T12:00', false],
    ];
    for (const [rules, time, isOpen] of cases)
      assert.equal(isOutletOpen(rules, at(time), 'Asia/Jakarta'), isOpen, `${JSON.stringify(rules)} at ${time}`);
    // Jayapura is two hours ahead of Jakarta, so its clock shows 23:30, past the end at 22:00.
    assert.equal(isOutletOpen({ daily_hours: usual }, at('2026-12-26T21:30'), 'Asia/Jayapura'), false);
  });

  test('of deliveries can be narrower than those of the outlet, or their own', () => {
    const outlet = { daily_hours: { enabled: true, start: '08:00', end: '22:00' } };
    const delivery = { opening_hours: [{ id: 'a', start: '09:00', end: '23:00' }] };
    // A delivery schedule replaces the outlet's hours but not the opening hours of the delivery
    // rules: 23:15 is before 23:30, yet after their end at 23:00.
    const own = { ...outlet, delivery_hours: { by_week: true as const, days: [day(6, ['08:00', '23:30'])] } };
    const cases: [Partial<OnlineOutletRules>, time: string, isOpen: boolean][] = [
      [outlet, '08:30', false],
      [outlet, '21:59', true],
      [outlet, '22:30', false],
      [own, '22:30', true],
      [own, '23:15', false],
    ];
    for (const [rules, time, isOpen] of cases)
      assert.equal(isDeliveryOpen(delivery, rules, at(`2026-12-26T${time}`), 'Asia/Jakarta'), isOpen, time);
  });
});
