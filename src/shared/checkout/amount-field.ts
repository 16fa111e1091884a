/*
 * Draws the amount field with its keypad, keeps the field in step with an entry, and reports
 * presses on it. The markup and the handlers meet in data attributes: a press goes from
 * followEntry to the callback with the same two arguments that pressEntry takes, and the resulting
 * entry fits showEntry. The state itself is held by the caller, not here.
 */
import { html, type Markup, raw } from '../page/html';
import { keySign } from '../page/key-sign';
import type { Calculation } from '../records';
import { type AmountEntry, ENTRY_KEYS, ENTRY_PRESETS, type EntryPress } from './amount-entry';

type Translate = (text: string) => string;

const UNITS: [Calculation, string][] = [
  ['percentage', '%'],
  ['fixed', 'Rp'],
];

/** The keys for an amount field, and three usual percentages. */
export function keypad(tr: Translate): Markup {
  const presets = ENTRY_PRESETS.map(
    value => html`<button type="button" class="button" data-adjust-preset="${value}">${value}%</button>`,
  );
  const keys = ENTRY_KEYS.map(key => {
    // The key's sign is drawn by keySign, so the button gets a spoken name; only "back" needs a
    // translated word.
    const name = key === 'back' ? tr('Backspace') : key;
    return html`<button type="button" class="button" data-adjust-key="${key}" aria-label="${name}">${raw(keySign(key))}</button>`;
  });
  return html`<div class="amount-presets">${raw(presets)}</div><div class="amount-keys">${raw(keys)}</div>`;
}

export interface AmountFieldOptions {
  mode?: Calculation;
  value?: number | string;
  /** The cashier chooses between percent and rupiah. */
  switchable?: boolean;
  label?: string;
  /** What the unit switch is called. */
  unitLabel?: string;
  /** Stands in an empty percentage. */
  percentHint?: string;
}

/** A field that only the keypad writes, so that no keyboard opens. */
export function amountField(tr: Translate, options: AmountFieldOptions = {}): Markup {
  // Without options this is an empty percentage discount whose unit can be switched.
  const { mode = 'percentage', value = '', switchable = true, label = 'Discount', percentHint = '0~100' } = options;
  const unit = ([unit, sign]: (typeof UNITS)[number]) =>
    html`<button type="button" class="${unit === mode && 'active'}" data-adjust-unit="${unit}" aria-pressed="${String(unit === mode)}">${sign}</button>`;
  const groupLabel = options.unitLabel && html` aria-label="${tr(options.unitLabel)}"`;
  const units = html`<span class="tabs" role="group"${raw(groupLabel || null)}>${raw(UNITS.map(unit))}</span>`;
  // Compared before translation, so the sign doesn't depend on the language. It is also stored in
  // the markup, for showEntry to bring back after a spell in rupiah.
  const percentSign = label === 'Discount' ? '%OFF' : '%';
  return html`<div class="adjust-amount">
    ${raw(switchable ? units : html`<span class="amount-caption">${tr(label)}</span>`)}
    <input name="value" readonly inputmode="none" value="${value}" data-percent-hint="${percentHint}"
      placeholder="${mode === 'fixed' ? '0' : percentHint}" aria-label="${tr(label)}">
    <span data-adjust-suffix data-percent-sign="${percentSign}">${mode === 'fixed' ? 'Rp' : percentSign}</span>
  </div>`;
}

/**
 * Needs a form that holds the markup of amountField, from whose data attributes it takes the hint
 * and the percent sign. A field without a unit switch works too, as the loop then finds no
 * buttons.
 */
export function showEntry(form: Element, { mode, value }: Pick<AmountEntry, 'mode' | 'value'>): void {
  const field = form.querySelector<HTMLInputElement>('.adjust-amount [name="value"]')!;
  field.value = value;
  field.placeholder = mode === 'fixed' ? '0' : field.dataset['percentHint']!;
  const suffix = form.querySelector<HTMLElement>('[data-adjust-suffix]')!;
  suffix.textContent = mode === 'fixed' ? 'Rp' : suffix.dataset['percentSign']!;
  for (const button of form.querySelectorAll<HTMLElement>('[data-adjust-unit]')) {
    const chosen = button.dataset['adjustUnit'] === mode;
    button.classList.toggle('active', chosen);
    button.setAttribute('aria-pressed', String(chosen));
  }
}

/**
 * Names as dataset spells them: data-adjust-unit is read as adjustUnit.
 */
const PRESSES: [name: string, press: EntryPress][] = [
  ['adjustUnit', 'unit'],
  ['adjustPreset', 'preset'],
  ['adjustKey', 'key'],
];

/** Tells of every press on the unit switch, the presets and the keys. */
export function followEntry(form: Element, onPress: (press: EntryPress, value: string) => void): void {
  // One listener on the form also serves buttons that are drawn later. Calling this twice on a
  // form reports each press twice.
  form.addEventListener('click', event => {
    // A click may land on an element inside the button, such as its sign.
    const button = (event.target as Element).closest('button');
    for (const [name, press] of PRESSES) {
      const value = button?.dataset[name];
      // Other buttons of the form lack these attributes and are passed over.
      if (value !== undefined) onPress(press, value);
    }
  });
}
