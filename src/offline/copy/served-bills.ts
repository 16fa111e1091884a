import type { Order } from '../../shared/records';
import { state } from '../../shell/state';
import { localFirstEnabled } from '../device-support';
import { billsIn } from './queued-bills';

/*
 * The device's copy of the outlet is made now and then. Bills that the service tells of in between are kept here until
 * a copy has them, over a restart too: without the network a table would look free, and a paid bill unpaid.
 */

const KEY = 'nalvo.pos.served-bill.v1.';
/** Beyond this, the oldest go. */
const MOST = 300;

interface ServedBill {
  bill: Order;
  /** When the register heard of it. */
  at: number;
}

/** Takes the bills of an answer of the service. */
export function noteServedBills(answer: unknown): void {
  const { active, status } = state.offlineMode;
  if (active || localFirstEnabled() || !status?.enabled || !status.snapshotAvailable) return;
  for (const bill of billsIn(answer)) if (bill.id > 0) keep({ bill, at: Date.now() });
}

function keep(served: ServedBill): void {
  const prefix = prefixOf(served.bill.store_id);
  try {
    localStorage.setItem(prefix + served.bill.id, JSON.stringify(served));
    const ids = keysOf(prefix).map(key => Number(key.slice(prefix.length)));
    if (ids.length > MOST) localStorage.removeItem(prefix + Math.min(...ids));
  } catch {
    // Without storage, the next copy is the first to have it.
  }
}

export function servedBills(storeId: number): ServedBill[] {
  try {
    return keysOf(prefixOf(storeId)).map(key => JSON.parse(localStorage.getItem(key)!));
  } catch {
    return [];
  }
}

/** The device has written a copy with these orders. */
export function forgetServedBills(orders: readonly Order[] = []): void {
  const saved = new Map(orders.map(order => [Number(order.id), order]));
  for (const { bill } of servedBills(Number(state.storeId))) {
    const { offline_pending, update_time } = saved.get(bill.id) ?? {};
    if (offline_pending || Number(update_time) >= Number(bill.update_time))
      localStorage.removeItem(prefixOf(bill.store_id) + bill.id);
  }
}

function prefixOf(storeId: number): string {
  return `${KEY}${storeId}.`;
}

function keysOf(prefix: string): string[] {
  return Object.keys(localStorage).filter(key => key.startsWith(prefix));
}
