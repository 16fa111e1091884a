/*
 * Counts visits to the service's own website straight from the request log and answers them on one
 * GET route. The chosen range becomes a lower bound, a bucket length and a list of bucket starts,
 * which the statements share as named values. Two SQL fragments narrow the rows in steps: first
 * visits to the page, then those with a browser-like agent and a status below 400. The summary,
 * the timeline and the top-ten lists are all built on these fragments, so they count the same
 * rows.
 */
import type { LandingReply, Views } from '../../../../src/shared/requests/service/consoles/landing';
import { queryOf } from '../../request-body';
import { type Family, newRoutes } from '../../service';
import { DEVICE, IS_LANDING_PAGE, timeRange } from './log-queries';

const MINUTES_15 = 15 * 60_000;
/**
 * coalesce() makes a request without a user agent count as a bot; without it the test would be
 * NULL and the row would fall out of both the bots and the views.
 */
const IS_BOT = `coalesce(body ->> 'user_agent', '') NOT LIKE 'Mozilla/%'`;
const IS_LOCAL = `body ->> 'ip_address' IN ('127.0.0.1', '::1', '::ffff:127.0.0.1')`;
const LANGUAGE = `CASE body ->> '$.query.lang' WHEN 'id' THEN 'Bahasa Indonesia' WHEN 'zh-CN' THEN '中文' ELSE 'English' END`;
const SOURCE = `coalesce(nullif(substr(body ->> 'referer', instr(body ->> 'referer', '://') + 3), ''), 'Direct')`;
const COUNTRY = `CASE WHEN body ->> 'region_code' IS NULL THEN 'Not reported' ELSE 'Indonesia' END`;

/** Who visits the service's own website. */
export const landingAnalytics: Family = ({ records, now }) =>
  newRoutes().get('/api/zorim/landing-analytics', c => {
    const until = now();
    const { range, include_local } = queryOf(c);
    const { since, bucket, buckets } = timeRange(range, until);
    // Local visits count unless the query says include_local=0. The flag goes in as 1 or 0 because
    // SQL tests it as a number.
    const values = { since, bucket, recent: until - MINUTES_15, local: Number(include_local !== '0') };
    const visits = `FROM request_log WHERE body ->> 'start_time' >= @since AND ${IS_LANDING_PAGE}
      AND (@local OR NOT ${IS_LOCAL})`;
    const viewed = `${visits} AND NOT ${IS_BOT} AND body ->> 'status_code' < 400`;
    const read = <Row = LandingReply['summary']>(sql: string) => {
      const named = Object.entries(values).filter(([name]) => sql.includes(`@${name}`));
      return records.query<Row>(sql, Object.fromEntries(named));
    };
    const by = (label: string) =>
      read<Views>(`SELECT ${label} AS label, count(*) AS views ${viewed} GROUP BY 1 ORDER BY 2 DESC LIMIT 10`);
    // Both statements aggregate without GROUP BY, so each gives exactly one row even for an empty
    // log. The second reads from the wider fragment, because bots and failures are just what the
    // narrower one leaves out.
    const summary = {
      ...read(`SELECT count(*) AS page_views, count(DISTINCT body ->> 'ip_address') AS unique_ips,
        count(DISTINCT body ->> 'ip_address') FILTER (WHERE body ->> 'start_time' >= @recent) AS active_ips,
        count(*) FILTER (WHERE ${IS_LOCAL}) AS local_views ${viewed}`)[0],
      ...read(`SELECT count(*) FILTER (WHERE ${IS_BOT}) AS known_bots,
        count(*) FILTER (WHERE NOT ${IS_BOT} AND body ->> 'status_code' >= 400) AS failed_requests ${visits}`)[0],
    };
    const counted = read<{
      time: number;
      views: number;
    }>(`SELECT CAST(body ->> 'start_time' / @bucket AS INTEGER) * @bucket AS time, count(*) AS views
      ${viewed} GROUP BY 1`);
    // The query returns no row for a bucket without views. Both sides round down to multiples of
    // the bucket, so the starts match as keys and the gaps become 0.
    const views = new Map(counted.map(row => [row.time, row.views]));
    const timeline = buckets.map(time => ({ time, views: views.get(time) ?? 0 }));
    const breakdowns = { pages: by(LANGUAGE), sources: by(SOURCE), devices: by(DEVICE), countries: by(COUNTRY) };
    return { data: { summary, until, timeline, ...breakdowns } };
  });
