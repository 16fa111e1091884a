import type { OfflineModeStatus } from '../../shared/records';
import { withinTime } from '../../shared/requests/time-limit';

const GIVE_UP_AFTER_MS = 3000;
const FRESH_MS = 5000;

/** Fails unless the service itself answers, and soon. `purpose` tells the service who asks. */
export function reachService(purpose: string, options: RequestInit = {}): Promise<void> {
  return withinTime(GIVE_UP_AFTER_MS, async signal => {
    const reply = await fetch(`/health?${purpose}=${Date.now()}`, {
      cache: 'no-store',
      credentials: 'same-origin',
      signal,
      ...options,
    });
    const health: { ok?: unknown } | null = await reply.json();
    if (!reply.ok || health?.ok !== true) throw new Error(`The service is not well (status ${reply.status}).`);
  });
}

const lastCheck = { at: 0, reachable: false, pending: null as Promise<void> | null };

interface Doubt {
  /** Also doubt a register that works from its own database. */
  background?: boolean;
  /** Ask even when the device reports a network, or was just asked about. */
  force?: boolean;
}

/** Asks the service itself when the device reports no network: a tablet behind a portal is often wrong. */
export async function verifiedPosNetworkStatus(
  status: OfflineModeStatus,
  { background = false, force = false }: Doubt = {},
): Promise<OfflineModeStatus> {
  if (Number(status.localDatabase) === 1 && !background) return status;
  if (!force && status.networkAvailable !== false) return status;

  if (!lastCheck.pending && (force || Date.now() - lastCheck.at > FRESH_MS)) lastCheck.pending = checkService();
  await lastCheck.pending;
  if (!lastCheck.reachable) return force ? { ...status, networkAvailable: false } : status;
  const verified = { ...status, networkAvailable: true, networkQuality: 'pos_server_verified' };
  return force ? verified : { ...verified, internetAvailable: false };
}

async function checkService(): Promise<void> {
  try {
    await reachService('pos_connectivity', { redirect: 'error' });
    lastCheck.reachable = true;
  } catch {
    lastCheck.reachable = false;
  }
  lastCheck.at = Date.now();
  lastCheck.pending = null;
}
