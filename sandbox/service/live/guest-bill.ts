import { covers, money, sum } from '../../../src/shared/money/money';
import { pointValue } from '../../../src/shared/money/points';
import type { CheckoutAdjustment, OrderLine, OrderPayload, OrderPayloadLine, Store } from '../../../src/shared/records';
import type { Account } from '../accounts';
import { adjustBill } from '../bill-adjustments';
import { type OrderRow, totalsOf } from '../bills';
import type { Row } from '../demo/demo-business';
import { earnPoints } from '../earned-points';
import { guestCoupons } from '../families/customer/membership/guest-coupons';
import { guestSalesType } from '../families/customer/menu/public-menu';
import { billAtTable, joinedBill } from '../families/customer/orders/next-bill';
import { addLines, placeOrder } from '../families/orders/orders';
import { type MemberRow, pointRulesOf } from '../member-book';
import { discountOrder } from '../order-discounts';
import { isSwitchedOn } from '../outlet-settings';
import { takePayment, withPayment } from '../payments';
import { codesIn, useCodes } from '../redeemed-codes';
import { bookingAt } from '../reservations';
import type { Service } from '../service';
import { ServiceError } from '../service-error';
import { bookSale } from '../sold-stock';
import { markDishes, publicId } from './guest-dishes';
import type { GuestRequest, Reviewer } from './guest-requests';

/** Makes the bill of a guest's request, or adds to the one that is meant. A member's card or points pay at once. */
export function billOf(
  service: Service,
  request: GuestRequest,
  account: Reviewer,
): { order: OrderRow; line_ids: number[] } {
  const open = openBillOf(service, request);
  const known = open?.lines.map(({ id }) => id) ?? [];
  const asked =
    request.lines ?? request.items.map(({ item_id, quantity }) => ({ item_id, quantity }) as OrderPayloadLine);
  const lines = paysFirst(service, request) ? asked.map(line => ({ ...line, kitchen_hold: true })) : asked;
  const bill = open
    ? addLines(service, joined(service, open, request), lines)
    : newBill(service, request, lines, account);
  const added = bill.lines.filter(({ id }) => !known.includes(id));
  const line_ids = added.map(({ id }) => id);
  const marked = { ...bill, lines: markDishes(bill.lines, line_ids, request.id) };
  const order = pay(service, withExtras(service, marked, added, request), request, account, open);
  return { order, line_ids };
}

/** The kitchen waits until the bill is paid, where the office wants that of guests at their table. */
function paysFirst(service: Service, { store_id, channel }: GuestRequest): boolean {
  return channel === 'dine_in' && isSwitchedOn(service, store_id!, 'qr.pay_first', false);
}

/** The one that the guest meant, or that of the table. */
export function openBillOf(
  service: Service,
  { store_id, table_id, target_order_id }: GuestRequest,
): OrderRow | undefined {
  const target = service.records.get<OrderRow>('orders', target_order_id ?? 0);
  if (target && !target.closed_time) return target;
  return table_id ? billAtTable(service, store_id!, table_id) : undefined;
}

/** One of a party may have said how many they are after another had ordered just for themselves. */
function joined(service: Service, open: OrderRow, request: GuestRequest): OrderRow {
  const bill = seated(joinedBill(service, open, request.member_id), request);
  return { ...bill, guest_count: Math.max(Number(bill.guest_count ?? 1), request.guest_count) };
}

/** The table of whoever scanned its code since: the kitchen has to know it, also where the rest of a party has another bill. */
function seated(open: OrderRow, { table_id, table_name }: GuestRequest): OrderRow {
  if (open.table_id || !table_id || open.channel !== 'dine_in') return open;
  return { ...open, table_id, table_name, table_ids: [table_id], table_names: [table_name] };
}

function newBill(service: Service, request: GuestRequest, lines: OrderPayloadLine[], account: Reviewer): OrderRow {
  const { store_id, table_id, channel, guest_name, guest_count, member_id = null, delivery = null } = request;
  const type = guestSalesType(service, store_id!, channel);
  const payload = {
    store_id,
    table_id,
    channel,
    guest_count,
    member_id,
    delivery,
    lines,
    sales_type_id: type?.id ?? null,
    notes: table_id ? '' : guest_name,
    begun_by_guest: true,
    sales_source: channel === 'dine_in' ? 'qr_table' : 'online_store',
    reservation_id: table_id ? (bookingAt(service, store_id!, table_id)?.id ?? null) : null,
    kitchen_payment_required: paysFirst(service, request),
  };
  return placeOrder(service, payload as unknown as OrderPayload, account as Account);
}

