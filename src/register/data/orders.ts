import { isNewerBill, isOpenBill } from '../../shared/bills';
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
  /** All that the register needs, for every view: the copy of a tablet may be made of them. */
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
/** Pages of the newest paid ones that a tablet's copy has. */
const PAID_PAGES = [1, 2];
const PAID_PAGE_SIZE = 50;

/** The outlet's orders, as many as the view needs: all, the open ones for the floor, or what is known already. */
export async function readOrders(load: Load, reads: Reads): Promise<LoadedOrders> {
  if (!can('orders')) return { orders: [], complete: true };
  const floor = await floorOf(load, reads);
  const forCatalog = !load.force && viewShowsCatalog(load, floor);
  if (load.opensView && (load.view === 'orders' || forCatalog)) return knownOrders();
  if (load.floorView && Array.isArray(floor.layout?.tables)) return openOrders(load, reads.read);
  return { orders: withSavedDetails(await allOrders(load, reads.direct)), complete: true };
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
  return { orders: withSavedDetails(open), complete: !!all };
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

/** The open ones; what the service keeps besides only grows, and would take minutes. */
function allOrders(load: Load, read: Read): Promise<Order[]> {
  const { storeId } = state;
  // Whoever waits for them goes on with them, though a newer read has begun.
  const whole = { ...load, isCurrent: () => state.storeId === storeId };
  const fromService = async () => {
    const [open, paid] = await Promise.all([readOpenOrders(whole, read), keepsPaidBills() ? newestPaid(read) : []]);
    // One may be paid while both are read.
    return [...new Map([...open, ...paid].map(order => [order.id, order])).values()];
  };
  return cachedPosRequest(cacheKeys.orders(), load.force, fromService, Number.POSITIVE_INFINITY, load.signal);
}

/** A browser asks the service for them. A register database reads their dishes bill by bill, and would be ready minutes later. */
function keepsPaidBills(): boolean {
  return offline.offlineBridgeAvailable() && !offline.localFirstSupported();
}

async function newestPaid(read: Read): Promise<Order[]> {
  const pages = PAID_PAGES.map(page => {
    const url = outletAddress('orders', { flow: 'paid', page, page_size: PAID_PAGE_SIZE });
    return read<OrderPage>(url, { cache: 'no-store', timeoutMs: LIST_MS });
  });
  return (await Promise.all(pages)).flatMap(({ data }) => data);
}

/** Lists tell no dishes and payments of paid bills: the next copy of the outlet keeps those that the last one has. */
function withSavedDetails(orders: Order[]): Order[] {
  if (!keepsPaidBills()) return orders;
  const saved = new Map(state.offlineMode.snapshot?.posData.orders?.map(order => [order.id, order]));
  return orders.map(order => {
    if (order.lines || isOpenBill(order)) return order;
    const known = saved.get(order.id);
    // Without a version, whatever the register was told of the bill itself would count as older.
    return known && !isNewerBill(order, known)
      ? { ...known, ...order }
      : { ...order, update_time: order.update_time ?? 0 };
  });
}
