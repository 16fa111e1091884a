import { exceeds } from '../../../shared/date-range-limit';
import type { BookkeepingEntry, BookkeepingLedger, ExpenseType } from '../../../shared/records';
import type { BookkeepingContext, BookkeepingFilter, BookkeepingView } from './bookkeeping-context';

export type BookkeepingRow = BookkeepingEntry | ExpenseType;

/** What is wrong with the days that were chosen. */
export function rangeFault({ from, to }: BookkeepingFilter): 'reversed' | 'too long' | null {
  if (!from || !to) return null;
  if (from > to) return 'reversed';
  return exceeds(from, to) ? 'too long' : null;
}

/** The rows that a view shows, in the order of the books. */
export function filtered(
  data: BookkeepingLedger,
  view: BookkeepingView,
  filters: BookkeepingFilter,
  dateInput: BookkeepingContext['dateInput'],
): BookkeepingRow[] {
  const { category, expense, from, to } = filters;
  const words = filters.search.trim().toLowerCase();
  const isFound = (row: BookkeepingRow) =>
    (!category || String(row.category_id) === category) && (!words || textOf(row).includes(words));
  if (view === 'expenses') return data.expenses.filter(isFound);
  if (rangeFault(filters)) return [];
  return data.entries.filter(entry => {
    if (entry.entry_type !== view || (expense && String(entry.expense_id) !== expense)) return false;
    const day = from || to ? dayOf(entry, dateInput) : '';
    return (!from || day >= from) && (!to || day <= to) && isFound(entry);
  });
}

// Worked out once for each row: a key in the search has thousands of them to go through.
const days = new WeakMap<BookkeepingEntry, string>();
const texts = new WeakMap<BookkeepingRow, string>();

/** The outlet's day on which the money moved. */
function dayOf(entry: BookkeepingEntry, dateInput: BookkeepingContext['dateInput']): string {
  let day = days.get(entry);
  if (day === undefined) {
    day = dateInput(entry.occurred_at).slice(0, 10);
    days.set(entry, day);
  }
  return day;
}

function textOf(row: BookkeepingRow): string {
  let text = texts.get(row);
  if (text === undefined) {
    const { name, code, memo, category_name, expense_name, payer_name, staff_name, payment_method_name } =
      row as ExpenseType & BookkeepingEntry;
    const parts = [name, code, memo, category_name, expense_name, payer_name, staff_name, payment_method_name];
    text = parts.join(' ').toLowerCase();
    texts.set(row, text);
  }
  return text;
}
