import { benefitOf } from '../../src/shared/prices/member-benefit';
import type { CardBenefit, Member, MemberPriceBenefit } from '../../src/shared/records';
import { type CardTypeRow, isForOutlet, withPrograms } from './card-programs';
import type { MemberRow } from './member-book';
import { offersAt } from './offers-at-outlet';
import type { Service } from './service';

/** What a member pays at an outlet: cards that aren't for it change no price there. */
export function benefitAt(service: Service, member: number | string | null | undefined, store?: number): CardBenefit {
  const row = service.records.get<MemberRow>('members', Number(member ?? 0));
  return benefitOf(row && membersAt(service, [row], store)[0]);
}

/** Members as an outlet's registers know them. */
export function membersAt<Kept extends Member>(service: Service, members: Kept[], store?: number): Kept[] {
  const elsewhere = service.records
    .list<CardTypeRow>('member-cards', { store })
    .flatMap(type => (isForOutlet(type, store) ? [] : [type.id]));
  const valid = members.map(member => {
    const cards = member.member_cards ?? [];
    const here = cards.filter(({ card_type_id }) => !elsewhere.includes(card_type_id));
    return here.length === cards.length ? member : { ...member, ...discountsOf(withPrograms(service, here)) };
  });
  return store ? withOwnItems(service, valid, store) : valid;
}

/** A card for chosen items covers them in every outlet. Most members have one of a few cards. */
function withOwnItems<Kept extends Member>(service: Service, members: Kept[], store: number): Kept[] {
  const known = new Map<string, number[]>();
  const itemsHere = (item_ids: number[]) => {
    const key = item_ids.join();
    if (!known.has(key)) known.set(key, offersAt(service, store, [{ item_ids }])[0]!.item_ids);
    return known.get(key)!;
  };
  return members.map(member => {
    const { card_discount_scope, card_discount_item_ids: ids } = member;
    if (card_discount_scope !== 'selected' || !ids?.length) return member;
    return { ...member, card_discount_item_ids: itemsHere(ids) };
  });
}

function discountsOf(programs: Partial<Member>): Partial<MemberPriceBenefit> {
  const fields = Object.entries(programs).filter(([field]) => field.startsWith('card_discount_'));
  return Object.fromEntries(fields) as Partial<MemberPriceBenefit>;
}
