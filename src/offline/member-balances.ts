import { money, sum } from '../shared/money/money';
import type {
  Member,
  MemberCardAccount,
  Order,
  Payment,
  PosData,
  ReceivableAccount,
  TopupPlan,
} from '../shared/records';
import { sameId } from '../shared/row-by-id';
import { planCards } from '../shared/top-up-plans';

/** What the member may spend at this outlet. */
export function availablePoints({ available_points, points_balance }: Member): number {
  return Number(available_points ?? points_balance ?? 0);
}

/** Takes points away when there are fewer than none of them; never more than the member has. */
export function addPoints(member: Member, points: number): void {
  Object.assign(member, {
    available_points: Math.max(0, availablePoints(member) + points),
    points_balance: Math.max(0, Number(member.points_balance || 0) + points),
  });
}

/** Another balance on one card of a member, and all that follows from it. */
export function withCardBalance(member: Member, card: MemberCardAccount, balance: number): MemberCardAccount {
  const charged = { ...card, balance };
  const member_cards = member.member_cards!.map(other => (other.id === card.id ? charged : other));
  const stored_value_balance = money(sum(member_cards.map(({ balance }) => Number(balance || 0))));
  const member_card = member.member_card?.id === card.id ? charged : member.member_card;
  Object.assign(member, { member_cards, stored_value_balance }, member_card && { member_card });
  return charged;
}

/** Whether a top-up plan is for this kind of card. */
export function isPlanFor(
  plan: Pick<TopupPlan, 'card_type_ids' | 'card_type_id'>,
  { card_type_id }: MemberCardAccount,
): boolean {
  return planCards(plan).some(type => sameId(type, card_type_id));
}

/** A customer's account, where the device knows it. */
export function creditAccount({ offlineViews }: PosData, id: unknown): ReceivableAccount | undefined {
  return offlineViews?.receivables?.accounts?.find(account => sameId(account.id, id));
}

/** Puts a bill on a customer's account: nobody gets the same credit twice. */
export function chargeAccount(data: PosData, id: unknown, amount: number): void {
  const account = creditAccount(data, id);
  if (!account) return;
  const views = data.offlineViews!;
  const left = account.available_credit;
  const charged = {
    ...account,
    balance: money(Number(account.balance || 0) + amount),
    available_credit: left == null ? left : money(Math.max(0, Number(left) - amount)),
  };
  const accounts = views.receivables!.accounts.map(other => (other === account ? charged : other));
  views.receivables = { ...views.receivables, accounts };
}

/** Members and customers have spent what they paid with since the copy with these orders was made: nobody spends it twice. */
export function takeNewPayments(data: PosData, saved: readonly Order[] = []): void {
  const { orders } = data;
  const savedById = new Map(saved.map(order => [Number(order.id), order]));
  for (const order of orders) {
    const before = savedById.get(Number(order.id));
    const known = new Set(before?.payments?.map(({ id }) => id));
    // The device had recorded the payments of such a bill under its own ids.
    const isNew = ({ id, status }: Payment) =>
      status !== 'refunded' && !known.has(id) && !(before?.offline_pending && id > 0);
    if (before !== order) for (const payment of (order.payments ?? []).filter(isNew)) spend(data, payment);
  }
}

function spend(data: PosData, payment: Payment): void {
  const { members = [] } = data;
  const { member_id, points_used, method, member_card_account_id, receivable_account_id, amount } = payment;
  const member = members.find(({ id }) => sameId(id, member_id));
  const card = member?.member_cards?.find(({ id }) => sameId(id, member_card_account_id));
  if (member && points_used) addPoints(member, -points_used);
  if (member && card && method === 'member_card')
    withCardBalance(member, card, money(Math.max(0, Number(card.balance) - amount)));
  if (receivable_account_id) chargeAccount(data, receivable_account_id, amount);
}
