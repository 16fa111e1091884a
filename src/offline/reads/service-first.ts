import type { MemberWallet, Order } from '../../shared/records';
import type { ReceivableList } from '../../shared/requests/service/books';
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
  // The device lacks what was paid before its database was made, but knows the floor.
  [/^\/api\/orders\?(?!.*\bview=pos-floor\b).*\bpage_size=/, ['data.orders']],
  // No bill tells of what customers pay back of what they owe.
  [/^\/api\/register-shift-summary$/, ['data.orders', 'data.members', 'views.bookkeeping']],
  // The device keeps those of its own person.
  [/^\/api\/register-shifts\?.*\boperator_id=all\b/, ['views.registerShifts']],
];

/** Whether a register that works from its own database asks the service for this, as long as that answers. */
export async function isServiceFirst(url: string): Promise<boolean> {
  const { active, status } = state.offlineMode;
  if (!localFirstEnabled() || active || status?.networkAvailable === false) return false;
  const path = url.split('?')[0]!;
  const [, madeOf] = SERVICE_FIRST.find(([pattern]) => pattern.test(path) || pattern.test(url)) ?? [];
  return !!madeOf && !(await isWorkWaiting(madeOf));
}

/** What the service said of it is what the register goes on from. */
export function takeServedAnswer(url: string, answer: unknown): void {
  const { data } = (answer ?? {}) as { data?: unknown };
  if (data && /^\/api\/members\/\d+\/wallet\b/.test(url)) takeServedWallet(data as MemberWallet);
  if (data && /^\/api\/orders\?/.test(url))
    Object.assign(answer as object, { data: normalizeLocalServerOrders(data as Order[]) });
  const saved = offlineData();
  if (data && saved && /^\/api\/receivables\?/.test(url)) savedViews(saved).receivables = data as ReceivableList;
}

async function isWorkWaiting(parts: readonly Section[]): Promise<boolean> {
  if (!parts.length || !offlinePendingCount()) return false;
  if (parts.includes('data.orders') && (await offlineQueuedOrders()).length) return true;
  const changes = await offlineQueuedMutations();
  return changes.some(({ request }) =>
    ruledWrite(request.method, request.path)?.rule.touches.some(part => parts.includes(part)),
  );
}
