import type { Store } from '../../src/shared/records';
import { DEFAULT_TIME_ZONE, wallClock } from '../../src/shared/time/wall-clock';

type Outlet = Pick<Store, 'id' | 'timezone'>;

/** The day on which an order was taken, by the outlet's clocks: registers call it by that day and its last digits. */
export function dayOfOrder({ timezone }: Outlet, time: number): string {
  return wallClock(time, timezone || DEFAULT_TIME_ZONE)
    .slice(0, 10)
    .replaceAll('-', '');
}

/** The number of an outlet's order on that day. */
export function orderNumber(outlet: Outlet, time: number, order: number): string {
  return `SO-${dayOfOrder(outlet, time)}-${outlet.id}${String(order).padStart(3, '0')}`;
}
