/*
 * Decides whether a bill may redeem voucher and coupon codes, and keeps their usage counts as
 * bills are paid, reopened or deleted. Redeeming looks a code up for the bill's company and
 * outlet, checks its rules and returns the offers without storing anything. Until payment a code
 * is held merely by standing on an open bill, so the limit checks add what other open bills carry
 * to the stored counts. useCodes turns that hold into counts and used claims, returnCodes reverses
 * this, and forgetCodes also erases the claims that a deleted bill had created. Refusals are
 * thrown, so a returned result has passed the checks.
 */
import { sum } from '../../src/shared/money/money';
import { isOpenAt } from '../../src/shared/prices/running-promotions';
import type { AppliedOffer, Coupon, Order, Store, Voucher } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE, wallClock } from '../../src/shared/time/wall-clock';
import { type OrderRow, totalsOf } from './bills';
import { covers, type RedeemedCoupon } from './coupon-discount';
import type { Row } from './demo/demo-business';
import { benefitOn } from './outlet-members';
import type { Service } from './service';
import { ServiceError } from './service-error';

export type CouponRow = Coupon & Row;
type VoucherRow = Voucher & Row;

/** A coupon that somebody has taken. */
export interface Claim extends Row {
  coupon_id: number;
  /**
   * Null when the bill had no member. No later bill can then find the claim by its guest.
   */
  member_id: number | null;
  /**
   * An active claim is taken but not yet used; it counts towards the coupon's limits all the same.
   */
  status: 'active' | 'used';
  /** The bill that redeemed it. */
  order_id?: number | null;
  /** The bill whose payment took it as well. */
  taken_with_order?: number;
}

interface CountedOffer extends AppliedOffer {
  /**
   * A missing quantity counts as 1 wherever these offers are added up.
   */
  quantity?: number;
}

const DAY = 86_400_000;
/**
 * Says that the limit isn't reached by stored use alone, so the code may come free when another
 * bill drops it.
 */
const HELD = 'This code is on another open bill.';

/**
 * The return type never lets the compiler treat what was checked as present on the lines after a
 * refusal.
 */
function refuse(reason: string): never {
  throw new ServiceError(422, 'OFFER', reason);
}

/** The voucher of this code, if the bill may redeem it so often. */
export function redeemVoucher(service: Service, order: OrderRow, code: string, quantity: number): AppliedOffer[] {
  const voucher = byCode<VoucherRow>(service, 'vouchers', order, code);
  // Number.isInteger also turns away NaN and fractions, so the comparisons with the limits below
  // work on whole numbers from 1 up.
  if (!voucher || !Number.isInteger(quantity) || quantity < 1) refuse('This code is not valid here.');
  requireTime(voucher, service.now());
  if (!voucher.enabled) refuse('This code is switched off.');
  // Stored use is checked before open bills are counted, so that a code that is really used up
  // doesn't get the message about another bill.
  if (quantity > unusedOf(voucher)) refuse('This code is used up.');
  if (quantity > leftFor(service, order, voucher)) refuse(HELD);
  // The same voucher may be redeemed again, which is how its quantity changes; a different one is
  // refused. The returned list has this voucher alone.
  if (hasOther(order, voucher)) refuse('The bill has another voucher already.');
  return [{ ...voucher, quantity, discount_amount: 0 } as AppliedOffer];
}

/** The vouchers that a bill may redeem, and how often. */
export function vouchersFor(service: Service, order: OrderRow): (VoucherRow & { max_quantity: number })[] {
  const { company_id: company, store_id: store } = order;
  const now = service.now();
  // A voucher without a start passes, since null or undefined is never greater than now. The cap
  // of 99 also turns the infinity of an unlimited voucher into a finite number.
  return service.records
    .list<VoucherRow>('vouchers', { company, store })
    .filter(({ enabled, valid_from, valid_to }) => enabled && !(valid_from! > now) && !(valid_to && valid_to < now))
    .filter(voucher => !hasOther(order, voucher))
    .map(voucher => ({ ...voucher, max_quantity: Math.min(99, leftFor(service, order, voucher)) }))
    .filter(({ max_quantity }) => max_quantity > 0);
}

