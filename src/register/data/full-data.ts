/*
 * Joins the reads of the floor with those of the catalog into the one record that the register
 * works from. It starts them all first, waits for them, then works out combo details, allowed
 * items and seasonal prices, and at last hands the record to the device copy. After each long wait
 * it asks whether the load still counts; if not, it returns the saved offline data or null. Combos
 * of an opening catalog take a shorter way and are completed while the other lists are still
 * loading.
 */
import { effectivePrices } from '../../shared/prices/seasonal-price';
import type { Combo, Item, PosData } from '../../shared/records';
import { noteOwner } from '../../shell/late-replies';
import { can } from '../../shell/permissions';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { posSelectedMenuUnavailable } from '../ticket/channel/selected-menu';
import { ensureSalesTypeSelection } from '../ticket/channel/ticket-sales-type';
import { afterPosPaint } from '../views/after-paint';
import { isPosCatalogView } from '../views/view-resolution';
import { allOf } from './all-of';
import { takeProfile } from './cashier-profile';
import { posComboCatalog } from './combo-details';
import { handToDeviceCopy } from './device-copy';
import type { FloorReads } from './floor-reads';
import { type FullReads, hasAllMembers, startFullReads } from './full-reads';
import { extendedRows } from './known-rows';
import { floorSuffices, type Load } from './load';
import { askForMenuAccess, type MenuAccessRead, menuAccessReads } from './menu-access-read';

/** Everything that the register knows of its outlet; null when nobody waits for it any more. */
export async function fullData(load: Load, floor: FloorReads): Promise<PosData | null> {
  // Noted before the first wait, so that saved data is returned only if the owner is still the
  // same.
  const sameOwner = noteOwner();
  // What came late is dropped, unless the register went over to its saved copy meanwhile.
  const stale = () => (state.offlineMode.active && sameOwner() ? offline.offlinePosData() : null);

  const reads = startFullReads(load, floor);
  const menuAccess = menuAccessReads(load, floor.read);
  askForMenuAccess(load, floor, menuAccess);
  const openingCombos = combosOfOpeningCatalog(load, reads);
  // A load that opens a view counts only as long as that opening lasts. This matters with
  // `floorLeads`, where the reads of an abandoned opening resolve to empty lists that must not be
  // shown.
  const isWanted = openingCombos || load.floorLeads ? load.isOpening : load.isCurrent;

  const [{ layout, orders, cashierOptions, ...basics }, { links, items, combos, seasonal, ...lists }] =
    await Promise.all([allOf(floor.reads), allOf(reads)]);
  // The floor is on the screen before the catalog is worked out.
  const followsFloor = load.floorFirst && floorSuffices(basics.cashierProfile, layout);
  // afterPosPaint gets the resolve function as its callback, so this continues after the paint.
  if (followsFloor) await new Promise<void>(afterPosPaint);
  if (!isWanted()) return stale();
  ensureSalesTypeSelection(basics);
  const { tables, table_groups: tableGroups, table_count: tableCount = tables.length } = layout;
  const showsProducts = isPosCatalogView(state.posView, basics.cashierProfile, layout);
  const [ofCombos, allowed] = await Promise.all([
    openingCombos ?? combosOf(load, combos, showsProducts),
    allowedItems(items, menuAccess),
  ]);
  if (!isWanted()) return stale();

  takeProfile(basics.cashierProfile);
  // Seasonal prices follow the corrected clock: an offset of 3000 puts the moment three seconds
  // ahead of the device's own time.
  const seasonalEpoch = Date.now() + seasonal.clockOffsetMs;
  const forTicket = (item: Item) => ({
    ...effectivePrices(item, seasonal.data, seasonalEpoch),
    menu_access_allowed: allowed.has(Number(item.id)),
  });
  // The floor's `layout` and `orders` are unpacked by hand and the rest is spread in. With
  // `combosLater` the catalog counts as incomplete, even if every combo listed here is known.
  const data: PosData = {
    ...basics,
    ...cashierOptions,
    ...lists,
    ...links,
    tables,
    tableGroups,
    tableCount,
    seasonalEpoch,
    seasonalPrices: seasonal.data,
    items: extendedRows(items, forTicket),
    combos: ofCombos,
    orders: orders.orders,
    ordersComplete: orders.complete,
    membersComplete: hasAllMembers(load),
    catalogComplete: !load.combosLater && !ofCombos.some(combo => combo.details_pending),
  };
  if (load.force && load.download && state.cashierSettingsTab === 'offline') await offline.loadOfflineMenuSupport(data);
  // The menu support may have taken a while, so the load is checked once more before anything goes
  // to the device.
  if (!isWanted()) return stale();
  // The tablet's copy follows from the catalog, not from every look at the floor.
  if (!load.onTablet || !followsFloor) await handToDeviceCopy(load, floor, data);
  return data;
}

/** A catalog that opens asks for its combos' details as soon as it knows its combos. */
function combosOfOpeningCatalog(load: Load, { combos }: FullReads): Promise<Combo[]> | undefined {
  if (!load.opensView || load.view !== 'catalog' || load.force || load.combosLater || !can('items')) return undefined;
  const details = combos.then(rows => (load.isOpening() ? posComboCatalog(rows, false) : rows));
  // The promise is awaited only after the other reads. This handler keeps an early failure from
  // counting as unhandled; whoever awaits `details` still gets it.
  details.catch(() => undefined);
  return details;
}

async function combosOf(load: Load, combos: Combo[], showsProducts: boolean): Promise<Combo[]> {
  // Shows just the combos whose details are kept and asks for nothing; device-copy.ts adds the
  // others after the paint.
  if (load.combosLater) return (await posComboCatalog(combos, false, false)).filter(combo => !combo.details_pending);
  // Details are fetched where they are needed: for a forced download, before a view is chosen, and
  // in views with products or sold-out items. Elsewhere unknown combos stay pending.
  const hydrate = (load.force && load.download) || !state.posView || showsProducts || state.posView === 'sold-out';
  return posComboCatalog(combos, load.force, hydrate);
}

/** The items that the ticket may have. */
async function allowedItems(items: Item[], menuAccess: MenuAccessRead): Promise<Set<number>> {
  if (posSelectedMenuUnavailable()) return new Set();
  // Someone who may not create orders gets every item as allowed, without asking for the menu
  // access.
  const ids = can('orders', 'create') ? await menuAccess() : items.map(({ id }) => id);
  return new Set(ids.map(Number));
}
