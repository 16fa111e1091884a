import type { OfflineViews, PosData, Promotion } from '../../shared/records';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';
import { belongsHere } from './snapshot-document';

const GIVE_UP_AFTER_MS = 8000;

/**
 * Register data with the offers of now, by which the device prices bills while it is alone. What can't be had stays as it
 * was last known.
 */
export async function withServedPromotions(data: PosData): Promise<PosData> {
  const binding = offlineSnapshotBinding();
  const url = `/api/promotions?store_id=${binding.storeId}`;
  const options = { backgroundRead: true, timeoutMs: GIVE_UP_AFTER_MS };
  const reply = await api<{ data?: Promotion[] }>(url, options).catch(() => undefined);
  const promotions = reply?.data;
  if (!Array.isArray(promotions)) return data;
  const { snapshot } = state.offlineMode;
  const saved = [data.offlineViews, belongsHere(snapshot) ? snapshot.posData.offlineViews : undefined];
  const views: OfflineViews = saved.find(views => views && offlineBindingsMatch(views.binding)) ?? { binding };
  return { ...data, offlineViews: { ...views, promotions, promotionsLoaded: true } };
}
