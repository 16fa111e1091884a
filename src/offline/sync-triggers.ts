import { offlinePendingCount } from './offline-status';
import { checkForSavedOrderSync, checkRequestedRegisterSync } from './pending';

export interface SyncCheckOptions {
  /** Start without waiting for the pause after a failure. */
  wake?: boolean;
  /** Ask the service even when the device reports nothing to do. */
  verifyServer?: boolean;
}

/** Sends what the device saved; when something still waits, asks whether the service wants it. */
export async function resumeSavedPosWork(options: SyncCheckOptions = {}): Promise<void> {
  await checkForSavedOrderSync(options);
  if (offlinePendingCount() > 0) await checkRequestedRegisterSync();
}
