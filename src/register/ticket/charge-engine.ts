/*
 * Reads the input into plain numbers, turns the fees into applications and works through these one
 * by one. Each result goes into the fee rows, the shares of the lines and the totals. The order of
 * the applications matters: a service charge is put on a list that is handed to the charges after
 * it. Line shares are rounded at every step, the totals only at the end.
 */
import { type Amount, money, readAmount, spread, sum } from '../../shared/money';
import type { AppliedFee, ChargeInput, ChargeLine, ChargeResult } from '../../shared/records';
import { type Charge, type ChargeBase, chargeAmount, type ServiceCharge } from './charge-amount';
import { type ChargeApplication, chargeApplications, isTax } from './charge-applications';

/**
 * What taxes, service charges, tips and other fees add to an order. The service computes the same: where it rounds,
 * and in which order it multiplies and divides, decides about cents.
 */
export function calculate(input: ChargeInput): ChargeResult {
  const order = readOrder(input);
  const applications = chargeApplications(input.fees, order.lines, order.rules);
  // readOrder leaves the rates empty, because they need the applications, which in turn need its
  // lines. They must be set before the loop passes the order on.
  order.taxRates = taxRates(order.lines, applications);

  const appliedFees: AppliedFee[] = [];
  const services: ServiceCharge[] = [];
  let lineTaxes = order.lines.map(() => 0);
  let lineAddedCharges = order.lines.map(() => 0);
  const total = { tax: 0, includedTax: 0, fee: 0, tip: 0 };

  for (const application of applications) {
    const { fee, lines, base } = application;
    const charge = chargeAmount(order, application, services);
    const { amount, included, onItems } = charge;
    if (!amount) continue;

    record(appliedFees, application, charge);
    // Only what isn't already in the prices is added: a tax of 6 with 4 included spreads 2 over
    // the lines.
    const added = extraChargeAllocation(lines, amount - included);
    lineAddedCharges = lineAddedCharges.map((before, line) => money(before + added[line]!));

    if (isTax(fee)) {
      total.tax += amount;
      total.includedTax += included;
      // A line's part of the tax on items: with 6 on a base of 60, a line of 20 bears 6 × 20 / 60
      // = 2. A base of zero would divide by zero.
      if (base > 0) lineTaxes = lineTaxes.map((before, line) => money(before + (onItems * lines[line]!.amount) / base));
    } else if (fee.fee_type === 'tip') {
      total.tip += amount;
    } else {
      total.fee += amount;
      if (fee.fee_type === 'service') services.push({ amount, weights: lines.map(line => Math.max(0, line.amount)) });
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

/** Each line's share of a charge on the whole order: by its amount, or by its units when everything is free. */
export function extraChargeAllocation(lines: Pick<ChargeLine, 'amount' | 'quantity'>[], amount: Amount): number[] {
  // Amounts of 30 and 10 share a charge of 8 as 6 and 2. If both are free, quantities of 3 and 1
  // give the same shares. Negative lines weigh nothing.
  const amounts = lines.map(line => Math.max(0, readAmount(line.amount)));
  return spread(amount, amounts.some(Boolean) ? amounts : lines.map(line => readAmount(line.quantity)));
}

function readOrder({ lines, rules, subtotal, net, promotionDiscount, deliveryFee }: ChargeInput): ChargeBase {
  // A line of 50 with a discount of 60 counts as 0, or as 50 when tax comes before discounts.
  const amountOf = ({ amount, discount }: ChargeLine) =>
    rules?.tax_before_discount ? readAmount(amount) : Math.max(0, readAmount(amount) - readAmount(discount));
  return {
    rules: rules ?? {},
    lines: lines.map(line => ({ ...line, amount: amountOf(line), quantity: readAmount(line.quantity) })),
    subtotal: readAmount(subtotal),
    net: readAmount(net),
    promotionDiscount: readAmount(promotionDiscount),
    deliveryFee: readAmount(deliveryFee),
    taxRates: [],
  };
}

function taxRates(lines: ChargeLine[], applications: ChargeApplication[]): number[] {
  const taxes = applications.filter(({ fee }) => isTax(fee) && fee.calculation === 'percentage');
  // Percentages on the same line add up: 10 and 1 make 11. Taxes that aren't percentages have no
  // rate here.
  return lines.map((_line, index) => sum(taxes.map(({ fee, covers }) => (covers[index] ? readAmount(fee.value) : 0))));
}

/** A fee that applies both to the order and to lines that carry it makes one row. */
function record(rows: AppliedFee[], { fee, bound }: ChargeApplication, { amount, base, quantity }: Charge): void {
  const id = fee.id ?? null;
  // Fees without an id are never merged, since nothing tells whether they are the same one.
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
