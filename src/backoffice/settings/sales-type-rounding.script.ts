/*
 * Puts the rounding functions on globalThis, where the editor and list use them.
 */
import { label, markup, mount } from './sales-type-rounding';

const salesTypeRounding = Object.freeze({ markup, mount, label });
globalThis.NalvoSalesTypeRounding = salesTypeRounding;

declare global {
  var NalvoSalesTypeRounding: typeof salesTypeRounding | undefined;
}
