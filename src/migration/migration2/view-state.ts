import type { TransferJob } from '../../shared/requests/service/migration/direct';
import type { SourceController } from './migration2-source';

/** How far a stage had come, so that its pace can be told. */
export interface ProgressSamples {
  /** The stage that they belong to. */
  key: string;
  points: { at: number; processed: number }[];
}

export const state = {
  mounted: false,
  /** Somebody looks at the view. */
  active: false,
  /** Counts the times that it was left: what a reply from before brings is not shown any more. */
  visit: 0,
  timer: undefined as ReturnType<typeof setTimeout> | undefined,
  loading: false,
  sending: false,
  jobs: [] as TransferJob[],
  /** By job. */
  samples: new Map<string, ProgressSamples>(),
  capture: undefined as SourceController | undefined,
  /** The operator builds a new selection, so that no captured run is chosen. */
  sourceDraft: false,
  sourcePreferred: '',
  configured: false,
  canResyncLocal: false,
  lastStatusError: false,
  /** What was pressed and isn't answered yet, by run, job or code and its action. Buttons are drawn from it. */
  pending: new Set<string>(),
};

export function element<Found extends HTMLElement = HTMLElement>(name: string): Found {
  return document.getElementById(`mig2-${name}`) as Found;
}

/** The view's latest notice. */
export function message(text: string, isBad = false): void {
  tell('message', text, isBad && 'mig2-error');
}

export function tell(name: string, text: string, look: string | false = false): void {
  const line = element(name);
  line.textContent = text;
  line.className = look || '';
}

/** One action of its kind at a time, however often its button is drawn anew meanwhile. A failure is told. */
export async function once(key: string, redrawButtons: () => void, work: () => Promise<void>): Promise<void> {
  if (state.pending.has(key)) return;
  state.pending.add(key);
  redrawButtons();
  try {
    await work();
  } catch (error) {
    message((error as Error).message, true);
  } finally {
    state.pending.delete(key);
    redrawButtons();
  }
}
