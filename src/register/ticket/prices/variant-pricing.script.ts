/*
 * Puts the variant pricing functions on `globalThis` as one frozen object when loaded.
 */
import { priced, prices, selectionError } from './variant-pricing';

const variantPricing = Object.freeze({ priced, prices, selectionError });
globalThis.NalvoVariantPricing = variantPricing;

declare global {
  var NalvoVariantPricing: typeof variantPricing | undefined;
}
