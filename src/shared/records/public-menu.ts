import type {
  Category,
  Combo,
  ComboItem,
  Fee,
  Item,
  ItemFee,
  ItemTopping,
  Option,
  Table,
  TableGroup,
  Variant,
} from './catalog';
import type { Coupon, MemberCardAccount, MemberCardLevel, MemberCardType, PointRules, Promotion } from './member';
import type { DeliveryRules, HourRange, OnlineOutletRules, OutletDayHours, OutletPhoto } from './online-services';
import type { SalesRules } from './pos-data';
import type { Store } from './session';
import type { BusinessType, Channel, Epoch, Flag, Weekday } from './values';

/** An outlet's menu with its rules and its face, as its guests get it. */
export interface PublicMenuReply {
  store: Pick<Store, 'name'> & Partial<Pick<Store, 'address' | 'phone' | 'timezone'>>;
  /** The brand is shown in preference to the name. */
  company: { name?: string; brand_name?: string; business_type?: BusinessType };
  terminology?: unknown;
  language?: string;
  branding?: { logo?: { url: string; alt_text?: string } | null };
  customer_menu?: Partial<CustomerMenuProfile>;
  checkout: PublicCheckoutRules;
  ordering_rules: OrderingRules;

  /** Set when the table's code was accepted. */
  table?: GuestTable | null;
  table_group?: Pick<TableGroup, 'name'> | null;
  /** Set when the guest's own code was accepted. Like a table, it leaves dining in as the only way to order. */
  guest_qr_session?: { expires_time: Epoch | null } | null;

  categories: PublicCategory[];
  items: PublicItem[];
  combos: PublicCombo[];
  promotions: PublicPromotion[];
  /** Those that an order of this guest gets. */
  fees: PublicFee[];
  fee_bindings: Pick<ItemFee, 'fee_id' | 'item_id'>[];
  combo_fee_bindings: { fee_id: number; combo_id: number }[];
  reviews?: ReviewSummary;

  available_member_cards?: CardOffer[];
  coupons?: PublicCoupon[];

  // set for a signed-in member only
  member?: PublicMember | null;
  member_card?: PublicCard | null;
  member_cards?: PublicCard[];
  /** The member also works for the company. */
  work_context?: { view?: string; company_name?: string } | null;
  point_rules?: Partial<Pick<PointRules, 'redemption_enabled' | 'max_redemption_percent'>>;
}

export type PublicPromotion = Pick<
  Promotion,
  | 'name'
  | 'description'
  | 'scope'
  | 'item_selection'
  | 'item_ids'
  | 'minimum_spend'
  | 'applies_outlet'
  | 'applies_delivery'
  | 'marketing_plan'
  | 'discount_type'
  | 'value'
  | 'buy_quantity'
  | 'free_quantity'
  | 'nth_quantity'
  | 'minimum_repeat'
  | 'multiply_limit_enabled'
  | 'multiply_limit'
>;

export type PublicCategory = Pick<Category, 'id' | 'name' | 'bilingual_name' | 'parent_category_id'>;

/** A fee, and whether the way in which this guest orders charges it. */
export type PublicFee = Pick<
  Fee,
  'id' | 'name' | 'fee_type' | 'calculation' | 'value' | 'enabled' | 'is_global' | 'apply_scope'
> & { selected_by_sales_type?: boolean; unselected?: boolean };

export type GuestTable = Pick<
  Table,
  | 'name'
  | 'code'
  | 'minimum_spend_enabled'
  | 'minimum_spend'
  | 'surcharge_enabled'
  | 'surcharge_calculation'
  | 'surcharge_value'
>;

/** How a price comes about for this guest. */
export interface GuestPriceTier {
  /** Shown where nothing has to be chosen. */
  display_price?: number | null;
  /** Anything but these two: the general price. */
  price_tier?: 'member_price' | 'percentage' | string | null;
  price_discount_percent?: number | null;
}

export interface PublicItem
  extends GuestPriceTier,
    Pick<
      Item,
      | 'id'
      | 'name'
      | 'description'
      | 'image_url'
      | 'category_id'
      | 'is_recommended'
      | 'menu_access_json'
      | 'min_order'
      | 'sell_price'
      | 'member_price'
      | 'effective_sell_price'
      | 'effective_member_price'
      | 'tax_mode'
      | 'option_selection_required'
      | 'stock_tracking_enabled'
      | 'stock_quantity'
      | 'is_weighing_item'
      | 'selling_unit'
      | 'quantity_multiplier'
      | 'is_time_item'
      | 'time_unit_minutes'
    > {
  /** Missing: all. */
  allowed_channels?: Channel[];
  extra_fees?: ProductFee[];
  sold_out?: Flag;
  options?: PublicOption[];
  variants?: PublicVariant[];
  toppings?: PublicTopping[];
}

export type ProductFee = Pick<Fee, 'fee_type' | 'calculation' | 'value'>;
export type PublicOption = Pick<
  Option,
  | 'id'
  | 'name'
  | 'general_price'
  | 'member_price'
  | 'min_order'
  | 'is_for_sale'
  | 'stock_tracking_enabled'
  | 'stock_quantity'
> & { display_price?: number };
export type PublicVariant = Pick<
  Variant,
  | 'id'
  | 'name'
  | 'group_name'
  | 'selection_type'
  | 'is_required'
  | 'general_price'
  | 'member_price'
  | 'price_delta'
  | 'is_for_sale'
>;
export type PublicTopping = Pick<ItemTopping, 'id' | 'name' | 'price' | 'image_url'>;

