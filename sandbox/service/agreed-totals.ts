import { AMOUNTS } from '../../src/offline/database/expected-totals';
import { money, sum } from '../../src/shared/money/money';
import { isManualRow } from '../../src/shared/prices/charges/default-fee-update';
import type { AppliedFee, ExpectedTotals, Order, OrderLine, PaymentRequest } from '../../src/shared/records';
import { type OrderRow, totalsOf } from './bills';
import type { Service } from './service';

export interface AgreedTotals {
  /** The order as it was agreed on. */
  terms: string;
  amounts: Partial<Order>;
  /** The outlet's charges as its guests have read them, where they are known. */
  fees?: AppliedFee[];
}

/** The office may have changed its charges since the bill was added up: what guests have begun to pay stays as they know it. */
export function asItStands(service: Service, order: OrderRow): OrderRow {
  const today = totalsOf(service, order);
  if (CHARGED.every(name => Math.abs(Number(today[name] ?? 0) - Number(order[name] ?? 0)) < 0.005)) return order;
  const fees = (order.fees ?? []).filter(fee => !isManualRow(fee));
  return { ...order, agreed_totals: { terms: termsOf(order), amounts: ownAmounts(order, order, CHARGED), fees } };
}

const CHARGED = [
  ...AMOUNTS.filter(name => name !== 'paid_total'),
  'included_tax_total',
  'rounding_adjustment',
] as const;

/**
 * Takes over what a register told its guests, who have eaten and perhaps paid: the office may have changed prices and promotions
 * since the register last heard. Not when others have changed the order meanwhile: then it is another one.
 */
export function agreeOn(service: Service, order: OrderRow, expected: ExpectedTotals | null | undefined): OrderRow {
  if (!expected || !isAsTold(order.lines, expected.lines)) return order;
  const told = AMOUNTS.filter(name => name !== 'paid_total' && expected[name] !== undefined);
  if (told.every(name => Math.abs(Number(expected[name]) - Number(order[name])) < 0.005)) return order;
  const lines = order.lines.map((line, place) => asTold(line, expected.lines[place]!));
  if (!Number(expected.paid_total) && isDiscountedSince(service, { ...order, lines }, expected)) return order;
  const agreed: OrderRow = { ...order, lines };
  agreed.agreed_totals = { terms: termsOf(agreed), amounts: ownAmounts(order, expected, told) };
  return service.records.change('orders', agreed, totalsOf(service, agreed)) as OrderRow;
}

/** What was told, without what was added to the order by hand. */
function ownAmounts<Name extends string>(
  order: OrderRow,
  told: Partial<Record<Name, unknown>>,
  names: readonly Name[],
): Partial<Order> {
  const added = addedCharges(order);
  return Object.fromEntries(names.map(name => [name, money(Number(told[name] ?? 0) - (added[name] ?? 0))]));
}

/** Others may have given a discount that the register didn't know of. It stays, unless the guests have paid without it. */
function isDiscountedSince(service: Service, order: OrderRow, { discount_total }: ExpectedTotals): boolean {
  const { agreed_totals: _earlier, ...asPriced } = order;
  const ours = totalsOf(service, asPriced as OrderRow).discount_total;
  return discount_total !== undefined && Number(ours) > Number(discount_total) + 0.005;
}

/** A payment is for what the register charged until then; the change that its guest leaves comes on top. */
export function agreeBeforeTip(
  service: Service,
  order: OrderRow,
  expected: ExpectedTotals | undefined,
  { amount, tendered_amount = amount, keep_change_as_tip }: PaymentRequest,
): OrderRow {
  const tip = keep_change_as_tip ? money(Number(tendered_amount) - Number(amount)) : 0;
  if (!expected || !tip) return agreeOn(service, order, expected);
  const { tip_total = tip, grand_total = 0 } = expected;
  return agreeOn(service, order, { ...expected, tip_total: tip_total - tip, grand_total: grand_total - tip });
}

/** What was added to a bill costs what its guests were told, whatever others have done to the bill. */
export function addedAsTold(added: OrderLine[], expected: ExpectedTotals | null | undefined): OrderLine[] {
  const told = expected?.lines?.slice(-added.length);
  return isAsTold(added, told) ? added.map((line, place) => asTold(line, told![place]!)) : added;
}

