/*
 * Turns the cart and its header, both read from the shared state, into the object that is sent as
 * an order. Each cart line goes through payloadLine, and the delivery is cut down to its contact.
 * Nothing is written to the state, so a second call without a change in between gives the same
 * JSON, key for key.
 */
import { lineVariantIds } from '../../../shared/prices/line-choices';
import type { CartLine, DeliveryContact, Order, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { state } from '../../../shell/state';

/** The ticket as an order. The same ticket always gives the same text, by which others recognise it. */
export function cartOrderPayload(): OrderPayload {
  // The rest in header is never spread into the result: localPlacement is part of cartMeta too and
  // must not get into the text.
  const { channel, pickup_code, notes, table_id, member_id, guest_count, ...header } = state.cartMeta;
  // False or an empty string unless a pickup has a code; filter(Boolean) then drops it from the
  // notes.
  const pickup = channel === 'pickup' && pickup_code.trim() && `Pickup code: ${pickup_code.trim()}`;
  // A guest_count of 0 or no number still gives one guest; 3 gives the ids 0, 1 and 2.
  return {
    store_id: Number(state.storeId),
    channel,
    sales_type_id: header.sales_type_id,
    table_id: (channel === 'dine_in' && table_id) || null,
    reservation_id: header.reservation_id,
    member_id: member_id || null,
    guest_count,
    pickup_code,
    promotion_disabled: header.promotion_disabled,
    manual_discount_percent: header.manual_discount_percent,
    discount_reason_id: header.discount_reason_id,
    discount_reason_name: header.discount_reason_name,
    hold_all_items: header.hold_all_items,
    delivery: contactOf(header.delivery),
    notes: [pickup, notes].filter(Boolean).join('\n'),
    guests: Array.from({ length: Math.max(1, Number(guest_count) || 1) }, (_, index) => ({
      client_id: String(index),
      name: `Guest ${index + 1}`,
      seat_number: index + 1,
    })),
    lines: state.cart.map(payloadLine),
  };
}

/** Whom a delivery goes to. What else a bill knows of it, such as its fee, is no part of a ticket. */
export function contactOf(delivery: Order['delivery']): DeliveryContact {
  // These defaults replace undefined only: a null in a field stays null.
  const { customer_name = '', customer_phone = '', address = '' } = delivery ?? {};
  const { province = '', city = '', notes = '' } = delivery ?? {};
  return { customer_name, customer_phone, address, province, city, notes };
}

/** What a line doesn't have stays out of the text. */
function payloadLine(line: CartLine): OrderPayloadLine {
  // An override of 0 is a price and is sent, and so is an empty note; an empty approval token is
  // left out.
  const { priceOverride, priceApprovalToken, option_id, toppings, notes } = line;
  return {
    combo_id: line.combo_id || null,
    item_id: line.item_id || null,
    custom_item: line.is_custom ? { name: line.name, category_id: line.custom_category_id || null } : null,
    ...(option_id != null && { option_id }),
    variant_ids: lineVariantIds(line),
    quantity: line.quantity,
    ...(priceOverride != null && { unit_price_override: priceOverride }),
    ...(priceApprovalToken && { price_approval_token: priceApprovalToken }),
    ...(toppings && { toppings }),
    ...(notes !== undefined && { notes }),
    combo_selections: line.combo_selections ?? [],
    is_gift: !!line.is_gift,
    is_takeaway: !!line.is_takeaway,
    kitchen_hold: !!line.kitchen_hold,
    guest_id: '0',
  };
}
