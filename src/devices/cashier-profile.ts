import { carryChange } from '../shared/carry-change';
import { deepCopy } from '../shared/deep-copy';
import type { CashierProfile } from '../shared/records';
import { cachedPosRequest } from '../shell/request/request-cache';
import { state } from '../shell/state';
import { applyPrintFooterSetting } from '../shell/texts/print-footer';

/**
 * Sets what somebody chose. It is laid over every newer copy of the profile until the service has it, so it names
 * values ("on") and not steps ("the other way"), and finds printers and plans by their id.
 */
export type ProfileChange = (profile: CashierProfile) => void;

/** What saves send of the profile. */
export type ProfileParts = Pick<CashierProfile, 'behavior' | 'printers' | 'print_rules'>;

export const partsOf = ({ behavior, printers, print_rules }: CashierProfile): ProfileParts => ({
  behavior,
  printers,
  print_rules,
});

/** One change, as the profile before and after it. */
interface ProfileStep {
  before: ProfileParts;
  after: ProfileParts;
}

interface UnsavedChange {
  storeId: number | null;
  userId: number | undefined;
  change: ProfileChange;
  /** What it did to this register's own profile. */
  step?: ProfileStep;
}

let unsaved: UnsavedChange[] = [];

/** Holds on this register from now on. */
export function changeProfile(change: ProfileChange): void {
  const entry: UnsavedChange = { storeId: state.storeId, userId: state.boot?.user.id, change };
  unsaved.push(entry);
  const { cashierProfile: profile } = state;
  if (!profile) return;
  const before = deepCopy(partsOf(profile));
  change(profile);
  entry.step = { before, after: deepCopy(partsOf(profile)) };
  applyPrintFooterSetting(profile);
}

/** A profile as it was before these changes: the device's own copy has them already. */
export function beforeChanges(profile: CashierProfile, changes: readonly ProfileChange[]): ProfileParts {
  const steps = unsaved.flatMap(({ change, step }) => (step && changes.includes(change) ? [step] : []));
  return steps.reduceRight((parts, { before, after }) => carryChange(after, before, parts), partsOf(profile));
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
