import type { OrderLine } from './records';

/** The finest quantity that bills keep. */
export function quantity(value: number): number {
  return Math.round((value + Number.EPSILON) * 1e6) / 1e6;
}

/** As people read it here, with a comma, and without the traces of binary fractions. */
export function quantityText(value: number | null | undefined): string {
  return String(quantity(Number(value ?? 0))).replace('.', ',');
}

/** How often a line has its unit's price. Bills keep the units of a session rounded, which would cost parts of a rupiah. */
export function unitsOf({ quantity, timed_session: session }: Pick<OrderLine, 'quantity' | 'timed_session'>): number {
  return session?.charged_minutes ? session.charged_minutes / session.unit_minutes : quantity;
}

/** How many things a line is. What is billed by time is one, however long it took. */
export function countOf({ quantity, timed_session }: Partial<Pick<OrderLine, 'quantity' | 'timed_session'>>): number {
  return timed_session ? 1 : Number(quantity ?? 0);
}
