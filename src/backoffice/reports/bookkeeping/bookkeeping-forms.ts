/*
 * Builds the markup of the two forms that the editor's dialog shows, one for money entries and one
 * for expenses and categories. A single account field stands for a one-off, a bare category or an
 * expense: accountOf makes its value from an entry, accountChoices offers the options to match,
 * and entryIn in the editor takes it apart again. Inactive expenses and categories are offered
 * just where the record in hand already uses them.
 */
import { html, type Markup, raw } from '../../../shared/page/html';
import type { BookkeepingCategory, BookkeepingEntry, ExpenseType } from '../../../shared/records';
import { type Choice, moneyField, selectField, switchField, textArea, textField } from '../../../shared/screen/fields';
import type { Translate } from '../../../shared/screen/services';
import type { BookkeepingContext } from './bookkeeping-context';
import { sourceLabel } from './bookkeeping-list';

/** The account of what is paid or received only once. */
export const ONE_OFF = 'miscellaneous';
/** In front of the id of a category, where older entries have no expense. */
export const CATEGORY = 'category:';

/** The service's own accounts, which stand for what is booked once. */
export function isOneOff(entry: BookkeepingEntry): boolean {
  // An income is known by the code of its category, other entries by the code of their expense.
  return entry.entry_type === 'income' ? entry.category_code === 'MISC_INCOME' : entry.expense_code === 'OTHER_EXPENSE';
}

/** What an entry is booked on, as its form has it. */
export function accountOf(entry: BookkeepingEntry | undefined): string {
  if (!entry) return '';
  // This comes before the ids, because a one-off entry can carry the id of the service's own
  // expense, which accountChoices doesn't list. Otherwise expense 12 gives '12', category 7
  // without an expense gives 'category:7', and neither gives an empty value.
  if (isOneOff(entry)) return ONE_OFF;
  if (entry.expense_id) return String(entry.expense_id);
  return entry.category_id ? `${CATEGORY}${entry.category_id}` : '';
}

export function entryForm(context: BookkeepingContext, tr: Translate, entry?: BookkeepingEntry): Markup {
  const { data, userName, dateInput, view } = context;
  const isIncome = view === 'income';
  const methods = data.payment_methods.map(({ key, name }) => ({ value: key, label: name }));
  // A new entry starts with the first method on offer; a stored one keeps its own, even if it is
  // no longer among them.
  const method = {
    name: 'payment_method_key',
    label: tr(isIncome ? 'Receive method' : 'Payment method'),
    required: true,
    value: entry ? entry.payment_method_key : methods[0]?.value,
  };
  const recorder = entry && `${tr('Recorded by')}: ${entry.staff_name || '—'} · ${tr(sourceLabel(entry))}`;
  // A new entry starts at the present moment, with the user's name as payer. The hint marked
  // data-one-off starts hidden, and followAccount in the editor shows it once the one-off account
  // is chosen.
  return html`${raw(textField({ name: 'occurred_at', label: tr('Date & time'), required: true, value: dateInput(entry?.occurred_at ?? Date.now()) }, 'datetime-local'))}
    ${raw(textField({ name: 'payer_name', label: tr('Payer'), value: entry?.payer_name ?? userName, isName: true, more: html`maxlength="120" autocomplete="off"` }))}
    ${raw(selectField({ name: 'account', label: tr('Expense'), required: true, value: accountOf(entry), hint: tr('Choose an expense or use the one-off option.') }, accountChoices(context, tr, entry)))}
    ${raw(moneyField({ name: 'amount', label: tr('Amount'), required: true, placeholder: '0', value: entry?.amount }))}
    ${raw(selectField(method, methods, `${entry?.payment_method_name ?? ''} (${tr('Inactive')})`))}
    <div>
      ${raw(textArea({ name: 'memo', label: tr('Memo'), value: entry?.memo, isName: true, more: html`maxlength="1000"` }))}
      <small class="quiet" data-one-off hidden>${tr('Description is required for a one-off entry.')}</small>
    </div>
    ${raw(recorder && html`<p class="quiet" data-no-translate>${recorder}</p>`)}
    <p class="quiet">${tr('This is not a POS sale and does not change stock.')}</p>`;
}

