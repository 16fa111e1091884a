/*
 * Keeps the list of runs and the plan on show up to date by reading them from the service. A
 * reading fetches the list, draws it, sets or stops the timer, and then fetches the one run that
 * is shown in detail. Since a forced reading can overtake an older one, each carries a generation
 * number, and after every wait it checks that it is still the newest before it touches shared
 * state. The pollStatus it leaves behind feeds the status line, which is redrawn separately.
 */
import { $ } from '../../consoles/shell/markup';
import { startTimer, state, stopTimer } from '../../consoles/shell/state';
import { toast } from '../../consoles/shell/toast';
import type { DataOf } from '../../shared/requests/module-request';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import { withinTime } from '../../shared/requests/time-limit';
import { loadMigrationEvidenceAudits } from './evidence';
import { showNoPlan } from './plan';
import { renderMigrationPlan } from './plan-view';
import { read, runPath } from './requests';
import { renderMigrationRuns } from './runs-table';

const EVERY = 3000;
/**
 * In milliseconds. The timeout message in readRuns spells out 20 seconds, so the two have to
 * change together.
 */
const LONGEST = 20_000;

/** The service works on it, so that it changes by itself. */
export function isActive({ status = '' }: MigrationRun): boolean {
  return ['previewing', 'queued', 'running'].includes(status);
}

const isShown = () => state.view === 'migration';

/** Reads the runs every three seconds, as long as one moves and somebody looks. */
export function updateMigrationPolling(): void {
  const isWanted = isShown() && state.migration.runs.some(isActive);
  // The timer is started only when none is running, because this is called after every reading and
  // would otherwise begin the interval afresh each time. A tick doesn't force, so it joins a slow
  // reading instead of aborting it.
  if (!isWanted) stopTimer('migration');
  else if (!state.timers.has('migration')) startTimer('migration', EVERY, () => refreshMigrationRuns(false));
}

/** One reading at a time, which later callers share; a forced one takes the place of the reading under way. */
export function refreshMigrationRuns(showToast = true, force = showToast): Promise<void> {
  const { migration } = state;
  if (migration.refreshPromise && !force) return migration.refreshPromise;
  migration.refreshController?.abort();
  const reading = readRuns(showToast);
  migration.refreshPromise = reading;
  return reading;
}

async function readRuns(showToast: boolean): Promise<void> {
  const { migration } = state;
  const controller = new AbortController();
  const generation = ++migration.refreshGeneration;
  const isNewest = () => generation === migration.refreshGeneration;
  migration.refreshController = controller;
  migration.pollStatus = { ...migration.pollStatus, pending: true, startedTime: Date.now() };
  const work = async (signal: AbortSignal) => {
    const runs = await read<DataOf<'GET /api/zorim/migrations/runs'>>('runs', signal);
    // An overtaken reading stops here; its older list would overwrite the newer one.
    if (!isNewest()) return;
    migration.runs = runs;
    renderMigrationRuns();
    updateMigrationPolling();
    // Part of the same work, so the list and the single run share one time limit and one abort
    // signal.
    await readCurrentRun(signal, isNewest);
  };
  try {
    await withinTime(LONGEST, work, controller);
    if (showToast && isNewest()) toast('Migration runs refreshed.');
  } catch (error) {
    const { name, status, message } = error as Error & { status?: number };
    // A reading that was overtaken has been aborted on purpose and must not report an error. A 401
    // isn't reported here either; the finally block still clears up for the newest reading.
    if (!isNewest() || status === 401) return;
    const problem = name === 'AbortError' ? 'The status request timed out after 20 seconds' : message;
    migration.pollStatus = { ...migration.pollStatus, pending: false, error: problem };
    refreshMigrationStatusDisplay();
    if (showToast) toast(problem, 'error');
  } finally {
    // Without this test an aborted reading, which ends later, would wipe the promise and
    // controller of the one that took its place.
    if (isNewest()) {
      migration.refreshPromise = null;
      migration.refreshController = null;
      if (migration.pollStatus) migration.pollStatus.pending = false;
    }
  }
}

/** Without a plan of the operator's own, the first run that moves is shown. */
export async function readCurrentRun(signal: AbortSignal | undefined, isNewest: () => boolean): Promise<void> {
  const { migration } = state;
  if (!isShown() || migration.opening) return;
  const { plan, scopeRevision, openings } = migration;
  // A plan on show wins, whether it moves or not; only without one is the list searched.
  const id = (plan ?? migration.runs.find(isWorthShowing))?.public_id;
  if (!id) return;
  // A run that no longer exists is an answer, not a failure, and becomes null; other errors go on
  // to the caller.
  const run = await read<DataOf<'GET /api/zorim/migrations/runs/{id}'>>(runPath(id), signal).catch(error => {
    if ((error as { status?: number }).status === 404) return null;
    throw error;
  });
  // The operator may have opened another run, changed the scope or left the view during the wait.
  // Any of these makes the reply stale, and it is dropped without a word.
  const isSameRun = migration.plan?.public_id === plan?.public_id && migration.openings === openings;
  if (!isNewest() || !isShown() || !isSameRun || migration.scopeRevision !== scopeRevision) return;
  migration.pollStatus = { runId: id, lastSuccess: Date.now(), pending: false, error: null };
  if (!run)
    return showNoPlan('No plan', `${id} is gone: somebody has cleaned it. Open another run from the list above.`);
  // Compared before the drawing, with the plan held until then: reading the same run again doesn't
  // load its audits again.
  const isOther = migration.plan?.public_id !== id;
  renderMigrationPlan(run);
  if (isOther) void loadMigrationEvidenceAudits();
}

/** A preview becomes a plan that can be started: beside a choice of the operator's own it may be somebody else's. */
function isWorthShowing(run: MigrationRun): boolean {
  // With one company selected, a run in "previewing" is passed over, while a "queued" or "running"
  // one still qualifies. Nothing is picked while a plan is being built here, nor a plan that was
  // abandoned.
  const { buildPending, abandonedPlans, selectedEnterprises } = state.migration;
  const isOfOthers = run.status === 'previewing' && selectedEnterprises.size > 0;
  return isActive(run) && !buildPending && !isOfOthers && !abandonedPlans.has(run.public_id);
}

/** Runs every second: only the times in the status go on. */
export function refreshMigrationStatusDisplay(): void {
  const { plan, pollStatus: poll } = state.migration;
  if (plan && isShown()) globalThis.KuvoMigrationProgress?.updateStatus($('#migration-plan-result'), plan, { poll });
}
