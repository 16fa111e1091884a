/*
 * Turns the fees and totals of an order into the rows printed between its subtotal and total, and
 * works out the rounding that these rows leave open. The fee list supplies names, while the
 * order's own totals decide how much was charged; whatever the names don't cover gets a general
 * row. Charges, taxes and tips all pass through the same grouping. The rounding repeats that
 * arithmetic, so a change to which rows are printed has to be made there too, or the paper no
 * longer adds up.
 */
import { money, sum } from '../../shared/money/money';
import { idr, wholeRounding } from '../../shared/money/rupiah';
import { includedTax } from '../../shared/prices/included-tax';
import type { FeeType } from '../../shared/records';
import type { PrintCopy } from './print-copy';
import { knownIn, textIn } from './print-language';
import type { PrintRow } from './print-model';
import { CHARGE_TEXT, OTHER_TEXT, type Term } from './print-texts';
import type { PrintedOrder } from './receipt-data';

interface Charge {
  type: FeeType;
  name?: string;
  amount: number;
}

/**
 * Labels for charges without a name. Its keys also decide which fee types are accepted at all.
 */
const FALLBACK_TERMS: Record<FeeType, Term> = { tax: 'tax', tip: 'tip', service: 'fees', other: 'fees' };

/**
 * Amounts may come as numeric text and are converted here. Entries of an unknown type, without a
 * finite amount or with zero are dropped, so a charge that is left always has something to print.
 */
function chargesOf({ fees }: PrintedOrder): Charge[] {
  return (fees ?? []).flatMap(({ fee_type, fee_name, name, amount }) =>
    fee_type && fee_type in FALLBACK_TERMS && Number.isFinite(Number(amount)) && Number(amount) !== 0
      ? [{ type: fee_type, name: fee_name || name, amount: Number(amount) }]
      : [],
  );
}

function sumOf(charges: Charge[]): number {
  return sum(charges.map(({ amount }) => amount));
}

/** The charges by name, and a row for what they leave of the total that the order was charged. */
function groupRows(copy: PrintCopy, charges: Charge[], expected: number, fallback: Term): PrintRow[] {
  const rows = charges.map(({ type, name, amount }) => ({
    left: name ? knownIn(CHARGE_TEXT, name, copy.language) : copy.term(FALLBACK_TERMS[type]),
    right: idr(amount),
  }));
  // Only a positive rest gets a row. If the names add up to more than expected, they are printed
  // as they are and nothing is taken off.
  const rest = money(expected - sumOf(charges));
  return rest > 0 ? [...rows, { left: copy.term(fallback), right: idr(rest) }] : rows;
}

/** What was charged on top of the items, and the tax inside their prices; without the tips. */
export function chargeRows(copy: PrintCopy): PrintRow[] {
  const charges = chargesOf(copy.order);
  const ofType = (...types: FeeType[]) => charges.filter(({ type }) => types.includes(type));
  const serviceFirst = copy.layout.service_charge_before_tax === true;
  // Without the setting this stays empty and adds no rows; the service charges then go with the
  // other fees, after the tax.
  const service = serviceFirst ? ofType('service') : [];

  const others = serviceFirst ? ofType('other') : ofType('other', 'service');
  // The order's fee total includes service. What is printed before the tax has to come off, or it
  // would appear again as a rest: 4.000 − 3.000 leaves 1.000.
  const otherTotal = Number(copy.order.fee_total ?? 0) - sumOf(service);
  const otherRows = groupRows(copy, others, otherTotal, 'fees');
  // An order without any charge says so.
  if (!charges.length && !otherRows.length) otherRows.push({ left: copy.term('fees'), right: idr(0) });

  // Tips count as charges here, so an order with nothing but a tip prints no zero rows for tax and
  // fees.
  return [
    ...groupRows(copy, service, sumOf(service), 'fees'),
    ...taxRows(copy, ofType('tax'), charges.length > 0),
    ...otherRows,
  ];
}

function taxRows(copy: PrintCopy, taxes: Charge[], hasCharges: boolean): PrintRow[] {
  const total = Number(copy.order.tax_total ?? 0);
  const included = Number(copy.order.included_tax_total ?? 0);
  const includedLabel = textIn(OTHER_TEXT, 'includedTax', copy.language);
  const includedRow = { left: includedLabel, right: idr(included) };

  if (taxes.length) {
    const rows = groupRows(copy, taxes, total, 'tax');
    // If only a part of the tax is in the prices, a small row below names that part. If all of it
    // is, each tax row says so itself.
    const { isAll, part } = includedTax(copy.order);
    if (part) return [...rows, { ...includedRow, size: 'small' }];
    return isAll ? rows.map(row => ({ ...row, left: `${row.left} · ${includedLabel}` })) : rows;
  }

  const rows = included > 0 ? [includedRow] : [];
  const added = money(Math.max(0, total - included));
  // Unnamed tax is split: a total of 6.000 with 1.000 included prints 1.000 as included and 5.000
  // as tax. A zero row appears only when the order has no charges and no included tax.
  if (added || (!included && !hasCharges)) rows.push({ left: copy.term('tax'), right: idr(added) });
  return rows;
}

/** The tips by name where charges are broken down, and whatever else was tipped. */
export function tipRows(copy: PrintCopy): PrintRow[] {
  // The order's total decides: without it, no tip is printed even if the fees list one.
  const total = Number(copy.order.tip_total ?? 0);
  if (!total) return [];
  const named = copy.layout.show_tax_breakdown
    ? chargesOf(copy.order).filter(({ type, amount }) => type === 'tip' && amount > 0)
    : [];
  return named.length ? groupRows(copy, named, total, 'tip') : [{ left: copy.term('tip'), right: idr(total) }];
}

/** What the rows above the total lack to it. */
export function printedRounding({ order }: PrintCopy): number {
  // Tax that lies in the prices is in no sum.
  if (Number(order.included_tax_total)) return wholeRounding(order.rounding_adjustment);
  const charges = chargesOf(order);
  // The same rest as in the grouped rows, held at zero because a negative rest prints no row.
  const unnamed = (total: number | undefined, ...types: FeeType[]) =>
    Math.max(0, money(Number(total ?? 0) - sumOf(charges.filter(({ type }) => types.includes(type)))));
  // One entry for each amount that is printed and not their sum, since every row is rounded by
  // itself.
  const added = [
    Number(order.subtotal ?? 0),
    ...charges.map(({ amount }) => amount),
    unnamed(order.tax_total, 'tax'),
    unnamed(order.fee_total, 'service', 'other'),
    unnamed(order.tip_total, 'tip'),
  ];
  return wholeRounding(order.rounding_adjustment, added, Number(order.discount_total ?? 0));
}
