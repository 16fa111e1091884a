/*
 * Turns the milliseconds that a run has worked into the progress it shows: lengths of work, table
 * checkpoints and the check under way. Nothing is stored; the figures are computed again from the
 * plan's tables and a `Standing`. The length functions and the reports use the same constants, so
 * a stage ends just when its last table or check does. `before` is the work that precedes a stage,
 * and each report walks on from there.
 */
import type {
  PlanTable,
  ProgressReport,
  TableCheckpoint,
} from '../../../../../src/shared/requests/service/migration/runs';
import type { Standing } from './run-clock';

/** Rows a millisecond. */
const SPEEDS = { preview: 150, capture: 40, translate: 25, verify: 60 };
const EACH_TABLE = 8;
const EACH_CHECK = 400;
const PREVIEW = 2000;

/** The parts of a work add up to a hair more or less than the whole. */
const HAIR = 0.001;

/**
 * A plan of 300,000 rows takes 2000 + 300,000 / 150 = 4000 milliseconds.
 */
export function previewLength(tables: readonly PlanTable[]): number {
  return PREVIEW + rowsIn(tables) / SPEEDS.preview;
}

/**
 * Has to equal the sum of the lengths in `checkpoints`. Three tables with 4000 rows together take
 * 3 * 8 + 4000 / 40 = 124 milliseconds to capture.
 */
export function tableWork(tables: readonly PlanTable[], work: 'capture' | 'translate'): number {
  return tables.length * EACH_TABLE + rowsIn(tables) / SPEEDS[work];
}

/** What was saved of each table, when the work on the first began after `before` milliseconds. */
export function checkpoints(
  tables: readonly PlanTable[],
  work: 'capture' | 'translate',
  before: number,
  { worked, since, timeOf }: Standing,
): TableCheckpoint[] {
  let begin = before;
  const saved: TableCheckpoint[] = [];
  for (const { source_schema, source_table, selected_rows } of tables) {
    // Tables are worked one after another, so the first that hasn't begun ends the list; those
    // after it get no checkpoint.
    if (worked <= begin) break;
    const rows = selected_rows ?? 0;
    const length = EACH_TABLE + rows / SPEEDS[work];
    // Sums of fractions can miss the exact end, and without the hair a finished table could stay
    // "running".
    const isDone = worked + HAIR >= begin + length;
    // A table of 4000 rows takes 8 + 100 = 108 milliseconds to capture; 54 milliseconds in, it
    // shows 2000 rows read.
    saved.push({
      source_schema,
      source_table,
      rows_failed: 0,
      error_json: null,
      status: isDone ? 'completed' : 'running',
      rows_read: isDone ? rows : Math.floor(rows * ((worked - begin) / length)),
      update_time: Math.floor(isDone ? timeOf(begin + length) : since),
    });
    begin += length;
  }
  return saved;
}

interface Check {
  stage: string;
  label: string;
  total: number;
}

export function checksOf(tables: readonly PlanTable[]): Check[] {
  const rows = (name: RegExp) => rowsIn(tables.filter(({ source_table }) => name.test(source_table)));
  return [
    { stage: 'capture_proof', label: 'Proving the captured rows', total: tables.length },
    { stage: 'images', label: 'Checking pictures', total: rows(/^item_image$/) },
    { stage: 'order_history', label: 'Checking historical orders', total: rows(/^order_header/) },
    { stage: 'catalog', label: 'Checking the catalog', total: rows(/^item$/) },
    { stage: 'promotions', label: 'Checking promotions', total: rows(/^coupon$/) },
    { stage: 'reconciliation_mappings', label: 'Reconciling balances and totals', total: rows(/^order_payment/) },
  ];
}

/**
 * The fixed part gives a check without rows some length too, which keeps the division in
 * `checkReport` from being by zero. With 6000 rows it is 400 + 100 = 500 milliseconds.
 */
const checkLength = ({ total }: Check) => EACH_CHECK + total / SPEEDS.verify;

export function checkWork(checks: readonly Check[]): number {
  return checks.reduce((sum, check) => sum + checkLength(check), 0);
}

/** The check that is under way, or the last one. */
export function checkReport(checks: readonly Check[], before: number, standing: Standing): ProgressReport | undefined {
  const { worked, since, timeOf } = standing;
  if (worked <= before) return undefined;
  let begin = before;
  for (const check of checks) {
    const length = checkLength(check);
    const { stage, label, total } = check;
    const finished = worked + HAIR >= begin + length;
    // Finished checks are passed over, except the last, which stays as the report once the work is
    // through.
    if (!finished || check === checks.at(-1))
      return {
        stage,
        label,
        total,
        finished,
        failed: 0,
        processed: finished ? total : Math.floor(total * ((worked - begin) / length)),
        started_time: Math.floor(timeOf(begin)),
        update_time: Math.floor(since),
      };
    begin += length;
  }
  // Reached just when there are no checks at all.
  return undefined;
}

export function rowsIn(tables: readonly PlanTable[]): number {
  return tables.reduce((sum, { selected_rows }) => sum + (selected_rows ?? 0), 0);
}
