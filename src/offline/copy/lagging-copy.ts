import type { PosData } from '../../shared/records';
import { toast } from '../../shell/dialogs/notices';
import { noteSilentFailure } from '../../shell/silent-failures';
import { page, state } from '../../shell/state';
import { queueMutationSave } from '../changes/save-queue';
import { offlineData } from '../offline-data';
import { keepCopy, noteCopyLags } from '../offline-mode';
import { persistCurrentOfflineSnapshot } from './outlet-copy-writer';
import { offlineSnapshotDocument } from './snapshot-document';

/*
 * The app takes the copy only whole, in one message, and no press is answered while a large outlet's megabytes are handed
 * over. Such a copy follows its changes in a lull. Until then the device's queue has them, and a start makes them again.
 */

/** In products, about three megabytes; a bill is as long as six of them. */
const LONG_COPY = 6000;
const BILL = 6;
const LULL_MS = 15_000;

let lull: ReturnType<typeof setTimeout> | undefined;

/** Brings the device's copy up to a change that its queue has taken; false when that failed, and the cashier was told. */
export async function followChange(): Promise<boolean> {
  const data = offlineData();
  if (!data || !isLong(data)) return withWarning(writeCopy());
  keepCopy(offlineSnapshotDocument(data));
  noteCopyLags(true);
  awaitLull();
  return true;
}

function isLong({ items = [], orders = [] }: PosData): boolean {
  return items.length + BILL * orders.length > LONG_COPY;
}

function awaitLull(): void {
  const { registerLastActivity } = page;
  clearTimeout(lull);
  lull = setTimeout(() => {
    if (!state.offlineMode.copyLags) return;
    if (page.registerLastActivity !== registerLastActivity) awaitLull();
    else void withWarning(catchUpCopy());
  }, LULL_MS);
}

/** The queue forgets what the service has; a register that must stay offline then finds it in its copy. */
export function keepInCopy(): Promise<void> {
  return catchUpCopy().catch(noteSilentFailure);
}

/** Writes the copy now, between two changes: one that was made meanwhile would stand in it and be made again. */
function catchUpCopy(): Promise<void> {
  return queueMutationSave(writeCopy);
}

async function writeCopy(): Promise<void> {
  noteCopyLags(true);
  await persistCurrentOfflineSnapshot();
  noteCopyLags(false);
}

async function withWarning(write: Promise<void>): Promise<boolean> {
  try {
    await write;
    return true;
  } catch (failure) {
    noteSilentFailure(failure, 'Offline snapshot could not be refreshed.');
    toast(
      'The action is queued safely, but the saved view could not be refreshed. Keep this POS open until synchronization completes.',
      'error',
    );
    return false;
  }
}
