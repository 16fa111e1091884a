import type { Calculation, Channel, Epoch, Flag, Weekday } from './values';

// What is sold

export interface Item extends SaleRules {
  id: number;
  store_id?: number;
  /** Missing: uncategorised. */
  category_id?: number | null;

  name: string;
  name_en?: string;
  name_zh?: string;
  /** The name in a second language. */
  bilingual_name?: string;
  description?: string;
  description_en?: string;
  details?: string;
  /** JSON list of label keys. */
  labels_json?: string;
  image_url?: string;
  sku?: string;
  barcode?: string;

  sell_price: number;
  /** None: members pay the general price. */
  member_price?: number | null;
  cost_price?: number | null;
  /** Whether the item is taxed as the outlet says, always, or never. */
  tax_mode?: 'store' | 'on' | 'off';
  /** Prices in force now; set when the register loads the item. */
  effective_sell_price?: number;
  effective_member_price?: number;
  seasonal_price_active?: boolean;
  seasonal_price_window?: SeasonalPrice | null;

  min_order?: number;
  /** Sold only with one of its options. */
  option_selection_required?: Flag;
  /** Sold by measure: each order unit is `quantity_multiplier` of `selling_unit`. */
  is_weighing_item?: Flag;
  selling_unit?: SellingUnit;
  quantity_multiplier?: number;
  /** Sold by time: each order unit lasts `time_unit_minutes`. */
  is_time_item?: Flag;
  time_unit_minutes?: number;

  is_seasonal?: Flag;
  is_recommended?: Flag;
  /** No member price, promotion, coupon, voucher or whole-order discount. */
  is_non_discounted?: Flag;

  sale_start_time?: Epoch | null;
  sale_end_time?: Epoch | null;
  sale_schedules?: SaleSchedule[];
  /** False: the service leaves the item out for this ticket's channel, sales type or member. */
  menu_access_allowed?: boolean;

  stock_tracking_enabled?: Flag;
  stock_quantity?: number;
  stock_unit?: string;
  low_stock_threshold?: number | null;
  cogs_per_unit?: number;
  cogs_source?: 'recipe' | 'direct_stock' | 'hybrid' | 'manual';

  /** None: behind those that people put in order. */
  sort_order?: number;
  delete_time?: Epoch | null;
}

export type SellingUnit = 'mg' | 'g' | 'kg' | 'ml' | 'l';

/** A named price of an item, the older way to offer sizes. */
export interface Option {
  id: number;
  item_id: number;
  /** "default_sku_name" marks the option that customers never see by name. */
  name: string;
  sku?: string;
  general_price: number;
  member_price?: number | null;
  cost_price?: number;
  min_order?: number;
  sort_order?: number;
  is_for_sale?: Flag;
  sale_quantity_limit?: SaleQuantityLimit | null;
  stock_tracking_enabled?: Flag;
  stock_quantity?: number;
  low_stock_threshold?: number;
  delete_time?: Epoch | null;
}

/** A value that the customer picks; values of an item with the same `group_name` form a group. */
export interface Variant {
  id: number;
  item_id: number;
  /** The shared definition that the value comes from. */
  shared_variant_id?: number | null;
  name: string;
  name_en?: string;
  name_id?: string;
  name_zh?: string;
  name_ko?: string;
  name_ja?: string;
  sku?: string;
  barcode?: string;

  group_name?: string | null;
  selection_type?: 'single' | 'multiple';
  is_required?: Flag;

  /** The item's final price once chosen, even 0. None: `price_delta` is added instead. */
  general_price?: number | null;
  member_price?: number | null;
  price_delta?: number;
  cost_price?: number | null;

  sort_order?: number;
  is_for_sale?: Flag;
  image_url?: string;
  update_time?: Epoch;
  delete_time?: Epoch | null;
}

