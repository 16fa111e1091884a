import { html, type Markup } from '../../shared/html';
import type { Order, PosData } from '../../shared/records';
import { toast } from '../../shell/notices';
import { api, type RequestOptions } from '../../shell/request';

/** The money of one shift. */
export type ShiftSummary = Record<string, unknown>;

/** The floor, in one element that a repaint can replace. It has nothing to show yet. */
export function cashierTableSetup(_data: PosData): Markup {
  return html`<section class="cashier-table-layout"></section>`;
}

/** What a shift or a handover took in. */
export async function loadCashierShiftSummary(
  _shift: object,
  _force = false,
  _signal: AbortSignal | null = null,
): Promise<ShiftSummary> {
  throw new Error('Shift totals cannot be shown yet.');
}

/** Asks why a placed bill is cancelled, and cancels it. */
export async function openOrderCancellation(_order: Order): Promise<void> {
  toast('Orders cannot be cancelled here yet.', 'error');
}

/** Shows a saved handover in a dialog. */
export async function openSavedHandover(_id: number | string): Promise<void> {
  throw new Error('Saved handovers cannot be shown yet.');
}

/** A way to change what is on a placed bill. There is none yet. */
export function placedOrderItemsShortcut(_order: Order): Markup | null {
  return null;
}

/** Reads for the orders view. */
export function readCashierOrder<Reply>(url: string, options: RequestOptions): Promise<Reply> {
  return api<Reply>(url, options);
}
