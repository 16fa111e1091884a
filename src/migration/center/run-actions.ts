/*
 * Decides what an operator may do with a migration run and how its state reads in words and
 * colour. A run and its surroundings are boiled down once into plain flags by flagsOf, and the
 * action rules, the status text and the tone all judge by those flags instead of digging through
 * the run's summary again. The actions are data: each entry of RUN_ACTIONS carries its own test,
 * and a caller filters the list to get the buttons of one row. Nothing here changes state or sends
 * anything.
 */
import { isLive, isPreparing } from '../../shared/migration';
import type { MigrationRun } from '../../shared/requests/service/migration/runs';

/** What the runs table knows of a run before it offers anything. */
export interface RunFlags {
  status: string;
  resuming: boolean;
  live: boolean;
  latestCycle: boolean;
  activated: boolean;
  staged: boolean;
  businessOpen: boolean;
  retired: boolean;
  withFindings: boolean;
  offlineTransfer: boolean;
  captureOnly: boolean;
  /**
   * Failed, yet its staging can still be refreshed. This hides Resume, and it turns the status and
   * the tone from a failure into a warning.
   */
  workflowGaps: boolean;
  preparing: boolean;
  previewFailed: boolean;
  /**
   * True when cycle_number is 0, null or missing; a run with cycle_number 1 already counts as a
   * later cycle.
   */
  firstCycle: boolean;
  started: boolean;
  fullSession: boolean;
}

export interface RunContext {
  /** Runs that a later cycle has taken the place of. */
  continued: ReadonlySet<string | null | undefined>;
  /** Commands on their way, as "run/command". */
  pending: ReadonlySet<string>;
  isMigrationOnly: boolean;
}

/**
 * Missing status and summary fall back to empty values, so a sparse run gives false flags instead
 * of throwing. The resume flag depends on the "run/command" form of the pending keys, which must
 * stay the same as the one run-commands.ts writes.
 */
export function flagsOf(run: MigrationRun, { continued, pending, isMigrationOnly }: RunContext): RunFlags {
  const { status = '', summary = {}, start_time, public_id } = run;
  return {
    status,
    resuming: pending.has(`${public_id}/resume`),
    live: isLive(run),
    latestCycle: !continued.has(public_id),
    activated: summary.activation?.status === 'activated',
    staged: summary.activation?.status === 'staged',
    businessOpen: summary.operational_handover?.status === 'open',
    retired: !!summary.retired_by_tenant_deletion,
    withFindings: !!summary.processing_finished_with_findings,
    offlineTransfer: !!summary.offline_transfer,
    captureOnly: !!summary.source_capture?.capture_only,
    workflowGaps: status === 'failed' && !!run.staging_refreshable,
    preparing: isPreparing(run),
    previewFailed: status === 'failed' && !start_time && !summary.source_verification,
    firstCycle: !run.cycle_number,
    started: !!start_time,
    fullSession: !isMigrationOnly,
  };
}

export interface RunAction {
  key: string;
  label: string;
  look?: 'danger' | 'primary';
  /** A command, whose button waits until it has been answered. */
  waiting?: string;
  /**
   * The run comes along for the few tests that need a field no flag carries, such as
   * staging_refreshable or run_mode.
   */
  isShown(flags: RunFlags, run: MigrationRun): boolean;
}

const among = (status: string, ...wanted: string[]) => wanted.includes(status);
/**
 * Either one is enough: a run opened for business counts as final even before its activation is
 * recorded.
 */
const isFinal = ({ activated, businessOpen }: RunFlags) => activated || businessOpen;
const mayRefresh = (flags: RunFlags) =>
  flags.live && flags.latestCycle && !flags.retired && !isFinal(flags) && !flags.offlineTransfer;

