import { page, state } from '../shell/state';
import { registerCatalog } from '../subsystems';
import { localFirstEnabled } from './device-support';
import { posNetworkDisconnected } from './network-failures';
import { resumeSavedPosWork } from './sync-triggers';

/** The browser's network is back. */
export function handlePosOnline(): void {
  page.nativeImagePrefetchKey = '';
  if (!localFirstEnabled()) void registerCatalog.checkNativeImageManifest(true);
  void resumeSavedPosWork({ wake: true });
  retryCashierDataAfterReconnect();
}

/** Runs the data update that somebody asked for while there was no network. */
export function retryCashierDataAfterReconnect(): void {
  const { dataRefreshOnReconnect, dataRefreshInFlight } = state.offlineMode;
  if (!dataRefreshOnReconnect || dataRefreshInFlight || state.posRefreshing) return;
  if (state.route === 'pos' && !posNetworkDisconnected()) void registerCatalog.refreshCashierData();
}
