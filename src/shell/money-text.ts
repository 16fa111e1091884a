/*
 * Turns amounts into display text, reading null and undefined as 0. Rupiah have a fixed Indonesian
 * format, while the other numbers follow the current language through formatters kept in a map,
 * one for each pair of locale and maximum decimals.
 */
import { locale } from './language';

const rupiah = new Intl.NumberFormat('id-ID', { maximumFractionDigits: 0 });
const formatters = new Map<string, Intl.NumberFormat>();

type Amount = number | string | null | undefined;

/** Whole rupiah: Rp12.345, -Rp1.500. */
export function idr(value: Amount): string {
  const amount = Math.round(Number(value ?? 0));
  // The sign goes before Rp, so the format gets the absolute value: -1500.4 rounds to -1500 and
  // gives -Rp1.500.
  return `${amount < 0 ? '-' : ''}Rp${rupiah.format(Math.abs(amount))}`;
}

export function numberFormatter(inLocale: string = locale(), maximumFractionDigits = 2): Intl.NumberFormat {
  const key = `${inLocale}:${maximumFractionDigits}`;
  const formatter = formatters.get(key) ?? new Intl.NumberFormat(inLocale, { maximumFractionDigits });
  formatters.set(key, formatter);
  return formatter;
}

export function number(value: Amount): string {
  return numberFormatter().format(Number(value ?? 0));
}

/** Stock is kept in finer steps than money. */
export function stockNumber(value: Amount): string {
  return numberFormatter(undefined, 6).format(Number(value ?? 0));
}
