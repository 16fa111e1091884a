/*
 * Draws the meters of a migration run and of a single file transfer. For a run, `stages` shows a
 * message when the preview failed, one meter without a percentage while the plan is prepared, or
 * else three meters for preserving, translating and verifying. Each of these takes its figures
 * from checkpoints or reports and hands them to `meter`, which works out the percentage and draws
 * the bar. `transfer` uses the same `meter` and puts an activity log below it.
 */
import { isPreparing, toPreserve } from '../../../shared/migration';
import { html, type Markup, raw } from '../../../shared/page/html';
import type { MigrationRun, ProgressReport, TableCheckpoint } from '../../../shared/requests/service/migration/runs';
import { type ActivityRow, activity } from './activity';
import { clock, completed, count, number, sum } from './figures';

interface MeterSettings {
  /**
   * Shows 100% whatever the figures say, unless the meter is indeterminate.
   */
  finished?: boolean;
  /** Something is going on, but nobody can say how far it is. */
  indeterminate?: boolean;
  /**
   * When it is empty, the rows done and the total are shown in its place.
   */
  note?: string;
}

/**
 * Stages that aren't listed are counted in 'source records checked'.
 */
const UNITS: Record<string, string | undefined> = {
  order_history: 'orders checked',
  reconciliation_coverage: 'tables checked',
  reconciliation_mappings: 'target mappings checked',
};

/** Preserve, translate, verify. */
export function stages(run: MigrationRun): Markup {
  const captured = run.source_evidence_checkpoints ?? [];
  const translated = run.checkpoints ?? [];
  // A run that failed with no start time and no checkpoint of either kind got no further than its
  // preview, so there is nothing to measure.
  if (run.status === 'failed' && !run.start_time && !captured.length && !translated.length)
    return html`<p class="migration-stages">The read-only preview did not finish. Build a new read-only plan before preserving or translating source data.</p>`;
  const meters = isPreparing(run)
    ? meter('Prepare read-only plan', 0, 0, { indeterminate: true, note: previewNote(run) })
    : html`${raw([preserveMeter(run, captured), translateMeter(run, translated), verifyMeter(run)])}`;
  return html`<div class="migration-stages">${raw(meters)}</div>`;
}

/** Every table of the plan has been translated; their relationships are still to be checked. */
export function isTranslated({ checkpoints = [], table_count }: MigrationRun): boolean {
  return hasAll(checkpoints, count(table_count));
}

function hasAll(checkpoints: TableCheckpoint[], tables: number): boolean {
  // An empty list is never complete, even when no tables are expected. With five tables expected,
  // four completed checkpoints are too few, and five with one still running don't pass either.
  return checkpoints.length > 0 && checkpoints.length >= tables && completed(checkpoints) === checkpoints.length;
}

function previewNote({ summary }: MigrationRun): string {
  const preview = summary?.preview_progress;
  if (!preview) return 'Counting and checking the selected source data. No reliable percentage is available yet.';
  // The last two parts may be missing or false and are filtered out before joining.
  const parts = [
    `${number(preview.completed_tables)} / ${number(preview.total_tables)} tables checked`,
    `${number(preview.rows_hashed)} rows hashed`,
    preview.current_table,
    preview.stage === 'relationships' && 'Checking source relationships',
  ];
  return `${parts.filter(Boolean).join(' · ')}. No reliable percentage or finish time is available yet.`;
}

function preserveMeter(run: MigrationRun, captured: TableCheckpoint[]): Markup {
  const done = sum(captured, ({ rows_read }) => rows_read);
  // The goal comes from `toPreserve`, whereas the translate meter measures against the run's own
  // `source_row_count`.
  const { rows: total, tables } = toPreserve(run);
  return meter('Preserve source data', done, total, {
    finished: hasAll(captured, tables),
    note: `${number(done)} / ${number(total)} source rows · ${number(completed(captured))} tables saved`,
  });
}

function translateMeter(run: MigrationRun, translated: TableCheckpoint[]): Markup {
  const done = sum(translated, ({ rows_read }) => rows_read);
  const tables = `${number(completed(translated))} / ${number(run.table_count)} tables processed`;
  // Finished goes by tables, not by rows: once every table is completed the bar stands at 100%,
  // even if fewer rows were read than the run had counted.
  return meter('Translate into Kuvo', done, count(run.source_row_count), {
    finished: isTranslated(run),
    note: `${number(done)} / ${number(run.source_row_count)} rows · ${tables}`,
  });
}

