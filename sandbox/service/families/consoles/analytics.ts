/*
 * Computes the traffic figures from request_log, with the counting left to SQL. The fragments at
 * the top are shared by the queries, so that a failure or a landing view means the same in each
 * figure. timeRange gives the start and the list of buckets; the counted rows are laid over that
 * list to make a timeline without gaps.
 */
import type { AnalyticsReply } from '../../../../src/shared/requests/service/consoles/traffic';
import { queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { DEVICE, IS_LANDING_PAGE, timeRange } from './log-queries';

const FAILURES = `count(*) FILTER (WHERE body ->> 'status_code' >= 400) AS failures`;
const IS_LANDING = `${IS_LANDING_PAGE} AND body ->> 'status_code' < 400`;
const TIMES = `coalesce(avg(body ->> 'duration_ms'), 0) AS average_ms, coalesce(max(body ->> 'duration_ms'), 0) AS slowest_ms`;
const FROM = `FROM request_log WHERE body ->> 'start_time' >= @since`;

/** Traffic over a range of time. */
export const analytics: Family = ({ records, now }) =>
  newRoutes().get('/api/zorim/analytics', c => {
    const { since, bucket, buckets } = timeRange(queryOf(c).range, now());
    const read = <Row>(sql: string) => records.query<Row>(sql, { since });
    // Rounds a start time down to its bucket: with a bucket of 60000, 125000 gives 2 and then
    // 120000. The result has to equal an entry of buckets, or the row is not found below.
    const counted = records.query<AnalyticsReply['timeline'][number]>(
      `SELECT CAST(body ->> 'start_time' / @bucket AS INTEGER) * @bucket AS bucket_time, count(*) AS requests, ${FAILURES},
        count(*) FILTER (WHERE ${IS_LANDING}) AS landing_views ${FROM} GROUP BY 1`,
      { since, bucket },
    );
    const found = new Map(counted.map(row => [row.bucket_time, row]));
    // SQL returns no row for a bucket without requests, so zeros fill its place.
    const timeline = buckets.map(
      bucket_time => found.get(bucket_time) ?? { bucket_time, requests: 0, failures: 0, landing_views: 0 },
    );
    // Totals without GROUP BY give one row even for an empty log; coalesce in TIMES turns the
    // missing average into 0.
    const [overview] = read<AnalyticsReply['overview']>(
      `SELECT count(*) AS requests, count(*) FILTER (WHERE ${IS_LANDING}) AS landing_views, ${FAILURES},
        count(DISTINCT body ->> 'ip_address') AS unique_ips, count(DISTINCT body ->> 'user_id') AS unique_users,
        count(*) FILTER (WHERE body ->> 'path' LIKE '/api/%') AS api_requests, ${TIMES} ${FROM}`,
    );
    const data: AnalyticsReply = {
      overview: overview!,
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
    return { data };
  });
