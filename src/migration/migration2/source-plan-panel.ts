import { DOWNLOADS, isPreparing } from '../../shared/migration';
import { html, type Markup, raw } from '../../shared/page/html';
import type { NamedPart } from '../../shared/page/patch';
import { redraw } from '../../shared/page/redraw';
import type {
  MigrationRun,
  NamedSource,
  PlanWarning,
  TableCheckpoint,
} from '../../shared/requests/service/migration/runs';
import { whenUsed } from '../../shared/when-used';
import { type CaptureStatus, captureStatus, tableKey } from './capture-status';
import type { SourceWidget } from './source-widget';

const MOST_ENTRIES = 100;
const MOST_WARNINGS = 5;

// A run has hundreds of both.
const grouped = whenUsed(() => new Intl.NumberFormat());
const localTime = whenUsed(() => new Intl.DateTimeFormat(undefined, { dateStyle: 'short', timeStyle: 'medium' }));
const number = (value: number | null | undefined) => grouped().format(value ?? 0);
const stamp = (time: number) => localTime().format(time);

/** A preview that ended before anything was imported. */
export function isFailedPreview({ status, start_time }: MigrationRun): boolean {
  return status === 'failed' && !start_time;
}

/** What stands in place of a plan. */
export function drawPlanNote({ part }: SourceWidget, text: string, isWorking = false): void {
  redraw(part('plan'), html`<p>${text}</p>${raw(isWorking && busyBar(text))}`);
}

export function drawPlan(widget: SourceWidget): void {
  const { selected, part } = widget;
  // The run before has nothing to offer under another choice.
  const isReading = !!selected && widget.plan?.public_id !== selected;
  const plan = isReading ? null : widget.plan;
  const status = captureStatus(plan);
  redraw(part('outlet-status'), plan ? outletStatus(plan, status) : html``);
  const panel = plan && panelOf(widget, plan, status);
  if (panel) redraw(part('plan'), panel.plan);
  else if (isReading) drawPlanNote(widget, 'Reading the chosen source capture…', true);
  else drawPlanNote(widget, 'Build a plan for the current selection, or choose an existing source capture below.');
  redraw(part('controls'), html`<div class="button-row" data-items="capture actions">${raw(panel?.controls)}</div>`);
  redraw(part('progress'), panel?.progress ?? html``);
}

interface Panel {
  plan: Markup | ((named: NamedPart) => Markup);
  progress: Markup | ((named: NamedPart) => Markup);
  controls?: Markup;
}

function panelOf(widget: SourceWidget, run: MigrationRun, status: CaptureStatus): Panel {
  if (isPreparing(run)) return preparingPanel(run);
  const hasEvidence = !!run.source_evidence_checkpoints?.length;
  if (isFailedPreview(run) && !hasEvidence && !run.checkpoints?.length) return failedPreviewPanel(widget, run);
  const plan = (named: NamedPart) => planMarkup(run, status, named);
  if (run.status === 'ready' && !isOwned(run) && !hasEvidence) return { plan, ...readyPanel(widget) };
  return { plan, ...capturePanel(widget, run, status) };
}

/** A job of this PC alone, which stops after the capture. */
function isOwned({ summary }: MigrationRun): boolean {
  return summary?.source_capture?.capture_only === true;
}

function outletStatus(run: MigrationRun, { complete }: CaptureStatus): Markup {
  const { status = '', summary, scope } = run;
  const { enterprises = [], shops } = summary?.selected ?? {};
  const outlets: NamedSource[] = shops?.length ? shops : (scope?.shop_ids ?? []).map(id => ({ id }));
  if (!outlets.length) return html``;
  const other = isPreparing(run) ? 'Preparing plan' : 'Download not started';
  const badge = complete ? 'Download complete' : isOwned(run) ? (DOWNLOADS[status] ?? 'Download not started') : other;
  const look = complete ? 'complete' : isOwned(run) && status === 'running' ? 'running' : 'queued';
  const nameOf = ({ id, name }: NamedSource) => name || id;
  return html`<h4>Outlets in this source capture <span class="badge mig2-status-${look}">${badge}</span></h4>
    ${raw(enterprises.length > 0 && html`<p>${enterprises.map(nameOf).join(', ')}</p>`)}
    <ul>${raw(outlets.map(outlet => html`<li>${nameOf(outlet)}</li>`))}</ul>`;
}

