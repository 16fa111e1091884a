/*
 * Changes the reservation filters in the shared state and then refreshes the view, in that order,
 * because the refresh takes no arguments.
 */
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { refreshReservationFilters } from '../views/reservations-view';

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
  // Runs after the refresh, so that a newly drawn search field can be found; without one, nothing
  // is focused.
  $('#reservation-search-form input')?.focus();
}
