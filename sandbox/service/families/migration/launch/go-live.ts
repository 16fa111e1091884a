/*
 * Opens the tenants of a run in one of two ways: normally once its data is whole, or early by an
 * explicit handover of incomplete data. Both ways check the operator, load the run afresh,
 * validate the chosen administrators, open the tenants and then mark the run. Readiness is derived
 * from those marks and from the time stored when go-live was asked for, which for a few seconds
 * makes a live run look like a job that is still running.
 */
import type { Context } from 'hono';
import type {
  Administrator,
  GoLiveReadiness,
  IncompleteLaunch,
} from '../../../../../src/shared/requests/service/migration/launch';
import type { MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import { bodyFields } from '../../../request-body';
import { type Family, newRoutes, type Service } from '../../../service';
import { ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import { requireOperator } from '../../consoles/operator-session';
import { RunBook } from '../runs/run-book';
import type { StoredRun } from '../runs/run-record';
import { openTenants, type Tenants, tenantsOf } from './tenants';

const PATH = '/api/zorim/migrations/runs/:id';
/**
 * Holds, by the public id of a run, the time at which it went live. The checking period is counted
 * from it in milliseconds.
 */
const JOBS = 'migration-go-live';
/** The service checks the data before it says that the outlets are open. */
const CHECKING = 4000;
const SHORTEST_REASON = 5;

/** Opening what a run imported: once it is whole, or before that on somebody's own account. */
export const goLive: Family = service => {
  const runs = new RunBook(service);
  // Operators who may only migrate are turned away before the run is even looked up.
  const asked = async (c: Context) => {
    if (requireOperator(service, c).migration_only)
      throw new ServiceError(403, 'ZORIM_FORBIDDEN', 'Only operators of the platform bring outlets live.');
    const run = runs.find(c.req.param('id')!);
    return { run, record: runs.read(run), tenants: await tenantsOf(service, run) };
  };
  return newRoutes()
    .get(`${PATH}/go-live`, async c => {
      const { run, record, tenants } = await asked(c);
      return { data: readinessOf(service, run, record, tenants) };
    })
    .post(`${PATH}/go-live`, async c => {
      const { run, record, tenants } = await asked(c);
      const { status, blockers, activation_job } = readinessOf(service, run, record, tenants);
      // Asking again during the checking period returns the running job and doesn't open the
      // tenants a second time.
      if (activation_job) return { data: activation_job };
      if (status !== 'ready') throw new ServiceError(409, 'DODAVIV_NOT_READY', blockers?.[0]?.message ?? 'It is live.');
      // The administrators are resolved before openTenants is entered, so a wrong choice throws
      // while the outlets are still closed.
      openTenants(service, tenants, administratorsIn(await bodyFields(c), tenants));
      const policy = record.staging_refreshable ? { policy: 'retain_workflow_gaps' } : {};
      runs.mark(run, { activation: { status: 'activated', ...policy } });
      // Starts the checking period that readinessOf reports.
      service.values.set(JOBS, run.public_id, service.now());
      c.status(202);
      return { data: { status: 'queued' } };
    })
    .post(`${PATH}/open-incomplete`, async c => {
      const { run, record, tenants } = await asked(c);
      const body = await bodyFields(c);
      const offer = offerOf(record, tenants);
      // The offer stands for runs that have started and are queued, running, paused or failed. The
      // first two also need a pause, so only paused and failed runs get past this.
      if (offer.status !== 'available' || offer.pause_required)
        throw new ServiceError(409, 'DODAVIV_NOT_PAUSED', 'Pause this migration first.');
      if (body.confirmation !== `GO LIVE ${run.public_id}` || body.accept_incomplete !== true)
        throw new ServiceError(400, 'DODAVIV_NOT_ACCEPTED', 'Accept the incomplete data first.');
      // Spaces around the reason don't count: "  ok  " has two characters and is refused.
      if (String(body.reason ?? '').trim().length < SHORTEST_REASON)
        throw new ServiceError(
          400,
          'DODAVIV_REASON_MISSING',
          'Say why the outlets open before the migration finishes.',
        );
      const administrators = administratorsIn(body, tenants);
      // With manage_accounts_separately set, the list may be shorter or empty, but whoever is
      // named in it has still been checked above.
      if (!body.manage_accounts_separately && administrators.length < tenants.companies.length)
        throw new ServiceError(400, 'DODAVIV_ADMINISTRATOR_MISSING', 'Choose an administrator for each company.');
      openTenants(service, tenants, administrators);
      // A different mark from that of go-live, though readinessOf takes either one as live.
      runs.mark(run, { operational_handover: { status: 'open' } });
      return { data: { status: 'open' } };
    });
};

function readinessOf(service: Service, run: StoredRun, record: MigrationRun, tenants: Tenants): GoLiveReadiness {
  const { status, staging_refreshable, summary } = record;
  const begun = service.values.get<number>(JOBS, run.public_id);
  // A run that went live at 1,000 is checking until just before 5,000: it reports "ready" with a
  // running job, and from 5,000 on "activated" with none.
  const isChecking = begun !== undefined && service.now() < begun + CHECKING;
  const isLive = summary?.activation?.status === 'activated' || summary?.operational_handover?.status === 'open';
  // A run whose staging can be refreshed counts as whole even if its status is not "completed".
  const isWhole = status === 'completed' || !!staging_refreshable;
  const blockers = isWhole ? [] : [{ message: `This migration is ${status}: its data is not complete yet.` }];
  return {
    status: isChecking || (!isLive && isWhole) ? 'ready' : isLive ? 'activated' : 'blocked',
    blockers,
    activation_job: isChecking ? { status: 'running' } : null,
    ...placesOf(tenants),
    users: tenants.users.map(({ user: { id, company_id, name, email, role } }) => ({
      id,
      company_id,
      name,
      email,
      role,
    })),
    warnings: (summary?.cutover_readiness?.blockers ?? []).map(({ code, table, reason }) => ({
      code: code ?? '',
      table: table ?? '',
      message: reason ?? '',
    })),
    incomplete_launch: isWhole || isLive ? null : offerOf(record, tenants),
  };
}

function placesOf({ companies, stores }: Tenants): Required<Pick<GoLiveReadiness, 'companies' | 'stores'>> {
  return {
    companies: companies.map(({ company }) => ({ id: company.id, name: String(company.brand_name) })),
    stores: stores.map(({ store }) => ({ company_id: store.company_id!, name: store.name })),
  };
}

/**
 * With 10 tables and 7 completed checkpoints, 3 are unfinished. The processed rows also include
 * those read from tables that aren't completed yet. A run without a status or a start time gets no
 * offer.
 */
function offerOf({ status = '', start_time, ...run }: MigrationRun, tenants: Tenants): IncompleteLaunch {
  const { checkpoints = [], table_count = 0, source_row_count = 0, errors = [] } = run;
  const finished = checkpoints.filter(table => table.status === 'completed').length;
  return {
    status: start_time && ['queued', 'running', 'paused', 'failed'].includes(status) ? 'available' : 'unavailable',
    progress: {
      processed_rows: checkpoints.reduce((sum, { rows_read = 0 }) => sum + rows_read, 0),
      total_rows: source_row_count,
      unfinished_tables: table_count - finished,
      failed_rows: 0,
      retained_errors: errors.length,
      verification: 'not finished',
    },
    ...placesOf(tenants),
    users: tenants.users.map(({ user }) => ({
      id: user.id,
      company_id: user.company_id,
      name: user.name,
      email: user.email,
      phone: user.phone ? String(user.phone) : null,
    })),
    pause_required: status === 'queued' || status === 'running',
  };
}

/** Only people of the run's own companies. */
export function administratorsIn({ administrators }: Fields, { users }: Tenants): number[] {
  // Anything but an array counts as nobody chosen. Ids are compared strictly, so the string "5"
  // doesn't match user 5, and a single bad entry rejects the whole list.
  const chosen = Array.isArray(administrators) ? (administrators as Administrator[]) : [];
  return chosen.map(({ company_id, user_id }) => {
    const known = users.find(({ user }) => user.id === user_id && user.company_id === company_id);
    if (known) return known.user.id;
    throw new ServiceError(400, 'DODAVIV_ADMINISTRATOR_INVALID', 'Choose somebody who came with this company.');
  });
}
