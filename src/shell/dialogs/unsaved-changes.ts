/** Watches what people type into a dialog, so that it isn't thrown away without asking. */

export interface PictureDraft {
  files: readonly File[];
  removedIds?: readonly (number | string)[];
}

export interface WatchOptions {
  /** Picture changes that wait outside the form's fields. */
  getDraft?: () => PictureDraft | null | undefined;
}

interface Watch {
  options: WatchOptions;
  baseline: string;
  /** From the first real interaction on, the baseline stays. */
  armed: boolean;
  stop: () => void;
}

const IGNORED = '[data-modal-dirty-ignore]';
const NOT_AN_EDIT = `.modal-close, .modal-cancel, ${IGNORED}`;
const UNWATCHED_TYPES = new Set(['button', 'submit', 'reset', 'image', 'search']);

let watches = new WeakMap<Element, Watch>();

/** Everything a person can change in the host, as text that is equal when nothing has changed. */
export function snapshot(host: Element, { getDraft }: WatchOptions = {}): string {
  const draft = getDraft?.();
  return JSON.stringify({
    fields: fieldEntries(host),
    rows: [...host.querySelectorAll('[data-option-id], [data-variant-id], [data-modal-dirty-value]')].map(row =>
      ['data-option-id', 'data-variant-id', 'data-modal-dirty-value'].map(name => row.getAttribute(name)),
    ),
    pictures: draft ? { files: fileEntries(draft.files), removedIds: draft.removedIds ?? [] } : null,
  });
}

type FieldEntry = [name: string, kind: string, choice: string | null, value: unknown];

/** Sorted, so that a form that only changes its order counts as unchanged. */
function fieldEntries(host: Element): FieldEntry[] {
  return [...host.querySelectorAll<HTMLElement>('input, textarea, select, [contenteditable="true"]')]
    .filter(isWatched)
    .map(fieldEntry)
    .map(entry => ({ entry, text: JSON.stringify(entry) }))
    .sort((one, other) => (one.text < other.text ? -1 : 1))
    .map(({ entry }) => entry);
}

function isWatched(control: HTMLElement): boolean {
  const { type, readOnly } = control as HTMLInputElement;
  const isButton = control.matches('input') && UNWATCHED_TYPES.has(type);
  return !isButton && !readOnly && !control.closest(IGNORED);
}

function fieldEntry(control: HTMLElement): FieldEntry {
  const name = control.getAttribute('name') || control.id;
  if (control.matches('select[multiple]')) {
    const chosen = [...(control as HTMLSelectElement).options].filter(option => option.selected);
    return [name, 'multiple', null, chosen.map(option => option.value)];
  }
  if (control.matches('input')) {
    const { type, value, checked, files } = control as HTMLInputElement;
    if (type === 'checkbox' || type === 'radio') return [name, type, value, checked];
    if (type === 'file') return [name, type, null, fileEntries([...(files ?? [])])];
  }
  const isField = control.matches('input, textarea, select');
  return [name, 'value', null, isField ? (control as HTMLInputElement).value : (control.textContent ?? '')];
}

function fileEntries(files: readonly File[]): unknown[] {
  return files.map(({ name, size, type, lastModified }) => [name, size, type, lastModified]);
}

/** Screens go on filling a dialog after it opens; the baseline follows them until a person first touches it. */
export function watch(host: Element, options: WatchOptions = {}): void {
  if (typeof host?.querySelectorAll !== 'function') return;
  unwatch(host);

  const startEdit = (event: Event) => {
    if (record.armed || !startsAnEdit(event, host)) return;
    takeBaseline(host, record);
    record.armed = true;
  };
  const noteEdit = (event: Event) => {
    if (event.isTrusted) record.armed = true;
  };
  const listeners = [
    ...['pointerdown', 'keydown', 'beforeinput'].map(type => [type, startEdit] as const),
    ...['input', 'change'].map(type => [type, noteEdit] as const),
  ];
  const observer = new MutationObserver(() => {
    if (!record.armed) takeBaseline(host, record);
  });
  const record: Watch = {
    options,
    baseline: snapshot(host, options),
    armed: false,
    stop: () => {
      observer.disconnect();
      for (const [type, listener] of listeners) host.removeEventListener(type, listener, true);
    },
  };
  for (const [type, listener] of listeners) host.addEventListener(type, listener, true);
  observer.observe(host, { childList: true, subtree: true, attributes: true, characterData: true });
  watches.set(host, record);
}

function startsAnEdit(event: Event, host: Element): boolean {
  const target = event.target as Element;
  const { key } = event as KeyboardEvent;
  return event.isTrusted && target !== host && key !== 'Tab' && key !== 'Escape' && !target.closest(NOT_AN_EDIT);
}

function takeBaseline(host: Element, record: Watch): void {
  record.baseline = snapshot(host, record.options);
}

export function unwatch(host: Element): void {
  watches.get(host)?.stop();
  watches.delete(host);
}

/** Nobody is asked about anything any more. */
export function unwatchAll(): void {
  watches = new WeakMap();
}

export function hasChanges(host: Element): boolean {
  const record = watches.get(host);
  return !!record?.armed && snapshot(host, record.options) !== record.baseline;
}

/** What stands in the host now counts as saved. */
export function markClean(host: Element): void {
  const record = watches.get(host);
  if (!record) return;
  takeBaseline(host, record);
  record.armed = false;
}
