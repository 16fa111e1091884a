import { notBuilt } from '../../shared/not-built';
import type { Order, OrderPayload, TicketDraft } from '../../shared/records';
import { toast } from '../../shell/notices';
import { state } from '../../shell/state';

/** The order that the device makes of the ticket, with its own ids and prices. */
export function buildOfflineLocalOrder(_payload: OrderPayload, _clientId: string, _capturedAt: number): Order {
  throw new Error('This register cannot price orders by itself yet.');
}

/** Opens the payment of the ticket, or of a placed bill. */
export async function checkoutCurrentTicket(_orderId?: number, _button?: HTMLButtonElement): Promise<void> {
  toast('This register cannot take payments yet.', 'error');
}

/** The unplaced tickets that this register keeps. It keeps none yet. */
export function cashierSavedDrafts(): TicketDraft[] {
  return [];
}

/** Removes the kept copy of the current ticket; false when it would stay. None is kept yet. */
export function discardCurrentTicketDraft(): boolean {
  return true;
}

/** Pauses the ticket, or goes on with it. */
export const holdCurrentTicket = notBuilt('Tickets cannot be paused yet.');

/** Keeps the ticket and begins a new one. */
export const newCashierTicket = notBuilt('Tickets cannot be kept yet.');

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

/** Lists the unplaced tickets that this register keeps. */
export const showCashierServiceDrafts = notBuilt('Kept tickets cannot be shown yet.');

/** Places the ticket, and opens its payment when asked to. */
export const submitOrder = notBuilt<[hold?: boolean, checkout?: boolean]>('This register cannot place orders yet.');

/** Prints lines of a placed order where the kitchen wants them. */
export async function printKitchenRoutes(_orderId: number, _lineIds: number[], _window: Window | null): Promise<void> {
  throw new Error('Kitchen tickets cannot be printed yet.');
}

/** Opens the window in which a browser will print for the kitchen, as long as a press allows it to. */
export function reserveKitchenPrintWindow(): Window | null {
  return null;
}
