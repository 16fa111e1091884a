/*
 * Reads what can be given to a member and books the gifts themselves. The read route lists active
 * coupons that have not run out, with the number this member may still get, beside the member's
 * active claims. The post route checks the right, then finds the member and the outlet, and hands
 * the whole booking to bookOnce under the request_id. Both routes count with remainingFor, so the
 * number shown and the limit enforced follow the same calculation.
 */
import { requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import { momentOf } from '../../device-work';
import { bookOnce, bookPoints, refusal } from '../../member-book';
import { type CouponRow, couponsLeft, takenOf } from '../../redeemed-codes';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { memberOf } from './own-member';

/** Of coupons without a limit. */
const PLENTY = 999;

/** Points and coupons that registers give to members. */
export const memberGifts: Family = service => {
  const { records, now } = service;
  return newRoutes()
    .get('/api/members/:id{\\d+}/gifts', c => {
      requireRight(c.var.account, 'members', 'read');
      const store = requireStore(c.var.account, queryOf(c).store_id);
      const member = memberOf(service, c);
      const coupons = records
        .list<CouponRow>('coupons', { company: member.company_id!, store, where: { active: true } })
        .filter(({ valid_to }) => !valid_to || valid_to > now())
        .map(coupon => ({
          id: coupon.id,
          name: coupon.name,
          remaining: remainingFor(service, coupon, member.id),
          data: coupon,
        }));
      return { data: { coupons, claims: claimsOf(service, member.id) } };
    })
    .post('/api/members/:id{-?\\d+}/gifts', async c => {
      requireRight(c.var.account, 'members', 'update');
      const { type, points, quantity, coupon_id, reason, request_id, store_id } = await bodyFields(c);
      const { id, company_id } = memberOf(service, c);
      const store = requireStore(c.var.account, store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
      const by = { store_id: store, created_by: c.var.account.user.id, occurred_at: momentOf(service, c) };
      const data = bookOnce(service, request_id, () => {
        if (type === 'points') {
          // The comparison is negated so that NaN is refused too: a missing value or "abc" fails
          // here just as 0 and -5 do.
          if (!(Number(points) > 0)) throw refusal('POINTS', 'Enter how many points to give.');
          bookPoints(service, id, Number(points), { transaction_type: 'gift', reference: reason, ...by });
        } else {
          const coupon = records.get<CouponRow>('coupons', Number(coupon_id));
          const count = Number(quantity);
          // With 3 left, a count of 3 passes and 4 is refused. A missing quantity becomes NaN,
          // which fails the test for more than 0.
          if (!coupon?.active || !(count > 0) || count > remainingFor(service, coupon, id))
            throw refusal('COUPON', 'There are not so many of these coupons left for this member.');
          // Each coupon gets its own claim row, so 2 coupons make two rows, while taken_count is
          // raised once afterwards by the full count.
          for (let given = 0; given < count; given++)
            records.create('coupon-claims', { ...by, company_id, member_id: id, coupon_id, reason, status: 'active' });
          records.change('coupons', coupon, { taken_count: takenOf(coupon) + count });
        }
        return { type, points: Number(points ?? 0), quantity: Number(quantity ?? 0) };
      });
      return { data };
    });
};

function claimsOf({ records }: Service, member_id: number): Row[] {
  return records.list('coupon-claims', { where: { member_id, status: 'active' } });
}

function remainingFor(service: Service, coupon: CouponRow, member: number): number {
  // The cap holds for limited coupons as well: with 5000 left this gives 999, which is then also
  // the most that one gift can hold.
  return Math.min(PLENTY, couponsLeft(service, coupon, member));
}
