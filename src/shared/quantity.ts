import type { OrderLine } from './records';

/** The finest quantity that bills keep. */
export function quantity(value: number): number {
  return Math.round((value + Number.EPSILON) * 1e6) / 1e6;
}

/** As people read it here, with a comma, and without the traces of binary fractions. */
export function quantityText(value: number | null | undefined): string {
  return String(quantity(Number(value ?? 0))).replace('.', ',');
}

/** How many things a line is. What is billed by time is one, however long it took. */
export function countOf({ quantity, timed_session }: Partial<Pick<OrderLine, 'quantity' | 'timed_session'>>): number {
  return timed_session ? 1 : Number(quantity ?? 0);
}
