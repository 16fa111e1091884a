/*
 * Builds the order request from the shared ticket state: the header out of `cartMeta`, the lines
 * out of `cart`. It only reads the state, so it can be called as often as a ticket has to be
 * compared.
 */
import type { CartLine, OrderPayload, OrderPayloadLine } from '../../shared/records';
import { state } from '../../shell/state';
import { lineVariantIds } from './cart-line-rules';

/**
 * The ticket as the service takes it. Its text also tells tickets apart: the same ticket always gives the same
 * fields in the same order.
 */
export function cartOrderPayload(): OrderPayload {
  // `localPlacement` stays out: with it, the same ticket would give another text as soon as its
  // placement is noted.
  const { localPlacement: _own, notes, table_id, member_id, ...header } = state.cartMeta;
  // False or empty unless a pickup has a code; the filter below then drops it. Code " A7 " with
  // the note "no ice" gives "Pickup code: A7" and "no ice" on two lines.
  const pickupCode = header.channel === 'pickup' && header.pickup_code.trim();
  return {
    store_id: state.storeId!,
    ...header,
    notes: [pickupCode && `Pickup code: ${pickupCode}`, notes].filter(Boolean).join('\n'),
    table_id: (header.channel === 'dine_in' && table_id) || null,
    member_id: member_id || null,
    guests: Array.from({ length: Math.max(1, header.guest_count || 1) }, (_guest, index) => ({
      client_id: String(index),
      name: `Guest ${index + 1}`,
      seat_number: index + 1,
    })),
    lines: state.cart.map(payloadLine),
  };
}

/**
 * Every line goes to guest "0", who is in `guests` even when the guest count is 0.
 */
function payloadLine(line: CartLine): OrderPayloadLine {
  return {
    combo_id: line.combo_id || null,
    item_id: line.item_id || null,
    custom_item: line.is_custom ? { name: line.name, category_id: line.custom_category_id || null } : null,
    option_id: line.option_id ?? undefined,
    variant_ids: lineVariantIds(line),
    quantity: line.quantity,
    unit_price_override: line.priceOverride,
    price_approval_token: line.priceApprovalToken,
    toppings: line.toppings,
    notes: line.notes,
    combo_selections: line.combo_selections ?? [],
    is_gift: !!line.is_gift,
    is_takeaway: !!line.is_takeaway,
    kitchen_hold: !!line.kitchen_hold,
    guest_id: '0',
  };
}
