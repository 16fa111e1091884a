import type { TopupInput, TopupReply } from '../../../register/workspace/topup/topup';
import type {
  Coupon,
  Epoch,
  Member,
  MemberWallet,
  PointRules,
  PointTransaction,
  Promotion,
  PromotionPosterData,
  TopupPlan,
  WalletTransaction,
} from '../../records';

/** One top-up of a member at this outlet. */
export interface TopupRow {
  id: number;
  public_id: string;
  /** Money taken, and value credited. */
  paid_amount: number;
  amount: number;
  create_time: Epoch;
  tender_method?: string;
  /** Null when nobody noted which points came with it. */
  bonus_points_snapshot: number | null;
  reversal_id?: number | null;
  reversal_reason?: string | null;
  member_card_account_id: number;
}

export interface GiftCoupon {
  id: number;
  name: string;
  /** How many may still be given. */
  remaining: number;
  data: Pick<Coupon, 'scope' | 'minimum_spend' | 'description' | 'discount_type' | 'value'>;
}

export type Gift = { store_id: number | null } & (
  | { type: 'points'; points: number; reason: string }
  | { type: 'coupon'; coupon_id: number; quantity: number; reason: string }
);

/** Gives out a card, or takes one back. */
export type CardChange =
  { card_type_id: number; card_number: string } | { card_type_id: null; member_card_account_id: number };

/** A plan that a card is topped up with, as the table of all its plans has it. */
export type CardPlan = Pick<TopupPlan, 'name' | 'pay_amount' | 'credit_amount' | 'bonus_points' | 'active'> & {
  /** Empty for a new one. */
  id: number | '';
};

/** One page of what moved a balance, the newest first. */
export interface HistoryPage<Row> {
  data: Row[];
  /** Leads to the next page as `before`. */
  next_cursor?: string | null;
}

/** What members hold: cards, money on them, and points. */
interface WalletRequests {
  'GET /api/members/card-search': { query: 'store_id' | 'query'; reply: { data: Member[] } };
  'GET /api/members/{id}/wallet': { query: 'store_id'; reply: { data: MemberWallet } };
  'GET /api/members/{id}/wallet-transactions': {
    query: 'store_id' | 'member_card_account_id' | 'before';
    reply: HistoryPage<WalletTransaction>;
  };
  'GET /api/members/{id}/points-transactions': { query: 'store_id' | 'before'; reply: HistoryPage<PointTransaction> };
  'POST /api/members/{id}/points/clear': { sent: { store_id: number | null }; reply: object };

  'PUT /api/members/{id}/card': {
    sent: { store_id: number | null } & CardChange;
    reply: object;
  };
  'PATCH /api/members/{id}/cards/{card}': {
    sent: { store_id: number | null; reason: string; card_number?: string; frozen?: boolean };
    reply: object;
  };
}

/** Money onto members' cards, and gifts to them. What has the same `request_id` is booked once. */
interface TopupRequests {
  'POST /api/members/{id}/topups': {
    sent: TopupInput & { store_id: number | string };
    reply: { data: TopupReply };
  };
  'GET /api/members/{id}/topup-history': { query: 'store_id'; reply: { data: TopupRow[] } };
  'POST /api/members/{id}/topups/{topup}/reverse': {
    sent: { store_id: number | null; reason: string; replacement_plan_id: number | null };
    reply: object;
  };

  'GET /api/members/{id}/gifts': {
    query: 'store_id';
    /** `claims` are the member's active coupons. */
    reply: { data: { coupons: GiftCoupon[]; claims: unknown[] } };
  };
  'POST /api/members/{id}/gifts': { sent: Gift & { request_id: string }; reply: object };
}

/** What members may earn, buy and be offered, where it isn't a record like others. */
export interface LoyaltyRequests extends WalletRequests, TopupRequests {
  /** An outlet without rules of its own has none. */
  'GET /api/member-points-settings': { query: 'store_id'; reply: { data: Partial<PointRules> } };
  'PUT /api/member-points-settings': {
    sent: { store_id: number | null; rules: PointRules };
    reply: object;
  };
  /** All plans of one kind of card; those that are left out are taken from it. */
  'PUT /api/member-cards/{id}/topup-plans': {
    query: 'company_id';
    sent: { expected_versions: Pick<TopupPlan, 'id' | 'update_time'>[]; plans: CardPlan[] };
    reply: object;
  };

  'GET /api/promotions/{id}/poster': { query: 'store_id' | 'company_id'; reply: { data: PromotionPosterData } };
  'POST /api/promotions/poster-preview': {
    sent: Partial<Promotion> & { poster_store_id: number };
    reply: { data: PromotionPosterData };
  };
}
