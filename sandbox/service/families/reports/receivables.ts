/*
 * Serves the accounts of customers who pay later: lists them, shows or exports the entries of one,
 * and books repayments, adjustments and reversals. Routes for a single account first go through
 * `accountOf`, which checks the right and the store. Repayments and adjustments are then written
 * by `book`, while the page and the CSV both pass the entries through `matching` and `signed`, so
 * they agree on rows and signs. A reversal adds an opposite entry and marks the repayment with its
 * id instead of removing it.
 */
import type { Context } from 'hono';
import { money, sum } from '../../../../src/shared/money/money';
import type { Member } from '../../../../src/shared/records';
import type { QueryOf } from '../../../../src/shared/requests/service';
import { csvText } from '../../../../src/shared/screen/csv';
import { listedStores, requireRight, requireStore } from '../../access';
import type { Row } from '../../demo/demo-business';
import {
  bookReceivable,
  type EntryRow,
  entriesOf,
  followEntries,
  type NewEntry,
  type ReceivableRow,
} from '../../receivable-book';
import { bodyFields, queryOf } from '../../request-body';
import type { Received } from '../../routes';
import type { CollectionOf } from '../../rows/collections';
import { type Family, newRoutes, type RequestContext } from '../../service';
import { notFound, ServiceError } from '../../service-error';

type Call = Context<RequestContext>;

/** Customers who pay later: what they owe, and how that came to be. */
export const receivables: Family = service => {
  const { records } = service;
  // The right is checked before the lookup, so a person without it can't learn which ids exist. A
  // missing account gets the same answer as one for which `requireStore` returns a falsy value.
  const accountOf = (c: Call, action: 'read' | 'create' | 'update') => {
    requireRight(c.var.account, 'finance', action);
    const account = records.get<ReceivableRow>('receivables', Number(c.req.param('id')));
    if (!account || !requireStore(c.var.account, account.store_id)) throw notFound('This account');
    return account;
  };
  const textOf = (value: unknown) => String(value ?? '').trim();
  // The route fixes `kind` and the body gives the amount, time and texts. The operator is taken
  // from the signed-in account, so a request can't book in another person's name.
  const book = (
    c: Call,
    { id }: ReceivableRow,
    { amount, occurred_at, reference, memo }: Received<'POST /api/receivables/{id}/repayments'>,
    kind: Pick<NewEntry, 'transaction_type' | 'payment_method_key' | 'repayer_name'>,
  ) => {
    // `Number` makes NaN or 0 of a missing or unreadable `occurred_at`, and both fall through to
    // the present time.
    const entry = {
      ...kind,
      amount: money(Number(amount)),
      occurred_at: Number(occurred_at) || service.now(),
      reference: textOf(reference),
      memo: textOf(memo),
      operator_id: c.var.account.user.id,
      operator_name: c.var.account.user.name,
    };
    return { data: records.together(() => bookReceivable(service, id, entry)) };
  };
  return newRoutes()
    .get('/api/receivables', c => {
      const { store_id, status } = queryOf(c);
      const store = listedStores(c.var.account, store_id);
      const accounts = records.list<ReceivableRow>('receivables', { store, where: { status } }).map(account => ({
        ...account,
        member_name: (account.member_id && records.get<Member & Row>('members', account.member_id)?.name) || null,
      }));
      // An account that was overpaid counts as zero and doesn't lower what the others owe:
      // balances of 50,000 and -20,000 give 50,000, not 30,000.
      const total_receivable = money(sum(accounts.map(({ balance }) => Math.max(0, Number(balance)))));
      return { data: { accounts, summary: { total_receivable } } };
    })
    .get('/api/receivables/:id{\\d+}', c => {
      const account = accountOf(c, 'read');
      const { tab = 'all', limit = '2000', offset = '0', ...asked } = queryOf(c);
      const entries = matching(entriesOf(service, account.id), account, { tab, ...asked });
      // Summed before the page is cut, so `count` and `total` cover all matching entries,
      // whichever `offset` was asked for.
      const total = money(sum(entries.map(entry => signed(entry, tab))));
      const transactions = entries.slice(Number(offset), Number(offset) + Number(limit));
      return { data: { account, transactions, summary: { count: entries.length, total } } };
    })
    .get('/api/receivables/:id{\\d+}/export', c => {
      const account = accountOf(c, 'read');
      const { tab = 'all', ...asked } = queryOf(c);
      // `limit` and `offset` have no effect here: the statement holds all matching entries.
      const rows = matching(entriesOf(service, account.id), account, { tab, ...asked }).map(entry => [
        ...[new Date(entry.occurred_at).toISOString(), entry.transaction_type, signed(entry, tab)],
        ...[entry.payment_number ?? entry.order_number, entry.reference, entry.memo, entry.operator_name],
      ]);
      const heads = ['Time (UTC)', 'Type', 'Amount', 'Receipt', 'Reference', 'Description', 'Operator'];
      return c.body(csvText([heads, ...rows]), 200, {
        'Content-Type': 'text/csv;charset=utf-8',
        'Content-Disposition': `attachment; filename="kuvo-pos-statement-${account.id}.csv"`,
      });
    })
    .post('/api/receivables/:id{\\d+}/repayments', async c => {
      const account = accountOf(c, 'create');
      const { payment_method_key, repayer_name, ...fields } = await bodyFields(c);
      c.status(201);
      return book(c, account, fields, {
        transaction_type: 'repayment',
        payment_method_key: textOf(payment_method_key),
        repayer_name: textOf(repayer_name),
      });
    })
    .post('/api/receivables/:id{\\d+}/adjustments', async c => {
      const account = accountOf(c, 'update');
      const { direction, ...fields } = await bodyFields(c);
      c.status(201);
      // Anything but 'credit' is booked as a debit, which `signed` counts as raising what is owed.
      return book(c, account, fields, {
        transaction_type: direction === 'credit' ? 'adjustment_credit' : 'adjustment_debit',
      });
    })
    .post('/api/receivables/:id{\\d+}/repayments/:entry{\\d+}/reverse', async c => {
      const account = accountOf(c, 'update');
      const { reason, reference } = await bodyFields(c);
      // Searched among this account's own entries, so the id of another account's repayment is not
      // found. Nothing is awaited between here and the mark below, so no other request in this
      // process can come between check and booking.
      const repayment = entriesOf(service, account.id).find(({ id }) => id === Number(c.req.param('entry')));
      if (repayment?.transaction_type !== 'repayment') throw notFound('This repayment');
      if (repayment.reversal_id) throw new ServiceError(409, 'REVERSED', 'This repayment was reversed before.');
      const data = records.together(() => {
        // A debit of the same amount cancels the repayment. Its `reversed_transaction_id` is what
        // lets `matching` show it beside the repayments.
        const reversal = bookReceivable(service, account.id, {
          transaction_type: 'adjustment_debit',
          amount: repayment.amount,
          occurred_at: service.now(),
          memo: textOf(reason),
          reference: textOf(reference),
          reversed_transaction_id: repayment.id,
          operator_id: c.var.account.user.id,
          operator_name: c.var.account.user.name,
        });
        // This mark is what the 409 above looks for; without it the same repayment could be
        // reversed twice.
        records.change('receivable-entries', repayment, { reversal_id: reversal.id });
        // The account is read again, as `account` dates from before the booking.
        followEntries(service, records.get<ReceivableRow>('receivables', account.id)!);
        return reversal;
      });
      c.status(201);
      return { data };
    });
};

