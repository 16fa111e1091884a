import { html } from '../../shared/page/html';
import { closeModal, modal } from '../../shell/dialogs/dialogs';
import { toast } from '../../shell/dialogs/notices';
import { $ } from '../../shell/dom';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { offline, registerCatalog, ticket } from '../../subsystems';
import { nativeAppInstallerNeedsAttention, nativeAppUpdate } from './app-update-state';
import { renderNativeAppUpdateStatus } from './app-update-views';
import { beginPosPageRefresh, endPosPageRefresh, REFRESH_FAILED } from './page-refresh-guard';
import { CHECK_UNFINISHED, checkPosRefreshApk } from './refresh-app-check';
import { beginRun, posPageRefreshBlocked, type RefreshRun } from './refresh-run';
import { NOT_CONNECTED, type RefreshProgress, syncBeforePosPageRefresh } from './refresh-sync';

/** Brings the register to a fresh start on the newest software. Work that only this device has goes first. */
export async function refreshPosPage(): Promise<void> {
  if (state.posRefreshing || state.offlineMode.dataRefreshInFlight) return;
  const blocked = posPageRefreshBlocked();
  if (blocked) {
    toast(tr(blocked), 'error');
    return;
  }
  if (offline.posNetworkDisconnected()) {
    toast(tr(NOT_CONNECTED), 'notice');
    return;
  }
  if (!ticket.saveCurrentTicketDraft()) return;

  const run = beginRun();
  state.posRefreshing = true;
  registerCatalog.syncCashierDataRefreshButton();
  let restarting = false;
  try {
    restarting = await refresh(run);
  } catch (failure) {
    toast((failure as Error).message || tr(REFRESH_FAILED), 'error');
  } finally {
    if (!restarting) endPosPageRefresh();
  }
}

const progress: RefreshProgress = (note, percent) => {
  offline.localRegisterProgress(note, percent, 100, true, true);
};

/** True when the page is about to be replaced. */
async function refresh(run: RefreshRun): Promise<boolean> {
  progress('Reconnecting to POS…', 10);
  globalThis.POSBridge?.setAppUpdateSafety(false).catch(() => undefined);
  await syncBeforePosPageRefresh(run.checkCurrent, progress);
  run.checkCurrent();
  progress('Checking for updates…', 60);
  if (await updateApp(run)) return false;
  return (await updatePages(run)) ?? reloadPage(run);
}

/** True when the app is busy with an update of its own. */
async function updateApp(run: RefreshRun): Promise<boolean> {
  const status = await checkPosRefreshApk(run.checkCurrent, progress);
  if (!status) return false;
  nativeAppUpdate.supported = true;
  nativeAppUpdate.state = status;
  if (status.state === 'error') throw new Error(tr(CHECK_UNFINISHED));
  if (status.state === 'installing') return true;
  if (!status.ready) return false;
  run.checkRestart();
  progress('Installing update…', 95);
  const reply = await globalThis.POSBridge!.installAppUpdate();
  nativeAppUpdate.state = reply;
  renderNativeAppUpdateStatus();
  // One that Android stops, or that fails, doesn't keep the pages from theirs. What was stopped before may go on this time.
  const hasFailed = reply.state === 'error' || nativeAppInstallerNeedsAttention(reply);
  return !hasFailed || ['installing', 'confirmation-required'].includes(reply.state ?? '');
}

/** Restarts into the newest pages that the app has; nothing when it has no others. */
async function updatePages(run: RefreshRun): Promise<boolean | undefined> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable) return undefined;
  const { result = '', message, reloadSupported, downloadedVersion } = await bridge.checkUiPackageUpdate();
  if (['failed', 'already-checking'].includes(result)) throw new Error(message || tr(CHECK_UNFINISHED));
  run.checkRestart();
  if (reloadSupported) {
    progress('Restarting POS…', 100);
    beginPosPageRefresh();
    await bridge.reloadUiPackage();
    return true;
  }
  if (!downloadedVersion) return undefined;
  showNextStartNotice();
  return false;
}

function showNextStartNotice(): void {
  modal({
    title: tr('Update ready'),
    body: html`<p>${tr('The update is downloaded. Close and reopen Kuvo POS to apply it. New APK versions can apply it directly with this button.')}</p>`,
    footer: html`<button type="button" class="button primary" id="update-ready-ok">${tr('OK')}</button>`,
  });
  $('#update-ready-ok')!.addEventListener('click', () => closeModal());
}

/** The new address makes the browser ask for the page instead of remembering it. */
function reloadPage(run: RefreshRun): true {
  run.checkRestart();
  progress('Restarting POS…', 100);
  beginPosPageRefresh();
  const address = new URL(location.href);
  address.searchParams.set('_pos_refresh', String(Date.now()));
  location.replace(address.href);
  return true;
}
