/*
 * Collects from the service what a register needs to sell by itself. downloadOutlet builds the
 * records, addEssentials lays the billing policy and the views over them, and addSupport adds what
 * may be lacking. The last two write into the object they are given, and addSupport needs the
 * member programs that addEssentials or its caller has put there. Refusals are passed over for the
 * support views and for the summary of the open shift; other failures of those reads go to the
 * caller.
 */
import type {
  Boot,
  Combo,
  Fee,
  OfflineViews,
  PosData,
  RegisterShift,
  Resource,
  ShiftSummary,
} from '../../shared/records';
import type { ReplyTo } from '../../shared/requests/service';
import type { LocalPolicy } from '../../shared/requests/service/local-register';
import type { ApiError } from '../../shell/request/api-error';
import { state } from '../../shell/state';
import { workspace } from '../../subsystems';
import { unsentSince } from '../copy/served-shift';
import { offlineSnapshotBinding } from '../copy/snapshot-binding';
import { trustedClockNow } from '../trusted-clock';
import { localReadPool, type Progress, readAll, readService } from './read-pool';

const ORDERS_MS = 15_000;

/** Kinds of records, and the right to read each. */
const COLLECTIONS: Record<string, Resource> = {
  items: 'items',
  categories: 'categories',
  members: 'members',
  variants: 'variants',
  options: 'items',
  fees: 'fees',
  reservations: 'reservations',
  combos: 'items',
};

/** What comes in another form than the register's. */
interface Forms {
  layout: ReplyTo<'GET /api/pos-tables'>['data'] | null;
  cashierOptions: ReplyTo<'GET /api/cashier-options'>['data'] | null;
  itemFees: ReplyTo<'GET /api/catalog/item-fees'>['data'] | null;
}

/** Everything that the register sells and shows, as the service has it now. */
export async function downloadOutlet(storeId: number, boot: Boot, progress: Progress): Promise<PosData> {
  const of = `store_id=${storeId}`;
  const names = Object.keys(COLLECTIONS);
  // A kind that may not be read isn't asked for; it stays the empty list that it gets below.
  const allowed = names.filter(name => mayRead(boot, COLLECTIONS[name]!));
  const collections = allowed.map(name => {
    const view = name === 'items' ? '&view=pos-menu' : '';
    return [name, `/api/resources/${name}?${of}${view}`];
  });
  // All that the service keeps would take minutes.
  const orders = await workspace.readOpenOrders(storeId, null, { offlineReplay: true, timeoutMs: ORDERS_MS });
  const replies = await readAll(
    {
      ...Object.fromEntries(collections),
      layout: `/api/pos-tables?${of}`,
      cashierProfile: `/api/cashier-profile?${of}`,
      itemBarcodes: `/api/catalog/item-barcodes?${of}`,
      itemFees: `/api/catalog/item-fees?${of}`,
      toppings: `/api/catalog/item-toppings?${of}`,
      salesTypes: `/api/sales-types?${of}`,
      // The sizes of items are the "options".
      cashierOptions: `/api/cashier-options?${of}`,
    },
    progress,
  );
  // The three other forms are taken out, so that the rest goes into the data under its own names.
  const { layout, cashierOptions, itemFees, ...rest } = replies as unknown as Omit<PosData, keyof Forms> & Forms;
  // The empty lists come first and the replies over them: without the right to members, members is
  // [] and not undefined.
  const data: PosData = {
    ...(Object.fromEntries(names.map(name => [name, []])) as unknown as PosData),
    ...rest,
    orders,
    tables: layout?.tables ?? [],
    tableGroups: layout?.table_groups ?? [],
    tableCount: layout?.table_count ?? 0,
    itemFees: { data: itemFees ?? [] },
    salesSettings: cashierOptions?.salesSettings ?? null,
    paymentMethods: cashierOptions?.paymentMethods ?? null,
    guestQrConfig: { enabled: false, recent: [] },
    seasonalEpoch: Date.now(),
    catalogComplete: true,
    ordersComplete: true,
  };
  // One combo after the other, each with its three lists, before the data is handed out.
  for (const combo of data.combos) await completeCombo(combo);
  return data;
}

/**
 * Only an outright true counts; a resource that the permissions don't name may not be read.
 */
export function mayRead(boot: Boot, resource: Resource): boolean {
  return boot.permissions[resource]?.read === true;
}

/** Adds its components, barcodes and fees. */
export async function completeCombo(combo: Combo): Promise<void> {
  const details = ['items', 'barcodes', 'fees'].map(name => [name, `/api/combos/${combo.id}/${name}`]);
  // Of the fees only the ids are kept: [{ id: 8 }] becomes fee_ids [8].
  const { fees, ...read } = await readAll(Object.fromEntries(details));
  Object.assign(combo, read, { fee_ids: (fees as Fee[]).map(({ id }) => id), details_pending: false });
}

