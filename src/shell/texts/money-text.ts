/*
 * Formats numbers for the current locale and keeps each formatter for the next use.
 */
import { locale } from './language';

export { idr } from '../../shared/money/rupiah';

const formatters = new Map<string, Intl.NumberFormat>();

type Amount = number | string | null | undefined;

export function numberFormatter(inLocale: string = locale(), maximumFractionDigits = 2): Intl.NumberFormat {
  // Both parts are needed: money and stock differ only in their decimals, as in "id-ID:2" and
  // "id-ID:6".
  const key = `${inLocale}:${maximumFractionDigits}`;
  const formatter = formatters.get(key) ?? new Intl.NumberFormat(inLocale, { maximumFractionDigits });
  formatters.set(key, formatter);
  return formatter;
}

/**
 * Null and undefined count as zero.
 */
export function number(value: Amount): string {
  return numberFormatter().format(Number(value ?? 0));
}

/** Stock is kept in finer steps than money. */
export function stockNumber(value: Amount): string {
  return numberFormatter(undefined, 6).format(Number(value ?? 0));
}
