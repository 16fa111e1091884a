/*
 * Keeps the card details stored on a member in step with the kinds and levels of card behind them.
 * Both writers go through withPrograms: issueCard hands it a member's cards plus a new one,
 * renewHolders hands it the cards of those who hold a changed kind. What it returns goes into the
 * member row as it is, so the discount there is derived and is replaced on the next run. Numbers
 * of issued cards come from a counter kept in the service's values.
 */
import type { Member, MemberCardAccount, MemberCardLevel, MemberCardType } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { cardFields, type MemberRow, refusal } from './member-book';
import type { Service } from './service';

export type CardTypeRow = MemberCardType & Row;
export type LevelRow = MemberCardLevel & Row;

/** Whether a kind of card is for an outlet; without a list, it is for all. */
export function isForOutlet({ store_ids = [] }: Pick<MemberCardType, 'store_ids'>, store: number | undefined): boolean {
  // Without an outlet in question, or with 0 for one, the card counts as offered.
  return !store || !store_ids.length || store_ids.includes(store);
}

/** A member's cards as their kinds and levels are now, and the prices that follow: registers go by these. */
export function withPrograms({ records }: Service, cards: MemberCardAccount[]): Partial<Member> {
  // Keyed by id, so that several cards need the kinds read once.
  const types = new Map(records.list<CardTypeRow>('member-cards').map(type => [type.id, type]));
  const current = cards.map(card => {
    const type = types.get(card.card_type_id);
    const level = records.get<LevelRow>('member-card-levels', card.level?.id ?? 0);
    // The kind's fields are spread last and win over what the card had stored. A level that is
    // gone becomes null, while a card whose kind is gone stays just as it was.
    return type ? { ...card, ...ofType(type), level: level ? shortLevel(level) : null } : card;
  });
  // One card pays, and discounts don't add up: the first active one in the list with a discount is
  // taken, even if a later one gives more.
  const paying = current.find(({ active, discount_type = 'none' }) => active && discount_type !== 'none');
  // A card that outlived its kind may still be the one found above. Its kind is then undefined,
  // and the fields below say that there is no discount.
  const type = types.get(paying?.card_type_id ?? 0);
  return {
    ...cardFields(current),
    card_discount_type: type?.discount_type ?? 'none',
    card_discount_percent: type?.discount_percent ?? 0,
    card_discount_scope: type?.discount_scope ?? 'all',
    card_discount_item_ids: type?.discount_item_ids ?? [],
    card_discount_combo_ids: type?.discount_combo_ids ?? [],
  };
}

/** Everybody with such a card has what it gives from now on. */
export function renewHolders(service: Service, cardType: number): void {
  // The whole list of cards is worked out anew, not just the card of this kind: when its discount
  // ends, another card of the member may be the one that pays.
  for (const member of holdersOf(service, cardType))
    service.records.change('members', member, withPrograms(service, member.member_cards ?? []));
}

export function holdersOf({ records }: Service, cardType: number): MemberRow[] {
  return records.list<MemberRow>('members', { where: { 'member_cards[].card_type_id': cardType } });
}

/**
 * The kind's name is called card_name on the card; the other fields keep their names.
 */
function ofType(type: MemberCardType): Partial<MemberCardAccount> {
  const { name, active, prepaid_enabled, discount_type, discount_percent } = type;
  const { design, primary_color, secondary_color, text_color } = type;
  const look = { design, primary_color, secondary_color, text_color };
  return { card_name: name, active, prepaid_enabled, discount_type, discount_percent, ...look };
}

function shortLevel({ id, name, point_multiplier, active }: MemberCardLevel): MemberCardAccount['level'] {
  return { id, name, point_multiplier, active };
}

/** Far above those of the demo: a card's history stays its own. */
const FIRST_ISSUED = 1_000_000;

/** Gives a member a card, the last of those returned. */
export function issueCard(
  service: Service,
  member: MemberRow,
  type: CardTypeRow | undefined,
  store: number | undefined,
  card_number?: string,
): MemberCardAccount[] {
  const { records, values, now } = service;
  // An unknown kind is refused here too, so that below this line the type is there.
  if (!type?.active || !isForOutlet(type, store))
    throw refusal('MEMBER_CARD_TYPE', 'This card is not offered at this outlet.');
  if (!member.active) throw refusal('MEMBER_INACTIVE', 'This membership is inactive. It gets no card.');
  const before = member.member_cards ?? [];
  // A member holds at most one card of a kind, and an inactive one counts as held as well.
  if (before.some(card => card.card_type_id === type.id))
    throw refusal('MEMBER_CARD_HELD', 'This member already has such a card.');
  // The counter holds the last id given out: the first card gets 1000001, the next 1000002.
  const id = (values.get<number>('last-card', 'issued') ?? FIRST_ISSUED) + 1;
  values.set('last-card', 'issued', id);
  // Unless a number is given, it is made of the ids: card 1000001 of kind 3 gets 880031000001.
  const card = {
    id,
    member_id: member.id,
    card_type_id: type.id,
    balance: 0,
    eligible: true,
    issued_time: now(),
    card_number: card_number ?? `8800${type.id}${id}`,
  };
  // The new card has no name, look or level yet, which is why it needs the cast; withPrograms adds
  // them. It goes to the end, so a discount card that the member already had goes on paying.
  const fields = withPrograms(service, [...before, card as unknown as MemberCardAccount]);
  return (records.change('members', member, fields) as MemberRow).member_cards!;
}
