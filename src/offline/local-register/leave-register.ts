import { beginCacheGeneration } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { orders, workspace } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { forbidOfflineWork, keepCopy } from '../offline-mode';
import { syncLocalRegister } from './sync-loop';

/**
 * The outlet or somebody at this device wants no offline work any more: the register sells through the service again, which
 * gets what still waits here first.
 */
export async function leaveLocalRegister(): Promise<void> {
  const wasLocal = localFirstEnabled();
  forbidOfflineWork();
  if (!wasLocal) return;
  keepCopy(null);
  beginCacheGeneration();
  await syncLocalRegister().catch(noteSilentFailure);
  await workspace.takeDeliveredBills();
  orders.refreshPosFromLiveEvent();
}
