/*
 * Starts the reads for the catalog, the members and the extras of an outlet, each as its own
 * promise. While a register starts, most of them are held back until the floor's reads are done,
 * and they resolve to empty values if the opening is given up meanwhile. A missing right also
 * gives an empty value without a request. A catalog that opens is the exception: its items start
 * at once, and they decide whether seasonal prices are needed at all.
 */
import type {
  Category,
  Combo,
  Fee,
  Item,
  Member,
  OperationReason,
  Option,
  PosData,
  Resource,
  Variant,
} from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { RecordType, RecordTypes } from '../../shared/requests/service/records';
import { currentStore } from '../../shell/current-outlet';
import { can } from '../../shell/permissions';
import { keptRead, resource } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { mayReadReasons } from '../approvals/operation-reasons';
import { allOf, startedTogether } from './all-of';
import { cacheKeys, REGISTER_MENU } from './cache-keys';
import type { FloorReads } from './floor-reads';
import { type ItemLinks, readItemLinks } from './item-links';
import { floorSuffices, type Load, mayWorkOffline, showsCatalog } from './load';
import { posSeasonalPriceData, type SeasonalPriceData } from './seasonal-prices';
import { NO_EXTRAS, readExtra } from './view-extras';

/**
 * A function, because the key must follow the current outlet: for store 7 it is `members:7:`.
 */
const MEMBERS = () => `members:${state.storeId}:`;

/** Everything else that the register knows of its outlet. */
export type FullReads = {
  items: Promise<Item[]>;
  combos: Promise<Combo[]>;
  categories: Promise<Category[]>;
  variants: Promise<Variant[]>;
  options: Promise<Option[]>;
  fees: Promise<Fee[]>;
  members: Promise<Member[]>;
  links: Promise<ItemLinks>;
  seasonal: Promise<SeasonalPriceData>;
  operationReasons: Promise<OperationReason[]>;
  attendance: Promise<PosData['attendance']>;
  reservations: Promise<PosData['reservations']>;
};

export function startFullReads(load: Load, floor: FloorReads): FullReads {
  const { read } = floor;
  const afterFloor = waitForFloor(load, floor);
  // The right is checked when the read starts, which for a delayed one is after the floor.
  const list = <Type extends RecordType>(name: Type, right: Resource, extra = ''): Promise<RecordTypes[Type][]> =>
    can(right) ? resource(name, load.force, extra, read, load.signal) : Promise.resolve([]);
  const later = <Type extends RecordType>(name: Type, right: Resource, extra = '') =>
    afterFloor(() => list(name, right, extra), []);

  // A catalog that opens waits for its products first of all.
  const items = load.catalogFirst ? list('items', 'items', REGISTER_MENU) : later('items', 'items', REGISTER_MENU);
  // The value for a skipped extra has the same shape as a read one, so the record needs no special
  // case.
  const extra = async <Name extends 'attendance' | 'reservations'>(name: Name) => {
    const skipped = await showsOnlineSaleMenu(load, floor);
    return skipped ? NO_EXTRAS()[name] : readExtra(name, load, { profile: floor.reads.cashierProfile, read });
  };
  // Members and late combos may come from the cache alone. Then an empty list can mean that
  // nothing was read yet, which `membersComplete` and `catalogComplete` tell apart.
  return startedTogether({
    operationReasons: afterFloor(() => readReasons(floor), []),
    attendance: afterFloor(() => extra('attendance'), null),
    reservations: afterFloor(() => extra('reservations'), []),
    items,
    categories: later('categories', 'categories'),
    members: afterFloor(() => (needsMembers(load) ? list('members', 'members') : knownMembers()), []),
    variants: later('variants', 'variants'),
    options: later('options', 'items'),
    fees: later('fees', 'fees'),
    combos: load.combosLater ? Promise.resolve(keptRead<Combo[]>(cacheKeys.combos()) ?? []) : later('combos', 'items'),
    links: afterFloor(() => readItemLinks(load, read), { itemBarcodes: [], itemFees: { data: [] }, toppings: [] }),
    seasonal: readSeasonalPrices(load, floor, items, afterFloor),
  });
}

