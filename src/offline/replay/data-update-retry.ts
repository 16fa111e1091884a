import { state } from '../../shell/state';
import { registerCatalog } from '../../subsystems';
import { posNetworkDisconnected } from '../network-failures';

/** Runs the data update that somebody asked for while there was no network. */
export function retryCashierDataAfterReconnect(): void {
  const { dataRefreshOnReconnect, dataRefreshInFlight } = state.offlineMode;
  if (!dataRefreshOnReconnect || dataRefreshInFlight || state.posRefreshing) return;
  if (state.route === 'pos' && !posNetworkDisconnected()) void registerCatalog.refreshCashierData();
}
