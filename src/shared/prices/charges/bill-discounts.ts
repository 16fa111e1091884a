import { type Amount, money, readAmount } from '../../money/money';
import type { AfterChargeDiscount, DiscountRow, Order } from '../../records';

/** A stored bill; older ones lack fields. */
export type StoredBill = Partial<Order>;

export type DiscountStage = NonNullable<DiscountRow['calculation_order']>;

export function discountBreakdown(bill: StoredBill): DiscountRow[] {
  if (Array.isArray(bill.discount_breakdown)) return bill.discount_breakdown;
  try {
    const rows: unknown = JSON.parse(bill.discount_breakdown_json ?? '[]');
    return Array.isArray(rows) ? rows : [];
  } catch {
    return [];
  }
}

/** The bill's discounts that also cover charges. */
export function afterChargeSnapshot(bill: StoredBill): AfterChargeDiscount[] {
  return discountBreakdown(bill).flatMap(row => row.after_charge_discounts ?? []);
}

/** Whether discounts came before or after taxes and fees; null when the bill doesn't tell. */
export function discountStage(bill: StoredBill): DiscountStage | null {
  const stage = discountBreakdown(bill).find(row => row.calculation_order)?.calculation_order;
  if (stage === 'before_tax_and_fees' || stage === 'after_tax_and_fees') return stage;
  return afterChargeSnapshot(bill).length ? 'after_tax_and_fees' : null;
}

/** What a discount took off the charges of one line. */
export function lineChargeDiscount(discount: Partial<AfterChargeDiscount>, line: number): number {
  const shares: unknown[] = discount.charge_allocations ?? [];
  const share = shares.find((share, position) => (isRecord(share) ? Number(share.index) : position) === line);
  return readAmount(isRecord(share) ? share.amount : (share as Amount));
}

function isRecord(share: unknown): share is { index: Amount; amount: Amount } {
  return typeof share === 'object' && share !== null;
}

/** Without tax and charges. Discounts that also cover charges can take it below zero. */
export function netSales(bill: StoredBill): number {
  const net = money(readAmount(bill.subtotal) - readAmount(bill.discount_total) - readAmount(bill.included_tax_total));
  return discountStage(bill) === 'after_tax_and_fees' ? net : Math.max(0, net);
}

type DiscountRecords = Partial<Pick<Order, 'promotions' | 'vouchers' | 'coupons'>>;

/** The bill's promotions, vouchers and coupons with what they now take off. */
export function discountRecords(
  bill: StoredBill,
  discounts: Pick<AfterChargeDiscount, 'source' | 'amount'>[],
): DiscountRecords {
  const updated = <Row extends { discount_amount: number }>(row: Row, ...sources: string[]): Row => {
    const discount = discounts.find(({ source }) => sources.includes(source));
    return discount ? { ...row, discount_amount: discount.amount } : row;
  };
  const { promotions, vouchers, coupons } = bill;
  return {
    ...(promotions && { promotions: promotions.map(row => updated(row, `promotion:${row.promotion_id ?? row.id}`)) }),
    ...(vouchers && { vouchers: vouchers.map(row => updated(row, 'voucher')) }),
    ...(coupons && { coupons: coupons.map(row => updated(row, 'coupon', `coupon:${row.coupon_id}`)) }),
  };
}
