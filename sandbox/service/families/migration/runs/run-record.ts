/*
 * Works out what a migration run shows at a given moment from the little that is stored of it.
 * `workOf` turns the scope into tables and lengths of work, and lets the run clock place the
 * commands on them. `runRecord` then takes either the preview or the plan with its progress, and
 * lays both over the same defaults. Nothing is written back to the stored run, so reading it more
 * or less often doesn't change its course. The only state kept here is the cache of counted
 * tables.
 */
import { createHash } from 'node:crypto';
import type {
  MigrationPlanRequest,
  MigrationRun,
  PlanTable,
  RunError,
  RunMode,
  RunSummary,
  TableCheckpoint,
  TableMode,
} from '../../../../../src/shared/requests/service/migration/runs';
import type { Row } from '../../../demo/demo-business';
import { GAPS_REMAIN, PREVIEW_FAILURE, previewWarnings, stopError, WORKFLOW_GAPS } from './findings';
import type { Course } from './old-companies';
import { type RunCommand, type Standing, slowed, standingAt } from './run-clock';
import { checkpoints, checkReport, checksOf, checkWork, previewLength, rowsIn, tableWork } from './run-work';
import { companiesOf, selectedTables, shopsOf } from './source-tables';

/** All that is kept of a run. The rest follows from the old companies and the time. */
export interface StoredRun extends Row {
  public_id: string;
  run_mode: RunMode;
  /**
   * 0 for a run that was planned or received, and one more than its parent for each next cycle.
   */
  cycle_number: number;
  parent_public_id: string | null;
  /**
   * Its own id in a first cycle; later cycles carry on the root of their parent.
   */
  root_public_id: string;
  /**
   * The preview is timed from here. For a received run this is when the last of it arrived, not
   * when its rows were counted.
   */
  create_time: number;
  scope: MigrationPlanRequest & { full_snapshot_refresh?: boolean };
  /**
   * Must stay in the order of time: the clock lets each command work until the time of the next
   * one.
   */
  commands: RunCommand[];
  /** What was decided about it since, such as its activation. */
  marks: RunSummary;
  /** A PC sent it in chunks: its import goes on beside the day's business, at its ease. */
  at_ease?: true;
}

/** How far a run has come, before anybody asks for its long lists. */
export interface RunWork {
  tables: PlanTable[];
  /** One for each of its companies. */
  courses: Course[];
  /**
   * Already brought back to the normal pace, so its `worked` can be compared with the lengths of
   * work here.
   */
  standing: Standing;
  isPreviewing: boolean;
  previewEnd: number;
  /** The source is preserved, and nothing more. */
  onlyCaptures: boolean;
  captureWork: number;
  translateWork: number;
  /**
   * Counted from the beginning of the capture, like `worked`; undefined for a run that doesn't
   * stop by itself.
   */
  stop: number | undefined;
}

/** Long enough to open the outlets and sell there while their history still comes in. */
const AT_EASE = 4 * 60_000;

export function workOf(run: StoredRun, now: number): RunWork {
  const tables = tablesOf({ ...run, create_time: countTime(run) });
  const courses = companiesOf(run.scope).map(({ course }) => course);
  // A package brings its counts and its captured rows along.
  const isInstalled = !!run.marks.offline_transfer;
  // One capture command anywhere in the list is enough, so a resume after it still goes no further
  // than the capture.
  const onlyCaptures = run.commands.some(({ action }) => action === 'capture');
  // Excluded tables aren't captured, yet they do count in the translation below.
  const captureWork = isInstalled ? 0 : tableWork(preserved(tables), 'capture');
  const translateWork = onlyCaptures ? 0 : tableWork(tables, 'translate');
  const whole = captureWork + translateWork + (onlyCaptures ? 0 : checkWork(checksOf(tables)));
  const mayStop = courses.includes('stops half-way') && !onlyCaptures && !isInstalled;
  // With 20,000 ms of capture and 40,000 of translation it stops at 40,000, half-way through the
  // translation.
  const stop = mayStop ? captureWork + translateWork / 2 : undefined;
  // Work of 60,000 ms gets a pace of 4: the clock runs over 240,000 ms, and after 120,000 of them
  // `slowed` reports 30,000. Work longer than `AT_EASE` keeps its own length. The stop needs no
  // stretching, because `receive` sets `at_ease` together with the `offline_transfer` mark, and
  // that mark rules a stop out.
  const pace = run.at_ease ? Math.max(1, AT_EASE / whole) : 1;
  // A package has no preview, so its plan is ready at the moment it was created and its start
  // command can count from there.
  const previewEnd = run.create_time + (isInstalled ? 0 : previewLength(tables));
  return {
    tables,
    courses,
    onlyCaptures,
    captureWork,
    translateWork,
    stop,
    previewEnd,
    standing: slowed(standingAt(now, previewEnd, run.commands, { whole: whole * pace, stop }), pace),
    isPreviewing: now < previewEnd,
  };
}

/** The rows of a package were counted where it was made. */
function countTime({ marks, create_time }: StoredRun): number {
  // The mark may also be a plain `true`, which has no count time; the run's own creation then
  // stands in.
  return (marks.offline_transfer as { count_time?: number } | undefined)?.count_time ?? create_time;
}

