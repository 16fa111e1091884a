/*
 * Works out what a transfer job shows while its capture is made and sent: status, phase, byte
 * counts and events. Nothing is stored or counted for real; the figures follow from the capture's
 * tables and from how much work the standing says is done. A resync starts in capturing, then
 * sending compares the work done with the limits from stepsOf and goes through snapshot, upload
 * and verification. Sizes come from sentBytes in both, so the totals agree from one phase to the
 * next.
 */
import type {
  JobEvent,
  SourceProgress,
  TransferJob,
} from '../../../../../src/shared/requests/service/migration/direct';
import type { MigrationRun, PlanTable } from '../../../../../src/shared/requests/service/migration/runs';
import { rowsIn } from '../runs/run-work';
import { stepsOf, type TransferStanding } from './transfer-clock';

/**
 * An assumed size for each row, used for the snapshot as well as the upload so that both show the
 * same total.
 */
const ROW_BYTES = 420;
/** Pictures, for each byte of rows. */
const PICTURES = 0.35;
const CHUNK_BYTES = 4 * 1024 ** 2;

/** What a job tells of its work, whatever it is. */
export type JobProgress = Omit<TransferJob, 'id' | 'source_run_id' | 'receiver' | 'mode' | 'report_url'>;

/**
 * Excluded tables are not sent, so totals of rows and tables have to be taken from this list and
 * not from the whole plan.
 */
export function preservedTables({ tables = [] }: MigrationRun): PlanTable[] {
  return tables.filter(({ migration_mode }) => migration_mode !== 'excluded');
}

export function sourceProgress(capture: MigrationRun): SourceProgress {
  const { source_evidence_checkpoints: saved = [], status, create_time, source_row_count } = capture;
  const tables = preservedTables(capture);
  // False for a completed capture and undefined before the first checkpoint; either way the spread
  // below adds no current_table.
  const current = status !== 'completed' && saved.at(-1);
  return {
    captured_rows: saved.reduce((sum, { rows_read = 0 }) => sum + rows_read, 0),
    // Nobody knows it before the preview has counted.
    total_rows: source_row_count === undefined ? 0 : rowsIn(tables),
    captured_tables: saved.filter(table => table.status === 'completed').length,
    total_tables: tables.length,
    status: status ?? '',
    high_water_time: create_time,
    ...(current && { current_table: `${current.source_schema}.${current.source_table}` }),
  };
}

/** A resync whose source is still being captured on this PC. */
export function capturing(capture: MigrationRun, now: number): JobProgress {
  const { status, create_time, error, source_row_count } = capture;
  const total_rows = source_row_count === undefined ? 0 : rowsIn(preservedTables(capture));
  // The share of 0 fills in the total but counts nothing as sent, since sending has not begun. A
  // cancelled capture is shown as failed.
  return {
    total_rows,
    ...sentBytes(total_rows, 0),
    status: status === 'paused' ? 'paused' : status === 'failed' || status === 'cancelled' ? 'failed' : 'running',
    phase: 'source_capture',
    updated: now,
    error: error ?? null,
    events: [happened(create_time, 'RESYNC_QUEUED', 'The outlet is captured anew.')],
  };
}

