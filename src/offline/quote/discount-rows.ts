/*
 * Turns quoted discounts into the rows of a bill, and before that can stretch them over taxes and
 * fees. The stretching writes the new amounts into the same discount objects, so rows show them
 * only when made afterwards. Both steps use one listing order, which ties each after-charge entry
 * to its row.
 */
import { money, readAmount } from '../../shared/money/money';
import { type AfterChargeInput, afterChargeDiscounts } from '../../shared/prices/charges/after-charge-discounts';
import { extraChargeAllocation } from '../../shared/prices/charges/charge-engine';
import type { AfterChargeDiscount, DiscountRow, ItemDiscount } from '../../shared/records';
import type { QuotedDiscount } from './quoted-order';

type Charged = Omit<AfterChargeInput<ItemDiscount>, 'discounts'>;

/** Lets the discounts take their part of taxes and fees too, and tells how much. */
export function extendOverCharges(discounts: QuotedDiscount[], charged: Charged): AfterChargeDiscount[] {
  // Discounts without onCharges keep their amount and get no after-charge entry.
  const extended = discounts.filter(discount => discount.onCharges);
  const rows = afterChargeDiscounts({ ...charged, discounts: extended.map(onCharges) });
  const listed = listedDiscounts(discounts);
  return extended.map((discount, index): AfterChargeDiscount => {
    const row = rows[index]!;
    // Rows are matched to discounts by position, and the position in the list is found by object
    // identity: the discounts must not be copied in between.
    discount.amount = row.amount;
    return {
      ...row,
      source: row.source!,
      eligible_indexes: row.eligible_indexes!,
      breakdown_index: listed.indexOf(discount),
    };
  });
}

/** Its real percentage, where a limit has changed the one that was asked for. */
function onCharges({ amount, onCharges }: QuotedDiscount): ItemDiscount {
  const { item_base: base = 0, percent = 0 } = onCharges!;
  // On a base of 200, 10 percent asks for 20; if a limit left 15, the percentage becomes 7.5. A
  // difference of one cent counts as rounding and keeps the percentage asked for.
  const differs = Math.abs(money((base * percent) / 100) - money(amount)) > 0.011;
  return { ...onCharges, percent: base && differs ? (amount * 100) / base : percent, item_amount: money(amount) };
}

/**
 * A kind that is absent here would drop out of the bill's rows.
 */
const KINDS: QuotedDiscount['kind'][] = ['member', 'partial', 'whole', 'birthday', 'promotion', 'code'];

/** In the order in which bills list them. */
function listedDiscounts(discounts: QuotedDiscount[]): QuotedDiscount[] {
  return KINDS.flatMap(kind => discounts.filter(discount => discount.kind === kind));
}

/** The bill's own account of its discounts. */
export function discountRows(
  discounts: QuotedDiscount[],
  { lines, charges }: Charged,
  deliveryFee: number,
  afterCharges: AfterChargeDiscount[] | null,
): DiscountRow[] {
  const rows = listedDiscounts(discounts).map(({ kind, name, calculation, value, amount }): DiscountRow => {
    return { kind, name, calculation, value: value ?? amount, amount };
  });
  const [first] = rows;
  if (!first) return rows;
  // Only the first row carries what holds for the whole list. An empty list still means after
  // taxes and fees; null means before.
  first.calculation_order = afterCharges ? 'after_tax_and_fees' : 'before_tax_and_fees';
  if (afterCharges?.length) {
    const delivery = extraChargeAllocation(lines, deliveryFee);
    first.after_charge_discounts = afterCharges;
    // For each line, its added charges plus its share of the delivery fee.
    first.after_charge_base = charges.lineAddedCharges.map((added, line) => money(added + readAmount(delivery[line])));
  }
  return rows;
}
