import type { Member, PosData, RegisterShift } from '../../../shared/records';
import { androidPosHost } from '../../../shell/android-host';
import { noteContext } from '../../../shell/late-replies';
import { can } from '../../../shell/permissions';
import { resource } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { offline } from '../../../subsystems';
import { posData } from '../../data/pos-data';
import { cashierViewAllowed } from '../../frame/register-views';
import { cashierOrderHistory } from '../../workspace/orders/order-history';
import { readPosReservations } from '../../workspace/reservations/reservations-read';
import { cashierShiftRecords } from '../../workspace/shifts/register-shifts';
import { type Drawing, noteData } from '../drawing';
import type { PosAccess } from './pos-access';

/** What a view's own reads brought, or will, when they began together with the access check. */
export interface OpeningReads {
  data?: Promise<PosData | null | undefined>;
  history?: Promise<unknown>;
  shifts?: Promise<RegisterShift[]>;
  members?: Promise<Member[]>;
  /** They began for the outlet, person and data of now. */
  isUsable(): boolean;
}

const DATA_VIEWS = ['catalog', 'sale', 'tables', 'orders', 'reservations', 'seasonal'];

/** Begins what the view will need while its access is still being checked. */
export function startOpeningReads(
  drawing: Drawing,
  access: Promise<PosAccess | undefined>,
  { reservationsBasis, coldFloor }: { reservationsBasis: PosData | undefined; coldFloor: boolean },
): OpeningReads {
  const stillHere = noteContext();
  // A view that the cashier waits for would be read twice, whenever another register is busy.
  const reads: OpeningReads = { isUsable: drawing.background ? stillHere : noteData() };
  const { view, force, signal } = drawing;
  if (offline.localFirstEnabled() || !cashierViewAllowed(view)) return reads;

  if (reservationsBasis) {
    const isCurrent = () => stillHere() && !state.offlineMode.active && !offline.localFirstEnabled();
    reads.data = readPosReservations(reservationsBasis, isCurrent, signal);
  } else if (!force && view === 'shift') reads.shifts = cashierShiftRecords(false, signal);
  else if (!force && view === 'members') reads.members = resource('members', false);
  else if (readsData(drawing, coldFloor)) {
    reads.data = posData(force, false, access, true, signal);
    if (view === 'orders') reads.history = cashierOrderHistory(force, signal);
  }
  // Who is refused never asks for them.
  for (const read of [reads.data, reads.history, reads.shifts, reads.members]) read?.catch(() => undefined);
  return reads;
}

function readsData({ view, force }: Drawing, coldFloor: boolean): boolean {
  if (coldFloor || !DATA_VIEWS.includes(view) || !(can('orders', 'create') || view === 'orders')) return false;
  return !force || (androidPosHost() && view === 'orders');
}
