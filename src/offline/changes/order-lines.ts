/*
 * Adds lines to a placed bill, or changes their quantities, while the service can't be asked.
 * Where the device works local-first, both requests are handed on at once. Otherwise the bill is
 * looked up, refused if it can't be repriced here, given its new lines and repriced as a whole
 * through the ticket. Lines to be added are built from the menu and overlaid with the ticket's own
 * where the request matches the cart. The bill is changed in place, and the reply carries it.
 */
import { isNewerBill } from '../../shared/bills';
import { covers, money } from '../../shared/money/money';
import { withNotes } from '../../shared/order-notes';
import { pricedMember } from '../../shared/prices/member-benefit';
import type { Order, OrderLine, OrderPayloadLine, PosData } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { unitCost } from '../../shared/stock/goods-cost';
import { state } from '../../shell/state';
import { ticket } from '../../subsystems';
import { offlineLocalId } from '../device-ids';
import { localFirstEnabled } from '../device-support';
import { type ChangeReply, namedOrder, type OfflineChange, stamp, unknownRecord } from './change';
import { kitchenChangesOf, newQuantities, withKitchenChanges, withQuantity } from './line-quantities';
import { addLocalLines, changeLocalLines, joinMember, ticketDiscount, untilPaid } from './local-order-lines';
import { discountsCoverCharges } from './saved-bills';

/** More items on a placed bill. */
export function addOrderLines(change: OfflineChange): ChangeReply<Order> {
  if (localFirstEnabled()) return addLocalLines(change);
  const order = namedOrder(change);
  if (!order) return { data: unknownRecord(change) };
  // Stands before anything that touches the bill, so a refusal leaves it as it was.
  refuseWithoutPricing(order);
  // Must come before the lines are priced, as the ticket's prices are worked out for the member of
  // this order.
  joinMember(order, change);
  const asked = (change.body.lines ?? []) as OrderPayloadLine[];
  const fromTicket = ticketLines(asked, order, change);
  // Later parts win: the menu gives every field a value, the ticket's line replaces what it knows
  // better, and the ids come last, so nothing can override them. Counting on from the time of
  // capture gives each line a number of its own: 1001 and 1002 for a time of 1000.
  const added = asked.map((line, index) => ({
    ...menuLine(change.data, line),
    ...fromTicket?.[index],
    ...ticketDiscount(change),
    ...untilPaid(order),
    id: offlineLocalId(change.capturedAt + index + 1),
    order_id: order.id,
    create_time: change.capturedAt,
  }));
  const kitchen_print = { mode: 'offline', line_ids: added.map(({ id }) => id) };
  const notes = withNotes(order.notes, change.body.notes);
  // Old and new lines are priced together, since discounts and rounding depend on the whole bill.
  ticket.repriceLocalOrder(order, [...order.lines, ...added], change.capturedAt);
  return { data: Object.assign(order, stamp(change), { notes, kitchen_print }) };
}

/** Other quantities of a placed bill's items; 0 takes an item off. */
export function changeOrderLines(change: OfflineChange): ChangeReply<Order> {
  if (localFirstEnabled()) return changeLocalLines(change);
  const order = namedOrder(change);
  if (!order) return { data: unknownRecord(change) };
  // It names every line, and would take back what was changed since.
  if (isNewerBill(order, { update_time: Number(change.body.expected_update_time) }))
    throw new CodedError('ORDER_CONFLICT', 'This bill changed. Reopen it before changing its items.');
  refuseWithoutPricing(order);
  const quantities = newQuantities(change.body);
  // Compares with the quantities as they were, so it must run before repricing puts the new lines
  // on the order. From 2 to 3 pieces is a change of 1.
  const kitchenChanges = kitchenChangesOf(order.lines, quantities);
  // An item set to 0 gets that quantity first and is then dropped here.
  const lines = order.lines.map(line => withQuantity(line, quantities)).filter(({ quantity }) => quantity > 0);
  ticket.repriceLocalOrder(order, lines, change.capturedAt);
  Object.assign(order, stamp(change), { kitchen_print: { mode: 'offline' } });
  // What the bill comes to is known only after repricing, so this check can't come earlier. With
  // 20,000 paid, a new total of 18,000 is refused.
  const paid = Number(order.paid_total || 0);
  // The service would refuse it, when the guests have long gone.
  if (paid > 0 && !covers(order.grand_total, paid))
    throw new CodedError('ORDER_PAID', 'Refund the payment before returning items.');
  // The kitchen's changes go into the reply only, not onto the saved order.
  return { data: withKitchenChanges(order, kitchenChanges) };
}