/** How accounts themselves are made and changed. */
export const receivableAccounts: CollectionOf<'receivables'> = {
  path: '/api/receivables',
  right: 'finance',
  required: ['name'],
  fields: { credit_limit: 'number', member_id: 'number' },
  initial: { status: 'active' },
  // After an account was made or changed there is a `row`, and its entries are followed. Otherwise
  // only `before` is left, and an account that has entries is refused.
  written({ service, row, before }) {
    if (row) followEntries(service, row);
    else if (entriesOf(service, before!.id).length)
      throw new ServiceError(409, 'HAS_HISTORY', 'An account with history cannot be deleted.');
  },
};

/**
 * The sign depends on the tab. Among repayments, money that came in is positive and its reversal
 * negative; elsewhere charges and debits are positive, as they raise the debt. A repayment of
 * 50,000 that was reversed gives 50,000 - 50,000 on the one and -50,000 + 50,000 on the other,
 * zero both times.
 */
function signed({ transaction_type: type, amount }: EntryRow, tab: string): number {
  const isUp = tab === 'repayment' ? type === 'repayment' : type === 'charge' || type === 'adjustment_debit';
  return isUp ? amount : -amount;
}

/**
 * An entry must pass the tab, the time range with both ends included, and the search. Without
 * `from`, `to` or `q` that condition lets everything through.
 */
function matching(
  entries: EntryRow[],
  { name }: ReceivableRow,
  { tab, q = '', from, to }: { [Name in QueryOf<'GET /api/receivables/{id}/export'>]?: string },
): EntryRow[] {
  const words = q.trim().toLowerCase();
  return entries.filter(entry => {
    // Reversals are stored as debits but belong with the repayments they undo, so a tab that is
    // neither 'all' nor 'repayment' leaves out both.
    const isOfRepayments = entry.transaction_type === 'repayment' || !!entry.reversed_transaction_id;
    const { repayer_name, operator_name, reference, payment_number, order_number, memo } = entry;
    const text = [name, repayer_name, operator_name, reference, payment_number, order_number, memo].join(' ');
    return (
      (tab === 'all' || isOfRepayments === (tab === 'repayment')) &&
      entry.occurred_at >= Number(from ?? 0) &&
      entry.occurred_at <= Number(to ?? Number.MAX_SAFE_INTEGER) &&
      text.toLowerCase().includes(words)
    );
  });
}
