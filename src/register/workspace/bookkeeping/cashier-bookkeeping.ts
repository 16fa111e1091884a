import type { BookkeepingEntry, BookkeepingLedger } from '../../../shared/records';
import { fieldIn } from '../../../shared/screen/fields';
import { bindRupiahKeys } from '../../../shared/screen/rupiah-keys';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { noteOwner, noteVisit } from '../../../shell/late-replies';
import { state } from '../../../shell/state';
import { orders, reports } from '../../../subsystems';
import { answersInOrder } from '../../views/drawing';
import { paintInFrame } from '../../views/view-painting';
import { bookkeepingContent } from './bookkeeping-content';
import { recordEntry } from './record-entry';

type Signal = AbortSignal | null;

const beginReading = answersInOrder();

/**
 * Draws a day of the outlet's small books, and the form for a new entry; `force` reads the day anew. `mayDraw` is asked once
 * it is read.
 */
export async function renderCashierBookkeeping(
  force = false,
  signal: Signal = state.posNavigationController?.signal ?? null,
  mayDraw: () => boolean = () => true,
): Promise<void> {
  const inView = noteView(signal);
  const wasOffline = state.offlineMode.active;
  const date = shownDate();
  const isNews = beginReading();
  const ledger = await reports.bookkeepingData(force, { date, signal });
  if (!inView()) return;
  // The read itself may have found that there is no network.
  if (!wasOffline && state.offlineMode.active) return renderCashierBookkeeping(force, signal);
  if (shownDate() === date && mayDraw() && isNews()) paint(ledger, date, signal);
}

function noteView(signal: Signal): () => boolean {
  const [sameVisit, sameOwner] = [noteVisit(signal), noteOwner()];
  return () => state.posView === 'bookkeeping' && sameVisit() && sameOwner();
}

/** What is paid before an outlet closes belongs to its evening, as the sales do. */
function shownDate(): string {
  return state.cashierLedgerDate || reports.defaultReportAnchor('daily');
}

function paint(ledger: BookkeepingLedger, date: string, signal: Signal): void {
  const typed = typedForm();
  paintInFrame('bookkeeping', bookkeepingContent(ledger, date), 'Bookkeeping');
  const view = $('.bookkeeping-view')!;
  const form = $<HTMLFormElement>('.ledger-form', view)!;
  if (typed) form.replaceWith(typed);
  else bindForm(form, [...ledger.entries]);

  const show = (change: Partial<typeof state>) => {
    Object.assign(state, change);
    void redraw(false, signal);
  };
  for (const tab of $$<HTMLElement>('[data-ledger-type]', view))
    tab.addEventListener('click', () => show({ cashierLedgerType: tab.dataset['ledgerType'] as 'income' }));
  for (const filter of $$<HTMLElement>('[data-ledger-category]', view))
    filter.addEventListener('click', () => show({ cashierLedgerCategory: filter.dataset['ledgerCategory']! }));
  const day = $<HTMLInputElement>('[data-ledger-date]', view)!;
  // Whoever goes back to today follows it tomorrow, too.
  const chosen = () => (day.value === reports.defaultReportAnchor('daily') ? '' : day.value);
  day.addEventListener('change', () => day.value && show({ cashierLedgerDate: chosen() }));
}

const forms = new Map<string, HTMLFormElement>();

/** What somebody has begun to write stays while they look at another day, category or tab, and while they serve a guest. */
function typedForm(): HTMLFormElement | null {
  const form = forms.get(ledgerOwner());
  // Whoever comes back the next day would book it on the day before.
  if (!form || !(form.isConnected || fieldIn(form, 'date').defaultValue === shownDate())) return null;
  const fields = [...form.elements] as HTMLInputElement[];
  return fields.some(({ value, defaultValue = '' }) => value !== defaultValue) ? form : null;
}

function ledgerOwner(): string {
  return [state.storeId, state.boot?.user.id, state.cashierLedgerType ?? 'expenditure'].join(' ');
}

function bindForm(form: HTMLFormElement, known: BookkeepingEntry[]): void {
  forms.set(ledgerOwner(), form);
  // The other tab may be pressed while this form still stands there.
  const type = state.cashierLedgerType ?? 'expenditure';
  const isOfChosenDay = !!state.cashierLedgerDate;
  bindRupiahKeys(form);
  // Enter sends what was typed in the evening without another touch.
  for (const touch of ['pointerdown', 'focusin', 'submit'])
    form.addEventListener(touch, () => followDay(form, isOfChosenDay));
  form.addEventListener('submit', async event => {
    event.preventDefault();
    const signal = state.posNavigationController?.signal ?? null;
    const inView = noteView(signal);
    if (!(await recordEntry(form, type, known)) || !inView()) return;
    await redraw(true, signal, () => {
      if (!typedForm()) return true;
      // The next entry is being typed already.
      orders.refreshPosFromLiveEvent();
      return false;
    });
  });
}

/**
 * Whoever goes on in a view that was left open over night means today, also with an entry that was begun before. A chosen
 * day may still be on its way, and what was begun for one keeps it.
 */
function followDay(form: HTMLFormElement, isOfChosenDay: boolean): void {
  const date = fieldIn(form, 'date') as HTMLInputElement;
  if (state.cashierLedgerDate || date.defaultValue === shownDate()) return;
  if (isOfChosenDay && typedForm()) return;
  date.defaultValue = shownDate();
  orders.refreshPosFromLiveEvent();
}

async function redraw(force: boolean, signal: Signal, mayDraw?: () => boolean): Promise<void> {
  const inView = noteView(signal);
  try {
    await renderCashierBookkeeping(force, signal, mayDraw);
  } catch (failure) {
    if (inView()) toast((failure as Error).message, 'error');
  }
}
