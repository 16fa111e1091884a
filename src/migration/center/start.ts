/*
 * Decides whether the plan on the screen may start, shows that on the button and its badge, and
 * sends the start. `startState` works from its arguments alone, `updateMigrationCommitControls`
 * feeds it from `state.migration` and draws the outcome, and `commitMigrationPlan` asks that
 * outcome again before it sends anything. `startPending` is the lock between them: it is set
 * before the request and released once the request and the refresh of the runs are over.
 */
import { $ } from '../../consoles/shell/markup';
import { state } from '../../consoles/shell/state';
import { toast, toastFailure } from '../../consoles/shell/toast';
import { isLive, isPreparing } from '../../shared/migration';
import type { DataOf } from '../../shared/requests/module-request';
import { isRefusal } from '../../shared/requests/refusal';
import type { SentTo } from '../../shared/requests/service';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import type { MigrationConfig } from '../../shared/requests/service/migration/source';
import { tell } from './areas';
import { runPath, send } from './requests';
import { refreshMigrationRuns } from './runs';
import { renderMigrationScope } from './scope';

interface StartState {
  mayStart: boolean;
  text: string;
  /** The plan can start, or it can't or needs attention. */
  look?: 'good' | 'bad';
}

/** Whether the shown plan may start, and in one phrase why, or what its run does. */
export function startState(plan: MigrationRun | null, config: MigrationConfig | null, isStarting: boolean): StartState {
  // `waits` gives a neutral badge for a state that passes or needs no repair, `refuses` a bad one
  // for something that needs attention. Neither lets the plan start.
  const waits = (text: string): StartState => ({ mayStart: false, text });
  const refuses = (text: string): StartState => ({ mayStart: false, text, look: 'bad' });
  // Asked before the status, because a plan whose start is being sent can still say `ready`.
  if (isStarting) return waits('QUEUEING MIGRATION');
  if (!plan) return waits('BUILD A PLAN');
  const { status = '', error, start_time, checkpoints, summary } = plan;
  if (isPreparing(plan)) return waits('PREPARING READ-ONLY PLAN');
  if (status === 'failed') {
    if (error?.code === 'DODAVIV_PREVIEW_INTERRUPTED') return refuses('PREVIEW INTERRUPTED');
    // Without a start time and without checkpoints the run failed while it was still a preview.
    // Either of them shows that the migration itself had begun.
    return refuses(!start_time && !checkpoints?.length ? 'PREVIEW FAILED' : 'MIGRATION NEEDS ATTENTION');
  }
  if (status === 'running') return waits('MIGRATING');
  if (['queued', 'paused', 'completed', 'cancelled'].includes(status)) return waits(status.toUpperCase());

  const isPortable = !!summary?.offline_transfer;
  const isMapped = summary?.cutover_readiness?.status === 'ready';
  // A live plan may start with gaps in its mappings, a cutover may not. With the gates open and
  // readiness other than `ready`, a live plan gets "STAGING READY · WORKFLOW GAPS REPORTED", while
  // a cutover falls through to "MAPPINGS NEED FIXES".
  const mayStart = status === 'ready' && isOpenFor(plan, config) && (isLive(plan) || isMapped);
  if (mayStart) {
    const staging = isMapped ? 'LIVE STAGING READY' : 'STAGING READY · WORKFLOW GAPS REPORTED';
    return { mayStart, text: isLive(plan) ? staging : 'CUTOVER READY', look: 'good' };
  }
  if (!isMapped) return refuses('MAPPINGS NEED FIXES');
  if (isPortable) return refuses('TRANSFER KEY REQUIRED');
  return refuses(config?.commit_enabled ? 'FINAL SWITCH NOT READY' : 'IMPORT DISABLED');
}

function isOpenFor(plan: MigrationRun, config: MigrationConfig | null): boolean {
  // Asked first, so an offline transfer depends on `transfer_configured` alone, whatever the mode
  // of its plan. Without a configuration all three ways are closed.
  if (plan.summary?.offline_transfer) return !!config?.transfer_configured;
  if (isLive(plan)) return !!config?.commit_enabled;
  return !!(config?.interactive_cutover_gates_ready || config?.cutover_gates_ready);
}

export function updateMigrationCommitControls(): boolean {
  const { plan, config, startPending, opening } = state.migration;
  const reading: StartState = { mayStart: false, text: 'READING RUN' };
  const isStarting = !!plan && startPending?.public_id === plan.public_id;
  const { mayStart, text, look = '' } = opening ? reading : startState(plan, config, isStarting);
  // A pending start of another plan disables the button too. The returned `mayStart` doesn't
  // include that, which is why `commitMigrationPlan` checks `startPending` itself.
  $<HTMLButtonElement>('#migration-commit')!.disabled = !mayStart || !!startPending;
  tell('migration-commit', isStarting ? 'Queueing…' : 'Start migration');
  const badge = $('#migration-commit-state')!;
  badge.textContent = text;
  badge.className = `badge push ${look}`.trim();
  return mayStart;
}

const QUEUED = 'Migration queued from the exact reviewed plan.';

/** What has begun is no choice any more: the next merchant's plan would take it along. */
function untick({ scope }: MigrationRun): void {
  // The selection holds ids as strings, and a set doesn't match the number 7 with '7', hence the
  // conversion.
  for (const id of scope?.enterprise_ids ?? []) state.migration.selectedEnterprises.delete(String(id));
  renderMigrationScope();
}

/** Starts exactly the plan on the screen: its hash goes along, and the service refuses any other. */
export async function commitMigrationPlan(): Promise<void> {
  const { migration } = state;
  const { plan } = migration;
  if (!plan || migration.startPending || !updateMigrationCommitControls()) return;
  const { public_id, plan_hash } = plan;
  // Set before the first `await`, so a second press finds it and returns.
  migration.startPending = { public_id, plan_hash };
  updateMigrationCommitControls();
  try {
    const { status, already_started } = await send<DataOf<'POST /api/zorim/migrations/runs/{id}/start'>>(
      `${runPath(public_id)}/start`,
      {
        plan_hash: plan_hash!,
      } satisfies SentTo<'POST /api/zorim/migrations/runs/{id}/start'>,
    );
    // Read again after the wait, since the operator may have opened another plan. The hash is
    // compared as well as the id, so a new plan under the same id doesn't get the status of the
    // old one.
    const shown = migration.plan;
    if (shown?.public_id === public_id && shown.plan_hash === plan_hash) {
      shown.status = status;
      if (!migration.opening) tell('migration-plan-status', status);
    }
    untick(plan);
    const done = already_started ? `Migration is already ${status}.` : QUEUED;
    // When another plan is on the screen, the message begins with the id of the run it is about.
    toast(shown?.public_id === public_id ? done : `${public_id}: ${done}`);
    await refreshMigrationRuns(false, true);
  } catch (error) {
    // Without an answer, it may have begun all the same.
    if (!isRefusal(error)) await refreshMigrationRuns(false, true);
    // Looks in the list that was just refreshed: a start time there shows that the request arrived
    // although its answer got lost. A refusal is reported as a failure in any case.
    const hasBegun = migration.runs.some(run => run.public_id === public_id && run.start_time);
    if (hasBegun && !isRefusal(error)) {
      untick(plan);
      toast(QUEUED);
    } else toastFailure(error);
  } finally {
    // Released on success and failure alike, and the controls are drawn afterwards because they
    // read it.
    migration.startPending = null;
    updateMigrationCommitControls();
  }
}
