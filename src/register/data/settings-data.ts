/*
 * Reads what the register's settings need: the cashier's profile, with product lists on request,
 * and single print settings by their address. In offline mode the profile and lists come from the
 * device at once; otherwise they are read side by side, and dropped if the register has moved on
 * meanwhile. A print setting goes through the request cache to a plain or a hedged read, and a
 * network failure there can switch the register to offline mode.
 */
import type { CashierProfile, PosData, Resource } from '../../shared/records';
import { androidPosHost } from '../../shell/android-host';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { cachedPosRequest, resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { noteData } from '../views/drawing';
import { readAndroidPosNavigation } from '../views/opening/hedged-read';
import { readProfile, takeProfile } from './cashier-profile';
import { keptReads } from './kept-reads';
import type { Read } from './view-reads';

const READ_MS = 8000;

/**
 * Each list with the right it needs: options go by the right to items.
 */
const CATALOG = {
  items: 'items',
  categories: 'categories',
  variants: 'variants',
  options: 'items',
} satisfies Partial<Record<keyof PosData, Resource>>;

/** What the register's settings are about: how it works, and the products that its print plans name. */
export type SettingsData = { cashierProfile: CashierProfile } & Partial<Pick<PosData, keyof typeof CATALOG>>;

/** Null when nobody waits for it any more. */
export async function cashierSettingsData(
  force = false,
  includeCatalog = false,
  signal: AbortSignal | null = state.posNavigationController?.signal ?? null,
): Promise<SettingsData | null> {
  if (state.offlineMode.active) return offline.offlinePosData();
  const stillHere = noteData();
  const read: Read = (url, { once: _once, ...options } = {}) => api(url, { timeoutMs: READ_MS, signal, ...options });
  // Without the right, the list is empty and costs no request. The pairs of name and rows become
  // fields of the result through Object.fromEntries.
  const list = async (name: keyof typeof CATALOG, right: Resource) => [
    name,
    can(right) ? await resource(name, force, '', read, signal) : [],
  ];
  const lists = includeCatalog
    ? Object.entries(CATALOG).map(([name, right]) => list(name as keyof typeof CATALOG, right))
    : [];
  // One failed read fails the whole: no settings come back with a list silently missing.
  const [cashierProfile, ...catalog] = await Promise.all([
    readProfile(keptReads({ force, signal }, read), !force),
    ...lists,
  ]);
  // Has to stand ahead of takeProfile, so that an answer nobody waits for isn't taken over.
  if (signal?.aborted || !stillHere() || state.offlineMode.active) return null;
  takeProfile(cashierProfile);
  return { cashierProfile, ...Object.fromEntries(catalog) };
}

export function printerSettingsData(force = false): Promise<SettingsData | null> {
  return cashierSettingsData(force, true);
}

/** Reads one of the outlet's print settings; without the network, from the device's copy where it has them. */
export function readPosPrintSettings<Reply extends object>(url: string): Promise<Reply> {
  const read = () => readSettings<Reply>(url);
  // With the write revision in the key, what was read under revision 4 doesn't answer under
  // revision 5.
  return cachedPosRequest(`pos-print-settings:${state.posWriteRevision}:${url}`, false, read, 0);
}

async function readSettings<Reply extends object>(url: string): Promise<Reply> {
  if (!androidPosHost() || state.offlineMode.active || offline.localFirstEnabled()) return api<Reply>(url);
  const sameOwner = noteOwner();
  const { posWriteRevision } = state;
  const isCurrent = () =>
    sameOwner() &&
    state.route === 'pos' &&
    state.posView === 'settings' &&
    state.posWriteRevision === posWriteRevision &&
    !state.offlineMode.active;
  try {
    return await readAndroidPosNavigation<Reply>(url, isCurrent, { timeoutMs: 8500, backupAfterMs: 4000 });
  } catch (failure) {
    // isCurrent is asked before activateOfflineMode, since it is false as soon as offline mode is
    // on.
    const cutOff = isCurrent() && offline.offlineNetworkFailure(failure) && offline.offlineBridgeAvailable();
    const saved = cutOff && (await offline.activateOfflineMode(failure)) && offline.offlineReadResponse(url);
    // Without a saved copy, the caller gets the first failure, even if offline mode is on by now.
    if (!saved) throw failure;
    return offline.offlineClone(saved as Reply);
  }
}
