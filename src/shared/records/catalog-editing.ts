import type { Option, SaleSchedule, Variant } from './catalog';
import type { Flag } from './values';

// What the office reads and writes of the catalog beside the records that the register sells from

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
