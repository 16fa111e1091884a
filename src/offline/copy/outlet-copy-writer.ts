import { jsonInSteps } from '../../shared/ready-json';
import type { PosData } from '../../shared/records';
import { noteContext, noteOwner } from '../../shell/late-replies';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { localFirstAllowed, localFirstEnabled, localFirstSupported, offlineBridgeAvailable } from '../device-support';
import { provisionLocalRegister } from '../local-register/provisioning';
import { offlineData } from '../offline-data';
import { keepCopy } from '../offline-mode';
import { mayKeepCopy, refreshOfflineModeStatus, statusIn, takeStatus } from '../status/offline-status';
import { paintOfflineStatus } from '../status/offline-status-markup';
import { withServedBills } from './newest-bills';
import {
  queueOfflineSnapshotWrite,
  readDeviceSnapshot,
  sanitizeOfflineSnapshot,
  saveDeviceSession,
  writeDeviceSnapshot,
} from './saved-outlet-copy';
import { forgetServedBills } from './served-bills';
import { withServedPromotions } from './served-promotions';
import { renewServedShift, withServedShift } from './served-shift';
import { belongsHere, offlineSnapshotDocument } from './snapshot-document';

/**
 * Saves what the register has loaded, at `readAt`: the session for the next start and, where the device and the outlet allow
 * offline work, the copy of the outlet. False when no copy was written.
 */
export async function persistOfflineSnapshot(data: PosData, readAt = Date.now()): Promise<boolean> {
  if (localFirstEnabled()) return true;
  page.pendingOfflineSnapshot = null;
  if (!offlineBridgeAvailable() || state.offlineMode.active || state.boot?.session.offline_allowed === false)
    return false;
  if (data.screenDataOnly || data.reservationsScreenOnly) return false;
  if (localFirstSupported() && localFirstAllowed(data.cashierProfile)) return provisionLocalRegister(data);

  const sameContext = noteContext();
  const isCurrent = () => sameContext() && !state.offlineMode.active;
  return queueOfflineSnapshotWrite(() => saveLoaded(data, readAt, isCurrent));
}

async function saveLoaded(data: PosData, readAt: number, isCurrent: () => boolean): Promise<boolean> {
  if (!isCurrent()) return false;
  if (!data.ordersScreenOnly) await saveSession(data);
  if (!isCurrent()) return false;
  const status = await refreshOfflineModeStatus(true);
  if (!isCurrent()) return false;

  if (!allowsOfflineWork(data)) {
    if (status.enabled) await switchOffOnDevice(isCurrent);
    return false;
  }
  if (!mayKeepCopy(status)) return false;
  if (data.catalogComplete === false || data.ordersComplete === false) return false;

  if (!state.offlineMode.snapshot && status.snapshotAvailable) await findSavedCopy(isCurrent);
  if (!isCurrent()) return false;
  const known = data.membersComplete === false ? withSavedMembers(data) : data;
  if (!known) return false;
  // Its answer counts whenever it comes: in a rush, each moment more has the copy made anew.
  renewServedShift().catch(noteSilentFailure);
  const complete = await withServedPromotions(known);
  if (!isCurrent()) return false;
  const document = offlineSnapshotDocument(withServedShift(withServedBills(complete, readAt)));
  const sameOwner = noteOwner();
  const reply = await writeDeviceSnapshot(document);
  forgetServedBills(document);
  // Whatever has changed meanwhile, the device has this copy now; a data update has to know of it.
  if (sameOwner() && !state.offlineMode.active) {
    takeStatus(statusIn(reply));
    keepCopy(document);
  }
  return true;
}

function allowsOfflineWork({ cashierProfile }: PosData): boolean {
  return cashierProfile?.behavior?.offline_mode_allowed === true;
}

async function saveSession(data: PosData): Promise<void> {
  if (!('savePosSession' in globalThis.POSBridge!)) return;
  try {
    await saveDeviceSession(offlineSnapshotDocument(data));
  } catch (failure) {
    // Older apps keep no session.
    if ((failure as { code?: string }).code !== 'UNKNOWN_ACTION') throw failure;
  }
}

async function switchOffOnDevice(isCurrent: () => boolean): Promise<void> {
  const reply = await globalThis.POSBridge!.configureOfflineMode({ enabled: false });
  if (!isCurrent()) return;
  takeStatus(statusIn(reply));
  noteSilentFailure(null, 'Offline ordering was disabled because the outlet permission is off.');
}

/** Its members and views fill in what this load left out. */
async function findSavedCopy(isCurrent: () => boolean): Promise<void> {
  try {
    const { snapshot } = await readDeviceSnapshot();
    if (isCurrent() && belongsHere(snapshot)) keepCopy(sanitizeOfflineSnapshot(snapshot));
  } catch {
    // The new copy then has only what was loaded.
  }
}

function withSavedMembers(data: PosData): PosData | undefined {
  const { snapshot } = state.offlineMode;
  if (!belongsHere(snapshot)) return undefined;
  const { members, membersComplete } = snapshot.posData;
  if (membersComplete === false || !Array.isArray(members)) return undefined;
  return { ...data, members, membersComplete: true };
}

/** While the register works without the service: saves its data again after a change. False when nothing was saved. */
export async function persistCurrentOfflineSnapshot(): Promise<boolean> {
  if (localFirstEnabled()) return true;
  const sameOwner = noteOwner();
  const dataInUse = () => (sameOwner() && state.offlineMode.active ? offlineData() : undefined);
  const data = dataInUse();
  if (!offlineBridgeAvailable() || !data) return false;
  page.pendingOfflineSnapshot = null;
  // A view that is drawn while the device still writes has the change too, and so has the next copy.
  keepCopy(offlineSnapshotDocument(data));
  return queueOfflineSnapshotWrite(async () => {
    const newest = dataInUse();
    if (!newest) return false;
    const document = offlineSnapshotDocument(newest);
    const written = jsonInSteps(document);
    const reply = await writeDeviceSnapshot(document, written);
    forgetServedBills(document);
    if (sameOwner()) takeStatus(statusIn(reply));
    paintOfflineStatus();
    if (statusIn(reply).defaultEnabled === true && 'savePosSession' in globalThis.POSBridge!)
      await saveDeviceSession(document, written);
    return true;
  });
}
