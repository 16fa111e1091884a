/*
 * Plays the app's updater on three stored records: the status, the version on offer and whether
 * Android refuses. A check copies the offer into the status; an install turns it into the
 * installed version, clears the offer and reloads the register. Status writes go through one
 * helper, which also sends the new status to the connected pages.
 */
import type { AppUpdateStatus } from '../../../../src/bridge/bridge-records';
import { deviceRecord } from '../../device-record';
import { reloadRegister, sendEvent } from '../connected-pages';

/** The app's updater. The tray offers it a newer version, and may have Android refuse it. */
export const appUpdate = deviceRecord<AppUpdateStatus>('app-update', {
  installedVersion: '1.9.0',
  installedVersionCode: 190,
  channel: 'release',
  state: 'up-to-date',
  checking: false,
  ready: false,
  automaticUpdates: false,
  canRequestInstall: true,
  supportsDeferral: true,
  browserInstallAvailable: true,
  lastError: '',
  lastCheckTime: 0,
});
/** A version that the next check finds. */
export const offeredVersion = deviceRecord<{ version: string; code: number } | null>('offered-version', null);
/** Android's installer stops every update. */
export const updateRefused = deviceRecord('update-refused', false);

async function change(next: (status: AppUpdateStatus) => AppUpdateStatus): Promise<AppUpdateStatus> {
  await appUpdate.change(next);
  // Read back after the write, so that the pages and the caller get the status as it is stored.
  const status = await appUpdate.read();
  sendEvent('app-update-status', status);
  return status;
}

async function check(): Promise<AppUpdateStatus> {
  const offered = await offeredVersion.read();
  // Without an offer the available version becomes undefined, which wipes one that an earlier
  // check had found.
  return change(status => ({
    ...status,
    state: offered ? 'ready' : 'up-to-date',
    ready: Boolean(offered),
    availableVersion: offered?.version,
    availableVersionCode: offered?.code,
    lastCheckTime: Date.now(),
  }));
}

/** The app looks for updates by itself, too. */
export function followOffers(): void {
  offeredVersion.follow(() => void check());
}

/** The app starts anew with its new version, and the page with it. */
async function install({ useBrowser = false } = {}): Promise<AppUpdateStatus> {
  // A refusal leaves the ready version in place, so it can be tried again, and an install through
  // the browser goes round it.
  if ((await updateRefused.read()) && !useBrowser)
    return change(status => ({
      ...status,
      installerNeedsAttention: true,
      lastError: 'INSTALL_FAILED_ABORTED: Android stopped the update.',
    }));
  // The available version is taken out of the rest, so it doesn't survive the install. With 2.0.0
  // and code 200 on offer, 1.9.0 and 190 give way to them; with nothing on offer the installed
  // version stays.
  const installed = await change(({ availableVersion, availableVersionCode, ...status }) => ({
    ...status,
    installedVersion: availableVersion ?? status.installedVersion,
    installedVersionCode: availableVersionCode ?? status.installedVersionCode,
    installerNeedsAttention: false,
    lastError: '',
    state: 'up-to-date',
    ready: false,
  }));
  // Left standing, the offer would make the next check announce the version just installed.
  await offeredVersion.change(() => null);
  reloadRegister();
  return installed;
}

export const appUpdates = {
  getAppUpdateStatus: appUpdate.read,
  checkAppUpdate: check,
  installAppUpdate: install,
  deferAppUpdate: () => change(status => ({ ...status, deferredUntilNextStart: true })),
  configureAppUpdates: ({ automatic }: { automatic: boolean }) =>
    change(status => ({ ...status, automaticUpdates: automatic })),
  async setAppUpdateSafety({ safe }: { safe: boolean }) {
    const { automaticUpdates, ready, installerNeedsAttention } = await appUpdate.read();
    // A failed install sets installerNeedsAttention, which keeps this from trying again by itself
    // at each safe moment.
    return safe && automaticUpdates && ready && !installerNeedsAttention ? install() : appUpdate.read();
  },
};
