/*
 * Reads anew what the reservations screen needs and lays it over the data that the register
 * already holds. Up to four reads start together through one patient reader, which tries a read
 * that failed on the way once more. Then the caller is asked whether the answer is still wanted,
 * and the lists and the offline permission are checked. Undefined means that the caller has
 * nothing to use, and a throw that a read failed or was incomplete.
 */
import type { CashierProfile, PosData, SalesType } from '../../../shared/records';
import type { ReplyTo } from '../../../shared/requests/service';
import { can } from '../../../shell/permissions';
import { api } from '../../../shell/request/request';
import { resource } from '../../../shell/request/request-cache';
import { cacheKeys } from '../../data/cache-keys';
import { keptReads, outletAddress } from '../../data/kept-reads';
import type { Read } from '../../data/view-reads';

const READ_MS = 4500;

/** How the outlet takes reservations. */
export interface ReservationConfig {
  categories: { name: string }[];
}

/**
 * The reservations anew, and everything else as the register had it. Nothing when it is not wanted any more, or when
 * the rest has changed too.
 */
export async function readPosReservations(
  basis: PosData,
  current: () => boolean,
  signal: AbortSignal | null,
): Promise<PosData | undefined> {
  const read = patientRead(current, signal);
  const kept = keptReads({ force: false, signal }, read);
  // Without the permission for orders the sales types are an empty list, which still passes the
  // array check below.
  const [reservations, reservationConfig, cashierProfile, salesTypes] = await Promise.all([
    resource('reservations', false, '', read, signal),
    readReservationConfig(read),
    kept<CashierProfile>(cacheKeys.cashierProfile(), 'cashier-profile'),
    can('orders') ? kept<SalesType[]>(cacheKeys.salesTypes(), 'sales-types') : [],
  ]);
  // Asked before the contents are checked, so that an answer nobody waits for ends quietly and not
  // with an error.
  if (!current()) return undefined;
  const lists = [reservations, reservationConfig?.categories, salesTypes];
  if (!lists.every(list => Array.isArray(list)) || !cashierProfile?.behavior)
    throw new TypeError('The reservation response was incomplete.');
  const allowsOffline = ({ behavior }: CashierProfile) => behavior.offline_mode_allowed === true;
  if (allowsOffline(cashierProfile) !== allowsOffline(basis.cashierProfile)) return undefined;
  return { ...basis, reservations, reservationConfig, cashierProfile, salesTypes, reservationsScreenOnly: true };
}

export async function readReservationConfig(read: Read = api): Promise<ReservationConfig> {
  return (await read<ReplyTo<'GET /api/reservation-availability'>>(outletAddress('reservation-availability'))).data;
}

function patientRead(current: () => boolean, signal: AbortSignal | null): Read {
  // `once` is taken out and not handed on. The fixed options come last and so win over those of
  // the caller.
  return async (url, { once: _once, ...given } = {}) => {
    const options = { ...given, cache: 'no-store', timeoutMs: READ_MS, backgroundRead: true, signal } as const;
    try {
      return await api(url, options);
    } catch (failure) {
      // A TypeError is how fetch reports that no reply came. A 409 is thrown on at once, a 503
      // gets one more try, and whatever that one throws goes to the caller.
      const passes = failure instanceof TypeError || [502, 503, 504].includes((failure as { status: number }).status);
      if (!passes || !current()) throw failure;
      return api(url, options);
    }
  };
}
