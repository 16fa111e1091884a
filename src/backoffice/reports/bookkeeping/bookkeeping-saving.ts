import type { BookkeepingEntry, BookkeepingLedger, ExpenseType } from '../../../shared/records';
import type { BookkeepingContext } from './bookkeeping-context';
import { isOneOff } from './bookkeeping-forms';

export type BookkeepingKind = 'entry' | 'expense' | 'category';

/** The part of the books in which a kind of record stands, also in their address. */
const PARTS = { entry: 'entries', expense: 'expenses', category: 'categories' } as const;

const MINUTE = 60_000;

/** What a form says, as it is sent. */
export type Fields = Partial<BookkeepingEntry & ExpenseType>;

/**
 * Saves the record of a form, as often as its button is pressed. Whether a new one whose reply got lost is there already
 * is read first: nothing may be booked twice.
 */
export function recordSaver(context: BookkeepingContext, kind: BookkeepingKind, id?: number) {
  const { api, send, storeId, data } = context;
  const address = `/api/bookkeeping/${PARTS[kind]}`;
  const known = new Set(data[PARTS[kind]].map(row => row.id));
  let unheard: Fields | null = null;

  const find = async (fields: Fields) => {
    const url = `/api/bookkeeping?store_id=${storeId}`;
    const { data: now } = await api<{ data: BookkeepingLedger }>(url, { cache: 'no-store' });
    const rows: Fields[] = now[PARTS[kind]];
    return rows.find(row => !known.has(row.id!) && (kind === 'entry' ? isSameEntry : isSameDefinition)(row, fields));
  };

  return async (fields: Fields): Promise<void> => {
    if (unheard) {
      const found = await find(unheard);
      const isDone = found && JSON.stringify(unheard) === JSON.stringify(fields);
      id = found?.id;
      unheard = null;
      if (isDone) return;
    }
    const { source, ...changed } = fields;
    const body = JSON.stringify({ store_id: storeId, ...(id ? changed : fields) });
    if (id) {
      await send(`${address}/${id}`, { method: 'PATCH', body });
      return;
    }
    try {
      await send(address, { method: 'POST', body, arrived: () => find(fields).catch(() => undefined) });
    } catch (failure) {
      if (!isRefusal(failure)) unheard = fields;
      throw failure;
    }
  };
}

/** Takes a record out of the books. One that is gone already is what was wanted. */
export async function deleteRecord(
  { send, storeId }: BookkeepingContext,
  kind: BookkeepingKind,
  id: number,
): Promise<void> {
  try {
    await send(`/api/bookkeeping/${PARTS[kind]}/${id}?store_id=${storeId}`, { method: 'DELETE' });
  } catch (failure) {
    if ((failure as { status?: number }).status !== 404) throw failure;
  }
}

/** The service said no. Anything else leaves open what it did. */
function isRefusal(failure: unknown): boolean {
  const { status = 0 } = failure as { status?: number };
  return status >= 400 && status < 500 && status !== 408 && status !== 425;
}

function isSameEntry(booked: Fields, sent: Fields): boolean {
  const minute = ({ occurred_at }: Fields) => Math.floor(Number(occurred_at) / MINUTE);
  const account = sent.account_key
    ? isOneOff(booked as BookkeepingEntry)
    : Number(sent.expense_id ?? sent.category_id) === Number(sent.expense_id ? booked.expense_id : booked.category_id);
  return (
    account &&
    booked.entry_type === sent.entry_type &&
    Number(booked.amount) === sent.amount &&
    minute(booked) === minute(sent) &&
    booked.payment_method_key === sent.payment_method_key &&
    (booked.memo ?? '').trim() === sent.memo?.trim()
  );
}

function isSameDefinition(kept: Fields, sent: Fields): boolean {
  return kept.name?.trim() === sent.name?.trim() && kept.code?.trim() === sent.code?.trim();
}
