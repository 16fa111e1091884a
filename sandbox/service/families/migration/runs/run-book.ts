import { randomBytes } from 'node:crypto';
import { isLive } from '../../../../../src/shared/migration';
import type {
  ContinuationResult,
  MigrationPlanRequest,
  MigrationRun,
  RunSummary,
  StartResult,
} from '../../../../../src/shared/requests/service/migration/runs';
import { wallClock } from '../../../../../src/shared/time/wall-clock';
import type { Service } from '../../../service';
import { notFound, ServiceError } from '../../../service-error';
import { requireFreeOutlets } from './free-outlets';
import type { RunCommand } from './run-clock';
import { listedRun, runRecord, type StoredRun, workOf } from './run-record';
import { isSameChoice, reachesNow } from './same-choice';
import { companiesOf, selectedTables, shopsOf } from './source-tables';

const RUNS = 'migration-runs';

/** Every migration that was planned. What it shows follows from its commands and the time since. */
export class RunBook {
  constructor(private readonly service: Service) {}

  /** The newest first. */
  list(): MigrationRun[] {
    return this.stored().map(run => listedRun(run, this.service.now()));
  }

  find(public_id: string): StoredRun {
    const run = this.lookUp(public_id);
    if (run) return run;
    throw notFound('This migration');
  }

  lookUp(public_id: string): StoredRun | undefined {
    return this.service.records.first<StoredRun>(RUNS, { where: { public_id } });
  }

  read(run: StoredRun): MigrationRun {
    return runRecord(run, this.service.now());
  }

  /** `marks` say where a run comes from that wasn't planned here: `{ offline_transfer: true }`. */
  plan(request: MigrationPlanRequest, marks: RunSummary = {}): StoredRun {
    const public_id = newId();
    return this.add({ public_id, root_public_id: public_id, run_mode: request.run_mode, scope: request, marks });
  }

  /** The import of a capture that a PC has sent; it began when the last of it had arrived. */
  receive({ scope, create_time }: StoredRun, time: number): StoredRun {
    const public_id = newId();
    const lineage = { public_id, root_public_id: public_id, run_mode: scope.run_mode, scope };
    const marks = { offline_transfer: { count_time: create_time } };
    const run = this.add({ ...lineage, marks, commands: [{ action: 'start', time }], at_ease: true });
    return this.service.records.change(RUNS, run, { create_time: time }) as StoredRun;
  }

  /** What PCs have sent, the newest first. */
  received(): StoredRun[] {
    return this.stored().filter(run => run.at_ease);
  }

  /** As an operator asks for it: nobody builds a new cycle of a merchant who sells here already. */
  nextCycle(parent: StoredRun, mode: 'full_refresh' | 'final_cutover'): StoredRun {
    const { activation, operational_handover } = this.read(parent).summary ?? {};
    if (activation || operational_handover)
      throw conflict('DODAVIV_RESYNC_LIVE', 'These outlets are live already. Their data is not captured anew.');
    return this.resync(parent, mode);
  }

  /** The next cycle: the same companies and outlets, as they are now. Only an end that was chosen stays. */
  resync(parent: StoredRun, mode: 'full_refresh' | 'final_cutover'): StoredRun {
    const { status, staging_refreshable } = this.read(parent);
    if (!isLive(parent) || !(status === 'completed' || staging_refreshable))
      throw conflict('DODAVIV_RESYNC_INVALID', 'Only a finished capture of outlets in use has a next cycle.');
    const isRefresh = mode === 'full_refresh';
    const run_mode = isRefresh ? 'live_resync' : 'initial_cutover';
    const { scope, create_time } = parent;
    const now = this.service.now();
    const isOpenEnded = !scope.include_lifetime && reachesNow(scope, create_time);
    const end = isOpenEnded && { range_end: now, range_end_local: wallClock(now, scope.timezone).slice(0, 16) };
    return this.add({
      public_id: newId(),
      root_public_id: parent.root_public_id,
      parent_public_id: parent.public_id,
      run_mode,
      cycle_number: parent.cycle_number + 1,
      scope: { ...scope, ...end, run_mode, full_snapshot_refresh: isRefresh },
    });
  }

  /** The next cycle of a capture, which begins as soon as its rows are counted. */
  captureAgain(parent: StoredRun): StoredRun {
    const run = this.resync(parent, 'full_refresh');
    const { previewEnd } = workOf(run, this.service.now());
    return this.service.records.change(RUNS, run, { commands: [{ action: 'capture', time: previewEnd }] }) as StoredRun;
  }

