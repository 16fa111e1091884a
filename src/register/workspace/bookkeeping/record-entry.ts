import type { BookkeepingEntry, BookkeepingLedger } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { fieldIn, readNumber, showFieldError } from '../../../shared/screen/fields';
import { wrongField } from '../../../shared/screen/form-dialog';
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { dropCachedReads } from '../../../shell/request/request-cache';
import { lookUp, sendChange } from '../../../shell/request/send-change';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { epochFromStoreDateTime } from '../../../shell/texts/store-time';
import { offline, reports } from '../../../subsystems';

const MOST = 999_999_999_999;

type NewEntry = Pick<
  BookkeepingEntry,
  'entry_type' | 'amount' | 'occurred_at' | 'payment_method_key' | 'payer_name' | 'memo'
>;

/**
 * Books what the form says, and empties it for the next entry. True once it stands in the books; a failure is told, and what
 * was typed stays. `known` are the entries that the person had before them when they began, and gets this one.
 */
export async function recordEntry(
  form: HTMLFormElement,
  type: BookkeepingEntry['entry_type'],
  known: BookkeepingEntry[],
): Promise<boolean> {
  const complaint = wrongField(form, tr) ?? wrongAmount(form);
  if (complaint) {
    showFieldError(fieldIn(form, complaint.field), complaint.message);
    return false;
  }
  const { value: date, defaultValue: shownDay } = fieldIn(form, 'date');
  const entry = { entry_type: type, ...entryIn(form, date) };
  const confirm = $<HTMLButtonElement>('[type="submit"]', form)!;
  confirm.disabled = true;
  try {
    const body: SentTo<'POST /api/pos/bookkeeping/entries'> = {
      store_id: state.storeId,
      source: 'pos',
      ...entry,
      ...accountIn(form, type),
    };
    const reply = await sendChange<Partial<ReplyTo<'POST /api/pos/bookkeeping/entries'>> | null>(
      '/api/pos/bookkeeping/entries',
      {
        method: 'POST',
        body: JSON.stringify(body),
        async arrived() {
          const found = await bookedSince(known, entry, date);
          // Nobody has seen what stood in the books of another day before.
          return found && date !== shownDay ? undefined : found;
        },
        lookFirst: tr('No answer came. Look whether this stands in the books before you send it again.'),
        // Sent once more by the tablet, it would be booked twice.
        noLiveWriteQueue: true,
        form,
      },
    );
    form.reset();
    // The service may only say that it is booked; its books tell the entry from the next one.
    const named = reply?.data?.id && { ...entry, ...reply.data };
    const booked = named || (await bookedSince(known, entry, date))?.data;
    if (booked) {
      offline.noteEntry(booked);
      known.push(booked);
    }
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  } finally {
    confirm.disabled = false;
  }
  dropCachedReads(reports.bookkeepingCacheKey(date));
  toast(tr(entry.entry_type === 'income' ? 'Income recorded.' : 'Expense recorded.'));
  return true;
}

/** What this person has booked since, if it says the same: the one that was just sent. */
async function bookedSince(known: BookkeepingEntry[], sent: NewEntry, date: string) {
  const ledger = await lookUp<BookkeepingLedger>(reports.registerBooksAddress(date));
  const user = state.boot?.user.id;
  const isNew = (row: BookkeepingEntry) =>
    !known.some(({ id }) => sameId(id, row.id)) &&
    row.entry_type === sent.entry_type &&
    Number(row.amount) === sent.amount &&
    (row.payer_name ?? '') === sent.payer_name &&
    (row.memo ?? '') === sent.memo &&
    sameId(row.created_by ?? row.staff_id ?? user, user);
  const [data, another] = ledger?.entries.filter(isNew) ?? [];
  if (!ledger || another) return undefined;
  return data ? { data } : null;
}

function wrongAmount(form: HTMLFormElement) {
  const amount = readNumber(fieldIn(form, 'amount').value) ?? 0;
  if (Number.isInteger(amount) && amount >= 1 && amount <= MOST) return null;
  return { field: 'amount', message: tr('Enter an amount in whole rupiah.') };
}

function entryIn(form: HTMLFormElement, date: string): Omit<NewEntry, 'entry_type'> {
  const text = (name: string) => fieldIn(form, name).value.trim();
  return {
    amount: readNumber(text('amount'))!,
    occurred_at: epochFromStoreDateTime(`${date}T12:00`),
    payment_method_key: text('payment_method_key'),
    payer_name: text('payer_name'),
    memo: text('memo'),
  };
}

function accountIn(form: HTMLFormElement, type: BookkeepingEntry['entry_type']): Partial<BookkeepingEntry> {
  const account = fieldIn(form, 'account').value;
  if (account === 'miscellaneous') return { account_key: account };
  return { [type === 'income' ? 'category_id' : 'expense_id']: Number(account) };
}
