/*
 * Works out from a run alone how far the capture of its source has come. The planned tables are
 * paired with their checkpoints by schema and name, then the rows are added up and completeness is
 * judged table by table. With 40 rows planned and 30 read, the result is 75 percent.
 */
import { isLive } from '../../shared/migration';
import type { MigrationRun, PlanTable, TableCheckpoint } from '../../shared/requests/service/migration/runs';

/** How much of a run's source is preserved on this PC. */
export interface CaptureStatus {
  /** Rows read. */
  done: number;
  /** Rows that are expected. */
  total: number;
  /** Rows that the preview selected. */
  previewTotal: number;
  /** The source changed between the preview and the capture. */
  previewChanged: boolean;
  /**
   * Excluded tables aren't counted here.
   */
  tables: number;
  saved: number;
  complete: boolean;
  /**
   * A whole number, 100 only for a complete capture; until then it stops at 99, even if more rows
   * were read than planned.
   */
  percent: number;
}

export function captureStatus(run?: MigrationRun | null): CaptureStatus {
  const tables = (run?.tables ?? []).filter(({ migration_mode }) => migration_mode !== 'excluded');
  const checkpoints = new Map(run?.source_evidence_checkpoints?.map(checkpoint => [tableKey(checkpoint), checkpoint]));
  const captured = tables.map(table => ({ table, checkpoint: checkpoints.get(tableKey(table)) }));
  const previewTotal = tables.reduce((sum, { selected_rows }) => sum + (selected_rows ?? 0), 0);
  const done = captured.reduce((sum, { checkpoint }) => sum + (checkpoint?.rows_read ?? 0), 0);
  // The length is checked because `every` is true for an empty list, and a run without tables
  // would count as captured.
  const isClosed = tables.length > 0 && captured.every(({ checkpoint }) => isWhole(checkpoint));
  // A finished live capture may differ from its preview, so the completion mark in its summary
  // replaces the exact comparison of rows.
  const isFinalized = !!run && isLive(run) && run.summary?.source_capture?.complete === true;
  const isExact = done === previewTotal && captured.every(isAsPlanned);
  const complete = isClosed && (isFinalized || isExact);
  const total = complete ? done : previewTotal;
  return {
    done,
    total,
    previewTotal,
    complete,
    tables: tables.length,
    previewChanged: complete && done !== previewTotal,
    saved: captured.filter(({ checkpoint }) => checkpoint?.status === 'completed').length,
    percent: complete ? 100 : total > 0 ? Math.min(99, Math.floor((done / total) * 100)) : 0,
  };
}

export function tableKey({ source_schema, source_table }: TableCheckpoint): string {
  return `${source_schema}.${source_table}`;
}

function isWhole(checkpoint: TableCheckpoint | undefined): boolean {
  // A table without a checkpoint yields undefined fields and so isn't whole.
  const { status, rows_failed, rows_read } = checkpoint ?? {};
  return status === 'completed' && !rows_failed && Number.isSafeInteger(rows_read) && rows_read! >= 0;
}

function isAsPlanned({ table, checkpoint }: { table: PlanTable; checkpoint?: TableCheckpoint | undefined }): boolean {
  return checkpoint?.rows_read === table.selected_rows;
}
