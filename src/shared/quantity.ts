import type { OrderLine } from './records';

/** The finest quantity that bills keep. */
export function quantity(value: number): number {
  return Math.round((value + Number.EPSILON) * 1e6) / 1e6;
}

/** How many things a line is. What is billed by time is one, however long it took. */
export function countOf({ quantity, timed_session }: Partial<Pick<OrderLine, 'quantity' | 'timed_session'>>): number {
  return timed_session ? 1 : Number(quantity ?? 0);
}
