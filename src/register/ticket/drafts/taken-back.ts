import type { CartLine, Order, OrderLine, OrderPayload, OrderPayloadLine } from '../../../shared/records';
import { openRegisterView } from '../../frame/register-navigation';
import { contactOf } from '../placing/order-payload';
import { repriceCart } from '../prices/reprice-cart';
import { leaveTicket } from '../ticket-in-hand';
import { saveCurrentTicketDraft } from './ticket-draft';

/** What was ordered, and what the register made of it. */
export interface TakenBack {
  header: Partial<Omit<OrderPayload, 'lines' | 'delivery'> & Pick<Order, 'delivery'>>;
  lines: OrderPayloadLine[];
  made: (OrderLine | undefined)[];
}

/** Puts what was ordered back onto a ticket, to be corrected there; false when that can't be now. */
export function takeBackToTicket({ header, lines, made }: TakenBack): boolean {
  const { store_id, guests, _offline, table_id, member_id, delivery, ...meta } = header;
  const notes = (meta.notes ?? '').replace(`Pickup code: ${meta.pickup_code}`, '').trim();
  const ids = { table_id: String(table_id ?? ''), member_id: String(member_id ?? '') };
  const cart = lines.map((line, place) => cartLineOf(line, made[place]));
  if (!leaveTicket({ cart, header: { ...meta, ...ids, notes, delivery: contactOf(delivery) } })) return false;
  repriceCart();
  // A page that goes away takes no order with it.
  saveCurrentTicketDraft();
  openRegisterView('catalog');
  return true;
}

/** A line as it stood on its ticket. */
export function cartLineOf(asked: OrderPayloadLine, made: OrderLine | undefined): CartLine {
  const { custom_item, unit_price_override, price_approval_token, guest_id, ...line } = asked;
  const { item_name = '', unit_price = 0, option_name, variant_name, category_name } = made ?? {};
  return {
    ...line,
    name: custom_item?.name ?? item_name,
    unitPrice: unit_price,
    variant_id: line.variant_ids[0] ?? null,
    ...(option_name && { optionName: option_name }),
    ...(variant_name && { variantName: variant_name }),
    ...(unit_price_override !== undefined && { priceOverride: unit_price_override }),
    ...(price_approval_token && { priceApprovalToken: price_approval_token }),
    ...(custom_item && {
      is_custom: true,
      custom_category_id: custom_item.category_id,
      custom_category_name: category_name ?? '',
    }),
  };
}