export interface PublicCombo
  extends GuestPriceTier,
    Pick<
      Combo,
      'id' | 'name' | 'description' | 'image_url' | 'category_id' | 'is_recommended' | 'min_order' | 'sell_price'
    > {
  allowed_channels?: Channel[];
  extra_fees?: ProductFee[];
  sold_out?: Flag;
  items: PublicComboItem[];
}

export interface PublicComboItem
  extends Pick<
    ComboItem,
    'id' | 'quantity' | 'variant_name' | 'price_delta' | 'group_name' | 'group_mode' | 'required_quantity'
  > {
  name: string;
  /** False: sold out. */
  available?: boolean;
  allowed_channels?: Channel[];
}

export interface PublicCheckoutRules
  extends Pick<
    SalesRules,
    'tax_enabled' | 'extra_fee_enabled' | 'tax_before_discount' | 'tax_on_item' | 'exclude_delivery_from_tax'
  > {
  customer_tipping_enabled?: boolean;
  /** Missing: 5, 10 and 15. */
  tip_percentages?: number[];
}

/** How the outlet takes orders, bookings and queuing guests. */
export interface OrderingRules {
  pickup_enabled?: boolean;
  /** Paid for at the outlet. */
  pickup_offline_payment?: boolean;
  /** Only false switches it off. */
  dine_in_enabled?: boolean;
  outlet?: OutletPublicInfo;
  delivery?: PublicDeliveryRules;
  queue?: { active?: boolean };
  reservation?: { active?: boolean; advance_days?: number; weekdays?: Weekday[] };
}

/** When the outlet is open, and what it tells about itself. */
export interface OutletPublicInfo extends Partial<Pick<OnlineOutletRules, 'by_week' | 'daily_hours' | 'info'>> {
  /** Only false is closed. */
  open_now?: boolean;
  days?: Omit<OutletDayHours, 'intervals'>[];
  photos?: Omit<OutletPhoto, 'id'>[];
}

export interface PublicDeliveryRules
  extends Partial<Pick<DeliveryRules, 'active' | 'area_km' | 'minimum_order_amount' | 'fee_mode'>> {
  open_now?: boolean;
  opening_hours?: HourRange[];
  distance_fees?: Omit<DeliveryRules['distance_fees'][number], 'id'>[];
  time_fees?: Omit<DeliveryRules['time_fees'][number], 'id'>[];
  outlet_location?: DeliveryRules['pickup_location'];
  /** Missing: both. */
  payment_methods?: ('member_card' | 'points')[];
}

/** The answer to whether orders are taken right now. */
export interface OrderingAvailability {
  outlet: OutletPublicInfo;
  pickup: { enabled?: boolean; offline_payment?: boolean };
  delivery: PublicDeliveryRules;
}

type TextSuffix = 'en' | 'id' | 'zh' | 'ko' | 'ja';
type HeroTexts = { [Field in `hero_${'kicker' | 'title' | 'text' | 'badge'}_${TextSuffix}`]?: string };

/** The face that an outlet gives its menu. */
export interface CustomerMenuProfile extends HeroTexts {
  primary_color: string;
  secondary_color: string;
  accent_color: string;
  background_color: string;
  card_style: 'rounded' | 'square';
  show_company_name: boolean;
  show_store_name: boolean;
  show_address: boolean;
  logo_scope?: 'none' | 'company' | 'store';
  cover_photo_id?: number | null;
  cover_image_url?: string | null;
}

export interface ReviewSummary {
  count: number;
  average: number | null;
  recent: { display_name: string; rating: number; content: string; create_time: Epoch }[];
}

// the signed-in member

export interface PublicMember {
  id: number;
  name: string;
  email?: string | null;
  phone?: string | null;
  level_name?: string | null;
  points_balance?: number;
  /** Year-month-day. */
  date_of_birth?: string | null;
  joined_time?: Epoch;
  total_spend?: number;
}

export type PublicCard = Pick<
  MemberCardAccount,
  | 'id'
  | 'card_type_id'
  | 'card_name'
  | 'card_number'
  | 'balance'
  | 'active'
  | 'eligible'
  | 'frozen'
  | 'prepaid_enabled'
  | 'discount_type'
  | 'discount_percent'
  | 'design'
  | 'primary_color'
  | 'secondary_color'
  | 'text_color'
> & {
  level?: Pick<MemberCardLevel, 'active' | 'name' | 'point_multiplier'> | null;
  /** Accepted everywhere; else at the named outlets. */
  all_company_outlets?: boolean;
  outlet_names?: string[];
  issued_time?: Epoch;
};

/** A card that the member may add. */
export type CardOffer = Pick<MemberCardType, 'id' | 'name'> &
  Partial<
    Pick<
      MemberCardType,
      | 'discount_type'
      | 'discount_percent'
      | 'prepaid_enabled'
      | 'design'
      | 'primary_color'
      | 'secondary_color'
      | 'text_color'
    >
  > & { owned?: boolean };

export type PublicCoupon = Pick<Coupon, 'code' | 'name' | 'discount_type' | 'value'> &
  Partial<
    Pick<
      Coupon,
      | 'description'
      | 'validity_type'
      | 'claim_valid_days'
      | 'max_per_user'
      | 'applies_delivery'
      | 'applies_outlet'
      | 'scope'
      | 'item_ids'
      | 'combine_coupons'
    >
  > & { public_id: string; has_active_claim?: boolean; available_now?: boolean; can_claim?: boolean };
