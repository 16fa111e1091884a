import type { Flag, Option, SaleSchedule, Variant } from '../../shared/records';

/**
 * What the editors of the catalog read and write beside the records that the register sells from. Items, options,
 * variants, toppings, combos and categories themselves stand in `src/shared/records/catalog.ts`.
 */
export { menuAccessOf } from '../../shared/catalog/menu-access';
export type { Category, Combo, ComboItem, Fee, Item, Option, Topping, Variant } from '../../shared/records';

/** A value as the outlet's whole list has it. A negative id stands for a shared definition. */
export interface VariantDefinition extends Omit<Variant, 'item_id'> {
  item_id?: number | null;
  item_name?: string;
  /** The outlet's named group. */
  variant_catalog_group_id?: number | null;
  /** The items that use a shared definition. */
  shared_items?: SharedVariantItem[];
}

export interface SharedVariantItem {
  name: string;
  general_price?: number | null;
  member_price?: number | null;
  price_delta?: number;
}

/** A name for groups of variants; the values name it in `group_name`. */
export interface NamedVariantGroup {
  id: number;
  name: string;
  bilingual_name?: string;
}

/** An ingredient as the recipe offers it. */
export interface RecipeIngredient {
  id: number;
  name: string;
  sku?: string;
  category_name?: string;
  category_code?: string;
  /** The unit's symbol, such as "g". */
  symbol?: string;
  unit_id?: number | null;
  cost_per_unit?: number | null;
}

export interface Unit {
  id: number;
  name?: string;
  symbol?: string;
}

/** What one sold item takes from stock. */
export interface RecipeLine {
  ingredient_id: number;
  quantity: number;
}

/** Offers a topping with an item. */
export interface ToppingLink {
  topping_id: number;
  required?: Flag;
  /** Missing: 3. */
  max_quantity?: number;
}

export interface ToppingCategory {
  id: number;
  name: string;
  /** Only a positive id names a parent. */
  parent_category_id?: number | null;
  description?: string;
  color?: string;
  sort_order?: number;
  active?: Flag;
}

/** A saved picture of an item or a combo. */
export interface ProductPicture {
  id: number;
  url: string;
  alt_text?: string;
}

/** A mark such as "Spicy"; items name its key in `labels_json`. */
export interface ItemLabel {
  key: string;
  /** Built in, with a title for each language. */
  preset?: boolean;
  en?: string;
  id?: string;
  'zh-CN'?: string;
  /** The title of an outlet's own label. */
  name?: string;
  icon?: string;
  image_url?: string;
}

/** An option as it is saved. */
export type OptionBody = Required<
  Pick<
    Option,
    | 'name'
    | 'sku'
    | 'general_price'
    | 'cost_price'
    | 'min_order'
    | 'sort_order'
    | 'stock_tracking_enabled'
    | 'low_stock_threshold'
    | 'is_for_sale'
  >
> & { member_price: number | null };

/** A variant as it is saved, with all others of its item. */
export interface VariantBody {
  /** Null for a new one. */
  id: number | null;
  shared_variant_id?: number;
  name: string;
  name_id?: string;
  name_zh?: string;
  name_ko?: string;
  name_ja?: string;
  sku: string;
  group_name: string | null;
  /** The item's final price once chosen, even 0; null changes nothing. */
  general_price: number | null;
  member_price: number | null;
  cost_price?: number | null;
  price_delta: number;
  selection_type: 'single' | 'multiple';
  is_required: boolean;
  sort_order: number;
  is_for_sale: boolean;
}

/** Which variants somebody changed: the service refuses to replace others. */
export interface VariantVersion {
  id: number;
  update_time: number;
}

export type ScheduleBody = Required<Omit<SaleSchedule, 'weekdays'>> & { weekdays: number[] };

/** The older default option, which customers never see by name. */
export const LEGACY_DEFAULT_OPTION = 'default_sku_name';

export function isLegacyDefault(name: string | null | undefined): boolean {
  return (name ?? '').trim().toLowerCase() === LEGACY_DEFAULT_OPTION;
}

/** The days of a sale window, which old rows keep as text such as "1,3,5". None named: every day. */
export function weekdaysOf({ weekdays }: Pick<SaleSchedule, 'weekdays'>): number[] {
  if (weekdays === undefined || weekdays === null) return [0, 1, 2, 3, 4, 5, 6];
  const days = typeof weekdays === 'string' ? weekdays.split(',').filter(day => day.trim()) : weekdays;
  return days.map(Number);
}
