import { formatTime, wallClock } from '../../shared/wall-clock';

const UNITS = ['B', 'KB', 'MB', 'GB', 'TB'];

export function number(value: unknown): string {
  return decimal(value, 3);
}

export function decimal(value: unknown, digits = 2): string {
  return (Number(value) || 0).toLocaleString('en-US', { maximumFractionDigits: digits });
}

/** In the browser's own time zone, like all times of the console. */
export function time(epoch: number | string | null | undefined): string {
  return formatTime(epoch, Intl.DateTimeFormat().resolvedOptions().timeZone);
}

export function shortTime(epoch: number | null | undefined): string {
  return epoch ? wallClock(epoch).slice(11) : '—';
}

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
  for (; size >= 1024 && unit < UNITS.length - 1; unit++) size /= 1024;
  const digits = unit === 0 ? 0 : size < 10 ? 2 : 1;
  return `${size.toFixed(digits)} ${UNITS[unit]}`;
}

export function percent(value: number, total: number): number {
  const share = total ? (value / total) * 100 : 0;
  return Math.min(100, Math.max(0, share || 0));
}
