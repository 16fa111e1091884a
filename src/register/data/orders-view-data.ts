import type { PosData } from '../../shared/records';
import { catalogGeneration } from '../../shell/request/request-cache';
import { page, state } from '../../shell/state';
import { allOf } from './all-of';
import { cacheKeys } from './cache-keys';
import { takeProfile } from './cashier-profile';
import { saveCopy } from './device-copy';
import { NO_CATALOG } from './floor-data';
import type { FloorReads } from './floor-reads';
import { readReasons } from './full-reads';
import type { TableLayout } from './layout';
import { allowsOfflineWork, type Load } from './load';
import { knownExtras } from './view-extras';

/** On the tablet, the orders view opens with what it shows itself, and what the register had on screen before. */
export async function ordersViewData(load: Load, floor: FloorReads): Promise<PosData | null> {
  const { cashierProfile, orders, salesTypes } = floor.reads;
  const layout = knownTables() ?? readTables(floor);
  const [{ orders: loaded, layout: tables, ...own }] = await Promise.all([
    allOf({ cashierProfile, orders, salesTypes, operationReasons: readReasons(floor), layout }),
    load.access,
  ]);
  if (!load.isOpening() || state.offlineMode.active) return null;

  const data: PosData = {
    salesSettings: null,
    paymentMethods: null,
    ...NO_CATALOG(),
    ...shownBefore(),
    ...tables,
    ...own,
    orders: loaded.orders,
    ordersComplete: loaded.complete,
    attendance: null,
    reservations: [],
    guestQrConfig: knownExtras().guestQrConfig,
    catalogComplete: false,
    ordersScreenOnly: true,
  };
  data.membersComplete = data.membersComplete === true;
  takeProfile(own.cashierProfile);
  if (!allowsOfflineWork(own.cashierProfile)) void saveCopy(data, load.isCurrent);
  return load.isOpening() ? data : null;
}

type Tables = Pick<PosData, 'tables' | 'tableGroups' | 'tableCount'>;

/** A bill is moved and split here as well. What sales and payments change, the tables outlast. */
function knownTables(): Promise<Tables> | undefined {
  const { data } = page.posViewDataContext ?? {};
  if (!data?.tables.length || !isOwn()) return undefined;
  const { tables, tableGroups, tableCount } = data;
  return Promise.resolve({ tables, tableGroups, tableCount });
}

/** The orders can be seen without them. */
async function readTables({ kept }: FloorReads): Promise<Tables> {
  const none: TableLayout = { tables: [], table_groups: [] };
  const layout = await kept<TableLayout>(cacheKeys.posLayout(), 'pos-tables').catch(() => none);
  const { tables, table_groups: tableGroups, table_count: tableCount = tables.length } = layout;
  return { tables, tableGroups, tableCount };
}

/** Whether the same person worked at the same outlet. */
function isOwn(): boolean {
  const { storeId, userId } = page.posViewDataContext ?? {};
  return storeId === state.storeId && userId === state.boot?.user.id;
}

/** Data of this outlet and person that was on screen and still holds. */
function shownBefore(): Partial<PosData> {
  const { data, cache, offline } = page.posViewDataContext ?? {};
  if (!data || !isOwn() || catalogGeneration(cache) !== catalogGeneration() || offline) return {};
  const { items, categories, members, variants, options, fees, combos, toppings, itemBarcodes, itemFees } = data;
  const { seasonalPrices, seasonalEpoch } = data;
  const { salesSettings, paymentMethods, membersComplete } = data;
  return {
    items,
    categories,
    members,
    variants,
    options,
    fees,
    combos,
    toppings,
    itemBarcodes,
    itemFees,
    seasonalPrices,
    seasonalEpoch,
    salesSettings,
    paymentMethods,
    membersComplete,
  };
}