/** On its way to production: a local copy, its chunks, and what production finds of them. */
export function sending(capture: MigrationRun, standing: TransferStanding): JobProgress {
  const tables = preservedTables(capture);
  const steps = stepsOf(tables);
  const { worked, status, since, refusal } = standing;
  const updated = Math.floor(since);
  const total_rows = rowsIn(tables);
  // How far the work is between two limits, held within 0 and 1. With 15 worked, share(10, 30) is
  // 0.25; with 5 it is 0 and with 40 it is 1. The limits must differ, or the division has no
  // usable result.
  const share = (from: number, to: number) => Math.max(0, Math.min(1, (worked - from) / (to - from)));
  // Capped at the last table, because a part of 1 would point past the end: of 5 tables, 0.5 gives
  // index 2 and 1 gives index 4. An empty list would fail here, so the capture needs at least one
  // preserved table.
  const tableAt = (part: number) => {
    const { source_schema, source_table } = tables[Math.min(tables.length - 1, Math.floor(tables.length * part))]!;
    return `${source_schema}.${source_table}`;
  };
  // A refusal outranks a pause, and a job without any work done is still queued.
  const known = {
    status: refusal ? 'failed' : status === 'paused' ? 'paused' : worked ? 'running' : 'queued',
    updated,
    total_rows,
    error: refusal ? { code: refusal.code, message: refusal.message } : null,
    events: sendingEvents(standing, tables),
    ...sentBytes(total_rows, share(steps.snapshot, steps.upload)),
  } as const;
  if (worked < steps.snapshot) {
    const copied = share(0, steps.snapshot);
    return {
      ...known,
      phase: 'snapshot',
      snapshot_progress: {
        label: 'Copying the selected capture',
        processed: Math.floor(total_rows * copied),
        total: total_rows,
        completed_tables: Math.floor(tables.length * copied),
        total_tables: tables.length,
        snapshot_bytes: Math.floor(total_rows * copied * ROW_BYTES),
        update_time: updated,
        current_table: tableAt(copied),
      },
    };
  }
  const isUploading = worked < steps.upload;
  // Once the upload is over its share stays at 1, so during verification this is the full number
  // of chunks.
  const chunks = known.chunks_sent;
  const receiver = { observed_time: updated, chunks_received: chunks, worker: { state: 'present', mode: 'thread' } };
  const verified = Math.floor(chunks * share(steps.upload, steps.verification));
  const verification_progress = {
    label: 'Verifying received chunks',
    processed: verified,
    total: chunks,
    unit: 'chunks',
    current_file: `chunk-${String(verified).padStart(5, '0')}`,
    started_time: standing.timeOf(steps.upload),
  };
  return {
    ...known,
    current_table: tableAt(share(steps.snapshot, steps.upload)),
    phase: isUploading ? 'upload' : 'receiver_verification',
    receiver_contact: { retrying: false, last_success_time: updated },
    receiver_progress: isUploading
      ? { ...receiver, status: 'receiving', phase: 'receiving_chunks' }
      : { ...receiver, status: 'verifying', phase: 'verifying_chunks', verification_progress },
  };
}

/** How much of the rows is there; only whole chunks count. */
export function sentBytes(rows: number, share: number) {
  const total_source_bytes = rows * ROW_BYTES;
  // The number of chunks is rounded up, the part already sent down. 10,000 rows are 4,200,000
  // bytes and need 2 chunks; at a share of 0.5 one of them is sent, which is 4,194,304 bytes.
  const chunks_sent = Math.floor(Math.ceil(total_source_bytes / CHUNK_BYTES) * share);
  // The last chunk may be partly filled, so the total is the limit: both chunks would hold
  // 8,388,608 bytes, but 4,200,000 are reported.
  const data_bytes_sent = Math.min(total_source_bytes, chunks_sent * CHUNK_BYTES);
  // Includes the pictures, so it can exceed total_source_bytes: 4,200,000 bytes of rows end at
  // about 5.67 million.
  const bytes_sent = Math.floor(data_bytes_sent * (1 + PICTURES));
  return { total_source_bytes, chunks_sent, data_bytes_sent, bytes_sent };
}

/** The newest first. */
export function sendingEvents({ worked, timeOf, refusal }: TransferStanding, tables: PlanTable[]): JobEvent[] {
  const steps = stepsOf(tables);
  const detail = { tables: tables.length, rows: rowsIn(tables) };
  // Gives an empty list until the step is reached, so that spreading it adds no event for work
  // still ahead.
  const after = (step: number, code: string, text: string) =>
    worked >= step ? [happened(timeOf(step), code, text, detail)] : [];
  // Written from the last step back to the first, which gives the order without sorting. A refusal
  // stands on top as the event that stopped the job.
  return [
    ...(refusal ? [{ ...happened(refusal.time, refusal.code, refusal.message), level: 'error' }] : []),
    ...after(steps.verification, 'CHUNKS_VERIFIED', 'Production has the complete capture.'),
    ...after(steps.upload, 'UPLOAD_FINISHED', 'All chunks were acknowledged.'),
    ...after(steps.snapshot, 'SNAPSHOT_SAVED', 'The capture was copied on this PC.'),
    happened(timeOf(0), 'TRANSFER_QUEUED', 'The transfer was queued on this PC.'),
  ];
}

/**
 * The time is rounded down because a standing can give fractions. Callers that report an error
 * spread the result and set the level over it.
 */
export function happened(time: number, code: string, message: string, detail?: object): JobEvent {
  return { level: 'info', created: Math.floor(time), code, message, ...(detail && { detail }) };
}
