/**
 * Writes amounts as whole rupiah, with null as Rp0.
 */
const rupiah = new Intl.NumberFormat('id-ID', { maximumFractionDigits: 0 });

/** Whole rupiah: Rp12.345, -Rp1.500. */
export function idr(value: number | string | null | undefined): string {
  // Rounded before the sign is chosen: -0.4 gives Rp0, not -Rp0.
  const amount = Math.round(Number(value ?? 0));
  return `${amount < 0 ? '-' : ''}Rp${rupiah.format(Math.abs(amount))}`;
}