export interface Topping {
  id: number;
  store_id?: number;
  category_id?: number | null;
  name: string;
  name_zh?: string;
  name_ko?: string;
  name_ja?: string;
  description?: string;
  price: number;
  sort_order?: number;
  image_url?: string;
  is_for_sale?: Flag;
  sale_quantity_limit?: SaleQuantityLimit | null;
  delete_time?: Epoch | null;
}

/** A topping as one item offers it. */
export interface ItemTopping extends Topping {
  item_id: number;
  required?: Flag;
  max_quantity?: number;
}

export interface Combo extends SaleRules {
  id: number;
  store_id?: number;
  category_id?: number | null;
  name: string;
  name_en?: string;
  name_zh?: string;
  description?: string;
  description_en?: string;
  details?: string;
  image_url?: string;
  sku?: string;
  barcode?: string;

  sell_price: number;
  member_price?: number | null;
  min_order?: number;
  is_recommended?: Flag;
  is_non_discounted?: Flag;

  items: ComboItem[];
  barcodes?: Barcode[];
  fee_ids?: number[];
  /** The three lists above are still on their way. */
  details_pending?: boolean;

  sort_order?: number;
  update_time?: Epoch;
  delete_time?: Epoch | null;
}

/** A component of a combo: always included, or a choice of its group. */
export interface ComboItem {
  id: number;
  item_id: number;
  item_name?: string;
  variant_id?: number | null;
  variant_name?: string;
  variant_is_for_sale?: Flag;
  variant_delete_time?: Epoch | null;
  /** Units for each pick. */
  quantity: number;
  /** Added to the combo's price for each pick. */
  price_delta?: number;

  /** Empty: always included. */
  group_name?: string;
  group_name_zh?: string | null;
  /** Choose exactly N, none up to N, 1 up to N; or every row is included. */
  group_mode?: 'quantity' | 'optional' | 'range' | 'required';
  /** N. */
  required_quantity?: number;
}

export interface Category {
  id: number;
  store_id?: number;
  name: string;
  bilingual_name?: string;
  name_zh?: string;
  description?: string;
  color?: string;
  image_url?: string;
  /** Only a positive id names a parent. */
  parent_category_id?: number | null;
  sort_order?: number;
  active?: Flag;
  delete_time?: Epoch | null;
}

export interface Barcode {
  barcode: string;
  item_id?: number | null;
  option_id?: number | null;
  option_name?: string;
  variant_id?: number | null;
}

// When and to whom it is sold

export interface SaleRules {
  is_for_sale?: Flag;
  sale_quantity_limit?: SaleQuantityLimit | null;
  /** `MenuAccess` as JSON text. */
  menu_access_json?: string;
}

export interface SaleQuantityLimit {
  /** Sold out at 0 and below. */
  remaining?: number;
}

/** An empty list allows all. */
export interface MenuAccess {
  /** Sold at the register unless false. */
  cashier_enabled?: boolean;
  /** Sold on the customer menu unless false. */
  qr_enabled?: boolean;
  combo_only?: boolean;
  /** "takeaway" is the older name of "pickup". */
  channels?: (Channel | 'takeaway')[];
  sales_type_ids?: number[];
  members_only?: boolean;
  member_level_ids?: number[];
}

/** An item with schedules sells while one of them is open. */
export interface SaleSchedule {
  enabled?: Flag;
  start_time?: Epoch | null;
  end_time?: Epoch | null;
  /** A list, or text such as "1,3,5". */
  weekdays?: Weekday[] | string;
  /** "HH:MM"; a start later than the end runs past midnight. */
  daily_start_time?: string | null;
  daily_end_time?: string | null;
  table_group_id?: number | null;
  table_ids?: number[];
}

/** A price that holds from `start_time` until just before `end_time`. */
export interface SeasonalPrice {
  /** Negative until the service knows it. */
  id: number;
  item_id: number;
  price: number;
  /** None: same as `price`. */
  member_price?: number | null;
  start_time: Epoch;
  end_time: Epoch;
  active?: Flag;
  delete_time?: Epoch | null;
}

// What is charged on top