/**
 * By public id, for all run books in the process. Callers share the arrays, so they must copy a
 * table before changing it.
 */
const counted = new Map<string, PlanTable[]>();

/** The scope and its moment never change, and a page asks every few seconds. */
function tablesOf({ public_id, scope, create_time }: StoredRun): PlanTable[] {
  const tables = counted.get(public_id) ?? selectedTables(scope, create_time);
  counted.set(public_id, tables);
  return tables;
}

/** The run as the console reads it. */
export function runRecord(run: StoredRun, now: number): MigrationRun {
  const work = workOf(run, now);
  const { scope, marks, public_id, run_mode, cycle_number, root_public_id, parent_public_id, create_time } = run;
  const { include_lifetime, range_start, range_end } = scope;
  // The summary is taken out so that spreading the rest can't replace the one put together below.
  const { summary, ...standing } = work.isPreviewing ? previewing(run, work, now) : planned(run, work);
  // Keeps the other fields of an old company, such as its course, out of the record.
  const named = ({ id, name }: { id: string; name: string }) => ({ id, name });
  // Later entries win: the defaults give way to the standing, and in the summary the marks have
  // the last word. A failed preview names few fields and so keeps its null start time.
  return {
    public_id,
    run_mode,
    cycle_number,
    parent_public_id,
    create_time,
    scope,
    include_lifetime,
    range_start,
    range_end,
    start_time: null,
    completion_time: null,
    error: null,
    errors: [],
    warnings: [],
    checkpoints: [],
    source_evidence_checkpoints: [],
    tables: work.tables,
    table_count: work.tables.length,
    ...standing,
    summary: {
      lineage: { root_public_id, parent_public_id, activation_eligible: run_mode === 'initial_cutover' },
      selected: { enterprises: companiesOf(scope).map(named), shops: shopsOf(scope).map(named) },
      ...summary,
      ...marks,
    },
  };
}

/** The list goes without tables: a hundred kilobytes more for each run would hold up a page that reads it all the time. */
export function listedRun(run: StoredRun, now: number): MigrationRun {
  const { tables, source_evidence_checkpoints, checkpoints, ...rest } = runRecord(run, now);
  return rest;
}

/**
 * Covers the id, the scope and the count of each table, but no time or status. It therefore stays
 * the same from reading to reading, while two runs of the same choice differ.
 */
function planHash({ public_id, scope }: StoredRun, tables: readonly PlanTable[]): string {
  const counts = tables.map(({ source_table, selected_rows }) => [source_table, selected_rows]);
  return createHash('sha256')
    .update(JSON.stringify([public_id, scope, counts]))
    .digest('hex');
}

function previewing({ create_time }: StoredRun, { tables, previewEnd }: RunWork, now: number): Partial<MigrationRun> {
  // Stays below 1, because this is only called before `previewEnd`, so there is a current table as
  // long as there are tables. A quarter of the way through 40 tables, 10 are counted and the one
  // at index 10 is current.
  const share = (now - create_time) / (previewEnd - create_time);
  const counted = Math.floor(tables.length * share);
  const { source_schema, source_table } = tables[counted]!;
  const preview_progress = {
    label: 'Counting source rows',
    stage: share > 0.9 ? 'relationships' : 'tables',
    completed_tables: counted,
    total_tables: tables.length,
    rows_hashed: rowsIn(tables.slice(0, counted)),
    current_table: `${source_schema}.${source_table}`,
    started_time: create_time,
    update_time: now,
  };
  // There is no plan hash yet, so `RunBook.start` refuses. The counts are known already but held
  // back, on copies that leave the cached tables whole.
  return {
    status: 'previewing',
    update_time: now,
    summary: { preview_progress },
    tables: tables.map(table => ({ ...table, selected_rows: null, status: 'counting' })),
  };
}

function planned(run: StoredRun, work: RunWork): Partial<MigrationRun> {
  const { tables, courses, previewEnd } = work;
  const update_time = Math.floor(previewEnd);
  // Leaves before the hash and the progress are added, so this run can be neither started nor
  // resumed.
  if (courses.includes('fails in its preview'))
    return { status: 'failed', update_time, error: PREVIEW_FAILURE, warnings: previewWarnings(tables) };
  const rows = (mode: TableMode) => rowsIn(tables.filter(({ migration_mode }) => migration_mode === mode));
  const blockers = courses.includes('has workflow gaps') ? WORKFLOW_GAPS : [];
  // This is the readiness for a cutover, not the status of the run. A live run starts in spite of
  // blockers; `RunBook.start` holds back only the others.
  const status = blockers.length ? 'blocked' : 'ready';
  const progress = progressOf(run, work);
  return {
    plan_hash: planHash(run, tables),
    source_row_count: rowsIn(tables),
    native_row_count: rows('native'),
    archive_row_count: rows('archive'),
    excluded_row_count: rows('excluded'),
    ...progress,
    summary: { cutover_readiness: { status, blocking_table_count: blockers.length, blockers }, ...progress.summary },
  };
}

