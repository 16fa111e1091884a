import { isOpenBill } from '../../shared/bills';
import type { CashierProfile, Order } from '../../shared/records';
import type { OrderPage } from '../../shared/requests/service/orders';
import { can } from '../../shell/permissions';
import { cachedPosRequest, keptRead } from '../../shell/request/request-cache';
import { state } from '../../shell/state';
import { offline } from '../../subsystems';
import { isPosCatalogView } from '../views/view-resolution';
import { cacheKeys } from './cache-keys';
import { readOpenOrders } from './floor-orders';
import { outletAddress } from './kept-reads';
import type { TableLayout } from './layout';
import { type Load, showsCatalog } from './load';
import type { Read } from './view-reads';

export interface LoadedOrders {
  orders: Order[];
  /** Also the newest of those that were paid, not only the open ones. */
  complete: boolean;
}

interface Reads {
  profile: Promise<CashierProfile>;
  layout: Promise<TableLayout>;
  /** The way of the view's other reads, and straight to the service. */
  read: Read;
  direct: Read;
}

const FLOOR_FRESH_MS = 5000;
const LIST_MS = 12_000;
const NEWEST_PAID = 100;

/** The outlet's orders, as many as the view needs: all, the open ones for the floor, or what is known already. */
export async function readOrders(load: Load, reads: Reads): Promise<LoadedOrders> {
  if (!can('orders')) return { orders: [], complete: true };
  const floor = await floorOf(load, reads);
  const forCatalog = !load.force && viewShowsCatalog(load, floor);
  if (load.opensView && (load.view === 'orders' || forCatalog)) return knownOrders();
  if (load.floorView && Array.isArray(floor.layout?.tables)) return openOrders(load, reads.read);
  return { orders: await allOrders(load, reads.direct), complete: true };
}

interface KnownFloor {
  profile?: CashierProfile;
  layout?: TableLayout;
}

/** What decides how many orders are needed. */
async function floorOf(load: Load, reads: Reads): Promise<KnownFloor> {
  if (load.floorView) {
    // What the floor was like a moment ago tells sooner that its orders are needed; that they aren't, it can't tell.
    const before = knownFloor();
    if (before && !viewShowsCatalog(load, before)) return before;
    const [profile, layout] = await Promise.all([reads.profile, reads.layout]);
    return { profile, layout };
  }
  if (!load.opensView || load.view !== 'sale') return {};
  const profile = await reads.profile;
  return isPosCatalogView('sale', profile, null) ? { profile, layout: await reads.layout } : { profile };
}

function knownFloor(): KnownFloor | undefined {
  const profile = keptRead<CashierProfile>(cacheKeys.cashierProfile());
  // Whatever others order, the outlet has the tables that it had.
  const { tables = [], tableGroups: table_groups = [] } = state.posData ?? {};
  const layout = keptRead<TableLayout>(cacheKeys.posLayout()) ?? (tables.length ? { tables, table_groups } : undefined);
  return profile && layout ? { profile, layout } : undefined;
}

function viewShowsCatalog({ view }: Load, { profile, layout }: KnownFloor): boolean {
  return view === 'catalog' || (!!profile && showsCatalog(view, profile, layout));
}

/** What others order makes the lists out of date, but the tables that were taken are not free. */
function knownOrders(): LoadedOrders {
  const all = keptRead<Order[]>(cacheKeys.orders());
  const open = all ?? keptRead<Order[]>(cacheKeys.workingOrders()) ?? state.posData?.orders ?? [];
  return { orders: open, complete: !!all };
}

async function openOrders(load: Load, read: Read): Promise<LoadedOrders> {
  const given = load.startup?.floorOrders?.filter(isOpenBill);
  const fromService = async () => {
    const askedAt = Date.now();
    const open = given ?? (await readOpenOrders(load, read));
    if (load.isCurrent()) offline.noteOpenBills(open, askedAt);
    return open;
  };
  const orders = await cachedPosRequest(
    cacheKeys.workingOrders(),
    load.force,
    fromService,
    FLOOR_FRESH_MS,
    load.signal,
  ).catch(failure => {
    // Nothing of a load that was given up is drawn.
    if (load.isCurrent()) throw failure;
    return [];
  });
  return { orders, complete: false };
}

/** The open ones, and the newest of those that were paid: what the service keeps only grows, and would take minutes. */
function allOrders(load: Load, read: Read): Promise<Order[]> {
  const fromService = async () => {
    const open = await readOpenOrders(load, read);
    // A register database reads what a list leaves out one bill at a time, and would be ready minutes later.
    if (offline.localFirstSupported()) return open;
    const newest = outletAddress('orders', { flow: 'paid', page: 1, page_size: NEWEST_PAID });
    const { data: paid } = await read<OrderPage>(newest, { cache: 'no-store', timeoutMs: LIST_MS });
    const isPaid = new Set(paid.map(({ id }) => id));
    return [...open.filter(({ id }) => !isPaid.has(id)), ...paid];
  };
  return cachedPosRequest(cacheKeys.orders(), load.force, fromService, Number.POSITIVE_INFINITY, load.signal);
}
