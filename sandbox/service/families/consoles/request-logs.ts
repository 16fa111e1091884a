/*
 * Serves the request log to operators: a filtered listing by page, newest first, and one request
 * in full. Count and listing use the same filter, so the number of pages fits the rows. The detail
 * adds the source lines around a failure, read from disk at that moment, so they show the file as
 * it is now.
 */
import { existsSync, readFileSync } from 'node:fs';
import type { LogDetail } from '../../../../src/shared/requests/service/consoles/request-logs';
import { queryOf } from '../../request-body';
import { type LoggedRequest, REQUEST_LOG } from '../../request-log';
import { type Family, newRoutes } from '../../service';
import { notFound } from '../../service-error';
import type { RecordFilter } from '../../store/record-filter';

const AROUND = 4;
const SEARCHED = ['path', 'user_name', 'ip_address', 'error_code', 'error_message'];

/** The log of all requests, a page at a time. */
export const requestLogs: Family = ({ records }) =>
  newRoutes()
    .get('/api/zorim/logs', c => {
      const { page = '1', limit = '50', search = '', method, from, to, failure } = queryOf(c);
      const size = Math.min(200, Number(limit) || 50);
      const filter: RecordFilter = {
        where: {
          method,
          start_time: { from: Number(from) || 0, below: Number(to) || Number.MAX_SAFE_INTEGER },
          status_code: { from: failure === 'true' ? 400 : 0 },
        },
        search: { text: search, in: SEARCHED },
      };
      const total = records.count(REQUEST_LOG, filter);
      const pages = Math.max(1, Math.ceil(total / size));
      // With 120 requests at 50 a page there are 3 pages, and asking for page 9 shows page 3, from
      // offset 100. An empty log is page 1 of 1.
      const shown = Math.min(pages, Math.max(1, Number(page) || 1));
      const listing = { ...filter, sort: '-start_time', limit: size, offset: (shown - 1) * size };
      // Stack and query are left out of the listing; the route for a single request sends them.
      const rows = records
        .list<LoggedRequest>(REQUEST_LOG, listing)
        .map(({ error_stack: _stack, query: _query, ...row }) => row);
      return { data: { total, page: shown, pages, rows } };
    })
    .get('/api/zorim/logs/:id{\\d+}', c => {
      const request = records.get<LoggedRequest>(REQUEST_LOG, Number(c.req.param('id')));
      if (!request) throw notFound('This request');
      return { data: { ...request, source_context: sourceOf(request) } };
    });

/** The lines around the one that failed, while the file is there. */
function sourceOf({ error_file: file, error_line: line }: LoggedRequest): LogDetail['source_context'] {
  if (!line || !file?.startsWith('sandbox/') || !existsSync(file)) return undefined;
  const first = Math.max(1, line - AROUND);
  const lines = readFileSync(file, 'utf8')
    .split('\n')
    .slice(first - 1, line + AROUND);
  return { file, line, lines: lines.map((text, index) => ({ number: first + index, text })) };
}
