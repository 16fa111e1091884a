import type { Store } from '../records';
import { addDays, firstOfMonth } from './calendar-days';
import { DAY_MS } from './date-range-limit';
import { DEFAULT_TIME_ZONE, wallClock } from './wall-clock';

type OutletClock = Pick<Store, 'timezone' | 'daily_closing_time'>;

/** How long after midnight an outlet closes: until then it is still the day before. In milliseconds. */
export function closesAfterMidnight({ daily_closing_time }: OutletClock): number {
  const [hours = 0, minutes = 0] = (daily_closing_time ?? '').split(':').map(Number);
  return hours < 12 ? (hours * 60 + minutes) * 60_000 : 0;
}

/** From the first to the last minute of a business day, on the outlet's clock. */
export function businessDayMinutes(day: string, outlet: OutletClock): { from: string; to: string } {
  const begins = Date.parse(`${day}T00:00Z`) + closesAfterMidnight(outlet);
  const minute = (time: number) => new Date(time).toISOString().slice(0, 16);
  return { from: minute(begins), to: minute(begins + DAY_MS - 60_000) };
}

/** The month up to the end of this business day, in the same minutes. */
export function monthToDate(today: string, outlet: OutletClock): { start: string; end: string } {
  return { start: businessDayMinutes(firstOfMonth(today), outlet).from, end: businessDayMinutes(today, outlet).to };
}

/** The day that somebody chose as the last one of a range in minutes: a business day may end after midnight. */
export function lastDayOf(from: string, to: string, outlet: OutletClock): string {
  const day = to.slice(0, 10);
  const before = addDays(day, -1) ?? day;
  return from < day && businessDayMinutes(before, outlet).to === to ? before : day;
}

/** The day to which a sale belongs. */
export function businessDate(time: number, outlet: OutletClock): string {
  return wallClock(time - closesAfterMidnight(outlet), outlet.timezone || DEFAULT_TIME_ZONE).slice(0, 10);
}
