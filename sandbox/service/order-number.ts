/** The day on which an order was taken, by the clocks in Jakarta. */
export function businessDay(time: number): string {
  const clock = new Date(time + 7 * 3_600_000);
  return clock.toISOString().slice(0, 10).replaceAll('-', '');
}

/** The number of an outlet's order on that day. */
export function orderNumber(outletId: number, time: number, order: number): string {
  return `SO-${businessDay(time)}-${outletId}${String(order).padStart(3, '0')}`;
}
