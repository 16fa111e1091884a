import { AMOUNTS } from '../../src/offline/database/expected-totals';
import type { ExpectedTotals, Order, OrderLine } from '../../src/shared/records';
import { type OrderRow, totalsOf } from './bills';
import type { Service } from './service';

export interface AgreedTotals {
  /** The order as it was agreed on. */
  terms: string;
  amounts: Partial<Order>;
}

/**
 * Takes over what a register told its guests, who have eaten and perhaps paid: the office may have changed prices and promotions
 * since the register last heard. Not when others have changed the order meanwhile: then it is another one.
 */
export function agreeOn(service: Service, order: OrderRow, expected: ExpectedTotals | null | undefined): OrderRow {
  if (!expected || !isAsTold(order.lines, expected.lines)) return order;
  const told = AMOUNTS.filter(name => name !== 'paid_total' && expected[name] !== undefined);
  if (told.every(name => Math.abs(Number(expected[name]) - Number(order[name])) < 0.005)) return order;
  const lines = order.lines.map((line, place) => {
    const { unit_price, line_total, offers = line.offers } = expected.lines[place]!;
    return { ...line, unit_price, line_total, ...(offers && { offers }) };
  });
  const amounts = Object.fromEntries(told.map(name => [name, expected[name]]));
  const agreed: OrderRow = { ...order, lines };
  agreed.agreed_totals = { terms: termsOf(agreed), amounts };
  return service.records.change('orders', agreed, totalsOf(service, agreed)) as OrderRow;
}

/** What was agreed on, as long as the order is still that one. */
export function agreedAmounts(order: OrderRow): Partial<Order> {
  const { terms, amounts = {} } = order.agreed_totals ?? {};
  return terms === termsOf(order) ? amounts : {};
}

function isAsTold(lines: readonly OrderLine[], told: ExpectedTotals['lines'] | undefined): boolean {
  const nameOf = ({ item_id, combo_id, quantity }: ExpectedTotals['lines'][number] | OrderLine) =>
    `${combo_id || ''} ${combo_id ? '' : (item_id ?? '')} ${Number(quantity)}`;
  return !!told && lines.map(nameOf).join() === told.map(nameOf).join();
}

/** All that decides about the totals, beside what the office sets. */
function termsOf(order: OrderRow): string {
  const { lines, channel, sales_type_id, member_id, manual_discount_percent, promotion_disabled } = order;
  const { checkout_adjustments, manual_fee_total, manual_tip_total, delivery, vouchers, coupons } = order;
  return JSON.stringify([
    lines.map(({ id, quantity, is_gift }) => [id, Number(quantity), !!is_gift]),
    [channel, sales_type_id, member_id, Number(manual_discount_percent || 0), !!promotion_disabled],
    [checkout_adjustments ?? {}, manual_fee_total || 0, manual_tip_total || 0, delivery?.delivery_fee || 0],
    [vouchers ?? [], coupons ?? []].map(codes => codes.map(({ id }) => id)),
  ]);
}
