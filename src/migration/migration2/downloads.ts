/*
 * Draws the captured source runs in two places: a list from which one is chosen for sending, and a
 * panel of the downloads under way. Both take their outlet names and the wording of the status
 * from the same helpers, so a run reads alike in each.
 */
import { DOWNLOADS } from '../../shared/migration';
import { html, type Markup, raw } from '../../shared/page/html';
import { redraw } from '../../shared/page/redraw';
import type { CapturedSourceRun } from '../../shared/requests/service/migration/direct';
import { number, stamp } from './format';
import { element, state } from './view-state';

/** How the capture of the source stands. */
function downloadLabel({ status, source_capture }: CapturedSourceRun): string {
  if (!source_capture?.capture_only) return status;
  // Completion is asked before the status, which may still say something else. A status without a
  // wording of its own is shown as it is.
  return source_capture.complete ? 'Download complete' : (DOWNLOADS[status] ?? status);
}

function sourceOutlets({ outlets, scope }: CapturedSourceRun): string[] {
  // An outlet without a name is shown by its id. If the run lists no outlets, the ids of its scope
  // serve, and without a scope the list is empty.
  return outlets?.length ? outlets.map(({ id, name }) => name || id) : (scope?.shop_ids ?? []);
}

function isDownloading({ status, source_capture }: CapturedSourceRun): boolean {
  return !!source_capture?.capture_only && !source_capture.complete && ['running', 'queued'].includes(status);
}

/** What can be sent. The operator's choice stays, and so does a list that is open. */
export function renderSources(sources: CapturedSourceRun[], chosen: string): void {
  const options = sources.map(run => {
    const outlets = sourceOutlets(run).join(', ');
    const parts = [run.companies || run.public_id, outlets, `${number(run.rows)} rows`, downloadLabel(run)];
    // Empty parts are left out, so a run without outlets or mapping version gets no doubled
    // separators.
    const label = [...parts, run.mapping_version].filter(Boolean).join(' · ');
    return html`<option value="${run.public_id}" data-key="${run.public_id}" title="${run.public_id} · ${stamp(run.updated)}">${label}</option>`;
  });
  const first = html`<option value="" data-key="">Choose a captured source run</option>`;
  redraw(
    element('source-field'),
    html`<select id="mig2-source" data-items="sources">${raw([first, ...options])}</select>`,
  );
  // Comes after the redraw, because a value can be chosen only once its option exists.
  chooseSource(chosen);
}

/** One that isn't listed leaves nothing chosen. */
export function chooseSource(id: string): void {
  const select = element<HTMLSelectElement>('source');
  const isListed = [...select.options].some(({ value }) => value === id);
  // Assigning an unlisted value would leave the select with no option at all; the empty value
  // picks the "Choose…" entry.
  select.value = isListed ? id : '';
}

export function renderDownloads(sources: CapturedSourceRun[]): void {
  const active = sources.filter(isDownloading);
  const panel = element('downloads');
  // Where local resyncing is possible the panel stays visible, and says so when nothing is
  // running.
  panel.hidden = !state.canResyncLocal && !active.length;
  const list = html`<div class="mig2-cards" data-items="downloads">${raw(active.map(downloadMarkup))}</div>
    <p class="quiet">Each download includes the listed outlets together. Queued downloads are waiting for a source worker; upload and production translation are separate steps.</p>`;
  const none = html`<p class="quiet">No source downloads are running or queued on this PC.</p>`;
  redraw(panel, html`<h2>Current source downloads</h2>${raw(active.length ? list : none)}`);
}

function downloadMarkup(run: CapturedSourceRun): Markup {
  const outlets = sourceOutlets(run);
  const names = outlets.length ? outlets : ['Outlet names are not available for this saved run.'];
  // Two looks are enough: `isDownloading` lets through just `running` and `queued`.
  const look = run.status === 'running' ? 'running' : 'queued';
  return html`<div data-key="${run.public_id}"><h3>${run.companies || 'DodaVIV source'} <span class="badge mig2-status-${look}">${downloadLabel(run)}</span></h3>
    <p>Outlets in this download:</p><ul>${raw(names.map(name => html`<li>${name}</li>`))}</ul>
    <small>Run: ${run.public_id} · updated ${stamp(run.updated)}</small></div>`;
}