/** The guest's tip is for what they have just ordered; codes are for the bill, and hold as they did when it was sent. */
function withExtras(service: Service, bill: OrderRow, added: OrderLine[], request: GuestRequest): OrderRow {
  const { tip_percent = 0, voucher_code, coupon_code } = request;
  const ordered = sum(added.map(({ unit_price, quantity }) => unit_price * quantity));
  // Their phone shows the prices that their card gives them.
  const { discounts } = discountOrder(service, { ...bill, coupons: [] }, added, request.create_time);
  const saved = discounts.find(({ kind }) => kind === 'member')?.amount ?? 0;
  const tip = money(((ordered - saved) * tip_percent) / 100);
  let order: OrderRow = { ...bill, manual_tip_total: money((bill.manual_tip_total ?? 0) + tip) };
  const codes: CheckoutAdjustment[] = [];
  if (voucher_code) codes.push({ action: 'voucher', code: voucher_code });
  if (coupon_code) codes.push({ action: 'coupon', code: coupon_code });
  requireNewCodes(bill, [voucher_code, coupon_code].join(','));
  const then = { ...service, now: () => request.create_time };
  if (coupon_code) requireOwnCoupons(then, request, coupon_code);
  for (const change of codes)
    order = { ...order, ...adjustBill(then, order, change, request.member_id ?? undefined) } as OrderRow;
  const totals = totalsOf(service, order);
  // Other guests may have paid already: nobody would give them the rest.
  if (codes.length && !covers(totals.grand_total!, totals.paid_total!))
    throw new ServiceError(422, 'OFFER', 'This code takes off more than is left to pay.');
  order.public_id ??= publicId();
  return service.records.change('orders', order, totals) as OrderRow;
}

/** What another guest of the table has redeemed stays theirs. */
function requireNewCodes({ vouchers = [], coupons = [] }: OrderRow, typed: string): void {
  const codes = codesIn(typed);
  if (([...vouchers, ...coupons] as { code?: string }[]).some(({ code }) => codes.includes(String(code).toUpperCase())))
    throw new ServiceError(422, 'OFFER', 'This code is on the bill already.');
}

/** Whoever types the code of another coupon may hold one that is for the cashier only. */
function requireOwnCoupons(service: Service, { store_id, member_id }: GuestRequest, typed: string): void {
  const store = service.records.get<Store & Row>('stores', store_id!)!;
  const member = service.records.get<MemberRow>('members', member_id ?? 0);
  // Of a member's that is used up, or on another bill, the bill itself says so. Others would redeem what its member has.
  const taken = guestCoupons(service, store, member).filter(row => row.has_active_claim || (member && !row.can_claim));
  const own = taken.map(({ code }) => code.toUpperCase());
  if (!codesIn(typed).every(code => own.includes(code)))
    throw new ServiceError(422, 'OFFER', 'Sign in and claim a coupon before using it online.');
}

/** Of an open bill, the guest pays what they have just added. */
function pay(
  service: Service,
  order: OrderRow,
  request: GuestRequest,
  account: Reviewer,
  open: OrderRow | undefined,
): OrderRow {
  if (!request.payment) return order;
  const { method, max_total, member_card_account_id } = request.payment;
  const added = (part: 'outstanding' | 'rounding_adjustment') =>
    money(Number(order[part] ?? 0) - Number(open?.[part] ?? 0));
  const due = added('outstanding');
  // Guests agree to a sum that nobody has rounded yet.
  if (money(due - added('rounding_adjustment')) > max_total)
    throw new ServiceError(409, 'PRICE_CHANGED', 'This order costs more than the guest has agreed to pay.');
  if (open && due <= 0) return order;
  const member_id = String(request.member_id);
  const points = money(due / (pointValue(pointRulesOf(service, order)) || Number.POSITIVE_INFINITY));
  const asked =
    method === 'points'
      ? { method_key: method, member_id, amount: 0, points_used: String(points) }
      : { method_key: method, member_id, amount: due, member_card_account_id: String(member_card_account_id) };
  const time = service.now();
  const payment = takePayment(service, order, asked, account as Account, time);
  const paid = { ...order, ...withPayment(order, payment), ...earnPoints(service, order, payment) };
  const saved = service.records.change('orders', paid, totalsOf(service, paid)) as OrderRow;
  if (saved.closed_time) useCodes(service, saved);
  bookSale(service, order, saved);
  return saved;
}
