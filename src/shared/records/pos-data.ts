import type {
  Barcode,
  Category,
  Combo,
  Fee,
  Item,
  ItemFee,
  ItemTopping,
  Option,
  SalesType,
  SeasonalPrice,
  Table,
  TableGroup,
  Variant,
} from './catalog';
import type { Member } from './member';
import type { OfflineViews } from './offline-mode';
import type { Order } from './order';
import type { OrderHistoryPage } from './order-history';
import type { PaymentMethods } from './payment';
import type { CashierProfile } from './register-profile';
import type { Reservation } from './reservation';
import type { AttendanceDay } from './staff';
import type { Epoch, Flag } from './values';

/** Everything that the register needs of its outlet. */
export interface PosData {
  cashierProfile: CashierProfile;

  // the catalog
  items: Item[];
  options: Option[];
  variants: Variant[];
  toppings: ItemTopping[];
  combos: Combo[];
  categories: Category[];
  itemBarcodes: Barcode[];
  seasonalPrices: SeasonalPrice[];
  /** The service's time when this was loaded; seasonal prices follow it. */
  seasonalEpoch: Epoch;

  // what is charged and how it is paid
  fees: Fee[];
  itemFees: ItemFees;
  salesTypes: SalesType[];
  salesSettings: SalesSettings | null;
  paymentMethods: PaymentMethods | null;
  operationReasons: OperationReason[];

  // the floor
  tables: Table[];
  tableGroups: TableGroup[];
  tableCount: number;
  orders: Order[];
  reservations: Reservation[];
  guestQrConfig: GuestQrConfig;

  // people
  members: Member[];
  /** The signed-in user's own record. */
  attendance: AttendanceDay | null;

  // how much of it is here
  catalogComplete: boolean;
  /** False: open orders only. */
  ordersComplete: boolean;
  membersComplete: boolean;
  /** Loaded for one screen; the rest is empty. */
  screenDataOnly?: boolean;
  ordersScreenOnly?: boolean;
  reservationsScreenOnly?: boolean;

  // added by the screens that need them
  offlineViews?: OfflineViews;
  reservationConfig?: unknown;
  /** The page of the history on show; null from a service that can't page it. */
  orderHistory?: OrderHistoryPage | null;
  orderHistoryUpdateRequired?: boolean;
}

/** The service's whole reply: which fees items carry, and whether fees are charged at all. */
export interface ItemFees {
  data: ItemFee[];
  tax_enabled?: Flag;
  extra_fee_enabled?: Flag;
}

export interface SalesSettings {
  rules: SalesRules;
  store?: { timezone?: string };
  last_settlement?: {
    business_date: string;
    order_count: number;
    grand_total: number;
    settled_time: Epoch;
  } | null;
}

export interface SalesRules {
  /** Only false leaves taxes out. */
  tax_enabled?: boolean;
  /** Only false leaves out service charges, tips and other fees. */
  extra_fee_enabled?: boolean;
  /** Item prices include tax. */
  tax_on_item?: boolean;
  /** Discounts also cover taxes and fees. */
  tax_before_discount?: boolean;
  /** Only false taxes delivery fees. */
  exclude_delivery_from_tax?: boolean;
  /** Cashiers may discount a whole order. */
  discount_all_enabled?: boolean;

  /** The day that the cutoff closes: its own, or the one before. */
  closing_day?: 'today' | 'next_day';
  daily_closing_time?: string;
  daily_settlement_enabled?: boolean;
  member_balance_email_enabled?: boolean;
}

/** A reason that cashiers pick before a sensitive step. */
export interface OperationReason {
  id: number;
  name: string;
  active: Flag;
  status: string;
  store_id?: number;
  company_id?: number | null;
  data: {
    applies_to?: ReasonCategory;
    /** The older name of `applies_to`. */
    category?: ReasonCategory;
    description?: string;
  };
}

export type ReasonCategory =
  'complimentary' | 'cancel_item' | 'discount' | 'cancel_checkout' | 'cancel_order' | 'refund';

/** Ordering codes that cashiers hand to guests. */
export interface GuestQrConfig {
  enabled: boolean;
  /** 0, or missing: the code never expires. */
  default_hours?: number;
  allowed_hours?: number[];
  recent: { cashier_name: string; create_time: Epoch; duration_hours: number; status: string }[];
}
