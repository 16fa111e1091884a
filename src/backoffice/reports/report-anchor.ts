import { closesAfterMidnight } from '../../shared/time/business-date';
import { currentStore } from '../../shell/current-outlet';
import { storeDateKey } from '../../shell/texts/store-time';

const LENGTHS: Record<string, number> = { daily: 10, monthly: 7 };

/** The outlet's running business day, as a report period is named: 2026-03-07, 2026-03 or 2026. */
export function defaultReportAnchor(period: string): string {
  return storeDateKey(Date.now() - closesAfterMidnight(currentStore() ?? {})).slice(0, LENGTHS[period] ?? 4);
}
