import type { Combo, Item } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { cacheKeys } from '../../data/cache-keys';
import { refreshPosProductGrid } from '../products/product-grid';

/** Shows a menu price that was saved at once, also where lists are drawn from the cache. */
export function takeMenuPrice(type: 'items' | 'combos', id: number, saved: Partial<Item & Combo>): void {
  const cached = type === 'items' ? [cacheKeys.menuItems(), cacheKeys.items()] : [`combos:${state.storeId}:`];
  const lists = [state.posData?.[type], ...cached.map(key => state.cache[key])];
  for (const list of lists) {
    const row = rowById(list as (Item | Combo)[] | undefined, id);
    if (!row) continue;
    Object.assign(row, saved);
    if (type === 'items') followMenuPrice(row as Item);
  }
  refreshPosProductGrid();
}

/** While a season lasts, its price holds. */
function followMenuPrice(item: Item): void {
  if (item.seasonal_price_active) return;
  item.effective_sell_price = Number(item.sell_price) || 0;
  item.effective_member_price = Number(item.member_price ?? item.sell_price) || 0;
}
