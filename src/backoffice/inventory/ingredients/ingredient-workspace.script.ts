import { create } from './ingredient-workspace';

const ingredientWorkspace = { create };
globalThis.NalvoIngredientWorkspace = ingredientWorkspace;

declare global {
  /** The back office's pages of ingredients. */
  var NalvoIngredientWorkspace: typeof ingredientWorkspace | undefined;
}
