import { jsonInSteps, type ReadyJson } from '../../shared/ready-json';
import type { OfflineModeStatus, OfflineSnapshot } from '../../shared/records';
import { page, state } from '../../shell/state';
import { localFirstSupported } from '../device-support';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';

interface SavedCopy {
  snapshot?: OfflineSnapshot | null;
  status?: OfflineModeStatus | null;
}

/** A copy that shares nothing with the value; what JSON can't carry is left out. */
export function offlineClone<Value>(value: Value): Value {
  return value === undefined ? value : JSON.parse(JSON.stringify(value));
}

/** The copy of the outlet that the device keeps. */
export async function readDeviceSnapshot(): Promise<SavedCopy> {
  if (!localFirstSupported()) return globalThis.POSBridge!.getOfflineSnapshot();
  const snapshot = await globalThis.KuvoLocalPos!.read(globalThis.POSBridge!);
  return { snapshot: snapshot && withOwnViews(snapshot), status: state.offlineMode.status };
}

/**
 * A copy from the main register has the views of whoever works there. What they say of the outlet holds here too: without its
 * offers, guests would be told another price.
 */
function withOwnViews(snapshot: OfflineSnapshot): OfflineSnapshot {
  const { boot, storeId, posData } = snapshot;
  const binding = offlineSnapshotBinding(boot, storeId);
  const { binding: theirs, ...views } = posData?.offlineViews ?? {};
  const isSameOutlet = !!theirs && offlineBindingsMatch({ ...theirs, userId: binding.userId }, binding);
  if (!isSameOutlet || offlineBindingsMatch(theirs, binding)) return snapshot;
  const { savedAt, promotions, promotionsLoaded, birthdayBenefit, memberPrograms, receiptProfile, branding } = views;
  const ofOutlet = { savedAt, promotions, promotionsLoaded, birthdayBenefit, memberPrograms, receiptProfile, branding };
  return { ...snapshot, posData: { ...posData, offlineViews: { binding, ...ofOutlet } } };
}

/** The copy as text, for whoever saves it twice. */
type Written = Promise<ReadyJson>;

/** Answers the device's new status, alone or as `status`. */
export async function writeDeviceSnapshot(snapshot: OfflineSnapshot, written?: Written): Promise<object> {
  if (localFirstSupported()) return globalThis.KuvoLocalPos!.save(globalThis.POSBridge!, snapshot);
  return globalThis.POSBridge!.saveOfflineSnapshot(await (written ?? jsonInSteps(snapshot)));
}

/** Saves the session that the app reopens at its next start. */
export async function saveDeviceSession(snapshot: OfflineSnapshot, written?: Written): Promise<object> {
  if (localFirstSupported()) return globalThis.POSBridge!.savePosSession(withoutRegisterData(snapshot));
  return globalThis.POSBridge!.savePosSession(await (written ?? jsonInSteps(snapshot)));
}

/** The device's database has the rest. */
function withoutRegisterData(snapshot: OfflineSnapshot): OfflineSnapshot {
  const { cashierProfile } = snapshot.posData;
  return { ...snapshot, posData: { items: [], cashierProfile } as unknown as OfflineSnapshot['posData'] };
}

/** A copy without the saved views of another outlet or user. It shares the rest: the catalog is long. */
export function sanitizeOfflineSnapshot<Snapshot extends OfflineSnapshot | null | undefined>(
  snapshot: Snapshot,
): Snapshot {
  if (!snapshot?.posData) return snapshot;
  const { offlineViews, ...posData } = snapshot.posData;
  const foreign = !offlineBindingsMatch(offlineViews?.binding, offlineSnapshotBinding(snapshot.boot, snapshot.storeId));
  return { ...snapshot, posData: foreign ? posData : { ...posData, offlineViews } };
}

/** Runs one write of the saved copy after the other, whatever becomes of those before. */
export function queueOfflineSnapshotWrite<Result>(work: () => Promise<Result>): Promise<Result> {
  const result = page.offlineSnapshotWrites.then(work);
  page.offlineSnapshotWrites = result.catch(() => undefined);
  return result;
}
