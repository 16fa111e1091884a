/*
 * Asks the Android app to check for a newer version of itself, once for a refresh of the page and
 * once after a data update. For a refresh, followCheck remembers the time of the previous check,
 * starts a new one and polls until isBusy and isAnswer agree that the status belongs to it. The
 * caller's checkCurrent runs in each round, so a change of user or outlet ends the wait by
 * throwing. After a data update the check is only started, and any failure becomes false.
 */
import { androidPosHost } from '../../shell/android-host';
import { tr } from '../../shell/texts/language';
import type { POSBridgeError } from '../android/pos-bridge-error';
import type { AppUpdateStatus } from '../bridge-records';
import { nativeAppUpdate } from './app-update-state';
import { renderNativeAppUpdateStatus } from './app-update-views';
import type { RefreshRun } from './refresh-run';
import type { RefreshProgress } from './refresh-sync';

export const CHECK_UNFINISHED = 'The update check could not finish. Your current POS is still open. Try again.';

/**
 * Five and a half minutes, which has to cover the download as well as the check.
 */
const GIVE_UP_AFTER_MS = 330_000;
const ASK_AGAIN_AFTER_MS = 750;
const NO_UPDATER = ['BRIDGE_UNAVAILABLE', 'UNKNOWN_ACTION'];

/** Has the app look for a newer version of itself, and waits until it knows; null for an app without an updater. */
export async function checkPosRefreshApk(
  checkCurrent: RefreshRun['checkCurrent'],
  progress: RefreshProgress,
): Promise<AppUpdateStatus | null> {
  if (!androidPosHost() || !globalThis.POSBridge) return null;
  try {
    // The await is needed: without it a rejection would pass the catch below by, and an app
    // without an updater would fail the refresh.
    return await followCheck(globalThis.POSBridge, checkCurrent, progress);
  } catch (failure) {
    if (NO_UPDATER.includes((failure as POSBridgeError).code)) return null;
    throw failure;
  }
}

async function followCheck(
  bridge: NonNullable<typeof globalThis.POSBridge>,
  checkCurrent: RefreshRun['checkCurrent'],
  progress: RefreshProgress,
): Promise<AppUpdateStatus> {
  // Must be read before the check starts, or the new check's own time could become the one to
  // beat.
  const { lastCheckTime: previousCheck = 0 } = await bridge.getAppUpdateStatus();
  let status = await bridge.checkAppUpdate();
  const deadline = Date.now() + GIVE_UP_AFTER_MS;
  let started = false;
  while (Date.now() < deadline) {
    checkCurrent();
    const busy = isBusy(status);
    if (!busy && isAnswer(status, previousCheck, started)) return status;
    // Remembered across rounds, for an app that gives no check time: having been busy once shows
    // that this check did run.
    started ||= busy;
    const { state: stage, bytes = 0, downloadedBytes = 0 } = status;
    // A size of 0 would make the division meaningless. Half a download gives 60 + floor(30 × 0.5)
    // = 75, and the cap keeps the figure at 90 or below.
    if (stage === 'downloading' && bytes > 0)
      progress('Downloading app update…', 60 + Math.floor(30 * Math.min(1, downloadedBytes / bytes)));
    await new Promise(done => setTimeout(done, ASK_AGAIN_AFTER_MS));
    status = await bridge.getAppUpdateStatus();
  }
  throw new Error(tr(CHECK_UNFINISHED));
}

function isBusy({ checking, state: stage = '' }: AppUpdateStatus): boolean {
  return !!checking || ['checking', 'downloading'].includes(stage);
}

/** Whether the status tells of this check and not of an earlier one. */
function isAnswer(status: AppUpdateStatus, previousCheck: number, started: boolean): boolean {
  const { state: stage = '', lastCheckTime, ready } = status;
  if (['installing', 'confirmation-required'].includes(stage)) return true;
  // With times to compare, they alone decide: after a previous 5, another 5 is the old result,
  // even when it says ready.
  if (lastCheckTime !== undefined) return lastCheckTime > previousCheck;
  return started || ready === true || stage === 'up-to-date';
}

/** After a data update the app looks for updates as well; false when it can't. */
export async function checkApkForDataRefresh(): Promise<boolean> {
  if (!androidPosHost() || !globalThis.POSBridge) return false;
  try {
    nativeAppUpdate.state = await globalThis.POSBridge.checkAppUpdate();
    nativeAppUpdate.supported = true;
    await globalThis.POSBridge.configureAppUpdates(true);
    renderNativeAppUpdateStatus();
    return true;
  } catch {
    return false;
  }
}
