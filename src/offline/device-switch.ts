import type { OfflineSnapshot } from '../shared/records';
import { keepCopy, workLive } from './offline-mode';
import { statusIn, takeStatus } from './status/offline-status';

/** From now on this device can go on without the service, from this copy of the outlet. */
export async function enableOfflineMode(snapshot: OfflineSnapshot, pin: string): Promise<void> {
  takeStatus(statusIn(await globalThis.POSBridge!.configureOfflineMode({ enabled: true, snapshot, pin })));
  keepCopy(snapshot);
  await workLive();
}

/** What waits on the device stays, and is still sent. */
export async function disableOfflineMode(): Promise<void> {
  takeStatus(statusIn(await globalThis.POSBridge!.configureOfflineMode({ enabled: false })));
  await workLive();
}
