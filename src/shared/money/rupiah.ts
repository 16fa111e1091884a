/** Whole rupiah: Rp12.345, -Rp1.500. */
export function idr(value: number | string | null | undefined): string {
  const amount = Math.round(Number(value ?? 0));
  const digits = String(Math.abs(amount)).replace(/\B(?=(\d{3})+$)/g, '.');
  return `${amount < 0 ? '-' : ''}Rp${digits}`;
}

/**
 * What a total was rounded by, in whole rupiah. The rows above it are rounded too, each by itself: with the amounts that they
 * add, and with what they take off behind a minus, it comes out so that they add up to the total. Without them, its half is
 * that of the tax above, which goes up.
 */
export function wholeRounding(
  adjustment: number | string | null | undefined,
  added: readonly number[] = [],
  taken = 0,
): number {
  const exact = Number(adjustment ?? 0);
  // A total that nobody has rounded has no such row.
  if (!exact || !added.length) return -Math.round(-exact);
  const lost = added.reduce((rest, amount) => rest + amount - Math.round(amount), Math.round(taken) - taken);
  return Math.round(exact + lost);
}
