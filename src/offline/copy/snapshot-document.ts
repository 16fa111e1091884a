import type { OfflineSnapshot, PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { trustedClockNow } from '../trusted-clock';
import { offlineClone } from './saved-outlet-copy';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';

/**
 * The copy of the outlet as the device shall keep it, for the current user. It shares its rows with the register
 * data: a copy of them all would hold up the register after each change.
 */
export function offlineSnapshotDocument(data: PosData): OfflineSnapshot {
  const { snapshot } = state.offlineMode;
  const { offlineViews, ...posData }: PosData = data;
  const views = [offlineViews, belongsHere(snapshot) && snapshot.posData.offlineViews].find(
    saved => saved && offlineBindingsMatch(saved.binding),
  );
  return {
    schema: 1,
    ...(snapshot?.localPricingProtocol && { localPricingProtocol: 1 }),
    binding: offlineSnapshotBinding(),
    savedAt: Date.now(),
    changedUntil: Math.floor(trustedClockNow()),
    storeId: Number(state.storeId),
    boot: offlineClone(state.boot!),
    posData: views ? { ...posData, offlineViews: views } : posData,
  };
}

/** Whether a copy was made for the current user and outlet: its own session decides, not what is written on it. */
export function belongsHere(snapshot: OfflineSnapshot | null | undefined): snapshot is OfflineSnapshot {
  return !!snapshot && offlineBindingsMatch(offlineSnapshotBinding(snapshot.boot, snapshot.storeId));
}
