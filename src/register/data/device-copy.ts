/*
 * Decides when the data of a finished load goes into the device's offline copy, and completes that
 * data first where the load left something out. Late combos and extras are read after the next
 * paint and written into the same record that the register shows. Each step after an await asks
 * `isKept` again, since the record may have been replaced by then. A failure to save is noted and
 * doesn't stop the register.
 */
import type { PosData } from '../../shared/records';
import { resource } from '../../shell/request/request-cache';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { refreshPosProductGrid } from '../catalog/products/product-grid';
import { afterPosPaint } from '../views/after-paint';
import { scheduleOfflineSnapshot } from '../views/opening/offline-copy-preparation';
import { allOf } from './all-of';
import { posComboCatalog } from './combo-details';
import type { FloorReads } from './floor-reads';
import { allowsOfflineWork, type Load, mayWorkOffline } from './load';
import { extraReads } from './view-extras';

/** Has the device keep what was loaded. What the opening view could do without is read first, after it is drawn. */
export async function handToDeviceCopy(load: Load, floor: FloorReads, data: PosData): Promise<void> {
  const allowed = allowsOfflineWork(data.cashierProfile);
  if (load.ordersView && allowed) return;
  // Attendance, reservations and the guest QR settings are still to be read when the catalog went
  // first and this register may work offline.
  const extrasLeft = load.catalogFirst && mayWorkOffline() && allowed;
  // Adding to a record that is no longer `state.posData` would change nothing on the screen, and a
  // register that went offline has its own data.
  const isKept = () =>
    load.isOpening() && state.posData === data && !state.offlineMode.active && !offline.localFirstEnabled();

  if (load.combosLater) {
    if (!allowed) await saveCopy(data);
    // The combos come before the extras and the copy, because they decide `catalogComplete`,
    // without which no copy is scheduled here.
    afterPaint(isKept, async () => {
      await addCombos(load, floor, data, isKept);
      if (extrasLeft && isKept()) await addExtras(load, floor, data, isKept);
      if (isKept() && data.catalogComplete && allowed) scheduleOfflineSnapshot(data);
    });
    return;
  }
  // A forced load with a complete catalog waits until the copy is written; other allowed loads
  // only schedule it.
  const wholeDownload = load.force && data.catalogComplete && !(load.opensView && offline.localFirstSupported());
  if (!allowed || wholeDownload) await saveCopy(data);
  else if (extrasLeft)
    afterPaint(isKept, async () => {
      await addExtras(load, floor, data, isKept);
      if (isKept()) scheduleOfflineSnapshot(data);
    });
  else scheduleOfflineSnapshot(data);
}

/** Selling goes on when the device can't keep its copy. */
export async function saveCopy(data: PosData, isCurrent: () => boolean = () => true): Promise<void> {
  try {
    await offline.persistOfflineSnapshot(data);
  } catch (failure) {
    // The default `isCurrent` is always true, so a caller that passes none has every failure
    // noted.
    if (isCurrent()) noteSilentFailure(failure);
  }
}

/**
 * Nobody awaits this work, so its failure must be caught here; it is noted only while the record
 * still counts.
 */
function afterPaint(isKept: () => boolean, work: () => Promise<void>): void {
  afterPosPaint(() => {
    if (!isKept()) return;
    work().catch(failure => {
      if (isKept()) noteSilentFailure(failure);
    });
  });
}

async function addCombos(load: Load, { read }: FloorReads, data: PosData, isKept: () => boolean): Promise<void> {
  const combos = await posComboCatalog(await resource('combos', false, '', read, load.signal), false);
  if (!isKept()) return;
  data.combos = combos;
  // A single pending combo keeps the catalog incomplete, and the caller then schedules no copy.
  data.catalogComplete = !combos.some(combo => combo.details_pending);
  refreshPosProductGrid();
}

async function addExtras(load: Load, { read }: FloorReads, data: PosData, isKept: () => boolean): Promise<void> {
  const { attendance, reservations, guestQrConfig } = extraReads(load, read);
  const extras = await allOf({
    attendance: attendance(),
    reservations: reservations(),
    guestQrConfig: guestQrConfig(),
  });
  if (isKept()) Object.assign(data, extras);
}