const VERIFY = 'Verify relationships and totals';

function verifyMeter(run: MigrationRun): Markup {
  const { status = '', summary, live_verification } = run;
  const live = live_verification?.progress;
  const report = live ?? summary?.finalization_progress;
  // A result counts only once the run has ended. In any other status it is passed over and the
  // current report is shown.
  if (summary?.reconciliation && ['completed', 'failed'].includes(status)) {
    const passed = summary.reconciliation.status === 'passed';
    const note = passed ? 'Verification passed' : 'Verification finished with findings; review the errors';
    // Full also when there are findings: the bar says that verification is over, and only the note
    // says how it went.
    return meter(VERIFY, count(report?.processed), count(report?.total), { finished: true, note });
  }
  // Verification starts once all tables are translated. Before that, a missing total leaves the
  // bar at 0%, and only from then on does it show as going on without a figure.
  const isVerifying = status === 'running' && isTranslated(run);
  const total = count(report?.total);
  return meter(report?.label || VERIFY, total && count(report?.processed), total, {
    indeterminate: isVerifying && !total,
    note: verifyNote(report, !!live, isVerifying),
  });
}

/**
 * `isVerifying` matters only while there is no report; after that the report itself gives the
 * words.
 */
function verifyNote(report: ProgressReport | undefined, isLive: boolean, isVerifying: boolean): string {
  if (!report)
    return isVerifying
      ? 'Checking saved data; this stage has no reliable percentage.'
      : 'Waiting for the table processing stage';
  const unit = UNITS[report.stage ?? ''] ?? 'source records checked';
  // For the stage 'order_history' with 1200 of 5000 processed this gives '1,200 / 5,000 orders
  // checked · '. Without a total the part is left out, since a share of nothing would mislead.
  const measured = count(report.total) ? `${number(report.processed)} / ${number(report.total)} ${unit} · ` : '';
  const source = isLive ? 'Latest worker report' : 'Last saved checkpoint';
  return `${measured}${source}: ${clock(report.update_time)} · Imported rows remain saved.`;
}

/** One meter and a log, for a file that is uploaded or built. */
export function transfer(
  label: string,
  settings: { done?: number; total?: number; status?: string; note?: string; logs?: readonly ActivityRow[] } = {},
): Markup {
  const { done = 0, total = 0, status = 'running', note = '', logs = [] } = settings;
  // A status left out means running, and running without a total is indeterminate, so a call with
  // only a label shows 'In progress'.
  const bar = meter(label, done, total, {
    finished: status === 'ready' || status === 'completed',
    indeterminate: status === 'queued' || (status === 'running' && !count(total)),
    note,
  });
  const log = activity(logs, {
    summary: `${label} log`,
    note: 'Recent activity in this browser tab. Server status is checked automatically.',
  });
  return html`<div class="migration-stages">${raw(bar)}</div>${raw(log)}`;
}

function meter(label: string, done: number, total: number, settings: MeterSettings): Markup {
  const { finished, indeterminate, note } = settings;
  // Rounded down, so 999 of 1000 shows 99% and not 100%. More done than expected, such as 1200 of
  // 1000, stops at 100, and a total of 0 gives 0 without dividing by it.
  const share = count(total) ? Math.min(100, Math.floor((count(done) / count(total)) * 100)) : 0;
  const percent = finished ? 100 : share;
  // A progress element without a `value` is what a browser shows as indeterminate, so the
  // attribute has to be absent and not merely 0.
  const bar = indeterminate
    ? html`<progress max="100" aria-label="${label}" aria-valuetext="In progress; no reliable percentage available"></progress>`
    : html`<progress max="100" value="${percent}" aria-label="${label}"></progress>`;
  return html`<div class="gauge">
    <b>${label}</b><strong>${indeterminate ? 'In progress' : `${percent}%`}</strong>
    ${raw(bar)}<small>${note || `${number(done)} / ${number(total)} rows`}</small>
  </div>`;
}