/** What the register bills by, and the views that it can't do without. */
export async function addEssentials(data: PosData, storeId: number, boot: Boot): Promise<LocalPolicy> {
  const of = `store_id=${storeId}`;
  const device = encodeURIComponent(state.offlineMode.status?.deviceId ?? '');
  // Unlike in mayRead, a missing entry counts as allowed here: only an outright false keeps the
  // shifts from being asked for.
  const seesTotals = boot.permissions.sales_totals?.read !== false;
  const { policy, ...views } = (await readAll({
    receiptProfile: `/api/receipt-profile?${of}`,
    branding: `/api/branding?${of}`,
    policy: `/api/pos/local-policy?${of}&device_id=${device}`,
    ...(seesTotals && { registerShifts: `/api/register-shifts?${of}&limit=50` }),
  })) as Partial<OfflineViews> & { policy?: LocalPolicy };
  // Stands before anything is written, so that data stays as it was when the policy can't be used.
  if (policy?.protocol !== 1) throw new Error('Update this POS and reconnect once to prepare local billing.');
  const shiftBefore = await summaryOfOpen(views.registerShifts, storeId);

  const { fees, seasonalPrices, operationReasons, rules, promotions, birthdayBenefit, pointRules } = policy;
  // The policy's fees replace those of the collection, while its rules join the sales settings
  // already there. Settings of null add nothing to the spread.
  Object.assign(data, { fees, seasonalPrices, operationReasons, salesSettings: { ...data.salesSettings, rules } });
  // Later entries win: the empty registerShifts holds only when the shifts weren't asked for.
  data.offlineViews = {
    ...data.offlineViews,
    binding: offlineSnapshotBinding(boot, storeId),
    savedAt: Date.now(),
    registerShifts: [],
    ...views,
    ...(shiftBefore && { shiftBefore }),
    promotionsLoaded: true,
    promotions,
    birthdayBenefit,
    memberPrograms: { ...data.offlineViews?.memberPrograms, pointRules },
  };
  return policy;
}

/** The bills that were paid in it before aren't copied, but their cash is in the drawer. */
async function summaryOfOpen(shifts: RegisterShift[] = [], storeId: number): Promise<ShiftSummary | undefined> {
  const open = shifts.find(shift => !shift.end_time);
  // Without an open shift there is nothing to sum up, and the service isn't asked.
  if (!open) return undefined;
  const now = Math.floor(trustedClockNow());
  // The summary ends where the unsent work begins, so that this isn't counted twice, but never
  // before the shift itself. With a start of 10, unsent work since 30 gives 30, and since 5 gives
  // 10.
  const end_time = Math.max(open.start_time, Math.min(now, await unsentSince()));
  const span = `operator_id=${open.operator_id}&start_time=${open.start_time}&end_time=${end_time}`;
  const url = `/api/register-shift-summary?store_id=${storeId}&${span}`;
  const summary = await readService<ShiftSummary>(url).catch(skipRefused);
  // The span that was asked for is written over any times in the reply; after a refusal the result
  // is undefined.
  return summary && { ...summary, start_time: open.start_time, end_time };
}

/** Views beside the sale: what this person or this service doesn't have is left out. */
export async function addSupport({ offlineViews: views }: PosData, storeId: number, boot: Boot): Promise<void> {
  const of = `store_id=${storeId}`;
  // Without the right this is false, and spreading false adds no entry, so no request is made.
  const finance = mayRead(boot, 'finance') && {
    bookkeeping: `/api/pos/bookkeeping?${of}`,
    receivables: `/api/receivables?${of}&status=active`,
  };
  const reservations = mayRead(boot, 'reservations') && {
    reservationConfig: `/api/reservation-availability?${of}`,
  };
  const programs = {
    cards: `/api/member-cards?${of}`,
    topupPlans: `/api/member-topup-plans?${of}`,
    coupons: `/api/coupons?${of}`,
  };
  // Gives functions instead of running reads, so that nothing is asked before the pool calls them.
  const add = (target: object | undefined, urls: Record<string, string>) =>
    Object.entries(urls).map(([name, url]) => async () => {
      const value = await readService(url).catch(skipRefused);
      // Undefined is the mark of a refusal. The view is then not touched, so one that was there
      // before stays.
      if (value !== undefined) Object.assign(target!, { [name]: value });
    });
  await localReadPool([...add(views, { ...finance, ...reservations }), ...add(views!.memberPrograms, programs)]);
}

/**
 * A 404 becomes undefined; a 500, or a failure without any status, is thrown on.
 */
function skipRefused(failure: ApiError): undefined {
  if (!isRefused(failure)) throw failure;
}

/** The service answered that this person doesn't get it, or that it has no such thing. */
export function isRefused({ status }: ApiError): boolean {
  return [401, 403, 404].includes(status!);
}
