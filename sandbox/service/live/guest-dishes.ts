import { randomBytes } from 'node:crypto';
import type { OrderLine } from '../../../src/shared/records';
import type { OrderRow } from '../bills';
import type { Service } from '../service';
import type { GuestRequest } from './guest-requests';

/** A line that a guest ordered keeps the name of its request, and its place in there, wherever it is moved to. */
export type GuestLine = OrderLine & { guest_dish?: [request: number, place: number] };

/** Others know a bill by a number that nobody can guess. */
export function publicId(): string {
  return `ord_${randomBytes(16).toString('hex')}`;
}

export function markDishes(lines: OrderLine[], added: number[], request: number): GuestLine[] {
  return lines.map(line => {
    const place = added.indexOf(line.id);
    if (place < 0) return line;
    // The price that the guest was shown is none that a cashier has set: who turns out to be a member pays theirs.
    const { unit_price_override: _, ...dish } = line;
    return { ...dish, guest_dish: [request, place] };
  });
}

/** Before lines come to another bill: their guests follow them there, and no longer look at one that was merged. */
export function followDishes({ records }: Service, bill: OrderRow, merged?: OrderRow): OrderRow {
  const ids = (bill.lines as GuestLine[]).flatMap(({ guest_dish }) => guest_dish?.[0] ?? []);
  if (!ids.length) return bill;
  for (const request of records.list<GuestRequest>('qr-requests', { ids: [...new Set(ids)] })) {
    const known = billsOf(request).filter(id => id !== merged?.id && id !== bill.id);
    records.annotate('qr-requests', request, { bill_ids: [...known, bill.id] });
  }
  return { ...bill, public_id: bill.public_id ?? publicId() };
}

export function billsOf({ bill_ids, order_id }: GuestRequest): number[] {
  return bill_ids ?? (order_id ? [order_id] : []);
}
