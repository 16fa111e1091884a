import type { BookkeepingEntry, BookkeepingLedger, ExpenseType } from '../../../shared/records';
import { saveOnce } from '../../../shared/screen/save-once';
import type { BookkeepingContext } from './bookkeeping-context';
import { isOneOff } from './bookkeeping-forms';

export type BookkeepingKind = 'entry' | 'expense' | 'category';

/** The part of the books in which a kind of record stands, also in their address. */
const PARTS = { entry: 'entries', expense: 'expenses', category: 'categories' } as const;

const MINUTE = 60_000;

/** What a form says, as it is sent. */
export type Fields = Partial<BookkeepingEntry & ExpenseType>;

/** Saves the record of a form. */
export function recordSaver(
  { api, send, storeId, data }: BookkeepingContext,
  kind: BookkeepingKind,
  id?: number,
): (fields: Fields) => Promise<void> {
  const address = `/api/bookkeeping/${PARTS[kind]}`;
  const known = new Set(data[PARTS[kind]].map(row => row.id));
  const isSame = kind === 'entry' ? isSameEntry : isSameDefinition;
  const find = async (fields: Fields) => {
    const url = `/api/bookkeeping?store_id=${storeId}`;
    const { data: now } = await api<{ data: BookkeepingLedger }>(url, { cache: 'no-store' });
    return (now[PARTS[kind]] as Fields[]).find(row => !known.has(row.id!) && isSame(row, fields));
  };
  const bodyOf = (fields: Fields) => JSON.stringify({ store_id: storeId, ...fields });
  return saveOnce<Fields>({
    id,
    make: fields =>
      send(address, { method: 'POST', body: bodyOf(fields), arrived: () => find(fields).catch(() => undefined) }),
    // Where it was made stays.
    change: (known, { source, ...fields }) => send(`${address}/${known}`, { method: 'PATCH', body: bodyOf(fields) }),
    find: async fields => (await find(fields))?.id,
  });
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
