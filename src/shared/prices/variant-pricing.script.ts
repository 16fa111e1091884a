/*
 * Puts the variant pricing functions on the global object, where code reaches them without an
 * import.
 */
import { selectionError, setsPrice, variantPrices } from './variant-pricing';

const variantPricing = Object.freeze({ priced: setsPrice, prices: variantPrices, selectionError });
globalThis.NalvoVariantPricing = variantPricing;

declare global {
  var NalvoVariantPricing: typeof variantPricing | undefined;
}
