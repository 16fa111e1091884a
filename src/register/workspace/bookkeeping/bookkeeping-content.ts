/*
 * Draws the bookkeeping screen of the register as markup, from a ledger, a day and a few choices
 * kept in the shared state; it attaches no listeners and sends nothing. The ledger is cut down to
 * the day first, and both the totals and the list start from those entries. The chosen category
 * then narrows the list alone. Form fields, type tabs, date field and category buttons carry names
 * and data attributes by which other code finds them.
 */
import { money, sum } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { BookkeepingEntry, BookkeepingLedger } from '../../../shared/records';
import { type Choice, moneyField, selectField, textArea, textField } from '../../../shared/screen/fields';
import { rupiahKeys } from '../../../shared/screen/rupiah-keys';
import { ownText } from '../../../shared/texts/own-words';
import { can } from '../../../shell/permissions';
import { state } from '../../../shell/state';
import { language, tr } from '../../../shell/texts/language';
import { idr } from '../../../shell/texts/money-text';
import { storeDateKey } from '../../../shell/texts/store-time';
import { deviceNote } from '../../frame/device-note';
import { referenceTabs } from '../../frame/register-frame';

type EntryType = BookkeepingEntry['entry_type'];

/** The form at the side, the day's entries, and the categories that narrow them down. */
export function bookkeepingContent(ledger: BookkeepingLedger, date: string): Markup {
  // The day is that of the store, not of the device or of UTC, so an entry shortly after midnight
  // is listed under the store's new day.
  const entries = ledger.entries.filter(entry => storeDateKey(Number(entry.occurred_at)) === date);
  return html`<div class="side-view bookkeeping-view">
    ${raw(entryForm(ledger, state.cashierLedgerType ?? 'expenditure', date))}
    <section class="card side-board ledger-board">
      ${raw(dayHead(entries, date))}
      ${raw(deviceNote(ledger))}
      <div class="ledger-entries">${raw(entryRows(entries))}</div>
    </section>
    ${raw(categoryRail(ledger))}
  </div>`;
}

/**
 * Takes the place of an account's id in the select. Real accounts have numbers as values, so it
 * can't be mistaken for one.
 */
const MISCELLANEOUS = 'miscellaneous';

/**
 * The keys are the entry types, so a type picks its wording directly. Pairs hold the English and
 * the Indonesian word and go through label; single strings are English and go through tr.
 */
const TEXTS = {
  expenditure: {
    account: ['Expense', 'Jenis biaya'],
    other: 'Other one-off expense / gas / purchase',
    help: 'Use other one-off expense for a payment that does not need its own reusable category.',
    method: ['Payment method', 'Metode pembayaran'],
    payer: ['Paid to', 'Dibayar kepada'],
    payerExample: 'Example: gas shop, supplier, employee',
    memoExample: 'Example: Emergency LPG purchase',
  },
  income: {
    account: ['Income category', 'Kategori pendapatan'],
    other: 'Miscellaneous income / cashback / refund',
    help: 'Use miscellaneous income for cashback, utility refunds, supplier rebates, or other money received outside sales.',
    method: ['Receive method', 'Metode penerimaan'],
    payer: ['Received from', 'Diterima dari'],
    payerExample: 'Example: PLN, bank, supplier',
    memoExample: 'Example: Cashback from September PLN payment',
  },
} as const;

/** Bookkeepers have Indonesian words of their own for these. */
function label([english, indonesian]: readonly [string, string]): string {
  const inLanguage = (code: string) => (code === 'id' ? indonesian : tr(english));
  return ownText(inLanguage(language()), inLanguage);
}

/**
 * Income is booked on categories, expenditure on expenses. The two general accounts are left out,
 * since the form has a miscellaneous option of its own at the top. A category without an active
 * field counts as active, whereas an expense has to say so.
 */
function accountsOf({ categories, expenses }: BookkeepingLedger, type: EntryType): { id: number; name: string }[] {
  return type === 'income'
    ? categories.filter(({ active = true, code }) => active && code !== 'MISC_INCOME')
    : expenses.filter(({ active, code }) => active && code !== 'OTHER_EXPENSE');
}

