/*
 * Decides whether a menu sells at a given moment. Its start and end become minutes since midnight,
 * which are compared with the outlet's wall clock and weekday. Missing hours or weekdays mean no
 * limit, and a sales type without menu rules is open.
 */
import type { SalesType } from '../records';
import { DEFAULT_TIME_ZONE, wallClock } from '../time/wall-clock';
import { menuConfig } from './multi-menu';

const DAYS = [0, 1, 2, 3, 4, 5, 6];
const LAST_MINUTE = 24 * 60 - 1;

/** Whether the menu is open; its hours follow the outlet's clock. */
export function isMenuOpen(
  menu: SalesType | null | undefined,
  at: number = Date.now(),
  timeZone?: string | null,
): boolean {
  const hours = menuConfig(menu);
  if (!hours) return true;
  const start = minuteOf(hours.start_time || '00:00');
  const end = minuteOf(hours.end_time || '23:59');
  const weekdays = (hours.weekdays ?? DAYS).map(Number);
  if (start === 0 && end === LAST_MINUTE && DAYS.every(day => weekdays.includes(day))) return true;

  const [date, time] = wallClock(at, timeZone || DEFAULT_TIME_ZONE).split('T') as [string, string];
  // Read as UTC on both sides, so the device's zone can't shift the weekday.
  const today = new Date(`${date}T00:00:00Z`).getUTCDay();
  // Seconds are cut off, so a menu that ends at 10:00 is still open at 10:00:59.
  const minute = minuteOf(time.slice(0, 5));
  if (start <= end) return weekdays.includes(today) && start <= minute && minute <= end;
  // Past midnight it is still the day before that counts.
  return (minute >= start && weekdays.includes(today)) || (minute <= end && weekdays.includes((today + 6) % 7));
}

function minuteOf(time: string): number {
  return Number(time.slice(0, 2)) * 60 + Number(time.slice(-2));
}