function hasOther({ vouchers = [] }: OrderRow, { id }: VoucherRow): boolean {
  return vouchers.some(other => other.id !== id);
}

function unusedOf({ usage_limit, used_count }: VoucherRow): number {
  return usage_limit == null ? Number.POSITIVE_INFINITY : usage_limit - Number(used_count ?? 0);
}

/**
 * What is left after stored use and other open bills; this bill's own quantity isn't subtracted.
 * With a limit of 10, 4 used and 2 on another bill, 10 - 4 - 2 = 4 are left.
 */
function leftFor(service: Service, order: OrderRow, voucher: VoucherRow): number {
  if (voucher.usage_limit == null) return Number.POSITIVE_INFINITY;
  const others = otherBills(service, order, 'vouchers[].id', voucher.id);
  // The bills found may carry further vouchers too, so their lists are filtered again by id before
  // the quantities are added.
  const held = others.flatMap(({ vouchers }) => vouchers as CountedOffer[]).filter(({ id }) => id === voucher.id);
  return unusedOf(voucher) - sum(held.map(({ quantity = 1 }) => quantity));
}

/** The bill's coupons and those of these codes, if it may redeem them all. Guests redeem what is theirs. */
export function redeemCoupons(service: Service, order: OrderRow, codes: string, guest?: number): RedeemedCoupon[] {
  const names = codesIn(codes);
  const coupons = names.map(code => {
    const coupon = byCode<CouponRow>(service, 'coupons', order, code);
    if (!coupon) refuse('This code is not valid here.');
    // A named guest is judged by their own claims, otherwise the bill's member is. 0 stands for
    // nobody, and then no claim and no limit per member applies.
    judge(service, order, coupon, guest ?? Number(order.member_id ?? 0));
    return { ...coupon, coupon_id: coupon.id, discount_amount: 0, ...(guest && { member_id: guest }) };
  });
  if (!coupons.length) refuse('This code is not valid here.');
  const known = (order.coupons ?? []) as RedeemedCoupon[];
  // A code typed again replaces its earlier entry, so it neither stands on the bill twice nor
  // counts as a second coupon in the check below.
  const all = [...known.filter(({ code }) => !names.includes(code.toUpperCase())), ...coupons];
  // Each coupon must allow company, also those that were on the bill before. A single coupon needs
  // no such permission.
  if (all.length > 1 && all.some(({ combine_coupons }) => !combine_coupons))
    refuse('These coupons cannot be combined.');
  return all;
}

export function codesIn(typed: string): string[] {
  // Blank pieces vanish because flatMap flattens the empty array away, and the set drops repeats:
  // " ab1, AB1,,x" gives AB1 and X.
  return [...new Set(typed.split(',').flatMap(code => code.trim().toUpperCase() || []))];
}

/** Open bills hold their codes: they count as soon as they are redeemed, not only when the bill is paid. */
function otherBills(
  { records }: Service,
  { id, company_id }: Partial<OrderRow>,
  offer: 'vouchers[].id' | 'coupons[].coupon_id',
  offered: number,
): OrderRow[] {
  const open = records.list<OrderRow>('orders', {
    company: company_id,
    where: { closed_time: null, [offer]: offered },
  });
  // couponsLeft passes no bill id, so nothing is left out there and each open bill found counts.
  return open.filter(bill => bill.id !== id);
}

/** A bill can have coupons of several guests. Others are its own member's. */
export function redeemerOf({ coupons, member_id }: OrderRow, coupon: number): number {
  // The member noted on the coupon goes before the bill's member. Without either the result is 0,
  // which callers treat as nobody.
  const redeemed = (coupons as RedeemedCoupon[] | undefined)?.find(({ coupon_id }) => coupon_id === coupon);
  return Number(redeemed?.member_id ?? member_id ?? 0);
}

function byCode<Offer extends Row & { code: string }>(
  { records }: Service,
  type: string,
  { company_id, store_id }: OrderRow,
  code: string,
): Offer | undefined {
  const typed = code.trim().toUpperCase();
  const named = records.list<Offer>(type, {
    company: company_id,
    store: store_id,
    search: { text: typed, in: ['code'] },
  });
  // The search just narrows the list; this comparison of the whole code decides, whatever case it
  // was stored in.
  return named.find(offer => offer.code.toUpperCase() === typed);
}

