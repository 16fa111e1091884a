import type { CartMeta, PosData } from '../../../shared/records';
import { $ } from '../../../shell/dom';
import { state } from '../../../shell/state';
import { cashierUsesOrderCards } from '../../views/order-cards';
import { refreshLocalPosView } from '../../views/register-view-utilities';
import { renderPOS } from '../../views/render-pos';
import { setTicketAside } from '../drafts/new-ticket';
import { refreshCart } from '../panel/refresh-cart';
import { syncCartMeta } from '../panel/ticket-header-fields';
import type { TicketStart } from '../ticket-in-hand';
import { refuseWhilePlacing, refuseWhileSending } from '../ticket-state';
import { repaintCashierFloor } from './floor-actions';
import { nextSalesType, selectPosOrderChannel } from './ticket-sales-type';

const MOST_GUESTS = 999;

/** Goes on in another sales channel. A ticket of the old one is kept there; false when that isn't possible. */
export async function changeTicketChannel(channel: string): Promise<boolean> {
  if (!state.posData || refuseWhilePlacing()) return false;
  syncCartMeta();
  if (channel === state.cartMeta.channel) return false;
  if (!leaveForNext(typedInSetup(), setTicketAside)) return false;
  if (!selectPosOrderChannel(state.posData, channel)) return false;
  if (!repaintCashierFloor()) await renderPOS();
  return true;
}

/** People are often counted before anybody has a ticket, and it can be paused then. What another ticket has stays with it. */
export function typedInSetup(): Partial<CartMeta> {
  const { cart, cartMeta, editingOrderId, cashierTableOrder } = state;
  if (cart.length || cartMeta.table_id || editingOrderId || cashierTableOrder) return {};
  const { guest_count, hold_all_items } = cartMeta;
  return { guest_count, hold_all_items };
}

type SetupFields = Pick<CartMeta, 'guest_count' | 'pickup_code'>;

/** The ticket in hand, and what it had in the fields in which somebody has typed since. */
let before: { ticket: CartMeta; fields: Partial<SetupFields> } | null = null;

/** The setup shows the ticket in hand. Whether this is for its guest or for the next one, only the next press says. */
export function typeInSetup(typed: Partial<SetupFields>): void {
  const { cartMeta: ticket } = state;
  before = { ticket, fields: { ...fieldsOf(ticket, typed), ...(before?.ticket === ticket && before.fields) } };
  Object.assign(ticket, typed);
}

/** It was for this one, who goes on ordering. */
export function keepTypedInSetup(): void {
  before = null;
}

/**
 * Leaves the ticket in hand as it was before, and begins one with what was typed since; false when it would be lost. Beside
 * the name of a table, it was typed for its guests.
 */
export function leaveForNext(header: Partial<CartMeta>, leave: (start: TicketStart) => boolean): boolean {
  const { cart, cartMeta: ticket } = state;
  const own = before?.ticket === ticket && !ticket.table_id ? { ...before.fields } : {};
  // Until the setup is the next guest's, a code is for whom the dishes are.
  if (cart.length && !isSetupForNext()) delete own.pickup_code;
  const typed = fieldsOf(ticket, own);
  Object.assign(ticket, own);
  if (leave({ header: { ...header, ...typed } })) return true;
  Object.assign(ticket, typed);
  return false;
}

/** Of these fields, what the ticket has. */
function fieldsOf(ticket: CartMeta, fields: Partial<SetupFields>): Partial<SetupFields> {
  return Object.fromEntries(Object.keys(fields).map(name => [name, ticket[name as keyof SetupFields]]));
}

/** Without a floor, a ticket that was paused or adds to a bill waits where it is, and the setup is for another guest. */
export function isSetupForNext(): boolean {
  const { cart, cartMeta, editingOrderId, posData } = state;
  return (!!editingOrderId || (cart.length > 0 && cartMeta.hold_all_items)) && cashierUsesOrderCards(posData);
}

/** What is sold by after the setup. */
export function setupSalesType(data: Pick<PosData, 'salesTypes'>): number | string | null | undefined {
  return isSetupForNext() ? nextSalesType(data)?.id : state.cartMeta.sales_type_id;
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
  typeInSetup({ guest_count: guests });
}

/** Keeps the ticket for later, without what was just typed, and leaves its table; false when the ticket can't be kept. */
export async function leaveOrderSetup(): Promise<boolean> {
  if (!leaveForNext({}, () => setTicketAside())) return false;
  await refreshLocalPosView();
  return true;
}
