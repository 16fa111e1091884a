import type { PosData } from '../../shared/records';
import { noteContext } from '../../shell/late-replies';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { afterPosPaint } from './after-paint';
import { readPosData } from './pos-data-reads';

/** The register's data of the current outlet: from the service, and from the saved copy while that is away. */
export async function posData(force = false): Promise<PosData> {
  if (state.offlineMode.active || offline.localFirstEnabled()) return offline.offlinePosData();
  const stillHere = noteContext();
  const data = await readPosData(force);
  // Part of it came from the saved copy, which has more: what waits on the device.
  if (state.offlineMode.active) return offline.offlinePosData();
  const save = () =>
    offline.persistOfflineSnapshot(data).catch(failure => {
      state.offlineMode.lastError = (failure as Error).message;
    });
  if (stillHere()) afterPosPaint(() => void save());
  return data;
}
