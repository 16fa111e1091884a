/*
 * Shows the form for the guest's name, phone, email and notes, sends the reservation request and
 * shows the reference that comes back. What was typed is kept in the flow's contact record, so it
 * survives a return to the times and a new drawing of the form. A refusal is told in the form, in
 * a toast, or on the screen of times if the table is gone. When no answer comes, the form returns
 * with the advice to ask the outlet.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { answered, partOfDialog } from '../../shared/page/page-dialog';
import type { ReservationChoice, ReservationSlot } from '../../shared/records';
import { isRefusal } from '../../shared/requests/refusal';
import type { GuestReply, GuestSent } from '../../shared/requests/service/guests';
import { textArea, textField } from '../../shared/screen/fields';
import type { ReservationFlow } from './reservation-flow';
import { showSheet, summary, tips } from './reservation-sheet';

const TAKEN = 'Please check availability again. Your selected table or time may no longer be available.';
/** The service takes each request for a new one. */
const UNANSWERED = 'No answer came, but the outlet may have your request. Ask them before you send another one.';

/** Asks who comes, and sends the request. */
export function askDetails(flow: ReservationFlow, slot: ReservationSlot, choice: ReservationChoice): void {
  const { t, context, contact, state } = flow;
  // The script that sets this global must have run before, or the form can't be drawn.
  const phone = globalThis.NalvoMemberPhone!;
  // The field's name is also its key in contact, which is how keepTyped's values find their way
  // back into a new form.
  const field = (name: string, label: string) => ({ name, label: t(label), value: contact[name] ?? '' });
  const name = { ...field('customer_name', 'Your name'), required: true };
  showSheet(
    flow,
    'Your details',
    html`<form class="sheet-body">
      ${raw(summary(flow, slot, choice))}
      ${raw(textField({ ...name, more: html`maxlength="120" autocomplete="name"` }))}
      ${raw(phone.markup({ id: 'reservation-phone', value: contact['phone'] ?? '', label: t('Phone number') }))}
      ${raw(textField({ ...field('customer_email', 'Email (optional)'), more: html`maxlength="160" autocomplete="email"` }, 'email'))}
      ${raw(textArea({ ...field('notes', 'Notes (optional)'), more: html`maxlength="500"` }))}
      <p class="field-error" role="alert" data-booking-error>${raw(flow.isUnanswered && askOutlet(flow))}</p>
      <p class="quiet">${t('This is a request, not a confirmed booking.')}</p>
      <div class="sheet-foot two-buttons"><button type="button" class="button" data-booking-back>${t('Back')}</button>
        <button class="button primary" data-booking-send>${t('Send reservation request')}</button></div>
    </form>`,
  );
  // Looked up after showSheet, because these parts exist only once the form is drawn.
  const send = partOfDialog<HTMLButtonElement>('booking-send');
  const error = partOfDialog('booking-error');
  const form = send.form!;
  phone.mount(form);
  const keepTyped = () => {
    // Takes over each named field, the phone widget's included; the request body then picks just
    // the keys it needs.
    for (const [key, value] of new FormData(form)) contact[key] = String(value);
  };
  const back = partOfDialog<HTMLButtonElement>('booking-back');
  back.addEventListener('click', () => {
    keepTyped();
    flow.chooseTime();
  });
  form.addEventListener('submit', async event => {
    event.preventDefault();
    // The disabled button marks a request under way, so a second submit event doesn't send another
    // booking.
    if (send.disabled) return;
    const own = form.querySelector<HTMLInputElement>('[name="customer_name"]')!;
    // Trimmed before the validity check, so that a name made of spaces counts as missing.
    own.value = own.value.trim();
    if (!form.reportValidity()) return;
    keepTyped();
    const { customer_name, phone: customer_phone, customer_email, notes } = contact;
    // Whichever of the two is filled goes into the body; the other leaves no key there.
    const { table_id, table_category } = choice;
    const body: GuestSent<'POST /reservations'> = {
      customer_name: customer_name!,
      customer_phone: customer_phone!,
      customer_email,
      notes,
      party_size: state.party,
      duration_minutes: state.duration,
      reservation_time: slot.time,
      ...(table_id && { table_id }),
      ...(table_category && { table_category }),
    };
    // Going back is blocked too, since it would replace the form while its answer is still due.
    back.disabled = send.disabled = true;
    error.textContent = '';
    try {
      const sent = { method: 'POST', body: JSON.stringify(body) };
      const { data } = await context.request<GuestReply<'POST /reservations'>>(`${context.url}/reservations`, sent);
      await answered(form, context);
      // Shown even if the guest closed the dialog in the meantime, because the request stands and
      // they need its reference.
      showReference(flow, slot, choice, data.public_id);
    } catch (failure) {
      // Without a refusal the request may have arrived, as after a status 502. The flag sits on
      // the flow, not the form, so the warning is still there after a detour to the times.
      if (!isRefusal(failure)) {
        flow.isUnanswered = true;
        await answered(form, context);
        flow.askDetails(slot, choice);
        return;
      }
      const reason = t(failure instanceof Error ? failure.message : String(failure));
      // Only a refusal frees the buttons, as the other outcomes draw a new screen.
      back.disabled = send.disabled = false;
      // Checked first: a form that has left the page can't show a message, and a closed dialog
      // shouldn't reopen for a refusal. Of the rest, 409 leads back to the times and others stay
      // beside the form.
      if (!form.isConnected) context.toast?.(`${t('Reserve a table')}: ${reason}`, 'error');
      else if ((failure as { status?: number }).status === 409) flow.chooseTime(t(TAKEN));
      else error.textContent = reason;
    }
  });
}

function askOutlet({ t, context }: ReservationFlow): Markup {
  const { phone = '' } = context.data.store;
  // The link keeps only digits and plus signs: "(021) 55-10" becomes "0215510". Without a phone
  // the sentence stands alone.
  const link = phone && html` <a href="tel:${phone.replace(/[^+\d]/g, '')}" data-no-translate>${phone}</a>`;
  return html`<span>${t(UNANSWERED)}${raw(link || null)}</span>`;
}

function showReference(flow: ReservationFlow, slot: ReservationSlot, choice: ReservationChoice, id: string): void {
  const { t, context } = flow;
  showSheet(
    flow,
    'Reservation requested',
    html`<div class="sheet-body booking-done">
      <p class="booking-mark" aria-hidden="true">✓</p><strong>${t('Awaiting outlet confirmation')}</strong>
      ${raw(summary(flow, slot, choice))}
      <p><span>${t('Booking reference')}</span><output data-no-translate>${id}</output></p>
      ${raw(tips(flow))}
      <p class="quiet">${t('This is a request, not a confirmed booking.')}</p>
      <div class="sheet-foot"><button type="button" class="button primary" data-booking-done autofocus>${t('Done')}</button></div>
    </div>`,
  );
  partOfDialog('booking-done').addEventListener('click', context.close);
}
