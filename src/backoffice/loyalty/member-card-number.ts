import type { MemberCardAccount } from '../../shared/records';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';

const DIGITS = 12;
const ATTEMPTS = 20;

/** A new card number that nobody known here has; whether the company has it, the service says. */
export function randomMemberCardNumber(cards: readonly MemberCardAccount[] = []): string {
  const members = state.posData?.members ?? [];
  const known = new Set(
    [...cards, ...members.flatMap(member => member.member_cards ?? [])].map(card => card.card_number),
  );
  for (let attempt = 0; attempt < ATTEMPTS; attempt++) {
    const number = randomNumber();
    if (!known.has(number)) return number;
  }
  throw new Error(tr('A member-card number could not be generated.'));
}

/** Doesn't begin with 0, and each digit is equally likely. */
function randomNumber(): string {
  let number = '';
  while (number.length < DIGITS)
    for (const byte of crypto.getRandomValues(new Uint8Array(16)))
      if (byte < 250 && (number || byte % 10)) number += byte % 10;
  return number.slice(0, DIGITS);
}
