import { bind } from './row-ordering';
import { mergeVisibleOrder } from './visible-order';

/** Puts the rows of a list in order by mouse, finger and arrow keys. Whoever draws the list saves the order. */
const catalogOrder = { bind, mergeVisibleOrder };
globalThis.NalvoCatalogOrder = catalogOrder;

declare global {
  var NalvoCatalogOrder: typeof catalogOrder | undefined;
}
