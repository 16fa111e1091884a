/*
 * Erases bookings from the money or point book of members and repairs what was reckoned from them.
 * A Book tells the shared code which keys to read and how to find and set a holder's balance, so
 * both kinds take the same path. forgetBookings splits the rows by owner, and forgetOf mends the
 * later rows first and the member last.
 */
import { money, sum } from '../../src/shared/money/money';
import type { Member } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import { cardFields, type MemberRow } from './member-book';
import type { Service } from './service';

/** A book of members' money or points: whose its rows are, and the balance that is their sum. */
interface Book {
  type: string;
  owner: string;
  value: string;
  holder: (service: Service, owner: number) => MemberRow | undefined;
  balance: (holder: MemberRow, owner: number) => number;
  withBalance: (holder: MemberRow, owner: number, balance: number) => Partial<Member>;
}

export const moneyBook: Book = {
  type: 'wallet-transactions',
  owner: 'member_card_account_id',
  value: 'amount',
  holder: ({ records }, card) => records.first<MemberRow>('members', { where: { 'member_cards[].id': card } }),
  balance: ({ member_cards = [] }, card) => member_cards.find(({ id }) => id === card)!.balance,
  withBalance: ({ member_cards = [] }, card, balance) =>
    cardFields(member_cards.map(account => (account.id === card ? { ...account, balance } : account))),
};

export const pointBook: Book = {
  type: 'point-transactions',
  owner: 'member_id',
  value: 'points',
  holder: ({ records }, member) => records.get<MemberRow>('members', member),
  balance: ({ points_balance }) => points_balance ?? 0,
  withBalance: (_holder, _member, balance) => ({ points_balance: balance, available_points: balance }),
};

/** Takes rows out of a book as if they had never been there. Returns how many balances that has changed. */
export function forgetBookings(service: Service, book: Book, rows: readonly Row[]): number {
  const owners = new Set(rows.map(row => Number(row[book.owner])));
  // The filter does the work as well as the counting: forgetOf runs once for each owner and
  // returns true if the balance changed.
  return [...owners].filter(owner =>
    forgetOf(
      service,
      book,
      owner,
      rows.filter(row => row[book.owner] === owner),
    ),
  ).length;
}

function forgetOf(service: Service, book: Book, owner: number, gone: Row[]): boolean {
  const { records } = service;
  const { type, value } = book;
  const total = (of: Row[]) => money(sum(of.map(row => Number(row[value]))));
  for (const row of gone) records.erase(type, row);
  for (const later of records.list(type, { where: { [book.owner]: owner } })) {
    // Each remaining row loses what was erased before it. With 100 gone at id 5 and 50 at id 8,
    // row 6 drops by 100 and row 9 by 150.
    const before = total(gone.filter(({ id }) => id < later.id));
    if (before) records.change(type, later, { balance_after: money(Number(later.balance_after) - before) });
  }
  const holder = book.holder(service, owner);
  if (!holder || !total(gone)) return false;
  // With a balance of 30 and 100 taken out, rest is -70. The balance becomes 0, and an adjustment
  // of 70 keeps the sum of the rows equal to it.
  const rest = money(book.balance(holder, owner) - total(gone));
  const balance = Math.max(0, rest);
  // What was earned and has been spent since stays spent, and the book says so.
  if (rest < 0)
    records.create(type, {
      company_id: holder.company_id,
      member_id: holder.id,
      [book.owner]: owner,
      [value]: -rest,
      balance_after: 0,
      transaction_type: 'adjustment',
    });
  records.change('members', holder, book.withBalance(holder, owner, balance));
  return true;
}
