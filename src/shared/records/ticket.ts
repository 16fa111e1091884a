import type { BirthdayBenefit, LocalQuote } from './local-pricing';
import type { AppliedFee, AppliedPromotion } from './order';
import type { Channel, Epoch } from './values';

/** One line of the ticket being built. Ticket drafts store lines as they are. */
export interface CartLine {
  /** Null on combos and custom items. */
  item_id?: number | null;
  combo_id?: number | null;
  /** Typed in by the cashier, not from the catalog. */
  is_custom?: boolean;
  custom_category_id?: number | null;
  custom_category_name?: string;
  /** As it was when the line was made. */
  name: string;

  /** In order units; the measured amount of weighed and timed items follows from it. */
  quantity: number;
  minimum?: number;
  /** The measured amount as text; empty for counted items. */
  measureText?: string;

  /** One unit with its toppings; 0 for a gift. */
  unitPrice: number;
  /** One unit before toppings, for this order only. Absent: the menu price holds. */
  priceOverride?: number;
  /** The admin approval behind `priceOverride`. */
  priceApprovalToken?: string;

  option_id?: number | null;
  optionName?: string;
  variant_ids?: number[];
  /** The first of `variant_ids`; older drafts have only this one. */
  variant_id?: number | null;
  variantName?: string;
  toppings?: CartTopping[];
  combo_selections?: ComboSelection[];
  /** What the combo's selections add to its price. */
  comboModifierDelta?: number;

  /** For the kitchen; a print label leads in brackets: "[1ST] no ice". */
  notes?: string;
  guest_id?: string | null;
  is_gift?: boolean;
  is_takeaway?: boolean;
  /** Held from the kitchen until the bill closes. */
  kitchen_hold?: boolean;
}

export interface CartTopping {
  topping_id: number;
  name: string;
  price: number;
  quantity: number;
}

/** One chosen component of a combo. */
export interface ComboSelection {
  combo_item_id: number;
  /** How often it was picked; each pick delivers the component's own quantity. */
  quantity: number;
  variant_ids?: number[];
  option_id?: number | null;
  toppings?: { topping_id: number; quantity: number }[];
  notes?: string;
}

/** What the ticket being built comes to. */
export interface TicketTotals {
  subtotal: number;
  discount: number;
  /** The part of `discount` that the cashier gave on the whole order. */
  manualDiscount: number;
  /** With the taxes that come on top of the prices. */
  fees: number;
  tips: number;
  includedTaxTotal: number;
  /** Before rounding. */
  rawTotal: number;
  roundingAdjustment: number;
  total: number;

  feeBreakdown: TicketFee[];
  promotions: AppliedPromotion[];
  /** Offers of the placed bill that are over when the ticket is added to it. */
  endedPromotions?: AppliedPromotion[];
  /** Offers that the ticket goes without, as nobody can say whether its member has earned them. */
  uncheckedPromotions?: AppliedPromotion[];
  birthdayBenefit: BirthdayBenefit | null;
  /** The device's price, on a register that works from its own database. */
  quote?: LocalQuote;
}

/** A charge as the ticket lists it. */
export interface TicketFee extends Omit<AppliedFee, 'item_bound'> {
  /** Missing on charges that the service named. */
  id?: number | null;
  name: string;
  base?: number;
  item_bound: boolean | 0 | 1;
}

/** The header of the ticket being built. */
export interface CartMeta {
  channel: Channel;
  sales_type_id: number | null;
  /** An id as text; empty for none. */
  table_id: string;
  reservation_id: number | null;
  /** An id as text; empty for a walk-in. */
  member_id: string;
  guest_count: number;
  pickup_code: string;
  notes?: string;

  promotion_disabled: boolean;
  manual_discount_percent: number;
  discount_reason_id: number | null;
  discount_reason_name: string;

  /** The ticket is paused. */
  hold_all_items: boolean;
  delivery: DeliveryContact;
  /** Lets a failed placement be tried again as the same order. Never leaves the device. */
  localPlacement?: LocalPlacement;
}

export interface DeliveryContact {
  customer_name: string;
  customer_phone: string;
  address: string;
  province: string;
  city: string;
  notes: string;
}

export interface LocalPlacement {
  clientId: string;
  capturedAt: number;
  /** The order's JSON text as it was sent last. */
  key: string;
  /** It left for the service, and nobody has heard what became of it. */
  sent?: boolean;
  /** That was a part of the ticket, for a bill of its own. */
  isPart?: boolean;
  /** That request has ended: what the service doesn't have now won't come any more. */
  ended?: boolean;
  /** The bills that were there before it was sent, or the lines of the bill that it adds to. */
  known?: number[];
  /** The service knows the order by this register and `clientId`. */
  deviceId?: string;
}

/** An unplaced ticket that this register keeps. */
export interface TicketDraft {
  id: string;
  /** Rises with every save; whoever replaces or removes the draft names the one that they saw. */
  revision: number;
  created_at: Epoch;
  updated_at: Epoch;
  cart: CartLine[];
  meta: CartMeta;
  /** The placed bill that the lines are added to. */
  editingOrderId: number | null;
}
