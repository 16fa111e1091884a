import type { OfflineSnapshot } from '../shared/records';
import { noteSilentFailure } from '../shell/silent-failures';
import { localFirstSupported } from './device-support';
import { leaveLocalRegister } from './local-register/leave-register';
import { provisionLocalRegister } from './local-register/provisioning';
import { keepCopy, workLive } from './offline-mode';
import { statusIn, takeStatus } from './status/offline-status';

/** From now on this device can go on without the service, from this copy of the outlet. */
export async function enableOfflineMode(snapshot: OfflineSnapshot, pin: string): Promise<void> {
  takeStatus(statusIn(await globalThis.POSBridge!.configureOfflineMode({ enabled: true, snapshot, pin })));
  keepCopy(snapshot);
  await workLive();
  if (localFirstSupported()) provisionLocalRegister(snapshot.posData).catch(noteSilentFailure);
}

/** What waits on the device stays, and is still sent. */
export async function disableOfflineMode(): Promise<void> {
  takeStatus(statusIn(await globalThis.POSBridge!.configureOfflineMode({ enabled: false })));
  await leaveLocalRegister();
  await workLive();
}
