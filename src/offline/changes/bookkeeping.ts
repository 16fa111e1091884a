/*
 * Applies new bookkeeping entries and expense types to the ledger among the device's saved views.
 * Both changes fetch it through ledgerOf, build their record with createdRecord and reply with
 * that record.
 */
import type { BookkeepingEntry, BookkeepingLedger, ExpenseType, PosData } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';
import { state } from '../../shell/state';
import { emptyLedger, savedViews, withEntry } from '../saved-views';
import { type ChangeReply, createdRecord, type OfflineChange } from './change';

/** Money that came in or went out beside the sales. */
export function recordEntry(change: OfflineChange): ChangeReply<BookkeepingEntry> {
  const { entry_type, category_id, expense_id } = change.body as Partial<BookkeepingEntry>;
  const ledger = ledgerOf(change.data);
  const category = ledger.categories.find(({ id }) => sameId(id, category_id));
  const expense = ledger.expenses.find(({ id }) => sameId(id, expense_id));
  // These names win over any that were sent. Income of an unknown category becomes Miscellaneous
  // income, while its expense name stays empty.
  const entry = createdRecord<BookkeepingEntry>(change, {
    category_name: category?.name ?? (entry_type === 'income' ? 'Miscellaneous income' : ''),
    expense_name: expense?.name ?? (entry_type === 'expenditure' ? 'Other expense' : ''),
    staff_name: state.boot?.user.name ?? '',
  });
  // Laid into the same object, which the saved views go on holding.
  Object.assign(ledger, withEntry(ledger, entry));
  return { data: entry };
}

export function createExpenseType(change: OfflineChange): ChangeReply<ExpenseType> {
  const ledger = ledgerOf(change.data);
  // A type is active unless the request says false; leaving the field out counts as active.
  const type = createdRecord<ExpenseType>(change, { active: change.body.active !== false });
  ledger.expenses.push(type);
  return { data: type };
}

/**
 * A missing ledger is stored as it is made, so later changes add to the same one.
 */
function ledgerOf(data: PosData): BookkeepingLedger {
  const views = savedViews(data);
  views.bookkeeping ??= emptyLedger(data);
  return views.bookkeeping;
}
