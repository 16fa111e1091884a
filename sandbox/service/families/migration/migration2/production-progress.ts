/*
 * Rephrases a run record as the progress that production reports to the sender. The result depends
 * only on the record and the given time, so the same moment can be told again with the same
 * answer. A finished run carries a reconciliation result; an unfinished one carries heartbeat,
 * worker and lease fields in its place.
 */
import type { ProductionProgress, StageDetail } from '../../../../../src/shared/requests/service/migration/direct';
import type { MigrationRun } from '../../../../../src/shared/requests/service/migration/runs';

const LEASE = 30_000;

/** What production tells the sender of its import, at the time when it was asked. */
export function productionProgress(run: MigrationRun, time: number): ProductionProgress {
  const { public_id, status, start_time, checkpoints = [], summary, staging_refreshable, update_time } = run;
  // A run waiting for its findings to be settled counts as done too. It is reported as completed,
  // and the blockers then turn its reconciliation into 'failed'.
  const isDone = status === 'completed' || staging_refreshable === true;
  const check = summary?.finalization_progress;
  // The last checkpoint stands for the table being worked on, even if that table is already
  // completed.
  const current = checkpoints.at(-1);
  const blockers = isDone && staging_refreshable ? (summary?.cutover_readiness?.blockers ?? []) : [];
  // The order of the tests decides: done wins over everything, and a queued run is preparing even
  // if it has finalization progress.
  const phase = isDone
    ? 'finished'
    : status === 'queued'
      ? 'preparing'
      : check
        ? `check_${check.stage}`
        : 'translation';
  // A running check takes the place of the table detail. With neither a check nor a checkpoint
  // there is no detail, and a table absent from the plan gets a total of 0.
  const detail: StageDetail | undefined = check
    ? { ...check, label: check.label ?? '', unit: 'records checked' }
    : current && {
        label: 'Translating captured records',
        started_time: start_time ?? time,
        table_processed: current.rows_read ?? 0,
        table_status: current.status ?? '',
        table_total: run.tables?.find(({ source_table }) => source_table === current.source_table)?.selected_rows ?? 0,
      };
  return {
    public_id,
    phase,
    observed_time: time,
    skipped_rows: 0,
    status: isDone ? 'completed' : (status ?? ''),
    ...(start_time && { started_time: start_time }),
    ...(detail && !isDone && { detail }),
    ...(current && !isDone && { current_table: `${current.source_schema}.${current.source_table}` }),
    processed_rows: checkpoints.reduce((sum, { rows_read = 0 }) => sum + rows_read, 0),
    total_rows: run.source_row_count ?? 0,
    completed_tables: checkpoints.filter(checkpoint => checkpoint.status === 'completed').length,
    total_tables: run.table_count ?? 0,
    ...(isDone
      ? { reconciliation: blockers.length ? 'failed' : 'passed' }
      : {
          heartbeat_time: time - 1000,
          heartbeat_age_seconds: 1,
          last_progress_time: update_time ?? time,
          progress_age_seconds: 1,
          activity_age_seconds: 0,
          worker: { state: status === 'running' ? 'present' : 'waiting', mode: 'thread', thread_id: 4, phase },
          lease_expires_time: time + LEASE,
          lease_active: status === 'running',
        }),
    ...(blockers.length && {
      reconciliation_findings: {
        findings: blockers.map(({ code = '', table = '', reason = '' }) => ({ code, table, invariant: reason })),
        actionable_failure_count: blockers.length,
        failure_count: blockers.length,
        retry_guidance: 'Decide what becomes of these ways of working, then press Resume / retry to check them again.',
      },
    }),
  };
}
