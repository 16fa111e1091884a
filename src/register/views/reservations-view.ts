/*
 * Gives the register's data the table categories for the reservations view and redraws that view
 * when its search is submitted. Offline the categories come from the saved copy, otherwise from
 * the service unless the loaded data will do. The search words travel through the shared state:
 * the form stores them, then asks for a drawing.
 */
import type { PosData } from '../../shared/records';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { type ReservationConfig, readReservationConfig } from '../workspace/reservations/reservations-read';
import type { Drawing } from './drawing';
import { canReusePosViewData, isAccessFresh } from './opening/painted-data';
import { renderPOS } from './render-pos';
import { tellFailure } from './tell-failure';

/** Adds the outlet's table categories, by which the reservations are sorted. */
export async function withReservationConfig(data: PosData, { local }: Drawing): Promise<PosData> {
  if (state.offlineMode.active) return { ...data, reservationConfig: savedConfig(data) };
  // A local drawing still reads the categories when its data has none.
  if (data.reservationsScreenOnly || (local && hasCategories(data))) return data;
  return { ...data, reservationConfig: await readReservationConfig() };
}

/**
 * An empty list counts as loaded; only a missing or malformed one doesn't.
 */
function hasCategories({ reservationConfig }: PosData): boolean {
  return Array.isArray((reservationConfig as ReservationConfig | undefined)?.categories);
}

/** A copy without them names those that its reservations are in. */
function savedConfig({ offlineViews, reservations }: PosData): unknown {
  if (offlineViews?.reservationConfig) return offlineViews.reservationConfig;
  const names = reservations.map(({ table_category }) => table_category);
  // Reservations in "Hall", "", "Hall" and "VIP" give Hall and VIP, in order of first appearance.
  return { categories: [...new Set(names)].filter(Boolean).map(name => ({ name })) };
}

export function bindReservations(): void {
  const form = $<HTMLFormElement>('#reservation-search-form');
  form?.addEventListener('submit', event => {
    event.preventDefault();
    state.reservationSearch = String(new FormData(form).get('query') ?? '');
    tellFailure(refreshReservationFilters());
  });
}

/** Draws the reservations anew after another choice of them. */
export function refreshReservationFilters(): Promise<unknown> {
  const data = state.posData;
  const shown = state.route === 'pos' && state.posView === 'reservations' && !state.offlineMode.active;
  const loaded = canReusePosViewData() && Array.isArray(data?.reservations) && hasCategories(data);
  // A stale access check rules out asking for a local drawing, even with everything loaded.
  return renderPOS(false, shown && loaded && isAccessFresh());
}
