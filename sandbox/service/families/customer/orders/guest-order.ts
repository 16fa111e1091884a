/*
 * Checks what a guest's phone sends and builds the request that waits for a cashier. The name,
 * lines and contact come first, then the table, the opening rules, the dishes and their prices,
 * and for a delivery the payment, place and fee. The first check that fails throws a ServiceError,
 * so the caller gets a whole request or none. An order for an existing bill takes its channel from
 * that bill and skips the opening rules.
 */
import { distance, point } from '../../../../../src/shared/map/location-policy';
import { sum } from '../../../../../src/shared/money/money';
import { tablesOf } from '../../../../../src/shared/order-tables';
import { deliveryFee } from '../../../../../src/shared/prices/delivery-fee';
import type { Channel, OrderPayloadLine, Store, Table, TableGroup } from '../../../../../src/shared/records';
import type { SentTo } from '../../../../../src/shared/requests/service';
import type { OrderRow } from '../../../bills';
import { refuseBlocked } from '../../../blocked-contacts';
import type { Row } from '../../../demo/demo-business';
import type { GuestRequest } from '../../../live/guest-requests';
import type { MemberRow } from '../../../member-book';
import { unitPrice } from '../../../order-prices';
import type { Received } from '../../../routes';
import type { Service } from '../../../service';
import { ServiceError } from '../../../service-error';
import { isLocated } from '../delivery-locations';
import { guestCatalog } from '../menu/guest-catalog';
import { orderingRules } from '../menu/ordering-rules';
import { guestSalesType, guestSession, offersTips, tableOf } from '../menu/public-menu';
import { chosenDishes } from './chosen-dishes';
import { billAtTable } from './next-bill';

/** What a guest's phone sends. Only the names of what was typed are sure. */
export type AskedOrder = Omit<Received<Placing>, keyof Chosen> & Chosen;
type Placing = 'POST /api/public/store/{publicId}/orders';
/**
 * These fields have the types that the app itself sends, in place of the looser received ones.
 * That is a matter of types only, so the code below still checks them.
 */
type Chosen = Pick<SentTo<Placing>, 'channel' | 'lines' | 'delivery' | 'payment'>;

interface Guest {
  store: Store & Row;
  member: MemberRow | undefined;
  /** The bill that more items are for. */
  target: OrderRow | undefined;
  language?: string | undefined;
}

