/*
 * Puts the picker on the global object, for code without imports.
 */
import { bind, markup, matches } from './ingredient-picker';

const ingredientPicker = { markup, bind, matches };
globalThis.NalvoIngredientPicker = ingredientPicker;

declare global {
  var NalvoIngredientPicker: typeof ingredientPicker | undefined;
}
