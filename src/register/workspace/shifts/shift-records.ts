import { html, type Markup } from '../../../shared/page/html';
import type { HandoverSummary, RegisterShift, ShiftSummary } from '../../../shared/records';
import { can } from '../../../shell/permissions';
import type { ApiError } from '../../../shell/request/api-error';
import { dropCachedReads } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { referenceTabs } from '../../frame/register-frame';
import { loadCashierShiftSummary } from './shift-summary';

const RECORDS = 'cashierShiftRecords:';

/** Where the shift view's records are cached. In the history, only who reads reports sees everybody's shifts. */
export function cashierShiftCacheKey(view: string = state.cashierShiftView): string {
  const scope = view === 'history' ? (can('reports') ? 'all' : 'self') : 'open';
  return `${RECORDS}${state.storeId}:${state.boot?.user.id}:${scope}`;
}

export function clearCashierShiftRecords(): void {
  dropCachedReads(RECORDS);
}

interface ShiftOwner {
  store_id?: number | string | null;
  operator_id?: number | string | null;
}

/** Whether a shift is of the outlet and the person that the register's saved copy belongs to. */
export function cashierShiftBelongsTo(shift: ShiftOwner, binding: { storeId: number; userId: number }): boolean {
  return Number(shift.store_id) === binding.storeId && Number(shift.operator_id) === binding.userId;
}

/** Stands in for a summary that could not be had. */
export interface MissingSummary {
  unavailable: true;
  error: string;
}

/** What the view has of a shift: its money, or why that is missing. */
export type AnyShiftSummary = (ShiftSummary & HandoverSummary) | MissingSummary;

export const isMissing = (summary: AnyShiftSummary): summary is MissingSummary => 'unavailable' in summary;

/** A shift's summary for the view, which also shows without one. Only the end of the session fails it. */
export async function loadCashierShiftViewSummary(
  shift: RegisterShift,
  force = false,
  signal: AbortSignal | null = null,
): Promise<AnyShiftSummary> {
  try {
    return await loadCashierShiftSummary(shift, force, signal);
  } catch (failure) {
    const { status, message } = failure as ApiError;
    if (status === 401) throw failure;
    return { unavailable: true, error: message };
  }
}

export function cashierShiftUnavailable(message: string, title = 'Shift totals unavailable'): Markup {
  return html`<section class="card empty" role="alert">
    <strong>${tr(title)}</strong>
    <p>${tr(message)}</p>
    <button type="button" class="button primary" data-retry-shift>${tr('Retry')}</button>
  </section>`;
}

export function cashierShiftTabs(): Markup {
  const tabs = [
    ['current', 'Current shift'],
    ['history', 'Shift history'],
  ] as const;
  return referenceTabs(tabs, state.cashierShiftView, 'data-cashier-shift-view');
}
