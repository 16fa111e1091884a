import type { PosData } from '../../shared/records';
import { state } from '../../shell/state';
import { orders } from '../../subsystems';
import { refreshCashierRail } from '../frame/register-rail';
import { ensureSalesTypeSelection } from '../ticket/channel/ticket-sales-type';
import { afterPosPaint } from '../views/after-paint';
import { allOf } from './all-of';
import { takeProfile } from './cashier-profile';
import type { FloorReads } from './floor-reads';
import { floorSuffices, type Load } from './load';
import { news } from './news';
import { extraReads, NO_EXTRAS } from './view-extras';

/**
 * On the tablet, a register that starts draws its floor from a few reads; the catalog is fetched after it. Undefined
 * when the floor needs more than that, null when nobody waits for it any more.
 */
export async function floorAlone(load: Load, floor: FloorReads): Promise<PosData | null | undefined> {
  await allOf(floor.reads);
  if (!load.isOpening()) return null;
  if (!(await floor.alone)) return undefined;
  const data = await floorData(floor);
  afterPosPaint(() => {
    void addGuestQr(load, floor, data);
    void addReservations(load, floor, data);
  });
  return data;
}

async function addGuestQr(load: Load, { read }: FloorReads, data: PosData): Promise<void> {
  if (!load.isOpening()) return;
  const config = await extraReads(load, read).guestQrConfig();
  if (!config.enabled || !load.isOpening()) return;
  data.guestQrConfig = config;
  repaintFloor(data);
}

/** Without them a reserved table looks free. */
async function addReservations(load: Load, { read }: FloorReads, data: PosData): Promise<void> {
  if (!load.isOpening()) return;
  const reservations = await extraReads(load, read)
    .reservations()
    .catch(() => []);
  if (!reservations.length || !load.isOpening()) return;
  data.reservations = reservations;
  repaintFloor(data);
}

/** A floor that isn't drawn yet will show what was added by itself. */
function repaintFloor(data: PosData): void {
  if (state.posData === data && !orders.posLiveInputFocused()) news.floorCompleted();
}

/** The floor, while the rest is still on its way; the rest joins it in the same record. */
export async function floorBeforeRest(
  load: Load,
  floor: FloorReads,
  rest: Promise<PosData | null>,
): Promise<PosData | null> {
  let restFailed = false;
  const shown = floorWhenReady();
  rest.then(joinFloor, () => {
    restFailed = true;
  });
  return Promise.race([shown, rest]);

  async function floorWhenReady(): Promise<PosData | null> {
    const { cashierProfile, layout } = await allOf(floor.reads);
    if (!load.isOpening()) return load.isCurrent() ? null : rest;
    if (restFailed || !floorSuffices(cashierProfile, layout)) return rest;
    return floorData(floor);
  }

  async function joinFloor(data: PosData | null): Promise<void> {
    const onScreen = await shown.catch(() => null);
    if (!data || !onScreen || onScreen === data || !load.isOpening() || state.offlineMode.active) return;
    // Meanwhile an order may have been placed, or paid.
    const { orders: _before, ...others } = data;
    Object.assign(onScreen, others);
    delete onScreen.screenDataOnly;
    if (state.posData === onScreen) refreshCashierRail();
    if (data.reservations.length) repaintFloor(onScreen);
  }
}

async function floorData(floor: FloorReads): Promise<PosData> {
  const { cashierProfile, layout, orders, salesTypes, cashierOptions, guestQrConfig } = await allOf(floor.reads);
  takeProfile(cashierProfile);
  ensureSalesTypeSelection({ salesTypes });
  const { tables, table_groups: tableGroups, table_count: tableCount = tables.length } = layout;
  return {
    cashierProfile,
    salesTypes,
    tables,
    tableGroups,
    tableCount,
    ...cashierOptions,
    orders: orders.orders,
    ordersComplete: orders.complete,
    ...NO_EXTRAS(),
    guestQrConfig,
    ...NO_CATALOG(),
    screenDataOnly: true,
  };
}

/** A register that hasn't read its catalog. */
export const NO_CATALOG = () => ({
  items: [],
  categories: [],
  members: [],
  variants: [],
  options: [],
  fees: [],
  combos: [],
  toppings: [],
  itemBarcodes: [],
  itemFees: { data: [] },
  operationReasons: [],
  seasonalPrices: [],
  seasonalEpoch: Date.now(),
  catalogComplete: false,
  membersComplete: false,
});