function asTold(line: OrderLine, { unit_price, line_total }: ExpectedTotals['lines'][number]) {
  return { ...line, unit_price, line_total };
}

/** A bill as it was agreed on, as long as the order is still that one. */
export function asAgreed<Bill extends Pick<Order, 'fees'>>(order: OrderRow, bill: Bill): Bill {
  const { terms, amounts = {}, fees } = order.agreed_totals ?? {};
  if (terms !== termsOf(order)) return bill;
  const added = addedCharges(order);
  const told = Object.entries(amounts).map(([name, amount]) => [name, money(Number(amount) + (added[name] ?? 0))]);
  const totals: Partial<Order> = Object.fromEntries(told);
  const rows = fees ? [...fees, ...bill.fees.filter(isManualRow)] : feesFor(totals, bill.fees);
  const agreed: Bill & Partial<Order> = { ...bill, ...totals, fees: rows };
  // What comes on top of the prices follows from the tax that was told, and what was rounded from all of it.
  const tax_added_total = money(Number(agreed.tax_total ?? 0) - Number(agreed.included_tax_total ?? 0));
  const { subtotal = 0, discount_total = 0, fee_total = 0, tip_total = 0, grand_total = 0 } = agreed;
  const exact = sum([subtotal, -discount_total, tax_added_total, fee_total, tip_total]);
  return { ...agreed, tax_added_total, rounding_adjustment: money(Number(grand_total) - exact) };
}

/** What comes on top of whatever was agreed on: a tip is often left with the payment. */
function addedCharges({ manual_fee_total, manual_tip_total, delivery }: OrderRow): Partial<Record<string, number>> {
  const fee_total = Number(manual_fee_total ?? 0) + Number(delivery?.delivery_fee ?? 0);
  const tip_total = Number(manual_tip_total ?? 0);
  return { fee_total, tip_total, grand_total: fee_total + tip_total };
}

const TOTAL_OF = { tax: 'tax_total', other: 'fee_total', service: 'fee_total', tip: 'tip_total' } as const;

/** The outlet may charge more or less by now: its own fees are listed so that they come to what was told. */
function feesFor(told: Partial<Order>, fees: AppliedFee[]): AppliedFee[] {
  const isOwn = ({ fee_id }: AppliedFee) => !!fee_id;
  return fees.map(fee => {
    const total = TOTAL_OF[fee.fee_type];
    const alike = fees.filter(({ fee_type }) => TOTAL_OF[fee_type] === total);
    const sumOf = (rows: AppliedFee[]) => sum(rows.map(({ amount }) => amount));
    const own = sumOf(alike.filter(isOwn));
    const part = (Number(told[total] ?? own) - sumOf(alike.filter(row => !isOwn(row)))) / own;
    if (!isOwn(fee) || !own || told[total] === undefined || Math.abs(part - 1) < 1e-6) return fee;
    return { ...fee, amount: money(fee.amount * part) };
  });
}

function isAsTold(lines: readonly OrderLine[], told: ExpectedTotals['lines'] | undefined): boolean {
  const nameOf = ({ item_id, combo_id, quantity }: ExpectedTotals['lines'][number] | OrderLine) =>
    `${combo_id || ''} ${combo_id ? '' : (item_id ?? '')} ${Number(quantity)}`;
  return !!told && lines.map(nameOf).join() === told.map(nameOf).join();
}

/** A bill may redeem a voucher several times. */
type CountedCode = { id?: number; quantity?: number };

/** All that decides about the totals, beside what the office sets. */
function termsOf(order: OrderRow): string {
  const { lines, channel, sales_type_id, member_id, manual_discount_percent, promotion_disabled } = order;
  const { checkout_adjustments, vouchers, coupons } = order;
  return JSON.stringify([
    lines.map(({ id, quantity, is_gift, manual_discount_percent: percent }) => [
      ...[id, Number(quantity), !!is_gift],
      ...(Number(percent) ? [Number(percent)] : []),
    ]),
    [channel, sales_type_id, member_id, Number(manual_discount_percent || 0), !!promotion_disabled],
    checkout_adjustments ?? {},
    [vouchers ?? [], coupons ?? []].map((codes: CountedCode[]) =>
      codes.flatMap(({ id, quantity = 1 }) => Array(quantity).fill(id)),
    ),
  ]);
}
