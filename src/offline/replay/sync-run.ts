import type { ReplayResult } from '../../shared/records';
import { state } from '../../shell/state';
import { paintOfflineStatus } from '../status/offline-status-markup';
import { readRefusals } from '../status/refused-work';

/** Sends saved work, one run at a time: whoever asks meanwhile waits for the same. */
export function runSync(send: () => Promise<ReplayResult>): Promise<ReplayResult> {
  const { offlineMode } = state;
  offlineMode.syncPromise ??= begin(send).finally(() => {
    Object.assign(offlineMode, { syncing: false, syncPromise: null });
    paintOfflineStatus();
    void readRefusals();
  });
  return offlineMode.syncPromise;
}

function begin(send: () => Promise<ReplayResult>): Promise<ReplayResult> {
  state.offlineMode.syncing = true;
  paintOfflineStatus();
  return send();
}
