import { selectedVariantName } from '../../src/shared/catalog/item-names';
import { checksOutByItself } from '../../src/shared/checkout/automatic-checkout';
import { localOrderNumber } from '../../src/shared/local-order-number';
import { money } from '../../src/shared/money/money';
import { isManualRow, manualRows } from '../../src/shared/prices/charges/default-fee-update';
import { saleUnitFields } from '../../src/shared/prices/sale-units';
import type {
  AppliedFee,
  CashierProfile,
  KitchenPrint,
  Member,
  Order,
  OrderLine,
  OrderPayload,
  OrderPayloadLine,
  SalesType,
  Store,
  Table,
} from '../../src/shared/records';
import { businessDate } from '../../src/shared/time/business-date';
import { DEFAULT_TIME_ZONE, wallClock } from '../../src/shared/time/wall-clock';
import type { Account } from './accounts';
import { chosenParts } from './chosen-parts';
import { comboParts } from './combo-parts';
import type { Row } from './demo/demo-business';
import { costOf } from './goods-costs';
import { dayOfOrder, orderNumber } from './order-number';
import { type PricedOrder, priceOrder, unitPrice } from './order-prices';
import { benefitOn } from './outlet-members';
import type { Service } from './service';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

export interface OrderRow extends Order, Row {
  id: number;
  store_id: number;
  company_id?: number;
  /** The day to which the outlet counts it: YYYY-MM-DD. */
  business_date?: string;
  /** Its dishes went on to this bill: it was neither sold nor cancelled. */
  merged_into_order_id?: number;
  /** When its guests last ordered. */
  ordered_time?: number;
  /** When its lines or its table last changed: it has the offers of then. */
  priced_time?: number;
  /** How many of each line the kitchen had done when more were ordered. */
  cooked_lines?: Record<number, number>;
  /** What the kitchen was told when an earlier system's items were placed. */
  last_import_print?: KitchenPrint;
  begun_by_guest?: boolean;
  without_card_of?: number | null;
  /** The guests' request that it came from. */
  qr_request_id?: number;
  qr_request_public_id?: string;
  qr_auto_approved?: boolean;
  qr_submitted_time?: number;
  /** What its guests gave back after they had paid. */
  returned_lines?: (OrderLine & { returned_time: number })[];
}

/** A line of a new order, or one that is added to a bill. Its id follows from the bill's. */
export function lineOf(
  service: Service,
  order: PricedOrder,
  asked: OrderPayloadLine,
  id: number,
  soldAt: number = service.now(),
): OrderLine {
  const { item_id, combo_id, custom_item, variant_ids = [], toppings = [] } = asked;
  const quantity = Number(asked.quantity);
  if (!(quantity > 0)) throw new ServiceError(422, 'INVALID_QUANTITY', 'Each item needs a quantity above 0.');
  const { item, combo, option, variants } = chosenParts(service, asked, soldAt);
  const sold = item ?? combo;

  const price = asked.unit_price_override ?? unitPrice(service, asked, order, soldAt);
  const unit_price = asked.is_gift ? 0 : price + sum(toppings.map(topping => topping.price * topping.quantity));
  const combo_items = comboParts(service, combo, asked, id);
  const usual = order.member_id ? unitPrice(service, asked, { ...order, member_id: null }, soldAt) : 0;
  const saved = asked.is_gift || !usual ? 0 : Math.max(0, usual - unitPrice(service, asked, order, soldAt));
  return {
    id,
    create_time: soldAt,
    item_id: item_id ?? null,
    combo_id: combo_id ?? null,
    is_custom: !!custom_item,
    item_name: sold?.name ?? custom_item!.name,
    category_id: sold?.category_id ?? custom_item?.category_id ?? null,
    option_id: option?.id ?? null,
    option_name: option?.name ?? '',
    variant_ids,
    variant_name: variants.map(selectedVariantName).join(' · '),
    toppings,
    combo_items,
    notes: asked.notes ?? '',
    quantity,
    ...((item?.is_time_item || item?.is_weighing_item) && saleUnitFields(item)),
    unit_price,
    ...(asked.unit_price_override != null && { unit_price_override: asked.unit_price_override }),
    line_total: unit_price * quantity,
    ...(saved > 0 && { member_price_savings: money(saved * quantity) }),
    // What was deleted after it had been sold keeps the cost that it had.
    unit_cogs:
      (costOf(service, asked) || (item?.cogs_per_unit ?? 0)) +
      sum(combo_items.map(part => costOf(service, part) * part.quantity)),
    is_gift: asked.is_gift,
    is_takeaway: asked.is_takeaway,
    kitchen_hold: asked.kitchen_hold,
  };
}

