/*
 * Works out again the discounts that also cover charges, once a bill's charges have changed. It
 * takes the discounts remembered on the bill, builds the new amount of charges per line, and
 * calculates each discount's part on charges afresh. In the breakdown the old parts are then
 * swapped for the new ones, and the total and net follow by the difference. Parts of a discount
 * that fall on the items themselves stay untouched.
 */
import { type Amount, money, readAmount, sum } from '../../money/money';
import type { ChargeLine, ChargeResult, DiscountRow } from '../../records';
import { afterChargeDiscounts } from './after-charge-discounts';
import { afterChargeSnapshot, discountBreakdown, discountRecords, type StoredBill } from './bill-discounts';
import { extraChargeAllocation } from './charge-engine';

export interface NewCharges {
  lines: Pick<ChargeLine, 'amount' | 'quantity'>[];
  /** Missing: the charges that the bill remembers still hold. */
  charges?: Pick<ChargeResult, 'lineAddedCharges'> | null;
  deliveryFee?: Amount;
  manualFee?: Amount;
  manualTip?: Amount;
}

/** The fields of a bill whose discounts also cover charges, after those changed. */
export interface ReconciledDiscounts extends ReturnType<typeof discountRecords> {
  discount_total: number;
  discount_breakdown: DiscountRow[];
  net: number;
  /** What the discounts grew by. */
  difference: number;
}

/** Null when no discount of the bill covers charges. */
export function reconcileAfterChargeDiscount(
  bill: StoredBill,
  { lines, charges, deliveryFee, manualFee, manualTip }: NewCharges,
): ReconciledDiscounts | null {
  const before = afterChargeSnapshot(bill);
  if (!before.length) return null;

  const breakdown = discountBreakdown(bill);
  // New charges are the engine's amounts per line plus each line's share of the delivery fee.
  // Without them, the amounts stored with the breakdown serve again.
  const base = charges
    ? addToEach(charges.lineAddedCharges, extraChargeAllocation(lines, deliveryFee))
    : breakdown.find(row => row.after_charge_base)?.after_charge_base;
  // Amounts are matched to lines by position, so a missing or differently long list can't be used.
  if (base?.length !== lines.length) throw new Error('Reconnect to refresh this bill before changing its charges.');

  const extraCharges = money(readAmount(manualFee) + readAmount(manualTip));
  const after = afterChargeDiscounts({ lines, charges: { lineAddedCharges: base }, extraCharges, discounts: before });

  // Makes copies without the old snapshot, so the additions below don't change the rows they came
  // from; the first row gets the new snapshot.
  const rows = breakdown.map(({ after_charge_discounts, after_charge_base, ...row }): DiscountRow => row);
  // Old parts go out before new ones come in: a row of 30 with 5 on charges, now 8, becomes 33,
  // and the difference is 3.
  for (const { breakdown_index, charge_amount } of before) addToRow(rows, breakdown_index, -readAmount(charge_amount));
  for (const { breakdown_index, charge_amount } of after) addToRow(rows, breakdown_index, charge_amount);
  Object.assign(rows[0]!, { after_charge_discounts: after, after_charge_base: base });

  const onCharges = (discounts: { charge_amount: number }[]) =>
    sum(discounts.map(row => readAmount(row.charge_amount)));
  const difference = money(onCharges(after) - onCharges(before));
  const discount_total = money(readAmount(bill.discount_total) + difference);
  return {
    discount_total,
    discount_breakdown: rows,
    net: money(readAmount(bill.subtotal) - discount_total),
    difference,
    ...discountRecords(bill, after),
  };
}

function addToEach(amounts: number[], more: number[]): number[] {
  return amounts.map((amount, index) => money(readAmount(amount) + readAmount(more[index])));
}

function addToRow(rows: DiscountRow[], index: number | undefined, amount: number): void {
  // A discount without an index looks up row -1, finds none and is skipped.
  const row = rows[index ?? -1];
  if (row) row.amount = money(readAmount(row.amount) + amount);
}
