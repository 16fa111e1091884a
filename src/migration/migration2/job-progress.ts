/*
 * Turns a transfer job, and the production progress given beside it, into labelled progress bars
 * and one line of activity text. progressMeters puts an optional fresh-capture bar before the
 * source bar and the production bar. The last two pick their wording from the job's phase and from
 * which progress objects are present. Each of these paths ends in meter, which alone turns done
 * and total into a percentage. Nothing is kept between calls.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import type { ProductionProgress, TransferJob, WorkerStatus } from '../../shared/requests/service/migration/direct';
import { bytes, duration, number, stamp, words } from './format';

/** Without a total nobody knows how far it is, and the bar says so. */
export function meter(
  title: string,
  done: number | null | undefined,
  total: number | null | undefined,
  note: string,
): Markup {
  // A total of 0, null or undefined leaves percent undefined. Otherwise 450 of 1,000 gives 45 and
  // 999 of 1,000 is floored to 99, so rounding does not announce completion early; a done above
  // total is held at 100.
  const percent = total ? Math.max(0, Math.min(100, Math.floor(((done ?? 0) / total) * 100))) : undefined;
  // Comparing with undefined, not testing for truth, keeps 0% a real value and draws an empty bar.
  // Without the value attribute the browser shows the bar as indeterminate.
  const value = percent !== undefined && html` value="${percent}"`;
  return html`<div class="gauge"><span><b>${title}</b>${percent !== undefined && ` · ${percent}%`}</span>
    <progress max="100"${raw(value)} aria-label="${title}"></progress><small>${note}</small></div>`;
}

export function progressMeters(job: TransferJob, production?: ProductionProgress | null): Markup {
  return html`${raw([
    job.mode === 'resync' && freshCaptureMeter(job),
    sourceMeter(job),
    productionMeter(job, production),
  ])}`;
}

function freshCaptureMeter({ source_progress }: TransferJob): Markup {
  // The empty object lets a job without source_progress through: its counts read 0 / 0, its status
  // reads planning, and the bar gets no percentage.
  const { captured_rows = 0, total_rows = 0, captured_tables, total_tables, ...source } = source_progress ?? {};
  const cutoff = source.high_water_time ? ` · source cutoff ${stamp(source.high_water_time)}` : '';
  return meter(
    'Fresh DodaVIV capture',
    captured_rows,
    total_rows,
    `${number(captured_rows)} / ${number(total_rows)} source records · ${number(captured_tables)} / ${number(total_tables)} tables captured · local preparation: ${source.status || 'planning'}${cutoff}`,
  );
}

function sourceMeter(job: TransferJob): Markup {
  // Upload has not begun in this phase, so prepared records are counted instead of sent bytes.
  if (job.phase === 'snapshot') return snapshotMeter(job);
  // The bar compares source data with source data. bytes_sent also covers images, so it stands
  // only in the note and stays out of the ratio.
  const { data_bytes_sent = 0, total_source_bytes = 0, chunks_sent, bytes_sent } = job;
  return meter(
    'Source data sent',
    data_bytes_sent,
    total_source_bytes,
    `${bytes(data_bytes_sent)} / ${bytes(total_source_bytes)} source data · ${number(chunks_sent)} chunks acknowledged · ${bytes(bytes_sent)} including images`,
  );
}

function snapshotMeter({ snapshot_progress: snapshot }: TransferJob): Markup {
  const title = snapshot?.label || 'Preparing selected capture';
  if (!snapshot)
    return meter(title, 0, 0, 'Preparing a local copy of the selected migration records. Upload has not started.');
  const { processed = 0, total, completed_tables, total_tables, snapshot_bytes, update_time } = snapshot;
  // Both times are in milliseconds, hence the division: an update 90 seconds back reads "1m 30s".
  // A missing update_time passes through as it is, and duration then answers with its UNREPORTED
  // text.
  const age = update_time && (Date.now() - update_time) / 1000;
  return meter(
    title,
    processed,
    total ?? 0,
    `${number(processed)} / ${orUnknown(total)} source records · ${number(completed_tables)} / ${number(total_tables)} tables · ${bytes(snapshot_bytes)} local snapshot · last progress ${duration(age)} ago. Upload has not started.`,
  );
}

/**
 * A total of 0 is known and printed as 0; only null and undefined read as unknown.
 */
const orUnknown = (total: number | null | undefined) =>
  total === undefined || total === null ? 'unknown' : number(total);

/** The first kind of progress that production tells of. */
export function productionMeter(job: TransferJob, production?: ProductionProgress | null): Markup {
  // The order matters: production progress that was handed in outranks whatever phase the job is
  // in. With none, and outside the phases tested below, translationMeter gets an empty object, so
  // its counts read 0 and its total comes from the job.
  if (production) return importMeter(job, production);
  if (job.phase === 'receiver_verification') return verificationMeter(job);
  // Before anything has arrived it stands at nothing, like a transfer that has only begun.
  if (job.phase === 'snapshot')
    return meter('Production translation', 0, 100, 'Waiting for local capture preparation and upload.');
  return translationMeter(job, {});
}

