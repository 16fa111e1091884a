import { randomBytes } from 'node:crypto';
import type { Coupon } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import { refusal } from '../../member-book';
import { type CouponRow, takenOf } from '../../redeemed-codes';
import type { CollectionOf, KeptRow, Write } from '../../rows/collections';

/** Offers that members take by their code. */
export const coupons: CollectionOf<'coupons'> = {
  path: '/api/coupons',
  right: 'promotions',
  readable: true,
  required: ['name', 'code', 'discount_type'],
  shown: (service, rows) =>
    rows.map(coupon => ({
      ...coupon,
      issued_locked: takenOf(coupon) > 0,
      remaining_count: coupon.publish_limit ? Math.max(0, coupon.publish_limit - takenOf(coupon)) : null,
      campaign_status: statusOf(coupon, service.now()),
    })),
  written: keepRules,
};

/** Discounts with a name and an amount. Registers redeem them by a code, which nobody types in the office. */
export const vouchers: CollectionOf<'vouchers'> = {
  right: 'vouchers',
  required: ['name', 'value'],
  fields: { value: 'number', enabled: 'flag' },
  initial: { used_count: 0 },
  written({ service: { records }, row }) {
    requireDiscount(row);
    // Guests can type it too, so nobody may guess the next one.
    if (row && !row.code) records.change('vouchers', row, { code: `V${randomBytes(5).toString('hex').toUpperCase()}` });
  },
};

function statusOf({ active, valid_from, valid_to }: CouponRow, now: number): NonNullable<Coupon['campaign_status']> {
  if (valid_to && valid_to < now) return 'finished';
  if (!active) return 'paused';
  return valid_from && valid_from > now ? 'scheduled' : 'active';
}

/** Nothing is dearer with an offer, or costs less than nothing. */
export function requireDiscount(row: Row | undefined): void {
  if (!row) return;
  const most = row.discount_type === 'percentage' ? 100 : Number.POSITIVE_INFINITY;
  const value = Number(row.value ?? 0);
  if (!(value >= 0 && value <= most)) throw refusal('DISCOUNT', 'Enter a discount from 0, and at most 100%.');
}

/** What may change once somebody has taken the coupon. */
const OPEN = ['description', 'active', 'update_time'];

function keepRules({ service: { records }, row, before }: Write<KeptRow<'coupons'>>): void {
  if (!row) return;
  requireDiscount(row);
  const code = String(row.code).toUpperCase();
  const others = records.list('coupons', { company: row.company_id!, search: { text: code, in: ['code'] } });
  if (others.some(other => other.id !== row.id && String(other.code).toUpperCase() === code))
    throw refusal('COUPON_CODE', 'Another coupon has this code.');
  if (!before || !takenOf(before)) return;
  const isChanged = (name: keyof typeof row) => JSON.stringify(row[name]) !== JSON.stringify(before[name]);
  if ((Object.keys(row) as (keyof typeof row)[]).some(name => !OPEN.includes(name) && isChanged(name)))
    throw refusal('COUPON_LOCKED', 'Members have taken this coupon, so its rules stay. Copy it to make a new offer.');
}
