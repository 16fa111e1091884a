/*
 * Asks for the export of a run, follows the job until it is ready or has failed, and draws how it
 * stands. A press goes through `exportRun`, which stores the job's id in `sessionStorage` and
 * hands over to `pollExport`; `resumeExport` enters there too, with the stored id. `pollExport`
 * draws the reply and calls itself by a timer while the job goes on. Two counters keep late
 * replies out: `latestPress` for what starts an export, `latest` for the polls. The log rows live
 * in `panel.exportLog` and are stored at each drawing.
 */
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import type { DataOf } from '../../shared/requests/module-request';
import type { SentTo } from '../../shared/requests/service';
import type { TransferExport } from '../../shared/requests/service/migration/transfer';
import { element, type LogRow, megabytes, panel, request, withRow } from './panel';
import { readStored, store } from './receipt';
import { BASE } from './request';

const JOB = 'nalvo-migration-export';
const LOG = 'nalvo-migration-export-log';
/** Whose package it is. */
const OWNER = 'nalvo-migration-export-run';
const RESTORED_ROWS = 50;
const PAUSE = 2500;
const STATUS = 'transfer-export-status';

let timer: ReturnType<typeof setTimeout> | undefined;
/** Only the job started last is shown. */
let latest = 0;
/** Of several that are asked for, the one pressed last is followed. */
let latestPress = 0;
/** Runs whose export is being asked for; their buttons are drawn anew every few seconds. */
const pending = new Set<string>();

/**
 * To be called again whenever buttons were drawn anew, since those have no handler yet. Assigning
 * `onclick` replaces the former handler, so repeated calls don't make one press count twice.
 */
export function bindExportButtons(): void {
  for (const button of document.querySelectorAll<HTMLButtonElement>('[data-transfer-export]')) {
    const run = button.dataset['transferExport']!;
    button.disabled = pending.has(run);
    button.onclick = () => exportRun(run, button.dataset['merchants']);
  }
}

async function exportRun(run_public_id: string, merchants = ''): Promise<void> {
  if (pending.has(run_public_id)) return;
  // Counted after the check above, so a second press on a run that is already being asked for does
  // not push its own first one aside.
  const press = ++latestPress;
  pending.add(run_public_id);
  bindExportButtons();
  try {
    const { export_job_id } = await request<DataOf<'POST /api/zorim/migrations/transfers/exports'>>('/exports', {
      run_public_id,
    } satisfies SentTo<'POST /api/zorim/migrations/transfers/exports'>);
    // Press run A, then run B: A holds 1, finds 2 and stops here. Going on would store A's job
    // over B's and show the wrong one after a reload.
    if (press !== latestPress) return;
    store(sessionStorage, JOB, export_job_id);
    // Stored before the first poll, because `exportMarkup` reads it to name the run.
    store(sessionStorage, OWNER, JSON.stringify([merchants, run_public_id]));
    // Waits for the first poll only, as later ones come from the timer. The button is free again
    // while the package is still being built.
    await pollExport(export_job_id);
    element('migration-transfer').scrollIntoView({ behavior: 'smooth', block: 'start' });
  } catch (error) {
    if (press === latestPress) showFailure(error);
  } finally {
    pending.delete(run_public_id);
    bindExportButtons();
  }
}

/** Goes on with the job that this tab started before it was read anew. */
export function resumeExport(): void {
  const job = sessionStorage.getItem(JOB);
  if (job) pollExport(job).catch(showFailure);
}

function showFailure(error: unknown): void {
  element(STATUS).textContent = (error as Error).message;
}

