import { $, $$ } from '../dom';

/** A field of the screen as somebody left it. */
interface DraftField {
  key: string;
  value: string;
  /** What begins the fraction in it: that of the language in which it was typed. */
  mark?: string | undefined;
  checked?: boolean;
  focused: boolean;
  start?: number | null;
  end?: number | null;
}

type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement;

const FIELDS = ['input:not([type="file"])', 'textarea', 'select:not(.language-switcher)']
  .map(field => `#main-content ${field}`)
  .join();

const SEARCHES = '#main-content [type="search"], #main-content [inputmode="search"]';

/** Boxes without a name can't be told apart: their screens draw them as they are. */
function languageDraftFields(): Field[] {
  return $$<Field>(FIELDS).filter(field => !isChoice(field) || field.id || field.name);
}

/** Finds a field again after its screen was drawn anew. */
function languageDraftKey(field: Field, position: number): string {
  if (field.id) return field.id;
  const { name, type } = field;
  const place = isChoice(field) ? field.value : position;
  return [field.form?.id ?? '', name, field.tagName, type, place].join(':');
}

export function captureLanguageDraft(): DraftField[] {
  return languageDraftFields().map((field, position) => ({
    key: languageDraftKey(field, position),
    value: field.value,
    mark: field.dataset['mark'],
    ...(isChoice(field) && { checked: field.checked }),
    focused: field === document.activeElement,
    ...selectionOf(field),
  }));
}

/** Puts back what was typed, and the caret where it was. */
export function restoreLanguageDraft(draft: DraftField[]): void {
  const kept = new Map(draft.map(field => [field.key, field]));
  languageDraftFields().forEach((field, position) => {
    const saved = kept.get(languageDraftKey(field, position));
    if (!saved) return;
    field.value = saved.value;
    if (saved.mark) field.dataset['mark'] = saved.mark;
    if (saved.checked !== undefined) (field as HTMLInputElement).checked = saved.checked;
    if (saved.focused) focusAgain(field, saved);
  });
  searchAgain();
}

function isChoice(field: Field): field is HTMLInputElement {
  return field.type === 'radio' || field.type === 'checkbox';
}

/** Fields of some types have no selection and say so by an error. */
function selectionOf(field: Field): { start?: number | null; end?: number | null } {
  try {
    return 'selectionStart' in field ? { start: field.selectionStart, end: field.selectionEnd } : {};
  } catch {
    return {};
  }
}

function focusAgain(field: Field, { start, end }: DraftField): void {
  field.focus({ preventScroll: true });
  if (typeof start === 'number' && 'setSelectionRange' in field) field.setSelectionRange(start, end ?? start);
}

/** The lists under the search fields were drawn whole. */
function searchAgain(): void {
  for (const field of $$<HTMLInputElement>(SEARCHES))
    if (field.value) field.dispatchEvent(new Event('input', { bubbles: true }));
}

/** Chosen files can't be put back. */
export function hasChosenFile(): boolean {
  return !!$('#main-content') && $$<HTMLInputElement>('#main-content [type="file"]').some(({ files }) => files?.length);
}
