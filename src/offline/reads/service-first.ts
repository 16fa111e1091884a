import type { MemberWallet, Order } from '../../shared/records';
import type { ReceivableList } from '../../shared/requests/service/books';
import { rowById } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import { state } from '../../shell/state';
import type { Section } from '../changes/change-log';
import { ruledWrite } from '../changes/change-rules';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { localFirstEnabled } from '../device-support';
import { normalizeLocalServerOrders } from '../local-register/working-orders';
import { offlineData } from '../offline-data';
import { savedViews } from '../saved-views';
import { offlinePendingCount } from '../status/offline-status';
import { takeServedWallet } from './member-wallet';

/**
 * What changes elsewhere without the register's database hearing of it, or is counted from more than it keeps. Beside each
 * address, the parts of the register data that the answer is made of: while work on them waits here, the device knows better.
 */
const SERVICE_FIRST: readonly (readonly [path: RegExp, madeOf: readonly Section[]])[] = [
  [/^\/api\/attendance\/(me|history)$/, []],
  // The device has the categories, and doesn't count what is left of them.
  [/^\/api\/reservation-availability$/, []],
  [/^\/api\/members\/\d+\/(wallet|gifts)$/, ['data.members']],
  [/^\/api\/(pos\/)?bookkeeping$/, ['views.bookkeeping']],
  [/^\/api\/(pos\/)?reports\/sales$/, ['data.orders']],
  [/^\/api\/receivables$/, ['data.orders']],
  // No bill tells of what customers pay back of what they owe.
  [/^\/api\/register-shift-summary$/, ['data.orders', 'data.members', 'views.bookkeeping']],
  // The device keeps those of its own person.
  [/^\/api\/register-shifts\?.*\boperator_id=all\b/, ['views.registerShifts']],
];

/** The device lacks what was paid before its database was made, but knows the floor. */
const BILL_LIST = /^\/api\/orders\?(?!.*\bview=pos-floor\b).*\bpage_size=/;

/** Whether a register that works from its own database asks the service for this, as long as that answers. */
export async function isServiceFirst(url: string): Promise<boolean> {
  const { active, status } = state.offlineMode;
  if (!localFirstEnabled() || active || status?.networkAvailable === false) return false;
  // What it knows better is laid over them, but an order that is on its way could stand there twice.
  // Whoever may not see the turnover gets the open ones, which the device picks.
  if (BILL_LIST.test(url)) return !status?.pendingOrders && state.boot?.permissions.sales_totals?.read !== false;
  const path = url.split('?')[0]!;
  const [, madeOf] = SERVICE_FIRST.find(([pattern]) => pattern.test(path) || pattern.test(url)) ?? [];
  return !!madeOf && !(await isWorkWaiting(madeOf));
}

/** What the service said of it is what the register goes on from; `readOwn` reads the device's answer to the same. */
export async function takeServedAnswer(
  url: string,
  answer: unknown,
  readOwn: () => Promise<{ body?: unknown } | undefined>,
): Promise<void> {
  const { data } = (answer ?? {}) as { data?: unknown };
  if (data && /^\/api\/members\/\d+\/wallet\b/.test(url)) takeServedWallet(data as MemberWallet);
  if (data && BILL_LIST.test(url)) {
    const own = (await readOwn())?.body as { data?: Order[] } | undefined;
    Object.assign(answer as object, { data: withOwnBills(data as Order[], own?.data) });
  }
  const saved = offlineData();
  if (data && saved && /^\/api\/receivables\?/.test(url)) savedViews(saved).receivables = data as ReceivableList;
}

/** The service lacks orders that it has refused, and says nothing of what it has refused of others. */
function withOwnBills(served: Order[], own: Order[] = []): Order[] {
  const known = offlineData()?.orders;
  const bills = normalizeLocalServerOrders(served).map(bill => rowById(known, bill.id) ?? bill);
  return [...own.filter(bill => bill.id < 0 && !serviceBillId(bill)), ...bills];
}

async function isWorkWaiting(parts: readonly Section[]): Promise<boolean> {
  if (!parts.length || !offlinePendingCount()) return false;
  if (parts.includes('data.orders') && (await offlineQueuedOrders()).length) return true;
  const changes = await offlineQueuedMutations();
  return changes.some(({ request }) =>
    ruledWrite(request.method, request.path)?.rule.touches.some(part => parts.includes(part)),
  );
}
