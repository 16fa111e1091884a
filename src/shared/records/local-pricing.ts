import type { MemberPriceBenefit } from './member';
import type { AppliedFee, AppliedPromotion, DiscountRow, Order, OrderLine } from './order';
import type { PosData } from './pos-data';
import type { Epoch, Flag } from './values';

/** What a member's card does to prices. */
export interface CardBenefit {
  discount_type: MemberPriceBenefit['card_discount_type'];
  discount_percent: number;
  /** "selected": only the listed items and combos. */
  discount_scope?: MemberPriceBenefit['card_discount_scope'];
  discount_item_ids?: number[];
  discount_combo_ids?: number[];
}

/** A line as the device prices it; it may carry more. */
export interface LocalPricingLine
  extends Pick<OrderLine, 'item_name' | 'quantity' | 'unit_price'>,
    Partial<
      Pick<OrderLine, 'item_id' | 'combo_id' | 'option_id' | 'is_gift' | 'manual_discount_percent' | 'timed_session'>
    > {
  /** Of one unit; the price holds it already. */
  topping_total: number;
  /** What the whole line saves by member prices. */
  member_price_savings?: number;
  is_non_discounted: Flag;
  tax_mode: 'store' | 'on' | 'off';
}

/** An order that the device prices without the service. */
export interface LocalPricingRequest {
  lines: LocalPricingLine[];
  data?: Partial<PosData>;
  /** The ticket's header, or the placed order. */
  meta?: PricedHeader;
  benefit?: CardBenefit;
  member?: { date_of_birth?: string | null } | null;
  /** The device's clock when missing. */
  at?: Epoch;
  timezone?: string;
}

/** What of an order's header decides about its price. */
export interface PricedHeader
  extends Partial<
    Pick<
      Order,
      | 'channel'
      | 'sales_type_id'
      | 'table_id'
      | 'promotion_disabled'
      | 'manual_discount_percent'
      | 'manual_fee_total'
      | 'manual_tip_total'
      | 'delivery'
      | 'checkout_adjustments'
      // what a placed bill has
      | 'promotions'
    >
  > {
  voucher_code?: string;
  coupon_code?: string;
  /** What the service gives a ticket; of offers that ask for earlier purchases, only it can tell. */
  earned_promotions?: AppliedPromotion[];
}

/** What the order then comes to, as the service would say. */
export interface LocalQuote
  extends Pick<
    Order,
    'subtotal' | 'discount_total' | 'fee_total' | 'tax_total' | 'tip_total' | 'grand_total' | 'lines'
  > {
  included_tax_total: number;
  tax_added_total: number;
  rounding_adjustment: number;
  manual_discount: number;
  manual_discount_percent: number;
  member_card_discount: number;
  birthday_discount: number;
  birthday_benefit: BirthdayBenefit | null;
  discount_breakdown: DiscountRow[];
  promotions: AppliedPromotion[];
  fees: AppliedFee[];
}

/** What a member gets on their birthday. */
export interface BirthdayBenefit {
  active?: Flag;
  benefit_type?: 'percentage' | 'free_item' | 'points';
  percentage?: number;
  item_id?: number | null;
  points?: number;
  /** It is the birthday. */
  eligible?: boolean;
  applied?: boolean;
  discount_amount?: number;
  points_amount?: number;
}

/** The service's price of a ticket that isn't placed yet. Older services leave fields out. */
export interface OrderPreview extends Partial<Omit<LocalQuote, 'fees'>> {
  /** Without `tax_added_total`, this says whether `tax_total` comes on top. */
  tax_included?: Flag;
  fees?: (AppliedFee & { name?: string })[];
  /** What the placed bill loses when the ticket is added to it. */
  ended_promotions?: AppliedPromotion[];
  /** What the bill would get with the ticket's lines if its member has earned it. */
  unchecked_promotions?: AppliedPromotion[];
}
