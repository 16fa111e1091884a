import type { ReceivableAccount, ReceivableTransaction } from './records';
import { saveOnce } from './screen/save-once';
import type { Services } from './screen/services';

/** An account with entries of it. */
export interface StatementReply {
  account: ReceivableAccount;
  transactions?: ReceivableTransaction[];
  /** How much there is in all, when the service has sent a page of it. */
  summary?: { count: number; total: number };
}

type Posting = Pick<ReceivableTransaction, 'amount' | 'occurred_at'> &
  Partial<Pick<ReceivableTransaction, 'memo' | 'reference' | 'payment_method_key' | 'repayer_name'>> & {
    direction?: string;
  };

const MINUTE = 60_000;

/** An account with its newest entries. */
export async function readAccount(api: Services['api'], id: number): Promise<StatementReply> {
  const url = `/api/receivables/${id}?tab=all&q=&limit=100&offset=0`;
  return (await api<{ data: StatementReply }>(url, { cache: 'no-store' })).data;
}

/** Books a repayment or an adjustment of the account as it was when its dialog opened. */
export function accountPosting(
  api: Services['api'],
  tr: Services['tr'],
  { account: { id }, transactions = [] }: StatementReply,
  kind: 'repayments' | 'adjustments',
): (posting: Posting) => Promise<void> {
  const known = new Set(transactions.map(entry => entry.id));
  return saveOnce<Posting>({
    make: posting => api(`/api/receivables/${id}/${kind}`, { method: 'POST', body: JSON.stringify(posting) }),
    async change() {
      throw new Error(tr('Your last entry was saved. Open the account again.'));
    },
    async find(posting) {
      const { transactions: now = [] } = await readAccount(api, id);
      return now.find(entry => !known.has(entry.id) && isSame(entry, posting))?.id;
    },
  });
}

function isSame(entry: ReceivableTransaction, posting: Posting): boolean {
  const kind = posting.direction ? `adjustment_${posting.direction}` : 'repayment';
  const minute = ({ occurred_at }: Posting) => Math.floor(Number(occurred_at) / MINUTE);
  return (
    entry.transaction_type === kind &&
    !entry.reversed_transaction_id &&
    Number(entry.amount) === posting.amount &&
    minute(entry) === minute(posting) &&
    (entry.payment_method_key ?? '') === (posting.payment_method_key ?? '') &&
    (entry.memo ?? '').trim() === (posting.memo ?? '').trim()
  );
}
