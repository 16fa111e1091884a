/*
 * Lets outlets sell while the import of their history still runs. A request stores its time and
 * the chosen administrators, but opens nothing by itself. Each later read measures how much of the
 * preparation time has passed, and the first one after its end opens the tenants and marks the
 * run. Without such a read the outlets stay closed, however long ago the request was.
 */
import type { OperationalImport } from '../../../../../src/shared/requests/service/migration/direct';
import type { MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import type { Service } from '../../../service';
import { ServiceError } from '../../../service-error';
import type { Fields } from '../../../store/records';
import { administratorsIn } from '../launch/go-live';
import { openTenants, tenantsOf } from '../launch/tenants';
import { RunBook } from '../runs/run-book';
import type { StoredRun } from '../runs/run-record';

const OPENINGS = 'migration2-openings';
/** Menus, staff and printers come first; the history waits that long. */
const PREPARATION = 8000;

/**
 * The time starts the preparation clock. The administrators are ids of users here, not of old
 * employees, because openTenants compares them with user.id.
 */
interface Opening {
  time: number;
  administrators: number[];
}

/** Outlets that sell before their history is here. */
export class Openings {
  private readonly runs: RunBook;

  constructor(private readonly service: Service) {
    this.runs = new RunBook(service);
  }

  /** Every import that is still under way. What has been prepared meanwhile opens now. */
  async list(): Promise<OperationalImport[]> {
    const entries: OperationalImport[] = [];
    for (const run of this.runs.received()) {
      // Cancelled and finished runs give undefined and drop out, but a finished one may still have
      // its outlets opened by this call.
      const entry = await this.read(run);
      if (entry) entries.push(entry);
    }
    return entries;
  }

  async request(public_id: string, body: Fields): Promise<void> {
    const run = this.runs.find(public_id);
    const entry = await this.read(run);
    // Also refuses a run that read gave no entry for. Since a stored opening makes the status
    // 'preparing' or 'open', a second request cannot restart the clock or swap the administrators.
    if (entry?.status !== 'ready')
      throw new ServiceError(409, 'MIGRATION2_OPENING_INVALID', 'These outlets cannot be opened this way now.');
    const tenants = await tenantsOf(this.service, run);
    const administrators = administratorsIn(body, tenants);
    // Compared by count: two administrators for three companies give a 400.
    if (administrators.length < tenants.companies.length)
      throw new ServiceError(400, 'DODAVIV_ADMINISTRATOR_MISSING', 'Choose an administrator for each company.');
    const blocked = tenants.users.find(({ old, user }) => old.identity_blocker && administrators.includes(user.id));
    if (blocked) throw new ServiceError(409, 'DODAVIV_IDENTITY_BLOCKED', blocked.old.identity_blocker!);
    this.service.values.set(OPENINGS, public_id, { time: this.service.now(), administrators } satisfies Opening);
  }

  private async read(run: StoredRun): Promise<OperationalImport | undefined> {
    const { public_id, marks } = run;
    const record = this.runs.read(run);
    const { status: run_status = '', staging_refreshable, summary = {}, error } = record;
    // Comes before tenantsOf, which would otherwise create companies and outlets for a run that
    // was called off.
    if (run_status === 'cancelled') return undefined;
    const isFinished = run_status === 'completed' || !!staging_refreshable;
    const tenants = await tenantsOf(this.service, run);
    const opening = this.service.values.get<Opening>(OPENINGS, public_id);
    // Runs from 0 to 1: a request made 2000 ms ago gives 0.25, and from 8000 ms on it stays at
    // exactly 1, which the test for opening relies on.
    const prepared = opening ? Math.min(1, (this.service.now() - opening.time) / PREPARATION) : 0;
    const isLive = !!summary.operational_handover || summary.activation?.status === 'activated';
    // A later import of outlets that sell already has nothing to open.
    let isOpen = isLive || tenants.stores.every(({ store }) => store.active);
    // A prepared value of 1 means there is an opening, so the `!` below holds. Opening sets the
    // stores active, so later reads find isOpen true and do not come in here again.
    if (!isOpen && prepared === 1 && (run_status === 'running' || isFinished)) {
      openTenants(this.service, tenants, opening!.administrators);
      this.runs.mark(run, { operational_handover: { status: 'open' } });
      isOpen = true;
    }
    // Must stay after the opening step: an import that finishes during the preparation would
    // otherwise never open its outlets.
    if (isFinished) return undefined;
    const blockers = (summary.cutover_readiness?.blockers ?? []).map(({ reason = '' }) => ({ message: reason }));
    return {
      public_id,
      run_status,
      run_error: error ?? null,
      blockers,
      status: isOpen ? 'open' : opening ? 'preparing' : blockers.length ? 'blocked' : 'ready',
      ...(isLive && !opening && { incomplete_launch: { status: 'open' } }),
      companies: tenants.companies.map(({ company }) => ({ id: company.id, name: String(company.brand_name) })),
      stores: tenants.stores.map(({ store }) => ({ name: store.name })),
      users: tenants.users.map(({ old, user }) => ({
        id: user.id,
        company_id: user.company_id!,
        name: user.name,
        email: user.email,
        phone: user.phone ? String(user.phone) : null,
        can_issue_password: !old.identity_blocker,
      })),
      progress: prerequisites(record, prepared),
      source_cutoff_time: (marks.offline_transfer as { count_time: number }).count_time,
    };
  }
}

/** What an outlet needs to sell: everything that isn't history. */
function prerequisites(
  { tables = [], checkpoints = [] }: MigrationRun,
  prepared: number,
): OperationalImport['progress'] {
  // A date column is what marks a table as history; native tables without one have to be there
  // before an outlet sells.
  const needed = tables.filter(({ migration_mode, date_column }) => migration_mode === 'native' && !date_column);
  const done = new Set(checkpoints.flatMap(({ status, source_table }) => (status === 'completed' ? source_table : [])));
  const translated = needed.filter(({ source_table }) => done.has(source_table)).length;
  // Takes whichever is further, the translation or the clock. With 12 needed tables, 4 of them
  // translated and prepared at 0.5, it shows 6.
  return {
    completed_tables: Math.max(translated, Math.floor(needed.length * prepared)),
    total_tables: needed.length,
  };
}