/** A guest's order as the register's inbox keeps it, once it is sure that it could be served. */
export function requestOf(service: Service, asked: AskedOrder, guest: Guest): Partial<GuestRequest> {
  const { store, member, target, language } = guest;
  // Makes a trimmed string of whatever came, so a missing field and one of spaces both read as
  // empty.
  const text = (name: keyof AskedOrder) => String(asked[name] ?? '').trim();
  // More items for a bill go by the channel of that bill, whatever the phone says now.
  const channel = target?.channel ?? asked.channel;
  const guest_name = text('guest_name');
  // The length counts after trimming: 80 characters pass and 81 don't.
  if (!guest_name || guest_name.length > 80)
    throw refusal(422, 'GUEST_NAME', 'Please enter your name before placing the order.');
  if (!Array.isArray(asked.lines) || !asked.lines.length) throw refusal(422, 'ORDER_EMPTY', 'An order needs items.');
  // A typed phone number goes before the member's own; the email can only be the member's.
  refuseBlocked(service, store.id, { phone: text('customer_phone') || member?.phone, email: member?.email });

  const scanned = tableOf(service, store, text('table_code'));
  // Who sits down with a bill that has no table yet takes it along; of tables with one bill, each guest keeps their own.
  const isTheirs = !target?.table_id || tablesOf(target).includes(Number(scanned?.id));
  // A scanned table counts for a new order, or for a dine-in bill that it belongs to or that has
  // no table yet. Otherwise the code is ignored and the bill keeps its place.
  const table = isTheirs && (!target || target.channel === 'dine_in') ? scanned : undefined;
  // A guest session seats somebody as well, even if no table was scanned.
  const isSeated = !!table || !!guestSession(service, store, text('guest_qr_token'));
  if (!target) requireOpen(service, store, channel, isSeated, table);
  const group = service.records.get<TableGroup & Row>('table-groups', table?.table_group_id ?? 0);
  // The menu can depend on the table, so without a usable scan it goes by the table of the bill.
  // The request's table_name makes the same choice.
  const seat = table ?? service.records.get<Table & Row>('tables', Number(target?.table_id ?? 0));
  // Looks among the outlet's records instead of the guest's menu, so that a dish which has left
  // the menu can still be named in the refusal.
  const nameOf = (type: string, id: number) =>
    service.records.first<Row & { name: string }>(type, { company: store.company_id!, store: store.id, ids: [id] })
      ?.name;
  // A new order at a table is meant for the bill that is there, if billAtTable finds one.
  const bill = target ?? (table && billAtTable(service, store.id, table.id));
  const dishesIn = (language?: string) =>
    chosenDishes(asked.lines, guestCatalog(service, store, { table: seat, group, member, language }), channel, nameOf);
  // The register has its own names for what the guest goes on reading in theirs.
  const read = language ? dishesIn(language).items : [];
  // Without a language the names are the register's. Both calls map the same asked lines, so a
  // place in one result fits the same place in the other.
  const { lines: chosen, items } = dishesIn();
  // What the price depends on besides the line: the outlet, channel, table, member and sales type.
  const order = {
    store_id: store.id,
    channel,
    table_id: table?.id ?? null,
    member_id: member?.id ?? null,
    sales_type_id: guestSalesType(service, store.id, channel)?.id ?? null,
  };
  // The guest pays what they were shown, however long the order waits for a cashier.
  const lines = chosen.map(line => ({ ...line, unit_price_override: unitPrice(service, line, order) }));
  // The fields of a delivery are spread in last. On other channels the condition is false, and
  // spreading that adds nothing.
  return {
    company_id: store.company_id,
    store_id: store.id,
    channel,
    guest_name,
    lines,
    items: items.map((item, place) => {
      // With no language chosen the list is empty, and the guest reads the register's names.
      const { name, details } = read[place] ?? item;
      return { ...item, read_as: { name, details } };
    }),
    table_id: Number(table?.id ?? target?.table_id ?? 0) || null,
    table_name: table?.name || target?.table_name || '',
    guest_count: Math.max(1, Math.trunc(Number(asked.guest_count)) || 1),
    member_id: member?.id ?? null,
    // Their party may have moved to another table before a cashier looks at it.
    target_order_id: bill?.id ?? null,
    tip_percent: offersTips(service, store) ? Math.min(100, Math.max(0, Number(asked.tip_percent) || 0)) : 0,
    voucher_code: text('voucher_code'),
    coupon_code: text('coupon_code'),
    ...(channel === 'delivery' && deliveryOf(service, asked, guest, lines)),
  };
}

/**
 * Refuses a new order that the outlet can't take now. The link between seat and channel is checked
 * first, then the rules of the one channel that was asked for.
 */
function requireOpen(service: Service, store: Store & Row, channel: Channel, isSeated: boolean, table?: Row): void {
  const { outlet, delivery, ...rules } = orderingRules(service, store, table);
  // Works both ways: dine-in needs a seat, and a guest with a seat can't order for pickup or
  // delivery.
  if (isSeated !== (channel === 'dine_in')) throw refusal(422, 'CHANNEL', 'Scan the code on your table again.');
  if (channel === 'dine_in' && !rules.dine_in_enabled)
    throw refusal(409, 'OUTLET_CLOSED', 'This table takes no orders by phone. Please order with our staff.');
  // Pickup needs all three: it is enabled, can be paid offline, and the outlet is open.
  if (channel === 'pickup' && !(rules.pickup_enabled && rules.pickup_offline_payment && outlet?.open_now))
    throw refusal(409, 'TAKEAWAY_CLOSED', 'Takeaway is closed now.');
  if (channel !== 'delivery') return;
  // Comes before the opening hours, so that an outlet which doesn't deliver isn't reported as
  // merely closed.
  if (!delivery?.active) throw refusal(409, 'DELIVERY_INACTIVE', 'This outlet does not deliver.');
  if (!delivery.open_now) throw refusal(409, 'DELIVERY_CLOSED', 'Delivery is closed now.');
}