async function pollExport(id: string): Promise<void> {
  const mine = ++latest;
  // Drops a poll that is planned; one whose request is already out is stopped by the number
  // instead.
  clearTimeout(timer);
  // A failure comes back as a value, so that the check for a newer poll is made first and an old
  // job's error does not overwrite the status.
  const job = await request<DataOf<'GET /api/zorim/migrations/transfers/exports/{id}'>>(
    `/exports/${encodeURIComponent(id)}`,
  ).catch((error: Error) => error);
  if (mine !== latest) return;
  // No timer is set after a failure: the job is followed again only by a new press or by
  // `resumeExport`.
  if (job instanceof Error) return showFailure(job);
  redraw(element(STATUS), exportMarkup({ export_job_id: id, ...job }));
  if (job.status !== 'ready' && job.status !== 'failed') timer = setTimeout(() => pollExport(id), PAUSE);
}

type Job = TransferExport & { export_job_id: string };

function exportMarkup(job: Job): Markup {
  // Without a stored owner `run` is undefined, and the line that names it is left out.
  const [merchants, run] = readStored<[string, string]>(sessionStorage, OWNER) ?? [];
  const owner = run && html`<p data-no-translate><b>${merchants}</b> <code>${run}</code></p>`;
  return html`${raw(owner)}${raw(outcomeMarkup(job))}${raw(progressMarkup(job))}`;
}

function outcomeMarkup({ export_job_id, status, artifact, error }: Job): Markup {
  if (status === 'failed')
    return html`<p class="transfer-error">Export stopped: ${error?.code || 'verification failure'}. ${error?.message}</p>`;
  if (status !== 'ready')
    return html`<p>Building the encrypted package and verifying its source evidence. You may leave this page and return.</p>`;
  const { rows = 0, bytes = 0, purpose } = artifact ?? {};
  return html`<p><b>Encrypted package ready.</b> ${rows} rows · ${megabytes(bytes)} MB</p>
    ${raw(purpose === 'data_transfer' && html`<p>Complete source capture. Native workflow gaps are included in the package report.</p>`)}
    <p><a href="${BASE}/exports/${encodeURIComponent(export_job_id)}/download" download>Download .nalvo-migration</a></p>`;
}

const NOTES: Record<string, string | undefined> = {
  ready: 'Encrypted file is ready to download.',
  failed: 'Review the export error.',
  queued: 'Waiting for the background worker.',
};

function progressMarkup(job: Job): Markup | undefined {
  const { export_job_id, status } = job;
  // Rows belong to one job. For another id they are exchanged for what this tab stored under it,
  // or for none, before the new event is added; otherwise that event would join the rows of the
  // job before.
  if (panel.exportId !== export_job_id)
    Object.assign(panel, { exportId: export_job_id, exportLog: restoredLog(export_job_id) });
  panel.exportLog = withRow(panel.exportLog, eventOf(job), status === 'failed');
  store(sessionStorage, LOG, JSON.stringify({ id: export_job_id, rows: panel.exportLog }));
  const note =
    NOTES[status] ?? 'Packaging and verification are running. A reliable percentage is not available for this stage.';
  // The global may be absent. The progress is then left out, while the rows have been stored all
  // the same.
  return globalThis.KuvoMigrationProgress?.transfer('Export package', { status, note, logs: panel.exportLog });
}

function restoredLog(id: string): LogRow[] {
  const stored = readStored<{ id?: string; rows?: LogRow[] }>(sessionStorage, LOG);
  if (stored?.id !== id || !Array.isArray(stored.rows)) return [];
  // The stored text may hold anything, so a row counts only if its message is a text; `row?.` also
  // copes with a null among them.
  return stored.rows.filter(row => typeof row?.message === 'string').slice(0, RESTORED_ROWS);
}

function eventOf({ status, artifact, error }: Job): string {
  if (status === 'ready') return `Package ready · ${artifact?.rows ?? 0} rows · ${megabytes(artifact?.bytes ?? 0)} MB`;
  if (status === 'failed') return `Export stopped · ${error?.code || 'verification failure'} · ${error?.message || ''}`;
  return status === 'queued' ? 'Export queued.' : 'Building the encrypted package and verifying saved source data.';
}
