import type { Boot } from '../shared/records';
import { state } from '../shell/state';
import { localFirstEnabled } from './device-support';

interface Listener {
  userId: number;
  companyId: number;
}

/** The service's time when a session record arrived, and for whom. */
let sample: (Listener & { server: number; received: number; deviceTime: number }) | undefined;

/** How far the service was ahead of the device's clock then, for a start without a network. */
const AHEAD = 'kuvo.clock-ahead';

/** Takes the service's time from a session record. */
export function observeServerClock(boot: Partial<Boot> | null | undefined): void {
  const server = Number(boot?.epoch_time);
  if (!Number.isFinite(server) || server <= 0 || !boot?.user?.id) return;
  const listener = { userId: Number(boot.user.id), companyId: Number(boot.user.company_id || 0) };
  const deviceTime = Date.now();
  sample = { server, received: performance.now(), deviceTime, ...listener };
  try {
    localStorage.setItem(AHEAD, JSON.stringify({ ahead: server - deviceTime, ...listener }));
  } catch {
    // A start without a network then goes by the device's clock.
  }
}

/** The time that this register's work is stamped with: somebody may have set the device's clock wrong. */
export function trustedClockNow(): number {
  const { status, clockReceivedAt } = state.offlineMode;
  if (localFirstEnabled()) return Math.max(Date.now(), Number(status?.trustedNow || 0) + since(clockReceivedAt));
  // While a tablet sleeps, only its own clock goes on.
  if (isHeardByUser(sample)) return sample.server + Math.max(since(sample.received), Date.now() - sample.deviceTime);
  return Date.now() + keptDifference();
}

function isHeardByUser<Heard extends Listener>(heard: Heard | null | undefined): heard is Heard {
  const user = state.boot?.user;
  return !!heard && heard.userId === Number(user?.id) && heard.companyId === Number(user?.company_id || 0);
}

function keptDifference(): number {
  try {
    const kept = JSON.parse(localStorage.getItem(AHEAD) ?? 'null') as (Listener & { ahead: number }) | null;
    return isHeardByUser(kept) ? Number(kept.ahead) || 0 : 0;
  } catch {
    return 0;
  }
}

function since(received: number | undefined): number {
  return received === undefined ? 0 : Math.max(0, performance.now() - received);
}
