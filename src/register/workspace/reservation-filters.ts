import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';

type Filters = Pick<typeof state, 'cashierReservationFilter' | 'cashierReservationGroup' | 'reservationDay'>;

export function filterReservations(filters: Partial<Filters>): Promise<unknown> {
  Object.assign(state, filters);
  return registerCatalog.refreshReservationFilters();
}

/** Closing the search also ends it. */
export async function toggleReservationSearch(): Promise<void> {
  state.reservationSearchOpen = !state.reservationSearchOpen;
  if (!state.reservationSearchOpen) state.reservationSearch = '';
  await registerCatalog.refreshReservationFilters();
  $('#reservation-search-form input')?.focus();
}