/**
 * The lines of a bill at the prices that another member has; a price that was set for the order stays, and so does the
 * one for everybody that the line was sold at.
 */
export function linesForMember(service: Service, order: OrderRow, member_id: PricedOrder['member_id']): OrderLine[] {
  if (Number(order.member_id ?? 0) === Number(member_id ?? 0)) return order.lines;
  return order.lines.map(line => {
    if (line.is_gift || line.is_custom || line.unit_price_override != null) return line;
    // What was chosen for a combo costs every member the same.
    const { item_id, combo_id, option_id, variant_ids } = line;
    const product = { item_id, combo_id, option_id, variant_ids, quantity: line.quantity } as OrderPayloadLine;
    const priceFor = (member: typeof member_id) =>
      unitPrice(service, product, { ...order, member_id: member ?? null }, line.create_time ?? order.create_time);
    const [usual, own] = [priceFor(null), priceFor(member_id)];
    const surcharge = Math.max(0, priceFor(order.member_id) - usual);
    const sold = money(line.unit_price + (line.member_price_savings ?? 0) / line.quantity - surcharge);
    const extras = sum((line.toppings ?? []).map(topping => (topping.price ?? 0) * (topping.quantity ?? 1)));
    // The menu may have another price by now.
    const saved = own < usual ? Math.max(0, (combo_id ? usual : sold - extras) - own) : 0;
    const unit_price = money(sold - saved + Math.max(0, own - usual));
    return { ...line, unit_price, member_price_savings: money(saved * line.quantity) };
  });
}

/** What was saved on a line is saved on each part of it. */
export function withQuantity(line: OrderLine, quantity: number): OrderLine {
  const { unit_price, member_price_savings: saved } = line;
  const savings = saved ? { member_price_savings: money((saved * quantity) / line.quantity) } : {};
  return { ...line, quantity, line_total: unit_price * quantity, ...savings };
}

/** What follows from a bill's lines and payments: it is priced anew. */
export function totalsOf(service: Service, order: OrderRow): Partial<Order> {
  const ordered = priceOrder(service, order, order.lines, order.priced_time ?? order.create_time);
  const { delivery, manual_fee_total = 0, manual_tip_total = 0 } = order;
  const manual = manualRows(ordered, Number(delivery?.delivery_fee ?? 0), manual_fee_total, manual_tip_total);
  return withPaid(service, order, { ...ordered, fees: [...ordered.fees, ...manual] });
}

/** Payments come and go, and the bill stays as it was priced. Only the change that its guests leave comes on top. */
export function paidTotals(service: Service, order: OrderRow): Partial<Order> {
  const isTip = (fee: AppliedFee) => isManualRow(fee) && fee.fee_type === 'tip';
  const [delivery, added] = [Number(order.delivery?.delivery_fee ?? 0), order.manual_fee_total ?? 0];
  const tip = order.manual_tip_total ?? 0;
  const more = money(tip - sum(order.fees.filter(isTip).map(({ amount }) => amount)));
  const rows = [...order.fees.filter(fee => !isManualRow(fee)), ...manualRows(order, delivery, added, tip)];
  const [tip_total, grand_total] = [order.tip_total, order.grand_total].map(total => money(Number(total ?? 0) + more));
  return withPaid(service, order, { ...order, fees: rows, tip_total, grand_total: grand_total! });
}

type PricedTotals = Pick<Order, 'subtotal' | 'discount_total' | 'grand_total' | 'included_tax_total'> & Partial<Order>;

