/*
 * Prices a list of lines as one bill, and compares such a price with the figures saved on an
 * order. A pricer is set up once with the menu data, rules and line records, then called for each
 * bill with its lines, sales type and delivery fee. Amounts and the outlet's active fees go to the
 * charge engine, and rounding is worked out on the total that results. Settings or figures that
 * don't fit end in the error that asks the cashier to reconnect.
 */
import { isOff } from '../../../../shared/flags';
import { money, sum } from '../../../../shared/money/money';
import { chargeFees } from '../../../../shared/prices/charges/charge-fees';
import { roundingAdjustment } from '../../../../shared/prices/charges/rounding-rule';
import type {
  AppliedFee,
  ChargeFee,
  ChargeInput,
  ChargeResult,
  Order,
  OrderLine,
  PosData,
  SalesRules,
  SalesType,
} from '../../../../shared/records';
import type { MenuRecord } from './menu-access';
import { onlyOnline, refuseIf, strictMoney, strictNumber } from './strict-values';

/** What a bill comes to. */
export interface BillPrices {
  totals: Pick<
    Order,
    | 'subtotal'
    | 'discount_total'
    | 'tax_total'
    | 'included_tax_total'
    | 'tax_added_total'
    | 'fee_total'
    | 'tip_total'
    | 'rounding_adjustment'
    | 'grand_total'
    | 'fees'
  >;
  /** For each line. */
  amounts: number[];
  lineTaxes: number[];
}

export type PriceBill = (lines: OrderLine[], type: SalesType | undefined, deliveryFee: number) => BillPrices;

interface PriceSources {
  calculate: (input: ChargeInput) => ChargeResult;
  data: PosData;
  rules: SalesRules;
  /** What the menu knows of each line. */
  sold: Map<number, MenuRecord>;
  excludedFees: number[];
}

/** Prices bills as the service does, with the outlet's fees and no discount at all. */
export function billPricing({ calculate, data, rules, sold, excludedFees }: PriceSources): PriceBill {
  return (lines, type, deliveryFee) => {
    // Lines must still have the ids that the menu records were collected under, as an unknown id
    // throws here. The rows keep the order of the lines, because the caller matches amounts to
    // lines by index.
    const rows = lines.map(line => ({
      item_id: line.is_custom || line.combo_id ? null : (line.item_id ?? null),
      combo_id: line.combo_id ?? null,
      amount: line.is_gift ? 0 : strictMoney(line.unit_price * line.quantity),
      discount: 0,
      quantity: line.quantity,
      taxable: sold.get(Number(line.id))!.tax_mode !== 'off',
    }));
    const amounts = rows.map(({ amount }) => amount);
    const subtotal = money(sum(amounts));
    const fees = feesOf(type, data, excludedFees);
    const priced = orOnlyOnline(() => {
      const charges = calculate({
        lines: rows,
        fees,
        rules,
        subtotal,
        net: subtotal,
        promotionDiscount: 0,
        deliveryFee,
      });
      const { taxAddedTotal, feeTotal, tipTotal } = charges;
      // Included tax is left out, being part of the subtotal already. A subtotal of 100 with 10 of
      // added tax, 5 of fees and 8 for delivery comes to 123.
      const total = money(subtotal + taxAddedTotal + feeTotal + tipTotal + deliveryFee);
      const rounding = roundingAdjustment(total, type?.rounding_enabled, type?.rounding_rule ?? undefined);
      return { charges, total, rounding };
    });
    return { totals: totalsOf(priced, subtotal, deliveryFee), amounts, lineTaxes: priced.charges.lineTaxes };
  };
}

/** Settings that the charge engine refuses are for the service to judge. */
function orOnlyOnline<Result>(compute: () => Result): Result {
  // Whatever the calculation throws is replaced by the one coded error, so its own message doesn't
  // reach the caller.
  try {
    return compute();
  } catch {
    throw onlyOnline();
  }
}

