import { ServiceError } from '../../service-error';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** How far back, and how long a column of the timeline is. */
const RANGES: Record<string, [length: number, bucket: number] | undefined> = {
  '1h': [HOUR, 5 * MINUTE],
  '24h': [24 * HOUR, HOUR],
  '7d': [7 * 24 * HOUR, 6 * HOUR],
  '30d': [30 * 24 * HOUR, 24 * HOUR],
};

/** A range up to now, and where each column of its timeline begins, empty ones too. */
export function timeRange(name = '24h', until: number): { since: number; bucket: number; buckets: number[] } {
  const range = RANGES[name];
  if (!range) throw new ServiceError(400, 'INVALID_RANGE', 'Choose one of the ranges on offer.');
  const [length, bucket] = range;
  const since = until - length;
  const first = Math.floor(since / bucket) * bucket;
  const buckets = Array.from(
    { length: Math.floor((until - first) / bucket) + 1 },
    (_, index) => first + index * bucket,
  );
  return { since, bucket, buckets };
}

/** The service's own website; with a sign-in, the same address is the program. */
export const IS_LANDING_PAGE = `body ->> 'method' = 'GET' AND body ->> 'path' IN ('/', '/home.html')
  AND body ->> 'user_id' IS NULL`;

export const DEVICE = `CASE WHEN body ->> 'user_agent' LIKE '%Tablet%' OR body ->> 'user_agent' LIKE '%iPad%' THEN 'Tablet'
  WHEN body ->> 'user_agent' LIKE '%Mobile%' THEN 'Phone'
  WHEN body ->> 'user_agent' LIKE 'Mozilla/%' THEN 'Desktop' ELSE 'Other' END`;
