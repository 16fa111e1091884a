/*
 * Keeps the choice of finance statement in the shared state, and fetches or downloads the report
 * for it. chosenStatement settles period and anchor and writes them back through chooseStatement;
 * requests start from its result, and so do downloads unless they are given a choice.
 */
import type { FinanceReport } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { api } from '../../../shell/request/request';
import { cachedPosRequest } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { exportReport } from '../preview/report-export';
import { defaultReportAnchor, reportAnchor } from '../report-anchor';

/** What a statement is about. The finance statements and profit and loss share it. */
export interface StatementChoice {
  scope: 'store' | 'company';
  period: 'daily' | 'monthly';
  /** A day or a month: 2026-03-07 or 2026-03. */
  anchor: string;
}

/** A period begins with the current day or month. */
export function chosenStatement(): StatementChoice {
  const period = state.financePeriod === 'daily' ? 'daily' : 'monthly';
  // An anchor counts only for the period it was chosen for: 2026-03-07, picked for daily, is
  // passed over once the period is monthly.
  const chosen = state.financeAnchorPeriod === period ? state.financeAnchor : null;
  const anchor = reportAnchor('finance', period, chosen);
  chooseStatement({ period, anchor });
  return { scope: state.financeScope || 'store', period, anchor };
}

export function chooseStatement({ scope, period, anchor }: Partial<StatementChoice>): void {
  if (scope) state.financeScope = scope;
  if (period) state.financePeriod = state.financeAnchorPeriod = period;
  // A new period without an anchor, or an empty anchor, gets the default one. Changing only the
  // scope leaves the anchor alone. The period is stored first because the default depends on it.
  if (period || anchor !== undefined) state.financeAnchor = anchor || defaultReportAnchor(state.financePeriod!);
}

export function financeReportData(force = false): Promise<FinanceReport> {
  const choice = chosenStatement();
  const query = new URLSearchParams({ store_id: String(state.storeId), ...choice });
  // Store, scope, period and anchor are all in the key, so one choice never gets the kept report
  // of another.
  return cachedPosRequest(
    ['finance', state.storeId, choice.scope, choice.period, choice.anchor].join(':'),
    force,
    async () => (await api<ReplyTo<'GET /api/reports/finance'>>(`/api/reports/finance?${query}`)).data,
    Number.POSITIVE_INFINITY,
  );
}

/** The statement as "pdf" or "xlsx". */
export function downloadFinanceStatement(
  format: string,
  button: HTMLButtonElement,
  choice: StatementChoice = chosenStatement(),
): Promise<void> {
  return exportReport(format, button, {
    path: '/api/reports/finance',
    query: { ...choice },
    name: 'kuvo-pos-finance',
    done: 'Finance statement downloaded.',
  });
}
