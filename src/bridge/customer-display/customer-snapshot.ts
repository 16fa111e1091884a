import type { CustomerDisplayLine, CustomerDisplaySnapshot } from '../bridge-records';
import { encodedStoreKey } from './display-assignment';

/** What a writer gives: any of the fields, checked before anybody sees them. */
export type CustomerDisplayInput = { [Field in keyof CustomerDisplaySnapshot]?: unknown };

export const CUSTOMER_PREFIX = 'nalvo.customer-display.v1.';

const CLOCK_TOLERANCE = 60_000;
const STALE_AFTER = 15 * 60_000;
const MOST_LINES = 250;

/** Posts reach the display only through a channel that stays open. */
const channels = new Map<string, BroadcastChannel>();

export function customerKey(storeKey: string | number): string {
  return CUSTOMER_PREFIX + encodedStoreKey(storeKey);
}

export function channelName(storeKey: string | number): string {
  return `nalvo-customer-display-${encodedStoreKey(storeKey)}`;
}

/** The customer sees the bill only while it is being paid; at any other stage none of it is kept. */
export function normalizeCustomerSnapshot(value: unknown): CustomerDisplaySnapshot {
  const given = (value ?? {}) as CustomerDisplayInput;
  const paying = given.stage === 'checkout' || given.stage === 'partial';
  const ofBill = (field: unknown) => (paying ? field : undefined);
  return {
    version: 1,
    updated_at: timeOf(given.updated_at),
    store_key: text(given.store_key, 160),
    store_logo_url: ownPath(given.store_logo_url),
    stage: paying ? (given.stage as 'checkout' | 'partial') : 'idle',
    store_name: text(given.store_name, 160) || 'Kuvo POS',
    order_number: text(ofBill(given.order_number), 80),
    table_name: text(ofBill(given.table_name), 120),
    member_name: text(ofBill(given.member_name), 120),
    lines: paying && Array.isArray(given.lines) ? given.lines.slice(0, MOST_LINES).map(displayLine) : [],
    subtotal: amount(ofBill(given.subtotal)),
    discount: amount(ofBill(given.discount)),
    tax_fees: amount(ofBill(given.tax_fees)),
    rounding: amount(ofBill(given.rounding)),
    total: amount(ofBill(given.total)),
    paid: amount(ofBill(given.paid)),
    due: amount(ofBill(given.due)),
  };
}

/** Sends a snapshot to the displays of this browser. Never fails: the display is no reason to stop a sale. */
export function publishCustomerView(
  storage: Storage | undefined,
  channelClass: typeof BroadcastChannel | undefined,
  storeKey: string | number,
  snapshot: CustomerDisplayInput,
): CustomerDisplaySnapshot {
  const published = normalizeCustomerSnapshot({ ...snapshot, store_key: String(storeKey) });
  try {
    storage?.setItem(customerKey(storeKey), JSON.stringify(published));
  } catch {
    // A full storage leaves the channel.
  }
  const name = channelName(storeKey);
  try {
    const channel = channels.get(name) ?? (channelClass && new channelClass(name));
    if (channel) channels.set(name, channel);
    channel?.postMessage(published);
  } catch {
    channels.delete(name);
  }
  return published;
}

/** The stored snapshot, or an idle one when that is another outlet's, or too old to still be true. */
export function readCustomerView(storage: Storage | undefined, storeKey: string | number): CustomerDisplaySnapshot {
  try {
    const stored = JSON.parse(storage?.getItem(customerKey(storeKey)) ?? 'null');
    if (!stored) return normalizeCustomerSnapshot({});
    const snapshot = normalizeCustomerSnapshot(stored);
    const current = snapshot.store_key === String(storeKey) && Date.now() - snapshot.updated_at <= STALE_AFTER;
    return current ? snapshot : normalizeCustomerSnapshot({ store_key: storeKey });
  } catch {
    return normalizeCustomerSnapshot({});
  }
}

function displayLine(value: unknown): CustomerDisplayLine {
  const { name, detail, quantity, line_total, state } = (value ?? {}) as Partial<Record<string, unknown>>;
  return {
    name: text(name, 180) || 'Item',
    detail: text(detail, 300),
    quantity: Math.max(0, amount(quantity)),
    line_total: amount(line_total),
    state: state === 'placed' ? 'placed' : 'current',
  };
}

function timeOf(value: unknown): number {
  const [time, now] = [amount(value), Date.now()];
  return time > 0 && time <= now + CLOCK_TOLERANCE ? time : now;
}

function text(value: unknown, length: number): string {
  return String(value ?? '').slice(0, length);
}

function amount(value: unknown): number {
  const number = Number(value ?? 0);
  return Number.isFinite(number) ? number : 0;
}

/** Browsers read a backslash in an address as a slash, and two slashes lead to another origin. */
function ownPath(value: unknown): string {
  const path = String(value ?? '');
  return path.length <= 2_000 && /^\/(?![/\\])\S*$/.test(path) ? path : '';
}
