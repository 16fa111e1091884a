/*
 * Closes the signed-in person's open register shift: finds the shift, estimates the cash in the
 * drawer, asks for the counted amount and sends it. The shift is looked up and checked before the
 * dialog opens, and the dialog checks the amounts before anything is sent. A close is either taken
 * by the service or kept on the device, and this decides whether the next shift needs a request of
 * its own. After a close, or after closing a dialog whose save was refused, the screen is
 * refreshed.
 */
import { money } from '../../../shared/money/money';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { RegisterShift, ShiftSummary } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { fieldIn, moneyField, readNumber, textArea } from '../../../shared/screen/fields';
import { type Complaint, formDialog } from '../../../shared/screen/form-dialog';
import { bindRupiahKeys, rupiahKeys } from '../../../shared/screen/rupiah-keys';
import { refreshAfterChange } from './operation-parts';
import { main } from './operations-context';

/** Counts the drawer at the end of the person's shift, hands over, and may open the next one at once. */
export async function closeShift(): Promise<void> {
  const { state, tr, toast } = main;
  // Has to be taken before the first await: it later tells whether the person has meanwhile opened
  // something else.
  const stillHere = main.noteDialog();
  const rows = await main.cashierShiftRecords(true);
  const userId = Number(state.boot?.user.id);
  // Open means without an end time; ids are compared as numbers because they may come as text.
  const shift = rows.find(row => !row.end_time && Number(row.operator_id) === userId);
  const id = Number(shift?.id);
  if (!shift || !Number.isSafeInteger(id) || id === 0) {
    toast(tr('There is no open register shift to close.'), 'error');
    // It was closed elsewhere, and still stands on the screen.
    await refreshAfterChange();
    return;
  }
  // A shift that was opened on this device for the chosen store and has not been synchronized yet.
  const isOwn = !!shift.offline_pending && sameId(shift.store_id, state.storeId);
  // A negative id is a temporary one, so such a close can only be queued here; a positive id goes
  // on without this condition.
  if (id < 0 && !(isOwn && main.canQueueShiftClose())) {
    toast(tr('Wait for this shift to synchronize, then try closing it again.'), 'error');
    return;
  }
  const estimate = estimateOf(shift, await main.loadCashierShiftSummary(shift, true));
  if (stillHere()) askForCount(shift, estimate);
}

function estimateOf({ opening_cash }: RegisterShift, summary: Partial<ShiftSummary>): number {
  const { cash_revenue, cash_topups, cash_other_income, cash_other_expenses } = summary;
  // Missing, null or unreadable amounts count as 0, so one absent figure does not turn the whole
  // estimate into NaN.
  const [opening, revenue, topups, income, expenses] = [
    opening_cash,
    cash_revenue,
    cash_topups,
    cash_other_income,
    cash_other_expenses,
  ].map(amount => Number(amount) || 0) as [number, number, number, number, number];
  return money(opening + revenue + topups + income - expenses);
}

function askForCount(shift: RegisterShift, estimate: number): void {
  const { tr } = main;
  // Remembers a failed save until the dialog goes away, since refreshing at once would disturb a
  // form that is still in use.
  let isRefused = false;
  formDialog<boolean>(main, {
    id: 'pos-shift-handover',
    title: tr('End shift & handover'),
    wide: true,
    body: handoverForm(shift, estimate),
    cancel: tr('Keep open'),
    submit: tr('Close shift'),
    bind: bindHandover,
    check: checkAmounts,
    // The refusal is noted and thrown on, so the dialog still learns that the save failed and
    // keeps what was typed.
    save: form =>
      sendClose(shift, form).catch(refusal => {
        isRefused = true;
        throw refusal;
      }),
    // The shift may have ended elsewhere, and still stands on the screen.
    onClose: () => void (isRefused && refreshAfterChange()),
    // isPending is what sendClose returned.
    saved: isPending => {
      const here = 'Shift closed on this POS. It will synchronize automatically.';
      main.toast(tr(isPending ? here : 'Shift handover saved.'));
      void refreshAfterChange();
    },
  });
}

/**
 * The number keys find their fields by these ids, so the fields and rupiahKeys must share them.
 */
const COUNTED = 'shift-counted-cash';
const NEXT = 'shift-next-cash';

/** The fields take whole rupiah; the estimate may have cents. */
function handoverForm({ id }: RegisterShift, estimate: number): Markup {
  const { tr, idr } = main;
  // An estimate of 130.6 proposes 131, and one of -400 proposes 0, while the note beside the field
  // shows the estimate unrounded.
  const proposed = Math.max(0, Math.round(estimate));
  const note = textArea({ name: 'note', label: tr('Handover note'), more: html`rows="4" maxlength="300"` });
  return html`<div class="handover-form">
    <div>
      <p class="note expected-cash">
        <span>${tr('Estimated drawer cash')}:</span> <strong>${idr(estimate)}</strong>
        <small>${tr('Includes cash top-ups and recorded cash corrections.')}</small>
      </p>
      <div class="counted-cash">${raw(cashField('counted_cash', COUNTED, 'Counted cash', proposed))}</div>
      ${raw(rupiahKeys([COUNTED, NEXT], tr))}
    </div>
    <div>
      ${raw(note)}
      ${raw(id > 0 && nextShift(proposed))}
    </div>
  </div>`;
}