/**
 * Both ends are inclusive: a code still works at exactly valid_from and valid_to. A missing end
 * sets no limit on that side.
 */
function requireTime({ valid_from, valid_to }: Pick<Coupon, 'valid_from' | 'valid_to'>, now: number): void {
  if (valid_from && valid_from > now) refuse('This code is not valid yet.');
  if (valid_to && valid_to < now) refuse('This code has expired.');
}

function judge(service: Service, order: OrderRow, coupon: CouponRow, member: number): void {
  const { records, now } = service;
  if (!coupon.active) refuse('This code is switched off.');
  // A coupon that runs from its claim has no common period; requireLeft measures its age by the
  // member's claim instead.
  if (coupon.validity_type !== 'after_claim') requireTime(coupon, now());
  const { timezone } = records.get<Store & Row>('stores', order.store_id)!;
  const clock = wallClock(now(), timezone || DEFAULT_TIME_ZONE);
  const { start_time = '00:00', end_time = '23:59' } = coupon;
  // Asking with the whole day as opening hours leaves the other conditions, such as the day, to
  // decide, which gives a fitting message. A window that starts later than it ends skips this, and
  // the next check alone decides.
  if (!isOpenAt({ ...coupon, start_time: '00:00', end_time: '23:59' }, clock) && start_time <= end_time)
    refuse('This coupon is not valid on this day.');
  if (!isOpenAt(coupon, clock)) refuse(`This coupon is only valid from ${start_time} to ${end_time}.`);

  if (order.channel === 'delivery' ? !coupon.applies_delivery : !coupon.applies_outlet)
    refuse('This coupon is not for orders of this kind.');
  const minimum = coupon.minimum_spend ?? 0;
  if (order.subtotal < minimum) refuse(`This coupon needs a bill of Rp${minimum.toLocaleString('id-ID')} or more.`);
  if (coupon.scope === 'item' && !order.lines.some(line => covers(coupon, line)))
    refuse('The bill has none of the items of this coupon.');
  // Comes last, so messages about limits appear only when the coupon itself suits the bill.
  requireLeft(service, order, coupon, member);
}

/** A bill's coupons are its member's, also one who was chosen after them. */
export function requireCouponsLeft(service: Service, order: OrderRow): void {
  for (const { coupon_id } of order.coupons ?? []) {
    const coupon = service.records.get<CouponRow>('coupons', coupon_id ?? 0);
    if (coupon) requireLeft(service, order, coupon, redeemerOf(order, coupon.id));
  }
}

/** Whoever has not taken the coupon yet takes it at the register. */
function requireLeft(service: Service, order: OrderRow, coupon: CouponRow, member: number): void {
  const { validity_type, claim_valid_days = 1, publish_limit, max_per_user } = coupon;
  const claims = claimsOf(service, coupon.id);
  // returnCodes leaves the bill's id on a member's claim, so a reopened bill still has its claim
  // here and needs no new one.
  if (claims.some(({ order_id }) => order_id === order.id)) return;
  const { free, takers } = takersOn(otherBills(service, order, 'coupons[].coupon_id', coupon.id), coupon, claims);
  // These claims are the member's own and not needed by other open bills. For member 0 the list
  // stays empty.
  const active = free.filter(claim => member && claim.member_id === member);
  // A claim from after_claim must be younger than this. With claim_valid_days of 2, one made 47
  // hours ago still counts and one made 48 hours ago doesn't.
  const begun = service.now() - claim_valid_days * DAY;
  if (active.some(claim => validity_type !== 'after_claim' || Number(claim.create_time) > begun)) return;
  if (active.length) refuse('This code has expired.');
  // Used claims count here as well as active ones, because max_per_user limits how often a member
  // takes the coupon.
  const own = claims.filter(claim => member && claim.member_id === member);
  const isUsed = own.every(({ status }) => status === 'used');
  // With max_per_user of 2, one used claim and one other open bill that needs a new claim, 1 + 1
  // reaches the limit. Stored claims alone don't, so the message is HELD.
  if (member && max_per_user && own.length + takers.filter(taker => taker === member).length >= max_per_user)
    refuse(isUsed && own.length >= max_per_user ? 'This member has used this coupon already.' : HELD);
  // The limit counts coupons taken, not used. With a limit of 10, 9 taken and one taker on an open
  // bill, nothing is left for this bill.
  if (publish_limit && takenOf(coupon) + takers.length >= publish_limit)
    refuse(takenOf(coupon) >= publish_limit ? 'This code is used up.' : HELD);
}

