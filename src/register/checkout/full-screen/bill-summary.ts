/*
 * Turns an order into the list of amounts on the bill, and works out which discounts to name in
 * it. The summary prints rows from subtotal to balance, leaving out those that have nothing to
 * say. Discounts come from the order's breakdown where it has one, and otherwise from the total as
 * a single row. Wording and number formats come from the caller.
 */
import { balanceDue } from '../../../shared/money/money';
import { wholeRounding } from '../../../shared/money/rupiah';
import { html, type Markup, raw } from '../../../shared/page/html';
import { includedTax, shownAmounts } from '../../../shared/prices/included-tax';
import type { AppliedFee, DiscountRow, Order } from '../../../shared/records';
import type { CheckoutReferenceContext } from './checkout-context';

export type DiscountDetailRow = Pick<DiscountRow, 'name' | 'calculation' | 'value' | 'amount'> & { kind?: string };
export type BillTexts = Pick<CheckoutReferenceContext, 'tr' | 'idr' | 'number'>;

/** What a bill comes to, row by row. */
export function summary(order: Order, texts: BillTexts): Markup {
  const { tr, idr } = texts;
  const { subtotal, discount_total: discount, grand_total: total, paid_total: paid } = order;
  const { part: taxPart } = includedTax(order);
  const rounding = wholeRounding(order.rounding_adjustment, shownAmounts(order));
  // Labels arrive here already translated, because some carry a rate that is put together
  // beforehand.
  const row = (label: string, amount: number | undefined, kind = '') =>
    html`<div class="${kind}"><dt>${label}</dt><dd>${idr(amount)}</dd></div>`;
  const discounts = discountRows(order).map(({ name, calculation, value, amount }) =>
    row(rateOf(calculation, value, texts) + tr(name), amount, 'detail'),
  );
  // Amounts may arrive as digits in a string, and "0.00" would count as true on its own; comparing
  // with zero turns it into a number first. The total discount is shown negated, its detail rows
  // as they are: -10.000, then 10.000 for "Discount all".
  return html`<dl>
    ${raw(row(tr('Subtotal'), subtotal, 'strong'))}
    ${raw(discount > 0 && row(tr('Item Discount'), -discount))}
    ${raw(discount > 0 && discounts)}
    ${raw((order.fees ?? []).map(fee => row(feeLabel(fee, order, texts), fee.amount)))}
    ${raw(!!taxPart && row(tr('Tax included in prices'), taxPart, 'detail'))}
    ${raw(!!rounding && row(tr('Rounding'), rounding))}
    ${raw(row(tr('Total'), total, 'strong total'))}
    ${raw(paid > 0 && [row(tr('Already paid'), paid), row(tr('Balance due'), balanceDue(order), 'strong')])}
  </dl>`;
}

/** Offers that give things away have no percentage. */
function rateOf(calculation: DiscountRow['calculation'], value: number, { tr, number = String }: BillTexts): string {
  if (calculation !== 'percentage') return '';
  return Number(value) > 0 ? `(${number(value)}%OFF) ` : `(${tr('Free')}) `;
}

function feeLabel(
  { fee_name, fee_type, calculation, value }: AppliedFee,
  order: Order,
  { tr, number = String }: BillTexts,
): string {
  // The rate is added unless the name states it: "Service" at 5 becomes "Service (5%)", while
  // "Service 5,5%" at 5.5 stays as it is.
  const name = tr(fee_name);
  const rate = calculation === 'percentage' && !statesRate(name, value) ? ` (${number(value)}%)` : '';
  const included = fee_type === 'tax' && includedTax(order).isAll ? ` · ${tr('Included')}` : '';
  return name + rate + included;
}

/** Merchants often name a charge by its rate: "Service 5,5%". */
export function statesRate(name: string, rate: number): boolean {
  // A decimal comma is read as a point, so "5,5%" matches 5.5. A name that states a different rate
  // doesn't count, and the real one is then added.
  const stated = [...name.matchAll(/(\d+(?:[.,]\d+)?)\s*%/g)];
  return stated.some(([, number]) => Number(number!.replace(',', '.')) === Number(rate));
}

const KINDS_FIRST = ['whole', 'partial'];

/** What makes up the bill's discount, as far as it is known. */
export function discountRows(order: Order): DiscountDetailRow[] {
  // Whole ranks 0, partial 1, and other kinds share 2; as sorting is stable, those keep the
  // order's own sequence.
  const rank = ({ kind }: DiscountRow) => (KINDS_FIRST.includes(kind) ? KINDS_FIRST.indexOf(kind) : KINDS_FIRST.length);
  // Filtering makes a new array, so the sort below leaves the order's breakdown untouched.
  const known = (order.discount_breakdown ?? []).filter(({ amount }) => amount > 0);
  if (known.length) return known.sort((one, other) => rank(one) - rank(other));

  const amount = order.discount_total;
  if (!amount) return [];
  const percent = Number(order.manual_discount_percent);
  // The percentage may be named only if it explains the entire amount. With a promotion on the
  // bill as well, 10 percent would be credited with a sum that isn't all its own, so the neutral
  // row is used.
  return percent > 0 && isOnlyWhole(order)
    ? [{ name: 'Discount all', calculation: 'percentage', value: percent, amount }]
    : [{ name: 'Recorded discount', calculation: 'fixed', value: amount, amount }];
}

/** No other discount can have a part in it. */
function isOnlyWhole({ member_card_discount_percent, promotions, coupons, vouchers, lines }: Order): boolean {
  const others = [promotions, coupons, vouchers].some(list => list?.length);
  return !member_card_discount_percent && !others && !lines.some(line => Number(line.manual_discount_percent) > 0);
}
