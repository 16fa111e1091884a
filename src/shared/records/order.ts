import type { FeeType } from './catalog';
import type { CardDiscountType } from './member';
import type { CancellationStory, OrderStory } from './order-story';
import type { Payment } from './payment';
import type { CartMeta, CartTopping, ComboSelection, DeliveryContact } from './ticket';
import type { Calculation, Channel, Epoch, Flag } from './values';

/** A placed order, as the service returns it or as the device makes it. */
export interface Order extends DeviceMarks, OrderStory {
  /** Negative on an order made on the device. */
  id: number;
  /** The service's id of an order that the device made. */
  server_id?: number;
  public_id?: string | null;
  order_number: string;
  store_id: number;
  company_id?: number;

  status: OrderStatus;
  kitchen_status?: string;
  /** The kitchen begins only once the order is paid. */
  kitchen_payment_required?: Flag;
  /** Only some replies carry it: what the register still has to print for the kitchen. */
  kitchen_print?: KitchenPrint;
  /** In the same way: what a change of the bill means to the kitchen, and what is released to it. */
  kitchen_revision?: KitchenRevision | null;
  fired_kitchen_print?: KitchenPrint;
  fired_kitchen_line_ids?: number[];
  /** Only the reply to a payment carries it: what the kitchen may begin now. */
  released_kitchen_print?: KitchenPrint;
  released_kitchen_line_ids?: number[];
  create_time: Epoch;
  /** Sent back as `expected_update_time`, so that two registers don't overwrite each other. */
  update_time: Epoch;
  closed_time?: Epoch | null;
  delete_time?: Epoch | null;

  // where and how it is served
  channel: Channel;
  sales_type_id?: number | null;
  sales_type_name?: string;
  table_id?: number | string | null;
  table_name?: string;
  /** All tables of a merged bill. */
  table_ids?: number[];
  table_names?: string[];
  reservation_id?: number | null;
  guest_count?: number;
  guests?: OrderGuest[];
  pickup_code?: string;
  notes?: string;
  delivery?: (Partial<DeliveryContact> & DeliveryPlace & { delivery_fee?: number }) | null;
  delivery_id?: number | null;
  delivery_status?: string;

  // who serves, who buys
  assigned_staff_id?: number | null;
  staff_id?: number | null;
  staff_name?: string;
  operator_id?: number | null;
  member_id?: number | string | null;
  member_name?: string;
  member_number?: string;
  member_card_number?: string;
  member_public_id?: string | null;
  member_card_account_id?: number | null;
  member_card_name?: string;
  member_birthday_today?: Flag;
  member_card_discount_type?: CardDiscountType;
  member_card_discount_percent?: number;
  /** The same on orders of a register that works from its own database. */
  member_discount_type?: CardDiscountType;
  member_discount_percent?: number;

  lines: OrderLine[];
  payments: Payment[];
  /** Charges in the order in which they were applied. */
  fees: AppliedFee[];
  promotions: AppliedPromotion[];
  vouchers?: AppliedOffer[];
  coupons?: AppliedOffer[];
  operation_reasons?: RecordedReason[];
  /** What a cancelled order took back from the kitchen. */
  cancellation?: (Pick<KitchenRevision, 'changes'> & CancellationStory) | null;

  // money
  subtotal: number;
  discount_total: number;
  discount_breakdown?: DiscountRow[];
  /** The same rows as JSON text. */
  discount_breakdown_json?: string;
  manual_discount?: number;
  manual_discount_percent?: number;
  promotion_disabled?: Flag;
  /** All tax: included in prices, and added on top. */
  tax_total: number;
  included_tax_total?: number;
  tax_added_total?: number;
  /** Service and other charges, without tax and tips. */
  fee_total: number;
  manual_fee_total?: number;
  tip_total: number;
  manual_tip_total?: number;
  cash_change_tip_total?: number;
  rounding_adjustment?: number;
  grand_total: number;
  paid_total: number;
  outstanding?: number;
  checkout_adjustments?: CheckoutAdjustments;