function verificationMeter({ receiver_progress: receiver, chunks_sent }: TransferJob): Markup {
  const check = receiver?.verification_progress;
  if (!check) {
    // The receiver's own count comes first; until it reports one, the job's chunks_sent stands in
    // for it.
    const received = number(receiver?.chunks_received ?? chunks_sent);
    const standing = `${receiver?.status || 'waiting'}${workerPart(receiver?.worker)}`;
    return meter(
      'Production verification',
      undefined,
      undefined,
      `${received} chunks received · ${standing}. Translation has not started.`,
    );
  }
  const { label, processed = 0, total, unit, current_table, current_file, stage } = check;
  return meter(
    label || 'Production verification',
    processed,
    total ?? 0,
    `${number(processed)} / ${orUnknown(total)} ${unit || 'checks'} · ${current_table || current_file || stage || ''}. Native translation has not started.`,
  );
}

function workerPart(worker: WorkerStatus | null | undefined): string {
  if (!worker) return '';
  const { state, phase, error, exit_code, signal } = worker;
  // Absent parts are filtered out before joining, while state stays in front. An exit code is
  // turned into text first, so code 0 survives the filter as "exit 0". A failed worker with only
  // exit code 1 reads "worker: failed / exit 1".
  const parts = [
    phase && words(phase),
    error?.code,
    typeof exit_code === 'number' && `exit ${exit_code}`,
    signal,
  ].filter(Boolean);
  return ` · worker: ${[state, ...parts].join(' / ')}`;
}

const BEFORE_CHECKS = ['initializing', 'preparing'];
/**
 * In translation and finished the rows themselves are counted, so a detail that is still present
 * does not turn the bar into a check.
 */
const NO_CHECK = ['translation', 'finished', ...BEFORE_CHECKS];

function importMeter(job: TransferJob, production: ProductionProgress): Markup {
  const { phase = '', detail, evidence } = production;
  // The tests go from particular to general. capture_proof and relationship_capture each need
  // their own object besides the phase. Without evidence, relationship_capture can still become a
  // named check if there is detail, and whatever remains is shown as translation.
  if (BEFORE_CHECKS.includes(phase))
    return meter(
      'Production preparation',
      undefined,
      undefined,
      detail?.label || 'Waiting for detailed worker activity. No translation rate is available yet.',
    );
  if (phase === 'capture_proof' && detail)
    return meter(
      'Production · checking saved capture',
      detail.processed,
      detail.total,
      `${number(detail.processed)} / ${number(detail.total)} rows read for verification · ${number(detail.completed_tables)} / ${number(detail.total_tables)} tables read. Translation starts after these checks.`,
    );
  if (phase === 'relationship_capture' && evidence)
    return meter(
      'Production · relationship evidence',
      evidence.processed_rows,
      evidence.total_rows,
      `${number(evidence.processed_rows)} / ${number(evidence.total_rows)} source rows preserved · ${number(evidence.completed_tables)} / ${number(evidence.total_tables)} tables. Native translation follows this pass.`,
    );
  if (detail && !NO_CHECK.includes(phase)) return checkMeter(production);
  return translationMeter(job, production);
}

/** A check that production names itself, beside what has been translated. */
function checkMeter({ detail, processed_rows, total_rows }: ProductionProgress): Markup {
  // The assertion relies on importMeter, which calls this only after it has found detail.
  const { label, processed, total, unit, pages_checked } = detail!;
  // This text is used while total is missing or 0. With processed at 120 and no unit it begins
  // "120 records checked"; a processed of 0 counts as measured, unlike null or undefined.
  const counted =
    processed === undefined || processed === null
      ? 'No measurable total for this check'
      : `${number(processed)} ${unit || 'records checked'} · total is still being counted`;
  const pages = typeof pages_checked === 'number' ? ` · ${number(pages_checked)} archive pages scanned` : '';
  return meter(
    label || 'Production checks',
    processed,
    total,
    `${total ? `${number(processed)} / ${number(total)}` : counted}${pages} · translation: ${number(processed_rows)} / ${number(total_rows)} records processed`,
  );
}

function translationMeter(job: TransferJob, production: ProductionProgress): Markup {
  const { processed_rows, skipped_rows, reconciliation } = production;
  // The job's total fills in only when production gives none; a 0 from production is kept, and the
  // bar then has no percentage.
  const total = production.total_rows ?? job.total_rows;
  return meter(
    'Production translation',
    processed_rows,
    total,
    `${number(processed_rows)} / ${number(total)} records processed · ${number(skipped_rows)} skipped · verification: ${reconciliation || 'pending'}`,
  );
}

/**
 * Outside the snapshot phase, the table of the last sent chunk outranks the table being read at
 * the source.
 */
export function currentActivity({ phase, snapshot_progress, current_table, source_progress }: TransferJob): string {
  if (phase === 'snapshot')
    return snapshot_progress?.current_table
      ? `Preparing source table: ${snapshot_progress.current_table}`
      : 'Preparing selected capture on this PC; upload has not started.';
  if (current_table) return `Last chunk sent: ${current_table}`;
  if (source_progress?.current_table) return `Current source table: ${source_progress.current_table}`;
  return 'Waiting for the next saved checkpoint.';
}
