import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import type { BridgeCapabilities } from '../bridge-records';
import { nativeAppInstallerNeedsAttention, nativeAppUpdate, nativeAppUpdateRecoveryNeeded } from './app-update-state';
import { renderNativeAppUpdateStatus } from './app-update-views';
import { nativeAppUpdateIdle, reportSafety } from './install-safety';
import { continueNativeAppUpdate } from './requested-install';

const PROMPT_AGAIN_AFTER_MS = 900_000;
const REPAIR_AGAIN_AFTER_MS = 60_000;
const AUTOMATIC_UPDATES_KEY = 'kuvo.owner.hands-free-app-updates.20261120';

/** Takes over what the app said about itself when it started. */
export async function startAppUpdates(capabilities: BridgeCapabilities | null): Promise<void> {
  nativeAppUpdate.state = capabilities?.appUpdate ?? null;
  nativeAppUpdate.supported = !!capabilities?.appUpdate;
  if (nativeAppUpdate.supported) await enableOwnerAutomaticAppUpdates();
  else await initializeLegacyAppUpdates();
  await refreshNativeAppUpdate();
}

/** Older apps don't mention their updater; those that have one answer all the same. */
export async function initializeLegacyAppUpdates(): Promise<void> {
  const bridge = globalThis.POSBridge;
  if (!bridge?.isAvailable && !bridge?.appUpdateAvailable) return;
  try {
    nativeAppUpdate.state = await bridge.getAppUpdateStatus();
    nativeAppUpdate.supported = true;
    await enableOwnerAutomaticAppUpdates();
    await refreshNativeAppUpdate();
  } catch {
    // This app has no updater.
  }
}

/** Has the app keep itself up to date. Only once: whoever switches that off means it. */
async function enableOwnerAutomaticAppUpdates(): Promise<void> {
  try {
    if (localStorage.getItem(AUTOMATIC_UPDATES_KEY) === 'enabled') return;
    await globalThis.POSBridge!.setAppUpdateSafety(false);
    nativeAppUpdate.state = await globalThis.POSBridge!.configureAppUpdates(true);
    localStorage.setItem(AUTOMATIC_UPDATES_KEY, 'enabled');
  } catch {
    // The next start tries again.
  }
}

/** Sees how the update stands, and moves it on. What fails is tried again at the next check. */
export async function refreshNativeAppUpdate(): Promise<void> {
  if (!nativeAppUpdate.supported || state.posRefreshing) return;
  try {
    nativeAppUpdate.state = await globalThis.POSBridge!.getAppUpdateStatus();
    renderNativeAppUpdateStatus();
    if (nativeAppUpdate.request) {
      await continueNativeAppUpdate();
      return;
    }
    await checkBlockedZazaVevoUpdate();
    const { ready, automaticUpdates } = nativeAppUpdate.state;
    if (ready && automaticUpdates && offline.sendableCount() > 0) void offline.checkForSavedOrderSync();
    const reply = await reportSafety();
    if (reply) nativeAppUpdate.state = reply;
    await automaticNativeUpdatePrompt();
  } catch {
    // The app is busy or gone.
  }
}

/** When each prompt was last opened, by version and kind. */
const prompts = new Map<string, number>();
let prompting = false;

/** Opens Android's question again for an update that waits for an answer, while nobody needs the register. */
async function automaticNativeUpdatePrompt(status = nativeAppUpdate.state): Promise<void> {
  if (!status || prompting || !asksSomebody(status) || !nativeAppUpdateIdle()) return;
  const kind = status.state === 'confirmation-required' ? 'confirmation' : 'permission';
  const key = `${status.availableVersionCode}:${kind}`;
  const last = prompts.get(key);
  if (last !== undefined && Date.now() - last < PROMPT_AGAIN_AFTER_MS) return;
  prompts.set(key, Date.now());
  prompting = true;
  try {
    nativeAppUpdate.state = await globalThis.POSBridge!.installAppUpdate();
    renderNativeAppUpdateStatus();
  } catch {
    // It comes again later.
  } finally {
    prompting = false;
  }
}

function asksSomebody(status: NonNullable<typeof nativeAppUpdate.state>): boolean {
  const { handlesAutomaticInstallPrompts, automaticUpdates, ready, checking, canRequestInstall } = status;
  const putOff = status.deferredUntilNextStart || Number(status.deferredUntil) > Date.now();
  const wanted = !handlesAutomaticInstallPrompts && automaticUpdates && ready && !checking && !putOff;
  const waitsForPerson = status.state === 'confirmation-required' || canRequestInstall === false;
  return !!wanted && waitsForPerson && !nativeAppInstallerNeedsAttention(status);
}

const repair = { checkedAt: 0, checking: false };

/** A register that lost its main one gets the app that finds it again. */
export async function checkBlockedZazaVevoUpdate(): Promise<void> {
  const status = nativeAppUpdate.state;
  if (!nativeAppUpdate.supported || !status || status.checking || repair.checking) return;
  if (!nativeAppUpdateRecoveryNeeded() || Date.now() - repair.checkedAt < REPAIR_AGAIN_AFTER_MS) return;
  repair.checkedAt = Date.now();
  repair.checking = true;
  try {
    if (!status.automaticUpdates) nativeAppUpdate.state = await globalThis.POSBridge!.configureAppUpdates(true);
    if (!status.ready) nativeAppUpdate.state = await globalThis.POSBridge!.checkAppUpdate();
    renderNativeAppUpdateStatus();
  } catch {
    // The next check tries again.
  } finally {
    repair.checking = false;
  }
}
