/*
 * Draws colour fields and keeps their three controls in step: a native swatch, a text field for
 * hex digits and preset buttons. The swatch holds the value that is sent, so typing and presets
 * both write to it and then fire its events, as if it had been used itself. The listeners on the
 * root fill in the text field and mark the matching preset.
 */
import { html, type Markup, raw } from '../../../shared/page/html';

const DEFAULT = '#0875BB';

/**
 * Written the way normalize spells colours, because the pressed state compares the strings
 * exactly.
 */
const PRESETS = [
  ['#0875BB', 'Ocean blue'],
  ['#69C6F5', 'Sky blue'],
  ['#EFF8FF', 'Ice blue'],
  ['#FFFFFF', 'White'],
  ['#163D59', 'Navy'],
  ['#374151', 'Charcoal'],
] as const;

const INVALID = 'Enter a valid hex color, for example #168BD2.';

/**
 * The global is looked up at each call; without it the English text stays.
 */
const t = (text: string): string => globalThis.VezERIR18a?.t(text) ?? text;

/** "#" and six digits in capitals; null for what is no colour. */
export function normalize(value: unknown): string | null {
  // null and undefined become an empty text, which neither pattern matches.
  const digits = String(value ?? '')
    .trim()
    .replace(/^#/, '');
  // Each of three digits is doubled: "#1af" becomes "#11AAFF".
  if (/^[0-9a-f]{3}$/i.test(digits)) return `#${[...digits].map(digit => digit + digit).join('')}`.toUpperCase();
  return /^[0-9a-f]{6}$/i.test(digits) ? `#${digits}`.toUpperCase() : null;
}

/** A colour to choose, to type, or to take from a few. The swatch has the name under which it is sent. */
export function field(label: string, name: string, value: unknown, className = ''): Markup {
  // A missing or unreadable value is drawn, and so sent, as the default.
  const colour = normalize(value) ?? DEFAULT;
  const title = t(label);
  const presets = PRESETS.map(([preset, text]) => {
    const says = `${t(text)} ${preset}`;
    return html`<button type="button" data-colour="${preset}" style="background: ${preset}" title="${says}" aria-label="${says}" aria-pressed="${String(preset === colour)}"></button>`;
  });
  return html`<div class="labelled-field colour-picker" role="group" aria-label="${title}" data-colour-picker>
    <span>${title}</span>
    <span class="field"><input type="color" name="${name}" class="${className}" value="${colour.toLowerCase()}" title="${t('Choose custom color')}" aria-label="${title}">
      <input type="text" data-hex value="${colour}" maxlength="7" required spellcheck="false" autocomplete="off" aria-label="${title} — ${t('Hex color')}" data-no-translate></span>
    <span class="colour-presets" role="group" aria-label="${title} — ${t('Quick colors')}">${raw(presets)}</span>
    <small class="colour-error" role="alert"></small>
  </div>`;
}

/** What the text field tells the form is not written back into it: somebody is still typing. */
const typed = new WeakSet<Event>();

/** Makes all such fields work, also those that are drawn later. */
export function bindColourPickers(root: Document): void {
  root.addEventListener('input', event => {
    const control = event.target as HTMLInputElement;
    const picker = control.closest?.<HTMLElement>('[data-colour-picker]');
    // The event that type() fires bubbles back to here; without this check show() would turn a
    // typed "#1af" into "#11AAFF" in the middle of typing.
    if (!picker || typed.has(event)) return;
    if (control.type === 'color') show(picker, normalize(control.value)!);
    else if (control.matches('[data-hex]')) type(picker, control);
  });
  root.addEventListener('change', ({ target }) => {
    const control = target as HTMLInputElement;
    const picker = control.closest?.<HTMLElement>('[data-colour-picker]');
    // Once the entry is committed, a valid one is spelled out in full; an invalid one stays as
    // typed.
    const colour = picker && control.matches('[data-hex]') && normalize(control.value);
    if (picker && colour) show(picker, colour);
  });
  root.addEventListener('click', event => {
    const button = (event.target as Element).closest?.<HTMLElement>('[data-colour-picker] [data-colour]');
    if (!button) return;
    event.preventDefault();
    const picker = button.closest<HTMLElement>('[data-colour-picker]')!;
    const swatch = swatchOf(picker);
    // Presets follow the swatch: while it is disabled, pressing them changes nothing.
    if (swatch.disabled) return;
    swatch.value = button.dataset['colour']!.toLowerCase();
    // Setting a value from code fires no events. The input event returns to the listener above,
    // which updates the text and the presets.
    for (const name of ['input', 'change']) swatch.dispatchEvent(new Event(name, { bubbles: true }));
  });
}

const swatchOf = (picker: Element): HTMLInputElement => picker.querySelector('input[type="color"]')!;

function type(picker: HTMLElement, control: HTMLInputElement): void {
  const colour = normalize(control.value);
  complain(picker, colour ? '' : t(INVALID));
  if (!colour) return;
  const swatch = swatchOf(picker);
  swatch.value = colour.toLowerCase();
  markPresets(picker, colour);
  const event = new Event('input', { bubbles: true });
  // Marked before it is fired, since dispatchEvent runs the listeners at once.
  typed.add(event);
  swatch.dispatchEvent(event);
}

function show(picker: HTMLElement, colour: string): void {
  picker.querySelector<HTMLInputElement>('[data-hex]')!.value = colour;
  complain(picker, '');
  markPresets(picker, colour);
}

/**
 * An empty message lifts both the browser's custom error and the visible one.
 */
function complain(picker: HTMLElement, message: string): void {
  picker.querySelector<HTMLInputElement>('[data-hex]')!.setCustomValidity(message);
  picker.querySelector('.colour-error')!.textContent = message;
}

function markPresets(picker: HTMLElement, colour: string): void {
  for (const button of picker.querySelectorAll<HTMLElement>('[data-colour]'))
    button.setAttribute('aria-pressed', String(button.dataset['colour'] === colour));
}
