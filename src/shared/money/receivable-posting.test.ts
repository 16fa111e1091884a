/*
 * Checks that a posting whose answer got lost is not booked twice. Each test opens an account
 * through a stub of the service, lets a POST fail like a broken connection, and presses again. The
 * counter of POSTs tells whether the retry was sent or settled by reading the account.
 */
import assert from 'node:assert/strict';
import { test } from 'node:test';
import type { ReceivableAccount, ReceivableTransaction } from '../records';
import type { Services } from '../screen/services';
import { accountPosting, readAccount } from './receivable-posting';

test('a repayment that is dated back is booked once, however many came after it', async () => {
  const then = Date.parse('2026-01-05T10:00+07:00');
  const posting = { amount: 50_000, payment_method_key: 'cash', memo: '', occurred_at: then };
  const repayment = (id: number, more = {}) =>
    ({ ...posting, id, transaction_type: 'repayment', ...more }) as ReceivableTransaction;
  // The same was paid before, and 100 entries have come since.
  const entries = [repayment(1)];
  // With 101 entries and a page of 100, the account opens without entry 1, the one that looks just
  // like the new posting. It has to be found by reading its minute before the first POST, or it
  // would later pass for the lost one.
  for (let id = 2; id < 102; id++) entries.push(repayment(id, { occurred_at: then + id * 86_400_000 }));
  let attempts = 0;
  const answer = async (url: string, { method = 'GET' } = {}): Promise<unknown> => {
    if (method === 'POST') {
      attempts += 1;
      // The first attempt doesn't arrive, the reply to the second doesn't.
      if (attempts === 2) entries.push(repayment(200));
      // A TypeError is what fetch rejects with when no reply comes, so the posting stays in doubt.
      throw new TypeError('Failed to fetch');
    }
    const query = new URLSearchParams(url.split('?')[1]);
    const [from, to] = [Number(query.get('from') ?? 0), Number(query.get('to') ?? Number.MAX_SAFE_INTEGER)];
    const found = entries.filter(({ occurred_at }) => Number(occurred_at) >= from && Number(occurred_at) <= to);
    const transactions = found.sort((one, other) => Number(other.occurred_at) - Number(one.occurred_at)).slice(0, 100);
    return {
      data: { account: { id: 4 } as ReceivableAccount, transactions, summary: { count: found.length, total: 0 } },
    };
  };
  const api = answer as Services['api'];

  // String stands in for the translation and leaves messages as they are.
  const post = accountPosting(api, String, await readAccount(api, 4), 'repayments', 'Sari');
  await assert.rejects(post(posting), /Failed to fetch/);
  await assert.rejects(post(posting), /Failed to fetch/);
  // Entry 200 is new and alike, so this call resolves without a third POST.
  await post(posting);
  assert.equal(attempts, 2);
  // The earlier posting is there but the form now holds another amount, so it fails instead of
  // dropping the change silently.
  await assert.rejects(post({ ...posting, amount: 60_000 }), /Your last entry was saved/);
  assert.equal(attempts, 2);
});

test('a repayment without an answer is not taken for that of a colleague', async () => {
  const posting = { amount: 50_000, payment_method_key: 'cash', memo: '', occurred_at: Date.parse('2026-01-05T10:00') };
  const entries: ReceivableTransaction[] = [];
  let booked = 0;
  const api = (async (_url: string, { method = 'GET' } = {}): Promise<unknown> => {
    if (method !== 'POST') return { data: { account: { id: 4 }, transactions: [...entries] } };
    booked += 1;
    // Somebody else of the same company pays at the other register.
    const other = { ...posting, id: 8, transaction_type: 'repayment', operator_name: 'Budi' };
    // The colleague's entry matches in all but the operator, and the own one never arrives.
    entries.push(other as ReceivableTransaction);
    throw new TypeError('Failed to fetch');
  }) as Services['api'];
  const post = accountPosting(api, String, await readAccount(api, 4), 'repayments', 'Sari');
  await assert.rejects(post(posting), /Failed to fetch/);
  await assert.rejects(post(posting), /Look before you send it again/);
  assert.equal(booked, 1);
  // Once an entry of Sari's own is there as well, the same posting counts as booked.
  entries.push({ ...entries[0]!, id: 9, operator_name: 'Sari' });
  await post(posting);
  assert.equal(booked, 1);
});
