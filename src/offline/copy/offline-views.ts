/*
 * Reads the views beside the sale in parallel and puts them on the register's data, with the
 * details of its orders. Each view has a fallback, usually the value from the views saved before,
 * so one failed read doesn't spoil the rest. The summary of an open shift has to wait for the
 * shift list, so it is read after the parallel part. The given data object is changed in place and
 * returned.
 */
import { isOpenBill } from '../../shared/bills';
import { deepCopy } from '../../shared/deep-copy';
import type { AttendanceRecord, OfflineViews, Order, PosData, Promotion, RegisterShift } from '../../shared/records';
import { can } from '../../shell/permissions';
import { api } from '../../shell/request/request';
import { storeDateKey } from '../../shell/texts/store-time';
import { reports, ticket } from '../../subsystems';
import { normalizeOfflineOrder } from '../offline-data';
import { trustedClockNow } from '../trusted-clock';
import { offlineBindingsMatch, offlineSnapshotBinding } from './snapshot-binding';

type Reader = <Reply>(url: string) => Promise<Reply>;
type Progress = (label: string) => void;

/**
 * Orders are read in groups of this size, and the next group starts when the whole group before it
 * has ended.
 */
const ORDERS_AT_ONCE = 3;

/**
 * Adds to the register's data what its screens show beside the sale, for a copy that has to do without the service. What
 * can't be had stays as it was last known. The dishes of paid bills take a read each.
 */
export async function loadOfflineMenuSupport(
  data: PosData,
  progress: Progress = () => {},
  read: Reader = api,
  withPaid = true,
): Promise<PosData> {
  // Taken once, before the first wait, so the addresses and the binding stored at the end name the
  // same outlet and user.
  const binding = offlineSnapshotBinding();
  // Views bound to another company, outlet or user are no fallback: without a match there is
  // nothing known.
  const known: OfflineViews = offlineBindingsMatch(data.offlineViews?.binding) ? data.offlineViews! : {};
  const of = `store_id=${binding.storeId}`;
  const today = storeDateKey();
  const [day, month] = ['daily', 'monthly'].map(reports.defaultReportAnchor) as [string, string];

  // A refused permission gives the fallback without a read. A failed read, or a reply whose data
  // is null or missing, gives it too, so the parallel reads below aren't rejected by one failure.
  const view = async <Value>(label: string, url: string, otherwise: Value, isAllowed = true): Promise<Value> => {
    if (!isAllowed) return otherwise;
    progress(label);
    try {
      return ((await read<{ data?: Value }>(url)).data ?? otherwise) as Value;
    } catch {
      console.warn(`Offline ${label} snapshot unavailable`);
      return otherwise;
    }
  };
  // Also takes the fallback when the reply isn't an array, since the code below searches these
  // rows. An undefined fallback becomes an empty list.
  const list = <Value>(label: string, path: string, otherwise: Value[] = [], isAllowed = true) =>
    view(label, path, otherwise, isAllowed).then(rows => (Array.isArray(rows) ? rows : otherwise));
  const seesReports = can('reports') && ticket.cashierViewAllowed('reports');
  const report = (period: 'daily' | 'monthly', anchor: string) => {
    const url = `/api/pos/reports/sales?${of}&period=${period}&anchor=${encodeURIComponent(anchor)}`;
    // The fallback is looked up by period and anchor. When the anchor has moved on, an older
    // report isn't passed off as the current one, and the value stays undefined.
    return view(`${period} sales report`, url, known.salesReports?.[`${period}:${anchor}`], seesReports);
  };
  const { cards, topupPlans, coupons, pointRules } = known.memberPrograms ?? {};
  const company = binding.companyId || '';

  // Reads in here start together, except the orders, which go in groups. The promotions fall back
  // to a list holding null, a mark that tells a failed read from an outlet with no promotions.
  const [views, daily, monthly, promotions, shifts, programs, orders] = await Promise.all([
    all({
      bookkeeping: view('bookkeeping', `/api/pos/bookkeeping?${of}`, known.bookkeeping, can('finance')),
      reservationConfig: view(
        'reservation availability',
        `/api/reservation-availability?${of}`,
        known.reservationConfig,
        can('reservations'),
      ),
      attendanceHistory: list<AttendanceRecord>('attendance history', `/api/attendance/history?${of}&date=${today}`),
      receivables: view(
        'receivables',
        `/api/receivables?${of}&status=active`,
        known.receivables ?? { accounts: [], summary: {} },
      ),
      receiptProfile: view('receipt profile', `/api/receipt-profile?${of}`, known.receiptProfile),
      branding: view('outlet branding', `/api/branding?${of}`, known.branding),
    }),
    report('daily', day),
    report('monthly', month),
    list<Promotion | null>('promotions', `/api/promotions?${of}`, [null]),
    list<RegisterShift>('register shifts', `/api/register-shifts?${of}&limit=50`, known.registerShifts, can('orders')),
    all({
      cards: list('member cards', `/api/member-cards?${of}`, cards),
      topupPlans: list('member top-up plans', `/api/member-topup-plans?${of}`, topupPlans),
      coupons: list('member coupons', `/api/coupons?${of}&company_id=${company}`, coupons),
      pointRules: view('member point rules', `/api/member-points-settings?${of}`, pointRules),
    }),
    completeKnownOrders(data.orders, read, progress, withPaid),
  ]);

  // Picks the first shift without an end that has no summary yet; one that already carries a
  // summary is left as it is.
  const open = shifts.find(({ end_time, summary }) => !end_time && !summary);
  if (open) {
    // The span runs from the shift's start to the present. A shift without an operator is asked
    // for under the current user.
    const span = `operator_id=${open.operator_id || binding.userId}&start_time=${open.start_time}&end_time=${Math.floor(trustedClockNow())}`;
    const summary = await view('current shift summary', `/api/register-shift-summary?${of}&${span}`, open.summary);
    if (summary) open.summary = summary;
  }

  // An empty list from the service counts as loaded; the null mark doesn't, and then an empty list
  // is stored with the flag off.
  const promotionsLoaded = !promotions.includes(null);
  // Orders and views are replaced together, after the last wait.
  data.orders = orders;
  // Known views come first so that the fresh values override them. The reports are stored under
  // the plain period and under period with anchor; the second key is the one the next load looks
  // up. Reports of other anchors are dropped.
  data.offlineViews = {
    ...known,
    ...views,
    binding,
    savedAt: Date.now(),
    registerShifts: shifts,
    salesReports: { daily, monthly, [`daily:${day}`]: daily, [`monthly:${month}`]: monthly },
    memberPrograms: programs as NonNullable<OfflineViews['memberPrograms']>,
    promotionsLoaded,
    promotions: promotionsLoaded ? (promotions as Promotion[]) : [],
  };
  return data;
}

