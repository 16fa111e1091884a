import type { Store } from '../../shared/records';
import type { ReportRange } from '../../shared/reports/report-reply';
import { openingRange } from '../../shared/reports/report-screen';
import { businessDayMinutes, closesAfterMidnight } from '../../shared/time/business-date';
import { addDays, parseDate, shiftMonth } from '../../shared/time/calendar-days';
import { currentStore } from '../../shell/current-outlet';
import { storeDateKey } from '../../shell/texts/store-time';
import { offline } from '../../subsystems';

const LENGTHS: Record<string, number> = { daily: 10, monthly: 7 };

/** The outlet's running business day, as a report period is named: 2026-03-07, 2026-03 or 2026. */
export function defaultReportAnchor(period: string): string {
  return storeDateKey(offline.trustedClockNow() - closesAfterMidnight(currentStore() ?? {})).slice(
    0,
    LENGTHS[period] ?? 4,
  );
}

/** From the first minute of a day or a month to its last, or to the end of today; nothing when it is neither. */
export function minutesOf(anchor: string, outlet: Store): ReportRange | undefined {
  const isMonth = anchor.length === LENGTHS['monthly'];
  const first = isMonth ? `${anchor}-01` : anchor;
  const last = isMonth ? addDays(shiftMonth(first, 1) ?? '', -1) : first;
  if (!parseDate(first) || !last) return undefined;
  const ends = [
    businessDayMinutes(last, outlet).to,
    openingRange({ store: outlet, now: offline.trustedClockNow }, true).to,
  ];
  return { from: businessDayMinutes(first, outlet).from, to: ends.sort()[0]! };
}

/** What each report would have shown by itself when it was last opened. */
const running = new Map<string, string>();

/**
 * The period that a report is drawn of: the one that somebody chose, or the running one. Pages stay open for days,
 * and who looked at today's sales yesterday wants today's again.
 */
export function reportAnchor(report: string, period: string, chosen: string | null | undefined): string {
  const key = `${report}:${period}`;
  const now = defaultReportAnchor(period);
  const before = running.get(key);
  running.set(key, now);
  return !chosen || chosen === before ? now : chosen;
}
