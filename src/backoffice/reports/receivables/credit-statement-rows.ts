import { money, sum } from '../../../shared/money/money';
import type { ReceivableAccount, ReceivableTransaction } from '../../../shared/records';
import { exceeds } from '../../../shared/time/date-range-limit';
import type { CreditSalesContext, CreditSalesWorkspace, StatementFilter } from './credit-sales-context';

const REST_OF_MINUTE = 59_999;

/** The outlet's filter of statements, which the next account opens with as well. */
export function statementFilter({ filters }: CreditSalesContext): StatementFilter {
  filters.statement ??= { tab: 'billing', from: '', to: '', q: '', page: 1, size: 20 };
  return filters.statement;
}

/** What is wrong with the time that was chosen. */
export function rangeFault({ from, to }: StatementFilter): 'reversed' | 'too long' | null {
  if (!from || !to) return null;
  if (from > to) return 'reversed';
  return exceeds(from, to) ? 'too long' : null;
}

/** The times that a filter takes in, with the whole last minute. */
export function timesOf(
  { from, to }: StatementFilter,
  epoch: CreditSalesContext['epoch'],
): { from: number | null; to: number | null } {
  const end = to ? epoch(to) : null;
  return { from: from ? epoch(from) : null, to: end === null ? null : end + REST_OF_MINUTE };
}

function isOfRepayments({ transaction_type, reversed_transaction_id }: ReceivableTransaction): boolean {
  return transaction_type === 'repayment' || !!reversed_transaction_id;
}

/** The entries in hand that the filter leaves. */
export function filteredRows({ context, account, transactions }: CreditSalesWorkspace): ReceivableTransaction[] {
  const filter = statementFilter(context);
  const { from, to } = timesOf(filter, context.epoch);
  const words = filter.q.trim().toLowerCase();
  return transactions.filter(
    entry =>
      (filter.tab === 'all' || isOfRepayments(entry) === (filter.tab === 'repayment')) &&
      (from === null || entry.occurred_at >= from) &&
      (to === null || entry.occurred_at <= to) &&
      (!words || textOf(entry, account).includes(words)),
  );
}

function textOf(entry: ReceivableTransaction, account: ReceivableAccount | null): string {
  const { repayer_name, operator_name, reference, payment_number, order_number, memo } = entry;
  const texts = [repayer_name, operator_name, account?.name, reference, payment_number, order_number, memo];
  return texts.join(' ').toLowerCase();
}

/** Repayments count up among themselves; elsewhere what raises the debt does. */
export function signedAmount(
  { transaction_type: type, amount }: ReceivableTransaction,
  tab: StatementFilter['tab'],
): number {
  const isUp = tab === 'repayment' ? type === 'repayment' : type === 'charge' || type === 'adjustment_debit';
  return isUp ? Number(amount) : -Number(amount);
}

export function totalOf(entries: readonly ReceivableTransaction[], tab: StatementFilter['tab']): number {
  return money(sum(entries.map(entry => signedAmount(entry, tab))));
}
