/*
 * Joins the promotion plans and the quantity discount, which come from two modules, in one frozen
 * object on globalThis.
 */
import { capAllocations, minimumDiscount, PROMOTION_PLANS, promotionBenefit, promotionPlan } from './promotion-plans';
import { quantityDiscount } from './quantity-promotions';

const promotionPlans = Object.freeze({
  choices: PROMOTION_PLANS,
  plan: promotionPlan,
  benefit: promotionBenefit,
  quantityDiscount,
  minimumDiscount,
  capAllocations,
});
globalThis.NalvoPromotionPlans = promotionPlans;

declare global {
  var NalvoPromotionPlans: typeof promotionPlans | undefined;
}
