/*
 * Carries one data update from the cashier's press to the closing message. `refreshCashierData`
 * holds `dataRefreshInFlight` in the shared `state.offlineMode` while `update` picks a path: what
 * is saved on the device, the register's local database, or fresh reads in a new cache generation.
 * `update` answers true where success is still to be announced, and false where that would be
 * wrong or needless. Failures go to `explain`, and a missing network leaves
 * `dataRefreshOnReconnect` set.
 */
import { toast } from '../../../shell/dialogs/notices';
import { $ } from '../../../shell/dom';
import { noteOwner } from '../../../shell/late-replies';
import { beginCacheGeneration } from '../../../shell/request/request-cache';
import { state } from '../../../shell/state';
import { languageText, tr } from '../../../shell/texts/language';
import { cashierDataRefreshLabel } from '../../../shell/texts/register-texts';
import { bridge, offline, orders } from '../../../subsystems';
import { renderPOS } from '../render-pos';
import { syncCashierDataRefreshButton } from './data-refresh-button';
import { renewOutletCopy } from './offline-copy-preparation';

/** Updates the register's data because the cashier asked for it. Without a network it waits for that. */
export async function refreshCashierData(): Promise<void> {
  const { offlineMode } = state;
  const sameOwner = noteOwner();
  const isCurrent = () => sameOwner() && state.route === 'pos';
  // Without a user, an outlet or the register's own route there is nothing to update, and a second
  // press during a running update or refresh is dropped.
  if (!state.boot?.user || !state.storeId || !isCurrent() || state.posRefreshing || offlineMode.dataRefreshInFlight)
    return;
  if (offline.posNetworkDisconnected()) {
    waitForNetwork();
    return;
  }

  // Cleared before the work starts, so that if it is set at the end, the network was lost during
  // this very update.
  offlineMode.dataRefreshOnReconnect = false;
  offlineMode.dataRefreshInFlight = true;
  syncCashierDataRefreshButton();
  try {
    if (await update(isCurrent)) toast(tr('Cashier data updated.'));
  } catch (failure) {
    if (isCurrent()) explain(failure);
  } finally {
    // The look for an app update is skipped when the cashier has moved on, the register works
    // offline or the network has just gone.
    const online = isCurrent() && !offlineMode.active && !offlineMode.dataRefreshOnReconnect;
    if (online) await bridge.checkApkForDataRefresh();
    offline.dismissRegisterProgress();
    // The flag must fall before the buttons are synced, because they read it to decide whether
    // they are busy.
    offlineMode.dataRefreshInFlight = false;
    syncCashierDataRefreshButton();
  }
}

function waitForNetwork(): void {
  // The notice goes out before the flag is set, so repeated presses without a network show it
  // once.
  if (!state.offlineMode.dataRefreshOnReconnect) toast(reconnectText(), 'notice');
  state.offlineMode.dataRefreshOnReconnect = true;
}

function reconnectText(): string {
  return languageText({
    en: 'No connection. Data will update when POS reconnects.',
    id: 'Belum terhubung. Data akan diperbarui setelah POS tersambung kembali.',
    'zh-CN': '网络未连接。POS 恢复连接后会更新数据。',
  });
}

/** True when everything was read anew, and nobody has been told yet. */
async function update(isCurrent: () => boolean): Promise<boolean> {
  const { offlineMode } = state;
  showProgress(cashierDataRefreshLabel(true));
  // An unknown network state doesn't count as cut off; only an explicit `false` does.
  const cutOff = offlineMode.active || offlineMode.status?.networkAvailable === false;
  if (offline.offlineBridgeAvailable() && cutOff) {
    showProgress('Reconnecting to POS…');
    await offline.checkForSavedOrderSync({ wake: true, verifyServer: true });
    if (!isCurrent()) return false;
    showProgress(cashierDataRefreshLabel(true));
  }

  const localFirst = offline.localFirstEnabled();
  const throughMain = localFirst && offline.zazavevoRequired();
  // Still offline after the attempt to reconnect: the view is drawn from what the device has, with
  // a notice of its own, and false keeps the success toast away.
  if (offlineMode.active && !throughMain) {
    await drawAnew();
    if (isCurrent() && offlineMode.active) toast(tr('Showing the latest outlet data saved on this device.'), 'notice');
    return false;
  }
  if (localFirst) return updateLocalRegister(throughMain, isCurrent);
  // Has to come before the drawing, whose reads belong to the generation that is current when they
  // begin.
  beginCacheGeneration();
  const opened = await drawAnew(true);
  if (opened === false || !isCurrent()) return false;
  // Whoever asked for new prices must not sell at the old ones when the network goes. The floor reads no catalog.
  const hasCopy = offline.offlineBridgeAvailable() && offlineMode.status?.snapshotAvailable;
  if (hasCopy && !(await renewOutletCopy())) throw new Error('POS could not refresh. Try again.');
  // With the cashier's input in focus, no success is announced.
  return isCurrent() && !orders.posLiveInputFocused();
}

/** Who chooses a product or types meanwhile goes on with it; the view then follows by itself. */
function drawAnew(force = false): Promise<unknown> {
  // A main area marked busy isn't showing a finished view yet, so there is nothing on it to
  // protect.
  const isShown = $('#main-content')?.getAttribute('aria-busy') !== 'true';
  return renderPOS(force, false, isShown);
}

async function updateLocalRegister(throughMain: boolean, isCurrent: () => boolean): Promise<boolean> {
  const { localRevisions, localDeltas } = state.offlineMode.status ?? {};
  // With revisions 1 and deltas "1" the database can catch up; a missing figure becomes NaN and
  // leads to provisioning, as does working through the main register.
  if (!throughMain && Number(localRevisions) === 1 && Number(localDeltas) === 1) {
    await offline.catchUpLocalRegister({ manual: true });
    return false;
  }
  if (!(await offline.provisionLocalRegister(null, { manual: true })) || !isCurrent()) return false;
  await drawAnew();
  return isCurrent();
}

function showProgress(note: string): void {
  offline.localRegisterProgress(note, 0, 0, true, true);
}

function explain(failure: unknown): void {
  // A lost network is checked before the failure itself: the update then waits for the connection
  // instead of being reported as an error.
  if (offline.posNetworkDisconnected()) {
    state.offlineMode.dataRefreshOnReconnect = true;
    toast(reconnectText(), 'notice');
    return;
  }
  const cutOff = offline.offlineNetworkFailure(failure) || offline.posGatewayUnavailable(failure);
  const message = cutOff
    ? 'POS could not reconnect. Your work is saved on this device.'
    : (failure as Error).message || 'POS could not refresh. Try again.';
  toast(tr(message), 'error');
}
