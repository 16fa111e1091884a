import type { Epoch, PosData } from '../../../shared/records';

interface Reservation {
  status: string;
  reservation_time: Epoch;
  table_id?: number | string | null;
}

const HOUR = 60 * 60 * 1000;

/** When guests are expected at each table soon, or should have come by now; the first of them. */
export function reservedTables({ reservations }: Pick<PosData, 'reservations'>, now = Date.now()): Map<number, Epoch> {
  const expected = new Map<number, Epoch>();
  for (const { status, reservation_time: time, table_id } of (reservations ?? []) as Reservation[]) {
    if (status !== 'confirmed' || !table_id || time < now - HOUR || time > now + 3 * HOUR) continue;
    const table = Number(table_id);
    expected.set(table, Math.min(time, expected.get(table) ?? time));
  }
  return expected;
}
