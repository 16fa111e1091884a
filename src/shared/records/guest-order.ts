import type { ComboSelection } from './ticket';
import type { Channel, Epoch, Flag } from './values';

/** What a guest has chosen, before it is ordered. */
export interface GuestCartLine {
  /** None on a combo. */
  item_id: number | null;
  combo_id?: number;
  name: string;
  option_id: number | null;
  /** Empty for the default option, too. */
  optionName: string;
  variant_ids: number[];
  /** The first of them. */
  variant_id: number | null;
  /** All of them by name; of a combo, what is in it. */
  variantName: string;
  combo_selections?: GuestComboSelection[];
  /** Order units, never below the minimum. */
  quantity: number;
  minimum: number;
  /** Of one order unit, with its toppings. */
  unitPrice: number;
  toppings: { topping_id: number; name: string; quantity: number }[];
  notes?: string;
  /** What the guest's list of orders told them when they chose it. */
  knownOrders?: readonly CustomerOrderRow[] | null;
}

export type GuestComboSelection = Pick<ComboSelection, 'combo_item_id' | 'quantity'>;

/** An order of this browser, or one that the cashier has yet to accept. */
export interface CustomerOrderRow {
  public_id: string;
  /** The request that the order came from. */
  request_public_id?: string | null;
  /** Empty until it is accepted. */
  order_number?: string | null;
  status: string;
  channel: Channel;
  table_name?: string | null;
  table_group_name?: string | null;
  table_code?: string | null;
  delivery_status?: string | null;
  kitchen_status?: string | null;
  kitchen_payment_required?: Flag;
  grand_total: number | null;
  paid_total?: number | null;
  items: { quantity: number; name: string; details?: string }[];
  can_add_items?: boolean;
  create_time: Epoch;
}

/** An order that its guest may review. */
export interface ReviewOrderEntry {
  order_public_id: string;
  order_number: string;
  create_time: Epoch;
}

export interface ReviewEligibility extends ReviewOrderEntry {
  eligible?: boolean;
  reason?: string;
}

/** Where a guest wants a delivery, as the service located it and as the guest moved the pin. */
export interface DeliveryPin {
  latitude: number;
  longitude: number;
  /** Goes back with the order, unread. */
  location_proof: string;
  expires_at: Epoch;
  pin_adjusted?: boolean;
  pin_confirmed?: boolean;
}

/** A pin that its guest has confirmed, as an order carries it. */
export interface DeliveryDestination extends Required<Omit<DeliveryPin, 'expires_at'>> {
  address: string;
  postal_code: string;
  /** From the outlet, in a straight line. */
  distance_km: number;
}
