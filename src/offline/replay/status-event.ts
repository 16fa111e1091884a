import type { OfflineModeStatus } from '../../shared/records';
import { noteOwner } from '../../shell/late-replies';
import { retryWithNetwork } from '../../shell/navigation/route-error';
import { verifiedPosNetworkStatus } from '../../shell/request/service-reach';
import { state } from '../../shell/state';
import { orders, registerCatalog } from '../../subsystems';
import { activateOfflineMode } from '../copy/offline-activation';
import { localFirstEnabled } from '../device-support';
import { leaveLocalRegister } from '../local-register/leave-register';
import { queueLocalSync } from '../local-register/sync-loop';
import { workFromDatabase } from '../offline-mode';
import { offlinePendingCount, takeStatus } from '../status/offline-status';
import { paintOfflineStatus } from '../status/offline-status-markup';
import { retryCashierDataAfterReconnect } from './data-update-retry';
import { syncSavedOrdersWhenConnected } from './saved-work-check';
import { endTroublePause } from './sync-pause';

/** One that reports a lost network is checked first, and a later one may overtake it. */
let newest: OfflineModeStatus | undefined;

/** The device reports that its network, its queues or its offline mode changed. */
export async function handleOfflineModeStatus(reported: OfflineModeStatus): Promise<void> {
  const { offlineMode } = state;
  const isCurrent = noteOwner();
  newest = reported;
  const hasDatabase = [reported, offlineMode.status].some(status => Number(status?.localDatabase) === 1);
  const wasOffline = offlineMode.active || offlineMode.status?.networkAvailable === false;
  const status = await verifiedPosNetworkStatus(reported, { background: hasDatabase });
  if (!isCurrent() || newest !== reported) return;
  if (offlineMode.status?.networkAvailable === false && status.networkAvailable) endTroublePause();
  takeStatus(status);
  paintOfflineStatus();

  if (!hasDatabase) await activateWithoutNetwork(status, isCurrent);
  if (localFirstEnabled() && status.enabled === false) await leaveLocalRegister();
  else if (localFirstEnabled()) followNetwork(status, wasOffline);
  // The network may be back by the time that the saved copy is open.
  else if (isCurrent()) await syncSavedOrdersWhenConnected(offlineMode.status!);
  if (!isCurrent() || !status.networkAvailable) return;
  retryCashierDataAfterReconnect();
  retryWithNetwork();
}

async function activateWithoutNetwork(status: OfflineModeStatus, isCurrent: () => boolean): Promise<void> {
  if (!status.enabled || status.networkAvailable !== false || state.offlineMode.active) return;
  if (!(await activateOfflineMode()) || !isCurrent() || state.route !== 'pos') return;
  // What somebody is just choosing or typing is not lost with the network.
  if (orders.posLiveInputFocused()) orders.refreshPosFromLiveEvent();
  else await registerCatalog.renderPOS();
}

/** The register database serves on in any case; only its work waits for the network. */
function followNetwork(status: OfflineModeStatus, wasOffline: boolean): void {
  workFromDatabase(status.networkAvailable === true);
  if (!status.networkAvailable || offlinePendingCount(status) === 0) return;
  queueLocalSync(wasOffline ? 250 : 100, { wake: wasOffline });
}
