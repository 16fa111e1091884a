import { carryChange, isSameValue } from '../../shared/carry-change';
import { withNotes } from '../../shared/order-notes';
import type { Order, StoredMutation } from '../../shared/records';
import { sameId } from '../../shared/row-by-id';

type Fields = Readonly<Record<string, unknown>>;
type Line = { id: number; quantity: number };

/** What a request says of itself, not of the bill. */
const OF_REQUEST = [
  'lines',
  'action',
  'store_id',
  'operation_reason_id',
  'admin_approval_token',
  'local_admin_approval',
  'expected_update_time',
  'expected_offline_operation_id',
];
const AMOUNTS: Record<string, keyof Order> = { additional_fee: 'manual_fee_total', tip: 'manual_tip_total' };

/** What a bill says of that which a change is about, in the form of the change. */
export interface Subject {
  fields: Fields;
  /** The quantities of the lines that the change names, in its order. */
  quantities: number[];
}

const namesIn = (body: Fields) => Object.keys(body).filter(name => !OF_REQUEST.includes(name));

export function subjectOf(bill: Order, body: Fields): Subject {
  const fields = namesIn(body).map(name => [name, saidOf(bill, body, name)]);
  const lineOf = (id: number) => bill.lines?.find(line => sameId(line.id, id));
  const quantities = linesOf(body).map(({ id }) => Number(lineOf(id)?.quantity ?? 0));
  return { fields: Object.fromEntries(fields), quantities };
}

/** Of a delivery, a bill knows more than can be changed. */
function saidOf(bill: Order, body: Fields, name: string): unknown {
  if (name in AMOUNTS) return bill[AMOUNTS[name]!] ?? 0;
  return name === 'delivery' ? typedOf(bill.delivery, body) : (bill[name as keyof Order] ?? null);
}

function typedOf(delivery: unknown, body: Fields): Fields {
  const known = { ...(delivery as Fields | null) };
  return Object.fromEntries(Object.keys(body['delivery'] ?? {}).map(field => [field, known[field] ?? '']));
}

/** Additions have no lines of the bill. */
function linesOf({ lines }: Fields): Line[] {
  return Array.isArray(lines) && lines.every(({ id }) => id !== undefined) ? lines : [];
}

export function isMemo(body: Fields): boolean {
  return namesIn(body).join() === 'notes';
}

/** What several people write into a memo contradicts nothing: each line stands for itself. */
function memoOfAll(before: unknown, wanted: unknown, newest: unknown): string {
  const linesIn = (text: unknown) => withNotes('', text).split('\n').filter(Boolean);
  return carryChange(linesIn(before), linesIn(wanted), linesIn(newest)).join('\n');
}

/**
 * The body of a change as it goes to a bill that others have changed meanwhile; nothing when they have changed the same. What
 * the change only repeats stays as they left it.
 */
export function laidOverBill({ request, optimistic }: StoredMutation, body: Fields, bill: Order): Fields | undefined {
  const was = optimistic?.was as Subject | undefined;
  if (!was) return undefined;
  const now = subjectOf(bill, body);
  // Earlier versions have saved all of a delivery.
  const saved: Fields = { ...was.fields, delivery: typedOf(was.fields['delivery'], body) };
  // Others say what shall be done, not how the bill shall be.
  const setsValues = request.method === 'PATCH';
  const next = (before: unknown, wanted: unknown, newest: unknown) => {
    if (setsValues && isAlike(before, wanted)) return newest;
    if (isAlike(before, newest) || (setsValues && isAlike(wanted, newest))) return wanted;
    throw new Conflict();
  };
  const nextOf = (name: string) => (name === 'notes' ? memoOfAll : next)(saved[name], body[name], now.fields[name]);
  try {
    const fields = Object.keys(now.fields).map(name => [name, nextOf(name)]);
    const lines = linesOf(body)
      .map((line, place) => ({ ...line, quantity: next(was.quantities[place], line.quantity, now.quantities[place]) }))
      .filter((_, place) => now.quantities[place]);
    return {
      ...body,
      ...Object.fromEntries(fields),
      ...(linesOf(body).length > 0 && { lines }),
      expected_update_time: bill.update_time,
      expected_offline_operation_id: null,
    };
  } catch (failure) {
    if (failure instanceof Conflict) return undefined;
    throw failure;
  }
}

class Conflict extends Error {}

/** Nothing, none and 0 are the same, and so are a number and its text. */
function isAlike(one: unknown, other: unknown): boolean {
  if ([one, other].some(value => typeof value === 'object' && value)) return isSameValue(one, other);
  return String(one || '') === String(other || '');
}
