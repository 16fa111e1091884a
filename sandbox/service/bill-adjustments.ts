import type { AppliedOffer, Calculation, CheckoutAdjustment, Order, OrderLine } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';

export interface Voucher extends Row {
  name: string;
  code: string;
  enabled?: boolean;
  active?: boolean;
  discount_type: Calculation;
  value: number;
  /** How often the bill redeems it. */
  quantity?: number;
}

/** What a change at checkout makes of a bill; prices follow from it. */
export function adjustBill({ records }: Service, order: Order, change: CheckoutAdjustment): Partial<Order> {
  switch (change.action) {
    case 'default_fees':
      return {};
    case 'charges': {
      const { additional_fee = 0, tip = 0 } = change;
      return { manual_fee_total: Number(additional_fee), manual_tip_total: Number(tip) };
    }
    case 'manual_discount': {
      const { percent, calculation, value = 0, name } = change;
      const whole_discount_fixed = calculation === 'fixed' ? value : 0;
      const policy = {
        ...order.checkout_adjustments,
        whole_discount_fixed,
        ...(name && { whole_discount_name: name }),
      };
      return { manual_discount_percent: percent, checkout_adjustments: policy };
    }
    case 'line_discount': {
      const percents = new Map(change.lines.map(({ id, percent }) => [Number(id), Number(percent)]));
      const asked = (line: OrderLine) => percents.get(line.id) ?? line.manual_discount_percent ?? 0;
      return { lines: order.lines.map(line => ({ ...line, manual_discount_percent: asked(line) })) };
    }
    case 'remove_discount':
      return withoutDiscounts(order, change.kind, change.percent);
    case 'remove_discounts':
      return withoutDiscounts(order, 'all');
    case 'fee_selection': {
      const { excluded_fee_ids, custom_fees } = change;
      return {
        manual_fee_total: 0,
        checkout_adjustments: { ...order.checkout_adjustments, excluded_fee_ids, custom_fees },
      };
    }
    case 'voucher':
    case 'coupon': {
      const { code, quantity = 1 } = { quantity: 1, ...change };
      const type = change.action === 'voucher' ? 'vouchers' : 'coupons';
      const named = records.list<Voucher>(type, { where: { code: code.toUpperCase() } });
      const offer = named.find(row => row.enabled || row.active);
      if (!offer) throw new ServiceError(422, 'OFFER', 'This code is not valid here.');
      return { vouchers: [{ ...offer, quantity, discount_amount: 0 } as AppliedOffer] };
    }
    case 'promotions':
      return { promotion_disabled: !change.enabled };
    case 'member': {
      const member = records.get<Row & { name: string }>('members', change.member_id ?? 0);
      return { member_id: member?.id ?? null, member_name: member?.name ?? '' };
    }
  }
}

function withoutDiscounts(order: Order, kind: string, partialPercent?: number): Partial<Order> {
  const ofLine = (percent = 0) => (kind === 'all' || (kind === 'partial' && percent === partialPercent) ? 0 : percent);
  const lines = order.lines.map(line => ({ ...line, manual_discount_percent: ofLine(line.manual_discount_percent) }));
  const vouchers = kind === 'all' || kind === 'code' ? [] : (order.vouchers ?? []);
  if (kind !== 'all' && kind !== 'whole') return { lines, vouchers };
  const { whole_discount_fixed, whole_discount_name, ...checkout_adjustments } = order.checkout_adjustments ?? {};
  return { lines, vouchers, manual_discount_percent: 0, checkout_adjustments };
}
