import { lineVariantIds } from '../../../shared/prices/line-choices';
import type { CartLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { state } from '../../../shell/state';

/** The ticket as an order. The same ticket always gives the same text, by which others recognise it. */
export function cartOrderPayload(): OrderPayload {
  const { localPlacement, ...header } = state.cartMeta;
  const { channel, pickup_code, notes, table_id, member_id, guest_count } = header;
  const pickup = channel === 'pickup' && pickup_code.trim() && `Pickup code: ${pickup_code.trim()}`;
  return {
    store_id: Number(state.storeId),
    ...header,
    notes: [pickup, notes].filter(Boolean).join('\n'),
    table_id: (channel === 'dine_in' && table_id) || null,
    member_id: member_id || null,
    guests: Array.from({ length: Math.max(1, Number(guest_count) || 1) }, (_, index) => ({
      client_id: String(index),
      name: `Guest ${index + 1}`,
      seat_number: index + 1,
    })),
    lines: state.cart.map(payloadLine),
  };
}

/** What a line doesn't have stays out of the text. */
function payloadLine(line: CartLine): OrderPayloadLine {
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
