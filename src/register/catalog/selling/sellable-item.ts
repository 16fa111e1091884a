/*
 * Looks an item up in the loaded menu and checks it against the current ticket at the moment of
 * sale, so callers need only handle null.
 */
import type { Item } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { namedToast } from '../../../shell/dialogs/notices';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { refreshPosProductGrid } from '../products/product-grid';
import { itemSaleAvailability } from './sale-availability';

/** The item, if it can be sold now; else the cashier learns why not. */
export function sellableItem(itemId: number | string): Item | null {
  const item = rowById(state.posData?.items, itemId);
  const availability = item && itemSaleAvailability(item);
  if (item && availability?.available) return item;
  // The card that was tapped may show an older state, so the grid is refreshed along with the
  // message.
  refreshPosProductGrid();
  namedToast(item ? `${item.name} · ${availability!.label}` : tr('This item is no longer in the menu.'), 'error');
  return null;
}
