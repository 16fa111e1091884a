import { money, sum } from '../../src/shared/money/money';
import type {
  Member,
  MemberCardAccount,
  PointRules,
  PointTransaction,
  WalletTransaction,
} from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { ServiceError } from './service-error';
import type { Fields } from './store/records';

export type MemberRow = Member & Row;
export type WalletRow = WalletTransaction &
  Booking & { member_card_account_id: number } & Partial<Pick<MemberCardAccount, 'card_name' | 'card_number'>>;
export type PointRow = PointTransaction & Booking;
export type PointRulesRow = Row & { rules: PointRules };

interface Booking extends Row {
  create_time: number;
  member_id: number;
  /** When it was done: on a register without a network, that was before it arrived. */
  occurred_at?: number;
}

export const memberNumber = (id: number): string => `M${String(id).padStart(5, '0')}`;

/** Why a balance changes, and who did it where. */
export interface Cause extends Fields {
  transaction_type: string;
  store_id: number | null | undefined;
  created_by: number | null | undefined;
  /** When it was done: on a register without a network, that was before it arrived. */
  occurred_at?: number;
}

interface Booked {
  member: MemberRow;
  account: MemberCardAccount;
  transaction: WalletRow;
}

/** Moves money on a card. The balance and the row that explains it are written together. */
export function bookMoney({ records }: Service, cardId: number, amount: number, cause: Cause): Booked {
  return records.together(() => {
    const holder = records.first<MemberRow>('members', { where: { 'member_cards[].id': cardId } });
    const before = holder?.member_cards?.find(({ id }) => id === cardId);
    if (!holder || !before) throw refusal('MEMBER_CARD', 'This member card is not known here.');
    const account = { ...before, balance: money(before.balance + amount) };
    if (account.balance < 0) throw refusal('MEMBER_CARD', 'This card cannot pay so much.');
    const cards = holder.member_cards!.map(card => (card.id === cardId ? account : card));
    const transaction = records.create<WalletRow>('wallet-transactions', {
      company_id: holder.company_id,
      member_id: holder.id,
      member_card_account_id: cardId,
      // Reports name the card after it was removed, too.
      card_name: account.card_name,
      card_number: account.card_number,
      amount: money(amount),
      paid_amount: null,
      balance_after: account.balance,
      ...cause,
    });
    return { member: records.change('members', holder, cardFields(cards)) as MemberRow, account, transaction };
  });
}

/** The same for points, which belong to the member. */
export function bookPoints(service: Service, memberId: number, points: number, cause: Cause): void {
  const { records } = service;
  records.together(() => {
    const member = records.get<MemberRow>('members', memberId);
    if (!member) throw refusal('POINTS', 'This member is not known here.');
    if (points < 0 && availablePoints(service, member, cause.store_id) + points < 0)
      throw refusal('POINTS', 'This member does not have so many points.');
    const points_balance = money((member.points_balance ?? 0) + points);
    const { company_id } = member;
    const balances = { points: money(points), balance_after: points_balance };
    records.create<PointRow>('point-transactions', { company_id, member_id: memberId, ...balances, ...cause });
    records.change('members', member, { points_balance, available_points: points_balance });
  });
}

/** What follows from a member's cards. */
export function cardFields(cards: MemberCardAccount[]): Partial<Member> {
  const stored_value_balance = money(sum(cards.map(({ balance }) => balance)));
  return { member_cards: cards, member_card: cards[0] ?? null, stored_value_balance };
}

/** Members without a tier earn their points once, wherever they joined. */
export function withTier<Kept extends Member>({ records }: Service, member: Kept): Kept {
  const level_id = member.level_id ?? null;
  const tier = records.get('member-levels', Number(level_id ?? 0));
  return { ...member, level_id, level_multiplier: Number(tier?.['point_multiplier'] ?? 1) };
}

/** Outlets may keep their points to themselves; what came before that counts everywhere. */
export function availablePoints(service: Service, member: MemberRow, store: number | null | undefined): number {
  const all = member.points_balance ?? 0;
  if (!store || pointRulesOf(service, member)?.accumulation_scope !== 'store') return all;
  const rows = service.records.list<PointRow>('point-transactions', { store, where: { member_id: member.id } });
  return Math.max(0, Math.min(all, money(sum(rows.map(({ points }) => points)))));
}

export function pointRulesOf(
  { records }: Service,
  { company_id }: { company_id?: number | null },
): PointRules | undefined {
  return records.get<PointRulesRow>('member-points-settings', company_id ?? 0)?.rules;
}

/**
 * Books a request once, whether it comes live, from a tablet's queue, or both ways, and repeats its reply. All of it
 * counts, or nothing.
 */
export function bookOnce<Reply extends object>(
  { records, values }: Service,
  request: unknown,
  book: () => Reply,
): Reply {
  const key = String(request ?? '');
  return records.together(() => {
    const known = key && values.get<Reply>('booked-request', key);
    if (known) return known;
    const reply = book();
    if (key) values.set('booked-request', key, reply);
    return reply;
  });
}

export function refusal(code: string, message: string): ServiceError {
  return new ServiceError(422, code, message);
}
