import { cachedDateTimeFormatter } from '../formatter-cache';

export const DEFAULT_TIME_ZONE = 'Asia/Jakarta';

/** Epoch milliseconds, as a number or its digits; or another text or date that names a time. */
export type TimeValue = number | string | Date | null | undefined;

/** A time value in epoch milliseconds; not-a-number when it names no time. */
export function toEpoch(value: TimeValue): number {
  const text = typeof value === 'string' ? value.trim() : value;
  if (text === null || text === undefined || text === '') return Number.NaN;
  const digits = typeof text === 'string' && /^-?\d+(\.\d+)?$/.test(text);
  return new Date(digits ? Number(text) : text).getTime();
}

const HOUR = 3_600_000;

/** Indonesia's zones, in hours from UTC: no clock there has been set anew since 1988. */
const INDONESIAN_HOURS: Record<string, number | undefined> = {
  'Asia/Jakarta': 7,
  'Asia/Pontianak': 7,
  'Asia/Makassar': 8,
  'Asia/Jayapura': 9,
};
const SINCE = Date.UTC(1988, 0, 2);
const UNTIL = Date.UTC(9999, 0);

/** Whether the platform knows a zone by that name. */
export function isTimeZone(name: string): boolean {
  try {
    return name in INDONESIAN_HOURS || !!cachedDateTimeFormatter({ timeZone: name }, 'en-GB');
  } catch {
    return false;
  }
}

/** What a clock on the wall of that zone shows: YYYY-MM-DDTHH:mm:ss. Without a zone, the device's own. */
export function wallClock(epoch: number, timeZone?: string): string {
  // The platform's first formatter takes longer to make than a whole receipt.
  const hours = timeZone && INDONESIAN_HOURS[timeZone];
  if (hours && epoch >= SINCE && epoch < UNTIL) return new Date(epoch + hours * HOUR).toISOString().slice(0, 19);
  const formatter = cachedDateTimeFormatter(
    {
      timeZone,
      calendar: 'gregory',
      numberingSystem: 'latn',
      hourCycle: 'h23',
      year: 'numeric',
      month: '2-digit',
      day: '2-digit',
      hour: '2-digit',
      minute: '2-digit',
      second: '2-digit',
    },
    'en-GB',
  );
  const parts = Object.fromEntries(formatter.formatToParts(epoch).map(part => [part.type, part.value]));
  const year = parts['year']!.padStart(4, '0');
  return `${year}-${parts['month']}-${parts['day']}T${parts['hour']}:${parts['minute']}:${parts['second']}`;
}

/** The time at which a clock of that zone shows YYYY-MM-DDTHH:mm; not-a-number for another text. */
export function epochAt(clock: string, timeZone?: string): number {
  const target = Date.parse(`${clock.slice(0, 16)}Z`);
  if (Number.isNaN(target)) return target;
  let guess = target;
  // One round finds the time; the others settle it where the clocks change.
  for (let round = 0; round < 3; round++) guess += target - Date.parse(`${wallClock(guess, timeZone)}Z`);
  return guess;
}

/** A time as people read it: DD-MM-YYYY HH:mm:ss. An unknown zone throws. */
export function formatTime(value: TimeValue, timeZone: string = DEFAULT_TIME_ZONE, missing = '—'): string {
  const epoch = toEpoch(value);
  if (Number.isNaN(epoch)) return missing;
  const [date, time] = wallClock(epoch, timeZone || DEFAULT_TIME_ZONE).split('T') as [string, string];
  return `${formatDay(date)} ${time}`;
}

/** A day as people read it, of YYYY-MM-DD: DD-MM-YYYY. */
export function formatDay(day: string): string {
  return day.split('-').reverse().join('-');
}
