import type { Coupon } from '../../shared/records';
import { framework } from '../../subsystems';

/** The service may keep part of a coupon's fields in a record of their own. */
type CouponRow = Coupon & { data?: Partial<Coupon> };

/** The outlet's coupons, order and item coupons alike. */
export async function readCoupons(force: boolean): Promise<Coupon[]> {
  const rows: CouponRow[] = await framework.couponRows(force);
  return rows.map(({ data, ...row }) => ({ ...data, ...row }));
}

/** The module that draws coupons and vouchers. */
export async function couponModule(): Promise<NonNullable<typeof globalThis.NalvoCouponReference>> {
  const name = 'NalvoCouponReference';
  const methods = ['form', 'mount', 'table', 'copy', 'voucherTable'];
  await framework.loadResourceEditorModule({ name, file: 'coupon-reference.js', css: 'coupon-reference.css', methods });
  return globalThis.NalvoCouponReference!;
}
