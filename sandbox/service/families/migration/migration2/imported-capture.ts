import type { MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';
import { runRecord, type StoredRun, workOf } from '../runs/run-record';
import { productionProgress } from './production-progress';
import { happened, type JobProgress } from './sent-capture';

/** How often production is asked, and asked again when it doesn't answer. */
const ASKED = 4000;
const RETRIED = 15_000;
/** One receiver is out of reach for a minute in the middle of its import, which goes on meanwhile. */
const LOST_AFTER = 45_000;
const LOST_FOR = 60_000;
const CHECK_LENGTH = 10_000;

/** What the operator asked of a finished import. */
export interface Asked {
  /** For its state. */
  asked_time: number;
  /** To check its findings again. */
  checked_time: number;
}

/** Production works on it; this PC knows what it was last told. */
export function importing(run: StoredRun, { asked_time, checked_time }: Asked, now: number): JobProgress {
  const arrived = run.create_time;
  const lost = workOf(run, now).courses.includes('stops half-way') ? arrived + LOST_AFTER : Number.POSITIVE_INFINITY;
  const isLost = now >= lost && now < lost + LOST_FOR;
  const told = isLost ? lost : arrived + Math.floor((now - arrived) / ASKED) * ASKED;
  const record = recordAt(run, told);
  const isChecking = !!record.staging_refreshable && now < checked_time + CHECK_LENGTH;
  const finished = record.completion_time && Math.max(record.completion_time, asked_time);
  const time = isChecking ? now : finished || told;
  const progress = productionProgress(record, time);
  const status = isChecking || isLost ? 'running' : statusOf(record);
  const native = isChecking ? { ...progress, ...recheck(checked_time, now) } : progress;
  return {
    status: isLost ? 'queued' : status,
    phase: 'production_import',
    updated: time,
    ...(isLost && { next_retry_time: now + RETRIED - ((now - lost) % RETRIED) }),
    imported_run_id: run.public_id,
    error: status === 'failed' ? IMPORT_GONE : null,
    receiver_contact: { retrying: isLost, last_success_time: time },
    receiver_progress: { observed_time: time, status: native.status!, phase: native.phase!, native },
    events: [
      ...(record.completion_time
        ? [happened(record.completion_time, 'IMPORT_FINISHED', 'Production has finished.')]
        : []),
      ...(now >= lost + LOST_FOR ? [happened(lost + LOST_FOR, 'RECEIVER_BACK', 'Production answers again.')] : []),
      ...(now >= lost
        ? [{ ...happened(lost, 'RECEIVER_UNREACHABLE', 'Production did not answer.'), level: 'error' }]
        : []),
      happened(arrived, 'IMPORT_QUEUED', 'Production imports the capture.', { run: run.public_id }),
    ],
  };
}

const IMPORT_GONE = {
  code: 'MIGRATION2_IMPORT_GONE',
  message: 'Production no longer has this import. Resume / retry begins it anew from the saved chunks.',
};

/** Production cleaned what it had imported. */
export function lostImport(now: number): JobProgress {
  return { status: 'failed', phase: 'production_import', updated: now, events: [], error: IMPORT_GONE };
}

/** What production said then: later commands were not given yet. */
function recordAt(run: StoredRun, time: number): MigrationRun {
  return runRecord({ ...run, commands: run.commands.filter(command => command.time <= time) }, time);
}

function statusOf({ status, staging_refreshable }: MigrationRun): JobProgress['status'] {
  if (staging_refreshable) return 'completed_with_errors';
  if (status === 'completed') return 'completed';
  if (status === 'paused') return 'paused';
  return status === 'cancelled' || status === 'failed' ? 'failed' : 'running';
}

function recheck(started_time: number, now: number) {
  const detail = {
    label: 'Checking the findings again',
    processed: Math.floor((now - started_time) / 100),
    started_time,
  };
  return {
    status: 'running',
    phase: 'finding_check',
    detail: { ...detail, total: CHECK_LENGTH / 100 },
    reconciliation: null,
  };
}
