/*
 * Builds the part of a menu reply that depends on who is looking: cards and coupons on offer for
 * everybody, then profile, held cards, work account and point rules once there is a member. The
 * profile is picked field by field from the member row, so a new column there doesn't reach guests
 * by itself. The account and sign-in routes use the same builders, which keeps their answers
 * alike.
 */
import type { Company, PublicCard, PublicMember, PublicMenuReply, Store } from '../../../../../src/shared/records';
import { type CardTypeRow, isForOutlet } from '../../../card-programs';
import type { Row } from '../../../demo/demo-business';
import { availablePoints, type MemberRow, pointRulesOf } from '../../../member-book';
import type { MemberVisit } from '../../../member-visits';
import type { Service } from '../../../service';
import { workOf } from '../../accounts/contexts';
import { cardsAt } from '../../loyalty/member-wallets';
import { guestCoupons } from './guest-coupons';

type MemberPart = Pick<
  PublicMenuReply,
  'member' | 'member_card' | 'member_cards' | 'available_member_cards' | 'coupons' | 'work_context' | 'point_rules'
>;

interface Visitor {
  member: MemberRow | undefined;
  visit: MemberVisit | undefined;
}

/** What a menu says of its guest, and what a guest could have. */
export function memberPart(service: Service, store: Store & Row, { member, visit }: Visitor): MemberPart {
  // Without a member nothing is held, so the offers then include each active type that is open to
  // online signup and valid at this outlet.
  const held = member?.member_cards?.map(({ card_type_id }) => card_type_id) ?? [];
  const types = service.records.list<CardTypeRow>('member-cards', {
    company: store.company_id!,
    where: { active: true },
  });
  const offers = types.filter(
    type => type.online_signup_enabled && isForOutlet(type, store.id) && !held.includes(type.id),
  );
  const offered = {
    available_member_cards: offers,
    coupons: guestCoupons(service, store, member),
  };
  // The member's keys are left out altogether here, not sent as null.
  if (!member) return offered;
  // `member_card` is the first card that is both active and eligible. If none is, the first card
  // of any state stands in, and null when there are no cards.
  const cards = publicCards(service, member, store.id);
  const work = workAccount(service, visit);
  const point_rules = pointRulesOf(service, member);
  return {
    ...offered,
    member: publicMember(service, member, store.id),
    member_cards: cards,
    member_card: cards.find(({ active, eligible }) => active && eligible) ?? cards[0] ?? null,
    ...(work && { work_context: workOf(service, work) }),
    ...(point_rules && { point_rules }),
  };
}

export function publicMember(service: Service, member: MemberRow, store: number): PublicMember {
  const { id, name, email, phone, date_of_birth, total_spend = 0, create_time, level_id } = member;
  // A member without a level is looked up under id 0, and when no row is found `level_name` is
  // null.
  const level = service.records.get('member-levels', level_id ?? 0);
  return {
    id,
    name,
    email: email ?? '',
    phone,
    date_of_birth: date_of_birth ?? null,
    total_spend,
    points_balance: availablePoints(service, member, store),
    level_name: level ? String(level.name) : null,
    ...(!!create_time && { joined_time: Number(create_time) }),
  };
}

export function publicCards(service: Service, member: MemberRow, store: number): PublicCard[] {
  const { records } = service;
  return cardsAt(service, member, store).map(card => {
    // An absent or empty `store_ids` means that the card holds at all of the company's outlets,
    // which `all_company_outlets` then tells.
    const { store_ids = [] } = records.get<CardTypeRow>('member-cards', card.card_type_id) ?? {};
    const outlets = records.list<Store & Row>('stores', { ids: store_ids });
    return { ...card, all_company_outlets: !store_ids.length, outlet_names: outlets.map(({ name }) => name) };
  });
}

/** The account that somebody with that address has at work, in the same company. */
export function workAccount({ accounts, records }: Service, visit: MemberVisit | undefined) {
  // The address is the one kept on the visit, not the one on the member row. An account of company
  // 3 doesn't match a member of company 5, even with the same address.
  const user = visit && accounts.find(visit.email);
  return user && user.company_id === records.get<MemberRow>('members', visit.member_id)?.company_id ? user : undefined;
}

export function companyOf({ records }: Service, store: Row): string {
  const company = records.get<Company & Row>('companies', Number(store.company_id));
  // With `||` an empty brand name also gives way to the legal name, which `??` would not do.
  return String(company?.brand_name || company?.legal_name || '');
}