  // what it earned
  points_earned?: number;
  birthday_reward_points?: number;
  net_sales?: number;
  cogs_total?: number;
  gross_profit?: number;
  gross_margin_percent?: number;
  inventory_deducted?: Flag;
}

/** Where a delivery goes, beyond its address. */
interface DeliveryPlace {
  postal_code?: string;
  latitude?: number | null;
  longitude?: number | null;
}

export type OrderStatus =
  'open' | 'confirmed' | 'preparing' | 'ready' | 'partially_paid' | 'paid' | 'completed' | 'cancelled';

export interface OrderLine {
  /** Negative until the service knows the line. */
  id: number;
  server_id?: number;
  order_id?: number;
  guest_id?: number | string | null;

  item_id?: number | null;
  combo_id?: number | null;
  is_custom?: Flag;
  item_name: string;
  bilingual_name?: string;
  category_id?: number | null;
  category_name?: string;
  option_id?: number | null;
  option_name?: string;
  variant_id?: number | null;
  variant_ids?: number[];
  variant_name?: string;
  variants?: unknown[];
  toppings?: OrderTopping[];
  combo_items?: OrderComboItem[];
  notes?: string;

  /** In order units; one unit is `sale_unit_amount` of `sale_unit`. */
  quantity: number;
  /** "pcs" when missing. */
  sale_unit?: string;
  sale_unit_amount?: number;
  quantity_step?: number;

  unit_price: number;
  /** A price that was set for this order only, without toppings. */
  unit_price_override?: number | null;
  /** Less its own discount, but not less what promotions take off. */
  line_total: number;
  discount_amount?: number;
  promotion_discount_amount?: number;
  /** What special prices for members have saved on it. */
  member_price_savings?: number;
  manual_discount_percent?: number;
  tax_amount?: number;
  stock_quantity_used?: number;
  unit_cogs?: number;
  cogs_total?: number;

  is_gift?: Flag;
  is_takeaway?: Flag;
  kitchen_hold?: Flag;
  is_non_discounted?: Flag;
  timed_session?: TimedSession | null;

  /** When it was ordered. */
  create_time?: Epoch;
  update_time?: Epoch;
  offline_pending?: boolean;
}

/** A line that is billed by time. */
export interface TimedSession {
  started_time: Epoch;
  /** None while it runs. */
  ended_time?: Epoch | null;
  unit_minutes: number;
  rounding: 'minute' | 'block';
  charged_minutes?: number;
}

/** The device keeps the ticket's toppings; the service names them `topping_name`. */
export type OrderTopping = Partial<CartTopping> & { topping_name?: string; unit_price?: number };

export interface OrderComboItem {
  id: number;
  server_id?: number;
  order_line_id?: number;
  item_id?: number | null;
  item_name: string;
  option_id?: number | null;
  option_name?: string;
  variant_ids?: number[];
  variant_name?: string;
  quantity: number;
  notes?: string;
}

export interface OrderGuest {
  name?: string;
  member_id?: number | null;
  member_name?: string;
}

/** A charge on an order. */
export interface AppliedFee {
  fee_id: number | null;
  fee_name: string;
  fee_type: FeeType;
  calculation: Calculation;
  value: number;
  base_amount: number;
  /** 1 for the whole order, else the units of the items that carry the fee. */
  quantity: number;
  amount: number;
  item_bound: 0 | 1;
}

export interface AppliedPromotion {
  id?: number;
  /** The promotion; `id` when missing. */
  promotion_id?: number;
  name?: string;
  discount_amount: number;
}

/** A voucher or coupon that the order redeemed. */
export interface AppliedOffer {
  id?: number;
  coupon_id?: number;
  name?: string;
  discount_amount: number;
}

/** One kind of discount. The first row also says how discounts and charges meet. */
export interface DiscountRow {
  kind: string;
  name: string;
  calculation: Calculation;
  value: number;
  amount: number;
  calculation_order?: 'before_tax_and_fees' | 'after_tax_and_fees';
  after_charge_discounts?: AfterChargeDiscount[];
  /** For each line, the charges that those discounts were taken from. */
  after_charge_base?: number[];
}

