import { isNewerBill } from '../../shared/bills';
import type { OfflineSnapshot, Order } from '../../shared/records';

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

export function keepServedBill(bill: Order): void {
  const served: ServedBill = { bill, at: Date.now() };
  const prefix = prefixOf(bill.store_id);
  try {
    localStorage.setItem(prefix + bill.id, JSON.stringify(served));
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

/** The device has written this copy. What it was told before and lacks was closed elsewhere. */
export function forgetServedBills({ posData, savedAt, storeId }: OfflineSnapshot): void {
  const saved = new Map(posData.orders.map(order => [Number(order.id), order]));
  for (const { bill, at } of servedBills(Number(storeId))) {
    const row = saved.get(bill.id);
    if (row ? row.offline_pending || !isNewerBill(bill, row) : at < savedAt)
      localStorage.removeItem(prefixOf(bill.store_id) + bill.id);
  }
}

/** After a sign-out nobody may read here who the customers were. */
export function dropServedBills(): void {
  try {
    for (const key of keysOf(KEY)) localStorage.removeItem(key);
  } catch {
    // Without storage there is nothing.
  }
}

function prefixOf(storeId: number): string {
  return `${KEY}${storeId}.`;
}

function keysOf(prefix: string): string[] {
  return Object.keys(localStorage).filter(key => key.startsWith(prefix));
}
