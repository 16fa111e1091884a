import type { OfflineSnapshot } from '../../shared/records';
import { readDeviceSnapshot } from '../copy/saved-outlet-copy';

/** The number of the database's last write. */
export async function databaseWatermark(): Promise<number> {
  return (await globalThis.POSBridge!.localPosData({ action: 'watermark' })).revision;
}

/**
 * The outlet copy as the database has it now. It comes in pages, between which somebody may place an order or take a
 * payment: then it is read again, as long as `isCurrent`.
 */
export async function readSteadyCopy(isCurrent: () => boolean): Promise<OfflineSnapshot | null | undefined> {
  let watermark = await databaseWatermark();
  for (;;) {
    const { snapshot } = await readDeviceSnapshot();
    const now = await databaseWatermark();
    if (now === watermark || !isCurrent()) return snapshot;
    watermark = now;
  }
}
