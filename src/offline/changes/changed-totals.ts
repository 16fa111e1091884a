import { balanceDue, money, sum } from '../../shared/money/money';
import { roundingAdjustment } from '../../shared/prices/charges/rounding-rule';
import { lineAmount } from '../../shared/prices/line-amount';
import type { Order, OrderLine, PosData } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';

/** The fields of a bill that other lines change, as long as what is charged on top stays the same. */
export function totalsWith(order: Order, changed: OrderLine[], data: PosData) {
  const { lines, moreDiscount } = withDiscounts(order, changed, data);
  const subtotal = money(sum(lines.map(lineAmount)));
  const more = subtotal - Number(order.subtotal || 0) - moreDiscount;
  const totals = roundedTotals(order, Number(order.grand_total || 0) + more, data);
  const discounts = moreDiscount !== 0 && { discount_total: money(Number(order.discount_total || 0) + moreDiscount) };
  return { lines, subtotal, ...discounts, ...totals, outstanding: balanceDue({ ...order, ...totals }) };
}

/** Rounds a bill anew whose total still has the rounding of before. */
function roundedTotals({ sales_type_id, rounding_adjustment: before = 0 }: Order, total: number, data: PosData) {
  const { rounding_enabled, rounding_rule } = rowById(data.salesTypes, sales_type_id) ?? {};
  const exact = money(Math.max(0, total - before));
  const rounding_adjustment = roundingAdjustment(exact, rounding_enabled, rounding_rule ?? undefined);
  return { rounding_adjustment, grand_total: money(Math.max(0, exact + rounding_adjustment)) };
}

/** What is off an item goes with it. A percentage off the whole bill also holds for what comes onto it. */
function withDiscounts(order: Order, changed: OrderLine[], data: PosData) {
  const share = discountShares(order, data);
  const staying = new Map(order.lines.map(line => [line.id, (takenOff(line) ?? share(line)) - share(line)] as const));
  const promoted = new Map(
    order.lines.map(line => [line.id, Number(line.promotion_discount_amount || 0) / (takenOff(line) || 1)] as const),
  );
  const lines = changed.map(line => {
    const off = Math.max(0, share(line) + (staying.get(line.id) ?? 0));
    const promotion_discount_amount = money(off * (promoted.get(line.id) ?? 0));
    const discount_amount = money(off - promotion_discount_amount);
    const line_total = money(lineAmount(line) - discount_amount);
    return { ...line, line_total, discount_amount, promotion_discount_amount };
  });
  return { lines, moreDiscount: money(sum(changed.map(share)) - sum(order.lines.map(share))) };
}

/** Tells how much of the bill's discounts follows the price of a line. */
function discountShares(order: Order, data: PosData): (line: OrderLine) => number {
  const { lines, discount_breakdown = [], discount_breakdown_json: text = '' } = order;
  // An amount off the bill stays, whatever is on it, and nobody can tell its part of a line's discount.
  const hasAmount = text.includes('"fixed"') || discount_breakdown.some(({ calculation }) => calculation === 'fixed');
  const known = hasAmount ? [] : lines.filter(line => takenOff(line) !== undefined && lineAmount(line) > 0);
  const rates = new Map(known.map(line => [line.id, takenOff(line)! / lineAmount(line)]));
  const rateOfBill = Number(order.manual_discount_percent || 0) / 100;
  const isDiscounted = ({ combo_id, item_id }: OrderLine) =>
    !(combo_id ? rowById(data.combos, combo_id) : rowById(data.items, item_id))?.is_non_discounted;
  return line => {
    const rateOfLine = Number(line.manual_discount_percent || 0) / 100;
    const given = 1 - (1 - rateOfLine) * (1 - rateOfBill);
    const rate = rates.get(line.id) ?? (given && isDiscounted(line) ? given : 0);
    return money(lineAmount(line) * rate);
  };
}

/** Promotions included; nothing where the bill doesn't tell. */
function takenOff({ discount_amount, promotion_discount_amount }: OrderLine): number | undefined {
  return discount_amount === undefined ? undefined : Number(discount_amount) + Number(promotion_discount_amount || 0);
}
