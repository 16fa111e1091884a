/*
 * Shows what members hold on their cards and in points, finds members at the register, clears
 * points and keeps a company's point rules. The wallet route gathers everything for one member,
 * while the two transaction routes page through the same rows with the shared history helper. The
 * exported functions cardsAt, plansFor and moneyMethods decide which cards, plans and payment
 * methods count at an outlet, and top-ups rely on them too, so a change there reaches both what is
 * shown and what is accepted.
 */
import type {
  MemberCardAccount,
  PaymentMethod,
  PaymentMethods,
  PointRules,
  TopupPlan,
} from '../../../../src/shared/records';
import { soughtPhone } from '../../../../src/shared/texts/phone-search';
import { companyFor, requireRight, requireStore } from '../../access';
import { type CardTypeRow, isForOutlet } from '../../card-programs';
import type { Row } from '../../demo/demo-business';
import {
  availablePoints,
  bookPoints,
  type MemberRow,
  type PointRow,
  type PointRulesRow,
  pointRulesOf,
  type WalletRow,
  withTier,
} from '../../member-book';
import { bodyFields, queryOf } from '../../request-body';
import { type Family, newRoutes, type Service } from '../../service';
import type { Wanted } from '../../store/record-filter';
import { memberOf } from './own-member';

/** A page of a history, and how much of it "Cards & wallet" shows. */
const [PAGE, RECENT] = [20, 6];

/** What members hold, and how it came about. */
export const memberWallets: Family = service => {
  const { records } = service;
  // Pages run backwards by id: before is the id of the last row already seen, and an empty text
  // asks for the newest page.
  const history = <Kept extends WalletRow | PointRow>(type: string, where: Record<string, Wanted>, before = '') => {
    const older = before ? { id: { below: Number(before) } } : {};
    // One row more than a page is read to learn whether older ones exist. If 21 come back, 20 are
    // returned and the cursor is the id of the twentieth; with 20 or fewer it is empty.
    const rows = records.list<Kept>(type, { where: { ...where, ...older }, sort: '-id', limit: PAGE + 1 });
    const data = rows.slice(0, PAGE).map(row => ({ ...row, create_time: row.occurred_at ?? row.create_time }));
    return { data, next_cursor: rows.length > PAGE ? String(data.at(-1)!.id) : '' };
  };
  const historyOf = ({ id }: MemberCardAccount) =>
    history<WalletRow>('wallet-transactions', { member_card_account_id: id });
  return newRoutes()
    .get('/api/members/card-search', c => {
      requireRight(c.var.account, 'members', 'read');
      const { store_id, query = '' } = queryOf(c);
      const store = requireStore(c.var.account, store_id);
      // Numbers are kept with their country's code.
      const search = {
        text: soughtPhone(query.trim()).replace(/^0/, ''),
        in: ['name', 'phone', 'member_number', 'member_cards[].card_number'],
      };
      const found = records.list<MemberRow>('members', { company: companyFor(c.var.account), store, search });
      // A member without cards may match the search by name or phone, but is left out of the
      // result.
      const holders = found.filter(({ member_cards }) => member_cards?.length);
      return { data: holders.map(member => ({ ...member, member_cards: cardsAt(service, member, store) })) };
    })
    .get('/api/members/:id{\\d+}/wallet', c => {
      requireRight(c.var.account, 'members', 'read');
      const store = requireStore(c.var.account, queryOf(c).store_id);
      const member = memberOf(service, c);
      // Cards that this outlet does not take stay in the list, marked by eligible, so the whole
      // holding remains visible.
      const cards = cardsAt(service, member, store).map(card => ({
        ...card,
        plans: plansFor(service, card),
        transactions: historyOf(card).data.slice(0, RECENT),
      }));
      // The first card is repeated at the top level with its plans and transactions. For a member
      // without cards it is null and both lists are empty.
      const [card = null] = cards;
      return {
        data: {
          member: { ...withTier(service, member), available_points: availablePoints(service, member, store) },
          cards,
          card,
          plans: card?.plans ?? [],
          transactions: card?.transactions ?? [],
          point_rules: pointRulesOf(service, member),
          payment_methods: moneyMethods(service, store),
        },
      };
    })
    .get('/api/members/:id{\\d+}/wallet-transactions', c => {
      requireRight(c.var.account, 'members', 'read');
      const { member_card_account_id, before } = queryOf(c);
      // The member's id stays in the condition beside the card's, so asking for a card of somebody
      // else finds no rows.
      const where = { member_id: memberOf(service, c).id, member_card_account_id: Number(member_card_account_id) };
      return history<WalletRow>('wallet-transactions', where, before);
    })
    .get('/api/members/:id{\\d+}/points-transactions', c => {
      requireRight(c.var.account, 'members', 'read');
      return history<PointRow>('point-transactions', { member_id: memberOf(service, c).id }, queryOf(c).before);
    })
    .post('/api/members/:id{\\d+}/points/clear', async c => {
      requireRight(c.var.account, 'members', 'update');
      const { store_id } = await bodyFields(c);
      const store = requireStore(c.var.account, store_id);
      const member = memberOf(service, c);
      const points = availablePoints(service, member, store);
      const cause = { transaction_type: 'clear', store_id: store, created_by: c.var.account.user.id };
      // The balance is cleared by booking its negative: 35 points become a row of -35. With
      // nothing to clear no row is written, and the reply still names the number found.
      if (points > 0) bookPoints(service, member.id, -points, cause);
      return { data: { points } };
    })
    .get('/api/member-points-settings', c => ({
      data: pointRulesOf(service, { company_id: companyFor(c.var.account) }) ?? {},
    }))
    .put('/api/member-points-settings', async c => {
      requireRight(c.var.account, 'members', 'update');
      const rules = (await bodyFields(c)).rules as PointRules;
      const company_id = companyFor(c.var.account);
      const row = records.get<PointRulesRow>('member-points-settings', company_id);
      // A company's rules sit under the company's own id. Before the first save there is no such
      // row, so one is made up here for change to work on.
      const known = row ?? { id: company_id, company_id, update_time: 0, rules };
      return { data: records.change<PointRulesRow>('member-points-settings', known, { rules }).rules };
    });
};

/** The cards of a member, and whether this outlet takes them. */
export function cardsAt({ records }: Service, member: MemberRow, store: number | undefined): MemberCardAccount[] {
  return (member.member_cards ?? []).map(card => {
    const type = records.get<CardTypeRow>('member-cards', card.card_type_id);
    // A card whose type no longer exists counts as not eligible, instead of failing the whole
    // list.
    return { ...card, eligible: !!type && isForOutlet(type, store) };
  });
}

/** What a card may be topped up with. */
export function plansFor({ records }: Service, { card_type_id }: MemberCardAccount): (TopupPlan & Row)[] {
  return records.list<TopupPlan & Row>('member-topup-plans', {
    where: { active: true, 'card_type_ids[]': card_type_id },
  });
}

/**
 * With these types no new money comes in, so a top-up cannot be paid by them.
 */
const NO_MONEY = ['points', 'free', 'member_card', 'credit'];

/** The methods in which somebody can pay for a top-up. */
export function moneyMethods({ records }: Service, store: number | undefined): PaymentMethod[] {
  // Methods are kept under the outlet's id. Without an outlet or a stored row the list is empty,
  // and topUp then refuses every method.
  const { methods = [] } = records.get<PaymentMethods & Row>('payment-methods', store ?? 0) ?? {};
  return methods.filter(({ enabled, type }) => enabled && !NO_MONEY.includes(type));
}