/**
 * An empty bill with a subtotal of 36,000 is refused, as repricing would lose that sum. One with
 * no lines and a subtotal of 0 may get its first items.
 */
function refuseWithoutPricing(order: Order): void {
  // The floor's list may have told what the bill comes to, but not of what.
  if (!order.lines.length && order.subtotal > 0)
    throw new CodedError('OFFLINE_DATA_NOT_CACHED', 'Reconnect to download this bill before changing its items.');
  if (discountsCoverCharges(order))
    throw new CodedError(
      'OFFLINE_PRICE_RECALC_REQUIRED',
      'Reconnect to reprice this after-tax discounted bill before changing its items.',
    );
}

/** The ticket's own lines, when these are what is being added: they know all that was chosen. */
function ticketLines(asked: OrderPayloadLine[], order: Order, change: OfflineChange) {
  // Compared as text, so the lines must be the same and in the same order. If the cart has changed
  // since, the result is undefined and the menu's lines stand alone.
  if (JSON.stringify(ticket.cartOrderPayload().lines) !== JSON.stringify(asked)) return undefined;
  // Priced for the member of the placed bill, whoever the ticket may have.
  const priced = ticket.localPricingLines(state.cart, pricedMember(order));
  return state.cart.map((line, index) => {
    // Cart lines and prices are matched by position, so the pricing must return one entry for each
    // line, in cart order.
    const { unit_price, member_price_savings = 0 } = priced[index]!;
    return { ...ticket.orderedLine(line, order.id, change), unit_price, member_price_savings };
  });
}

/** A line as the menu has it: without what choices add to the price. */
function menuLine(data: PosData, asked: OrderPayloadLine): Omit<OrderLine, 'id'> {
  // Ids may arrive as text, so they are compared as numbers. A missing one becomes NaN and matches
  // nothing.
  const { item_id, combo_id, option_id, custom_item } = asked;
  const item = data.items?.find(({ id }) => id === Number(item_id));
  const combo = data.combos?.find(({ id }) => id === Number(combo_id));
  // An option counts only together with the item it belongs to.
  const option = data.options?.find(option => option.id === Number(option_id) && option.item_id === Number(item_id));
  // The first price that is there wins, and an override of 0 counts as one. An override of 100
  // beats a menu price of 18,000, and with no price at all it is 0.
  const price = asked.unit_price_override ?? item?.effective_sell_price ?? item?.sell_price ?? combo?.sell_price ?? 0;
  const unit_price = asked.is_gift ? 0 : Number(price);
  const quantity = Number(asked.quantity || 0);
  // Only a combo has parts. Without one, or without the builder, the cost is worked out with an
  // empty list.
  const parts = combo && globalThis.NalvoComboBuilder?.componentsForLine(asked, data);
  return {
    item_id: item_id || null,
    combo_id: combo_id || null,
    is_custom: !!custom_item,
    item_name: custom_item?.name || item?.name || combo?.name || 'Item',
    category_id: custom_item?.category_id ?? item?.category_id ?? null,
    option_id: option_id || null,
    option_name: option?.name ?? '',
    variant_ids: asked.variant_ids ?? [],
    quantity,
    unit_price,
    line_total: money(unit_price * quantity),
    unit_cogs: unitCost({ ...asked, combo_items: parts ?? [] }, data),
    notes: asked.notes ?? '',
    toppings: asked.toppings ?? [],
    is_gift: !!asked.is_gift,
    is_takeaway: !!asked.is_takeaway,
    kitchen_hold: !!asked.kitchen_hold,
    offline_pending: true,
  };
}
