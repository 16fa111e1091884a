/*
 * Turns the ticket in hand into an order record that the device can keep, show and print before
 * the service has seen it. The lines come from state.cart and the head from the payload, so both
 * must describe the same ticket when buildOfflineLocalOrder is called. With a local database the
 * quote sets the prices; otherwise the ticket's own totals go in first and a repricing is tried on
 * top. Both ways share headOf and orderedLine, and give the order a negative id.
 */
import { deepCopy } from '../../../shared/deep-copy';
import { localOrderNumber } from '../../../shared/local-order-number';
import { money, sum } from '../../../shared/money/money';
import { lineVariantIds } from '../../../shared/prices/line-choices';
import { saleUnitFields } from '../../../shared/prices/sale-units';
import type {
  AppliedFee,
  CartLine,
  Order,
  OrderComboItem,
  OrderLine,
  OrderPayload,
  PosData,
  TicketFee,
} from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { unitCost } from '../../../shared/stock/goods-cost';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { titleCase } from '../../../shell/texts/name-text';
import { offline } from '../../../subsystems';
import { memberCardBenefit, soldPrice } from '../prices/client-pricing';
import { clientCartTotals } from '../prices/client-ticket-totals';
import { localCartQuote, localPricingLines, repriceLocalOrder } from '../prices/local-pricing-lines';

/** What a payload and the moment say of an order, whoever prices it. */
interface NewOrder {
  payload: OrderPayload;
  /**
   * The order's identity across repeated presses: the order number is made from it and, with a
   * local database, the id too.
   */
  clientId: string;
  /**
   * Milliseconds since 1970. It becomes the create time of the order and its lines, so an order
   * placed again keeps its first moment.
   */
  capturedAt: number;
  data: PosData;
}

/**
 * The order that the device makes of the ticket, with its own ids and prices. A register that works from its own
 * database prices like the service, and fails where only that one can.
 */
export function buildOfflineLocalOrder(payload: OrderPayload, clientId: string, capturedAt: number): Order {
  // The device's data must be loaded by now: both builders look up tables and members in it
  // without a check for null.
  const made = { payload, clientId, capturedAt, data: offline.offlineData()! };
  return offline.localFirstEnabled() ? databaseOrder(made) : savedCopyOrder(made);
}

/**
 * The quote is not guarded here, so when it fails no order is made and the error reaches the
 * caller. The saved copy differs: there a failed repricing still leaves an order.
 */
function databaseOrder(made: NewOrder): Order {
  const { payload, clientId, capturedAt, data } = made;
  const digits = clientId.replaceAll('-', '');
  // Thirteen hex digits are 52 bits, which a JavaScript number still holds exactly. The dashes
  // have to go first, because parseInt stops at the first one: 7b26aec6-723d-4a2b… is read as
  // 7b26aec6723d4. The same client id gives the same order id, so a second press doesn't make a
  // second order.
  const id = -Number.parseInt(digits.slice(0, 13), 16);
  const quote = localCartQuote(data, capturedAt, undefined, payload.member_id);
  const table = rowById(data.tables, payload.table_id);
  const member = rowById(data.members, payload.member_id);
  const benefit = memberCardBenefit(payload.member_id);
  const lines = state.cart.map((line, index): OrderLine => {
    const item = rowById(data.items, line.item_id);
    // Quote lines are matched to cart lines by position, so the quote has to keep the cart's order
    // and length. A line without its partner throws here.
    const { quantity, unit_price, line_total, ...priced } = quote.lines[index]!;
    const { discount_amount, promotion_discount_amount, tax_amount, is_non_discounted } = priced;
    return {
      ...orderedLine(line, id, made),
      ...{
        quantity,
        unit_price,
        line_total,
        discount_amount,
        promotion_discount_amount,
        tax_amount,
        is_non_discounted,
      },
      id: offline.offlineLocalId(),
      bilingual_name: item?.bilingual_name ?? '',
      manual_discount_percent: 0,
    };
  });
  // The order of the spreads matters: the head goes over the quote, and the fields below go over
  // both. That is how the finished lines replace the quote's own, while its grand total stays.
  return {
    ...quote,
    ...headOf(made),
    manual_discount_percent: Number(payload.manual_discount_percent || 0),
    id,
    order_number: localOrderNumber(clientId),
    company_id: state.boot!.user.company_id,
    assigned_staff_id: state.boot!.user.id,
    table_ids: table ? [table.id] : [],
    table_names: table ? [table.name] : [],
    member_id: member?.id ?? null,
    member_name: member?.name ?? '',
    member_discount_type: benefit.discount_type,
    member_discount_percent: benefit.discount_percent,
    kitchen_status: 'preparing',
    outstanding: quote.grand_total,
    lines,
    vouchers: [],
    coupons: [],
    checkout_adjustments: {},
    kitchen_print: { mode: 'offline', line_ids: lines.map(line => line.id) },
  };
}

