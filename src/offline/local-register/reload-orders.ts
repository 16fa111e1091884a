/*
 * Brings the orders or the whole copy in memory up to what the register's database holds, then has
 * the screens follow. A reload reads first and changes the state only if the owner is still the
 * same. The flag offlineMode.reloadingLan keeps two reloads from running at once.
 */
import type { OfflineSnapshot, Order } from '../../shared/records';
import { noteOwner } from '../../shell/late-replies';
import { beginCacheGeneration } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { localFirstEnabled } from '../device-support';
import { queueLocalSync } from '../local-register/sync-loop';
import { keepCopy } from '../offline-mode';
import { offlinePendingCount, refreshOfflineModeStatus } from '../status/offline-status';
import { readSteadily, readSteadyCopy } from './steady-read';
import { trimLocalWorkingOrders } from './working-orders';

const ROWS_A_PAGE = 40;

/** Reads the working orders again from the device's register database; with `catalog`, all that it has. */
export async function reloadLocalWorkingOrders({ catalog = false }: { catalog?: boolean } = {}): Promise<void> {
  const { offlineMode } = state;
  // One that runs notices what is saved meanwhile.
  if (!localFirstEnabled() || offlineMode.reloadingLan) return;
  // Set with no await after the check above, so two calls can't both get past it.
  offlineMode.reloadingLan = true;
  try {
    await reload(catalog);
  } finally {
    offlineMode.reloadingLan = false;
  }
}

async function reload(catalog: boolean): Promise<void> {
  const isCurrent = noteOwner();
  await refreshOfflineModeStatus(true);
  // Just one of the two reads runs: the full copy with catalog, otherwise the working orders
  // alone.
  const copy = catalog ? await readSteadyCopy(isCurrent) : undefined;
  const working = catalog ? undefined : await readSteadily(readWorkingOrders, isCurrent);
  // After a change of owner the rows read belong to somebody else's session and are dropped.
  if (!isCurrent()) return;
  if (copy) takeCopy(copy);
  if (working) takeOrders(working);
  // Its database may have a bill as the service calls it, too, until it knows whose it is.
  trimLocalWorkingOrders();
  if (copy) beginCacheGeneration();
  else orders.invalidatePosTransactionData();
  if (working && offlinePendingCount() > 0) queueLocalSync();
  if (state.route === 'pos') orders.refreshPosFromLiveEvent();
  orders.followBillsInHand().catch(noteSilentFailure);
}

/**
 * Reads page by page until one comes back short. With 80 orders that takes three requests, the
 * last of them empty; a reply without orders counts as empty and ends the loop.
 */
async function readWorkingOrders(): Promise<Order[]> {
  const found: Order[] = [];
  for (let offset = 0; ; offset += ROWS_A_PAGE) {
    const request = { action: 'orders' as const, offset, limit: ROWS_A_PAGE, working: true as const };
    const { orders: page = [] } = await globalThis.POSBridge!.localPosData(request);
    found.push(...page);
    if (page.length < ROWS_A_PAGE) return found;
  }
}

function takeCopy(snapshot: OfflineSnapshot): void {
  const { posData } = snapshot;
  Object.assign(state, { posData, cashierProfile: posData.cashierProfile });
  keepCopy(snapshot);
}

function takeOrders(working: Order[]): void {
  // The register's data and the kept snapshot get the same array, so a later change to it in place
  // shows in both.
  for (const data of [state.posData, state.offlineMode.snapshot?.posData]) if (data) data.orders = working;
}
