/*
 * Shows the form for a new reservation and sends it to the service. The booking rules are fetched
 * first, because they limit the arrival time; after that each change of date, time or party size
 * asks again which table categories are free. The chosen category lives in the form's
 * `data-category`, which the redraw clears, a click sets, and both the check and the saved values
 * read. A successful save redraws the register, and a failed one makes the form ask for the
 * categories anew.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { Reservation, ReservationAvailability } from '../../../shared/records';
import type { ReplyTo, SentTo } from '../../../shared/requests/service';
import { sameId } from '../../../shared/row-by-id';
import { choiceField, fieldIn, textArea, textField } from '../../../shared/screen/fields';
import { formDialog } from '../../../shared/screen/form-dialog';
import { givenName } from '../../../shared/texts/given-names';
import { noteDialog } from '../../../shell/dialogs/dialogs';
import { toast } from '../../../shell/dialogs/notices';
import { $, $$ } from '../../../shell/dom';
import { api } from '../../../shell/request/request';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { inRows, sendChange } from '../../../shell/request/send-change';
import { services } from '../../../shell/services';
import { state } from '../../../shell/state';
import { tr } from '../../../shell/texts/language';
import { epochFromStoreDateTime } from '../../../shell/texts/store-time';
import { redrawRegister } from './reservation-controls';

/** A number may have more digits to come. */
const TYPING_MS = 250;

type Category = ReservationAvailability['categories'][number];

/**
 * Without a time only the booking rules are of use to the caller; with one, the reply's categories
 * tell how many tables remain at that time.
 */
async function availability(time?: number): Promise<ReservationAvailability> {
  const at = time === undefined ? '' : `&time=${time}`;
  const address = `/api/reservation-availability?store_id=${state.storeId}${at}`;
  return (await api<ReplyTo<'GET /api/reservation-availability'>>(address)).data;
}

/** Books a table for guests who call or stand at the counter. */
export async function openPosReservation(): Promise<void> {
  const stillHere = noteDialog();
  const { rules } = await availability();
  // The rules may arrive after the cashier has moved on; the form must not open over something
  // else.
  if (!stillHere()) return;
  const form = formDialog(services, {
    title: tr('Add reservation'),
    body: fields(rules),
    submit: tr('Confirm'),
    busy: tr('Saving…'),
    bind: bindCategories,
    // A category is no form field, so the browser's own required check can't cover it.
    check: typed => (typed.dataset['category'] ? null : tr('Choose a table category.')),
    async save(typed) {
      // Read once, so that the values sent and the values isNew looks for are the same even if the
      // form changes meanwhile.
      const asked = reservationIn(typed);
      const body = JSON.stringify({
        store_id: state.storeId,
        ...asked,
        auto_assign_tables: true,
      } satisfies SentTo<'POST /api/resources/reservations'>);
      try {
        const list = `/api/resources/reservations?store_id=${state.storeId}`;
        // Finds the sent reservation among the outlet's rows by its content, since the form knows
        // no id for it.
        const arrived = inRows<Reservation, object>(list, row => isNew(row, asked), Object);
        const lookFirst = tr('No answer came. Look into the list of reservations before you send it again.');
        // Sent once more by the tablet, it would keep two tables.
        const request = { method: 'POST', body, arrived, lookFirst, noLiveWriteQueue: true };
        await sendChange('/api/resources/reservations', request);
      } catch (failure) {
        // The tables may have been taken in the meantime: this loads the categories again, which
        // also drops the choice and turns the submit button off. The error is still thrown on for
        // the dialog to handle.
        typed.dispatchEvent(new CustomEvent('tables-changed'));
        throw failure;
      }
    },
    saved() {
      // Comes before the redraw, which is to show the new reservation.
      beginCacheGeneration();
      toast(tr('Reservation saved.'));
      void redrawRegister();
    },
  });
  form.classList.add('reservation-form');
}

function fields({ start_time, end_time }: ReservationAvailability['rules']): Markup {
  const placeholder = tr('Please enter');
  // Name and phone number differ only in length limit and input type; both are required.
  const text = (name: string, label: string, most: number, type?: string) =>
    textField(
      { name, label: tr(label), required: true, isName: true, placeholder, more: html`maxlength="${most}"` },
      type,
    );
  const genders = [
    { value: 'female', label: `♀ ${tr('Female')}` },
    { value: 'male', label: `♂ ${tr('Male')}` },
  ];
  // The empty `data-categories` element is filled by bindCategories. The arrival field takes its
  // earliest and latest time from the fetched rules, and the same two times are shown as its hint.
  return html`<div class="field-pair">${raw(text('customer_name', 'Name', 120))}${raw(text('customer_phone', 'Phone number', 32, 'tel'))}</div>
    ${raw(choiceField({ name: 'customer_gender', label: tr('Gender') }, genders))}
    <div class="field-pair">${raw(textField({ name: 'party_size', label: tr('Person(s)'), required: true, placeholder, more: html`min="1" max="1000" step="1" inputmode="numeric"` }, 'number'))}
      ${raw(textField({ name: 'date', label: tr('Reservation date'), required: true }, 'date'))}</div>
    ${raw(textField({ name: 'arrival', label: tr('Arrival time'), required: true, hint: `${tr('Reservation time')} ${start_time}–${end_time}`, more: html`min="${start_time}" max="${end_time}"` }, 'time'))}
    <fieldset class="labelled-field choice-field"><legend>${tr('Choose table')}</legend><div class="reservation-categories" data-categories aria-live="polite"></div>
      <small>${tr('Availability is per one-hour booking slot. Select a date, arrival time and guest count.')}</small></fieldset>
    ${raw(textArea({ name: 'notes', label: tr('Memo'), isName: true, placeholder, more: html`maxlength="2000"` }))}`;
}

