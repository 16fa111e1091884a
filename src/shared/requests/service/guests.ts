import type { QueueCategory } from '../../../customer/online-order/queue-options';
import type {
  Channel,
  CustomerOrderRow,
  DeliveryDestination,
  DeliveryPin,
  Epoch,
  GuestAvailability,
  GuestComboSelection,
  OrderingAvailability,
  PublicCard,
  PublicLibrary,
  PublicMember,
  PublicMenuReply,
} from '../../records';
import type { ReplyTo, SentTo } from '.';

/** What a guest chooses and types for an order, as the form has it. */
export interface TypedOrder {
  channel: Channel;
  guest_name: string;
  guest_count?: string;
  tip_percent?: string;
  voucher_code?: string;
  /** Several, with a comma between them. */
  coupon_code?: string;
  customer_phone?: string;
  province?: string;
  city?: string;
  delivery_payment?: GuestPayment['method'];
  member_card_account_id?: string;
}

export interface GuestOrder extends TypedOrder {
  /** None on what is added to a delivery: it goes where that goes. */
  delivery?: DeliveryDestination & Pick<TypedOrder, 'customer_phone' | 'province' | 'city'> & { customer_name: string };
  /** Deliveries are paid when they are accepted. */
  payment?: GuestPayment;
  /** The open bill that it is added to. */
  target_order_public_id: string | null;
  table_code: string | null;
  guest_qr_token: string | null;
  lines: GuestOrderLine[];
}

export interface GuestPayment {
  method: 'member_card' | 'points';
  /** What the guest was shown; it never costs more. */
  max_total: number;
  member_card_account_id: number | null;
}

/** What became of an order. */
export interface PlacedOrder {
  /** Of the order, or of the request that the cashier has to accept. */
  public_id: string;
  status: string;
  order_number?: string;
  grand_total?: number;
  payment_status?: string;
  create_time: Epoch;
}

/** One dish. Prices are the service's own. */
export interface GuestOrderLine {
  combo_id: number | null;
  item_id: number | null;
  option_id: number | null;
  variant_ids: number[];
  quantity: number;
  toppings: { topping_id: number; name: string; quantity: number }[];
  notes?: string;
  combo_selections: GuestComboSelection[];
}

export interface Membership {
  member: PublicMember;
  cards: PublicCard[];
  company?: { name?: string };
  /** "store" when points count at this outlet only. */
  points?: { scope?: string };
}

/** What the screens in an outlet's hall show. */
export interface PublicScreen {
  store: { name: string; brand_name?: string; timezone?: string };
  logo?: string | { url?: string; alt_text?: string } | null;
  library: PublicLibrary;
  queue?: { called?: QueueNumber[]; waiting?: QueueNumber[] };
}

export interface QueueNumber {
  code: string;
}

export interface GuestQueue {
  active?: boolean;
  note?: string | null;
  /** None: one queue for all. */
  categories?: QueueCategory[];
}

interface MenuRequests {
  'GET /api/public/store/{publicId}/menu': { query: 'table' | 'guest' | 'lang'; reply: PublicMenuReply };
  'GET /api/public/store/{publicId}/ordering-availability': { reply: { data: OrderingAvailability } };
  'GET /api/public/store/{publicId}/public-library': { reply: { data: PublicScreen } };
}

