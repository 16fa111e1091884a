import { isOff } from '../../shared/flags';
import type { Coupon, MemberCardAccount, MemberWallet, PaymentType, PointRules, TopupPlan } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { availablePoints, isPlanFor } from '../member-balances';
import { offlineData } from '../offline-data';
import { savedViews } from '../saved-views';
import { trustedClockNow } from '../trusted-clock';

/** These can't pay for a top-up. */
const NO_MONEY: readonly PaymentType[] = ['points', 'free', 'member_card', 'credit'];

/** A saved member's cards and points; nothing for a member who isn't saved. */
export function offlineMemberWallet(memberId: number | string): MemberWallet | undefined {
  const { members, offlineViews, paymentMethods } = offlineData() ?? {};
  const member = members?.find(({ id }) => sameId(id, memberId));
  if (!member) return undefined;
  const { topupPlans = [], pointRules = {} } = offlineViews?.memberPrograms ?? {};
  const cards = (member.member_cards ?? []).map(card => withPlans(card, topupPlans));
  const [card = null] = cards;
  return {
    offline: true,
    member: { ...member, available_points: availablePoints(member) },
    cards,
    card,
    plans: card?.plans ?? [],
    transactions: card?.transactions ?? [],
    point_rules: pointRules as PointRules,
    payment_methods: paymentMethods?.methods.filter(({ enabled, type }) => enabled && !NO_MONEY.includes(type)) ?? [],
  };
}

/** The device tops up from what the service has just said of a member: the screen shows that, and the guest pays it. */
export function takeServedWallet({ member, cards }: MemberWallet): void {
  const data = offlineData();
  const saved = data?.members?.find(({ id }) => sameId(id, member.id));
  if (!data || !saved) return;
  const { points_balance, stored_value_balance } = member;
  const member_cards = cards.map(({ plans, transactions, ...card }) => card);
  const known = { points_balance, stored_value_balance, available_points: availablePoints(member), member_cards };
  Object.assign(saved, Object.fromEntries(Object.entries(known).filter(([, value]) => value !== undefined)));

  const views = savedViews(data);
  views.memberPrograms ??= {};
  const programs = views.memberPrograms;
  const offered = cards.flatMap(({ card_type_id, plans = [] }) => plans.map(plan => ({ card_type_id, ...plan })));
  const isOffered = ({ id }: TopupPlan) => offered.some(plan => sameId(plan.id, id));
  const others = (programs.topupPlans ?? []).filter(plan => !isOffered(plan));
  programs.topupPlans = [...new Map([...others, ...offered].map(plan => [plan.id, plan])).values()];
}

function withPlans(card: MemberCardAccount, plans: TopupPlan[]): MemberCardAccount {
  return {
    ...card,
    eligible: !isOff(card.eligible),
    active: !isOff(card.active),
    plans: plans.filter(plan => !isOff(plan.active) && isPlanFor(plan, card)),
    history_available: Array.isArray(card.transactions),
    transactions: card.transactions ?? [],
  };
}

/** Of coupons without a limit. */
const PLENTY = 999;

/** The coupons that members can get now, as the service lists them; it alone knows how many a member has already. */
export function offlineGiftCoupons(coupons: readonly Coupon[]) {
  return coupons
    .filter(({ active, valid_to }) => !isOff(active) && !(valid_to && valid_to <= trustedClockNow()))
    .map(coupon => {
      const { id, name, remaining_count: left, max_per_user: most } = coupon;
      return { id, name, remaining: Math.min(left ?? PLENTY, most || PLENTY), data: coupon };
    });
}