/** A delivery is a member's, goes where the outlet delivers, and is paid when it is accepted. */
function deliveryOf(
  service: Service,
  { delivery, payment }: AskedOrder,
  { store, member, target }: Guest,
  lines: OrderPayloadLine[],
): Pick<GuestRequest, 'delivery' | 'payment'> {
  const { delivery: rules } = orderingRules(service, store);
  if (!member) throw refusal(401, 'MEMBER_AUTH_REQUIRED', 'Sign in for delivery');
  const isOwnCard = member.member_cards?.some(({ id }) => id === payment?.member_card_account_id);
  // Written as a negated comparison so that a missing or unreadable max_total fails too, as NaN >=
  // 0 is false. Points need no card; another method needs one of the member's own.
  if (!payment || !(payment.max_total >= 0) || !(payment.method === 'points' || isOwnCard))
    throw refusal(422, 'DELIVERY_PAYMENT', 'Choose how to pay for the delivery.');
  const { method, max_total, member_card_account_id } = payment;
  const paid = { payment: { method, max_total: Number(max_total), member_card_account_id } };
  // More items for a delivery need a payment, but the place, area, minimum and fee aren't gone
  // through again.
  if (target) return paid;

  const place = delivery && point(delivery.latitude, delivery.longitude);
  const outlet = rules?.outlet_location && point(rules.outlet_location.latitude, rules.outlet_location.longitude);
  // Both points must be readable before a distance can be taken, and the guest's location needs
  // its proof for this outlet.
  if (!place || !outlet || !isLocated(service, store.id, delivery.location_proof))
    throw refusal(422, 'DELIVERY_LOCATION', 'Allow location, adjust the pin and confirm it before placing delivery.');
  const distance_km = distance(outlet, place);
  // Exactly on the limit still counts as inside. Without an area the limit is 0, so a place at
  // some distance is refused.
  if (distance_km > Number(rules.area_km ?? 0))
    throw refusal(422, 'DELIVERY_AREA', `This address is outside the ${rules.area_km} KM delivery area.`);
  const extras = ({ toppings = [] }: OrderPayloadLine) => sum(toppings.map(({ price, quantity }) => price * quantity));
  // Toppings are counted per dish and then multiplied with it: a dish of 20,000 with 2 toppings of
  // 3,000, ordered twice, makes (20,000 + 6,000) × 2 = 52,000. The fee isn't part of this, so it
  // can't help to reach the minimum.
  const subtotal = sum(lines.map(line => (Number(line.unit_price_override) + extras(line)) * line.quantity));
  if (subtotal < Number(rules.minimum_order_amount ?? 0))
    throw refusal(422, 'DELIVERY_MINIMUM', 'This order is too small to be delivered.');
  // The contact fields are picked by name, so other things sent with the delivery, such as its
  // proof, don't get into the request.
  const { customer_name, customer_phone, address, province, city, postal_code } = delivery;
  const contact = { customer_name, customer_phone, address, province, city, postal_code };
  // The fee is worked out here from the outlet's rules, the distance and the current time in its
  // time zone, and isn't read from the phone.
  const delivery_fee = deliveryFee(rules, distance_km, service.now(), store.timezone);
  return { ...paid, delivery: { ...contact, ...place, distance_km, delivery_fee } };
}

/**
 * Narrows the status to the three that are used here, so a mistyped one fails to compile.
 */
function refusal(status: 401 | 409 | 422, code: string, message: string): ServiceError {
  return new ServiceError(status, code, message);
}
