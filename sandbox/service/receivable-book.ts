/*
 * Keeps what customers owe as a book of entries from which the account's figures are worked out. A
 * new entry is checked against the figures saved on the account, then stored, and then the figures
 * are made anew from the whole list instead of being adjusted. Code that changes entries in
 * another way has to call `followEntries` afterwards, or the next check uses old figures.
 */
import { money, sum } from '../../src/shared/money/money';
import type { ReceivableAccount, ReceivableTransaction } from '../../src/shared/records';
import type { Row } from './demo/demo-business';
import type { Service } from './service';
import { notFound, ServiceError } from './service-error';

export type ReceivableRow = ReceivableAccount & Row;
export type EntryRow = ReceivableTransaction & Row & { account_id: number };
export type NewEntry = Omit<ReceivableTransaction, 'id'>;

const ENTRIES = 'receivable-entries';

export function entriesOf({ records }: Service, account: number): EntryRow[] {
  return records.list<EntryRow>(ENTRIES, { where: { account_id: account }, sort: '-occurred_at' });
}

/** What the customer owes after these entries, and what else an account tells of them. */
export function standingOf(
  entries: readonly NewEntry[],
  credit_limit: ReceivableAccount['credit_limit'],
): Partial<ReceivableAccount> {
  // Amounts are stored without a sign and the type gives the direction. A charge of 80,000 and a
  // repayment of 30,000 leave 50,000 owed.
  const isUp = ({ transaction_type: type }: NewEntry) => type === 'charge' || type === 'adjustment_debit';
  const balance = money(sum(entries.map(entry => (isUp(entry) ? entry.amount : -entry.amount))));
  // The latest repayment, leaving out those that carry a `reversal_id`.
  const [last] = entries
    .filter(entry => entry.transaction_type === 'repayment' && !entry.reversal_id)
    .sort((one, other) => other.occurred_at - one.occurred_at);
  return {
    balance,
    available_credit: credit_limit == null ? null : money(Math.max(0, credit_limit - balance)),
    last_repayment_time: last?.occurred_at ?? null,
    last_repayment_amount: last?.amount ?? null,
    transaction_count: entries.length,
  };
}

/** Adds an entry to a customer's account, whose balance follows from all of them. */
export function bookReceivable(service: Service, accountId: number, entry: NewEntry): EntryRow {
  const { records } = service;
  const account = records.get<ReceivableRow>('receivables', accountId);
  if (!account) throw notFound('This account');
  const { balance, available_credit: credit, company_id, store_id } = account;
  // Written as a negation so that NaN is refused too.
  if (!(entry.amount > 0)) throw new ServiceError(422, 'INVALID_AMOUNT', 'The amount must be above 0.');
  // Null credit means there is no limit. Other types aren't held to it, so a debit adjustment can
  // push the balance past the limit, and the credit left then shows as 0.
  if (entry.transaction_type === 'charge' && credit != null && entry.amount > credit)
    throw new ServiceError(422, 'CREDIT', 'This customer has no credit for so much.');
  if (entry.transaction_type === 'repayment' && entry.amount > balance)
    throw new ServiceError(422, 'REPAYMENT', 'The repayment is more than what is owed.');
  const made = records.create(ENTRIES, { ...entry, account_id: accountId, company_id, store_id }) as EntryRow;
  // Must follow the create, since it reads the entries back from the records.
  followEntries(service, account);
  return made;
}

export function followEntries(service: Service, account: ReceivableRow): void {
  service.records.change('receivables', account, standingOf(entriesOf(service, account.id), account.credit_limit));
}
