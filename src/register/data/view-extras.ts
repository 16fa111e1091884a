/*
 * Reads attendance, reservations and guest ordering codes beside a view's main data, and decides
 * for each whether to ask at all. The orders view gets what the cache already holds; a load that
 * puts the catalogue first may get empty values; otherwise the matching reader runs. A missing
 * right gives an empty value for reservations and codes without a request.
 */
import type { AttendanceDay, CashierProfile, GuestQrConfig, PosData, Reservation } from '../../shared/records';
import { can } from '../../shell/permissions';
import { keptRead, resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { cacheKeys } from './cache-keys';
import { keptReads } from './kept-reads';
import { type Load, restMayWait } from './load';
import { directReads, type Read } from './view-reads';

/** What no view waits for: who is at work, who reserved, and the ordering codes for guests. */
export type ViewExtras = Pick<PosData, 'attendance' | 'reservations' | 'guestQrConfig'>;

const FRESH_MS = 5000;

function emptyGuestQr(): GuestQrConfig {
  return { enabled: false, default_hours: 0, allowed_hours: [0, 1, 2, 3, 4, 5, 6], recent: [] };
}

/** How each is read. Selling goes on without the codes and the attendance. */
export function extraReads(load: Load, read: Read): { [Name in keyof ViewExtras]: () => Promise<ViewExtras[Name]> } {
  // Only the tablet gets these short limits; elsewhere the empty object leaves the reader's own.
  const onTablet = (timeoutMs: number) => (load.onTablet ? { timeoutMs } : {});
  return {
    attendance: () => {
      const request = onTablet(3500);
      // Built on directReads instead of the given read, so attendance takes no turn in a lane and
      // isn't repeated.
      const kept = keptReads(load, directReads(load));
      return kept<AttendanceDay | null>(cacheKeys.attendance(), 'attendance/me', { maxAgeMs: FRESH_MS, request }).catch(
        () => null,
      );
    },
    async reservations() {
      // Unlike the other two, a failure here isn't caught and reaches the caller.
      return can('reservations') ? resource('reservations', load.force, '', read, load.signal) : [];
    },
    async guestQrConfig() {
      if (!can('orders')) return emptyGuestQr();
      const request = { once: true, ...onTablet(3000) };
      const config = keptReads(load, read)<GuestQrConfig>(cacheKeys.guestQr(), 'temporary-guest-qr/config', {
        maxAgeMs: FRESH_MS,
        request,
      });
      return config.catch(emptyGuestQr);
    },
  };
}

/** What is known of them. */
export function knownExtras(): ViewExtras {
  return {
    attendance: keptRead(cacheKeys.attendance()) ?? null,
    reservations: keptRead<Reservation[]>(`reservations:${state.storeId}:`) ?? [],
    guestQrConfig: keptRead<GuestQrConfig>(cacheKeys.guestQr()) ?? emptyGuestQr(),
  };
}

/**
 * A function, so that each caller gets its own lists and can't change another's.
 */
export const NO_EXTRAS = (): ViewExtras => ({ attendance: null, reservations: [], guestQrConfig: emptyGuestQr() });

/** One of them, unless the view opens sooner without. */
export async function readExtra<Name extends keyof ViewExtras>(
  name: Name,
  load: Load,
  reads: { profile: Promise<CashierProfile>; read: Read },
): Promise<ViewExtras[Name]> {
  if (load.ordersView) return knownExtras()[name];
  // Waits for the profile only when the catalogue goes first, and a failed profile then fails this
  // too. isOpening is asked after that wait, so an opening that ended meanwhile starts no further
  // request.
  if (load.catalogFirst && (restMayWait(await reads.profile) || !load.isOpening())) return NO_EXTRAS()[name];
  return extraReads(load, reads.read)[name]();
}
