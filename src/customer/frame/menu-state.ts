import type {
  Channel,
  CustomerMenuProfile,
  CustomerOrderRow,
  DeliveryPin,
  GuestCartLine,
  OrderingAvailability,
  PublicMember,
  PublicMenuReply,
  ReviewEligibility,
  ReviewOrderEntry,
} from '../../shared/records';

export type CustomerTab = 'order' | 'orders' | 'membership' | 'info' | 'reviews';

/** What the menu page knows. All its parts read and write it. */
interface MenuState {
  /** The menu as it was last read, or its saved copy while `catalogStale` says so. */
  data: PublicMenuReply | null;
  catalogStale: boolean;
  /** A face that the office tries out, laid over the outlet's own. */
  pendingPreviewProfile: Partial<CustomerMenuProfile> | null;
  /** "all", "recommended" or the id of a category. */
  category: string;
  customerTab: CustomerTab;
  /** The guest has pressed or looked for something. */
  hasBegun: boolean;
  /** Forgotten whenever the menu is read. */
  availability: OrderingAvailability | null;

  cart: GuestCartLine[];
  lastCartCount: number;
  /** What the guest chose; `onlineOrderChannel()` tells what holds. */
  orderChannel: Channel | null;
  tipPercent: number;
  /** What was typed into the checkout form, by field. */
  checkoutDraft: Record<string, string> | null;
  deliveryLocationDraft: (DeliveryPin & { memberId: number }) | null;

  member: PublicMember | null;
  /** Chosen at sign-up, given once the code is verified. */
  pendingCardTypeId: number | null;

  /** New items go to this order. */
  addToOrder: CustomerOrderRow | null;
  unpaidOrder: CustomerOrderRow | null;
  /** Waits for the cashier. */
  pendingRequest: CustomerOrderRow | null;

  reviewOrders: ReviewOrderEntry[];
  reviewEligibility: ReviewEligibility[];
  reviewRefreshing: boolean;
}

export const state: MenuState = {
  data: null,
  catalogStale: false,
  pendingPreviewProfile: null,
  category: 'all',
  customerTab: 'order',
  hasBegun: false,
  availability: null,
  cart: [],
  lastCartCount: 0,
  orderChannel: null,
  tipPercent: 0,
  checkoutDraft: null,
  deliveryLocationDraft: null,
  member: null,
  pendingCardTypeId: null,
  addToOrder: null,
  unpaidOrder: null,
  pendingRequest: null,
  reviewOrders: [],
  reviewEligibility: [],
  reviewRefreshing: false,
};
