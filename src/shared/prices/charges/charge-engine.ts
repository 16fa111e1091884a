/*
 * Turns an order's lines and fees into fee rows, taxes and added charges per line, and rounded
 * totals. The input is read into numbers first; then the fees become applications, each a fee with
 * the lines and the base it is charged on, and these are charged one after another. Their order
 * matters: service charges have to come before taxes, because a tax sees only the services charged
 * so far. Each charge is recorded, spread over its lines and added to the total of its kind.
 */
import { type Amount, money, readAmount, spread } from '../../money/money';
import type { AppliedFee, ChargeInput, ChargeLine, ChargeResult } from '../../records';
import { type Charge, type ChargeBase, chargeAmount, type ServiceCharge } from './charge-amount';
import { type ChargeApplication, chargeApplications, isTax } from './charge-applications';

/**
 * What taxes, service charges, tips and other fees add to an order. The service computes the same: where it rounds,
 * and in which order it multiplies and divides, decides about cents.
 */
export function calculate(input: ChargeInput): ChargeResult {
  const given = readOrder(input);
  const applications = chargeApplications(input.fees, given.lines, given.rules);
  // The summed rates must be known before the first charge: a price of 115 with taxes of 10% and
  // 5% can only be taken apart with 15%.
  const order: ChargeBase = { ...given, taxRates: taxRates(given.lines, applications) };

  const appliedFees: AppliedFee[] = [];
  const services: ServiceCharge[] = [];
  const lineTaxes = order.lines.map(() => 0);
  const lineAddedCharges = order.lines.map(() => 0);
  const total = { tax: 0, includedTax: 0, fee: 0, tip: 0 };

  for (const application of applications) {
    const { fee, amounts, units, base } = application;
    const charge = chargeAmount(order, application, services);
    const { amount, included, onItems } = charge;
    // A charge of nothing leaves no row.
    if (!amount) continue;

    record(appliedFees, application, charge);
    // Tax that the price already contains is not added again, so only the rest is spread.
    addToLines(lineAddedCharges, spreadOverLines(amount - included, amounts, units));

    if (isTax(fee)) {
      total.tax += amount;
      total.includedTax += included;
      // Counts the tax on the items alone, contained or not, and leaves out the tax on service: 10
      // of 10.5 for a line of 100 with 5 of service. A base of 0 would divide by zero.
      const taxes = amounts.map(cost => (base > 0 ? (onItems * cost) / base : 0));
      addToLines(lineTaxes, taxes);
    } else if (fee.fee_type === 'tip') {
      total.tip += amount;
    } else {
      total.fee += amount;
      // Later taxes use the weights to find how much of this service falls on taxed lines.
      // Negative lines weigh nothing.
      if (fee.fee_type === 'service') services.push({ amount, weights: amounts.map(amount => Math.max(0, amount)) });
    }
  }

  return {
    appliedFees,
    lineTaxes,
    lineAddedCharges,
    taxTotal: money(total.tax),
    includedTaxTotal: money(total.includedTax),
    taxAddedTotal: money(total.tax - total.includedTax),
    feeTotal: money(total.fee),
    tipTotal: money(total.tip),
  };
}

/** Each line's share of a charge on the whole order. */
export function extraChargeAllocation(lines: Pick<ChargeLine, 'amount' | 'quantity'>[], amount: Amount): number[] {
  const amounts = lines.map(line => readAmount(line.amount));
  const units = lines.map(line => readAmount(line.quantity));
  return spreadOverLines(amount, amounts, units);
}

/** By what the lines cost, or by their units when everything is free. */
function spreadOverLines(amount: Amount, amounts: number[], units: number[]): number[] {
  return spread(amount, amounts.some(cost => cost > 0) ? amounts : units);
}

function addToLines(totals: number[], shares: number[]): void {
  shares.forEach((share, line) => {
    // Rounds after each addition, so a line's total stays in whole cents between charges.
    if (share) totals[line] = money(totals[line]! + share);
  });
}

function readOrder({ lines, rules, subtotal, net, promotionDiscount, deliveryFee }: ChargeInput) {
  // When discounts come last, the full amount is the base. Otherwise the line's discount comes
  // off, but never below 0.
  const amountOf = ({ amount, discount }: ChargeLine) =>
    rules?.tax_before_discount ? readAmount(amount) : Math.max(0, readAmount(amount) - readAmount(discount));
  return {
    rules: rules ?? {},
    lines: lines.map(line => ({ ...line, amount: amountOf(line), quantity: readAmount(line.quantity) })),
    subtotal: readAmount(subtotal),
    net: readAmount(net),
    promotionDiscount: readAmount(promotionDiscount),
    deliveryFee: readAmount(deliveryFee),
  };
}

/**
 * Adds up, for each line, the percentage taxes that cover it. Fixed taxes have no rate and are
 * left out.
 */
function taxRates(lines: ChargeLine[], applications: ChargeApplication[]): number[] {
  const rates = lines.map(() => 0);
  for (const { fee, covers } of applications)
    if (isTax(fee) && fee.calculation === 'percentage')
      covers.forEach((covered, line) => {
        if (covered) rates[line]! += readAmount(fee.value);
      });
  return rates;
}

/** A fee that applies both to the order and to lines that carry it makes one row. */
function record(rows: AppliedFee[], { fee, bound }: ChargeApplication, { amount, base, quantity }: Charge): void {
  const id = fee.id ?? null;
  // Fees without an id, such as custom ones, can't be told apart by it, so each keeps a row of its
  // own.
  const earlier = id === null ? undefined : rows.find(row => row.fee_id === id);
  if (earlier) {
    earlier.base_amount = money(earlier.base_amount + base);
    earlier.quantity = money(earlier.quantity + quantity);
    earlier.amount = money(earlier.amount + amount);
    if (bound) earlier.item_bound = 1;
    return;
  }
  rows.push({
    fee_id: id,
    fee_name: fee.name,
    fee_type: fee.fee_type,
    calculation: fee.calculation,
    value: readAmount(fee.value),
    base_amount: money(base),
    quantity,
    amount,
    item_bound: bound ? 1 : 0,
  });
}