function preparingPanel({ public_id, summary }: MigrationRun): Panel {
  const preview = summary?.preview_progress;
  const stage =
    preview?.stage === 'relationships' ? 'Checking source relationships' : preview?.current_table || preview?.stage;
  return {
    plan: html`<p><b>Preparing read-only plan</b> · Import has not started.</p><small>Run: ${public_id}</small>`,
    progress: html`<p>Counting and hashing the selected source data</p>${raw([
      busyBar('Counting and hashing the selected source data'),
      !!preview &&
        html`<p>${number(preview.completed_tables)} / ${number(preview.total_tables)} tables checked · ${number(preview.rows_hashed)} rows hashed</p>
          <p>${stage}</p>${raw(!!preview.update_time && html`<p>Last preview worker update: ${stamp(preview.update_time)}</p>`)}`,
    ])}<p class="quiet">No reliable percentage or finish time is available yet. Source preservation has not started.</p>`,
  };
}

function failedPreviewPanel({ starting }: SourceWidget, run: MigrationRun): Panel {
  const { public_id, warnings = [], scope } = run;
  const unread = warnings.filter(
    (warning): warning is PlanWarning => typeof warning === 'object' && /UNAVAILABLE|MISMATCH/.test(warning.code ?? ''),
  );
  const causes = unread
    .slice(0, MOST_WARNINGS)
    .map(({ table, cause_code, code }) => html`<li>${table || 'Source relationship'} · ${cause_code || code}</li>`);
  return {
    plan: html`<p><b>Read-only preview did not finish</b></p><small>Run: ${public_id}</small>`,
    progress: html`<p class="mig2-error">No import started. Build a new read-only plan.</p>${raw([
      errorLine(run),
      causes.length > 0 &&
        html`<p>${number(unread.length)} source-read checks could not complete.</p><ul>${raw(causes)}</ul>`,
      reportLink(run),
    ])}`,
    ...(scope && { controls: actionButton('preview-retry', 'Retry read-only preview', starting) }),
  };
}

function errorLine({ error }: MigrationRun): Markup | undefined {
  return error ? html`<p class="mig2-error">${error.code} · ${error.message}</p>` : undefined;
}

function reportLink({ public_id }: MigrationRun): Markup {
  return html`<p><a href="/api/zorim/migrations/runs/${encodeURIComponent(public_id)}/errors.txt" download>Download detailed error / retry report (.txt)</a></p>`;
}

function planMarkup(
  run: MigrationRun,
  { complete, done, previewTotal, previewChanged }: CaptureStatus,
  named: NamedPart,
): Markup {
  const { source_row_count, table_count, status, public_id, plan_hash, tables = [] } = run;
  const rows = tables.map(
    ({ source_schema, source_table, migration_mode, selected_rows }) =>
      html`<tr><td>${source_schema}.${source_table}</td><td>${migration_mode}</td><td class="figure">${number(selected_rows)}</td></tr>`,
  );
  const coverage = html`<div class="scroll" tabindex="0"><table class="data-table"><thead><tr><th>Source table</th><th>Mode</th><th class="figure">Rows</th></tr></thead><tbody>${raw(rows)}</tbody></table></div>`;
  // The lines above the table come and go; it keeps its place.
  return html`<div><p><b>${number(complete ? done : source_row_count)} source rows · ${number(table_count)} tables</b> · ${complete ? 'source capture ready' : status}</p>
    <small>Run: ${public_id}</small><small>Plan hash: ${plan_hash}</small>
    ${raw(
      previewChanged &&
        html`<p>Preview: ${number(previewTotal)} rows. Completed capture: ${number(done)} rows. DodaVIV changed after the preview; the original plan is preserved.</p>`,
    )}</div>
    <details data-section="coverage"><summary>Table coverage and selected rows</summary>${raw(named('coverage', coverage))}</details>`;
}

function readyPanel(widget: SourceWidget): Omit<Panel, 'plan'> {
  const { starting, actionError } = widget;
  const checking = 'Checking the saved plan and source connection…';
  const idle = html`<p><b>Capture has not started.</b> Click Preserve source data to save the selected DodaVIV records on this PC. Keep this PC and its VPN connected during capture. Upload is a later step.</p>${raw(
    !!actionError && html`<p class="mig2-error">Capture did not start: ${actionError}</p>`,
  )}`;
  return {
    progress: starting ? html`<p><b>${checking}</b></p>${raw(busyBar(checking))}` : idle,
    controls: captureButton(widget),
  };
}

