import { benefitOf, NO_BENEFIT } from '../../src/shared/prices/member-benefit';
import type { CardBenefit, Member, MemberPriceBenefit } from '../../src/shared/records';
import { type CardTypeRow, isForOutlet, withPrograms } from './card-programs';
import type { MemberRow } from './member-book';
import type { PricedOrder } from './order-prices';
import type { Service } from './service';

/** What a member pays at an outlet: cards that aren't for it change no price there. */
export function benefitAt(service: Service, member: number | string | null | undefined, store?: number): CardBenefit {
  const row = service.records.get<MemberRow>('members', Number(member ?? 0));
  return benefitOf(row && membersAt(service, [row], store)[0]);
}

/** What the card of an order's member does to its prices: nothing once a cashier took that off. */
export function benefitOn(
  service: Service,
  { member_id, without_card_of, store_id }: Pick<PricedOrder, 'member_id' | 'without_card_of' | 'store_id'>,
): CardBenefit {
  return Number(member_id ?? 0) === without_card_of ? NO_BENEFIT : benefitAt(service, member_id, store_id);
}

/** Members as an outlet's registers know them. */
export function membersAt<Kept extends Member>(service: Service, members: Kept[], store?: number): Kept[] {
  const elsewhere = service.records
    .list<CardTypeRow>('member-cards', { store })
    .flatMap(type => (isForOutlet(type, store) ? [] : [type.id]));
  return members.map(member => {
    const cards = member.member_cards ?? [];
    const here = cards.filter(({ card_type_id }) => !elsewhere.includes(card_type_id));
    return here.length === cards.length ? member : { ...member, ...discountsOf(withPrograms(service, here)) };
  });
}

function discountsOf(programs: Partial<Member>): Partial<MemberPriceBenefit> {
  const fields = Object.entries(programs).filter(([field]) => field.startsWith('card_discount_'));
  return Object.fromEntries(fields) as Partial<MemberPriceBenefit>;
}
