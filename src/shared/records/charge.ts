import type { Fee, RoundingRule } from './catalog';
import type { AfterChargeDiscount, AppliedFee, Order } from './order';
import type { SalesRules } from './pos-data';
import type { Flag } from './values';

/** A priced line, as charges are computed on it. */
export interface ChargeLine {
  item_id?: number | null;
  /** Set on combos, whose fees are bound to it. */
  combo_id?: number | null;
  /** Unit price times quantity. */
  amount: number;
  /** Already taken off the line. */
  discount?: number;
  quantity: number;
  /** Only false exempts the line from tax. */
  taxable?: boolean;
}

/** A fee with what it means for one ticket. */
export interface ChargeFee extends Fee {
  /** The items and combos that carry it. */
  item_ids?: number[];
  combo_ids?: number[];
  /** The ticket's sales type charges it. */
  selected_by_sales_type?: boolean;
  /** Other sales types charge it, the ticket's does not. */
  unselected?: boolean;
}

export interface ChargeInput {
  lines: ChargeLine[];
  fees: ChargeFee[];
  rules?: SalesRules | null;
  subtotal: number;
  /** The subtotal after all discounts. */
  net: number;
  /** Taken off the order, and not contained in the lines' discounts. */
  promotionDiscount?: number;
  deliveryFee?: number;
}

export interface ChargeResult {
  /** In the order in which they were applied. */
  appliedFees: AppliedFee[];
  /** For each line, the tax on its own amount. */
  lineTaxes: number[];
  /** For each line, what charges add to it. */
  lineAddedCharges: number[];
  taxTotal: number;
  /** The part of the tax that prices already contain, and the rest. */
  includedTaxTotal: number;
  taxAddedTotal: number;
  /** Service and other fees. */
  feeTotal: number;
  tipTotal: number;
}

/** What a placed bill would be charged by today's settings. */
export interface ChargePreview extends ChargeInput {
  manualTip?: number;
  roundingEnabled?: Flag;
  roundingRule?: RoundingRule;
}

/** A discount, before it is extended over charges. */
export type ItemDiscount = Partial<Omit<AfterChargeDiscount, 'charge_amount' | 'amount' | 'charge_allocations'>>;

/** The fields of a bill that new charges change; `lineTaxes` belongs to its lines. */
export interface FeeUpdate
  extends Pick<
      Order,
      'fees' | 'fee_total' | 'tax_total' | 'included_tax_total' | 'tip_total' | 'rounding_adjustment' | 'grand_total'
    >,
    Partial<Pick<Order, 'discount_total' | 'discount_breakdown' | 'promotions' | 'vouchers' | 'coupons'>> {
  lineTaxes: number[];
}
