import { mountPlanPicker } from './promotion-plan-picker';

const promotionPlanPicker = Object.freeze({ mount: mountPlanPicker });
globalThis.NalvoPromotionPlanPicker = promotionPlanPicker;

declare global {
  /* The list of plans in a promotion's form. */
  var NalvoPromotionPlanPicker: typeof promotionPlanPicker | undefined;
}
