/*
 * Puts the add-on picker on the global object, for code without imports.
 */
import { bind, markup } from './topping-picker';

const toppingPicker = { markup, bind };
globalThis.NalvoToppingPicker = toppingPicker;

declare global {
  var NalvoToppingPicker: typeof toppingPicker | undefined;
}
