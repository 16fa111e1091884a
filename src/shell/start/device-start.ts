import type { OfflineModeStatus } from '../../shared/records';
import { offline } from '../../subsystems';
import { noteSilentFailure } from '../silent-failures';

/** How the Android register's own data stands; nothing in a browser. */
export async function readDevice(): Promise<OfflineModeStatus | undefined> {
  if (!offline.offlineBridgeAvailable()) return undefined;
  globalThis.KuvoAppStartup?.stage('device');
  const status = await offline.refreshOfflineModeStatus(true);
  globalThis.KuvoAppStartup?.stage('restore');
  return status;
}

/** Goes on with what the device saved, without asking the service; false when there is nothing to go on with. */
export async function reopenOnDevice(status: OfflineModeStatus): Promise<boolean> {
  try {
    if (await offline.restoreApkSession(status)) return true;
  } catch (failure) {
    noteSilentFailure(failure);
  }
  if (!status.enabled || status.networkAvailable !== false) return false;
  if (!(await offline.activateOfflineMode())) return false;
  await offline.finishOfflineBootstrap();
  return true;
}
