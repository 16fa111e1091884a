/*
 * Runs the screen from its opening to its leaving. The load event starts a status reading; the
 * first one also builds the markup and binds its parts, and each one passes its reply to show and
 * sets the timer for the next while the screen is active. The unload event stops this cycle but
 * keeps the markup, so a later visit goes on with the same elements. Flags, selection and timer
 * live in the shared state, which the drawing and sending modules use too.
 */
import { draw } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import type { CapturedSourceRun, Migration2Status } from '../../shared/requests/service/migration/direct';
import { chooseSource, renderDownloads, renderSources } from './downloads';
import { bindJobs, renderJobs } from './jobs';
import type { CaptureState } from './migration2-source';
import { bindOperationalImports, renderOperational } from './operational-imports';
import { bindPairing, forgetCodes, renderPairs } from './pairing';
import { api } from './request';
import { screenMarkup } from './screen';
import { bindSending, updateSendControls } from './sending';
import { element, message, state, tell } from './view-state';

const HOST = 'zorim-migration2';
const EVERY = 3000;

/** Moving merchants straight from a PC beside the old database to production: the console says when it is looked at. */
export function bindMigration2(): void {
  if (!document.getElementById(HOST)) return;
  document.addEventListener('kuvo-migration2-load', () => {
    state.active = true;
    load();
  });
  document.addEventListener('kuvo-migration2-unload', leave);
}

/**
 * The latest reading, already resolved at the start. Callers that overlap get this same promise.
 */
let reading = Promise.resolve();

/** A reading that is asked for while one is under way is left out: the next one comes soon. */
function load(manual = false): Promise<void> {
  if (!state.loading) reading = readStatus(manual);
  return reading;
}

/** What is under way may have begun before that happened which is looked for. */
async function loadAnew(): Promise<void> {
  // Calling load alone would return the reading under way. Once that has ended, loading is false
  // and the next line starts a new one.
  if (state.loading) await reading;
  await load(true);
}

async function readStatus(manual: boolean): Promise<void> {
  // Set before the first await, so a call that comes during the request already sees it.
  state.loading = true;
  if (!state.mounted) build();
  try {
    show(await api<DataOf<'GET /api/zorim/migration2/config'>>('/config'), manual);
  } catch (error) {
    // What was drawn stays. The flag lets the next successful reading say that the connection has
    // recovered.
    state.lastStatusError = true;
    message((error as Error).message, true);
  } finally {
    state.loading = false;
    clearTimeout(state.timer);
    // The wait counts from the end of a reading, so slow replies do not overlap. After leave
    // nothing is set, even if this reading was still open then.
    if (state.active) state.timer = setTimeout(load, EVERY);
  }
}

function leave(): void {
  state.active = false;
  state.visit++;
  state.samples.clear();
  clearTimeout(state.timer);
  // The code fields exist only after build, so a visit that never got that far has nothing to
  // forget.
  if (state.mounted) forgetCodes();
}

function build(): void {
  draw(document.getElementById(HOST)!, screenMarkup());
  state.mounted = true;
  // Without the source script on the page this stays undefined, which is why capture is called
  // with ?. everywhere in this module.
  state.capture = globalThis.KuvoMigration2Source?.mount(element('source-preparation'), { onState: followCapture });
  // The wrapper drops any argument, so these reloads do not count as manual and announce no
  // refresh.
  const reload = () => load();
  element('refresh').addEventListener('click', () => load(true));
  element('source-field').addEventListener('change', () => {
    const { value } = element<HTMLSelectElement>('source');
    // A choice by hand ends the draft and is remembered before the capture is told, so the next
    // reading keeps it.
    Object.assign(state, { sourceDraft: false, sourcePreferred: value });
    updateSendControls();
    state.capture?.select(value, { force: true });
  });
  bindPairing(() => load(true));
  bindSending(loadAnew);
  bindOperationalImports(reload);
  bindJobs(reload);
}

/** The giver's form sends what the preparation above shows. */
function followCapture({ public_id, editing }: CaptureState): void {
  // While a plan is being edited without an id, the preference is emptied, and the form must not
  // fall back to an older source.
  Object.assign(state, { sourceDraft: editing, sourcePreferred: public_id || '' });
  if (public_id || editing) chooseSource(public_id || '');
  updateSendControls();
}

function show(status: Migration2Status, manual: boolean): void {
  const { configured, sources } = status;
  state.configured = configured;
  state.canResyncLocal = status.can_resync_local === true;
  // Worked out before renderSources, because it may read the value that the select holds now.
  const selected = preferredSource(sources);
  renderSources(sources, selected);
  updateSendControls();
  if (!configured) message('Configure the existing migration transfer key before pairing or sending.', true);
  tell('reports', `Failure TXT files are saved on this installation at ${status.reports_directory}`, 'quiet');
  renderPairs(status.pairs);
  renderDownloads(sources);
  renderOperational(status.operational_imports ?? []);
  renderJobs(status.jobs);
  tell(
    'local-updated',
    `Local status updated ${new Date().toLocaleString()} · checks automatically every 3 seconds.`,
    'quiet',
  );
  // Ordinary polling stays silent; only a manual refresh or the first success after a failure is
  // announced. The flag must therefore be cleared after this test, not before.
  if (configured && (manual || state.lastStatusError))
    message(manual ? 'Migration 2.0 status refreshed.' : 'Local status connection recovered.');
  state.lastStatusError = false;
  refreshCapture(selected, manual);
}

function preferredSource([first]: CapturedSourceRun[]): string {
  const chosen = state.sourcePreferred || element<HTMLSelectElement>('source').value;
  // The remembered choice comes first, then the form's value, then the first source in the list.
  // During a draft that last step is skipped, so polling does not replace the draft with a
  // finished run.
  return chosen || (!state.sourceDraft && first?.public_id) || '';
}

/**
 * show does not wait for this, so a slow or failing preparation does not hold up the next status
 * reading. Its error becomes a message, and the send controls are updated either way.
 */
async function refreshCapture(selected: string, force: boolean): Promise<void> {
  try {
    await state.capture?.load({ selected, force });
  } catch (error) {
    const reason = (error as Error).message;
    message(`Source preparation could not refresh: ${reason}. Transfer progress is still visible.`, true);
  } finally {
    updateSendControls();
  }
}
