import type { OfflineSnapshot } from '../../shared/records';
import { readDeviceSnapshot } from '../copy/saved-outlet-copy';

/** The number of the database's last write. */
export async function databaseWatermark(): Promise<number> {
  return (await globalThis.POSBridge!.localPosData({ action: 'watermark' })).revision;
}

/**
 * What the database has now. It comes in pages, between which somebody may place an order or take a payment: then it is
 * read again, as long as `isCurrent`.
 */
export async function readSteadily<Result>(read: () => Promise<Result>, isCurrent: () => boolean): Promise<Result> {
  let watermark = await databaseWatermark();
  for (;;) {
    const result = await read();
    const now = await databaseWatermark();
    if (now === watermark || !isCurrent()) return result;
    watermark = now;
  }
}

export function readSteadyCopy(isCurrent: () => boolean): Promise<OfflineSnapshot | null | undefined> {
  return readSteadily(async () => (await readDeviceSnapshot()).snapshot, isCurrent);
}
