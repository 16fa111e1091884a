/*
 * Puts the functions that save, read, split and patch the outlet copy into one frozen object on
 * globalThis, so that code can reach them without importing them. Until this has run,
 * localFirstSupported answers false, and the register doesn't work from its database.
 */
import type { POSBridge } from '../../bridge/android/pos-bridge';
import type { MutationQueue, OrderQueue, QueuePage } from '../../bridge/bridge-records';
import { applyLocalChanges } from '../../shared/local-changes';
import { acknowledgedOrder, acknowledgements } from './acknowledged-order';
import { captureChange, changesSince, rollbackChange } from './change-capture';
import { splitCopy } from './copy-sections';
import { expectedTotals } from './expected-totals';
import { readCopy, saveCopy } from './saved-copy';
import { syncOperation } from './sync-operation';

const localPos = Object.freeze({
  save: saveCopy,
  read: readCopy,
  split: splitCopy,
  apply: applyLocalChanges,
  capture: captureChange,
  changes: changesSince,
  rollback: rollbackChange,
  // Both queues are read through one call; the page goes on unchanged, and is undefined when the
  // caller names none.
  queuePage: (bridge: POSBridge, kind: 'order' | 'mutation', page?: QueuePage): Promise<OrderQueue | MutationQueue> =>
    kind === 'order' ? bridge.getOfflineOrders(page) : bridge.getOfflineMutations(page),
  totals: expectedTotals,
  prepare: syncOperation,
  acknowledgements,
  acknowledgedOrder,
});
globalThis.KuvoLocalPos = localPos;

declare global {
  /** The device's register database, as the saved copy of the outlet. */
  var KuvoLocalPos: typeof localPos | undefined;
}