/** Each open bill will use up what its member has taken; the rest, by member, take a new one. */
function takersOn(bills: OrderRow[], { id }: CouponRow, claims: Claim[]): { free: Claim[]; takers: number[] } {
  const free = claims.filter(({ status }) => status === 'active');
  const takers = bills.flatMap(bill => {
    const redeemer = redeemerOf(bill, id);
    const own = free.findIndex(claim => claim.order_id === bill.id || (redeemer && claim.member_id === redeemer));
    // Removing the claim keeps it from serving two bills. If member 7 has one active claim and two
    // open bills, the first consumes it and the second adds 7 to the takers.
    if (own >= 0) free.splice(own, 1);
    // Bills without a member add 0, which counts towards publish_limit but matches no member.
    return own >= 0 ? [] : redeemer;
  });
  return { free, takers };
}

/** How many of a coupon can still be taken, by this member if one is named. What open bills redeem is gone. */
export function couponsLeft(service: Service, coupon: CouponRow, member?: number): number {
  const { id, company_id, publish_limit, max_per_user } = coupon;
  const claims = claimsOf(service, id);
  const { takers } = takersOn(
    otherBills(service, { company_id: company_id! }, 'coupons[].coupon_id', id),
    coupon,
    claims,
  );
  // A coupon without a limit yields infinity, which callers get back if no limit per member
  // applies either. With 100 published, 40 taken and 2 takers, 58 are left.
  const published = publish_limit ? publish_limit - takenOf(coupon) - takers.length : Number.POSITIVE_INFINITY;
  const own =
    claims.filter(claim => claim.member_id === member).length + takers.filter(taker => taker === member).length;
  return Math.max(0, Math.min(published, member && max_per_user ? max_per_user - own : Number.POSITIVE_INFINITY));
}

function claimsOf({ records }: Service, coupon_id: number): Claim[] {
  return records.list<Claim>('coupon-claims', { where: { coupon_id } });
}

export function takenOf({ taken_count, claimed_count }: Coupon): number {
  // A taken_count of 0 is kept; claimed_count is read only where taken_count is missing.
  return taken_count ?? claimed_count ?? 0;
}

type Discounted = Pick<Order, 'manual_discount_percent' | 'checkout_adjustments' | 'vouchers' | 'member_id' | 'lines'> &
  Pick<OrderRow, 'without_card_of'>;

/** Some coupons tolerate no other discount, whichever came first. The office isn't asked that of those for items. */
export function requireCombining(service: Service, order: Discounted & Pick<Order, 'coupons' | 'store_id'>): void {
  const coupons = (order.coupons ?? []) as unknown as RedeemedCoupon[];
  // A bill without coupons passes here too, before the member's benefit is looked up.
  if (coupons.every(({ scope, combine_discounts }) => scope === 'item' || combine_discounts)) return;
  const benefit = benefitOn(service, order);
  const others = [
    order.manual_discount_percent,
    order.checkout_adjustments?.whole_discount_fixed,
    order.vouchers?.length,
    benefit.discount_type === 'percentage',
    order.lines.some(line => line.manual_discount_percent),
  ];
  // Zero amounts and an empty voucher list count as no discount, as they are falsy.
  if (others.some(Boolean)) refuse('This coupon cannot be combined with other discounts.');
}

/** A bill may lose its promotions to a coupon, but not more than the coupon brings. */
export function requireWorth(service: Service, order: OrderRow, changes: Partial<Order>): void {
  // The totals are worked out with the changes applied. Promotions that remain beside a coupon
  // worth 0 mean that the coupon lost to them.
  const { coupons = [], promotions = [] } = totalsOf(service, { ...order, ...changes } as OrderRow);
  if (promotions.length && coupons.some(({ discount_amount }) => !discount_amount))
    refuse('This coupon cannot be combined with the promotion on the bill, which takes off more.');
}

