/*
 * Handles the register's reservation controls: filters, the search field and status changes.
 * Filter and search changes are written to the shared state before the view is refreshed from it.
 * A status change goes to the service first and redraws the register afterwards, also when the
 * service refuses it. The redraw is shared with the reservation editor.
 */
import type { ReservationStatus } from '../../../shared/records';
import { isRefusal } from '../../../shared/requests/refusal';
import type { SentTo } from '../../../shared/requests/service';
import { currentStore } from '../../../shell/current-outlet';
import { withButtonOff } from '../../../shell/dialogs/busy-button';
import { $ } from '../../../shell/dom';
import { save } from '../../../shell/request/save';
import { noteSilentFailure } from '../../../shell/silent-failures';
import { state } from '../../../shell/state';
import { renderPOS } from '../../views/render-pos';
import { refreshReservationFilters } from '../../views/reservations-view';

type Filters = Pick<typeof state, 'cashierReservationFilter' | 'cashierReservationGroup' | 'reservationDay'>;

export function filterReservations(filters: Partial<Filters>): Promise<unknown> {
  Object.assign(state, filters);
  return refreshReservationFilters();
}

/** Closing the search also ends it. */
export async function toggleReservationSearch(): Promise<void> {
  state.reservationSearchOpen = !state.reservationSearchOpen;
  if (!state.reservationSearchOpen) state.reservationSearch = '';
  await refreshReservationFilters();
  // The search form is drawn only while the search is open, so after closing there is nothing to
  // focus.
  $('#reservation-search-form input')?.focus();
}

/** Confirms a reservation, seats its guests, or turns it down. */
export function setReservationStatus(status: ReservationStatus, button: HTMLButtonElement): Promise<void> {
  return withButtonOff(button, async () => {
    const company = currentStore()?.company_id ?? '';
    try {
      await save(`/api/resources/reservations/${Number(button.dataset['id'])}?company_id=${company}`, {
        method: 'PATCH',
        fields: { status } satisfies SentTo<'PATCH /api/resources/reservations/{id}'>,
        done: 'Reservation updated.',
      });
    } catch (failure) {
      // Somebody else was faster: the list shows what became of it.
      if (isRefusal(failure)) redrawRegister().catch(noteSilentFailure);
      // The refusal is thrown on without waiting for the redraw, and an error of that redraw is
      // noted separately, so it can't take the place of the real reason.
      throw failure;
    }
    // Awaited inside the callback given to withButtonOff, so that callback ends only when the new
    // state of the reservation is drawn.
    await redrawRegister();
  });
}

/** Somebody may have gone on to the office while the service answered. */
export async function redrawRegister(): Promise<void> {
  // On another route this does nothing, so a late answer doesn't draw the register over the page
  // that is open now.
  if (state.route === 'pos') await renderPOS(true);
}
