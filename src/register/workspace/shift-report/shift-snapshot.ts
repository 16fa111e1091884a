/*
 * Keeps the report on the screen for printing, so that paper shows the same figures even if newer
 * ones have come in. `capture` makes a numbered copy, which its caller puts into the state;
 * `displayed` hands that out only while token, store, view and shift still fit the screen.
 */
import { deepCopy } from '../../../shared/deep-copy';
import type { HandoverSummary, RegisterShift, ShiftSummary } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import type { AppState } from '../../../shell/state-fields';
import { type AnySummary, isAvailable } from './shift-report-model';

/** The report on the screen, as it is printed: exactly what the cashier saw. */
export interface ShiftPrintSnapshot {
  token: string;
  storeId: number | null;
  view: string;
  record: RegisterShift;
  summary: ShiftSummary & HandoverSummary;
}

/**
 * Raised before each use, so tokens start at "1" and don't repeat until the page is loaded again.
 */
let captured = 0;

export function capture(
  { storeId, cashierShiftView }: Pick<AppState, 'storeId' | 'cashierShiftView'>,
  record: RegisterShift | null | undefined,
  summary: AnySummary | null | undefined,
): ShiftPrintSnapshot {
  if (!record || !isAvailable(summary))
    throw new Error('Shift totals unavailable. Refresh the Shift screen and try again.');
  captured += 1;
  return deepCopy({ token: String(captured), storeId, view: cashierShiftView, record, summary });
}

/** The snapshot of what the screen shows; fails when that is something else by now. */
export function displayed(state: AppState, token: string | null | undefined): ShiftPrintSnapshot {
  const kept = state.cashierShiftPrintSnapshot as ShiftPrintSnapshot | null | undefined;
  const isShown =
    !!kept &&
    kept.token === token &&
    String(kept.storeId) === String(state.storeId) &&
    kept.view === state.cashierShiftView &&
    (!state.posView || state.posView === 'shift') &&
    (!state.route || state.route === 'pos') &&
    isChosen(state, kept.record);
  if (!isShown) throw new Error('Refresh the Shift screen before printing this report.');
  // A copy again, so whoever prints can't change what is kept.
  return deepCopy(kept);
}

/**
 * In the history the selected shift counts; elsewhere it must be the signed-in person's own and
 * still running.
 */
function isChosen({ cashierShiftView, cashierSelectedShiftId, boot }: AppState, record: RegisterShift): boolean {
  if (cashierShiftView === 'history') return String(record.id) === String(cashierSelectedShiftId);
  return !record.end_time && sameId(record.operator_id, boot?.user.id);
}
