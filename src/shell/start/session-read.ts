import type { Boot, OfflineModeStatus } from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import { offline } from '../../subsystems';
import { rememberedUser } from '../account/remembered-user';
import { androidPosHost } from '../android-host';
import type { ApiError } from '../request/api-error';
import { api, type RequestOptions } from '../request/request';
import { state } from '../state';

const SOON = 4500;
const PATIENT = 12_000;

/** Reads the session. A register without saved data to fall back on asks a second time. */
export async function readSession(status: OfflineModeStatus | undefined): Promise<Boot> {
  const hasFallback = !!status?.enabled && !!status.snapshotAvailable;
  const options: RequestOptions = androidPosHost()
    ? { timeoutMs: SOON, cache: 'no-store' }
    : { timeoutMs: hasFallback ? SOON : PATIENT };
  // The device would answer with the session that has ended.
  if (offline.localFirstEnabled()) options.offlineReplay = true;
  const read = () => api<ReplyTo<'GET /api/bootstrap'>>('/api/bootstrap', options);
  try {
    return await read();
  } catch (failure) {
    const worthAnother = androidPosHost() && !hasFallback && isTransient(failure);
    if (!worthAnother || state.offlineMode.active || navigator.onLine === false) throw failure;
    return read();
  }
}

function isTransient(failure: unknown): boolean {
  return failure instanceof TypeError || [502, 503, 504].includes((failure as ApiError).status);
}

/** A device on which nobody has worked yet. Without a connection it needs a sign-in, not an error. */
export function isUnsignedRegister(status: OfflineModeStatus | undefined): boolean {
  if (!androidPosHost() || state.boot?.user || rememberedUser()) return false;
  if (!status) return true;
  const { snapshotAvailable, lanPending, offlineSessionActive } = status;
  return !snapshotAvailable && !lanPending && !offlineSessionActive && offline.offlinePendingCount(status) === 0;
}