/**
 * Capture, translation and checks lie one after another on a single line of work, each given the
 * point where it begins. With 20,000 ms of capture and 40,000 of translation, 50,000 worked means
 * the capture is done, the translation is 30,000 in and the checks haven't begun.
 */
function progressOf(run: StoredRun, work: RunWork): Partial<MigrationRun> {
  const { tables, standing, captureWork, translateWork, onlyCaptures } = work;
  const { status, since, worked } = standing;
  // The first such command, so a resume doesn't move the start time. While it is null, the run
  // book takes the run as not begun.
  const begun = run.commands.find(({ action }) => action === 'start' || action === 'capture');
  const captured = run.marks.offline_transfer
    ? preservedAt(run.create_time, tables)
    : checkpoints(preserved(tables), 'capture', 0, standing);
  const translated = onlyCaptures ? [] : checkpoints(tables, 'translate', captureWork, standing);
  const checks = onlyCaptures ? undefined : checkReport(checksOf(tables), captureWork + translateWork, standing);
  const isComplete = status === 'completed';
  // The clock calls this run completed, but it is shown as failed and refreshable. `resume` then
  // refuses it, while `resync` accepts it as a finished capture.
  const hasGaps = isComplete && work.courses.includes('has workflow gaps') && !onlyCaptures;
  const stopped = stopOf(work);
  return {
    status: hasGaps ? 'failed' : status,
    staging_refreshable: hasGaps,
    update_time: Math.floor(since),
    start_time: begun?.time ?? null,
    completion_time: isComplete ? Math.floor(since) : null,
    source_evidence_checkpoints: captured,
    checkpoints: translated,
    errors: stopped ? [stopped] : [],
    error: hasGaps ? GAPS_REMAIN : null,
    live_verification: checks && status === 'running' ? { progress: checks, worker_status: 'present' } : null,
    summary: {
      ...((captured.length || onlyCaptures) && {
        source_capture: { complete: worked >= captureWork, capture_only: onlyCaptures },
      }),
      ...(checks && { finalization_progress: checks }),
      ...(isComplete && !onlyCaptures && resultOf(run, work)),
    },
  };
}

/** Where the worker gave up once. */
function stopOf({ tables, standing, stop, captureWork }: RunWork): RunError | undefined {
  // Work done never falls, so the error remains listed after a resume, then as resolved.
  if (stop === undefined || standing.worked < stop) return undefined;
  // Puts the work back to the stop, so the last checkpoint names the same table however far the
  // run has come since.
  const at = { ...standing, worked: stop };
  const { source_table } = checkpoints(tables, 'translate', captureWork, at).at(-1)!;
  const table = tables.find(one => one.source_table === source_table)!;
  // `timeOf` takes the first span that reached the stop, which is the one before the resume.
  return stopError(table, Math.floor(standing.timeOf(stop)), standing.status !== 'failed');
}

function resultOf({ run_mode }: StoredRun, { tables }: RunWork): RunSummary {
  const rows = (mode: TableMode) => rowsIn(tables.filter(({ migration_mode }) => migration_mode === mode));
  // Relies on `checksOf` having each stage named below; a missing one would throw here.
  const total = (stage: string) => checksOf(tables).find(check => check.stage === stage)!.total;
  const [orders, items] = [total('order_history'), total('catalog')];
  // 200 orders and 40 items make 240 records and 4 × 200 + 3 × 40 = 920 invariants.
  const checked = { records_checked: orders + items, invariants_checked: 4 * orders + 3 * items };
  return {
    order_history_finalization: { orders, completed: orders, failed: 0 },
    catalog_finalization: { items, completed: items, categories: Math.ceil(items / 8), failed: 0 },
    promotion_scope_finalization: { completed: total('promotions'), failed: 0 },
    source_verification: {
      mode: 'exact_frozen_snapshot',
      activation_proof: run_mode === 'initial_cutover',
      row_count: rows('native') + rows('archive'),
      table_count: preserved(tables).length,
    },
    reconciliation: {
      status: 'passed',
      rows_read: rowsIn(tables),
      rows_mapped: rows('native'),
      rows_archived: rows('archive'),
      financial_controls: ['sales', 'payments', 'discounts', 'balances'].map(() => ({ status: 'passed' })),
      entity_reconciliation: {
        status: 'passed',
        ...checked,
        failure_count: 0,
        failures: [],
        failures_truncated: false,
      },
    },
  };
}

/** The rows that came with a package. */
function preservedAt(update_time: number, tables: readonly PlanTable[]): TableCheckpoint[] {
  // All of them carry the same time and are complete from the first reading, as a package has no
  // capture work left.
  return preserved(tables).map(({ source_schema, source_table, selected_rows }) => ({
    source_schema,
    source_table,
    status: 'completed',
    rows_read: selected_rows ?? 0,
    rows_failed: 0,
    update_time,
  }));
}

/**
 * Native and archived tables alike. The capture, its length and the verified table count all use
 * this, so they agree on what was kept.
 */
const preserved = (tables: readonly PlanTable[]) =>
  tables.filter(({ migration_mode }) => migration_mode !== 'excluded');