export interface Fee {
  /** Null for a fee made at checkout or by a table's surcharge. */
  id: number | null;
  name: string;
  fee_type: FeeType;
  calculation: Calculation;
  /** Percent or rupiah. */
  value: number;
  enabled?: Flag;
  /** A tax on every order; others apply only to what they are bound to. */
  is_global?: Flag;
  apply_scope?: 'order' | 'all_items' | 'taxable_items';
  delete_time?: Epoch | null;
}

export type FeeType = 'tax' | 'service' | 'tip' | 'other';

/** Binds a fee to an item. */
export interface ItemFee {
  fee_id: number;
  item_id: number;
  delete_time?: Epoch | null;
}

// How and where it is sold

/** Where an order comes from. One with a platform or its own prices is a multi-menu. */
export interface SalesType {
  id: number;
  name: string;
  category: SalesCategory;
  /** How the register serves its orders. What guests take away, they pick up. */
  channel: Channel;
  /** Empty for a direct sale. */
  platform?: string;
  active: Flag;
  status: 'active' | 'inactive';

  fee_ids?: number[];
  /** What these are. */
  fees?: Pick<Fee, 'name' | 'calculation' | 'value' | 'enabled'>[];
  platform_fee?: { calculation: Calculation; value: number } | null;
  rounding_enabled?: Flag;
  rounding_rule?: RoundingRule | null;

  multi_menu?: MultiMenu | null;
  data?: { platform_fee_id?: number | null; multi_menu?: MultiMenu | null; platform?: string };
  /** A multi-menu's own fees stand in here. */
  data_json?: string;
  /** The row stands in for another. */
  duplicate_of_sales_type_id?: number | null;

  update_time?: Epoch;
  delete_time?: Epoch | null;
}

export type SalesCategory = 'dine_in' | 'pickup' | 'take_away' | 'delivery';

export interface RoundingRule {
  calculation: 'floor' | 'round' | 'ceil';
  /** The step in rupiah: 0.01, 0.1, 1, 10, 100, 500 or 1000. */
  unit: number;
}

/** The prices and hours of a sales type that has its own menu. */
export interface MultiMenu {
  parent_sales_type_id: number;
  general_adjustment_percent?: number;
  member_adjustment_percent?: number;
  /** Missing: every day. */
  weekdays?: Weekday[];
  /** "HH:MM"; a start later than the end runs past midnight. */
  start_time?: string;
  end_time?: string;
  /** Only false limits the menu to `items`. */
  all_items?: boolean;
  items?: MultiMenuItem[];
}

/** Without a price of its own, the adjusted catalog price holds. */
export interface MultiMenuItem {
  kind: 'item' | 'combo';
  id: number;
  general_price?: number | null;
  member_price?: number | null;
  /** Only false limits the item to `choices`. */
  all_choices?: boolean;
  choices?: {
    kind: 'option' | 'variant';
    id: number;
    general_price?: number | null;
    member_price?: number | null;
  }[];
}

export interface Table {
  id: number;
  store_id?: number;
  name: string;
  /** Names the table in its QR address. */
  code?: string;
  table_type?: 'small' | 'middle' | 'big' | 'round';
  /** None: no area. */
  table_group_id?: number | null;
  table_group_name?: string;
  table_group_unavailable?: Flag;
  capacity?: number;
  /** The older name of `capacity`. */
  max_guests?: number;
  /** Replaces the extra fees of dine-in orders. */
  surcharge_enabled?: Flag;
  surcharge_calculation?: Calculation;
  surcharge_value?: number;
  minimum_spend_enabled?: Flag;
  minimum_spend?: number;
  active?: Flag;
}

/** An area of the floor. */
export interface TableGroup {
  id: number;
  store_id?: number;
  name: string;
  /** Its tables may order only `item_ids`. */
  menu_restricted?: Flag;
  item_ids?: number[];
  description?: string | null;
  active?: Flag;
  /** As the service counts them. */
  table_count?: number;
  item_count?: number;
}
