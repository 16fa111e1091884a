/*
 * Decides whether a bill is plain enough to be split on the device. One function reads the
 * switches for charging, and the others refuse a bill whose discounts, promotions or members would
 * need a price that can't be worked out here. They return nothing when the bill passes, and work
 * on what they are given without changing it.
 */
import { isOff } from '../../../../shared/flags';
import type { Order, PosData, SalesRules } from '../../../../shared/records';
import { sameId } from '../../../../shared/row-by-id';
import type { SplitBody, SplitPreviewOptions } from './offline-split-preview';
import { anyOf, refuseIf } from './strict-values';

const CHARGE_RULES = [
  'tax_enabled',
  'extra_fee_enabled',
  'tax_on_item',
  'tax_before_discount',
  'exclude_delivery_from_tax',
] as const;

/** The outlet's rules of charging, each of them known for certain. */
export function chargeRules({ salesSettings, itemFees }: PosData): SalesRules {
  const switches = CHARGE_RULES.map(name => {
    // Two of the switches may also stand with the item fees. They count only where the sales rules
    // say nothing: a false in the rules stays false even if the item fees say true.
    const itemFeeSwitch = name === 'tax_enabled' || name === 'extra_fee_enabled' ? itemFees[name] : undefined;
    const value: unknown = salesSettings?.rules?.[name] ?? itemFeeSwitch;
    // A missing switch is refused, not read as off, since a guess would change the tax or fees. 0
    // and 1 are accepted and become false and true.
    refuseIf(value !== true && value !== false && value !== 0 && value !== 1);
    return [name, !!value];
  });
  return Object.fromEntries(switches);
}

/** Discounts and charges of a whole bill can't be divided here. */
export function refuseAdjustedBill(order: Order): void {
  const { discount_total, manual_discount_percent, manual_fee_total, manual_tip_total } = order;
  refuseIf(anyOf(discount_total, manual_discount_percent, manual_fee_total, manual_tip_total));
  refuseIf(anyOf(order.birthday_reward_points, order.checkout_adjustments?.whole_discount_fixed));
  const { vouchers, coupons, promotions, checkout_adjustments, discount_breakdown } = order;
  refuseIf(order.member_birthday_today);
  refuseIf([checkout_adjustments?.custom_fees, vouchers, coupons, promotions].some(list => list?.length));
  refuseIf(anyOf(...(discount_breakdown ?? []).map(({ amount }) => amount)));

  const benefit = order.member_card_discount_type;
  refuseIf(benefit && benefit !== 'none' && benefit !== 'member_price');
  refuseIf(anyOf(order.member_card_discount_percent));
}

/** Whether a promotion applies is for the service to say, so none may be running. */
export function refusePromotions(order: Order, data: PosData, { canReadPromotions }: SplitPreviewOptions): void {
  // Without promotions on the bill it doesn't matter what is running, or whether the list was ever
  // loaded.
  if (order.promotion_disabled) return;
  const { promotionsLoaded, promotions } = data.offlineViews ?? {};
  refuseIf(canReadPromotions !== true || promotionsLoaded !== true || !Array.isArray(promotions));
  // A row counts as running unless it is deleted or one of its two switches is off; a row that
  // lacks the switches therefore blocks the split.
  refuseIf(
    promotions!.some(
      row => !('delete_time' in row && row.delete_time) && !isOff(row.enabled) && !isOff(row.auto_apply),
    ),
  );
}

/** Both bills keep the member's prices that they have. */
export function refuseOtherMembers(order: Order, { source_member_id, separated_member_id }: SplitBody): void {
  const asked = [source_member_id, separated_member_id].filter(id => id !== undefined);
  refuseIf(asked.some(id => !sameId(id, order.member_id ?? 0)));
}
