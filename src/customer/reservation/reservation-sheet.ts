/*
 * Draws the frame around the flow's screens, and supplies the summary of a booking and the advice
 * about its reference. The frame is handed to the dialog first and its parts are looked up
 * afterwards, while the other two functions only return markup for a screen's body.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { partOfDialog } from '../../shared/page/page-dialog';
import type { ReservationChoice, ReservationSlot } from '../../shared/records';
import { DEFAULT_TIME_ZONE } from '../../shared/time/wall-clock';
import type { ReservationFlow } from './reservation-flow';
import { dayText } from './reservation-state';

/** Draws one of the flow's screens; its "Home" closes the flow. */
export function showSheet({ context, t }: ReservationFlow, title: string, body: Markup): void {
  const { data, modal, close } = context;
  modal(html`<header class="modal-head">
      <button type="button" class="link-button" data-booking-home>‹ ${t('Home')}</button>
      <h2>${t(title)}</h2><p data-no-translate>${data.store.name}</p>
    </header>${raw(body)}`);
  const home = partOfDialog('booking-home');
  // The dialog must put an element with a role around the content, or this throws.
  home.closest('[role]')!.classList.add('reservation-sheet');
  // Handed over unbound and called with the click event, so close must rely on neither this nor an
  // argument.
  home.addEventListener('click', close);
}

/** What was chosen, to be checked before it is sent and after. */
export function summary(
  { context, state, t }: ReservationFlow,
  slot: ReservationSlot,
  choice: ReservationChoice,
): Markup {
  const zone = context.data.store.timezone || DEFAULT_TIME_ZONE;
  const table = choice.key === 'auto' ? t('Any available table') : choice.name;
  // The date comes from the state and the times from the slot, so the state must still be on the
  // slot's day.
  return html`<p class="booking-summary" data-no-translate><b>${dayText(state.date, state.locale)}</b>
    <span>${slot.start} – ${slot.end} · ${zone}</span><span>${table} · ${state.party} ${t('people')}</span></p>`;
}

export function tips({ t }: ReservationFlow): Markup {
  return html`<aside class="note"><b data-no-translate>${t('Tips')}</b> ${t('Save a screenshot of your booking reference to show the cashier. The outlet will confirm your request.')}</aside>`;
}
