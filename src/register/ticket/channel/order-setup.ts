import type { CartMeta } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { renderPOS } from '../../views/render-pos';
import { setTicketAside } from '../drafts/new-ticket';
import { refreshCart } from '../panel/refresh-cart';
import { syncCartMeta } from '../panel/ticket-header-fields';
import { refuseWhilePlacing, refuseWhileSending } from '../ticket-state';
import { repaintCashierFloor } from './floor-actions';
import { isSoldAsUsual, selectPosOrderChannel } from './ticket-sales-type';

const MOST_GUESTS = 999;

/**
 * Sells at what is usual in a channel, also in the one that is chosen already. A ticket with other prices is kept; false when
 * that isn't possible.
 */
export async function changeTicketChannel(channel: string): Promise<boolean> {
  if (!state.posData || refuseWhilePlacing()) return false;
  syncCartMeta();
  const goesOn = channel === state.cartMeta.channel && isSoldAsUsual();
  if (!goesOn && !setTicketAside({ header: typedInSetup() })) return false;
  if (!selectPosOrderChannel(state.posData, channel)) return false;
  if (!repaintCashierFloor()) await renderPOS();
  return true;
}

/**
 * People are often counted before anybody has a ticket, and it can be paused or get a menu then. What another ticket has stays
 * with it.
 */
export function typedInSetup(): Partial<CartMeta> {
  const { cart, cartMeta, editingOrderId, cashierTableOrder } = state;
  if (cart.length || cartMeta.table_id || editingOrderId || cashierTableOrder) return {};
  const { guest_count, hold_all_items, sales_type_id } = cartMeta;
  return { guest_count, hold_all_items, sales_type_id };
}

/** Flips one of the switches with which a ticket starts. */
export function toggleTicketSetting(field: string): Promise<unknown> {
  const settings = state.cartMeta as unknown as Record<string, unknown>;
  settings[field] = !settings[field];
  return refreshLocalPosView();
}

export function toggleTicketPromotions(): void {
  if (refuseWhileSending()) return;
  syncCartMeta();
  state.cartMeta.promotion_disabled = !state.cartMeta.promotion_disabled;
  refreshCart();
}

/** The ticket whose 1 was typed: 12 guests begin with it too. */
let typedOne: CartMeta | null = null;

/** The first digit takes the place of the one guest that every ticket starts with. */
export function typeGuestDigit(digit: string): void {
  changeGuests(guests => (guests === '1' && typedOne !== state.cartMeta ? digit : guests + digit));
}

export function deleteGuestDigit(): void {
  changeGuests(guests => guests.slice(0, -1));
}

function changeGuests(change: (guests: string) => string): void {
  const field = $<HTMLInputElement>('#cashier-guests');
  if (!field) return;
  const typed = change(field.value);
  typedOne = typed === '1' ? state.cartMeta : null;
  const guests = Math.min(MOST_GUESTS, Math.max(1, Math.trunc(Number(typed)) || 1));
  field.value = String(guests);
  state.cartMeta.guest_count = guests;
}

/** Keeps the ticket for later and leaves its table; false when the ticket can't be kept. */
export async function leaveOrderSetup(): Promise<boolean> {
  if (!setTicketAside()) return false;
  await refreshLocalPosView();
  return true;
}
