import type { CartLine, CartMeta, Order, TicketDraft } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { toast } from '../../shell/dialogs/notices';
import { emptyCartMeta, state } from '../../shell/state';
import { tr, trAbout } from '../../shell/texts/language';
import {
  cashierChoice,
  endPriceWait,
  ensureSalesTypeSelection,
  forgetChoice,
  isSoldAsUsual,
} from './channel/ticket-sales-type';
import { resetCustomerReview } from './display/customer-display-publishing';
import { asksToGiveUp, discardCurrentTicketDraft, saveCurrentTicketDraft } from './drafts/ticket-draft';
import { extendBill, forgetBill, leaveBills, showBill, stopExtendingBill } from './open-bill';
import { fillHeaderFields } from './panel/ticket-header-fields';
import { contactOf } from './placing/order-payload';
import { dropCartPreview } from './prices/cart-preview';
import { repriceCart } from './prices/reprice-cart';
import { refuseWhilePlacing } from './ticket-state';

/*
 * The ticket for the guest at the counter, and the only place that puts another one there: what belonged to one guest never
 * reaches the next. Its lines and what its header says change wherever people change them.
 */

/** For whom a ticket begins. Without anything, the register stands there as in the morning. */
export interface TicketStart {
  header?: Partial<CartMeta>;
  cart?: CartLine[];
  /** The kept copy that the lines come from. */
  draft?: DraftLink;
  /** The placed bill that the lines go to, and the table that was pressed for it. */
  bill?: Order;
  tableId?: number | null;
}

export type DraftLink = Pick<TicketDraft, 'id' | 'revision'> & { scope: string };

/** Begins another ticket in the place of this one, of which nothing stays. A kept copy stays where it is. */
export function beginTicket(start?: TicketStart, resetDisplay = true): void {
  if (resetDisplay) resetCustomerReview();
  dropCartPreview();
  const { header, cart = [], draft = null, bill, tableId } = start ?? {};
  if (!start) forgetChoice();
  if (cart.length) endPriceWait();
  Object.assign(state, {
    // An open editor tells by the list that its ticket is gone.
    cart,
    cartMeta: { ...emptyCartMeta(), ...(bill && headerOf(bill)), ...header },
  } satisfies Partial<typeof state>);
  linkDraft(draft);
  leaveBills();
  if (bill) extendBill(bill, tableId);
  if (state.posData?.salesTypes) ensureSalesTypeSelection(state.posData);
  // The header is read from its fields before every change: the old one must not come back.
  fillHeaderFields();
}

/** Keeps what was typed for whom it was typed, and begins another ticket. False, and says why, when it would be lost. */
export function leaveTicket(start?: TicketStart): boolean {
  if (refuseWhilePlacing()) return false;
  // Where there is nothing to keep, an older copy may stay behind.
  if (!asksToGiveUp() && !saveCurrentTicketDraft() && state.cart.length) return false;
  tellWhatEnds(start);
  beginTicket(start);
  // Only who leaves a ticket has chosen: a bill that ends by itself takes no table from under the finger that pressed it.
  state.ticketDraftSelectionRequest = (state.ticketDraftSelectionRequest ?? 0) + 1;
  return true;
}

/** Nobody keeps a ticket without lines. What took some typing doesn't go without a word. */
function tellWhatEnds({ header }: TicketStart = {}): void {
  const { cart, cartMeta, editingOrderId, cashierTableOrder } = state;
  if (cart.length || editingOrderId || cashierTableOrder) return;
  const { member_id, reservation_id, manual_discount_percent, notes, delivery } = cartMeta;
  const typed = [
    !!member_id && member_id !== header?.member_id && 'Member',
    !!reservation_id && reservation_id !== header?.reservation_id && 'Reservation',
    manual_discount_percent > 0 && 'Discount',
    !!notes && 'Memo',
    !!(delivery.customer_name || delivery.address) && 'Delivery address',
  ].filter(name => name !== false);
  const names = () => typed.map(name => tr(name)).join(', ');
  if (typed.length) toast(trAbout(names, 'The ticket had no items and has ended. Gone with it: {x}'), 'notice');
}

/** Nothing may stand on it, but it was opened for somebody: it has a table, a member, a price list, an address … */
export function isSomebodys(): boolean {
  const own = ({ channel, sales_type_id, ...header }: CartMeta) => JSON.stringify(header);
  return own(state.cartMeta) !== own(emptyCartMeta()) || !isSoldAsUsual();
}

/** The next guest is served the way that the cashier chose. */
export function nextGuest(): TicketStart {
  return { header: cashierChoice() };
}

/** What a bill says of its guests. */
export function headerOf(bill: Order): Partial<CartMeta> {
  const { channel = 'dine_in', sales_type_id = null, table_id, member_id, guest_count, delivery, pickup_code } = bill;
  return {
    channel,
    sales_type_id,
    table_id: channel === 'dine_in' ? String(table_id ?? '') : '',
    member_id: String(member_id ?? ''),
    guest_count: guest_count || 1,
    delivery: contactOf(delivery),
    pickup_code: pickup_code ?? '',
    promotion_disabled: !!bill.promotion_disabled,
  };
}

/** The guests have a bill by now: what is on their ticket goes there, at the prices of its menu. */
export function addTicketTo(bill: Order, tableId?: number | null): void {
  extendBill(bill, tableId);
  const { channel, sales_type_id, table_id, guest_count, member_id, delivery } = headerOf(bill);
  Object.assign(state.cartMeta, { channel, sales_type_id, table_id, guest_count, delivery });
  // Who was chosen for the new lines stays, unless the bill has a member of its own.
  if (member_id) state.cartMeta.member_id = member_id;
  repriceCart();
  fillHeaderFields();
}

/** A bill is closed, here or elsewhere. What was typed for it stays, as another order of the same guests. */
export function endBill(bill: Pick<Order, 'id'>, formerId = bill.id): void {
  const { cart, editingOrderId, cashierTableOrder } = state;
  const isIt = (id: number | null | undefined) => !!id && (sameId(id, bill.id) || sameId(id, formerId));
  forgetBill(bill, formerId);
  if (!isIt(editingOrderId) && !isIt(cashierTableOrder?.id)) return;
  if (!cart.length) beginTicket(nextGuest());
  else if (isIt(editingOrderId)) {
    delete state.cartMeta.localPlacement;
    toast(tr('The bill is closed. Your new items stay on the ticket, as an order of their own.'), 'notice');
  }
}

/** The lines are this order's now. Whom they were for stays known until the payment closes. */
export function clearPlacedLines(order: Order): void {
  dropCartPreview();
  // The next ticket is another order, even with the same lines.
  delete state.cartMeta.localPlacement;
  state.cart = [];
  // Also a kept copy that could not be removed is none of the next ticket's.
  linkDraft(null);
  stopExtendingBill();
  showBill(order);
}

/** Its lines were taken off. What the guest orders next is another order, even if this one was sent without an answer. */
export function endEmptiedOrder(): void {
  const { localPlacement } = state.cartMeta;
  discardCurrentTicketDraft();
  delete state.cartMeta.localPlacement;
  if (localPlacement?.sent)
    toast(
      tr(
        'The order that was sent before may have arrived. If so, it is among the open orders: see whether the kitchen has its ticket.',
      ),
      'notice',
    );
}

/** Where the ticket is kept; null when it isn't. */
export function linkDraft(link: DraftLink | null): void {
  const { id = null, revision = null, scope = null } = link ?? {};
  Object.assign(state, { cartDraftId: id, cartDraftRevision: revision, cartDraftScope: scope });
}
