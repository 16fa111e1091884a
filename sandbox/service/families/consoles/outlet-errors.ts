/*
 * Shows which outlets of a company were hit by failures of the service, in words that support
 * staff can pass on. It reads the latest failed requests from the log, deals them out to the
 * company's outlets, and groups each outlet's share by request and error code. Failures that
 * belong to no known outlet get a group list of their own. At most 500 requests are looked at, and
 * the reply says when there were more.
 */
import type { Store } from '../../../../src/shared/records';
import type { ErrorGroup } from '../../../../src/shared/requests/service/consoles/outlet-errors';
import type { Row } from '../../demo/demo-business';
import { queryOf } from '../../request-body';
import { type LoggedRequest, REQUEST_LOG } from '../../request-log';
import { type Family, newRoutes } from '../../service';
import { notFound, ServiceError } from '../../service-error';
import { companiesWithOutlets } from './company-choices';

const HOUR = 3_600_000;
/**
 * A name that isn't here gives undefined, which the route turns into a 400.
 */
const RANGES: Record<string, number | undefined> = { '1h': HOUR, '24h': 24 * HOUR, '7d': 7 * 24 * HOUR };
const INSPECTED = 500;

/** What people at the outlet notice, by the beginning of the request that fails. */
const EXPLANATIONS: [request: RegExp, title: string, meaning: string, next_step: string][] = [
  [
    /^POST \/api\/orders/,
    'New orders could not be saved',
    'The service failed while it saved an order. The register may have kept it, or the cashier had to try again.',
    'Ask the outlet whether its latest orders are in the list, then look at the error code below.',
  ],
  [
    /^GET \/api\/reports/,
    'A report could not be made',
    'The service gave up while it computed a report. Sales are not affected.',
    'Try the report with a shorter period. If that works, the period holds too many records.',
  ],
  [
    /./,
    'The service failed to answer a request',
    'Something that a person at the outlet asked for did not work.',
    'Find the request in the log by its ID and see where it failed.',
  ],
];

/** Failures of the service itself, by outlet and kind. */
export const outletErrors: Family = service => {
  const { records, now } = service;
  return newRoutes()
    .get('/api/zorim/outlet-errors/companies', () => ({ data: companiesWithOutlets(service) }))
    .get('/api/zorim/outlet-errors', c => {
      const { company_id, store_id, range = '24h' } = queryOf(c);
      const company = records.get('companies', Number(company_id));
      if (!company) throw notFound('This company');
      const length = RANGES[range];
      if (!length) throw new ServiceError(400, 'INVALID_RANGE', 'Choose one of the periods on offer.');
      // Starts at status 500, so refusals such as 404 don't count. The order, latest first,
      // matters twice: the limit then drops the oldest, and the grouping relies on it. One more
      // than the limit is asked for, to learn whether there are more.
      const failed = records.list<LoggedRequest>(REQUEST_LOG, {
        company: company.id,
        where: { start_time: { from: now() - length }, status_code: { from: 500 } },
        sort: '-start_time',
        limit: INSPECTED + 1,
      });
      const inspected = failed.slice(0, INSPECTED);
      const stores = records.list<Store & Row>('stores', { company: company.id });
      // Built from all outlets and not just the chosen one; otherwise a failure at another outlet
      // would show up as unassigned.
      const known = new Set(stores.map(({ id }) => id));
      // A request without an outlet counts as 0, which is no outlet's id, and so ends up here.
      const unassigned = inspected.filter(request => !known.has(request.store_id ?? 0));
      const outlets = stores
        .filter(({ id }) => !store_id || id === Number(store_id))
        .map(({ id, name }) => {
          // An outlet without failures stays in the list with 0 and no groups.
          const own = inspected.filter(request => request.store_id === id);
          return { name, recorded_failures: own.length, errors: groupsOf(own) };
        });
      // With 501 requests found, limited is true and 500 are counted; with exactly 500 it is false
      // and the numbers are complete.
      const data = {
        outlets: outlets.sort((one, other) => other.recorded_failures - one.recorded_failures),
        unassigned: groupsOf(unassigned),
        unassigned_failures: unassigned.length,
        coverage: 'Covers requests that the service answered with a failure of its own.',
        limited: failed.length > INSPECTED,
        inspected_limit: INSPECTED,
        observed_time: now(),
      };
      return { data };
    });
};

/** The latest first, as they come. */
function groupsOf(requests: LoggedRequest[]): ErrorGroup[] {
  // A Map keeps the order in which its keys came, so the groups are ordered by their latest
  // failure.
  const groups = new Map<string, LoggedRequest[]>();
  for (const request of requests) {
    // The error code is part of the key, so one path that fails in two ways gives two groups.
    // Paths are compared as they are, so /a/1 and /a/2 stay apart.
    const key = `${request.method} ${request.path} ${request.error_code}`;
    groups.set(key, [...(groups.get(key) ?? []), request]);
  }
  return [...groups.values()].map(group => {
    // As the requests come latest first, the first of a group is its latest and the last its
    // earliest. A group is made with its first request, so it is never empty.
    const latest = group[0]!;
    const [, title, meaning, next_step] = EXPLANATIONS.find(([kind]) => kind.test(`${latest.method} ${latest.path}`))!;
    // The count and the times cover the whole group, but the technical details are those of the
    // latest request alone.
    return {
      title,
      meaning,
      next_step,
      occurrences: group.length,
      first_seen: group.at(-1)!.start_time,
      last_seen: latest.start_time,
      technical: {
        code: latest.error_code ?? 'UNKNOWN',
        method: latest.method,
        path: latest.path,
        status: latest.status_code,
        request_id: latest.request_id,
        account: latest.user_name,
        message: latest.error_message,
        file: latest.error_file,
        line: latest.error_line,
      },
    };
  });
}