function captureButton(widget: SourceWidget): Markup {
  const label = widget.starting ? 'Starting source capture…' : 'Preserve source data';
  return actionButton('capture', label, !mayAct(widget), 'primary');
}

function mayAct({ starting, config }: SourceWidget): boolean {
  return !starting && config?.commit_enabled === true;
}

function actionButton(action: string, label: string, isDisabled: boolean, look = ''): Markup {
  return html`<button class="button ${look}" type="button" data-key="${action}" data-capture-action="${action}"${raw(
    isDisabled && html` disabled`,
  )}>${label}</button>`;
}

function capturePanel(widget: SourceWidget, run: MigrationRun, status: CaptureStatus): Omit<Panel, 'plan'> {
  const { percent, done, total, saved, complete } = status;
  const { source_evidence_checkpoints: checkpoints = [] } = run;
  const last = Math.max(0, ...checkpoints.map(({ update_time }) => update_time ?? 0));
  return {
    controls: captureControls(widget, run, complete),
    progress: named => html`<div><div class="gauge"><b>Preserve source data</b><strong>${percent}%</strong>
        <progress max="100" value="${percent}" aria-label="Preserve source data"></progress>
        <small>${number(done)} / ${number(total)} source rows · ${number(saved)} tables saved</small></div>
      <p class="${complete && 'mig2-ok'}">${captureNote(run, complete)}</p>
      ${raw([
        last > 0 && html`<p class="quiet">Last saved checkpoint: ${stamp(last)}</p>`,
        isOwned(run) &&
          html`<p class="quiet">This local job stops after source preservation. Native translation runs on production after you send the capture.</p>`,
        !complete && !!run.error && html`${raw(errorLine(run))}${raw(reportLink(run))}`,
      ])}</div>${raw(captureLog(checkpoints, named))}`,
  };
}

const isBusy = ({ status }: MigrationRun) => status === 'queued' || status === 'running';

function captureNote(run: MigrationRun, complete: boolean): string {
  if (isFailedPreview(run) && !run.checkpoints?.length)
    return 'Read-only preview did not finish. No import started. Build a new read-only plan.';
  if (complete) return 'Source capture ready. This does not certify production translation.';
  if (isOwned(run) && run.status === 'queued') return 'Source capture is queued. Waiting for the local source worker.';
  if (isBusy(run)) return 'Reading DodaVIV and saving source data on this PC. Keep this PC and its VPN connected.';
  return run.status === 'ready'
    ? 'The plan is ready. Click Preserve source data to start.'
    : 'Saved checkpoints remain available.';
}

function captureControls(widget: SourceWidget, run: MigrationRun, complete: boolean): Markup {
  const isOff = !mayAct(widget);
  if (complete) return html`<span class="mig2-ok" data-key="ready">Ready to send to production</span>`;
  if (run.status === 'ready') return captureButton(widget);
  if (isOwned(run) && isBusy(run)) return actionButton('pause', 'Pause source capture', isOff);
  if (isOwned(run) && ['paused', 'failed'].includes(run.status ?? ''))
    return actionButton('resume', 'Resume source capture', isOff);
  return html`<span class="quiet" data-key="elsewhere">Use the existing migration controls for this run. It has not been changed or resumed here.</span>`;
}

function captureLog(checkpoints: TableCheckpoint[], named: NamedPart): Markup {
  const newest = checkpoints
    .filter(({ update_time }) => update_time)
    .sort((one, other) => other.update_time! - one.update_time!)
    .slice(0, MOST_ENTRIES);
  const lines = newest.map(checkpoint => {
    const { update_time, status, rows_read, error_json } = checkpoint;
    const failure = error_json ? html` <span class="mig2-error">${error_json}</span>` : undefined;
    return html`<li>${stamp(update_time!)} · ${tableKey(checkpoint)} · ${status} · ${number(rows_read)} rows saved${raw(failure)}</li>`;
  });
  const log = html`<ol class="mig2-log">${raw(lines.length ? lines : html`<li>Waiting for the first saved source checkpoint.</li>`)}</ol>`;
  return html`<details data-section="capture log"><summary>Source capture activity · ${newest.length} recent checkpoints</summary>${raw(named('log', log))}</details>`;
}

/** Something goes on, but nobody knows how far it is. */
function busyBar(label: string): Markup {
  return html`<div class="gauge"><progress max="100" aria-label="${label}"></progress></div>`;
}
