import { cachedDateTimeFormatter } from '../formatter-cache';

/** A day of the calendar as text: YYYY-MM-DD. Keys sort and compare as texts. */
export type DayKey = string;

const DAY_MS = 86_400_000;
export const LAST_YEAR = 9999;

/** The day at noon UTC, where no time zone can move it; null for anything but a real day of the years 1 to 9999. */
export function parseDate(key: unknown): Date | null {
  if (typeof key !== 'string' || !/^\d{4}-\d\d-\d\d$/.test(key) || key < '0001') return null;
  const date = new Date(`${key}T12:00:00Z`);
  // The platform rolls 30 February over into March.
  return !Number.isNaN(date.getTime()) && date.toISOString().startsWith(key) ? date : null;
}

export function dateKey(date: Date): DayKey | null {
  if (Number.isNaN(date.getTime())) return null;
  const key = date.toISOString().split('T')[0];
  return parseDate(key) && key!;
}

export function addDays(key: DayKey, amount: number): DayKey | null {
  const date = parseDate(key);
  if (!date || !Number.isInteger(amount)) return null;
  return dateKey(new Date(date.getTime() + amount * DAY_MS));
}

/** The same day of another month, or that month's last day when it is shorter. */
export function shiftMonth(key: DayKey, amount: number): DayKey | null {
  const date = parseDate(key);
  if (!date || !Number.isInteger(amount)) return null;
  const day = date.getUTCDate();
  date.setUTCMonth(date.getUTCMonth() + amount + 1, 0);
  date.setUTCDate(Math.min(day, date.getUTCDate()));
  return dateKey(date);
}

export function firstOfMonth(key: DayKey): DayKey {
  return `${key.slice(0, 8)}01`;
}

/** The day that weeks begin with. */
export const [SUNDAY, MONDAY] = [0, 1];

/** Days since the week began. */
export function weekday(key: DayKey, weekStart = MONDAY): number {
  return (parseDate(key)!.getUTCDay() - weekStart + 7) % 7;
}

/** Six weeks from the Monday on or before the 1st of the month, or from another day. */
export function monthGrid(key: DayKey, weekStart = MONDAY): (DayKey | null)[] {
  if (!parseDate(key)) return [];
  const first = firstOfMonth(key);
  return Array.from({ length: 42 }, (_, index) => addDays(first, index - weekday(first, weekStart)));
}

/** Where a key leads from the focused day: undefined for keys that lead nowhere, null beyond the end of time. */
export function dayByKey(day: DayKey, key: string, shift: boolean, weekStart = MONDAY): DayKey | null | undefined {
  const months = shift ? 12 : 1;
  const moves: Record<string, (() => DayKey | null) | undefined> = {
    ArrowLeft: () => addDays(day, -1),
    ArrowRight: () => addDays(day, 1),
    ArrowUp: () => addDays(day, -7),
    ArrowDown: () => addDays(day, 7),
    Home: () => addDays(day, -weekday(day, weekStart)),
    End: () => addDays(day, 6 - weekday(day, weekStart)),
    PageUp: () => shiftMonth(day, -months),
    PageDown: () => shiftMonth(day, months),
  };
  return moves[key]?.();
}

/** A day in the words of a locale; empty for no day. */
export function dayText(key: DayKey, locale: string, parts: Intl.DateTimeFormatOptions): string {
  const date = parseDate(key);
  if (!date) return '';
  const options = { ...parts, calendar: 'gregory', numberingSystem: 'latn', timeZone: 'UTC' };
  return cachedDateTimeFormatter(options, locale).format(date);
}

export function dateLabel(key: DayKey, locale = 'en-ID'): string {
  return dayText(key, locale, { day: 'numeric', month: 'short', year: 'numeric' });
}

export interface DayRange {
  start: DayKey | null;
  end: DayKey | null;
}

/** One press of choosing a range: the first sets an end, the second the other, the third begins anew. */
export function selectRange(start: DayKey | null, end: DayKey | null, key: DayKey): DayRange {
  if (!parseDate(key)) return { start, end };
  if (!start || !parseDate(start) || end) return { start: key, end: null };
  return key < start ? { start: key, end: start } : { start, end: key };
}
