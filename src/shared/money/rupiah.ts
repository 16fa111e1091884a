/** Whole rupiah: Rp12.345, -Rp1.500. */
export function idr(value: number | string | null | undefined): string {
  const amount = Math.round(Number(value ?? 0));
  const digits = String(Math.abs(amount)).replace(/\B(?=(\d{3})+$)/g, '.');
  return `${amount < 0 ? '-' : ''}Rp${digits}`;
}

/** What a total was rounded by, in whole rupiah: its half is that of the tax above, which goes up, and the rows add up. */
export function wholeRounding(adjustment: number | string | null | undefined): number {
  return -Math.round(-Number(adjustment ?? 0));
}
