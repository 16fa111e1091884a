/** The number of an outlet's order on that day. */
export function orderNumber(outletId: number, day: Date, order: number): string {
  return `SO-${day.toISOString().slice(0, 10).replaceAll('-', '')}-${outletId}${String(order).padStart(3, '0')}`;
}