/** Made by what was just sent: the register didn't know it before. */
function isNew(row: Reservation, asked: SentTo<'POST /api/resources/reservations'>): boolean {
  const { customer_name, customer_phone, reservation_time, party_size } = asked;
  // Time and party size are made numbers on the row's side, because a strict comparison would fail
  // on values held as text.
  const isSame =
    row.customer_name === customer_name &&
    row.customer_phone === customer_phone &&
    Number(row.reservation_time) === reservation_time &&
    Number(row.party_size) === party_size;
  // If row 31 with the same guest, time and size is already in the register, it is an earlier
  // booking and doesn't count; an equal row 32 that the register lacks does. A cancelled row never
  // counts. Without loaded reservations, each equal row that isn't cancelled is taken as new.
  return isSame && row.status !== 'cancelled' && !state.posData?.reservations?.some(({ id }) => sameId(id, row.id));
}

function timeIn(form: HTMLFormElement): number {
  // Both fields must be filled, which callers see to: redraw stops at an empty one, and submit
  // stays off until a category could be drawn and chosen.
  return epochFromStoreDateTime(`${fieldIn(form, 'date').value}T${fieldIn(form, 'arrival').value}`)!;
}

function bindCategories(form: HTMLFormElement): void {
  const host = $('[data-categories]', form)!;
  // Searched from the surrounding dialog, so the form must already be inside a `.modal` when this
  // runs.
  const submit = $<HTMLButtonElement>('[type="submit"]', form.closest('.modal')!)!;
  // Numbers the redraws, so that only the latest may draw. Typing "12" as party size starts redraw
  // 1 and then redraw 2; when 1 wakes from its pause it finds the count at 2 and stops before
  // sending a request.
  let drawings = 0;
  const redraw = async () => {
    const own = ++drawings;
    // A category chosen for other values may not fit the new ones, so the choice is dropped and
    // submit turned off at once, before any waiting.
    delete form.dataset['category'];
    submit.disabled = true;
    draw(host, html`<p class="quiet">${tr('Choose date, time and guest count.')}</p>`);
    // By now the count has gone up, so emptying a field also makes a request that is still running
    // outdated.
    if (!['date', 'arrival', 'party_size'].every(name => fieldIn(form, name).value)) return;
    await new Promise(done => setTimeout(done, TYPING_MS));
    if (own !== drawings) return;
    try {
      const { categories } = await availability(timeIn(form));
      // Checked a second time, because the fields may have changed while the reply was on its way.
      if (own !== drawings) return;
      // The request carries only the time; whether the party fits a category is worked out here
      // for each button.
      const people = Number(fieldIn(form, 'party_size').value);
      draw(host, html`${raw(categories.map(category => categoryButton(category, people)))}`);
    } catch (failure) {
      // An outdated request fails silently, as its message would replace the categories of a newer
      // one.
      if (own === drawings) draw(host, html`<p role="alert">${(failure as Error).message}</p>`);
    }
  };
  for (const name of ['date', 'arrival', 'party_size'])
    fieldIn(form, name).addEventListener('input', () => void redraw());
  // Sent by the save handler above after a failure.
  form.addEventListener('tables-changed', () => void redraw());
  // Listens on the container, because the buttons inside it are replaced by every redraw. Disabled
  // ones send no click, so a category that doesn't fit can't be chosen.
  host.addEventListener('click', ({ target }) => {
    const button = (target as Element).closest<HTMLElement>('[data-category]');
    if (!button) return;
    form.dataset['category'] = button.dataset['category']!;
    // Goes over all the buttons, so that the one chosen before is released.
    for (const other of $$('[data-category]', host)) other.setAttribute('aria-pressed', String(other === button));
    submit.disabled = false;
  });
  // The first run finds empty fields, shows the hint and turns submit off.
  void redraw();
}

function categoryButton({ name, min_people, max_people, remaining }: Category, people: number): Markup {
  // Both limits are included: a category for 2–4 people takes a party of 4 but not of 5, and none
  // at all when no table remains.
  const fits = remaining > 0 && people >= min_people && people <= max_people;
  return html`<button type="button" class="button" data-category="${name}" aria-pressed="false"${!fits && ' disabled'}><strong>${raw(givenName(name))}</strong>
    <small>(${min_people}–${max_people} ${tr('people')}) · ${tr(`${remaining} tables remaining`)}</small></button>`;
}

function reservationIn(form: HTMLFormElement): SentTo<'POST /api/resources/reservations'> {
  const value = (name: string) => fieldIn(form, name).value.trim();
  // The value of a radio group is empty while nothing is chosen, which is sent as "unspecified".
  const gender = (form.elements.namedItem('customer_gender') as RadioNodeList).value || 'unspecified';
  // The category comes from the clicked button, not from a field. The status is fixed: a new
  // reservation starts as pending and is confirmed from the list.
  return {
    customer_name: value('customer_name'),
    customer_phone: value('customer_phone'),
    customer_gender: gender as Reservation['customer_gender'],
    party_size: Number(value('party_size')),
    reservation_time: timeIn(form),
    table_category: form.dataset['category']!,
    status: 'pending',
    notes: value('notes'),
  };
}
