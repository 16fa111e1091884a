import { notBuilt } from '../../shared/not-built';
import type { CartLine, Order, OrderLine, OrderPayload, TicketDraft } from '../../shared/records';
import { toast } from '../../shell/notices';
import { emptyCartMeta, state } from '../../shell/state';
import { resetCustomerReview } from './customer-display-publishing';

/** The least of a line that can be sold. */
export function cartLineMinimum({ minimum }: CartLine): number {
  return Math.max(1, Number(minimum) || 1);
}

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
export const openLinePriceEditor = notBuilt<[line: number]>('Prices cannot be changed here yet.');
/** The discount on the whole order. */
export const openManualDiscount = notBuilt('Discounts cannot be given yet.');
export const openTicketDetails = notBuilt<[memoOnly: boolean]>('Notes cannot be written yet.');

/** Draws the ticket anew after a change, and prices it. No ticket is drawn yet. */
export function refreshCart(): void {}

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
  Object.assign(state, {
    editingOrderId: null,
    order: null,
    cashierTableOrder: null,
    cashierTableEdit: null,
    cashierTableOperations: null,
  });
}

/** Lists the unplaced tickets that this register keeps. */
export const showCashierServiceDrafts = notBuilt('Kept tickets cannot be shown yet.');
/** Places the ticket, and opens its payment when asked to. */
export const submitOrder = notBuilt<[hold?: boolean, checkout?: boolean]>('This register cannot place orders yet.');

/** Takes the ticket's header over from its form. It has none yet. */
export function syncCartMeta(): void {}

/** The menu under the ticket. */
export const toggleTicketOperations = notBuilt<[button: HTMLButtonElement]>('This ticket has no more operations yet.');

/** Asks for a reason where the outlet wants one, then acts; false when nobody gave one. No outlet is asked yet. */
export async function withOperationReason(
  _category: string,
  _title: string,
  _description: string,
  _details: object,
  act: () => unknown,
): Promise<boolean> {
  await act();
  return true;
}
