import { cachedDateTimeFormatter } from '../../shared/formatter-cache';
import { epochAt, formatTime, type TimeValue, toEpoch, wallClock } from '../../shared/time/wall-clock';
import { currentTimeZone } from '../current-outlet';
import { locale } from './language';

/** A time in the outlet's zone, "—" when there is none. */
export function dateTime(value: TimeValue, timeZone: string = currentTimeZone()): string {
  return formatTime(value, timeZone);
}

/** The same, empty when there is none. */
export function storeDateTime(value: TimeValue, timeZone: string = currentTimeZone()): string {
  return value ? formatTime(value, timeZone, '') : '';
}

/** A time as the value of a date-time input. An empty zone means the device's own. */
export function storeDateTimeInput(value: TimeValue, timeZone: string = currentTimeZone()): string {
  const epoch = value ? toEpoch(value) : Number.NaN;
  return Number.isNaN(epoch) ? '' : wallClock(epoch, timeZone || undefined).slice(0, 16);
}

export function localDateTimeInput(value: TimeValue): string {
  return storeDateTimeInput(value, '');
}

/** The time that a date-time input names, or null. An empty zone means the device's own. */
export function epochFromStoreDateTime(
  value: string | null | undefined,
  timeZone: string = currentTimeZone(),
): number | null {
  const epoch = value ? epochAt(value, timeZone || undefined) : Number.NaN;
  return Number.isNaN(epoch) ? null : epoch;
}

export function dateTimeFormatter(
  options: Intl.DateTimeFormatOptions,
  inLocale: string = locale(),
): Intl.DateTimeFormat {
  return cachedDateTimeFormatter(options, inLocale);
}

/** The outlet's calendar day at a time: YYYY-MM-DD. In an unknown zone, the day in UTC. */
export function storeDateKey(epoch: number = Date.now()): string {
  try {
    return storeDateTimeInput(epoch).slice(0, 10);
  } catch {
    return new Date(epoch).toISOString().slice(0, 10);
  }
}
