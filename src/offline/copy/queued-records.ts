import type { OfflineSnapshot, StoredMutation } from '../../shared/records';
import { ruledWrite } from '../changes/change-rules';
import { offlineLocalId } from '../device-ids';

/**
 * A saved copy with the queued changes of other records than bills that were made after it. The app may have stopped
 * in between, and whoever doesn't see a booking books again.
 */
export function withQueuedRecords(snapshot: OfflineSnapshot, queued: readonly StoredMutation[]): OfflineSnapshot {
  const data = { ...snapshot.posData };
  for (const { request, mutationId, capturedAt, optimistic } of queued) {
    const write = ruledWrite(request.method, request.path);
    if (!write || write.rule.touches.includes('data.orders') || capturedAt <= snapshot.savedAt) continue;
    const { id: madeId } = (optimistic?.data ?? {}) as { id?: number };
    const localId = madeId ?? offlineLocalId(capturedAt);
    const change = { data, id: write.id, body: request.body, capturedAt, mutationId, localId };
    try {
      write.rule.apply({ ...change, edit: record => record });
    } catch {
      // It was right when it was made; the copy no longer fits it.
    }
  }
  return { ...snapshot, posData: data };
}