interface GuestOrderRequests {
  /** What has the same `submission_id` is one order, and is answered alike each time. */
  'POST /api/public/store/{publicId}/orders': {
    sent: GuestOrder & { submission_id: string };
    reply: { data: PlacedOrder };
  };
  'GET /api/public/store/{publicId}/qr-requests/{id}': {
    reply: {
      data: {
        status: 'pending' | 'approved' | 'rejected';
        order?: { public_id: string; order_number: string; create_time: Epoch };
      };
    };
  };
  /** What this browser has ordered. */
  'GET /api/public/store/{publicId}/my-orders': {
    query: 'table' | 'guest';
    reply: { data: CustomerOrderRow[]; unpaid_order: CustomerOrderRow | null };
  };
  /** Server-sent: "orders.changed" has them read anew, and a "heartbeat" tells that the line holds. */
  'GET /api/public/store/{publicId}/my-orders/events': { query: 'table' | 'guest'; reply: unknown };
  'POST /api/public/store/{publicId}/my-orders/forget': { reply: null };
  'POST /api/public/store/{publicId}/service-call': {
    sent: { kind: 'waiter_call' | 'payment_notice'; order_public_id: string };
    reply: unknown;
  };
  /** Vouches for where the guest's phone is. */
  'POST /api/public/store/{publicId}/delivery-location': {
    sent: { latitude: number; longitude: number; accuracy: number };
    reply: { data: DeliveryPin };
  };
}

interface MembershipRequests {
  'POST /api/public/store/{publicId}/members/request-code': {
    sent: {
      mode: 'login' | 'signup';
      email: string;
      name?: string;
      /** In international form; beside it the country and the digits as they were typed. */
      phone?: string;
      _phone_country?: string;
      _phone_number?: string;
      date_of_birth?: string;
    };
    reply: unknown;
  };
  'POST /api/public/store/{publicId}/members/verify-code': {
    sent: { email: string; otp: string };
    reply: { member: PublicMember };
  };
  'GET /api/public/store/{publicId}/members/me': { reply: { data: Membership } };
  'POST /api/public/store/{publicId}/members/logout': { reply: unknown };
  /** Signs a member in who works for the company, and says where to. */
  'POST /api/public/store/{publicId}/members/act-as-work': { reply: { work_url: string } };
  'POST /api/public/store/{publicId}/members/card': { sent: { card_type_id: number }; reply: unknown };
  'POST /api/public/store/{publicId}/coupons/{code}/claim': { reply: unknown };
}

interface VisitRequests {
  'GET /api/public/store/{publicId}/queue': {
    reply: { data: GuestQueue };
  };
  'POST /api/public/store/{publicId}/queue': {
    /** As they were typed. */
    sent: { category_id: string; name: string; phone: string; party_size: string; notes: string };
    reply: { data: { ticket: string } };
  };

  'GET /api/public/store/{publicId}/reservation-availability': {
    query: 'date' | 'party_size' | 'duration_minutes';
    reply: { data: GuestAvailability };
  };
  'POST /api/public/store/{publicId}/reservations': {
    sent: {
      customer_name: string;
      customer_phone: string;
      customer_email?: string | undefined;
      notes?: string | undefined;
      party_size: number;
      duration_minutes: number;
      reservation_time: Epoch;
      table_id?: number;
      table_category?: string;
    };
    reply: { data: { public_id: string } };
  };

  'POST /api/public/store/{publicId}/evaluations/eligibility': {
    sent: { order_public_id: string };
    reply: { data: { eligible: boolean; reason?: string } };
  };
  'POST /api/public/store/{publicId}/evaluations': {
    sent: { order_public_id: string; rating: number; display_name: string; content: string };
    reply: unknown;
  };
}

/** What an outlet's guests ask for with their own phones, signed in or not. */
export interface GuestRequests extends MenuRequests, GuestOrderRequests, MembershipRequests, VisitRequests {}

/** Guests' pages name a request by what follows their outlet's address: `GuestReply<'GET /menu'>`. */
export type GuestReply<Name extends GuestRequestName> = ReplyTo<FullName<Name>>;
export type GuestSent<Name extends GuestRequestName> = SentTo<FullName<Name>>;

type GuestRequestName = keyof GuestRequests extends infer Request
  ? Request extends `${infer Method} /api/public/store/{publicId}${infer Path}`
    ? `${Method} ${Path}`
    : never
  : never;
type FullName<Name> = Name extends `${infer Method} ${infer Path}`
  ? `${Method} /api/public/store/{publicId}${Path}` & keyof GuestRequests
  : never;
