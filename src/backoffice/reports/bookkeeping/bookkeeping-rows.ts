import type { BookkeepingEntry, BookkeepingLedger, ExpenseType } from '../../../shared/records';
import { type RowSearch, rowSearch } from '../../../shared/screen/row-search';
import { exceeds } from '../../../shared/time/date-range-limit';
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
): readonly BookkeepingRow[] {
  const { category, expense, from, to } = filters;
  const choice = [view, category, expense, from, to].join(' ');
  let kept = searches.get(data);
  if (kept?.choice !== choice) {
    kept = { choice, search: rowSearch(textOf) };
    kept.search.begin(chosenRows(data, view, filters, dateInput));
    searches.set(data, kept);
  }
  return kept.search.find(filters.search.trim().toLowerCase());
}

/** A key in the search has thousands of rows to go through: only their texts are asked then. */
const searches = new WeakMap<BookkeepingLedger, { choice: string; search: RowSearch<BookkeepingRow> }>();

/** What the choices leave, whatever is searched. */
function chosenRows(
  data: BookkeepingLedger,
  view: BookkeepingView,
  filters: BookkeepingFilter,
  dateInput: BookkeepingContext['dateInput'],
): BookkeepingRow[] {
  const { category, expense, from, to } = filters;
  const isIn = ({ category_id }: BookkeepingRow) => !category || String(category_id) === category;
  if (view === 'expenses') return data.expenses.filter(isIn);
  if (rangeFault(filters)) return [];
  return data.entries.filter(entry => {
    if (entry.entry_type !== view || !isIn(entry)) return false;
    if (expense && String(entry.expense_id) !== expense) return false;
    // The outlet's day on which the money moved.
    const day = from || to ? dateInput(entry.occurred_at).slice(0, 10) : '';
    return (!from || day >= from) && (!to || day <= to);
  });
}

function textOf(row: BookkeepingRow): string {
  const { name, code, memo, category_name, expense_name, payer_name, staff_name, payment_method_name } =
    row as ExpenseType & BookkeepingEntry;
  return [name, code, memo, category_name, expense_name, payer_name, staff_name, payment_method_name].join(' ');
}
