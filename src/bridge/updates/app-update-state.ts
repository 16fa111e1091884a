import { androidPosHost } from '../../shell/android-host';
import { offline } from '../../subsystems';
import type { AppUpdateStatus } from '../bridge-records';

/** An installation that somebody asked for and that waits for its moment. */
interface InstallRequest {
  /** Which update it was. */
  target: string;
  userId: number | undefined;
  storeId: number | null;
  /** The last input when it was asked for. */
  lastInteraction: number;
}

/** What the page knows of the app's own updater. */
export const nativeAppUpdate = {
  /** As the app last reported it. */
  state: null as AppUpdateStatus | null,
  /** The app has an updater that this page can drive. */
  supported: false,
  /** The version code that somebody put off. */
  dismissed: 0,
  /** When somebody last touched the page. */
  lastInteraction: Date.now(),
  request: null as InstallRequest | null,
  /** The request is being carried out. */
  preparing: false,
};

/** Which update a status is about. */
export function nativeAppUpdateTarget({ availableVersionCode, availableVersion }: AppUpdateStatus): string {
  return String(availableVersionCode || availableVersion || '');
}

/** Android's installer stopped the update; somebody has to help. */
export function nativeAppInstallerNeedsAttention(status: AppUpdateStatus | null): boolean {
  if (status?.installerNeedsAttention === true) return true;
  return /INSTALL_FAILED_(ABORTED|BLOCKED)|Permission denied/i.test(status?.lastError ?? '');
}

export function nativeAppUpdateDownloadProgress({ bytes = 0, downloadedBytes = 0 }: AppUpdateStatus): string {
  const downloaded = Math.max(0, downloadedBytes);
  if (bytes > 0) return `Downloading ${Math.min(100, Math.round((100 * downloaded) / bytes))}%`;
  return `Downloading ${(downloaded / 1_048_576).toFixed(1)} MB…`;
}

const CHANNELS = ['release', 'legacy'];

/** Where the service offers the app itself; empty on an unprotected page. */
export function nativeAppUpdateDownloadLink({ channel = '' }: AppUpdateStatus): string {
  if (location.protocol !== 'https:' || !CHANNELS.includes(channel)) return '';
  return `${location.origin}/mobile-apk/${channel}/latest.apk`;
}

/** The first versions that find their main register again, by channel. */
const REPAIRED_SINCE: Partial<Record<string, number>> = { legacy: 34, release: 119 };

/** A register that can't sell without its main one has an app too old to reach it. */
export function nativeAppUpdateRecoveryNeeded(status: AppUpdateStatus | null = nativeAppUpdate.state): boolean {
  const repairedSince = REPAIRED_SINCE[status?.channel ?? ''];
  const installed = status?.installedVersionCode ?? 0;
  return (
    androidPosHost() &&
    repairedSince !== undefined &&
    installed > 0 &&
    installed < repairedSince &&
    offline.zazavevoOrderBlocked()
  );
}