function accountChoices({ data, view }: BookkeepingContext, tr: Translate, entry?: BookkeepingEntry): Choice[] {
  const active = new Set(data.categories.filter(category => category.active).map(({ id }) => id));
  // An expense is offered when it and its category are both active. The entry's own expense stays
  // in the list regardless, or the field would have no option for the stored value. OTHER_EXPENSE
  // is left out because the one-off option stands for it.
  const offered = data.expenses.filter(
    ({ id, code, active: isActive, category_id }) =>
      code !== 'OTHER_EXPENSE' && ((isActive && active.has(Number(category_id))) || id === entry?.expense_id),
  );
  // A bare category gets an option only when the entry is booked on one, so a new entry can't
  // choose it.
  const account = accountOf(entry);
  const oneOff =
    view === 'income' ? 'Miscellaneous income / cashback / refund' : 'Other one-off expense / gas / purchase';
  return [
    { value: '', label: tr('Choose expense') },
    { value: ONE_OFF, label: tr(oneOff) },
    ...(account.startsWith(CATEGORY)
      ? [{ value: account, label: `${entry!.category_name} (${tr('Existing category-only record')})`, isName: true }]
      : []),
    ...offered.map(({ id, name, category_name }) => ({
      value: id,
      label: `${name} · ${category_name}`,
      isName: true,
    })),
  ];
}

/** Where an expense can belong: what is in use, and where it is already. */
export function categoriesFor({ data }: BookkeepingContext, expense?: ExpenseType): BookkeepingCategory[] {
  return data.categories.filter(({ id, active }) => active || id === expense?.category_id);
}

/**
 * The browser matches a pattern against the whole value, so it needs no anchors: 'gas-01' passes,
 * '-gas' doesn't. The hyphen stays escaped because browsers that read patterns with the v flag
 * reject a bare one in a class.
 */
const CODE = '[A-Za-z0-9][A-Za-z0-9._\\-]*';

/** The form of a reusable expense, or of a category of them. */
export function definitionForm(
  context: BookkeepingContext,
  tr: Translate,
  kind: 'expense' | 'category',
  record?: ExpenseType | BookkeepingCategory,
): Markup {
  const expense = kind === 'expense' ? (record as ExpenseType | undefined) : undefined;
  const categories = categoriesFor(context, expense).map(({ id, name, active }) => ({
    value: id,
    label: active ? name : `${name} (${tr('Inactive')})`,
    isName: true,
  }));
  // A new expense starts in the category that the page is narrowed down to. This is undefined when
  // none is chosen or the chosen one is inactive, and the empty option is left.
  const shown = categories.find(({ value }) => String(value) === context.filters.category)?.value;
  const codeHint = tr('Letters, digits, ".", "_" and "-"; the first is a letter or a digit.');
  return html`${raw(textField({ name: 'name', label: tr('Name'), required: true, value: record?.name, isName: true, more: html`maxlength="100" autocomplete="off" autofocus` }))}
    ${raw(textField({ name: 'code', label: tr('Code'), required: true, value: record?.code, isName: true, more: html`maxlength="30" autocomplete="off" pattern="${CODE}" title="${codeHint}"` }))}
    ${raw(
      kind === 'expense' &&
        html`${raw(selectField({ name: 'category_id', label: tr('Category'), required: true, value: expense?.category_id ?? shown }, [{ value: '', label: tr('Choose category') }, ...categories]))}
        ${raw(textArea({ name: 'memo', label: tr('Memo'), value: expense?.memo, isName: true, more: html`maxlength="500"` }))}`,
    )}
    ${raw(record && switchField({ name: 'active', label: tr('Available for new entries'), on: !!(record.active ?? true) }))}
    ${raw(isInUse(record) && html`<p class="quiet">${tr('In use — deactivate instead of deleting.')}</p>`)}`;
}

/** Something is booked on it. */
export function isInUse(record?: ExpenseType | BookkeepingCategory): boolean {
  // A count that the record lacks is taken as 0, and so is a missing record, so one reading does
  // for both kinds. The editor disables deletion by this answer, and the form shows its note by
  // it.
  const { entry_count = 0, expense_count = 0 } = (record ?? {}) as BookkeepingCategory;
  return entry_count > 0 || expense_count > 0;
}
