/*
 * Answers the HTTP routes for direct transfers: the overall status, pairing codes, jobs with their
 * reports, and the early opening of outlets. The handlers check the request and leave the work to
 * four helpers built on the same service. Reading the config is more than a lookup, since listing
 * jobs and openings also moves them forward. Issuing a code and starting a job need the transfer
 * key in the environment; a started job can only have the request's own origin as its receiver.
 */
import type {
  CapturedSourceRun,
  JobAction,
  Migration2Status,
  TransferJob,
} from '../../../../../src/shared/requests/service/migration/direct';
import { formatTime } from '../../../../../src/shared/time/wall-clock';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes } from '../../../service';
import { ServiceError } from '../../../service-error';
import { requireOperator } from '../../consoles/operator-session';
import { RunBook } from '../runs/run-book';
import { Openings } from './openings';
import { PairingCodes } from './pairing-codes';
import { TransferBook } from './transfer-book';

const BASE = '/api/zorim/migration2';
const REPORTS = '/var/lib/kuvo/migration2/reports';
const MAPPING_VERSION = 'mapper 4.2.0';

/**
 * Read from the environment at each call, not once at start. An empty value counts as
 * unconfigured.
 */
const isConfigured = () => !!process.env.NALVO_MIGRATION_TRANSFER_SECRET;

/** Sends captures straight to production. One installation plays both sides, and reaches nobody else. */
export const directMigration: Family = service => {
  const runs = new RunBook(service);
  const codes = new PairingCodes(service);
  const transfers = new TransferBook(service);
  const openings = new Openings(service);
  // Called first in a handler, so that a 409 leaves no code issued and no job started.
  const requireKey = () => {
    if (!isConfigured())
      throw new ServiceError(409, 'MIGRATION2_UNCONFIGURED', 'Configure the existing migration transfer key first.');
  };
  // The Record type demands an entry for each JobAction. Only resume and resync take a pairing
  // code; for the other two a code that was sent along is ignored.
  const actions: Record<JobAction, (id: string, pairing_code?: string) => unknown> = {
    pause: id => transfers.pause(id),
    refresh: id => transfers.refresh(id),
    resume: (id, code) => transfers.resume(id, code),
    resync: (id, code) => transfers.resync(id, code),
  };
  return newRoutes()
    .get(`${BASE}/config`, async () => {
      // Jobs come first: what they finish sending is imported from then on.
      const jobs = transfers.list();
      const data: Migration2Status = {
        configured: isConfigured(),
        can_resync_local: true,
        reports_directory: REPORTS,
        sources: capturedRuns(runs),
        pairs: codes.list(),
        jobs,
        operational_imports: await openings.list(),
      };
      return { data };
    })
    .post(`${BASE}/pairs`, c => {
      requireKey();
      c.status(201);
      return { data: codes.issue() };
    })
    .post(`${BASE}/pairs/:id/rotate`, c => ({ data: codes.rotate(c.req.param('id')) }))
    .delete(`${BASE}/pairs/:id`, c => {
      codes.revoke(c.req.param('id'));
      return { data: {} };
    })
    .post(`${BASE}/jobs`, async c => {
      requireKey();
      const { source_run_id, receiver_url, pairing_code } = await bodyFields(c);
      const { origin } = new URL(c.req.url);
      // An origin has scheme, host and port but no path, and the comparison is exact: a trailing
      // slash in receiver_url is enough for a 422.
      if (receiver_url !== origin)
        throw new ServiceError(422, 'MIGRATION2_RECEIVER_UNKNOWN', `From here only ${origin} can be reached.`);
      transfers.start({
        source_run_id: String(source_run_id),
        receiver: origin,
        pairing_code: String(pairing_code ?? ''),
      });
      c.status(202);
      return { data: {} };
    })
    .post(`${BASE}/jobs/:id/:action{pause|refresh|resume|resync}`, async c => {
      const { id, action } = c.req.param();
      const { pairing_code } = await bodyFields(c);
      // The route's pattern lets only the four action names through, which is what makes the cast
      // hold. An empty or absent code becomes undefined, and an action that returns nothing
      // answers with an empty object.
      return { data: actions[action as JobAction](id, pairing_code ? String(pairing_code) : undefined) ?? {} };
    })
    .get(`${BASE}/jobs/:id/report.txt`, c => {
      const job = transfers.read(c.req.param('id'));
      return c.text(reportOf(job), 200, { 'Content-Disposition': `attachment; filename="migration2-${job.id}.txt"` });
    })
    .post('/api/zorim/migrations/runs/:id/parallel-open', async c => {
      // Checked before the body is read or the run is looked up, so these operators get a 403
      // whatever id they send.
      if (requireOperator(service, c).migration_only)
        throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'Only operators of the platform bring outlets live.');
      // This only records the request. The outlets open later, when openings.list finds the
      // preparation time over, hence the 202.
      await openings.request(c.req.param('id'), await bodyFields(c));
      c.status(202);
      return { data: {} };
    });
};

/** What was read from the source on this PC. */
function capturedRuns(runs: RunBook): CapturedSourceRun[] {
  return runs.list().flatMap(({ public_id, status = '', summary = {}, scope, update_time, ...rows }) => {
    const { source_capture, selected, offline_transfer } = summary;
    // The empty array makes flatMap drop the run: one without a source capture has nothing to
    // send, and one with an offline transfer is not offered here.
    if (!source_capture || offline_transfer) return [];
    return {
      ...{
        public_id,
        status,
        source_capture,
        rows: (rows.native_row_count ?? 0) + (rows.archive_row_count ?? 0),
        updated: update_time ?? 0,
      },
      companies: selected?.enterprises?.map(({ id, name }) => name ?? id).join(', ') ?? '',
      outlets: selected?.shops ?? [],
      scope: { shop_ids: scope?.shop_ids ?? [] },
      mapping_version: MAPPING_VERSION,
    };
  });
}

/** What the operator keeps: its second line finds the job again. */
function reportOf({ id, source_run_id, receiver, status, phase, error, events }: TransferJob): string {
  // The error line is there only when the job has an error. The empty string at the end gives the
  // text its final line break, and the events keep the order the job lists them in.
  return [
    `Migration 2.0 · ${source_run_id} to ${receiver}`,
    `KUVO-MIGRATION2-RETRY: ${id}`,
    `Status: ${status} · ${phase}`,
    ...(error ? [`${error.code}: ${error.message}`] : []),
    '',
    ...events.map(({ created, code, message }) => `${formatTime(created)} ${code} ${message}`),
    '',
  ].join('\n');
}
