import type { Order } from '../../../shared/records';
import { cashierOrderDateKey } from './order-texts';

type NumberedOrder = Pick<Order, 'id' | 'order_number'> & Partial<Pick<Order, 'create_time'>>;

/** "VN-", a body, and eight digits of a hash. */
const LEGACY = /^VN-([\p{L}\p{N}._/-]+)-[0-9A-F]{8}$/u;

/** The number by which people call an order: whole, or in the few digits that are enough within a day. */
export function cashierDisplayOrderNumber(order: NumberedOrder, long = true): string {
  const number = String(order.order_number ?? '');
  if (/^\d{12}$/.test(number)) return long ? number : number.slice(-4);
  const legacy = LEGACY.exec(number)?.[1];
  if (legacy) return long || !/^\d+$/.test(legacy) ? legacy : legacy.slice(-3);

  const sequence = sequenceOf(number, order.id);
  if (!long) return sequence.slice(-3);
  return cashierOrderDateKey(order.create_time || Date.now()).replaceAll('-', '') + sequence;
}

/** The digits at the end of the number; those of the id when it has none. */
function sequenceOf(number: string, id: number): string {
  const last = (number || String(id)).split('-').filter(Boolean).at(-1) ?? '';
  const digits = last.replace(/\D/g, '') || String(id).replace(/\D/g, '');
  return digits.padStart(5, '0').slice(-5);
}
