/*
 * Gathers the coupon form, its tables and its texts in one object on globalThis, for scripts that
 * do not import them.
 */
import { form } from './coupon-form';
import { mount } from './coupon-form-mount';
import { emptyState, table } from './coupon-tables';
import { copy } from './coupon-texts';
import { voucherTable } from './voucher-table';

const couponReference = { form, mount, table, copy, voucherTable, emptyState };
globalThis.NalvoCouponReference = couponReference;

declare global {
  // It takes `var` to give globalThis a typed property; let and const would not.
  var NalvoCouponReference: typeof couponReference | undefined;
}
