/*
 * Mounts the widget that prepares a capture in a given host element and returns a controller for
 * the surrounding page. mount draws the markup first, then creates one mutable SourceWidget record
 * and binds the controls to it. The functions of the neighbouring source modules all receive that
 * record, so it carries the configuration, inspection, plan and selection between them, and each
 * mount has its own. Settings are read on load, not on mount.
 */
import { draw, html } from '../../shared/page/html';
import type { DataOf } from '../../shared/requests/module-request';
import { captureStatus } from './capture-status';
import { type SourceRequest, sourceRequest } from './source-request';
import { buildPlan, type CaptureAction, captureAction, selectRun } from './source-runs';
import { bindSelection, inspectSource, testSource } from './source-selection';
import { type CaptureState, type SourceWidget, sayFailure, updateControls } from './source-widget';

export type { CaptureState };

export interface SourceOptions {
  /** In place of the widget's own. */
  request?: SourceRequest;
  onState?: (state: CaptureState) => void;
}

/**
 * The two spellings of the same wish; select unwraps the object form before passing it on.
 */
type Force = boolean | { force?: boolean };

export interface SourceController {
  /** Reads the settings until that has worked once, then shows the run that is selected. */
  load(options?: { selected?: string | null; force?: boolean }): Promise<void>;
  select(id: string | null, force?: Force): Promise<void>;
  /** The source of just this run is preserved. */
  ready(id: string): boolean;
  currentId(): string | null;
}

/** Prepares a capture of the old system on the PC that reaches it. */
export function mount(
  host: HTMLElement,
  { request = sourceRequest, onState = () => {} }: SourceOptions = {},
): SourceController {
  // The markup has to be in place before bind runs, because bind looks up its buttons in it at
  // once.
  draw(host, WIDGET);
  const widget: SourceWidget = {
    config: null,
    inspection: null,
    plan: null,
    selected: null,
    actionError: null,
    enterprises: new Set(),
    shops: new Set(),
    revision: 0,
    testing: false,
    inspecting: false,
    building: false,
    starting: false,
    reading: false,
    loaded: false,
    // Parts are looked up at each use, within this host only: "test" finds #mig2-capture-test. The
    // assertion hides a missing element, so a name passed here must match an id in the markup.
    part: name => host.querySelector(`#mig2-capture-${name}`)!,
    request,
    onState,
  };
  bind(widget);
  // Holds the settings request that is under way, so overlapping calls of load share it. It is
  // cleared when the request ends, which lets a later load try again after a failure.
  let settings: Promise<boolean> | undefined;
  const readSettings = () => {
    settings ??= loadSettings(widget).finally(() => {
      settings = undefined;
    });
    return settings;
  };
  return {
    load: async ({ selected, force } = {}) => {
      // Once the settings have been read, later calls go straight to the selection. If reading
      // fails, load ends quietly without selecting, because loadSettings has already passed the
      // error to sayFailure.
      if (!widget.loaded && !(await readSettings())) return;
      if (selected) await selectRun(widget, selected, force);
    },
    select: (id, force) => selectRun(widget, id, typeof force === 'object' ? force.force : force),
    // Both halves are needed: a complete plan of another run says nothing about this id, and
    // without a plan the answer is false.
    ready: id => widget.plan?.public_id === id && captureStatus(widget.plan).complete,
    currentId: () => widget.selected,
  };
}

/**
 * A failed request is reported in the widget and answered with false instead of a rejection, so
 * load needs no error handling of its own.
 */
async function loadSettings(widget: SourceWidget): Promise<boolean> {
  try {
    widget.config = await widget.request<DataOf<'GET /api/zorim/migrations/config'>>('/config');
    widget.loaded = true;
    updateControls(widget);
  } catch (error) {
    sayFailure(widget, error);
  }
  return widget.loaded;
}

function bind(widget: SourceWidget): void {
  const { part } = widget;
  part('test').addEventListener('click', () => testSource(widget));
  part('inspect').addEventListener('click', () => inspectSource(widget));
  part('build').addEventListener('click', () => buildPlan(widget));
  // The controls container starts empty and gets its buttons later, so the click is caught on the
  // container and the action is read from the pressed button's data attribute.
  part('controls').addEventListener('click', event => {
    const pressed = (event.target as Element).closest<HTMLElement>('[data-capture-action]');
    if (pressed) captureAction(widget, pressed.dataset['captureAction'] as CaptureAction);
  });
  bindSelection(widget);
}

/**
 * The ids are a contract with part, which puts mig2-capture- before each name. The test, inspect
 * and build buttons start disabled because neither settings nor an inspection exist yet when this
 * is drawn. The history box starts ticked, which fits the two disabled date fields; changing one
 * default means changing the other.
 */
const WIDGET = html`<header class="mig2-source-head"><div><span class="eyebrow">Local PC · source preparation</span><h2>Prepare DodaVIV data here</h2></div>
    <span id="mig2-capture-availability" class="badge"></span></header>
  <p>Choose the source data, review its plan, then preserve it on this PC. Send the completed capture using the giver form below.</p>
  <p id="mig2-capture-message" role="status" aria-live="polite"></p>
  <div id="mig2-capture-steps">
    <section class="card mig2-panel mig2-source-step"><h3>1. Verify and inspect the source</h3>
      <div class="button-row"><button id="mig2-capture-test" class="button" type="button" disabled>Test connection</button>
        <button id="mig2-capture-inspect" class="button" type="button" disabled>Inspect all schemas</button></div>
      <div id="mig2-capture-inspection"><p>Inspect DodaVIV to load its companies and outlets. Source access is read only.</p></div></section>
    <section class="card mig2-panel mig2-source-step"><h3>2. Choose companies, outlets and history</h3>
      <div class="mig2-lists">
        <div><label class="field"><span>Find a company</span><input id="mig2-capture-search" type="search" placeholder="Company name or ID"></label>
          <div id="mig2-capture-companies" class="scroll"><p>Inspect the source first.</p></div></div>
        <div><h4>Company outlets</h4><div id="mig2-capture-outlets" class="scroll"><p>Select a company to see its outlets.</p></div></div>
      </div>
      <div class="mig2-window"><label class="tick-line"><input id="mig2-capture-lifetime" type="checkbox" checked><span>Include all available history</span></label>
        <label class="labelled-field"><span>From</span><span class="field"><input id="mig2-capture-start" type="datetime-local" disabled></span></label>
        <label class="labelled-field"><span>Until</span><span class="field"><input id="mig2-capture-end" type="datetime-local" disabled></span></label>
        <label class="labelled-field"><span>Source timezone</span><span class="field"><input id="mig2-capture-timezone" value="Asia/Jakarta"></span></label></div>
      <h4>Kuvo POS destination</h4>
      <p class="quiet">Selected outlets will be created on production. Later resyncs keep their existing Kuvo identities.</p>
      <div id="mig2-capture-mappings"></div>
      <div class="mig2-build"><p id="mig2-capture-selection">Select a company and at least one outlet.</p>
        <button id="mig2-capture-build" class="button primary" type="button" disabled>Build read-only plan</button></div></section>
    <section class="card mig2-panel mig2-source-step"><h3>3. Review the plan and preserve source data</h3>
      <div id="mig2-capture-outlet-status"></div>
      <div id="mig2-capture-plan"><p>No plan selected. Build a plan or choose an existing captured source below.</p></div>
      <div id="mig2-capture-controls"></div>
      <div id="mig2-capture-progress"></div></section>
  </div>`;