/** A bill that is paid uses up its codes. */
export function useCodes(service: Service, order: OrderRow): void {
  const { records } = service;
  const { id: order_id, company_id, store_id } = order;
  countVouchers(service, order, 1);
  for (const { coupon_id, discount_amount } of order.coupons ?? []) {
    const coupon = records.get<CouponRow>('coupons', coupon_id ?? 0);
    // One that took nothing off is for another time.
    if (!coupon || !discount_amount) continue;
    const member_id = redeemerOf(order, coupon.id) || null;
    const claims = claimsOf(service, coupon.id);
    // The bill's own claim goes first, so that paying a reopened bill again reuses it. Otherwise
    // any active claim of the member serves.
    const own =
      claims.find(claim => claim.order_id === order_id) ??
      claims.find(claim => member_id && claim.member_id === member_id && claim.status === 'active');
    const taken = { company_id, store_id, member_id, coupon_id: coupon.id, taken_with_order: order_id };
    const claim = own ?? records.create('coupon-claims', taken);
    records.change('coupon-claims', claim, { status: 'used', order_id });
    // Only a new claim raises taken_count, while used_count rises either way. From 5 taken and 3
    // used, a member's existing claim leads to 5 and 4, a new one to 6 and 4.
    const taken_count = takenOf(coupon) + (own ? 0 : 1);
    records.change('coupons', coupon, { taken_count, used_count: (coupon.used_count ?? 0) + 1 });
  }
}

/** One that is open again, or cancelled, gives them back. */
export function returnCodes(service: Service, order: OrderRow): void {
  // closed_time is the sign that the codes were counted, so call this while the bill still has it.
  // For an open bill nothing happens.
  if (!order.closed_time) return;
  const { records } = service;
  countVouchers(service, order, -1);
  for (const claim of records.list<Claim>('coupon-claims', { where: { order_id: order.id, status: 'used' } })) {
    // The claim keeps its order_id, and taken_count stays as it is, because the member still has
    // the coupon.
    records.change('coupon-claims', claim, { status: 'active' });
    const coupon = records.get<CouponRow>('coupons', claim.coupon_id);
    if (coupon) records.change('coupons', coupon, { used_count: Math.max(0, (coupon.used_count ?? 0) - 1) });
    // Nobody could use it: its guest is unknown.
    if (!claim.member_id) forgetClaim(service, claim);
  }
}

function forgetClaim({ records }: Service, claim: Claim): void {
  records.erase('coupon-claims', claim);
  const coupon = records.get<CouponRow>('coupons', claim.coupon_id);
  // Reads the coupon afresh, so the used_count that returnCodes has just written isn't involved.
  // The count stops at 0.
  if (coupon) records.change('coupons', coupon, { taken_count: Math.max(0, takenOf(coupon) - 1) });
}

/** One that is deleted was never there: the coupons that it took go too, others are free again. */
export function forgetCodes(service: Service, order: OrderRow): void {
  const { records } = service;
  // Only a payment uses codes up; one that went back has returned them.
  if (order.payments.some(({ status }) => status !== 'refunded')) returnCodes(service, order);
  // This list is read after returnCodes, so claims without a member that it erased aren't
  // forgotten twice.
  for (const claim of records.list<Claim>('coupon-claims', { where: { order_id: order.id } })) {
    if (claim.taken_with_order === order.id) forgetClaim(service, claim);
    else records.change('coupon-claims', claim, { order_id: null });
  }
}

function countVouchers({ records }: Service, { vouchers = [] }: OrderRow, direction: 1 | -1): void {
  for (const { id, quantity = 1 } of vouchers as CountedOffer[]) {
    const voucher = records.get<VoucherRow>('vouchers', id ?? 0);
    // Direction 1 adds the quantity and -1 takes it back: from 5 used, a returned quantity of 2
    // leaves 3.
    if (voucher) records.change('vouchers', voucher, { used_count: (voucher.used_count ?? 0) + direction * quantity });
  }
}