  /** An earlier run of the same choice that has begun, and what would take it further. */
  continuationOf(request: MigrationPlanRequest): ContinuationResult {
    const earlier = this.stored().find(run => {
      // What was received stands at production; the PC that reaches the source knows nothing of it.
      if (run.at_ease) return false;
      const { status, start_time, summary } = this.read(run);
      const isOver = status === 'cancelled' || summary?.activation || summary?.operational_handover;
      const isSame = isSameChoice(run.scope, run.create_time, request, this.service.now());
      return start_time && !isOver && isSame && isLive(run) === isLive(request);
    });
    if (!earlier) return { found: false };
    const { public_id, status, staging_refreshable } = this.read(earlier);
    const isCaptured = isLive(earlier) && (status === 'completed' || staging_refreshable);
    const mayRefresh = isCaptured && !earlier.marks.offline_transfer;
    return { found: true, run_public_id: public_id, status, action: mayRefresh ? 'full_refresh' : 'continue' };
  }

  /** Only the plan that was reviewed; a second start tells how the first one stands. */
  start(run: StoredRun, hash: unknown, action: 'start' | 'capture' = 'start'): StartResult {
    const { status = '', plan_hash, start_time, summary } = this.read(run);
    if (!plan_hash || hash !== plan_hash)
      throw conflict('DODAVIV_PLAN_HASH_MISMATCH', 'This is not the plan that was reviewed. Read the run again.');
    if (start_time) return { status, already_started: true };
    if (status !== 'ready') throw conflict('DODAVIV_START_INVALID', `A migration that is ${status} cannot be started.`);
    if (!isLive(run) && summary?.cutover_readiness?.status !== 'ready')
      throw conflict(
        'DODAVIV_CUTOVER_BLOCKED',
        'Some tables have no mapping yet. Stage them live, or add the mappings.',
      );
    return { status: this.command(run, action).status! };
  }

  pause(run: StoredRun): void {
    const { status = '' } = this.read(run);
    if (!['queued', 'running'].includes(status))
      throw conflict('DODAVIV_PAUSE_INVALID', `A migration that is ${status} cannot be paused.`);
    this.command(run, 'pause');
  }

  resume(run: StoredRun): void {
    const { status = '', start_time, staging_refreshable } = this.read(run);
    if (!start_time || staging_refreshable || !['paused', 'failed'].includes(status))
      throw conflict('DODAVIV_RESUME_INVALID', `A migration that is ${status} cannot be resumed.`);
    this.command(run, 'resume');
  }

  cancel(run: StoredRun): void {
    const { status = '', summary } = this.read(run);
    const mayEnd = ['ready', 'queued', 'running', 'paused', 'failed'].includes(status);
    if (!mayEnd || summary?.activation || summary?.operational_handover)
      throw conflict('DODAVIV_CANCEL_INVALID', `A migration that is ${status} cannot be cancelled.`);
    this.command(run, 'cancel');
  }

  /** What was decided about a run, such as its activation. */
  mark(run: StoredRun, marks: RunSummary): StoredRun {
    return this.service.records.change(RUNS, run, { marks: { ...run.marks, ...marks } }) as StoredRun;
  }

  /** Why its staged rows can't be taken away. */
  resetBlockers(run: StoredRun): { message: string }[] {
    const { status = '', summary } = this.read(run);
    const blockers: string[] = [];
    if (['previewing', 'queued', 'running', 'paused'].includes(status)) blockers.push('Cancel this migration first.');
    if (summary?.activation?.status === 'activated' || summary?.operational_handover)
      blockers.push('Its outlets are live. Nothing of them can be cleaned.');
    if (this.stored().some(({ parent_public_id }) => parent_public_id === run.public_id))
      blockers.push('A later cycle stands on this migration.');
    return blockers.map(message => ({ message }));
  }

  remove(run: StoredRun): void {
    this.service.records.remove(RUNS, run);
  }

  private command(run: StoredRun, action: RunCommand['action']): MigrationRun {
    const commands = [...run.commands, { action, time: this.service.now() }];
    return this.read(this.service.records.change(RUNS, run, { commands }) as StoredRun);
  }

  private stored(): StoredRun[] {
    return this.service.records.list<StoredRun>(RUNS, { sort: '-create_time' });
  }

  private add(run: Partial<StoredRun> & Pick<StoredRun, 'scope'>): StoredRun {
    if (!companiesOf(run.scope).length || !shopsOf(run.scope).length)
      throw new ServiceError(400, 'DODAVIV_SCOPE_INVALID', 'Choose companies and outlets of the source.');
    selectedTables(run.scope, this.service.now());
    if (!run.parent_public_id) requireFreeOutlets(this.service, run.scope.target_mappings);
    const fields = { cycle_number: 0, parent_public_id: null, commands: [], marks: {}, ...run };
    return this.service.records.create(RUNS, fields) as StoredRun;
  }
}

function newId(): string {
  return `mig-${randomBytes(4).toString('hex')}`;
}

function conflict(code: string, message: string): ServiceError {
  return new ServiceError(409, code, message);
}
