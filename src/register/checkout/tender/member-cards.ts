import { isOff } from '../../../shared/flags';
import type { Member, MemberCardAccount } from '../../../shared/records';
import { phoneForms, soughtPhone } from '../../../shared/texts/phone-search';

/** A member's card, with whose it is. */
export interface CardRow extends MemberCardAccount {
  member_name: string;
  member_number?: string | undefined;
  member_public_id?: string | undefined;
  phone?: string | undefined;
  /** It can pay here now. */
  available: boolean;
}

/** Some rows of the register carry the member's public id under a name of its own. */
export type CardOwner = Member & { member_public_id?: string };

export function cardRows(members: readonly CardOwner[]): CardRow[] {
  return members.flatMap(member =>
    (member.member_cards ?? []).map(card => ({
      ...card,
      member_id: member.id,
      member_name: member.name,
      member_number: member.member_number,
      member_public_id: member.member_public_id ?? member.public_id,
      phone: member.phone,
      available: !isOff(member.active) && canPay(card),
    })),
  );
}

function canPay({ active, eligible, frozen, prepaid_enabled, balance }: MemberCardAccount): boolean {
  return !isOff(active) && !isOff(eligible) && !frozen && !!prepaid_enabled && Number(balance) > 0;
}

/** The cards whose number, name or owner contains the text. */
export function filterCards(rows: readonly CardRow[], query: string): CardRow[] {
  const wanted = query.trim().toLocaleLowerCase();
  const phone = soughtPhone(wanted);
  return rows.filter(
    row =>
      phoneForms(row.phone).includes(phone) ||
      [row.card_number, row.member_name, row.member_number, row.member_public_id, row.phone, row.card_name].some(text =>
        String(text ?? '')
          .toLocaleLowerCase()
          .includes(wanted),
      ),
  );
}
