/** Whole rupiah: Rp12.345, -Rp1.500. */
export function idr(value: number | string | null | undefined): string {
  const amount = Math.round(Number(value ?? 0));
  const digits = String(Math.abs(amount)).replace(/\B(?=(\d{3})+$)/g, '.');
  return `${amount < 0 ? '-' : ''}Rp${digits}`;
}

/**
 * What a total was rounded by, in whole rupiah, so that the rows above it add up to it: they are rounded too, each by itself.
 * Without their `amounts`, its half is that of the tax above, which goes up.
 */
export function wholeRounding(adjustment: number | string | null | undefined, amounts: readonly number[] = []): number {
  const exact = Number(adjustment ?? 0);
  if (!amounts.length) return -Math.round(-exact);
  return Math.round(amounts.reduce((rest, amount) => rest + amount - Math.round(amount), exact));
}
