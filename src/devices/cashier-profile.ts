import type { CashierProfile } from '../shared/records';
import { cachedPosRequest } from '../shell/request/request-cache';
import { state } from '../shell/state';
import { applyPrintFooterSetting } from '../shell/texts/print-footer';

/**
 * Sets what somebody chose. It is laid over every newer copy of the profile until the service has it, so it names
 * values ("on") and not steps ("the other way"), and finds printers and plans by their id.
 */
export type ProfileChange = (profile: CashierProfile) => void;

interface UnsavedChange {
  storeId: number | null;
  userId: number | undefined;
  change: ProfileChange;
}

let unsaved: UnsavedChange[] = [];

/** Holds on this register from now on. */
export function changeProfile(change: ProfileChange): void {
  unsaved.push({ storeId: state.storeId, userId: state.boot?.user.id, change });
  if (!state.cashierProfile) return;
  change(state.cashierProfile);
  applyPrintFooterSetting(state.cashierProfile);
}

/** What this person has changed at an outlet and the service doesn't have yet. */
export function unsavedChanges(storeId: number | null = state.storeId): ProfileChange[] {
  const userId = state.boot?.user.id;
  return unsaved.filter(row => row.storeId === storeId && row.userId === userId).map(({ change }) => change);
}

export function forgetChanges(changes: readonly ProfileChange[]): void {
  unsaved = unsaved.filter(({ change }) => !changes.includes(change));
}

/** Lays over a profile what waits to be saved, so that a read never takes back what somebody has just chosen. */
export function withUnsavedSettings<Profile extends CashierProfile | null>(
  profile: Profile,
  storeId: number | null = state.storeId,
): Profile {
  if (profile) for (const change of unsavedChanges(storeId)) change(profile);
  return profile;
}

/** The outlet's registers work by this profile from now on. */
export function keepCashierProfile(read: CashierProfile, storeId: number | null = state.storeId): void {
  const profile = withUnsavedSettings(read, storeId);
  void cachedPosRequest(`cashierProfile:${storeId}`, true, async () => profile);
  if (storeId !== state.storeId) return;
  state.cashierProfile = profile;
  if (state.posData) state.posData.cashierProfile = profile;
  applyPrintFooterSetting(profile);
}
