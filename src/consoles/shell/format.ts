/*
 * Turns raw numbers and times into the short texts of the console. Missing or unreadable figures
 * count as 0, so a gap in a reply still gives a text.
 */
import { formatTime, wallClock } from '../../shared/time/wall-clock';
import { whenUsed } from '../../shared/when-used';

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

export function number(value: unknown): string {
  return decimal(value, 3);
}

/** Making one takes longer than a whole row of a table. */
const formats = new Map<number, Intl.NumberFormat>();

export function decimal(value: unknown, digits = 2): string {
  // One format is kept per number of digits, made when first asked for.
  const format = formats.get(digits) ?? new Intl.NumberFormat('en-US', { maximumFractionDigits: digits });
  formats.set(digits, format);
  return format.format(Number(value) || 0);
}

const ownZone = whenUsed(() => Intl.DateTimeFormat().resolvedOptions().timeZone);

/** In the browser's own time zone, like all times of the console. */
export function time(epoch: number | string | null | undefined): string {
  return formatTime(epoch, ownZone());
}

/**
 * Both 0 and a missing time give a dash; otherwise the first eleven characters are cut off.
 */
export function shortTime(epoch: number | null | undefined): string {
  return epoch ? wallClock(epoch).slice(11) : '—';
}

export function day(epoch: number): string {
  return new Date(epoch).toLocaleDateString('en-GB', { day: 'numeric', month: 'short' });
}

/**
 * Shows two units and drops the rest without rounding: 3700 seconds become "1h 1m".
 */
export function duration(seconds: number | null | undefined): string {
  const total = Math.max(0, Number(seconds) || 0);
  const days = Math.floor(total / 86_400);
  const hours = Math.floor((total % 86_400) / 3600);
  const minutes = Math.floor((total % 3600) / 60);
  if (days) return `${days}d ${hours}h`;
  return hours ? `${hours}h ${minutes}m` : `${minutes}m ${Math.floor(total % 60)}s`;
}

export function bytes(value: number | null | undefined): string {
  let size = Number(value) || 0;
  let unit = 0;
  // Stops at the last unit, so larger sizes grow in TB.
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024;
  // 1536 bytes become 1.5 and read "1.50 KB"; whole bytes get no decimals.
  const digits = unit === 0 ? 0 : size < 10 ? 2 : 1;
  return `${size.toFixed(digits)} ${UNITS[unit]}`;
}

export function percent(value: number, total: number): number {
  // The check avoids a division by 0, and a share that is not a number becomes 0 below.
  const share = total ? (value / total) * 100 : 0;
  return Math.min(100, Math.max(0, share || 0));
}
