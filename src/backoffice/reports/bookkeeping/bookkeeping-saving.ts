import type { BookkeepingEntry, ExpenseType } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { recordSaver } from '../../../shared/screen/record-saver';
import type { BookkeepingContext, SendChange } from './bookkeeping-context';
import { isOneOff, ONE_OFF } from './bookkeeping-forms';

export type BookkeepingKind = 'entry' | 'expense' | 'category';

/** The part of the books in which a kind of record stands, also in their address. */
const PARTS = { entry: 'entries', expense: 'expenses', category: 'categories' } as const;

const MINUTE = 60_000;

/** What a form says, as it is sent. */
export type Fields = Partial<BookkeepingEntry & ExpenseType>;

type Row = Fields & { id: number };

/** Saves the record of a form. */
export function bookkeepingSaver(
  form: HTMLFormElement,
  { api, send = api as SendChange, storeId, data, userId }: BookkeepingContext,
  {
    kind,
    record,
    read,
  }: { kind: BookkeepingKind; record?: object | undefined; read: (form: HTMLFormElement) => Fields },
): () => Promise<unknown> {
  return recordSaver<Row, Fields>(form, {
    stored: record as Row | undefined,
    known: data[PARTS[kind]],
    read,
    url: `/api/bookkeeping/${PARTS[kind]}`,
    // Where it was made stays.
    async send(url, method, { source, ...fields }, arrived) {
      const body = { store_id: storeId, ...fields, ...(method === 'POST' && source && { source }) };
      return (await send(url, { method, body: JSON.stringify(body), ...(arrived && { arrived }) })) as Row;
    },
    async list() {
      const url = `/api/bookkeeping?store_id=${storeId}`;
      const { data: now } = await api<ReplyTo<'GET /api/bookkeeping'>>(url, { cache: 'no-store' });
      return now[PARTS[kind]] as Row[];
    },
    isSame: kind === 'entry' ? (row, sent) => isOwn(row, userId) && isSameEntry(row, sent) : isSameDefinition,
    ...(kind === 'entry' && { wordsOf: inFormsWords, together: [['account_key', 'expense_id', 'category_id']] }),
  });
}

/** An entry stands on one account: the service names what lies above it as well. */
function inFormsWords({ expense_id, category_id, ...row }: Row): object {
  if (isOneOff(row as BookkeepingEntry)) return { ...row, account_key: ONE_OFF };
  return { ...row, ...(expense_id ? { expense_id } : { category_id }) };
}

/** Takes a record out of the books. One that is gone already is what was wanted. */
export async function deleteRecord(
  { api, send = api as SendChange, storeId }: BookkeepingContext,
  kind: BookkeepingKind,
  id: number,
): Promise<void> {
  try {
    await send(`/api/bookkeeping/${PARTS[kind]}/${id}?store_id=${storeId}`, { method: 'DELETE' });
  } catch (failure) {
    if ((failure as { status?: number }).status !== 404) throw failure;
  }
}

/** A colleague may have booked the same in the same minute. */
function isOwn({ created_by, staff_id }: Fields, userId: number | undefined): boolean {
  const maker = created_by ?? staff_id;
  return !maker || !userId || sameId(maker, userId);
}

function isSameEntry(booked: Fields, sent: Fields): boolean {
  const minute = ({ occurred_at }: Fields) => Math.floor(Number(occurred_at) / MINUTE);
  const account = sent.account_key
    ? isOneOff(booked as BookkeepingEntry)
    : sameId(sent.expense_id ?? sent.category_id, sent.expense_id ? booked.expense_id : booked.category_id);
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