/**
 * Runs `start` when its turn comes, or gives `otherwise` when the load has ended by then.
 */
type AfterFloor = <Value>(start: () => Promise<Value>, otherwise: Value) => Promise<Value>;

/** While a register starts, the floor goes before everything else. */
function waitForFloor(load: Load, floor: FloorReads): AfterFloor {
  // Without a leading floor nothing is held back, and the reads start in the same turn.
  if (!load.floorLeads) return start => start();
  const { cashierProfile, layout } = floor.reads;
  // If profile and layout show that the floor suffices, all of its reads must finish first;
  // otherwise these two are enough. A failure here also fails every read that waits for it.
  const drawn = Promise.all([cashierProfile, layout]).then(async ([profile, tables]) => {
    if (floorSuffices(profile, tables)) await allOf(floor.reads);
  });
  return async (start, otherwise) => {
    await drawn;
    // Asked after the wait, so that a register that was left sends no catalog requests. fullData
    // drops the empty values, since it checks `isOpening` too.
    return load.isOpening() ? start() : otherwise;
  };
}

export function readReasons({ kept }: FloorReads): Promise<OperationReason[]> {
  if (!mayReadReasons()) return Promise.resolve([]);
  const company = currentStore()?.company_id ?? '';
  return kept<ReplyTo<'GET /api/features/operation_reasons'>['data']>(
    cacheKeys.operationReasons(),
    'features/operation_reasons',
    {
      query: { company_id: company },
    },
  );
}

/** Counter service without a device copy needs neither attendance nor reservations. */
async function showsOnlineSaleMenu(load: Load, { reads }: FloorReads): Promise<boolean> {
  // The cheap conditions come first; profile and layout are awaited only for a sale view that
  // can't work offline.
  if (!load.floorView || load.view !== 'sale' || mayWorkOffline()) return false;
  return showsCatalog('sale', await reads.cashierProfile, await reads.layout);
}

function needsMembers({ view, force, download }: Load): boolean {
  // The whole list is read for the members view, for a ticket that already has a member, and for a
  // forced download. Other loads make do with what is kept.
  return can('members') && (view === 'members' || !!state.cartMeta.member_id || (force && download));
}

async function knownMembers(): Promise<Member[]> {
  return keptRead<Member[]>(MEMBERS()) ?? [];
}

/** Whether the loaded members are all that there are. */
export function hasAllMembers(load: Load): boolean {
  // Someone who may not see members misses none, so that counts as complete. A kept list counts
  // even when it is empty, since only undefined means that it was never read.
  return !can('members') || needsMembers(load) || keptRead(MEMBERS()) !== undefined;
}

/**
 * An offset of 0 leaves the device's own clock in force.
 */
const NO_SEASONAL_PRICES: SeasonalPriceData = { data: [], items: [], clockOffsetMs: 0 };

async function readSeasonalPrices(
  load: Load,
  { read }: FloorReads,
  items: Promise<Item[]>,
  afterFloor: AfterFloor,
): Promise<SeasonalPriceData> {
  if (!can('seasonal_prices')) return NO_SEASONAL_PRICES;
  const start = () => posSeasonalPriceData(state.storeId, load.force, read, load.signal);
  // Outside an opening catalog, or without the right to see items, the prices wait for the floor
  // like the other lists.
  if (!load.catalogFirst || !can('items')) return afterFloor(start, NO_SEASONAL_PRICES);
  // Here the items are awaited instead: one seasonal item among them is enough to ask for the
  // prices, and with none the request is saved.
  return (await items).some(item => item.is_seasonal) ? start() : NO_SEASONAL_PRICES;
}
