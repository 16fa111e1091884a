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
