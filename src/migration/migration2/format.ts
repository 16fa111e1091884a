/**
 * Turns raw counts, sizes and times into display text; every helper accepts null or undefined, so
 * callers can pass optional fields straight through.
 */
const MIB = 1024 ** 2;
const GIB = 1024 ** 3;

export const UNREPORTED = 'not reported';

export function number(value: number | null | undefined): string {
  return (value || 0).toLocaleString();
}

export function bytes(value: number | null | undefined): string {
  const size = value ?? 0;
  return size >= GIB ? `${(size / GIB).toFixed(2)} GiB` : `${(size / MIB).toFixed(1)} MiB`;
}

export function stamp(time: number | null | undefined): string {
  return time ? new Date(time).toLocaleString() : UNREPORTED;
}

/**
 * For 3725 seconds there are 62 whole minutes, which gives "1h 2m": seconds drop out from one hour
 * on, and a negative value counts as 0s.
 */
export function duration(seconds: number | null | undefined): string {
  if (typeof seconds !== 'number' || Number.isNaN(seconds)) return UNREPORTED;
  const whole = Math.max(0, Math.floor(seconds));
  const minutes = Math.floor(whole / 60);
  if (!minutes) return `${whole}s`;
  return minutes < 60 ? `${minutes}m ${whole % 60}s` : `${Math.floor(minutes / 60)}h ${minutes % 60}m`;
}

/** The service joins the words of a state by "_". */
export function words(text: string | null | undefined): string {
  return (text ?? '').replaceAll('_', ' ');
}
