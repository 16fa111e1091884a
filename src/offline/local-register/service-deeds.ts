import { billIdIn, serviceIdOf } from '../../shared/bills';
import type { LocalIdMappings, Order, OrderLine, StoredMutation } from '../../shared/records';
import { CodedError } from '../../shared/requests/coded-error';
import { rowById, sameId } from '../../shared/row-by-id';
import { serviceBillId } from '../../shell/known-bills';
import { noteOwner } from '../../shell/late-replies';
import { noteSilentFailure } from '../../shell/silent-failures';
import { state } from '../../shell/state';
import { tr } from '../../shell/texts/language';
import { orders } from '../../subsystems';
import { billsIn } from '../copy/queued-bills';
import { offlineQueuedMutations, offlineQueuedOrders } from '../device-queues';
import { offlineData } from '../offline-data';
import { refusalOf } from '../saved-entries';
import { offlinePendingCount } from '../status/offline-status';
import { catchUpLocalRegister } from './catch-up';
import { databaseWatermark } from './steady-read';
import { queueLocalSync } from './sync-loop';
import { normalizeLocalServerOrders } from './working-orders';

/*
 * What a register with its own database can't do by itself, the service does: with its own ids, and on bills that are there
 * as the register shows them. What came of it is brought into the database under the register's ids.
 */

interface Deed {
  method: string;
  url: string;
  body?: BodyInit | null | undefined;
}

/** The request as the service understands it; fails while something of its bills still waits here. */
export async function namedForService({ method, url, body }: Deed): Promise<Deed> {
  const fields = typeof body === 'string' ? (JSON.parse(body) as Record<string, unknown>) : undefined;
  const bills = billsOf(url, fields);
  const refusal = await refusalOf(bills);
  if (refusal) throw refusal;
  if (await isWaiting(bills)) throw stillSending();
  const own = offlineData()?.orders?.filter(({ id }) => bills.includes(Number(id))) ?? [];
  // The version that the service gave goes out as it is.
  const isServed = own.some(
    ({ id, update_time }) => id === bills[0] && update_time === fields?.['expected_update_time'],
  );
  const request = { method, path: url, body: { ...fields, ...(isServed && { expected_offline_operation_id: null }) } };
  try {
    const named = globalThis.KuvoLocalPos?.prepare({ request } as StoredMutation, withKnownIds(own));
    if (!named) return { method, url, body };
    return { method, url: named.path, body: fields ? JSON.stringify(named.body) : body };
  } catch (failure) {
    throw (failure as CodedError).code === 'LOCAL_DEPENDENCY_PENDING' ? stillSending() : failure;
  }
}

/** The address of a bill at the service, if that has it. */
export function serviceAddress(url: string): string {
  return url.replace(/^\/api\/orders\/(-\d+)/, (own, id: string) => {
    const serviceId = serviceBillId(rowById(offlineData()?.orders, id) ?? { id: Number(id) });
    return serviceId ? `/api/orders/${serviceId}` : own;
  });
}

/** The bill of the address comes first. */
function billsOf(url: string, fields: Record<string, unknown> = {}): number[] {
  const others = [fields['source_order_id'], fields['target_order_id'], fields['order_id']];
  return [billIdIn(url), ...others.map(Number)].filter(Boolean);
}

async function isWaiting(bills: number[]): Promise<boolean> {
  if (!bills.length || !offlinePendingCount()) return false;
  const placed = (await offlineQueuedOrders()).map(({ localOrder }) => Number(localOrder.id));
  const changed = (await offlineQueuedMutations()).map(({ request }) => billsOf(request.path)[0] ?? 0);
  return [...placed, ...changed].some(id => bills.includes(id));
}

/** The service may have said its ids with the bill itself. */
function withKnownIds(own: readonly Order[]): LocalIdMappings {
  const { orders: known, order_lines: lines, ...others } = state.offlineMode.mappings ?? {};
  const idsOf = (rows: readonly (Order | OrderLine)[]) =>
    Object.fromEntries(rows.flatMap(row => (row.id < 0 ? [[row.id, serviceIdOf(row)]] : [])).filter(([, id]) => id));
  return {
    ...others,
    orders: { ...idsOf(own), ...known },
    order_lines: { ...idsOf(own.flatMap(({ lines = [] }) => lines)), ...lines },
  };
}

function stillSending(): Error {
  queueLocalSync(0, { wake: true });
  return new CodedError('LOCAL_DEPENDENCY_PENDING', tr('This bill is still being sent. Try again in a moment.'));
}

/** Has the service do it, and answers with the bills as the register has them from then on. */
export async function doAtService<Reply>(deed: Deed, send: (deed: Deed) => Promise<Reply>): Promise<Reply> {
  const named = await namedForService(deed);
  const sameOwner = noteOwner();
  const watermark = await databaseWatermark();
  try {
    const reply = await send(named);
    if (!sameOwner()) return reply;
    const [kept] = await Promise.all([keepBills(reply, watermark), readUntoldBill(named, reply)]);
    return kept;
  } finally {
    // Other records changed with them, or somebody else was faster.
    void catchUpLocalRegister();
  }
}

async function keepBills<Reply>(reply: Reply, watermark: number): Promise<Reply> {
  const { data } = (reply ?? {}) as { data?: object };
  const members = Object.entries(data ?? {});
  const kept = new Map<unknown, Order>();
  let itself: Order | undefined;
  for (const bill of billsIn(data)) {
    const own = await keepBill(bill, watermark);
    if (members.some(([, value]) => value === bill)) kept.set(bill, own);
    else itself = own;
  }
  if (!kept.size && !itself) return reply;
  const named = members.map(([name, value]) => [name, kept.get(value) ?? value]);
  return { ...reply, data: { ...Object.fromEntries(named), ...itself } };
}

/**
 * The bill that another one took in isn't part of the answer: until the database knows that it is closed, its table looks
 * taken, and the next guests' dishes would go there. Nor need that be whose session has ended: nobody could pay it.
 */
async function readUntoldBill({ url, body }: Deed, reply: unknown): Promise<void> {
  const { source_order_id } = typeof body === 'string' ? (JSON.parse(body) as { source_order_id?: number }) : {};
  const [, timed] = /^\/api\/orders\/(\d+)\/timed-items\//.exec(url) ?? [];
  const untold = Number(source_order_id ?? timed);
  const answered = billsIn((reply as { data?: object } | undefined)?.data);
  if (!untold || answered.some(({ id }) => sameId(id, untold))) return;
  await orders.refreshLocalPushedOrder({ order_id: untold }).catch(noteSilentFailure);
}

async function keepBill(bill: Order, watermark: number): Promise<Order> {
  const { kitchen_revision: _news, ...order } = bill;
  try {
    const stored = await orders.refreshLocalPushedOrder({ order_id: order.id }, { order, watermark });
    if (stored) return stored;
  } catch (failure) {
    noteSilentFailure(failure);
  }
  return normalizeLocalServerOrders([order])[0]!;
}
