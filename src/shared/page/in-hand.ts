const FIELDS = 'input, select, textarea';

/** What is searched for stays where it is anyway. */
const IN_FORMS = ['input', 'select', 'textarea'].map(field => `form:not([role="search"]) ${field}`).join();

/** Whether somebody is at work in a part of the page: nothing that comes from elsewhere may draw it anew now. */
export function isInHand(part: Element): boolean {
  const focused = document.activeElement as HTMLElement | null;
  if (focused && part.contains(focused) && (focused.matches(FIELDS) || focused.isContentEditable)) return true;
  return hasTyped(part);
}

/**
 * Whether something was typed there, apart from the field in which somebody is: that stays as it is where a part is
 * patched. A keypad on the screen types without the focus.
 */
export function hasTyped(part: Element): boolean {
  return [...part.querySelectorAll(IN_FORMS)].some(
    field => field !== document.activeElement && saysSomethingElse(field),
  );
}

/** Than it was drawn with. */
function saysSomethingElse(field: Element): boolean {
  if (field instanceof HTMLSelectElement) return hasOtherChoice(field);
  const { type, value, defaultValue, checked, defaultChecked } = field as HTMLInputElement;
  return type === 'checkbox' || type === 'radio' ? checked !== defaultChecked : value !== defaultValue;
}

function hasOtherChoice({ options, multiple }: HTMLSelectElement): boolean {
  const all = [...options];
  if (multiple) return all.some(({ selected, defaultSelected }) => selected !== defaultSelected);
  // Without a drawn choice the browser shows the first one that can be chosen.
  const drawn = all.filter(option => option.defaultSelected).at(-1) ?? all.find(option => !option.disabled);
  return !!drawn && !drawn.selected;
}
