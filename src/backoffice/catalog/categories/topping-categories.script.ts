/*
 * Puts both functions on the global object, for code without imports.
 */
import { markup, mount } from './topping-categories';

const toppingCategories = { markup, mount };
globalThis.NalvoToppingCategories = toppingCategories;

declare global {
  var NalvoToppingCategories: typeof toppingCategories | undefined;
}
