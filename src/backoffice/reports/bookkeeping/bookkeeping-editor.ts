/*
 * Opens one dialog for three kinds of record: a money entry, a reusable expense and a category.
 * editor() checks the rights and what the form needs, then hands formDialog the form's markup, a
 * check and a saver. entryIn or definitionIn turns the fields into what is sent. After a save or a
 * deletion a toast tells of it, and context.onSaved has the page read and drawn anew.
 */
import type { BookkeepingCategory, BookkeepingEntry, ExpenseType } from '../../../shared/records';
import { amountIn, fieldIn, momentIn } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import type { Translate } from '../../../shared/screen/services';
import type { BookkeepingContext } from './bookkeeping-context';
import { CATEGORY, categoriesFor, definitionForm, entryForm, isInUse, ONE_OFF } from './bookkeeping-forms';
import { type BookkeepingKind, bookkeepingSaver, deleteRecord, type Fields } from './bookkeeping-saving';
import { copy } from './bookkeeping-texts';

type BookkeepingRecord = BookkeepingEntry | ExpenseType | BookkeepingCategory;

/**
 * The largest amount that wrongAmount lets through, itself included.
 */
const MOST = 999_999_999_999;
const DELETE_ENTRY = 'Delete this record? Its amount will be removed from reports.';

/** Opens the dialog in which a record of the books is made, changed and deleted. */
export function editor(context: BookkeepingContext, kind: BookkeepingKind, record?: BookkeepingRecord): void {
  const { data, view, toast, canCreate, canUpdate, canDelete } = context;
  // With a record the dialog changes it, without one it adds, so a different right counts. Where
  // the right is missing, nothing opens.
  if (record ? !canUpdate : !canCreate) return;
  const tr = copy(context.language, context.tr);
  // An expense has to belong to a category. Its own category counts even when inactive, so an
  // existing expense can still be opened. The second call skips this test because its kind is
  // 'category'.
  if (kind === 'expense' && !categoriesFor(context, record as ExpenseType).length) {
    toast(tr('Create a category first.'), 'error');
    editor(context, 'category');
    return;
  }
  // An existing entry brings its own method with it, so it opens even when none is offered.
  if (kind === 'entry' && !record && !data.payment_methods.length) {
    toast(tr('No payment methods are enabled for bookkeeping.'), 'error');
    return;
  }

  const entry = kind === 'entry' ? (record as BookkeepingEntry | undefined) : undefined;
  const definition = kind === 'entry' ? undefined : (record as ExpenseType | undefined);
  const name = kind === 'entry' ? (view === 'income' ? 'income' : 'expenditure') : kind;
  // Filled when the form is read and used in the message after saving; it stays undefined for an
  // expense or a category.
  let bookedAt: number | null | undefined;
  formDialog(
    { ...context, tr },
    {
      title: tr(`${record ? 'Edit' : 'Add'} ${name}`),
      drawer: kind === 'entry',
      body: kind === 'entry' ? entryForm(context, tr, entry) : definitionForm(context, tr, kind, definition),
      submit: tr('Save'),
      busy: tr('Saving…'),
      deletion: !!record &&
        canDelete && {
          label: tr('Delete'),
          disabled: isInUse(definition),
          question: { title: tr(entry ? DELETE_ENTRY : 'Delete this definition?') },
          send: () => deleteRecord(context, kind, record.id),
          deleted: () => tellSaved(context, tr('Bookkeeping deleted.')),
        },
      bind: form => (kind === 'entry' ? followAccount(form) : undefined),
      check: form => (kind === 'entry' ? wrongAmount(form, tr) : null),
      saver: form =>
        bookkeepingSaver(form, context, {
          kind,
          record,
          read(form) {
            if (kind !== 'entry') return definitionIn(form);
            const fields = entryIn(context, form, entry);
            bookedAt = fields.occurred_at;
            return fields;
          },
        }),
      saved: () => void tellSaved(context, `${tr('Bookkeeping saved.')} ${elsewhere(context, bookedAt)}`.trim()),
      showAnew: () => showAnew(context),
    },
  );
}

