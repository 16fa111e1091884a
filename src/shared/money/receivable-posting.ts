import type { ReceivableTransaction } from '../records';
import { isRefusal } from '../requests/refusal';
import type { ReplyTo } from '../requests/service';
import type { StatementReply } from '../requests/service/books';
import type { Services } from '../screen/services';

type Posting = Pick<ReceivableTransaction, 'amount' | 'occurred_at'> &
  Partial<Pick<ReceivableTransaction, 'memo' | 'reference' | 'payment_method_key' | 'repayer_name'>> & {
    direction?: string;
  };

const MINUTE = 60_000;
const LOOK_FIRST = 'No answer came, so this may have been saved all the same. Look before you send it again.';

/** An account with its newest entries, or with those of one minute. */
export async function readAccount(api: Services['api'], id: number, minute?: number): Promise<StatementReply> {
  const period = minute === undefined ? '' : `&from=${minute}&to=${minute + MINUTE - 1}`;
  const url = `/api/receivables/${id}?tab=all&q=&limit=100&offset=0${period}`;
  return (await api<ReplyTo<'GET /api/receivables/{id}'>>(url, { cache: 'no-store' })).data;
}

/** Books what `operator` enters, a repayment or an adjustment, on the account as it was when its dialog opened. */
export function accountPosting(
  api: Services['api'],
  tr: Services['tr'],
  { account: { id }, transactions = [], summary }: StatementReply,
  kind: 'repayments' | 'adjustments',
  operator: string,
): (posting: Posting) => Promise<void> {
  const known = new Set(transactions.map(entry => entry.id));
  const isWhole = transactions.length >= (summary?.count ?? 0);
  const oldest = isWhole ? 0 : Math.min(...transactions.map(({ occurred_at }) => Number(occurred_at)));
  const entriesBeside = async (posting: Posting) =>
    (await readAccount(api, id, minuteOf(posting) * MINUTE)).transactions ?? [];
  let lookedAt: number | undefined;
  const book = bookOnce<Posting>(tr, {
    book: posting => api(`/api/receivables/${id}/${kind}`, { method: 'POST', body: JSON.stringify(posting) }),
    async isBooked(posting) {
      const alike = (await entriesBeside(posting)).filter(entry => !known.has(entry.id) && isSame(entry, posting));
      // A colleague may have booked as much for the same customer: then a person has to tell.
      const isOwn = alike.some(({ operator_name }) => (operator_name || operator) === operator);
      if (alike.length && !isOwn) throw new Error(tr(LOOK_FIRST));
      return isOwn;
    },
  });
  return async posting => {
    const minute = minuteOf(posting);
    // Older entries than the account came with: one that looks the same may be there already.
    if (minute * MINUTE <= oldest && minute !== lookedAt) {
      for (const entry of await entriesBeside(posting)) known.add(entry.id);
      lookedAt = minute;
    }
    await book(posting);
  };
}

interface Booking<Fields> {
  book: (fields: Fields) => Promise<unknown>;
  /** Whether it is there, though no answer came. */
  isBooked: (fields: Fields) => Promise<boolean>;
}

/** Books what a form holds once, however often its button is pressed. While it can't be read whether it is there, nothing is sent. */
export function bookOnce<Fields extends object>(
  tr: Services['tr'],
  { book, isBooked }: Booking<Fields>,
): (fields: Fields) => Promise<void> {
  let unheard: Fields | null = null;
  return async fields => {
    if (unheard && (await isBooked(unheard))) {
      if (JSON.stringify(unheard) === JSON.stringify(fields)) return;
      throw new Error(tr('Your last entry was saved. Open the account again.'));
    }
    unheard = null;
    try {
      await book(fields);
    } catch (failure) {
      if (!isRefusal(failure)) unheard = fields;
      throw failure;
    }
  };
}

function minuteOf({ occurred_at }: Pick<Posting, 'occurred_at'>): number {
  return Math.floor(Number(occurred_at) / MINUTE);
}

function isSame(entry: ReceivableTransaction, posting: Posting): boolean {
  const kind = posting.direction ? `adjustment_${posting.direction}` : 'repayment';
  return (
    entry.transaction_type === kind &&
    !entry.reversed_transaction_id &&
    Number(entry.amount) === posting.amount &&
    minuteOf(entry) === minuteOf(posting) &&
    (entry.payment_method_key ?? '') === (posting.payment_method_key ?? '') &&
    (entry.memo ?? '').trim() === (posting.memo ?? '').trim()
  );
}
