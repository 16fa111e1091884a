import { money, sum } from '../shared/money';
import type { Member, MemberCardAccount, TopupPlan } from '../shared/records';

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
  { card_type_ids, card_type_id }: Pick<TopupPlan, 'card_type_ids' | 'card_type_id'>,
  card: MemberCardAccount,
): boolean {
  return (card_type_ids ?? [card_type_id]).some(type => Number(type) === Number(card.card_type_id));
}
