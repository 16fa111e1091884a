/*
 * Two routes change the cards in a member's own row: one issues a card or takes it back, the other
 * changes its number or freezes it. Cards live in the member's `member_cards` list, so each change
 * saves the list as a whole. Numbers pass through `freeNumber` on both routes, and a change to an
 * existing card needs a reason and leaves a row in `member-card-changes`.
 */
import type { MemberCardAccount } from '../../../../src/shared/records';
import { requireRight, requireStore } from '../../access';
import { type CardTypeRow, issueCard, withPrograms } from '../../card-programs';
import { noteMade, serviceId } from '../../device-work';
import { type MemberRow, refusal } from '../../member-book';
import { bodyFields } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import { notFound } from '../../service-error';
import { memberOf } from './own-member';

/** The cards that members carry: handed out, taken back, frozen, and replaced when one is lost. */
export const memberCards: Family = service => {
  const { records } = service;
  // `withPrograms` works out the member's fields from the new list. The cards returned are those
  // of the saved row, not the ones passed in.
  const keepCards = (member: MemberRow, cards: MemberCardAccount[]) =>
    (records.change('members', member, withPrograms(service, cards)) as MemberRow).member_cards!;
  return newRoutes()
    .put('/api/members/:id{-?\\d+}/card', async c => {
      requireRight(c.var.account, 'members', 'update');
      const { card_type_id, card_number, member_card_account_id, store_id } = await bodyFields(c);
      const store = requireStore(c.var.account, store_id ?? c.req.header('X-Nalvo-Offline-Store-Id'));
      const member = memberOf(service, c);
      const before = member.member_cards ?? [];
      // No kind of card means that one is taken back: the named card, or else the member's first.
      if (!card_type_id) {
        const gone = serviceId(service, c, 'member-cards', Number(member_card_account_id ?? before[0]?.id ?? 0));
        // Money on a card would be lost with it, so the balance has to be used up first.
        if (before.some(({ id, balance }) => id === gone && balance > 0))
          throw refusal('MEMBER_CARD_BALANCE', 'Spend or refund the card balance before removing it.');
        keepCards(
          member,
          before.filter(({ id }) => id !== gone),
        );
        return { data: null };
      }
      const type = records.get<CardTypeRow>('member-cards', Number(card_type_id));
      // The number is checked before `issueCard` runs, so a refused one issues nothing. The new
      // card is the last in the list.
      const card = issueCard(service, member, type, store, freeNumber(service, card_number)).at(-1)!;
      noteMade(service, c, 'member-cards', card.id);
      return { data: card };
    })
    .patch('/api/members/:id{\\d+}/cards/:card{\\d+}', async c => {
      requireRight(c.var.account, 'member_card_admin', 'update');
      const { reason, card_number, frozen } = await bodyFields(c);
      const member = memberOf(service, c);
      const card = member.member_cards?.find(({ id }) => id === Number(c.req.param('card')));
      if (!card) throw notFound('This card');
      if (String(reason ?? '').trim().length < 3) throw refusal('REASON_REQUIRED', 'Say why the card is changed.');
      // A request changes one thing: when a number is given, `frozen` is left out.
      const change =
        card_number === undefined ? { frozen: !!frozen } : { card_number: freeNumber(service, card_number) };
      // `card` was found in this same list, so comparing by identity replaces exactly that one.
      const cards = keepCards(
        member,
        member.member_cards!.map(one => (one === card ? { ...card, ...change } : one)),
      );
      const { user } = c.var.account;
      records.create('member-card-changes', {
        member_id: member.id,
        card_id: card.id,
        reason,
        created_by: user.id,
        ...change,
      });
      return { data: cards.find(({ id }) => id === card.id)! };
    });
};

/** Two members never have the same number. */
function freeNumber({ records }: Service, asked: unknown): string {
  // Spaces around the number are cut before the checks, so “ 70001 ” can't pass beside “70001”.
  const number = String(asked ?? '').trim();
  if (!number || number.length > 30) throw refusal('CARD_NUMBER', 'Enter a card number of up to 30 characters.');
  if (records.first('members', { where: { 'member_cards[].card_number': number } }))
    throw refusal('CARD_NUMBER', 'Another member has a card with this number.');
  return number;
}