function entryForm(ledger: BookkeepingLedger, type: EntryType, date: string): Markup {
  const texts = TEXTS[type];
  const accounts = accountsOf(ledger, type);
  // Its empty value means that nothing has been chosen yet, in the account as well as in the
  // payment method.
  const choose: Choice = { value: '', label: tr('Please select') };
  const accountChoices = [
    choose,
    { value: MISCELLANEOUS, label: tr(texts.other) },
    ...accounts.map(({ id, name }) => ({ value: id, label: name, isName: true })),
  ];
  const methods = ledger.payment_methods.map(({ key, name }) => ({ value: key, label: name }));
  // The same id goes to the amount field and to the rupiah keys, which is how the keys know the
  // field they fill.
  const amount = 'ledger-amount';
  const tabs = [
    ['expenditure', '↗ Expenditure'],
    ['income', '↙ Income'],
  ] as const;
  // The form has a date of its own, which starts as the day shown but can be set to another one.
  // Without the right to create finance entries the form is still drawn, with its confirm button
  // disabled.
  return html`<section class="card ledger-side">
    ${raw(referenceTabs(tabs, type, 'data-ledger-type'))}
    <form class="form ledger-form" novalidate>
      <div class="ledger-fields">
        <div class="ledger-amount">${raw(moneyField({ name: 'amount', label: tr('Amount'), required: true, min: 1, placeholder: tr('Enter amount'), more: html`id="${amount}"` }))}</div>
        ${raw(rupiahKeys([amount], tr))}
        <div class="field-pair">
          ${raw(textField({ name: 'date', label: label(['Date', 'Tanggal']), value: date, required: true }, 'date'))}
          ${raw(selectField({ name: 'payment_method_key', label: label(texts.method), required: true }, [choose, ...methods]))}
        </div>
        ${raw(selectField({ name: 'account', label: label(texts.account), required: true, hint: tr(texts.help) }, accountChoices))}
        ${raw(!accounts.length && setUpNote())}
        ${raw(textField({ name: 'payer_name', label: label(texts.payer), required: true, placeholder: tr(texts.payerExample), more: html`maxlength="120" autocomplete="off"` }))}
        ${raw(textArea({ name: 'memo', label: label(['Memo', 'Keterangan']), required: true, placeholder: tr(texts.memoExample), more: html`maxlength="850"` }))}
      </div>
      <footer>
        <button type="reset" class="button">${tr('Cancel')}</button>
        <button type="submit" class="button primary"${!can('finance', 'create') && ' disabled'}>${tr('Confirm')}</button>
      </footer>
    </form>
  </section>`;
}

function setUpNote(): Markup {
  return html`<p class="quiet">${tr('The miscellaneous option works immediately.')} <a href="#bookkeeping">${tr('Set up reusable categories')}</a> ${tr('when needed.')}</p>`;
}

/**
 * Gets the entries before the category filter, so choosing a category changes the rows but not
 * these sums.
 */
function dayHead(entries: BookkeepingEntry[], date: string): Markup {
  // Number is applied to each amount before the sum, so that amounts which arrive as text aren't
  // strung together.
  const total = (type: EntryType) =>
    idr(money(sum(entries.filter(entry => entry.entry_type === type).map(({ amount }) => Number(amount)))));
  return html`<header>
    <label class="field"><input type="date" data-ledger-date value="${date}" aria-label="${tr('Ledger date')}"></label>
    <p><span>${tr('Expenditure')}</span> <strong>${total('expenditure')}</strong></p>
    <p><span>${tr('Income')}</span> <strong>${total('income')}</strong></p>
  </header>`;
}

/**
 * The note for an empty list also appears when the day has entries but none in the chosen
 * category.
 */
function entryRows(entries: BookkeepingEntry[]): Markup {
  const listed = entries.filter(isListed);
  if (!listed.length) return html`<p class="empty quiet">${tr('No records for this date.')}</p>`;
  return html`${raw(listed.map(entryRow))}`;
}

/**
 * The prefix keeps expenses and categories with the same number apart. An entry with category 1
 * and expense 5 is listed under "1" as well as under "expense:5", but not under "5".
 */
function isListed({ expense_id, category_id }: BookkeepingEntry): boolean {
  const filter = state.cashierLedgerCategory ?? 'all';
  if (filter === 'all') return true;
  return filter === `expense:${expense_id}` || filter === String(category_id);
}

/**
 * The sign comes from the type of the entry and not from its amount. An expense's own name goes
 * before that of its category, and the staff member stands in where no payer was noted.
 */
function entryRow(entry: BookkeepingEntry): Markup {
  const { entry_type, expense_name, category_name, memo, payer_name, staff_name, amount } = entry;
  const isIncome = entry_type === 'income';
  return html`<div class="ledger-entry" data-no-translate>
    <span><strong>${expense_name || category_name}</strong><small>${memo} · ${payer_name || staff_name}</small></span>
    <b class="${isIncome && 'income'}">${isIncome ? '+' : '−'}${idr(amount)}</b>
  </div>`;
}

/**
 * Unlike the form, the rail also lists accounts that are no longer active, so that entries booked
 * on them can still be narrowed down to.
 */
function categoryRail({ categories, expenses }: BookkeepingLedger): Markup {
  const shown = state.cashierLedgerCategory ?? 'all';
  const filter = (value: string, text: string, isName = true) =>
    html`<button type="button" data-ledger-category="${value}"${isName && ' data-no-translate'}${raw(value === shown && html` class="active" aria-current="true"`)}>${text}</button>`;
  // Each category is followed by its expenses. The values made here are the ones isListed compares
  // with, so both have to change together. An expense whose category isn't in the ledger gets no
  // button.
  const rows = categories.flatMap(({ id, name }) => [
    filter(String(id), name),
    ...expenses
      .filter(({ category_id }) => category_id === id)
      .map(expense => filter(`expense:${expense.id}`, `− ${expense.name}`)),
  ]);
  return html`<nav class="upright-tabs ledger-rail" aria-label="${tr('Category')}">${raw(filter('all', tr('All'), false))}${raw(rows)}</nav>`;
}
