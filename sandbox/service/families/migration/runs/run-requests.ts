/*
 * Answers the HTTP requests that plan, start, steer, follow and reset migration runs. The handlers
 * hold little logic: they find the run by the id in the path, hand it to one RunBook shared by
 * these routes, and wrap the result in `data`. Bodies for plans and continuations pass through
 * `planRequest` first, so that the book gets lists of string ids. A reset goes furthest, since it
 * checks blockers and a typed phrase, then removes the tenants and at last the run.
 */
import type { Context } from 'hono';
import type { MigrationPlanRequest, MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import { formatTime } from '../../../../../src/shared/time/wall-clock';
import { bodyFields } from '../../../request-body';
import type { Received } from '../../../routes';
import { type Family, newRoutes } from '../../../service';
import { ServiceError } from '../../../service-error';
import { removeTenants } from '../launch/tenants';
import { RunBook } from './run-book';
import type { StoredRun } from './run-record';

const BASE = '/api/zorim/migrations';

/** Planning, starting and following migrations. */
export const migrationRuns: Family = service => {
  const runs = new RunBook(service);
  const named = (c: Context) => runs.find(c.req.param('id')!);
  // Wraps a synchronous change to a run as a handler with an empty answer. When `find` or the work
  // throws, that answer isn't reached and the error goes on to the caller.
  const command = (work: (run: StoredRun) => void) => (c: Context) => {
    work(named(c));
    return { data: {} };
  };
  return newRoutes()
    .get(`${BASE}/runs`, () => ({ data: runs.list() }))
    .get(`${BASE}/runs/:id`, c => ({ data: runs.read(named(c)) }))
    .post(`${BASE}/continuation`, async c => ({ data: runs.continuationOf(planRequest(await bodyFields(c))) }))
    .post(`${BASE}/plans`, async c => {
      c.status(202);
      return { data: runs.read(runs.plan(planRequest(await bodyFields(c)))) };
    })
    .post(`${BASE}/runs/:id/resync`, async c => {
      const { mode } = await bodyFields(c);
      // The mode is checked before the run is looked up, so a wrong mode is answered with 400 even
      // when the id is unknown too.
      if (mode !== 'full_refresh' && mode !== 'final_cutover')
        throw new ServiceError(400, 'DODAVIV_RESYNC_INVALID', 'A resync is a full refresh or the final cutover.');
      c.status(202);
      return { data: runs.read(runs.nextCycle(named(c), mode)) };
    })
    .post(`${BASE}/runs/:id/start`, async c => ({ data: runs.start(named(c), (await bodyFields(c)).plan_hash) }))
    .post(`${BASE}/runs/:id/capture`, async c => ({
      data: runs.start(named(c), (await bodyFields(c)).plan_hash, 'capture'),
    }))
    .post(
      `${BASE}/runs/:id/pause`,
      command(run => runs.pause(run)),
    )
    .post(
      `${BASE}/runs/:id/resume`,
      command(run => runs.resume(run)),
    )
    .post(
      `${BASE}/runs/:id/cancel`,
      command(run => runs.cancel(run)),
    )
    .get(`${BASE}/runs/:id/reset`, c => {
      const run = named(c);
      const blockers = runs.resetBlockers(run);
      return { data: { eligible: !blockers.length, blockers, confirmation_phrase: cleaningPhrase(run) } };
    })
    .post(`${BASE}/runs/:id/reset`, async c => {
      const run = named(c);
      // The blockers are worked out afresh, because the run may have changed since the page asked
      // whether it is eligible. The refusal names just the first of them.
      const [blocker] = runs.resetBlockers(run);
      if (blocker) throw new ServiceError(409, 'DODAVIV_RESET_BLOCKED', blocker.message);
      if ((await bodyFields(c)).confirmation !== cleaningPhrase(run))
        throw new ServiceError(
          400,
          'DODAVIV_CONFIRMATION_INVALID',
          `Type ${cleaningPhrase(run)} exactly as it stands.`,
        );
      // Tenants go first: if their removal fails, the run is still in the book and the reset can
      // be asked for again.
      await removeTenants(service, run);
      runs.remove(run);
      return { data: {} };
    })
    .get(`${BASE}/runs/:id/errors.txt`, c => {
      const run = runs.read(named(c));
      return c.text(errorReport(run), 200, {
        'Content-Disposition': `attachment; filename="${run.public_id}-errors.txt"`,
      });
    });
};

/**
 * Shared by the answer that shows the phrase and the check that compares it, so the two can't
 * drift apart. A run "mig-1" needs "CLEAN mig-1", case and space included.
 */
function cleaningPhrase({ public_id }: StoredRun): string {
  return `CLEAN ${public_id}`;
}

function planRequest(fields: Received<'POST /api/zorim/migrations/plans'>): MigrationPlanRequest {
  // Anything but an array becomes an empty list, and numbers become text: [7, "8"] gives ["7",
  // "8"]. Ids are compared with `includes` later, where 7 and "7" would differ.
  const ids = (given: unknown) => (Array.isArray(given) ? given.map(String) : []);
  return {
    ...(fields as MigrationPlanRequest),
    enterprise_ids: ids(fields.enterprise_ids),
    shop_ids: ids(fields.shop_ids),
  };
}

function errorReport({ public_id, status, error, errors = [], warnings = [] }: MigrationRun): string {
  const lines = [
    ...(error ? [`${error.code}: ${error.message}`] : []),
    ...errors.map(
      ({ code, source_schema, source_table, message, resolved, create_time }) =>
        `${formatTime(create_time)} ${code} ${source_schema}.${source_table}: ${message}${resolved ? ' (resolved)' : ''}`,
    ),
    ...warnings.map(warning =>
      typeof warning === 'string' ? warning : `${warning.code} ${warning.table}: ${warning.message}`,
    ),
  ];
  // The last empty string makes the text end with a line break.
  return [
    `Migration ${public_id}: ${status}`,
    '',
    ...(lines.length ? lines : ['No failures and no retries.']),
    '',
  ].join('\n');
}
