import { money } from '../../shared/money';
import type { Order, Payment, PosData } from '../../shared/records';
import { addPoints, withCardBalance } from '../member-balances';

/** Members have spent what they paid with since the copy with these orders was made: nobody spends it twice. */
export function takeNewPayments({ orders, members = [] }: PosData, saved: readonly Order[] = []): void {
  const savedById = new Map(saved.map(order => [Number(order.id), order]));
  for (const order of orders) {
    const before = savedById.get(Number(order.id));
    const known = new Set(before?.payments?.map(({ id }) => id));
    // The device had recorded the payments of such a bill under its own ids.
    const isNew = ({ id, status }: Payment) =>
      status !== 'refunded' && !known.has(id) && !(before?.offline_pending && id > 0);
    if (before !== order) for (const payment of (order.payments ?? []).filter(isNew)) spend(members, payment);
  }
}

function spend(members: NonNullable<PosData['members']>, payment: Payment): void {
  const { member_id, points_used, method, member_card_account_id, amount } = payment;
  const member = members.find(({ id }) => Number(id) === Number(member_id));
  const card = member?.member_cards?.find(({ id }) => Number(id) === Number(member_card_account_id));
  if (member && points_used) addPoints(member, -points_used);
  if (member && card && method === 'member_card')
    withCardBalance(member, card, money(Math.max(0, Number(card.balance) - amount)));
}