function totalsOf(
  { charges, total, rounding }: { charges: ChargeResult; total: number; rounding: number },
  subtotal: number,
  deliveryFee: number,
): BillPrices['totals'] {
  // The delivery fee is counted in fee_total and also gets a row, which keeps the two in step:
  // fees of 5 and a delivery of 8 make 13.
  return {
    subtotal,
    discount_total: 0,
    tax_total: charges.taxTotal,
    included_tax_total: charges.includedTaxTotal,
    tax_added_total: charges.taxAddedTotal,
    fee_total: money(charges.feeTotal + deliveryFee),
    tip_total: charges.tipTotal,
    rounding_adjustment: rounding,
    grand_total: money(total + rounding),
    fees: deliveryFee ? [...charges.appliedFees, deliveryRow(deliveryFee)] : charges.appliedFees,
  };
}

/**
 * Without a fee id, this row is matched by its name when bills are compared.
 */
function deliveryRow(amount: number): AppliedFee {
  return {
    fee_id: null,
    fee_name: 'Delivery fee',
    fee_type: 'other',
    calculation: 'fixed',
    value: amount,
    base_amount: 0,
    quantity: 1,
    amount,
    item_bound: 0,
  };
}

const FEE_TYPES = ['tax', 'service', 'tip', 'other'];

function feesOf(type: SalesType | undefined, data: PosData, excluded: number[]): ChargeFee[] {
  // Deleted, disabled and excluded fees drop out before the checks below, so a bad value in one of
  // them doesn't block the split.
  const charged = data.fees.filter(
    ({ id, enabled, delete_time }) => !delete_time && !isOff(enabled) && !excluded.includes(Number(id)),
  );
  for (const { id, fee_type, calculation, value } of charged) {
    // Null is tested by itself because Number(null) is 0, which would pass as an integer.
    refuseIf(id === null || !Number.isInteger(Number(id)) || !FEE_TYPES.includes(fee_type));
    refuseIf((calculation !== 'fixed' && calculation !== 'percentage') || strictNumber(value) < 0);
  }
  const fees = charged.map(fee => ({
    ...fee,
    id: Number(fee.id),
    value: Number(fee.value),
    is_global: !!fee.is_global,
  }));
  return chargeFees(fees, data, type?.fee_ids ?? []);
}

/** The device must come to the bill's present figures before it may make new ones. */
export function refuseOtherTotals(order: Order, { totals }: BillPrices): void {
  const { subtotal, tax_total, fee_total, tip_total, rounding_adjustment = 0, grand_total } = order;
  const saved = { subtotal, tax_total, fee_total, tip_total, rounding_adjustment, grand_total };
  for (const [name, amount] of Object.entries(saved))
    refuseIf(differ(strictNumber(amount), totals[name as keyof typeof saved]!));

  const withoutIncludedTax = [subtotal, tax_total, fee_total, tip_total, rounding_adjustment].map(strictNumber);
  // Where no included tax is saved, it is what the parts come to beyond the grand total: a
  // subtotal of 100 and tax of 10 with a grand total of 100 means 10 was included.
  const included = order.included_tax_total ?? money(Math.max(0, sum(withoutIncludedTax) - grand_total));
  refuseIf(differ(strictNumber(included), totals.included_tax_total!));

  const [before, now] = [feeAmounts(order.fees ?? []), feeAmounts(totals.fees)];
  // With equal sizes, finding each saved fee among the new ones is enough. A fee that isn't found
  // becomes NaN, which counts as a difference.
  refuseIf(before.size !== now.size || [...before].some(([fee, amount]) => differ(amount, now.get(fee) ?? Number.NaN)));
}

function feeAmounts(fees: AppliedFee[]): Map<number | string, number> {
  const amounts = new Map<number | string, number>();
  for (const { fee_id, fee_name, amount } of fees) {
    // Rows of the same fee are added up; a row without an id goes by its name.
    const fee = fee_id ? Number(fee_id) : fee_name;
    amounts.set(fee, (amounts.get(fee) ?? 0) + strictNumber(amount));
  }
  return amounts;
}

function differ(one: number, other: number): boolean {
  // Written as a negation so that NaN differs from everything. 100 and 100.005 count as equal, 100
  // and 100.01 don't.
  return !(Math.abs(one - other) <= 0.009);
}
