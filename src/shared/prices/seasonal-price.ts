import type { Item, SeasonalPrice } from '../records';
import { sameId } from '../row-by-id';

/** The prices that hold now, beside the item's own. */
export type EffectivePrices = Required<
  Pick<Item, 'effective_sell_price' | 'effective_member_price' | 'seasonal_price_active' | 'seasonal_price_window'>
>;

/** The price window that holds for a seasonal item: of several, the one that began last. */
export function activeSeasonalWindow(
  item: Pick<Item, 'id' | 'is_seasonal'>,
  windows: readonly SeasonalPrice[],
  at: number = Date.now(),
): SeasonalPrice | null {
  if (!item.is_seasonal) return null;
  return windows
    .filter(window => sameId(window.item_id, item.id) && !window.delete_time)
    .filter(window => seasonalWindowStatus(window, at)[0] === 'active')
    .reduce<SeasonalPrice | null>((latest, window) => (latest && !isLater(window, latest) ? latest : window), null);
}

function isLater(window: SeasonalPrice, than: SeasonalPrice): boolean {
  return window.start_time === than.start_time ? window.id > than.id : window.start_time > than.start_time;
}

/** What an item costs at a time. Members pay the general price where they have none of their own. */
export function effectivePrices(item: Item, windows: readonly SeasonalPrice[], at: number): EffectivePrices {
  const window = activeSeasonalWindow(item, windows, at);
  const price = Number(window ? window.price : item.sell_price) || 0;
  return {
    effective_sell_price: price,
    effective_member_price: Number((window ?? item).member_price ?? price),
    seasonal_price_active: window !== null,
    seasonal_price_window: window,
  };
}

export function withEffectiveSeasonalPrice(
  item: Item,
  windows: readonly SeasonalPrice[],
  at: number = Date.now(),
): Item & EffectivePrices {
  return { ...item, ...effectivePrices(item, windows, at) };
}

export type SeasonalWindowStatus = 'inactive' | 'scheduled' | 'ended' | 'active';

export function seasonalWindowStatus(
  { active, start_time, end_time }: SeasonalPrice,
  at: number = Date.now(),
): [status: SeasonalWindowStatus, label: string] {
  if (!active) return ['inactive', 'Inactive'];
  if (start_time > at) return ['scheduled', 'Scheduled'];
  return end_time <= at ? ['ended', 'Ended'] : ['active', 'Active now'];
}
