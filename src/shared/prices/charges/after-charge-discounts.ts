/*
 * Works out, discount by discount, how much each takes off the charges of its lines on top of what
 * it took off the items. What is open per line starts as the line's added charges plus its part of
 * the extra charges, and shrinks after each discount, so the order of the list matters.
 * `onCharges` sets the amount and `spread` divides it over the lines.
 */
import { type Amount, money, readAmount, spread, sum } from '../../money/money';
import type { AfterChargeDiscount, ChargeLine, ChargeResult, ItemDiscount } from '../../records';
import { extraChargeAllocation } from './charge-engine';

export interface AfterChargeInput<Discount> {
  lines: Pick<ChargeLine, 'amount' | 'quantity'>[];
  charges: Pick<ChargeResult, 'lineAddedCharges'>;
  /** Delivery, manual fee and manual tip. */
  extraCharges?: Amount;
  discounts?: Discount[];
}

type Extended<Discount> = Discount &
  Pick<AfterChargeDiscount, 'item_amount' | 'charge_amount' | 'amount'> & {
    charge_allocations: { index: number; amount: number }[];
  };

/** Extends discounts on items over the charges of their lines; each takes its part of what the earlier ones left. */
export function afterChargeDiscounts<Discount extends ItemDiscount>({
  lines,
  charges,
  extraCharges,
  discounts = [],
}: AfterChargeInput<Discount>): Extended<Discount>[] {
  const extras = extraChargeAllocation(lines, extraCharges);
  let open = lines.map((_line, index) => money(readAmount(charges.lineAddedCharges[index]) + extras[index]!));

  return discounts.map(discount => {
    const eligible = new Set(discount.eligible_indexes);
    const coverable = open.map((amount, index) => (eligible.has(index) ? amount * coveredShare(discount, index) : 0));
    const item_amount = money(discount.item_amount);
    const charge_amount = onCharges(discount, item_amount, money(sum(coverable)));
    const shares = spread(charge_amount, coverable);
    open = open.map((amount, index) => money(amount - shares[index]!));
    return {
      ...discount,
      item_amount,
      charge_amount,
      amount: money(item_amount + charge_amount),
      charge_allocations: shares.map((amount, index) => ({ index, amount })).filter(({ amount }) => amount),
    };
  });
}

function coveredShare({ eligible_fractions }: ItemDiscount, index: number): number {
  return eligible_fractions ? clamp(eligible_fractions[index], 1) : 1;
}

/**
 * Takes the discount on items and charges together, less the part already on the items: 10% of 100
 * + 15.5 is 11.55, and less 10 that leaves 1.55. Open charges and the cap limit it, and a cap
 * below the item part gives 0 instead of a negative amount.
 */
function onCharges(discount: ItemDiscount, itemAmount: number, available: number): number {
  const rate = clamp(discount.percent, 100);
  const cap = discount.max_discount == null ? Number.POSITIVE_INFINITY : readAmount(discount.max_discount) - itemAmount;
  // A missing base is worked back from the item part, 10 at 10% being 100; a rate of 0 skips the
  // division.
  const itemBase = readAmount(discount.item_base ?? (rate && (itemAmount * 100) / rate));
  const whole =
    discount.calculation === 'fixed'
      ? readAmount(discount.requested_value)
      : money(((itemBase + available) * rate) / 100);
  return money(Math.max(0, Math.min(available, whole - itemAmount, cap)));
}

function clamp(value: Amount, most: number): number {
  return Math.min(most, Math.max(0, readAmount(value)));
}
