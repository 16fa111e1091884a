/*
 * Works out which online coupons a guest sees at an outlet, with the guest's own standing on each,
 * and records a claim for a member. Claiming goes through that same list, so a coupon that isn't
 * listed can't be taken, and the flags set there decide whether a claim is new, a repeat or
 * refused. Claims are rows of their own in `coupon-claims`, while the coupon row carries a running
 * count of them.
 */
import { isOpenAt } from '../../../../../src/shared/prices/running-promotions';
import type { PublicCoupon, Store } from '../../../../../src/shared/records';
import { DEFAULT_TIME_ZONE, wallClock } from '../../../../../src/shared/time/wall-clock';
import type { OrderRow } from '../../../bills';
import type { Row } from '../../../demo/demo-business';
import type { MemberRow } from '../../../member-book';
import { type Claim, type CouponRow, couponsLeft, redeemerOf, takenOf } from '../../../redeemed-codes';
import type { Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';

const DAY = 86_400_000;

/** The coupons that guests can take here, and those that this one has. Their code names them. */
export function guestCoupons(service: Service, store: Store & Row, member: MemberRow | undefined): PublicCoupon[] {
  const { records, now } = service;
  const clock = wallClock(now(), store.timezone ?? DEFAULT_TIME_ZONE);
  const filter = { company: store.company_id!, store: store.id, where: { active: true } };
  return records
    .list<CouponRow>('coupons', filter)
    .filter(coupon => coupon.online_enabled && !coupon.cashier_only && isRunning(coupon, now()))
    .map(coupon => {
      // Somebody who isn't signed in has no claim, but still gets `can_claim` from what is left in
      // general.
      const has_active_claim = !!member && hasClaim(service, coupon, member);
      return {
        ...coupon,
        public_id: coupon.code,
        has_active_claim,
        can_claim: !has_active_claim && couponsLeft(service, coupon, member?.id) > 0,
        available_now: isOpenAt(coupon, clock),
      };
    });
}

/** Taken twice, such as after a lost reply, it is still one. */
export function claimCoupon(service: Service, store: Store & Row, member: MemberRow, code: string): void {
  const { records } = service;
  const offer = guestCoupons(service, store, member).find(({ public_id }) => public_id === code);
  const coupon = records.first<CouponRow>('coupons', { company: store.company_id!, store: store.id, where: { code } });
  if (!offer || !coupon) throw notFound('This coupon');
  if (offer.has_active_claim) return;
  if (!offer.can_claim) throw new ServiceError(409, 'COUPON_TAKEN', 'This coupon is no longer available for you.');
  // The claim row and the raised count belong together: one without the other would make
  // `taken_count` disagree with the claims that exist.
  records.together(() => {
    const of = { company_id: store.company_id, store_id: store.id, member_id: member.id, coupon_id: coupon.id };
    records.create('coupon-claims', { ...of, status: 'active' });
    records.change('coupons', coupon, { taken_count: takenOf(coupon) + 1 });
  });
}

/**
 * For `after_claim` the coupon's own dates aren't looked at, since the time runs from each claim.
 * Otherwise both ends count as inside, and a missing start or end leaves that side open.
 */
function isRunning({ validity_type, valid_from, valid_to }: CouponRow, now: number): boolean {
  return validity_type === 'after_claim' || ((valid_from ?? 0) <= now && (valid_to ?? now) >= now);
}

function claimsOf({ records }: Service, coupon: CouponRow, member: MemberRow): Claim[] {
  return records.list<Claim>('coupon-claims', { where: { member_id: member.id, coupon_id: coupon.id } });
}

function hasClaim(service: Service, coupon: CouponRow, member: MemberRow): boolean {
  const { validity_type, claim_valid_days = 1 } = coupon;
  // With `claim_valid_days` of 7, a claim must be younger than 7 × 86,400,000 = 604,800,000 ms.
  // Coupons with fixed dates use 0, so the age of the claim doesn't matter for them.
  const oldest = validity_type === 'after_claim' ? service.now() - claim_valid_days * DAY : 0;
  const active = claimsOf(service, coupon, member).filter(({ status }) => status === 'active');
  return active.some(({ create_time }) => Number(create_time) > oldest) && !isOnBill(service, coupon, member);
}

/** What an open bill has taken up can't go on another one. */
function isOnBill({ records }: Service, { id: coupon }: CouponRow, { id }: MemberRow): boolean {
  // Only orders without a closing time are asked for, so a closed bill doesn't count here. Another
  // member's open bill with the same coupon doesn't either, as the redeemer has to be this member.
  const open = records.list<OrderRow>('orders', { where: { closed_time: null, 'coupons[].coupon_id': coupon } });
  return open.some(order => redeemerOf(order, coupon) === id);
}