function savedCopyOrder(made: NewOrder): Order {
  const { payload, clientId, capturedAt, data } = made;
  // The random last three digits keep two orders of the same millisecond apart in nearly all
  // cases. Building the same ticket again therefore gives another id here, though the client id
  // and the order number stay.
  const id = -(capturedAt * 1000 + Math.floor(Math.random() * 1000));
  // Month and day in UTC, so that 2026-03-09 gives 0309. Near midnight this can differ from the
  // date on the wall.
  const day = new Date(capturedAt).toISOString().slice(5, 10).replace('-', '');
  const table = rowById(data.tables, payload.table_id);
  const member = rowById(data.members, payload.member_id);
  const totals = clientCartTotals(data);
  // Line ids count down from the order's: order -5000 has lines -5001, -5002 and so on.
  const lines = state.cart.map((line, index) => ({ ...orderedLine(line, id, made), id: id - index - 1 }));
  // Used three times below, for taxes, for tips and for whatever is neither, so that a fee counts
  // in exactly one of the three totals.
  const charged = (isOf: (fee: TicketFee) => boolean) =>
    sum(totals.feeBreakdown.filter(isOf).map(({ amount }) => Number(amount)));
  return priced({
    ...headOf(made),
    id,
    order_number: `OFF-${day}-${clientId.slice(0, 6).toUpperCase()}`,
    staff_id: state.boot!.user.id,
    table_ids: payload.table_id ? [Number(payload.table_id)] : [],
    table_names: table ? [table.name] : [],
    member_id: payload.member_id || null,
    member_name: member?.name ?? '',
    member_number: member?.member_number || member?.member_card?.card_number || member?.public_id || '',
    member_public_id: member?.public_id ?? null,
    kitchen_status: 'pending_sync',
    subtotal: totals.subtotal,
    discount_total: totals.discount,
    manual_discount: totals.manualDiscount,
    manual_discount_percent: Number(payload.manual_discount_percent || 0),
    tax_total: charged(({ fee_type }) => fee_type === 'tax'),
    included_tax_total: totals.includedTaxTotal,
    fee_total: charged(({ fee_type }) => fee_type !== 'tax' && fee_type !== 'tip'),
    tip_total: charged(({ fee_type }) => fee_type === 'tip'),
    rounding_adjustment: totals.roundingAdjustment,
    grand_total: totals.total,
    outstanding: totals.total,
    lines,
    fees: totals.feeBreakdown.map(appliedFee),
    promotions: deepCopy(totals.promotions),
    kitchen_print: { mode: 'offline' },
  });
}

/** With what the service will take off, as far as the device can tell. */
function priced(order: Order): Order {
  // Sold prices are matched to the lines by position. If that or the repricing throws, the order
  // goes on with the totals that the ticket showed, and the failure is just noted: a sale should
  // not stop for it.
  try {
    const sold = localPricingLines();
    const lines = order.lines.map((line, index) => ({ ...line, unit_price: sold[index]!.unit_price }));
    return repriceLocalOrder(order, lines, order.create_time);
  } catch (failure) {
    noteSilentFailure(failure);
    return order;
  }
}

/**
 * The fields that both kinds of order share. Empty or zero values from the payload get a default
 * here: a guest count of 0 becomes 1, and an order without a known sales type is named after its
 * channel.
 */
