/*
 * Turns a migration run into the markup of its progress section: a heading, a line of row counts,
 * a link to the error report, bars and a list of failures. The heading comes from an ordered table
 * of tests, in which the first match wins, so a narrow case has to stand above the broader one
 * that would swallow it. The same small predicates choose the heading and the wording of the
 * counts, which keeps the two in agreement. Nothing here fetches or changes a run; each call draws
 * from the record that it is given.
 */
import { number } from '../../consoles/shell/format';
import { isLive, isPreparing, toPreserve } from '../../shared/migration';
import { html, type Markup, raw } from '../../shared/page/html';
import type {
  CodedMessage,
  MigrationRun,
  RunError,
  TableCheckpoint,
} from '../../shared/requests/service/migration/runs';
import type { MigrationPollStatus } from './migration-state';

/**
 * With 13 unresolved errors, ten are listed and a last line counts the other 3.
 */
const SHOWN_ERRORS = 10;

/**
 * A ready run that is neither live nor cleared for cutover falls through to the later phases,
 * "Needs attention" or "Ready to start". This test also decides whether the note about bars at 0%
 * is shown.
 */
function awaitsStart(run: MigrationRun): boolean {
  return run.status === 'ready' && (isLive(run) || run.summary?.cutover_readiness?.status === 'ready');
}

/**
 * A failure counts as the preview's only while the run bears no trace of an import: no start time,
 * and both checkpoint lists missing or empty.
 */
function hasFailedPreview({ status, start_time, checkpoints, source_evidence_checkpoints }: MigrationRun): boolean {
  return status === 'failed' && !start_time && !checkpoints?.length && !source_evidence_checkpoints?.length;
}

function isVerifying({ status, checkpoints = [], table_count }: MigrationRun): boolean {
  // Without the length test, a run with no checkpoints and a table_count of 0 would pass, because
  // `every` is true of an empty list. With 40 tables and 39 checkpoints the run is still mapping.
  const isTranslated = checkpoints.length > 0 && checkpoints.length === table_count;
  return status === 'running' && isTranslated && checkpoints.every(table => table.status === 'completed');
}

/** Where a run stands, in one line: the first that applies. */
const PHASES: [applies: (run: MigrationRun) => unknown, phase: string][] = [
  [hasFailedPreview, 'Read-only preview did not finish — build a new plan'],
  [run => isOpen(run) && run.status === 'completed', 'Live — history load finished; audit findings remain available'],
  [isOpen, 'Open for new Kuvo sales — captured history continues from saved checkpoints'],
  [
    run => run.summary?.activation?.status === 'activated',
    'Live — retained workflow warnings remain available for review',
  ],
  [
    run => run.staging_refreshable && run.status === 'failed',
    'Capture verified — export, resync and Go live available; native workflow warnings remain',
  ],
  [run => run.status === 'paused', 'Paused — resume from the saved checkpoint'],
  [run => run.status === 'failed', 'Stopped — review the failures below'],
  [
    run => run.status === 'completed' && run.summary?.processing_finished_with_findings,
    'Processing finished with skipped or unfinished records — download the TXT report',
  ],
  [run => run.status === 'completed', 'Verification finished — review activation readiness'],
  [run => run.status === 'cancelled', 'Cancelled — no activation performed'],
  [awaitsStart, 'Plan ready — waiting for Start migration in Step 4'],
  [run => run.status === 'queued', 'Queued — waiting for the migration worker'],
  [isVerifying, 'Verifying historical relationships, balances and settings — imported rows are saved'],
  [run => run.checkpoints?.length, 'Mapping captured data into Kuvo POS'],
  [run => run.source_evidence_checkpoints?.length, 'Reading and preserving source data'],
  [run => run.status === 'running', 'Starting migration — waiting for the first saved checkpoint'],
  [
    run => run.summary?.cutover_readiness?.status === 'blocked',
    'Needs attention — resolve the listed migration blockers',
  ],
  [() => true, 'Ready to start'],
];

function isOpen({ summary }: MigrationRun): boolean {
  return summary?.operational_handover?.status === 'open';
}

/**
 * The last row of the table applies to any run, so `find` can't come back empty; rows added below
 * it would never be reached. A failed run with `staging_refreshable` gets "Capture verified",
 * since that row precedes the plain "Stopped".
 */
export function phaseOf(run: MigrationRun): string {
  return PHASES.find(([applies]) => applies(run))![1];
}

/** What the plan panel says first of any run: where it stands, how far it is, and what failed. */
export function migrationProgressMarkup(run: MigrationRun, poll: MigrationPollStatus | null = null): Markup {
  // The run's own error leads the list. An entry without a `resolved` flag counts as unresolved.
  const errors: (CodedMessage & RunError)[] = [
    ...(run.error ? [run.error] : []),
    ...(run.errors ?? []).filter(({ resolved }) => !resolved),
  ];
  const more = errors.length - SHOWN_ERRORS;
  const report = `/api/zorim/migrations/runs/${encodeURIComponent(run.public_id)}/errors.txt`;
  return html`<section class="run-progress">
    <header><h2>${isPreparing(run) ? 'Preparing read-only plan' : phaseOf(run)}</h2>
      <p>${raw(
        awaitsStart(run) &&
          html`The read-only preview is complete. Import has not started, so the bars below remain at 0% until you click Start migration.<br>`,
      )}${raw(rowCounts(run))}</p>
      <a href="${report}">Download detailed error / retry report (.txt)</a></header>
    <div>${raw(globalThis.KuvoMigrationProgress?.migration(run, { poll }))}</div>
    <ul class="findings">${raw(errors.slice(0, SHOWN_ERRORS).map(errorLine))}${raw(
      more > 0 && html`<li>${number(more)} more failures are retained in this run.</li>`,
    )}</ul>
  </section>`;
}

function rowCounts(run: MigrationRun): Markup {
  if (isPreparing(run)) return html`Source counts are still being checked. Import has not started.`;
  if (hasFailedPreview(run)) return html`No import started from this preview. Its diagnostic is retained below.`;
  // A missing list or figure counts as 0. Checkpoints that read 120 and 80 rows give 200.
  const sum = (tables: TableCheckpoint[] = [], figure: 'rows_read' | 'rows_failed') =>
    number(tables.reduce((total, table) => total + (table[figure] ?? 0), 0));
  const preserved = sum(run.source_evidence_checkpoints, 'rows_read');
  const [processed, skipped] = [sum(run.checkpoints, 'rows_read'), sum(run.checkpoints, 'rows_failed')];
  return html`Source rows preserved: <b>${preserved} / ${number(toPreserve(run).rows)}</b> · Rows processed: <b>${processed}</b> · Skipped/failed: <b>${skipped}</b>`;
}

function errorLine({ code, message, source_schema, source_table }: RunError): Markup {
  const table = [source_schema, source_table].filter(Boolean).join('.');
  const parts = ['', table, message || 'Review this failure before resuming.'];
  // The empty first part is kept on purpose: joining puts a separator between the code and what
  // follows. Without a table, the parts '', '' and 'Timeout' become ' · Timeout', as only later
  // blanks are dropped.
  return html`<li><b>${code || 'MIGRATION_ERROR'}</b>${parts.filter((part, place) => !place || part).join(' · ')}</li>`;
}
