import { api, type RequestOptions } from '../../shell/request';

/** The money of one shift. */
export type ShiftSummary = Record<string, unknown>;

/** What a shift or a handover took in. */
export async function loadCashierShiftSummary(
  _shift: object,
  _force = false,
  _signal: AbortSignal | null = null,
): Promise<ShiftSummary> {
  throw new Error('Shift totals cannot be shown yet.');
}

/** Shows a saved handover in a dialog. */
export async function openSavedHandover(_id: number | string): Promise<void> {
  throw new Error('Saved handovers cannot be shown yet.');
}

/** Reads for the orders view. */
export function readCashierOrder<Reply>(url: string, options: RequestOptions): Promise<Reply> {
  return api<Reply>(url, options);
}
