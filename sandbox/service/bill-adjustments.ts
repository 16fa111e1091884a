import { money, spread, sum } from '../../src/shared/money';
import type {
  AppliedOffer,
  Calculation,
  CheckoutAdjustment,
  DiscountRow,
  Order,
  OrderLine,
} from '../../src/shared/records';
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
    case 'promotions': {
      const lines = order.lines.map(line => ({ ...line, promotion_discount_amount: 0 }));
      return { promotion_disabled: !change.enabled, ...(!change.enabled && { promotions: [], lines }) };
    }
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

type Discounted = Pick<Order, 'manual_discount_percent' | 'checkout_adjustments' | 'vouchers'>;

interface CheckoutDiscounts {
  /** For each line. */
  amounts: number[];
  /** The part that covers the whole bill. */
  whole: number;
  rows: DiscountRow[];
}

/** What checkout takes off lines that still cost these prices. */
export function checkoutDiscounts(order: Discounted, lines: OrderLine[], prices: number[]): CheckoutDiscounts {
  const { whole_discount_fixed: fixed = 0, whole_discount_name: name = 'Discount all' } =
    order.checkout_adjustments ?? {};
  const percent = Number(order.manual_discount_percent ?? 0);
  const partial = lines.map((line, index) => percentOf(prices[index]!, line.manual_discount_percent));
  const open = prices.map((price, index) => price - partial[index]!);
  const whole = spread(fixed ? Math.min(fixed, sum(open)) : percentOf(sum(open), percent), open);

  const left = open.map((price, index) => price - whole[index]!);
  const [voucher] = (order.vouchers ?? []) as unknown as Voucher[];
  const worth = voucher ? voucher.value * (voucher.quantity ?? 1) : 0;
  const byCode = voucher?.discount_type === 'percentage' ? percentOf(sum(left), worth) : worth;
  const redeemed = spread(Math.min(byCode, sum(left)), left);

  const row = (kind: string, name: string, value: number, amounts: number[]): DiscountRow => {
    const isFixed = kind === 'whole' ? fixed > 0 : kind === 'code' && voucher?.discount_type !== 'percentage';
    const calculation = isFixed ? 'fixed' : 'percentage';
    return { kind, name, calculation, value, amount: money(sum(amounts)) };
  };
  const percents = new Set(lines.map(line => line.manual_discount_percent ?? 0));
  const partialRows = [...percents].map(value => {
    const amounts = partial.filter((_amount, index) => lines[index]!.manual_discount_percent === value);
    return row('partial', 'Partial discount', value, amounts);
  });
  const rows = [
    row('whole', name, fixed || percent, whole),
    ...partialRows,
    row('code', voucher?.name ?? '', worth, redeemed),
  ];
  return {
    amounts: partial.map((amount, index) => money(amount + whole[index]! + redeemed[index]!)),
    whole: money(sum(whole)),
    rows: rows.filter(({ amount }) => amount > 0),
  };
}

function percentOf(amount: number, percent = 0): number {
  return money((amount * percent) / 100);
}
