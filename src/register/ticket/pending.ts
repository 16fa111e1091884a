import type { Order, OrderLine, OrderPayload, TicketDraft } from '../../shared/records';
import { toast } from '../../shell/notices';
import { emptyCartMeta, state } from '../../shell/state';
import { resetCustomerReview } from './customer-display-publishing';

/** The order that the device makes of the ticket, with its own ids and prices. */
export function buildOfflineLocalOrder(_payload: OrderPayload, _clientId: string, _capturedAt: number): Order {
  throw new Error('This register cannot price orders by itself yet.');
}

/** Opens the payment of the ticket, or of a placed bill. */
export async function checkoutCurrentTicket(): Promise<void> {
  toast('This register cannot take payments yet.', 'error');
}

/** The unplaced tickets that this register keeps. It keeps none yet. */
export function cashierSavedDrafts(): TicketDraft[] {
  return [];
}

/** Makes a kept ticket the current one; false when it can't be. */
export async function resumeCashierDraft(_id: string): Promise<boolean> {
  toast('Kept tickets cannot be opened yet.', 'error');
  return false;
}

/** Keeps the ticket that is being built; false when it would be lost. */
export function saveCurrentTicketDraft(): boolean {
  if (state.cart.length) toast('This ticket cannot be kept yet. Place the order or empty it first.', 'error');
  return state.cart.length === 0;
}

/** The ticket's own menu is closed now. */
export function posSelectedMenuUnavailable(): boolean {
  return false;
}

/** Prices the ticket's lines anew; true when a price changed. None has a price yet. */
export function repriceCart(): boolean {
  return false;
}

/** Prices a placed order anew, with these lines. */
export function repriceLocalOrder(_order: Order, _lines: OrderLine[]): Order {
  throw new Error('This register cannot price orders by itself yet.');
}

/** Begins an empty ticket. */
export function resetCurrentTicket(resetDisplay = true): void {
  if (resetDisplay) resetCustomerReview();
  state.cart.length = 0;
  state.cartMeta = emptyCartMeta();
  Object.assign(state, { editingOrderId: null, order: null, cashierTableOrder: null });
}
