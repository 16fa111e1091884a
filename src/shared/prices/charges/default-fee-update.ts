/*
 * Charges a placed, unpaid bill again by the preview's fees and returns the new rows and totals,
 * or null when nothing needs to change. Waived fees are dropped and the bill's custom fees added
 * before the charge engine runs; its amounts are then compared with those on the bill, fee by fee.
 * If they differ, discounts that also cover charges are reconciled first, since they decide the
 * net from which the grand total is built. Rows entered by hand are kept or filled in beside the
 * calculated ones.
 */
import { isUnpaidYet } from '../../bills';
import { money, readAmount } from '../../money/money';
import type { AppliedFee, ChargeFee, ChargePreview, FeeUpdate } from '../../records';
import { afterChargeSnapshot, type StoredBill } from './bill-discounts';
import { calculate } from './charge-engine';
import { type ReconciledDiscounts, reconcileAfterChargeDiscount } from './reconcile-discounts';
import { roundingAdjustment } from './rounding-rule';

/** A bill's charges by today's settings, when those differ from what a placed, unpaid bill was charged; else null. */
export function defaultFeeUpdate(bill: StoredBill, preview: ChargePreview | null | undefined): FeeUpdate | null {
  if (!preview || !isUnpaid(bill)) return null;
  const { excluded_fee_ids = [], custom_fees = [] } = bill.checkout_adjustments ?? {};
  const excluded = excluded_fee_ids.map(Number);
  // A table's surcharge has no id; it stays, and so does the tax on it.
  const fees = preview.fees.filter(fee => !excluded.includes(idOf(fee)));
  // Discounts that also cover charges come off after them, so the charges must be worked out on
  // undiscounted amounts.
  const discountsComeLast = afterChargeSnapshot(bill).length > 0;
  const charges = calculate({
    ...preview,
    fees: [...fees, ...custom_fees.map(customFee)],
    rules: discountsComeLast ? { ...preview.rules, tax_before_discount: true } : preview.rules,
  });
  // Fees without an id become 0 and drop out here; they are charged but can't be matched to a row
  // of the bill. With no ids left, the answer below is null.
  const ids = fees.map(idOf).filter(Boolean);
  if (ids.every(id => chargedFor(id, bill.fees) === chargedFor(id, charges.appliedFees))) return null;

  const deliveryFee = money(preview.deliveryFee);
  const manualFee = money(bill.manual_fee_total);
  const manualTip = money(bill.manual_tip_total);
  const reconciled = reconcileAfterChargeDiscount(bill, {
    lines: preview.lines,
    charges,
    deliveryFee,
    manualFee,
    manualTip,
  });
  // Without discounts on charges, net is the preview's own. `difference` is taken out so that it
  // doesn't end up in the update.
  const { net = readAmount(preview.net), difference, ...discounts }: Partial<ReconciledDiscounts> = reconciled ?? {};

  const fee_total = money(charges.feeTotal + deliveryFee + manualFee);
  const tip_total = money(charges.tipTotal + manualTip);
  // Adds only the tax that comes on top: tax contained in the prices is in net already, and
  // `taxTotal` would count it twice.
  const total = money(net + charges.taxAddedTotal + fee_total + tip_total);
  // When the preview doesn't round, the bill keeps its stored adjustment; otherwise a total of 110
  // rounded up to hundreds gives 90.
  const rounding_adjustment = preview.roundingEnabled
    ? roundingAdjustment(total, true, preview.roundingRule)
    : readAmount(bill.rounding_adjustment);
  return {
    fees: [...charges.appliedFees, ...manualRows(bill, deliveryFee, manualFee, manualTip)],
    lineTaxes: charges.lineTaxes,
    ...discounts,
    fee_total,
    tax_total: charges.taxTotal,
    included_tax_total: charges.includedTaxTotal,
    tip_total,
    rounding_adjustment,
    grand_total: money(total + rounding_adjustment),
  };
}

function isUnpaid(bill: StoredBill): boolean {
  // A payment in any other state doesn't stop the update.
  const hasPayment = bill.payments?.some(({ status }) => status === 'paid');
  return isUnpaidYet(bill) && bill.kitchen_status !== 'cancelled' && !hasPayment;
}

function customFee({ name, calculation, value }: Pick<ChargeFee, 'name' | 'calculation' | 'value'>): ChargeFee {
  return { id: null, name, calculation, value, fee_type: 'other', is_global: true, apply_scope: 'order' };
}

/** 0 for a fee without an id. */
function idOf(fee: Pick<ChargeFee, 'id'>): number {
  return Number(fee.id ?? 0);
}

function chargedFor(id: number, fees: AppliedFee[] = []): number {
  return money(fees.find(fee => Number(fee.fee_id) === id)?.amount);
}

/** The rows of charges that no fee of the outlet stands for: those of the bill, and those that it lacks. */
export function manualRows(
  bill: Pick<StoredBill, 'fees' | 'subtotal'>,
  deliveryFee: number,
  manualFee: number,
  manualTip: number,
): AppliedFee[] {
  const kept = (bill.fees ?? []).filter(isManualRow);
  // A kept row already stands for its charge, so another would show it twice. Either tip name
  // stands for the manual tip.
  const has = (...names: string[]) => kept.some(fee => names.includes(fee.fee_name));
  const row = (fee_name: string, fee_type: AppliedFee['fee_type'], amount: number): AppliedFee => ({
    fee_id: null,
    fee_name,
    fee_type,
    calculation: 'fixed',
    value: amount,
    base_amount: readAmount(bill.subtotal),
    quantity: 1,
    amount,
    item_bound: 0,
  });
  return [
    ...kept,
    ...(deliveryFee && !has('Delivery fee') ? [row('Delivery fee', 'other', deliveryFee)] : []),
    ...(manualFee && !has('Manual additional fee') ? [row('Manual additional fee', 'other', manualFee)] : []),
    ...(manualTip && !has('Manual tip', 'Cash change tip') ? [row('Manual tip', 'tip', manualTip)] : []),
  ];
}

/**
 * Rows are recognised by these exact names, which `manualRows` also writes. After a renaming, rows
 * stored under the old name would be dropped from the bill.
 */
const MANUAL = ['Delivery fee', 'Manual additional fee', 'Manual tip', 'Cash change tip'];

export function isManualRow({ fee_id, fee_name }: Pick<AppliedFee, 'fee_id' | 'fee_name'>): boolean {
  return !fee_id && MANUAL.includes(fee_name);
}