function headOf({ payload, clientId, capturedAt, data }: NewOrder) {
  const { store_id, channel, sales_type_id, table_id, reservation_id, guest_count, notes } = payload;
  const { delivery, promotion_disabled } = payload;
  return {
    offline_pending: true,
    offline_client_id: clientId,
    offline_captured_at: capturedAt,
    store_id: Number(store_id),
    staff_name: state.boot!.user.name,
    channel: channel || 'dine_in',
    sales_type_id: sales_type_id || null,
    sales_type_name: rowById(data.salesTypes, sales_type_id)?.name ?? titleCase(channel || 'order'),
    table_id: table_id || null,
    table_name: rowById(data.tables, table_id)?.name ?? '',
    reservation_id,
    guest_count: Number(guest_count) || 1,
    notes: notes || '',
    delivery: deepCopy(delivery),
    // It holds for what comes onto the bill later, too.
    promotion_disabled: !!promotion_disabled,
    status: 'open' as const,
    paid_total: 0,
    create_time: capturedAt,
    update_time: capturedAt,
    payments: [],
    operation_reasons: [],
  };
}

/** The ticket's line as it stands, at the ticket's price. */
export function orderedLine(
  line: CartLine,
  order_id: number,
  { data, capturedAt }: Pick<NewOrder, 'data' | 'capturedAt'>,
): Omit<OrderLine, 'id'> {
  // A line of the cashier's own making may match neither a combo nor an item. Its category then
  // comes from the line itself, or stays null.
  const product = line.combo_id ? rowById(data.combos, line.combo_id) : rowById(data.items, line.item_id);
  const unit_price = soldPrice(line);
  // Worked out before the record, since both the variant name and the cost depend on it.
  const combo_items = partsOf(line, data);
  const choice = { option_id: line.option_id ?? null, variant_ids: lineVariantIds(line) };
  // There is no id yet: callers add one of their own. The line total is price times quantity, as
  // in 18,000 × 2 = 36,000, and databaseOrder puts the quote's figures over it.
  return {
    order_id,
    item_id: line.item_id || null,
    combo_id: line.combo_id || null,
    is_custom: !!line.is_custom,
    item_name: line.name || 'Item',
    // Kitchen plans go by categories.
    category_id: line.custom_category_id ?? product?.category_id ?? null,
    category_name: line.custom_category_name ?? '',
    option_name: line.optionName ?? '',
    variant_id: line.variant_id ?? null,
    ...choice,
    // The ticket sums up a combo's parts there; papers would show them twice.
    variant_name: combo_items.length ? '' : (line.variantName ?? ''),
    variants: [],
    quantity: line.quantity,
    ...saleUnitFields(rowById(data.items, line.item_id)),
    unit_price,
    line_total: money(unit_price * line.quantity),
    unit_cogs: unitCost({ item_id: line.item_id, ...choice, combo_items }, data),
    toppings: deepCopy(line.toppings ?? []),
    combo_items,
    notes: line.notes ?? '',
    is_gift: !!line.is_gift,
    is_takeaway: !!line.is_takeaway,
    kitchen_hold: !!line.kitchen_hold,
    create_time: capturedAt,
  };
}

/** What the guest chose in a combo: the kitchen can't cook by the combo's name. */
function partsOf(line: CartLine, data: PosData): OrderComboItem[] {
  // Without the combo builder, or for a plain item, the list is empty and the line keeps its
  // variant name.
  const parts = line.combo_id ? globalThis.NalvoComboBuilder?.componentsForLine(line, data) : undefined;
  // Toppings leave the part as a list and join its variant name as text: Besar with two of Keju
  // reads "Besar · 2× Keju". Parts are numbered from 1 within their line.
  return (parts ?? []).map(({ toppings = [], variant_name, ...part }, index) => {
    const extras = toppings.map(({ name, quantity }) => (quantity > 1 ? `${quantity}× ${name}` : name));
    return { ...part, id: index + 1, variant_name: [variant_name, ...extras].filter(Boolean).join(' · ') };
  });
}

/** Fees of a held preview of the service have no `id` of their own. */
function appliedFee(fee: TicketFee): AppliedFee {
  // An empty name falls through to the fee's other name and then to its type, whereas a base
  // amount of 0 is kept as it is.
  return {
    fee_id: fee.fee_id ?? fee.id ?? null,
    fee_name: fee.name || fee.fee_name || titleCase(fee.fee_type),
    fee_type: fee.fee_type,
    calculation: fee.calculation,
    value: fee.value,
    base_amount: fee.base_amount ?? fee.base ?? 0,
    quantity: fee.quantity || 1,
    amount: fee.amount || 0,
    item_bound: fee.item_bound ? 1 : 0,
  };
}
