export { moveIngredient } from './ingredient-movement';
export { deleteStockDocument, openItemStockDocument } from './pending';
