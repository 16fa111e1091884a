import { reversedDate } from '../../../src/shared/reports/report-cells';
import { localTime } from '../../../src/shared/time/date-range-limit';
import { wallClock } from '../../../src/shared/time/wall-clock';
import { ServiceError } from '../service-error';

export interface ReportRange {
  label: string;
  /** In milliseconds, the end excluded. */
  start: number;
  end: number;
  /** Whole days, when no time of day was asked for. */
  days?: [first: string, last: string];
}

/**
 * The time that a report covers, by the outlet's clocks: "from" and "to", or one day, month or year. Whole days last
 * until the outlet closes, which may be `closing` milliseconds after midnight. The label is in the person's language.
 */
export function reportRange(
  { from, to, anchor, month, year }: Record<string, string>,
  timezone: string,
  closing = 0,
  language = 'en',
): ReportRange {
  const period = anchor || month || year || '';
  const [first, last] = from || to ? [from || to!, to || from!] : [period, period];
  if (!first) return { label: '', start: 0, end: Number.MAX_SAFE_INTEGER };
  const [begins, ends] = [firstDay(first), lastDay(last!)];
  const [start, end] = [localTime(begins), localTime(ends, true)];
  if (!(end > start)) throw new ServiceError(422, 'INVALID_RANGE', 'Choose a range of dates.');
  const label = [...new Set([first, last!])].map(date => dateText(date, language)).join(' – ');
  const isWhole = begins.length === 10 && ends.length === 10;
  const later = isWhole ? closing : 0;
  return {
    label,
    start: epochOf(start, timezone) + later,
    end: epochOf(end, timezone) + later,
    ...(isWhole && { days: [begins, ends] }),
  };
}

/** As people write it: 27-12-2026 23:59, or December 2026. Months stay figures where PDF files lack the letters. */
function dateText(moment: string, language: string): string {
  const [date, time] = moment.split('T');
  const [latin] = /^(en|id)/.exec(language) ?? [];
  if (date!.length === 7 && latin)
    return new Date(date!).toLocaleDateString(latin, { month: 'long', year: 'numeric', timeZone: 'UTC' });
  return [reversedDate(date!), time].filter(Boolean).join(' ');
}

/** "2026" and "2026-05" stand for all of their days. */
function firstDay(date: string): string {
  return date + '-01-01'.slice(Math.max(0, date.length - 4));
}

function lastDay(date: string): string {
  if (date.length > 7) return date;
  const [year, month = 12] = date.split('-').map(Number);
  return new Date(Date.UTC(year!, month, 0)).toISOString().slice(0, 10);
}

/** From a clock's time, written as if it ran on UTC, to the time itself. */
function epochOf(clock: number, timezone: string): number {
  return clock - (Date.parse(`${wallClock(clock, timezone)}Z`) - clock);
}
