import type { PosData } from '../../shared/records';
import { page, state } from '../../shell/state';
import { allOf } from './all-of';
import { takeProfile } from './cashier-profile';
import { saveCopy } from './device-copy';
import { NO_CATALOG } from './floor-data';
import type { FloorReads } from './floor-reads';
import { readReasons } from './full-reads';
import { allowsOfflineWork, type Load } from './load';
import { knownExtras } from './view-extras';

/** On the tablet, the orders view opens with what it shows itself, and what the register had on screen before. */
export async function ordersViewData(load: Load, floor: FloorReads): Promise<PosData | null> {
  const { cashierProfile, orders, salesTypes } = floor.reads;
  const [{ orders: loaded, ...own }] = await Promise.all([
    allOf({ cashierProfile, orders, salesTypes, operationReasons: readReasons(floor) }),
    load.access,
  ]);
  if (!load.isOpening() || state.offlineMode.active) return null;

  const data: PosData = {
    ...{ tables: [], tableGroups: [], tableCount: 0, salesSettings: null, paymentMethods: null },
    ...NO_CATALOG(),
    ...shownBefore(),
    ...own,
    orders: loaded.orders,
    ordersComplete: loaded.complete,
    ...{ attendance: null, reservations: [], guestQrConfig: knownExtras().guestQrConfig },
    catalogComplete: false,
    ordersScreenOnly: true,
  };
  data.membersComplete = data.membersComplete === true;
  takeProfile(own.cashierProfile);
  if (!allowsOfflineWork(own.cashierProfile)) void saveCopy(data, load.isCurrent);
  return load.isOpening() ? data : null;
}

/** Data of this outlet and person that was on screen and still holds. */
function shownBefore(): Partial<PosData> {
  const { data, cache, storeId, userId, offline } = page.posViewDataContext ?? {};
  const holds = cache === state.cache && storeId === state.storeId && userId === state.boot?.user.id && !offline;
  if (!data || !holds) return {};
  const { items, categories, members, variants, options, fees, combos, toppings, itemBarcodes, itemFees } = data;
  const { tables, tableGroups, tableCount, seasonalPrices, seasonalEpoch } = data;
  const { salesSettings, paymentMethods, membersComplete } = data;
  return {
    ...{ items, categories, members, variants, options, fees, combos, toppings, itemBarcodes, itemFees },
    ...{ tables, tableGroups, tableCount, seasonalPrices, seasonalEpoch },
    ...{ salesSettings, paymentMethods, membersComplete },
  };
}
