/*
 * Finds an item in the loaded data and passes it on if it can be sold at this moment; a refusal
 * redraws the product grid and shows the reason as an error.
 */
import type { Item } from '../../shared/records';
import { rowById } from '../../shared/row-by-id';
import { tr } from '../../shell/language';
import { namedToast } from '../../shell/notices';
import { state } from '../../shell/state';
import { refreshPosProductGrid } from './product-grid';
import { itemSaleAvailability } from './sale-availability';

/** The item, if it can be sold now; else the cashier learns why not. */
export function sellableItem(itemId: number | string): Item | null {
  const item = rowById(state.posData?.items, itemId);
  const availability = item && itemSaleAvailability(item);
  if (item && availability?.available) return item;
  refreshPosProductGrid();
  // A found item has an availability, so its label is there.
  namedToast(item ? `${item.name} · ${availability!.label}` : tr('This item is no longer in the menu.'), 'error');
  return null;
}
