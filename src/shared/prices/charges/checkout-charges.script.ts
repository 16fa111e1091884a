/*
 * Puts the charge, discount and rounding functions on `globalThis` as one frozen object, so that
 * code which doesn't import these modules calls the same calculations.
 */
import { afterChargeDiscounts } from './after-charge-discounts';
import {
  afterChargeSnapshot,
  discountBreakdown,
  discountRecords,
  discountStage,
  lineChargeDiscount,
  netSales,
} from './bill-discounts';
import { calculate, extraChargeAllocation } from './charge-engine';
import { defaultFeeUpdate } from './default-fee-update';
import { reconcileAfterChargeDiscount } from './reconcile-discounts';
import { roundedTotal, roundingAdjustment, roundingRule, roundingUnits } from './rounding-rule';

const checkoutCharges = Object.freeze({
  calculate,
  extraChargeAllocation,
  roundingUnits,
  roundingRule,
  roundedTotal,
  roundingAdjustment,
  afterChargeDiscounts,
  discountBreakdown,
  afterChargeSnapshot,
  discountStage,
  lineChargeDiscount,
  netSales,
  discountRecords,
  reconcileAfterChargeDiscount,
  defaultFeeUpdate,
});
globalThis.NalvoCheckoutCharges = checkoutCharges;

declare global {
  // It takes `var` to type a property of `globalThis`; `undefined` covers the time before this
  // script has run.
  var NalvoCheckoutCharges: typeof checkoutCharges | undefined;
}
