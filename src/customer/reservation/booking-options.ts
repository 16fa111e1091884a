/*
 * Draws the times of one day as buttons and, below them, the tables offered at the chosen time. It
 * only turns the selection model into markup: the data attributes on the buttons tell whoever
 * handles the clicks what was pressed. Nothing is stored here, so a changed selection shows only
 * after a new drawing.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { partySizes, sizesText } from '../../shared/party-sizes';
import type { ReservationChoice, ReservationSlot } from '../../shared/records';
import type { Words } from './reservation-texts';
import type { SelectionModel } from './selection-model';

/** The times of a day, and the tables at the chosen one. A party that no table is for reads that, not that all is full. */
export function optionsMarkup(model: SelectionModel, t: Words, party?: number): Markup {
  const { slots = [], timezone } = model.data ?? {};
  const hasTimes = slots.some(({ available }) => available);
  const sizes = partySizes(slots.flatMap(({ choices }) => choices));
  // With no free time and tables for 1–2 and 4–6, a party of 3 gets this note, while a party of 2
  // goes on to see its times as full. Without any sizes there is nothing to tell, so the usual
  // screen is drawn.
  if (party && !hasTimes && sizes.length && !sizes.some(([least, most]) => party >= least && party <= most))
    return html`<p class="note warn" role="status"><span>${t('Online, tables can be booked for')} ${sizesText(sizes)} ${t('people')}.</span>
      <span>${t('Please call the outlet for a party of another size.')}</span></p>`;
  const slot = model.slot();
  return html`<section><div class="booking-head"><h3>${t('Reservation time')}</h3><span data-no-translate>${timezone}</span></div>
      <div class="booking-times" role="group" aria-label="${t('Reservation time')}">${raw(slots.map(one => slotButton(one, one === slot, t)))}</div>
      ${raw(!hasTimes && html`<p class="quiet">${t('No times available on this date. Try another day or a shorter duration.')}</p>`)}</section>
    <section><div class="booking-head"><h3>${t('Reservation table')}</h3>
        <button type="button" class="button icon-only" data-refresh aria-label="${t('Refresh availability')}">↻</button></div>
      ${raw(
        slot
          ? html`<div class="booking-tables" role="group" aria-label="${t('Reservation table')}">${raw(slot.choices.map(one => choiceButton(one, one === model.choice(), t)))}</div>`
          : html`<p class="quiet">${t('Choose a time to see available tables.')}</p>`,
      )}</section>`;
}

function slotButton({ time, start, end, available }: ReservationSlot, isChosen: boolean, t: Words): Markup {
  return html`<button type="button" class="button" data-slot="${time}" aria-pressed="${String(isChosen)}"${!available && ' disabled'}><span data-no-translate>${start} – ${end}</span>${raw(!available && html`<small>${t('Full')}</small>`)}</button>`;
}

function choiceButton(choice: ReservationChoice, isChosen: boolean, t: Words): Markup {
  const { key, name, min_people, max_people, remaining, available } = choice;
  // For a choice that isn't available, 2 remaining means that the party doesn't fit, while 0
  // remaining is shown as the plain count.
  const left = !available && remaining > 0 ? t('Not suitable for your group') : `${remaining} ${t('remaining')}`;
  // The label of "auto" is translated, while a table's own name is marked to stay as it is.
  const label = key === 'auto' ? html`<b>${t('Any available table')}</b>` : html`<b data-no-translate>${name}</b>`;
  return html`<button type="button" class="booking-table" data-choice="${key}" aria-pressed="${String(isChosen)}"${!available && ' disabled'}>
    ${raw(label)}<small>${min_people}–${max_people} ${t('people')}</small><small>${left}</small><span class="chosen-mark" aria-hidden="true">✓</span></button>`;
}
