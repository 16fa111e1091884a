import type { Store } from '../records';
import { DEFAULT_TIME_ZONE, wallClock } from './wall-clock';

type OutletClock = Pick<Store, 'timezone' | 'daily_closing_time'>;

/** How long after midnight an outlet closes: until then it is still the day before. In milliseconds. */
export function closesAfterMidnight({ daily_closing_time }: OutletClock): number {
  const [hours = 0, minutes = 0] = (daily_closing_time ?? '').split(':').map(Number);
  return hours < 12 ? (hours * 60 + minutes) * 60_000 : 0;
}

/** The day to which a sale belongs. */
export function businessDate(time: number, outlet: OutletClock): string {
  return wallClock(time - closesAfterMidnight(outlet), outlet.timezone || DEFAULT_TIME_ZONE).slice(0, 10);
}
