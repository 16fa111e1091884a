import { promotionBenefit } from '../../../shared/prices/promotion-plans';
import type { Promotion } from '../../../shared/records';
import { idr } from '../../../shell/texts/money-text';

/** What customers get from a promotion, in a few words. */
export function promotionDiscount(promotion: Promotion): string {
  return promotionBenefit(promotion, idr);
}
