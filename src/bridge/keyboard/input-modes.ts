/** What the page itself asked for, by the fields whose system keyboard is held back now. */
const held = new WeakMap<Element, string | null>();

/** Keeps the system's keyboard closed for this field. */
export function holdInputMode(field: Element): void {
  if (!held.has(field)) held.set(field, field.getAttribute('inputmode'));
  field.setAttribute('inputmode', 'none');
}

export function restoreInputMode(field: Element | null): void {
  const own = field && held.get(field);
  if (!field || own === undefined) return;
  held.delete(field);
  if (own === null) field.removeAttribute('inputmode');
  else field.setAttribute('inputmode', own);
}

/** The mode that the page gave the field, also while it is held. */
export function inputModeFor(field: Element): string {
  return ((held.has(field) ? held.get(field) : field.getAttribute('inputmode')) ?? '').toLowerCase();
}
