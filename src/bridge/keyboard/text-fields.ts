export type TextField = HTMLInputElement | HTMLTextAreaElement;

const NO_TEXT = new Set([
  'button',
  'checkbox',
  'color',
  'date',
  'datetime-local',
  'file',
  'hidden',
  'image',
  'month',
  'radio',
  'range',
  'reset',
  'submit',
  'time',
  'week',
]);

/** Whether this is something that text can be typed into now. */
export function isTextControl(element: Element | null | undefined): element is TextField {
  return (
    !!element?.matches('input, textarea') &&
    !(element as TextField).disabled &&
    !(element as TextField).readOnly &&
    element.getAttribute('aria-readonly') !== 'true' &&
    !NO_TEXT.has(fieldType(element as TextField))
  );
}

export function fieldType(field: TextField): string {
  return (field.getAttribute('type') || field.type || 'text').toLowerCase();
}

/** The page may have taken the field away, or locked it, since it was chosen. */
export function takesText(field: TextField | null): field is TextField {
  return !!field?.isConnected && !field.disabled && !field.readOnly;
}

export function takesOnlyDigits(field: TextField): boolean {
  return field.getAttribute('data-digits-only') === 'true';
}

export function hasFocus(element: Element): boolean {
  return document.activeElement === element;
}

/** Moves the focus without moving the page. */
export function focusInPlace(element: HTMLElement): void {
  if (!hasFocus(element)) element.focus({ preventScroll: true });
}

/** Some room beside the caret, so that people see where they are. */
const MARGIN = 24;

let pen: CanvasRenderingContext2D | null = null;

/** Browsers scroll a long text along only for keys of their own. */
export function keepCaretInView(field: TextField): void {
  const { clientWidth, scrollWidth, scrollHeight, value } = field;
  const cursor = field.selectionEnd ?? value.length;
  if (!hasFocus(field)) return;
  if (field.localName === 'textarea') {
    if (cursor === value.length) field.scrollTop = scrollHeight;
  } else if (scrollWidth > clientWidth) {
    const caret = cursor === value.length ? scrollWidth : textWidth(field, value.slice(0, cursor));
    if (caret < field.scrollLeft + MARGIN) field.scrollLeft = caret - MARGIN;
    else if (caret > field.scrollLeft + clientWidth - MARGIN) field.scrollLeft = caret - clientWidth + MARGIN;
  }
}

function textWidth(field: TextField, text: string): number {
  pen ??= document.createElement('canvas').getContext('2d')!;
  pen.font = getComputedStyle(field).font;
  return pen.measureText(field.type === 'password' ? '•'.repeat(text.length) : text).width;
}
