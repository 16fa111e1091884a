const MINUTES = 24 * 60;

/**
 * The last minute of hours that repeat each day, as people typed them: "00:00" to "00:00" is the whole day, not its first
 * minute.
 */
export function lastMinute(start: string, end: string): string {
  if (!start || start !== end) return end;
  const minute = (Number(start.slice(0, 2)) * 60 + Number(start.slice(3, 5)) + MINUTES - 1) % MINUTES;
  return [Math.floor(minute / 60), minute % 60].map(part => String(part).padStart(2, '0')).join(':');
}
