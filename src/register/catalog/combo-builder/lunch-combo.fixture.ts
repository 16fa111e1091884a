/*
 * Supplies one small catalog whose rows, variants and toppings reach the special cases of the
 * choice functions: fixed variants, deleted or unsold entries, required toppings and groups of
 * several modes. The ids tie the records together, so changing one means changing those that refer
 * to it.
 */
import type { Combo, ComboItem, Item, ItemTopping, Option, Variant } from '../../../shared/records';
import type { ComboCatalog } from './component-choices';

/** For tests: a combo with a fixed drink and a group of each kind. */
const item = (id: number, name: string): Item => ({ id, name, sell_price: 0 });

/**
 * Belongs to item 12, the noodles, unless `more` says otherwise, since it is spread last.
 */
const variant = (id: number, name: string, group_name: string, more: Partial<Variant> = {}): Variant => ({
  id,
  item_id: 12,
  name,
  group_name,
  selection_type: 'single',
  is_for_sale: 1,
  ...more,
});

/**
 * Rice and noodles share a group name only if blanks and case are ignored, and they ask for 2 and
 * 9. Item 14 of the sauce is not in the catalog, so its name comes from `item_name`.
 */
export const rows = {
  tea: { id: 1, item_id: 10, quantity: 1 },
  rice: { id: 2, item_id: 11, quantity: 2, price_delta: 1_000, group_name: 'Main', required_quantity: 2 },
  noodles: { id: 3, item_id: 12, quantity: 1, variant_id: 32, group_name: ' main ', required_quantity: 9 },
  snack: { id: 4, item_id: 13, quantity: 1, group_name: 'Snack', group_mode: 'optional', required_quantity: 2 },
  sauce: {
    id: 5,
    item_id: 14,
    item_name: 'Sambal',
    quantity: 1,
    group_name: 'Sauce',
    group_mode: 'range',
    required_quantity: 3,
  },
} satisfies Record<string, ComboItem>;

export const lunch: Combo = {
  id: 7,
  name: 'Makan siang',
  name_zh: '午餐',
  sell_price: 50_000,
  items: Object.values(rows),
};

/**
 * By `sort_order`, then id, the noodles offer 31, 36, 34, 33, 32; the deleted 35 is left out.
 * Topping 43 appears only for a selection that already has it.
 */
export const catalog: ComboCatalog = {
  items: [item(10, 'Teh'), item(11, 'Nasi'), item(12, 'Mie'), item(13, 'Tempe')],
  options: [{ id: 51, item_id: 10, name: 'default_sku_name', general_price: 0, is_for_sale: 1 } satisfies Option],
  variants: [
    variant(31, 'Small', 'Size', { price_delta: -500 }),
    variant(32, 'Large', 'Size', { price_delta: 4_000, sort_order: 5 }),
    variant(33, 'Hot', 'Spice', { sort_order: 2, is_required: 1 }),
    variant(34, 'Mild', 'Spice', { sort_order: 1, price_delta: 500 }),
    variant(35, 'Gone', 'Spice', { delete_time: 1 }),
    variant(36, 'Egg', 'Extras', { selection_type: 'multiple' }),
  ],
  toppings: [
    { id: 41, item_id: 11, name: 'Telur', price: 3_000, required: 1 } satisfies ItemTopping,
    { id: 42, item_id: 11, name: 'Kerupuk', price: 2_000, max_quantity: 3 } satisfies ItemTopping,
    { id: 43, item_id: 11, name: 'Habis', price: 2_000, is_for_sale: 0 } satisfies ItemTopping,
  ],
  combos: [lunch],
};
