/*
 * Gives a snapshot of who is using the service, put together from three sources: the requests in
 * flight that the service holds in memory, the request log, and the open sign-ins on registers.
 * Addresses and users cover the last 15 minutes, whereas the recent requests are the last 40 in
 * the log, however old. Everything is read anew for each call, and nothing is stored.
 */
import type { LiveReply } from '../../../../src/shared/requests/service/consoles/traffic';
import type { UserRow } from '../../accounts';
import { type Family, newRoutes, type Service } from '../../service';
import { SIGN_IN_LASTS } from '../../sign-ins';

const MINUTES_15 = 15 * 60_000;

/** Who uses the service right now. */
export const liveAccess: Family = service =>
  newRoutes().get('/api/zorim/live', () => {
    const { records, now, inFlight } = service;
    // One object for both queries, so that addresses and users cover exactly the same window.
    const since = { since: now() - MINUTES_15 };
    // Gives the age instead of the start: a request begun at 1,000 and seen at 1,250 shows 250 ms.
    const active = [...inFlight].map(({ start_time, ...request }) => ({ ...request, elapsed_ms: now() - start_time }));
    // In the query for addresses, max() skips NULL, so an address shows a region as soon as one of
    // its requests has one. Its code and name are picked independently.
    const data: LiveReply = {
      active,
      ips: records.query(
        `SELECT body ->> 'ip_address' AS ip_address, max(body ->> 'region_code') AS region_code,
          max(body ->> 'region_name') AS region_name, count(*) AS request_count,
          count(DISTINCT body ->> 'path') AS endpoint_count,
          count(*) FILTER (WHERE body ->> 'status_code' >= 400) AS failures, max(body ->> 'start_time') AS last_seen_time
        FROM request_log WHERE body ->> 'start_time' >= @since GROUP BY 1 ORDER BY last_seen_time DESC LIMIT 50`,
        since,
      ),
      // With max(), SQLite takes the other columns from the row that has it.
      users: records.query(
        `SELECT body ->> 'user_name' AS user_name, body ->> 'company_id' AS company_id, count(*) AS request_count,
          count(*) FILTER (WHERE body ->> 'status_code' >= 400) AS failures,
          body ->> 'path' AS latest_path, max(body ->> 'start_time') AS last_seen_time
        FROM request_log WHERE body ->> 'start_time' >= @since AND body ->> 'user_id' IS NOT NULL
        GROUP BY body ->> 'user_id' ORDER BY last_seen_time DESC LIMIT 50`,
        since,
      ),
      sessions: registerSessions(service),
      recent: records.query(
        `SELECT body ->> 'start_time' AS start_time, body ->> 'status_code' AS status_code, body ->> 'method' AS method,
          body ->> 'path' AS path, body ->> 'user_name' AS user_name, body ->> 'ip_address' AS ip_address
        FROM request_log WHERE delete_time IS NULL ORDER BY id DESC LIMIT 40`,
        {},
      ),
    };
    return { data };
  });

/**
 * Goes through all users and gives one entry for each who is signed in on a register, however many
 * sign-ins they have.
 */
function registerSessions({ accounts, records }: Service): LiveReply['sessions'] {
  return records.list<UserRow>('users').flatMap(({ id, name, email, role, company_id }) => {
    const open = accounts.signIns.onRegisters(id);
    // An empty list vanishes in flatMap(), which drops the user from the result.
    if (!open.length) return [];
    // A sign-in without a begin time adds nothing here but still counts as a session. If none has
    // one, the times are null, since Math.min() of nothing would be Infinity. Otherwise the latest
    // begin plus the length of a sign-in gives the expiry.
    const begun = open.flatMap(({ begin_time = [] }) => begin_time);
    return {
      user_name: name,
      email,
      role,
      company_id,
      session_count: open.length,
      first_session_time: begun.length ? Math.min(...begun) : null,
      latest_expiry: begun.length ? Math.max(...begun) + SIGN_IN_LASTS : null,
    };
  });
}