function cashField(name: string, id: string, label: string, value: number, disabled = false): Markup {
  return moneyField({ name, label: main.tr(label), value, required: true, disabled, more: html`id="${id}"` });
}

/** The service opens it together with the close. */
function nextShift(proposed: number): Markup {
  const { tr } = main;
  // The amount starts disabled, in step with the unticked box; bindHandover frees it.
  return html`<label class="choice with-box"><input type="checkbox" name="open_next_shift"><span>${tr('Open my next shift immediately')}</span></label>
    ${raw(cashField('next_opening_cash', NEXT, 'Next shift opening balance', proposed, true))}
    <p class="quiet">${tr('Closing and the next opening are saved together. A next shift prevents reversing the previous handover.')}</p>`;
}

function bindHandover(form: HTMLFormElement): void {
  bindRupiahKeys(form);
  const box = fieldIn(form, 'open_next_shift');
  // A shift with a temporary id is drawn without the box and the next amount, so nothing is left
  // to tie together.
  if (!box) return;
  const [counted, next] = [fieldIn(form, 'counted_cash'), fieldIn(form, 'next_opening_cash')];
  box.addEventListener('change', () => {
    next.disabled = !box.checked;
  });
  // The next shift begins with what lies in the drawer, unless somebody says otherwise.
  let isTyped = false;
  // The keys of the dialog tell of a change, those of a keyboard of an input.
  for (const event of ['input', 'change']) {
    // Once somebody has touched this field, the counted cash no longer overwrites it.
    next.addEventListener(event, () => {
      isTyped = true;
    });
    counted.addEventListener(event, () => {
      // Setting a value from code fires no event, so this copy does not count as typing.
      if (!isTyped) next.value = counted.value;
    });
  }
}

function checkAmounts(form: HTMLFormElement): Complaint | null {
  for (const field of ['counted_cash', 'next_opening_cash']) {
    const input = fieldIn(form, field);
    // An absent or disabled field passes as 0, so a next opening that nobody asked for cannot
    // block the close.
    const amount = input && !input.disabled ? readNumber(input.value) : 0;
    // Null from unreadable text is no integer either and is refused here; 0 is accepted, as a
    // drawer may be empty.
    if (!Number.isInteger(amount) || Number(amount) < 0)
      return { field, message: main.tr('Enter an amount in whole rupiah.') };
  }
  return null;
}

/** True when only this device knows of it so far. */
async function sendClose({ id }: RegisterShift, form: HTMLFormElement): Promise<boolean> {
  const amountIn = (name: string) => readNumber(fieldIn(form, name).value) ?? 0;
  const opensNext = !!fieldIn(form, 'open_next_shift')?.checked;
  // Read only when the box is ticked, because the field does not exist for a shift with a
  // temporary id.
  const next_opening_cash = opensNext ? amountIn('next_opening_cash') : 0;
  const body: SentTo<'PATCH /api/register-shifts/{id}/close'> = {
    counted_cash: amountIn('counted_cash'),
    note: fieldIn(form, 'note').value,
    ...(opensNext && { open_next_shift: true, next_opening_cash }),
  };
  const { data } = await main.sendChange<ReplyTo<'PATCH /api/register-shifts/{id}/close'>>(
    `/api/register-shifts/${id}/close`,
    {
      method: 'PATCH',
      body: JSON.stringify(body),
      // Tells whether a close took effect although its answer is lacking: null while the shift is
      // still open, otherwise an empty record, which then counts as not pending. If the lookup
      // itself fails, the error passes through and neither is claimed.
      arrived: async () => ((await isShiftOpen(id)) ? null : { data: {} as RegisterShift }),
    },
  );
  const isPending = !!data?.offline_pending;
  // The device keeps the close alone: the next opening waits right behind it.
  if (isPending && opensNext) await openNext(next_opening_cash);
  return isPending;
}

/** Whether this is the signed-in person's open shift; fails when nobody can tell. */
export async function isShiftOpen(id: number): Promise<boolean> {
  // With open shifts only and a limit of one, the answer holds one row or none; a different shift
  // in it means that this one is not open.
  const address = `/api/register-shifts?store_id=${main.state.storeId}&include_summary=0&status=open&limit=1`;
  const options = { offlineReplay: true, backgroundRead: true, cache: 'no-store', timeoutMs: 4800 } as const;
  const { data } = await main.api<ReplyTo<'GET /api/register-shifts'>>(address, options);
  return data.some(shift => Number(shift.id) === Number(id));
}

async function openNext(opening_cash: number): Promise<void> {
  // The amount is handed over from the form as it was sent with the close, so both requests agree.
  const body: SentTo<'POST /api/register-shifts'> = { store_id: main.state.storeId, opening_cash };
  await main.sendChange('/api/register-shifts', { method: 'POST', body: JSON.stringify(body) });
}
