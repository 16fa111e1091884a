import type {
  BookkeepingEntry,
  BookkeepingLedger,
  Epoch,
  ReceivableAccount,
  ReceivableTransaction,
} from '../../records';

/** What an outlet earns and spends beside its sales, and what its customers owe. */
export interface BookRequests {
  'GET /api/bookkeeping': { query: 'store_id'; reply: { data: BookkeepingLedger } };
  /** The register reads a day, from midnight to midnight. */
  'GET /api/pos/bookkeeping': { query: 'store_id' | 'from' | 'to'; reply: { data: BookkeepingLedger } };
  'POST /api/bookkeeping/entries': { sent: NewBookkeepingEntry; reply: { data: BookkeepingEntry } };
  /** Only the device tells what it has booked. */
  'POST /api/pos/bookkeeping/entries': { sent: NewBookkeepingEntry; reply: { data?: BookkeepingEntry } };

  'GET /api/receivables': { query: 'store_id' | 'status'; reply: { data: ReceivableList } };
  'GET /api/receivables/{id}': { query: StatementQuery | 'limit' | 'offset'; reply: { data: StatementReply } };
  'GET /api/receivables/{id}/export': { query: StatementQuery | 'lang'; reply: Blob };
  'POST /api/receivables/{id}/repayments': {
    sent: ReceivablePosting & { payment_method_key: string; repayer_name: string };
    reply: object;
  };
  'POST /api/receivables/{id}/adjustments': {
    sent: ReceivablePosting & { direction: 'debit' | 'credit' };
    reply: object;
  };
  'POST /api/receivables/{id}/repayments/{entry}/reverse': {
    sent: { reason: string; reference: string };
    reply: object;
  };
}

/** On an expense, a category of income, or `account_key`. */
type NewBookkeepingEntry = Pick<BookkeepingEntry, 'entry_type' | 'amount' | 'occurred_at'> &
  Partial<
    Pick<
      BookkeepingEntry,
      'account_key' | 'expense_id' | 'category_id' | 'payment_method_key' | 'payer_name' | 'memo' | 'source'
    >
  > & { store_id: number | null };

export interface ReceivableList {
  accounts: ReceivableAccount[];
  summary?: { total_receivable?: number };
}

/** `tab` is "billing", "repayment" or "all". */
type StatementQuery = 'tab' | 'q' | 'from' | 'to';

/** An account with entries of it. */
export interface StatementReply {
  account: ReceivableAccount;
  transactions?: ReceivableTransaction[];
  /** How much there is in all, when the service has sent a page of it. */
  summary?: { count: number; total: number };
}

interface ReceivablePosting {
  amount: number;
  occurred_at: Epoch;
  reference: string;
  memo: string;
}
