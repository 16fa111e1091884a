import type { Fee } from './catalog';
import type { ChargePreview } from './charge';
import type { CheckoutAdjustments } from './order';
import type { Calculation } from './values';

/** What may still be changed on a bill before its first payment. */
export interface CheckoutOptions {
  vouchers?: VoucherChoice[];
  /** Taxes and fees that the bill may carry. */
  fees?: Fee[];
  /** The bill's own when missing. */
  adjustments?: CheckoutAdjustments | null;
  /** For trying out fees before they are chosen. */
  preview?: ChargePreview | null;
}

/** A voucher that the bill may redeem. */
export interface VoucherChoice {
  code: string;
  name: string;
  discount_type: Calculation;
  value: number;
  /** 1 when missing. */
  max_quantity?: number | null;
}

export type CustomFee = NonNullable<CheckoutAdjustments['custom_fees']>[number];

/** A change of a bill before its first payment; `expected_update_time` comes with it. */
export type CheckoutAdjustment =
  | { action: 'default_fees' | 'remove_discounts' }
  | { action: 'member'; member_id: number | null }
  | ({ action: 'manual_discount'; percent: number } & DiscountReason & Partial<WholeDiscount>)
  | ({ action: 'line_discount'; lines: { id: number; percent: number }[] } & DiscountReason)
  | { action: 'remove_discount'; kind: 'whole' | 'partial' | 'member' | 'promotion' | 'code'; percent?: number }
  | { action: 'coupon'; code: string }
  | { action: 'voucher'; code: string; quantity?: number }
  | { action: 'promotions'; enabled: boolean }
  | { action: 'fee_selection'; excluded_fee_ids: number[]; custom_fees: CustomFee[] }
  /** The bill's own extra fee and tip, the only change that a register can make alone. */
  | { action: 'charges'; additional_fee: number; tip: number };

interface DiscountReason {
  operation_reason_id: number | null;
  include_non_discounted?: false;
}

interface WholeDiscount {
  name: string;
  calculation: Calculation;
  value: number;
}
