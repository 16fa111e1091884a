export { moveIngredient } from './ingredient-movement';
export { deleteStockDocument, openItemStockDocument } from './stock-document-actions';
export { renderTrackingStock } from './tracking-stock';
