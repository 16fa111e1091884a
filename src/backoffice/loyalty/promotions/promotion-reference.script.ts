import { html, type Markup, raw } from '../../../shared/page/html';
import { promotionForm } from './promotion-form';
import { mountPromotionForm } from './promotion-form-mount';

/** With its form element, for pages that have none around it. */
const form = (...given: Parameters<typeof promotionForm>): Markup =>
  html`<form id="promotion-form" class="form" novalidate>${raw(promotionForm(...given))}</form>`;

const promotionReference = Object.freeze({ form, fields: promotionForm, mount: mountPromotionForm });
globalThis.NalvoPromotionReference = promotionReference;

declare global {
  /* The form of a promotion, loaded when one is opened. */
  var NalvoPromotionReference: typeof promotionReference | undefined;
}
