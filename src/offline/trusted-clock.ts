import type { Boot } from '../shared/records';
import { state } from '../shell/state';
import { localFirstEnabled } from './device-support';

/** The service's time when a session record arrived, and for whom. */
let sample: { server: number; received: number; userId: number; companyId: number } | undefined;

/** Takes the service's time from a session record. */
export function observeServerClock(boot: Partial<Boot> | null | undefined): void {
  const server = Number(boot?.epoch_time);
  if (!Number.isFinite(server) || server <= 0 || !boot?.user?.id) return;
  const { id, company_id } = boot.user;
  sample = { server, received: performance.now(), userId: Number(id), companyId: Number(company_id || 0) };
}

/** The time that this register's work is stamped with: somebody may have set the device's clock wrong. */
export function trustedClockNow(): number {
  const { status, clockReceivedAt } = state.offlineMode;
  if (localFirstEnabled()) return Math.max(Date.now(), Number(status?.trustedNow || 0) + since(clockReceivedAt));
  const user = state.boot?.user;
  const fits = sample && sample.userId === Number(user?.id) && sample.companyId === Number(user?.company_id || 0);
  return fits ? sample!.server + since(sample!.received) : Date.now();
}

function since(received: number | undefined): number {
  return received === undefined ? 0 : Math.max(0, performance.now() - received);
}
