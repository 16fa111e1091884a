/*
 * Builds the picture of an outlet's stock that other code works from. stockItems reads items,
 * sizes, variants, barcodes and categories once per call and joins them in memory. thingsOf then
 * flattens the result into single things that can hold a stock, and isTracked and isLow judge such
 * a thing by its own row.
 */
import { isOff } from '../../../../src/shared/flags';
import type { Flag, Item } from '../../../../src/shared/records';
import type { Row } from '../../demo/demo-business';
import type { Service } from '../../service';
import type { Stocked } from '../../stock-book';

export interface StockItem extends Row, Omit<Item, 'id' | 'store_id'> {
  store_id?: number;
  category_name?: string;
  options: StockChoice[];
  variants: StockChoice[];
}

export interface StockChoice extends Row {
  item_id: number;
  name: string;
}

/** An outlet's items with their sizes and variants: what of them has a stock, and what could. */
export function stockItems({ records }: Service, store: number | number[]): StockItem[] {
  const choices = (type: 'options' | 'variants') => {
    // Grouped once by item, so that joining needs no search for each item.
    const byItem = new Map<number, StockChoice[]>();
    for (const row of records.list<StockChoice>(type, { store }))
      byItem.set(row.item_id, [...(byItem.get(row.item_id) ?? []), row]);
    return byItem;
  };
  const [options, variants] = [choices('options'), choices('variants')];
  // Keyed by size; if a size has several barcodes, the last one listed stays.
  const barcodes = new Map(records.list('item-barcodes', { store }).map(row => [row['option_id'], row['barcode']]));
  const categories = new Map(records.list('categories', { store }).map(({ id, name }) => [id, String(name)]));
  return records.list<StockItem>('items', { store, sort: 'sort_order' }).map(item => ({
    ...item,
    category_name: categories.get(Number(item.category_id)) ?? '',
    options: (options.get(item.id) ?? []).map(row => ({ ...row, barcode: barcodes.get(row.id) ?? null })),
    variants: variants.get(item.id) ?? [],
  }));
}

/** What can be counted: an item, or one of its sizes or variants. */
export interface StockThing {
  type: Exclude<Stocked, 'ingredients'>;
  item: StockItem;
  /**
   * For type items this is the item itself, so callers read stock fields from row in all cases.
   */
  row: StockItem | StockChoice;
}

/**
 * An item that must be sold in a size has no entry of its own; its sizes and variants follow in
 * its place.
 */
export function thingsOf(items: readonly StockItem[]): StockThing[] {
  return items.flatMap(item => [
    ...(item.option_selection_required ? [] : [{ type: 'items' as const, item, row: item }]),
    ...item.options.map(row => ({ type: 'options' as const, item, row })),
    ...item.variants.map(row => ({ type: 'variants' as const, item, row })),
  ]);
}

export const isTracked = ({ row }: StockThing): boolean => !!row.stock_tracking_enabled;

export function isLow(thing: StockThing): boolean {
  const { inventory_warning_enabled, stock_quantity, low_stock_threshold } = thing.row;
  const warns = !isOff(inventory_warning_enabled as Flag | undefined);
  // Reaching the threshold is enough: 2 left with a threshold of 2 is low. Without tracking
  // nothing is low.
  return isTracked(thing) && warns && Number(stock_quantity ?? 0) <= Number(low_stock_threshold ?? 0);
}
