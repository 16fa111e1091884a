import type { PosData, ReplayResult } from '../shared/records';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { offlineSnapshotBinding } from './copy/snapshot-binding';

/** Has the service vouch for this device among the outlet's registers; false when it doesn't. */
export async function authorizeLocalLan(): Promise<boolean> {
  return false;
}

/** Does what the service asked this register to do. */
export async function checkRequestedRegisterSync(): Promise<void> {}

/** Lets the outlet's registers find each other. */
export async function configurePosPeerNetwork(
  _options: { requestPermission?: boolean; discover?: boolean } = {},
): Promise<unknown> {
  return null;
}

/** Adds to the register's data what else it needs without the service: so far how its receipts look. */
export async function loadOfflineMenuSupport(
  data: PosData,
  _progress?: (done: number, total: number) => void,
  read: <Reply>(url: string) => Promise<Reply> = api,
): Promise<PosData> {
  const known = data.offlineViews;
  // Without it, the last one known will do.
  const reply = await read<{ data?: unknown }>(`/api/receipt-profile?store_id=${state.storeId}`).catch(() => undefined);
  const receiptProfile = reply?.data ?? known?.receiptProfile;
  data.offlineViews = { ...known, receiptProfile, binding: offlineSnapshotBinding(), savedAt: Date.now() };
  return data;
}

export function paintZazaVevoStatus(): void {}

/** What a register that depends on a main register sends along; fails while none vouches for it. */
export async function prepareZazaVevoRequest(_method: string, _url: string): Promise<string | undefined> {
  return undefined;
}

/** Has the work of the device's register database sent after a pause; `wake` ends the pause after a failure. */
export function queueLocalSync(_delay = 100, _options: { wake?: boolean | undefined } = {}): void {}

export async function refreshZazaVevoPresence(
  _options: { force?: boolean; visible?: boolean; reuseVerifiedConnection?: boolean } = {},
): Promise<unknown> {
  return undefined;
}

/** Sends the work of the device's register database. */
export async function syncLocalRegister(_options: { notify?: boolean } = {}): Promise<ReplayResult> {
  throw new Error('This POS cannot send its register database yet.');
}
