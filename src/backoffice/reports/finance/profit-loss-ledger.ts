/*
 * Groups, searches and tabulates the bookkeeping entries behind the profit and loss page. The
 * breakdown adds the entries of one type up by account and returns finished markup. The search and
 * the table serve the list on the screen: one picks the entries for a filter and some words, the
 * other describes how an entry is shown. Both must be given the same entry objects, because the
 * table knows an entry by identity.
 */
import { money, sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { FinanceEntry } from '../../../shared/records';
import type { TableOptions } from '../../../shared/screen/data-table';
import { type RowSearch, rowSearch } from '../../../shared/screen/row-search';
import { tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { titleCase } from '../../../shell/texts/name-text';
import { dateTime } from '../../../shell/texts/store-time';
import { framework } from '../../../subsystems';
import { amount, entryList } from './statement-rows';

type EntryType = FinanceEntry['entry_type'];

const EMPTY = {
  income: ['No other income', 'Bookkeeping income for this period will appear here.'],
  expenditure: ['No operating expenditure', 'Bookkeeping expenditure for this period will appear here.'],
} as const;

export function entriesOf(entries: readonly FinanceEntry[], type: EntryType): FinanceEntry[] {
  return entries.filter(({ entry_type }) => entry_type === type);
}

/** What each account brought or cost, the largest first. */
export function pnlBreakdown(entries: readonly FinanceEntry[], type: EntryType): Markup {
  // Stands in for entries with neither an expense name nor a category, which are thus gathered
  // under one heading.
  const unnamed = type === 'income' ? 'Other income' : 'Operating expense';
  const accounts = new Map<string, { amounts: number[]; isName: boolean }>();
  for (const { expense_name, category_name, amount: value } of entriesOf(entries, type)) {
    const name = expense_name || category_name;
    const account = accounts.get(name || unnamed) ?? { amounts: [], isName: !!name };
    // A null or undefined amount adds 0, but its entry still counts as a transaction.
    account.amounts.push(Number(value ?? 0));
    accounts.set(name || unnamed, account);
  }
  if (!accounts.size) {
    const [title, text] = EMPTY[type];
    return framework.empty(tr(title), tr(text));
  }
  const rows = [...accounts].map(([name, { amounts, isName }]) => ({
    name,
    isName,
    count: amounts.length,
    total: money(sum(amounts)),
  }));
  // Equal totals are ordered by name so that their order does not depend on the entries: Rent with
  // 100 and 50 and Gas with 150 both total 150, and Gas comes first.
  rows.sort((one, other) => other.total - one.total || one.name.localeCompare(other.name));
  return entryList(
    rows.map(({ name, isName, count, total }) => ({
      title: isName ? name : tr(name),
      isName,
      value: amount(total),
      note: tr(`${count} transaction${count === 1 ? '' : 's'}`),
    })),
  );
}

/** Finds entries of a type, or of all, by words. */
export function ledgerSearch(
  entries: readonly FinanceEntry[],
): (filter: string, words: string) => readonly FinanceEntry[] {
  // One prepared search for each filter, made when that filter is first used and kept for as long
  // as the returned function. The entries must not change meanwhile, since a known search is not
  // begun again.
  const searches = new Map<string, RowSearch<FinanceEntry>>();
  return (filter, words) => {
    const known = searches.get(filter);
    const search = known ?? rowSearch(textOf);
    if (!known) {
      search.begin(filter === 'all' ? entries : entriesOf(entries, filter as EntryType));
      searches.set(filter, search);
    }
    // Spaces at the ends and capitals in what was typed are removed before the search sees it.
    return search.find(words.trim().toLowerCase());
  };
}

function textOf(entry: FinanceEntry): string {
  const { store_name, category_name, expense_name, memo, payment_method_name, staff_name } = entry;
  // Missing fields become empty text, so typing 'null' does not match them, and the space in
  // between keeps the end of one field from running into the next.
  const texts = [store_name, category_name, expense_name, memo, payment_method_name, staff_name];
  return texts.map(text => text ?? '').join(' ');
}

/** Every entry of the books that the result counts. Each is known by its place among them. */
export function ledgerTable(entries: readonly FinanceEntry[], timeZone: string): TableOptions<FinanceEntry> {
  // Places count from 1 in the full list and are fixed here, so an entry keeps its id whatever the
  // filter leaves on show. A copy of an entry would not be found.
  const places = new Map(entries.map((entry, place) => [entry, place + 1]));
  const account = (entry: FinanceEntry) => {
    const { expense_name, category_name, category_code, entry_type } = entry;
    // With an expense name the second line is its category. Without one the category has already
    // moved up to the title, so its code takes the second line, and if there is no code the line
    // is left out.
    const note = expense_name ? category_name || tr('Uncategorized') : category_code;
    return html`<strong>${expense_name || category_name || titleCase(entry_type)}</strong>${raw(!!note && html`<small>${note}</small>`)}`;
  };
  return {
    tr,
    id: entry => places.get(entry)!,
    className: 'ledger-table',
    onlyInView: 0.7,
    empty: framework.empty(tr('No matching bookkeeping records'), tr('Change the type, search, or statement period.')),
    columns: [
      { title: tr('Date & time'), cell: ({ occurred_at }) => html`${dateTime(occurred_at, timeZone)}` },
      { title: tr('Outlet'), isName: true, cell: ({ store_name }) => html`${store_name}` },
      { title: tr('Type'), cell: ({ entry_type }) => framework.statusBadge(entry_type) },
      { title: tr('Account'), isName: true, cell: account },
      { title: tr('Payment method'), cell: ({ payment_method_name }) => html`${payment_method_name || '—'}` },
      { title: tr('Recorded by'), isName: true, cell: ({ staff_name }) => html`${staff_name || tr('Unknown user')}` },
      { title: tr('Memo'), isName: true, cell: ({ memo }) => html`${memo || '—'}` },
      {
        title: tr('Amount'),
        figure: true,
        // Sign and colour follow the type of the entry, not the sign of its amount.
        cell: ({ entry_type: type, amount: value }) =>
          html`<b class="${type === 'income' ? 'profit' : 'loss'}">${type === 'income' ? '+' : '−'}${idr(value)}</b>`,
      },
    ],
  };
}