function withPaid(service: Service, order: OrderRow, bill: PricedTotals): Partial<Order> {
  const valid = order.payments.filter(({ status }) => status !== 'refunded');
  const paid_total = money(sum(valid.map(({ amount, points_amount }) => amount + (points_amount ?? 0))));
  // One that comes to nothing stays open until somebody says that it was given away.
  const isPaid = valid.length > 0 && paid_total + 0.009 >= bill.grand_total;
  const status = isPaid ? paidStatus(service, order) : paid_total > 0 ? 'partially_paid' : order.status;
  const closed = isPaid && { closed_time: order.closed_time ?? service.now() };
  const cogs_total = money(sum(order.lines.map(({ unit_cogs = 0, quantity }) => unit_cogs * quantity)));
  const net_sales = money(bill.subtotal - bill.discount_total - Number(bill.included_tax_total ?? 0));
  const gross_profit = money(net_sales - cogs_total);
  return {
    ...bill,
    member_birthday_today: isBirthday(service, order),
    ...cardBenefit(service, order),
    cogs_total,
    net_sales,
    gross_profit,
    gross_margin_percent: net_sales > 0 ? Math.round((gross_profit / net_sales) * 1000) / 10 : 0,
    paid_total,
    outstanding: money(Math.max(0, bill.grand_total - paid_total)),
    status,
    ...closed,
  };
}

/** The register greets members on their birthday, as its outlet's calendar has it. */
function isBirthday({ records, now }: Service, { member_id, store_id }: OrderRow): boolean {
  const born = records.get<Member & Row>('members', Number(member_id ?? 0))?.date_of_birth;
  const { timezone = DEFAULT_TIME_ZONE } = records.get<Store & Row>('stores', store_id) ?? {};
  return !!born && born.slice(5, 10) === wallClock(now(), timezone).slice(5, 10);
}

/** What the member's card does to the prices. */
function cardBenefit(service: Service, order: OrderRow): Partial<Order> {
  const { discount_type, discount_percent } = order.member_id ? benefitOn(service, order) : {};
  return { member_card_discount_type: discount_type, member_card_discount_percent: discount_percent };
}

/** What is paid counts alike everywhere; the outlet says which of it is also completed at once. */
export function paidStatus({ records }: Service, order: OrderRow): Order['status'] {
  const { behavior = {} } = records.get<Row & Partial<CashierProfile>>('cashier-profiles', order.store_id) ?? {};
  const type = records.get<SalesType & Row>('sales-types', Number(order.sales_type_id ?? 0));
  return order.status === 'completed' || checksOutByItself(order, type, behavior) ? 'completed' : 'paid';
}

/** A new order, still without its lines. */
export function headerOf(service: Service, payload: OrderPayload, { user }: Account): Fields {
  const { records } = service;
  const { lines: _lines, _offline: stamp, table_id, member_id, ...asked } = payload;
  const outlet = records.get<Store & Row>('stores', payload.store_id)!;
  const table = records.get<Table & Row>('tables', Number(table_id ?? 0));
  // What a tablet sold without a network belongs to the day on which it did.
  const taken = Math.min(stamp?.captured_at ?? service.now(), service.now());
  return {
    ...asked,
    company_id: outlet.company_id,
    order_number: nextOrderNumber(service, outlet, taken),
    business_date: businessDate(taken, outlet),
    status: 'confirmed',
    kitchen_status: 'pending',
    ...(payload.delivery?.address && { delivery_status: 'pending' }),
    sales_type_name: records.get('sales-types', payload.sales_type_id ?? 0)?.name ?? '',
    table_id: table?.id ?? null,
    table_name: table?.name ?? '',
    table_ids: table ? [table.id] : [],
    table_names: table ? [table.name] : [],
    member_id: member_id ? Number(member_id) : null,
    member_name: records.get('members', Number(member_id ?? 0))?.name ?? '',
    assigned_staff_id: user.id,
    operator_id: user.id,
    staff_id: user.id,
    staff_name: user.name,
    lines: [],
    payments: [],
    promotions: [],
    offline_client_id: stamp?.client_id,
    offline_device_id: stamp?.device_id,
    offline_captured_at: stamp?.captured_at,
    ...(stamp?.local_first && { local_order_number: localOrderNumber(stamp.client_id) }),
  };
}

/** The demo business ends its days below 300. */
function nextOrderNumber({ values }: Service, outlet: Store, time: number): string {
  const key = `${outlet.id} ${dayOfOrder(outlet, time)}`;
  const count = (values.get<number>('order-count', key) ?? 300) + 1;
  values.set('order-count', key, count);
  return orderNumber(outlet, time, count);
}

const sum = (amounts: number[]): number => amounts.reduce((total, amount) => total + amount, 0);