/** A discount that also covers taxes and fees. */
export interface AfterChargeDiscount {
  /** "member", "whole", "birthday", "promotion:7" … */
  source: string;
  calculation?: Calculation;
  percent?: number;
  requested_value?: number;
  max_discount?: number | null;
  item_base?: number;
  eligible_indexes: number[];
  /** For each line, the share of its charges that is covered. */
  eligible_fractions?: Record<number, number>;
  breakdown_index?: number;

  /** Taken off the items, off the charges, and both. */
  item_amount: number;
  charge_amount: number;
  amount: number;
  /** Older orders list plain amounts, one for each line. */
  charge_allocations: { index: number; amount: number }[] | number[];
}

export interface CheckoutAdjustments {
  excluded_fee_ids?: number[];
  custom_fees?: { key: string; name: string; calculation: Calculation; value: number }[];
  whole_discount_fixed?: number;
  whole_discount_name?: string;
  cash_change_tip_total?: number;
}

export interface RecordedReason {
  category?: string;
  reason_name?: string;
  name?: string;
  memo?: string;
  details?: { cancellation_reason?: string | null };
}

export interface KitchenPrint {
  /** "held", "skipped", "queued", "offline" … */
  mode: string;
  line_ids?: number[];
  /** A queued print that this register must do itself. */
  local_required?: Flag;
}

/** What the kitchen has to learn about a placed order. */
export interface KitchenRevision {
  type: 'change' | 'cancellation';
  changes: KitchenChange[];
  /** Why the order was cancelled. */
  reason?: string;
}

/** A changed line, with the line's own fields as they are now. */
export interface KitchenChange extends Partial<OrderLine> {
  line_id: number;
  previous_quantity?: number;
  /** How many more than before; fewer when negative. */
  delta?: number;
}

/** Left on an order by the device that made or changed it. */
export interface DeviceMarks {
  /** Not all of it has reached the service yet. */
  offline_pending?: boolean;
  offline_client_id?: string;
  offline_captured_at?: Epoch;
  offline_device_id?: string;
  offline_mutation_id?: string;
  /** The service's own number of an order that goes by the register's. */
  server_order_number?: string;
  /** The main register that took it over the local network. */
  local_lan_host?: unknown;
  /** Under which number the register made it. */
  local_order_number?: string;
  /** The last change of the bill that the next one has to name. */
  offline_guard_operation_id?: string;
}

/** Creates an order, or adds lines to one. The same ticket always gives the same text. */
export interface OrderPayload extends Omit<CartMeta, 'localPlacement' | 'table_id' | 'member_id'> {
  store_id: number;
  /** The pickup code leads, on a line of its own. */
  notes: string;
  table_id: string | null;
  member_id: string | null;
  guests: { client_id: string; name: string; seat_number: number }[];
  lines: OrderPayloadLine[];
  /** On new orders that the device could also queue. */
  _offline?: DeviceStamp;
}

export interface OrderPayloadLine {
  combo_id: number | null;
  item_id: number | null;
  custom_item: { name: string; category_id: number | null } | null;
  option_id?: number | null;
  variant_ids: number[];
  quantity: number;
  unit_price_override?: number;
  price_approval_token?: string;
  toppings?: CartTopping[];
  notes?: string;
  combo_selections: ComboSelection[];
  is_gift: boolean;
  is_takeaway: boolean;
  kitchen_hold: boolean;
  guest_id: string;
}

/** Tells the service that an order is the same one, whichever way it arrives. */
export interface DeviceStamp {
  device_id: string;
  client_id: string;
  captured_at: Epoch;
  /** 1 from a register that works from its own database. */
  local_first?: 1;
  expected?: ExpectedTotals;
}

/** What the device charged; the service must come to the same. */
export interface ExpectedTotals
  extends Partial<
    Pick<Order, 'subtotal' | 'discount_total' | 'tax_total' | 'fee_total' | 'tip_total' | 'grand_total' | 'paid_total'>
  > {
  lines: Pick<OrderLine, 'item_id' | 'combo_id' | 'option_id' | 'quantity' | 'unit_price' | 'line_total'>[];
}
