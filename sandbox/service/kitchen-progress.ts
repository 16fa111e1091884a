import { quantity as rounded } from '../../src/shared/quantity';
import type { OrderLine } from '../../src/shared/records';
import type { OrderRow } from './bills';

/** What the kitchen has done of a bill, line by line: bills change, are split and merged while it cooks, and after. */

/** By line id. */
type Pieces = Record<number, number>;

const isDone = ({ kitchen_status }: OrderRow) => kitchen_status === 'ready' || kitchen_status === 'completed';

function cookedPieces(order: OrderRow): Pieces {
  if (!isDone(order)) return order.cooked_lines ?? {};
  const served = order.lines.filter(({ kitchen_hold }) => !kitchen_hold);
  return Object.fromEntries(served.map(({ id, quantity }) => [id, quantity]));
}

/** An order that is cooked comes back with what is new: nobody would look for that among dishes that are ready. */
export function backToKitchen(order: OrderRow, ordered_time: number): Partial<OrderRow> {
  return isDone(order) ? { kitchen_status: 'pending', cooked_lines: cookedPieces(order), ordered_time } : {};
}

/** What of an order's lines the kitchen has yet to cook. */
export function linesToCook({ lines, cooked_lines = {} }: Pick<OrderRow, 'lines' | 'cooked_lines'>): OrderLine[] {
  return lines
    .filter(({ kitchen_hold }) => !kitchen_hold)
    .map(line => ({ ...line, quantity: rounded(line.quantity - (cooked_lines[line.id] ?? 0)) }))
    .filter(({ quantity }) => quantity > 0);
}

/** Dishes that go to a bill of their own aren't cooked again there. */
export function splitProgress(
  order: OrderRow,
  going: readonly OrderLine[],
  made: readonly OrderLine[],
): Record<'source' | 'separated', Partial<OrderRow>> {
  const { kitchen_status } = order;
  if (isDone(order) || !order.cooked_lines) return { source: {}, separated: { kitchen_status } };
  const [source, separated]: Pieces[] = [{ ...order.cooked_lines }, {}];
  for (const [index, { id, quantity }] of going.entries()) {
    const cooked = Math.min(source![id] ?? 0, quantity);
    separated![made[index]!.id] = cooked;
    source![id] = (source![id] ?? 0) - cooked;
  }
  return { source: { cooked_lines: source! }, separated: { kitchen_status, cooked_lines: separated! } };
}

/** Two bills are one: what either kitchen order still lacks is cooked, and nothing twice. */
export function mergedProgress(target: OrderRow, source: OrderRow, added: readonly OrderLine[]): Partial<OrderRow> {
  if (isDone(target) && isDone(source)) return {};
  const cooked = cookedPieces(source);
  const moved = source.lines.map(({ id }, index) => [added[index]!.id, cooked[id] ?? 0]);
  return {
    kitchen_status: isDone(target) ? 'pending' : target.kitchen_status,
    cooked_lines: { ...cookedPieces(target), ...Object.fromEntries(moved) },
  };
}
