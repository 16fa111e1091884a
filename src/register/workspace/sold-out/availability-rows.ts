import { isDefaultOption } from '../../../shared/catalog/item-names';
import { hasRunOut } from '../../../shared/catalog/sizes';
import type { Category, Epoch, Flag, Item, Option, SaleQuantityLimit } from '../../../shared/records';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { cashierAvailabilityStockDepleted } from '../../catalog/selling/sale-availability';
import { isOff } from '../../catalog/ticket-access';

export type AvailabilityType = 'items' | 'options' | 'toppings';

/** What can be sold out: a dish, one of its options, or a topping. */
export interface AvailabilityRow {
  id: number;
  name: string;
  image_url?: string;
  category_id?: number | null;
  sku?: string;
  barcode?: string;
  is_for_sale?: Flag;
  /** The row's own mark, where `is_for_sale` also follows from other rules. */
  catalog_is_for_sale?: Flag;
  sale_quantity_limit?: SaleQuantityLimit | null;
  stock_tracking_enabled?: Flag;
  stock_quantity?: number;
  /** Of an item, an option and a topping. */
  sell_price?: number;
  general_price?: number;
  price?: number;
  delete_time?: Epoch | null;
  /** Whose option it is. */
  item?: Item;
}

export interface AvailabilityData {
  items?: Item[];
  options?: Option[];
  categories?: Category[];
}

export function cashierAvailabilityRows(
  { items = [], options = [] }: AvailabilityData,
  type: AvailabilityType,
  toppings: readonly AvailabilityRow[],
): AvailabilityRow[] {
  if (type === 'items') {
    // Each size runs out by itself.
    const inSizes = new Set(options.filter(option => option.stock_tracking_enabled).map(({ item_id }) => item_id));
    return items.map(item => (inSizes.has(item.id) ? { ...item, stock_tracking_enabled: 0 } : item));
  }
  // The register's copy has a topping once for each item that offers it.
  if (type === 'toppings') return [...new Map(toppings.map(topping => [topping.id, topping])).values()];
  const byId = new Map(items.map(item => [Number(item.id), item]));
  return options.flatMap(option => {
    const item = byId.get(Number(option.item_id));
    if (!item) return [];
    const { image_url = '', category_id = null } = item;
    const name = isDefaultOption(option) ? item.name : `${item.name} · ${option.name}`;
    return { ...option, name, image_url, category_id, item };
  });
}

/** What a view of rows knows of each. */
export interface AvailabilityFacts {
  type: AvailabilityType;
  categoryOf: (row: AvailabilityRow) => string;
  isDepleted: (row: AvailabilityRow) => boolean;
  /** For whatever reason. */
  isUnavailable: (row: AvailabilityRow) => boolean;
}

export function availabilityFacts(
  type: AvailabilityType,
  categories: readonly Category[],
  allowNegativeInventory: boolean | undefined,
): AvailabilityFacts {
  const names = new Map(categories.map(({ id, name }) => [Number(id), name]));
  const isDepleted = (row: AvailabilityRow) => cashierAvailabilityStockDepleted(row, type, allowNegativeInventory);
  return {
    type,
    categoryOf: ({ category_id }) =>
      type === 'toppings' ? tr('Topping') : (names.get(Number(category_id)) ?? tr('Uncategorised')),
    isDepleted,
    isUnavailable: row => isOff(row.is_for_sale) || isUsedUp(row) || isDepleted(row),
  };
}

/** A limit without a number has nothing left. */
function isUsedUp({ sale_quantity_limit: limit }: AvailabilityRow): boolean {
  return !!limit && hasRunOut({ remaining: Number(limit.remaining ?? 0) });
}

/** Somebody marked it, whatever else keeps it from being sold. */
export function isMarkedSoldOut({ catalog_is_for_sale, is_for_sale }: AvailabilityRow): boolean {
  return isOff(catalog_is_for_sale ?? is_for_sale);
}

/** An item whose sizes have the prices has none of its own. */
export function priceOf({ sell_price, general_price, price }: AvailabilityRow): string {
  const own = sell_price ?? general_price ?? price;
  return own == null ? '' : idr(Number(own));
}