/** The time of an entry that the days on show leave out: who doesn't find it would book it again. */
function elsewhere({ filters: { from, to }, dateInput, date }: BookkeepingContext, time?: number | null): string {
  // Days written as YYYY-MM-DD sort as text in the order of time. An empty from or to leaves that
  // side open. With both set to one day, an entry of the day before returns its time, and one of
  // that day returns nothing.
  const day = time ? dateInput(time).slice(0, 10) : '';
  return day && (day < from || (to && day > to)) ? date(time!) : '';
}

function tellSaved(context: BookkeepingContext, done: string): Promise<void> {
  context.toast(done);
  return showAnew(context);
}

async function showAnew({ toast, onSaved }: BookkeepingContext): Promise<void> {
  // The write is done by now, so a failed reading is told in a toast. Catching it here also keeps
  // the saved callback, which doesn't wait, from leaving a rejected promise behind.
  try {
    await onSaved();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  }
}

/** What is booked once says by itself what it was, and for whom. */
function followAccount(form: HTMLFormElement): void {
  const follow = () => {
    const isOneOff = fieldIn(form, 'account').value === ONE_OFF;
    for (const name of ['payer_name', 'memo']) {
      const field = fieldIn(form, name);
      field.required = isOneOff;
      field.closest('label')!.querySelector('span')!.classList.toggle('required', isOneOff);
    }
    form.querySelector<HTMLElement>('[data-one-off]')!.hidden = !isOneOff;
  };
  fieldIn(form, 'account').addEventListener('change', follow);
  // A stored one-off entry opens with its account already chosen, which fires no change event, so
  // the fields are set once by hand.
  follow();
}

function wrongAmount(form: HTMLFormElement, tr: Translate): Complaint | null {
  const amount = Number(amountIn(fieldIn(form, 'amount')));
  // Hundredths are rarely exact in binary: 1.1 * 100 gives 110.00000000000001, which the tolerance
  // lets pass, while 12.345 gives about 1234.5 and is refused. NaN fails every comparison and ends
  // in the complaint.
  const isExact = Math.abs(amount * 100 - Math.round(amount * 100)) < 1e-4;
  if (amount >= 0.01 && amount <= MOST && isExact) return null;
  return { field: 'amount', message: tr('Enter an amount above zero, with two decimals at most.') };
}

function entryIn({ view, epoch, data }: BookkeepingContext, form: HTMLFormElement, entry?: BookkeepingEntry): Fields {
  const time = fieldIn(form, 'occurred_at');
  const method = fieldIn(form, 'payment_method_key').value;
  const account = fieldIn(form, 'account').value;
  // A method that is no longer offered stays as it is, unless another one was chosen.
  const isKept = entry?.payment_method_key === method && !data.payment_methods.some(({ key }) => key === method);
  // The account field holds one of three things, and the spreads take them apart: 'category:7'
  // gives category_id 7, '12' gives expense_id 12, and ONE_OFF gives account_key. Number() of the
  // two texts is NaN, so they add no expense_id. An untouched time goes back as stored and not by
  // way of the field's text.
  return {
    entry_type: view === 'income' ? 'income' : 'expenditure',
    ...(account === ONE_OFF && { account_key: ONE_OFF }),
    ...(account.startsWith(CATEGORY) && { category_id: Number(account.slice(CATEGORY.length)) }),
    ...(Number(account) && { expense_id: Number(account) }),
    occurred_at: entry?.occurred_at && time.value === time.defaultValue ? entry.occurred_at : momentIn(time, epoch),
    amount: Number(amountIn(fieldIn(form, 'amount'))),
    payer_name: fieldIn(form, 'payer_name').value,
    memo: fieldIn(form, 'memo').value,
    ...(!isKept && { payment_method_key: method }),
    ...(!entry && { source: 'backoffice' }),
  };
}

function definitionIn(form: HTMLFormElement): Fields {
  // The form leaves out what doesn't apply, and namedItem then gives null: a new record has no
  // switch and counts as active, and a category has neither category_id nor memo.
  const field = (name: string) => form.elements.namedItem(name) as HTMLInputElement | null;
  const category = field('category_id');
  return {
    name: field('name')!.value,
    code: field('code')!.value,
    active: field('active')?.checked ?? true,
    ...(category && { category_id: Number(category.value), memo: field('memo')!.value }),
  };
}
