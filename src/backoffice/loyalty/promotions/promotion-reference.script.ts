import { promotionForm } from './promotion-form';
import { mountPromotionForm } from './promotion-form-mount';

const promotionReference = Object.freeze({ form: promotionForm, mount: mountPromotionForm });
globalThis.NalvoPromotionReference = promotionReference;

declare global {
  /* The form of a promotion, loaded when one is opened. */
  var NalvoPromotionReference: typeof promotionReference | undefined;
}
