import type { PosData } from '../shared/records';
import { api } from '../shell/request/request';
import { state } from '../shell/state';
import { offlineSnapshotBinding } from './copy/snapshot-binding';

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
