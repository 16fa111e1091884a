import type { LocalRevision } from '../../shared/records';
import type { ReplyTo, SentTo } from '../../shared/requests/service';
import { api } from '../../shell/request/request';
import { state } from '../../shell/state';
import { readService } from './read-pool';

const GIVE_UP_AFTER_MS = 8000;

/** Where the service's records of the outlet stand. */
export function readServiceRevision(storeId: number): Promise<LocalRevision> {
  return readService<ReplyTo<'GET /api/pos/local-revision'>['data']>(`/api/pos/local-revision?store_id=${storeId}`);
}

/** Notes how far the device's database has caught up, there and at the service. */
export async function acknowledgeLocalRevision(revision: LocalRevision): Promise<void> {
  const { offlineMode, storeId } = state;
  if (Number(offlineMode.status?.localRevisions) !== 1) return;
  await globalThis.POSBridge!.localPosData({ action: 'remote-revision', value: revision });
  offlineMode.remoteRevision = { ...revision };
  const news: SentTo<'POST /api/pos/local-ack'> = {
    store_id: Number(storeId),
    device_id: offlineMode.status?.deviceId,
    revision,
  };
  const body = JSON.stringify(news);
  // The service only keeps it for its own overview.
  api('/api/pos/local-ack', { method: 'POST', body, offlineReplay: true, timeoutMs: GIVE_UP_AFTER_MS }).catch(() => {});
}
