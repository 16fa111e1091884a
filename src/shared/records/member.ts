import type { PaymentMethod } from './payment';
import type { Company, Store } from './session';
import type { Calculation, Epoch, Flag, Weekday } from './values';

// Members and their cards

export interface Member extends Partial<MemberPriceBenefit> {
  id: number;
  /** Shown when there is no member number. */
  public_id?: string;
  member_number?: string;
  name: string;
  phone: string;
  email?: string | null;
  /** Year-month-day; some rows carry it as `dob`. */
  date_of_birth?: string | null;
  dob?: string | null;
  avatar_url?: string | null;
  /** 0: no card is issued or topped up; balances and history stay. */
  active?: Flag;

  points_balance?: number;
  /** Points usable at this outlet; `points_balance` when missing. */
  available_points?: number;
  /** The balances of all cards. */
  stored_value_balance?: number;
  total_spend?: number;

  member_cards?: MemberCardAccount[];
  /** The first card. */
  member_card?: MemberCardAccount | null;

  /** The older tiers. */
  level_id?: number | null;
  level_multiplier?: number | null;

  // from the system before this one
  legacy_profile_history?: {
    name: string;
    phone: string;
    email: string;
    active: Flag;
    updated_time: Epoch;
    points: number;
  }[];
  unassigned_legacy_cards?: { card_number: string }[];
}

/** The price benefit of the member's card, as the register's member list carries it. */
export interface MemberPriceBenefit {
  card_discount_type: CardDiscountType;
  card_discount_percent: number;
  card_discount_scope: 'all' | 'selected';
  card_discount_item_ids: number[];
  card_discount_combo_ids: number[];
}

export type CardDiscountType = 'none' | 'percentage' | 'member_price';

/** One card of a member. */
export interface MemberCardAccount {
  /** Negative while only an offline register knows the card. */
  id: number;
  member_id: number;
  card_type_id: number;
  card_name: string;
  card_number: string;
  /** Stored value. */
  balance: number;

  active: Flag;
  /** Usable at this outlet. */
  eligible?: Flag;
  /** Keeps its balance, takes no top-up. */
  frozen?: Flag;
  prepaid_enabled?: Flag;
  card_type_active?: Flag;

  level_id?: number | null;
  level?: Pick<MemberCardLevel, 'id' | 'name' | 'point_multiplier' | 'active'> | null;
  discount_type?: CardDiscountType;
  discount_percent?: number;
  design?: CardDesign;
  primary_color?: string;
  secondary_color?: string;
  text_color?: string;

  /** What this card may be topped up with. */
  plans?: TopupPlan[];
  /** The newest first. */
  transactions?: WalletTransaction[];
  /** False: the offline copy holds no history. */
  history_available?: boolean;

  offline_pending?: boolean;
  offline_mutation_id?: string;
}

/** A card programme of the company. */
export interface MemberCardType {
  id: number;
  name: string;
  active: Flag;
  /** Empty: every outlet, later ones too. */
  store_ids: number[];
  prepaid_enabled: Flag;
  online_signup_enabled: Flag;

  discount_type: CardDiscountType;
  discount_percent: number;
  discount_scope: 'all' | 'selected';
  discount_item_ids: number[];
  discount_combo_ids: number[];

  design: CardDesign;
  /** Colours are "#" and six hex digits. */
  primary_color: string;
  secondary_color: string;
  text_color: string;
  update_time: Epoch;
}

export type CardDesign = 'gradient' | 'solid' | 'diagonal' | 'wave';

/** A level of a card programme, earned by buying a top-up plan. */
export interface MemberCardLevel {
  id: number;
  name: string;
  card_type_id: number;
  card_name?: string;
  qualifying_topup_plan_id: number;
  qualifying_topup_plan_name?: string;
  point_multiplier: number;
  member_count?: number;
  active: Flag;
}

/** The older tier, which members reach by what they spend. */
export interface MemberTier {
  id: number;
  name: string;
  minimum_spend: number;
  point_multiplier: number;
}

export interface TopupPlan {
  id: number;
  name: string;
  pay_amount: number;
  /** What the card receives. */
  credit_amount: number;
  bonus_points?: number;
  card_type_ids?: number[];
  card_names?: string[];
  /** Plans without the lists carry one card. */
  card_type_id?: number;
  card_name?: string;
  qualifying_level_id?: number | null;
  active: Flag;
  update_time?: Epoch;
}

/** What "Cards & wallet" shows of a member. */
export interface MemberWallet {
  member: Member;
  cards: MemberCardAccount[];
  /** The first card, with its plans and activity. */
  card: MemberCardAccount | null;
  plans: TopupPlan[];
  transactions: WalletTransaction[];
  /** None: nobody has set any. */
  point_rules?: PointRules | undefined;
  payment_methods: PaymentMethod[];
  /** Answered from the device's copy. */
  offline?: boolean;
}

export interface WalletTransaction {
  create_time: Epoch;
  /** "topup", "adjustment" … */
  transaction_type: string;
  /** Signed. */
  amount: number;
  /** Money received for it. */
  paid_amount?: number | null;
  balance_after: number;
  /** The method in which it was paid. */
  tender_method?: string;
  payment_method_name?: string;
  created_by?: number | null;
  order_number?: string | null;
  reference?: string | null;
}

export interface PointTransaction {
  create_time: Epoch;
  transaction_type: string;
  /** Signed. */
  points: number;
  balance_after: number;
  order_number?: string | null;
  reference?: string | null;
}