/**
 * Waits for an object of promises and gives the same names with their values. Keys and values come
 * in the same order, so the index pairs them.
 */
async function all<Values extends object>(reads: Values): Promise<{ [Name in keyof Values]: Awaited<Values[Name]> }> {
  const names = Object.keys(reads);
  const values = await Promise.all(Object.values(reads));
  return Object.fromEntries(names.map((name, index) => [name, values[index]])) as never;
}

/** With their lines and payments, as far as the service tells them now. */
async function completeKnownOrders(
  rows: readonly Order[],
  read: Reader,
  progress: Progress,
  withPaid: boolean,
): Promise<Order[]> {
  // Without paid bills, a settled row passes through untouched, with no read and no normalizing.
  const complete = (row: Order) => (withPaid || isOpenBill(row) ? completeKnownOrder(row, read) : row);
  const orders: Order[] = [];
  // The count of finished orders is also the place of the next group, which works because each row
  // gives exactly one order. Seven rows go as 3, 3 and 1, with progress 3/7, 6/7 and 7/7. The
  // order of the rows is kept.
  while (orders.length < rows.length) {
    const batch = rows.slice(orders.length, orders.length + ORDERS_AT_ONCE);
    progress(`order details ${orders.length + batch.length}/${rows.length}`);
    orders.push(...(await Promise.all(batch.map(complete))));
  }
  return orders;
}

/**
 * A row that already has both lists needs no read. A failed read leaves the row as known, and it
 * is still normalized.
 */
async function completeKnownOrder(row: Order, read: Reader): Promise<Order> {
  const isWhole = Array.isArray(row.lines) && Array.isArray(row.payments);
  const url = `/api/orders/${row.id}?snapshot=1`;
  const details = isWhole ? undefined : await read<{ data?: Order }>(url).catch(() => undefined);
  // Served fields replace those of the row, while fields the service doesn't send remain. The
  // merge works on a copy of the row.
  return normalizeOfflineOrder({ ...deepCopy(row), ...details?.data })!;
}
