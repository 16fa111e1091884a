import type { MigrationRun } from '../../shared/requests/service/migration/runs';
import type { MigrationConfig, SourceInspection } from '../../shared/requests/service/migration/source';
import { captureStatus } from './capture-status';
import type { SourceRequest } from './source-request';

/** What the host of the widget is told after every change. */
export interface CaptureState {
  public_id: string | null;
  /** The source of the run that is shown is preserved. */
  complete: boolean;
  /** A new selection is being made, and there is no plan of it yet. */
  editing: boolean;
}

/** One preparation on the page: what it knows, and how its parts are reached. */
export interface SourceWidget {
  config: MigrationConfig | null;
  inspection: SourceInspection | null;
  /** Ids as texts, in the order in which they were chosen. */
  enterprises: Set<string>;
  shops: Set<string>;
  plan: MigrationRun | null;
  /** Counts the changes of the selection: what was asked for an older one has nothing to say any more. */
  revision: number;
  testing: boolean;
  inspecting: boolean;
  building: boolean;
  /** A capture action is under way. */
  starting: boolean;
  /** A run is being read. */
  reading: boolean;
  loaded: boolean;
  /** The run that shall be shown. */
  selected: string | null;
  actionError: string | null;
  part: <Found extends HTMLElement = HTMLElement>(name: string) => Found;
  request: SourceRequest;
  onState: (state: CaptureState) => void;
}

export function isAvailable({ config }: SourceWidget): boolean {
  return config?.source_configured === true && config.enabled === true;
}

export function report(widget: SourceWidget): void {
  const { plan, selected, revision, onState } = widget;
  const public_id = plan?.public_id ?? selected;
  onState({ public_id, complete: captureStatus(plan).complete, editing: !public_id && revision > 0 });
}

export function say(widget: SourceWidget, text: string, isBad = false): void {
  const line = widget.part('message');
  line.textContent = text;
  line.className = isBad ? 'mig2-error' : '';
}

export function sayFailure(widget: SourceWidget, error: unknown): void {
  say(widget, (error as Error).message, true);
}

/** What can be pressed, and what it says. Everything that is under way is kept, so that it can be asked for at any time. */
export function updateControls(widget: SourceWidget): void {
  const { part, config, loaded, testing, inspecting, building, starting, plan, enterprises, shops } = widget;
  const available = isAvailable(widget);
  const previewing = plan?.status === 'previewing';
  const set = (name: string, isEnabled: boolean, label: string) => {
    const button = part<HTMLButtonElement>(name);
    button.disabled = !isEnabled;
    button.textContent = label;
  };
  const mayBuild = available && !building && !starting && !previewing && enterprises.size > 0 && shops.size > 0;
  set('test', available && !testing, 'Test connection');
  set('inspect', available && !inspecting, inspecting ? 'Inspecting source…' : 'Inspect all schemas');
  const rest = previewing ? 'Building read-only plan…' : 'Build read-only plan';
  set('build', mayBuild, building ? 'Hashing every source row…' : rest);
  const open = config?.commit_enabled ? 'Read-only source available' : 'Inspection available · capture disabled';
  part('availability').textContent = available ? open : 'Source preparation is available on the connected PC';
  part('steps').hidden = loaded && !available;
}