/** In the order in which they stand in a run's row. */
export const RUN_ACTIONS: readonly RunAction[] = [
  { key: 'pause', label: 'Pause', isShown: ({ status }) => among(status, 'running', 'queued') },
  {
    key: 'resume',
    label: 'Resume',
    waiting: 'Checking saved data…',
    // A failed preview gets the note about a new plan in place of this button, and a run with
    // workflow gaps may get a resync. For example, a failed run with staging_refreshable set shows
    // no Resume, but does show the resync if mayRefresh agrees.
    isShown: flags =>
      among(flags.status, 'paused', 'failed') && !flags.previewFailed && !flags.workflowGaps && !flags.activated,
  },
  { key: 'note', label: 'Build a new read-only plan', isShown: ({ previewFailed }) => previewFailed },
  {
    key: 'cancel',
    label: 'Cancel',
    look: 'danger',
    // A later cycle can be cancelled only before it has a start time; the first cycle also
    // afterwards.
    isShown: flags =>
      among(flags.status, 'ready', 'queued', 'running', 'paused', 'failed') &&
      !isFinal(flags) &&
      (flags.firstCycle || !flags.started),
  },
  {
    key: 'reset',
    label: 'Clean staging',
    look: 'danger',
    isShown: flags => {
      const { status, firstCycle, staged } = flags;
      // A cancelled run can be cleaned in any cycle. A failed one, or a completed one that is
      // staged, only in the first cycle: with cycle_number 2 and status "failed" this is false and
      // the button stays away.
      const isOver = firstCycle && (status === 'failed' || (status === 'completed' && staged));
      return (status === 'cancelled' || isOver) && !isFinal(flags);
    },
  },
  {
    key: 'full_refresh',
    label: 'Resync & prepare export',
    // Completion isn't required when staging can be refreshed, which lets a failed run through;
    // mayRefresh has to hold in both cases.
    isShown: (flags, run) => (flags.status === 'completed' || !!run.staging_refreshable) && mayRefresh(flags),
  },
  {
    key: 'final_cutover',
    label: 'Strict final cutover (optional)',
    // Close to mayRefresh, but it asks only about activation and not about isFinal, so a run that
    // is open for business can still get its final cutover. Using mayRefresh here would take that
    // away.
    isShown: flags =>
      flags.status === 'completed' &&
      !flags.retired &&
      !flags.activated &&
      flags.live &&
      flags.latestCycle &&
      !flags.offlineTransfer,
  },
  {
    key: 'go-live',
    label: 'Go live',
    look: 'primary',
    // Cancelled and previewing runs are left out by the list of statuses. Having a later cycle
    // hides the button too, so only the newest cycle of a chain offers it.
    isShown: flags =>
      among(flags.status, 'queued', 'running', 'paused', 'completed', 'failed') &&
      !flags.previewFailed &&
      !flags.captureOnly &&
      !isFinal(flags) &&
      !flags.retired &&
      flags.latestCycle &&
      flags.fullSession,
  },
  {
    // It leads to a view that a migration-only session can't open.
    key: 'passwords-view',
    label: 'User passwords',
    isShown: ({ businessOpen, retired, fullSession }) => businessOpen && !retired && fullSession,
  },
  {
    key: 'accounts',
    label: 'User passwords',
    isShown: flags => !flags.retired && (flags.activated || isStageable(flags)),
  },
  { key: 'activation', label: 'Staged activation', isShown: isStageable },
  {
    key: 'remaining-accounts',
    label: 'Remaining user passwords',
    // The only action that asks for a retired run; most others are hidden by that flag.
    isShown: ({ status, retired, live }) => status === 'completed' && retired && !live,
  },
  {
    key: 'export',
    label: 'Export captured data',
    // A live resync is left out unless its scope says outright that it was a full snapshot
    // refresh; a missing scope counts as no.
    isShown: (flags, { run_mode, scope }) =>
      among(flags.status, 'completed', 'failed', 'paused') &&
      !flags.previewFailed &&
      !flags.retired &&
      flags.latestCycle &&
      (run_mode !== 'live_resync' || scope?.full_snapshot_refresh === true) &&
      !flags.activated &&
      !flags.offlineTransfer &&
      flags.fullSession,
  },
];

/**
 * This has to stay a function declaration: RUN_ACTIONS refers to it while the module loads, before
 * this line is reached, and a const would throw there.
 */
function isStageable(flags: RunFlags): boolean {
  return flags.status === 'completed' && !flags.live && !isFinal(flags) && !flags.retired;
}

/** How a run stands, in a word or two: the first that applies. */
export function statusOf(run: MigrationRun, flags: RunFlags): string {
  // The order matters, as several flags can hold at once. A run open for business with status
  // "failed" reads "live · history failed", because businessOpen is asked before activation,
  // workflow gaps and the bare status.
  const { status, businessOpen } = flags;
  if (flags.resuming) return 'checking saved data…';
  if (flags.retired) return 'retired · tenant deleted';
  if (businessOpen && status === 'completed') return 'live · history load finished';
  if (businessOpen) return among(status, 'failed', 'paused') ? `live · history ${status}` : 'live · importing history';
  if (flags.activated) return run.summary?.activation?.policy ? 'live · workflow warnings' : 'activated';
  if (flags.workflowGaps) return 'captured · workflow warnings';
  if (status !== 'completed') return status;
  return flags.withFindings ? 'finished · skipped records / findings' : 'captured · ready to go live';
}

export function toneOf({ activated, status, workflowGaps }: RunFlags): 'good' | 'warn' | 'bad' {
  // Only activation gives "good". A completed run that waits to go live, or one that is merely
  // open for business, stays at "warn".
  if (activated) return 'good';
  return status === 'failed' && !workflowGaps ? 'bad' : 'warn';
}
