import { effectivePrices } from '../../../shared/prices/seasonal-price';
import type { Combo, Item } from '../../../shared/records';
import { rowById } from '../../../shared/row-by-id';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { cacheKeys } from '../../data/cache-keys';
import { refreshPosProductGrid } from '../products/product-grid';

/** Shows a menu price that was saved at once, also where lists are drawn from the cache. */
export function takeMenuPrice(type: 'items' | 'combos', id: number, saved: Partial<Item & Combo>): void {
  const cached = type === 'items' ? [cacheKeys.menuItems(), cacheKeys.items()] : [`combos:${state.storeId}:`];
  const seasons = state.posData?.seasonalPrices ?? [];
  const lists = [state.posData?.[type], ...cached.map(key => state.cache[key])];
  for (const list of lists) {
    const row = rowById(list as (Item | Combo)[] | undefined, id);
    if (!row) continue;
    Object.assign(row, saved);
    // While a season lasts, its price holds.
    if (type === 'items') Object.assign(row, effectivePrices(row as Item, seasons, offline.trustedClockNow()));
  }
  refreshPosProductGrid();
}
