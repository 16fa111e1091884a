import { covers, money, sum } from '../../../shared/money/money';
import type {
  Member,
  MemberCardAccount,
  MemberWallet,
  Order,
  PaymentMethod,
  PointRules,
} from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';

export interface EarningPayment {
  order: Order;
  method?: PaymentMethod | null | undefined;
  amount: number;
  pointsAmount?: number;
  /** The bill's own member, whoever pays. */
  primaryMember?: Member | null | undefined;
  primaryWallet?: MemberWallet | null | undefined;
  /** The card that pays. */
  cardId?: string | number | null | undefined;
  /** The outlet's, for a wallet without rules. */
  pointRules?: PointRules | null | undefined;
}

/** The points that this payment will earn; null where that can't be told. Only the payment that settles a bill earns. */
export function expectedEarnedPoints(payment: EarningPayment): number | null {
  const { order, method, primaryMember: member, primaryWallet: wallet } = payment;
  if (!method || !order.member_id || Number(order.points_earned) > 0 || !settlesBill(payment)) return 0;
  if (!sameId(member?.id, order.member_id) || member?.active == null) return null;
  if (!member.active) return 0;

  const rules = wallet?.point_rules ?? payment.pointRules;
  if (rules?.earning_enabled == null) return null;
  const birthday = Math.max(0, Number(order.birthday_reward_points ?? 0));
  if (!rules.earning_enabled) return money(birthday);

  const [spend, earn] = [Number(rules.earn_spend_amount), Number(rules.earn_points)];
  // Half of the ratio is missing.
  if (!(spend > 0 && earn > 0)) return money(birthday);
  const multiplier = wallet?.cards ? pointMultiplier(member, countedCards(payment, wallet.cards)) : Number.NaN;
  const points = Math.floor(earningTotal(payment) / spend) * earn * multiplier;
  return multiplier >= 0 && Number.isFinite(points) ? money(points + birthday) : null;
}

function settlesBill({ order, amount, pointsAmount = 0 }: EarningPayment): boolean {
  return covers(money(amount + pointsAmount), money(order.grand_total - Number(order.paid_total ?? 0)));
}

/** The card that pays, else the bill's own card, else all of them. */
function countedCards({ order, method, cardId }: EarningPayment, cards: MemberCardAccount[]): MemberCardAccount[] {
  const id = method?.type === 'member_card' ? cardId : order.member_card_account_id;
  return id ? cards.filter(card => sameId(card.id, id)) : cards;
}

/** The best level of the cards, else the member's older tier. */
function pointMultiplier(member: Member, cards: MemberCardAccount[]): number {
  const levels = cards.flatMap(({ eligible, active, level }) =>
    eligible && active && level?.id && level.active ? [Number(level.point_multiplier || 1)] : [],
  );
  if (levels.length) return Math.max(...levels);
  if (member.level_multiplier !== undefined) return Number(member.level_multiplier || 1);
  return member.level_id !== undefined && !member.level_id ? 1 : Number.NaN;
}

/** What the bill earns on: neither kept tips nor what rewards have paid. */
function earningTotal({ order, method, amount, pointsAmount = 0 }: EarningPayment): number {
  const earlier = order.payments.filter(({ status }) => status === 'paid');
  const tips = earlier.map(({ cash_tip_amount }) => Number(cash_tip_amount ?? 0));
  const rewards = earlier.map(payment => {
    const given = (payment.payment_method_key ?? payment.method_key) === 'free' ? Number(payment.amount) : 0;
    return Number(payment.points_amount ?? 0) + given;
  });
  const now = pointsAmount + (method?.type === 'free' ? amount : 0);
  return money(Math.max(0, order.grand_total - sum(tips) - sum(rewards) - now));
}