export interface PointRules {
  /** One balance for the company, or one for each outlet; as for the company until somebody chooses. */
  accumulation_scope: 'company' | 'store' | null;
  /** Every `earn_spend_amount` rupiah earn `earn_points`. */
  earning_enabled: Flag;
  earn_spend_amount: number;
  earn_points: number;
  /** `redeem_points` pay `redeem_amount` rupiah. */
  redemption_enabled: Flag;
  redeem_points: number;
  redeem_amount: number;
  /** The older form: what one point pays. */
  point_value?: number;
  /** The most of a bill that points may pay. */
  max_redemption_percent: number;
}

// Offers

/** An offer that applies by itself or by the cashier's choice. */
export interface Promotion {
  /** Negative until the service knows it. */
  id: number;
  company_id?: number;
  /** None: every outlet. */
  store_id: number | null;
  store_name?: string;
  name: string;
  description?: string;
  enabled: Flag;
  delete_time?: Epoch | null;

  /** None on older offers: `scope` and `discount_type` say it all. */
  marketing_plan?: MarketingPlan | null;
  scope: 'item' | 'order';
  discount_type: Calculation;
  value: number;
  max_discount?: number | null;

  // buy X, get Y
  buy_quantity?: number;
  free_quantity?: number;
  /** None: the cheapest of the bought units are free. */
  gift_item_selection?: 'all' | 'selected' | null;
  gift_item_ids?: number[];

  /** Every n-th unit. */
  nth_quantity?: number;

  // spend at least
  minimum_spend?: number;
  /** Every full threshold earns the discount again, up to `multiply_limit` times. */
  minimum_repeat?: Flag;
  multiply_limit_enabled?: Flag;
  multiply_limit?: number;

  // what it covers
  item_selection?: 'all' | 'selected';
  item_ids?: number[];
  option_ids?: number[];
  /** The member must have paid for qualifying items earlier that day. */
  qualification_type?: 'none' | 'same_day_paid_item';
  qualification_min_quantity?: number;
  qualifying_item_ids?: number[];

  // when
  /** The service sends text such as "0,1,2". */
  weekdays?: Weekday[] | string;
  /** "HH:MM"; a start later than the end runs past midnight. */
  start_time?: string;
  end_time?: string;
  valid_from?: Epoch | null;
  valid_to?: Epoch | null;

  // where, and beside what
  auto_apply?: Flag;
  applies_outlet?: Flag;
  applies_delivery?: Flag;
  cashier_only?: Flag;
  discount_non_discounted?: Flag;
  /** With other promotions. */
  stackable?: Flag;
  /** With member, line and birthday discounts. */
  allow_other_discounts?: Flag;
}

export type MarketingPlan = 'buy_x_get_y' | 'nth_item_percentage' | 'item_percentage' | 'minimum_purchase';

/** What an offer's poster is drawn from. */
export interface PromotionPosterData {
  promotion: Partial<Promotion>;
  store: Partial<Pick<Store, 'name' | 'address' | 'phone' | 'timezone'>>;
  company: Partial<Pick<Company, 'brand_name' | 'npwp_address' | 'phone'>>;
  /** The outlet's menu as a PNG in a data address. */
  qr_data_url?: string;
  /** A finished drawing, for pages that can't draw it. */
  svg?: string;
}

/** A code that takes something off an order. */
export interface Voucher {
  id: number;
  name: string;
  code: string;
  item_id?: number | null;
  discount_type: Calculation;
  value: number;
  enabled: Flag;
  used_count: number;
  /** None: unlimited. */
  usage_limit?: number | null;
  valid_from?: Epoch | null;
  valid_to?: Epoch | null;
}

/** An offer that members take by its code and redeem on an order. */
export interface Coupon {
  id: number;
  /** None: every outlet. */
  store_id: number | null;
  name: string;
  code: string;
  description?: string;
  active: Flag;

  scope: 'order' | 'item';
  consume_mode: 'discount' | 'minimum_order';
  discount_type: Calculation | 'complimentary';
  value: number;
  minimum_spend?: number;
  max_discount?: number | null;
  item_ids?: number[];
  /** Units that one redemption discounts. */
  max_usage_per_order?: number;

  // how many
  /** None: unlimited. */
  publish_limit?: number | null;
  max_per_user?: number;
  online_enabled?: Flag;

  // when
  /** Calendar dates, or `claim_valid_days` from the day it was taken. */
  validity_type?: 'fixed' | 'after_claim';
  valid_from?: Epoch | null;
  valid_to?: Epoch | null;
  claim_valid_days?: number;
  weekdays?: Weekday[];
  start_time?: string;
  end_time?: string;

  // where, and beside what
  applies_outlet?: Flag;
  applies_delivery?: Flag;
  cashier_only?: Flag;
  discount_non_discounted?: Flag;
  combine_coupons?: Flag;
  combine_discounts?: Flag;
  combine_promotions?: Flag;
  combine_category_promotions?: Flag;
  exclude_other_promotions?: Flag;

  // what became of it
  campaign_status?: 'active' | 'paused' | 'scheduled' | 'finished';
  /** Its rules may no longer change. */
  issued_locked?: Flag;
  taken_count?: number;
  /** Stands in for `taken_count`. */
  claimed_count?: number;
  used_count?: number;
  cancelled_count?: number;
  /** None: unlimited. */
  remaining_count?: number | null;
  update_time?: Epoch;
}
