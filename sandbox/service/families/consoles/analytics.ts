import { type Family, newRoutes } from '../../service';
import { ServiceError } from '../../service-error';

const MINUTE = 60_000;
const HOUR = 60 * MINUTE;

/** How far back, and how long a column of the timeline is. */
const RANGES: Record<string, [range: number, bucket: number] | undefined> = {
  '1h': [HOUR, 5 * MINUTE],
  '24h': [24 * HOUR, HOUR],
  '7d': [7 * 24 * HOUR, 6 * HOUR],
  '30d': [30 * 24 * HOUR, 24 * HOUR],
};

const FAILURES = `count(*) FILTER (WHERE body ->> 'status_code' >= 400) AS failures`;
const IS_LANDING = `body ->> 'method' = 'GET' AND body ->> 'path' IN ('/', '/home.html')
  AND body ->> 'user_id' IS NULL AND body ->> 'status_code' < 400`;
const TIMES = `coalesce(avg(body ->> 'duration_ms'), 0) AS average_ms, coalesce(max(body ->> 'duration_ms'), 0) AS slowest_ms`;
const DEVICE = `CASE WHEN body ->> 'user_agent' LIKE '%Tablet%' OR body ->> 'user_agent' LIKE '%iPad%' THEN 'Tablet'
  WHEN body ->> 'user_agent' LIKE '%Mobile%' THEN 'Phone'
  WHEN body ->> 'user_agent' LIKE 'Mozilla/%' THEN 'Desktop' ELSE 'Other' END`;
const FROM = `FROM request_log WHERE body ->> 'start_time' >= @since`;

/** Traffic over a range of time. */
export const analytics: Family = ({ records, now }) =>
  newRoutes().get('/api/zorim/analytics', c => {
    const range = RANGES[c.req.query('range') ?? '24h'];
    if (!range) throw new ServiceError(400, 'INVALID_RANGE', 'Choose one of the ranges on offer.');
    const [length, bucket] = range;
    const since = now() - length;
    const read = (sql: string) => records.query(sql, { since });
    const counted = records.query<{ bucket_time: number }>(
      `SELECT CAST(body ->> 'start_time' / @bucket AS INTEGER) * @bucket AS bucket_time, count(*) AS requests, ${FAILURES},
        count(*) FILTER (WHERE ${IS_LANDING}) AS landing_views ${FROM} GROUP BY 1`,
      { since, bucket },
    );
    const found = new Map(counted.map(row => [row.bucket_time, row]));
    const first = Math.floor(since / bucket) * bucket;
    const timeline = Array.from({ length: Math.floor((now() - first) / bucket) + 1 }, (_, index) => {
      const bucket_time = first + index * bucket;
      return found.get(bucket_time) ?? { bucket_time, requests: 0, failures: 0, landing_views: 0 };
    });
    const data = {
      overview: read(`SELECT count(*) AS requests, count(*) FILTER (WHERE ${IS_LANDING}) AS landing_views, ${FAILURES},
        count(DISTINCT body ->> 'ip_address') AS unique_ips, count(DISTINCT body ->> 'user_id') AS unique_users,
        count(*) FILTER (WHERE body ->> 'path' LIKE '/api/%') AS api_requests, ${TIMES} ${FROM}`)[0],
      timeline,
      regions: read(`SELECT body ->> 'city_name' AS city_name, body ->> 'region_name' AS region_name,
        body ->> 'region_code' AS region_code, count(*) AS requests ${FROM} GROUP BY 1, 2, 3 ORDER BY 4 DESC LIMIT 10`),
      devices: read(`SELECT ${DEVICE} AS device, count(*) AS requests ${FROM} GROUP BY 1 ORDER BY 2 DESC`),
      statuses: read(`SELECT (body ->> 'status_code' / 100) || 'xx' AS status_group, count(*) AS requests ${FROM}
        GROUP BY 1 ORDER BY 1`),
      landing_pages: read(`SELECT body ->> 'path' AS path, count(*) AS views ${FROM} AND ${IS_LANDING}
        GROUP BY 1 ORDER BY 2 DESC LIMIT 10`),
      endpoints: read(`SELECT body ->> 'method' AS method, body ->> 'path' AS path, count(*) AS requests, ${FAILURES},
        ${TIMES} ${FROM} GROUP BY 1, 2 ORDER BY 3 DESC LIMIT 50`),
    };
    return c.json({ data });
  });
