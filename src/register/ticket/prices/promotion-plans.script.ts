/*
 * Puts the promotion plan functions and the quantity discount on `globalThis` as one frozen object
 * when it is loaded.
 */
import { benefit, capAllocations, choices, minimumDiscount, plan } from './promotion-plans';
import { quantityDiscount } from './quantity-promotions';

const promotionPlans = Object.freeze({ choices, plan, benefit, quantityDiscount, minimumDiscount, capAllocations });
globalThis.NalvoPromotionPlans = promotionPlans;

declare global {
  var NalvoPromotionPlans: typeof promotionPlans | undefined;
}
