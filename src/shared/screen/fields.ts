import { CircleAlert } from 'lucide';
import { html, type Markup, nodesOf, raw } from '../page/html';
import { icon } from '../page/icon';
import type { Translate } from './services';

/** The texts of a field come in the page's language. */
export interface FieldOptions {
  name: string;
  label: string;
  value?: string | number | null;
  hint?: string;
  required?: boolean;
  placeholder?: string;
  disabled?: boolean;
  /** What somebody typed as the name of their own things: no language changes it. */
  isName?: boolean;
  /** More attributes of the control, such as `html`maxlength="120"``. */
  more?: Markup;
}

/** Money and percentages are at least 0, unless their field says otherwise. */
export interface NumberOptions extends FieldOptions {
  min?: number;
  max?: number;
}

/** A label above any control, and a hint below it. */
export function labelled(label: string, control: Markup, hint?: string, required = false): Markup {
  return html`<label class="labelled-field"><span${raw(required && html` class="required"`)}>${label}</span>${raw(control)}${raw(hint && html`<small>${hint}</small>`)}</label>`;
}

function labelledField({ label, hint, required }: FieldOptions, control: Markup): Markup {
  return labelled(label, html`<span class="field">${raw(control)}</span>`, hint, required);
}

export function textField(options: FieldOptions, type = 'text'): Markup {
  return labelledField(
    options,
    html`<input type="${type}" value="${options.value}" ${raw(controlAttributes(options))}>`,
  );
}

export function textArea(options: FieldOptions): Markup {
  return labelledField(
    options,
    html`<textarea rows="3" ${raw(controlAttributes(options))}>${options.value}</textarea>`,
  );
}

/** Money is typed as people write it: "25.000" is twenty-five thousand. `readNumber` reads it. */
export function moneyField(options: NumberOptions): Markup {
  return numberField(options, html`<span class="unit">Rp</span>`, null, 'money');
}

/** Any other figure that people write with points, such as points of members. */
export function amountField(options: NumberOptions): Markup {
  return numberField(options, null, null, 'money');
}

export function percentField(options: NumberOptions): Markup {
  return numberField(options, null, html`<span class="unit">%</span>`, 'percent');
}

/** A quantity, a threshold, a factor, written as lists write it. `amountIn` reads it. */
export function decimalField(options: NumberOptions & { unit?: string }): Markup {
  const { unit } = options;
  return numberField(options, null, unit ? html`<span class="unit">${unit}</span>` : null, 'decimal');
}

/** Degrees of latitude and longitude, which maps write with a point in every language. */
export function coordinateField(options: NumberOptions & { max: number }): Markup {
  const { max } = options;
  return numberField({ min: -max, ...options }, null, null, 'coordinate');
}

/**
 * What makes any input a field for such a number, with `min`, `max` and the finest `step` beside it; `bindFields` makes it
 * work. Browsers' own number fields swallow the comma wherever their language has none.
 *
 * - `decimal`: "1.500" is fifteen hundred, as in lists.
 * - `fraction`: a point always begins the fraction. Percentages are such numbers, and weights as scales show them.
 */
export function decimalInput(
  value?: string | number | null,
  kind: DecimalKind = 'decimal',
  { mark = pageMark(), keyboard = 'decimal' }: { mark?: Mark; keyboard?: 'decimal' | 'none' } = {},
): Markup {
  return html`type="text" inputmode="${keyboard}" autocomplete="off" data-number="${kind}" data-mark="${mark}" data-stored="${value}" value="${decimalText(value, mark)}"`;
}

/** The same for money, which has points between its thousands. */
export function moneyInput(value?: string | number | null): Markup {
  return html`type="text" inputmode="decimal" autocomplete="off" data-number="money" data-stored="${value}" value="${moneyText(value)}"`;
}

/** Money in a line of a sheet, whose columns have the labels. */
export function moneyCell(options: NumberOptions): Markup {
  const control = numberControl(selfNamed(options), html`<span class="unit">Rp</span>`, null, 'money');
  return html`<label class="labelled-field" data-title="${options.label}">${raw(control)}</label>`;
}

/** A text without a label above it. */
export function textCell(options: FieldOptions): Markup {
  return html`<label class="labelled-field"><span class="field"><input type="text" value="${options.value}" ${raw(controlAttributes(selfNamed(options)))}></span></label>`;
}

/** The control itself says what it is for. */
function selfNamed<Options extends FieldOptions>(options: Options): Options {
  const { label, more } = options;
  return { ...options, placeholder: label, more: html`aria-label="${label}" ${raw(more)}` };
}

type NumberKind = 'money' | 'decimal' | 'percent' | 'coordinate';

function numberField(options: NumberOptions, before: Markup | null, after: Markup | null, kind: NumberKind): Markup {
  return labelled(options.label, numberControl(options, before, after, kind), options.hint, options.required);
}

function numberControl(options: NumberOptions, before: Markup | null, after: Markup | null, kind: NumberKind): Markup {
  const { value, min = kind === 'decimal' ? undefined : 0, max } = options;
  const bounds = html`${raw(min !== undefined && html`min="${min}"`)}${raw(max !== undefined && html` max="${max}"`)}`;
  // What never reaches a thousand has no thousands to part.
  const reachesThousand = kind === 'decimal' && !(max !== undefined && max < 1000);
  const input =
    kind === 'money'
      ? moneyInput(value)
      : decimalInput(value, reachesThousand ? 'decimal' : 'fraction', kind === 'coordinate' ? { mark: '.' } : {});
  return html`<span class="field ${kind}">${raw(before)}<input ${raw(input)} ${raw(bounds)} ${raw(controlAttributes(options))}>${raw(after)}</span>`;
}

export interface Choice {
  value: string | number;
  label: string;
  isName?: boolean;
  /** A drawing before its name, where it is a button. */
  sign?: Markup;
}

/**
 * A list to choose from. A stored value that is no longer among the choices stays chosen, so that a save keeps it;
 * `lost` is what it is called.
 */
export function selectField(options: FieldOptions, choices: readonly Choice[], lost?: string): Markup {
  const value = String(options.value ?? '');
  const known = choices.some(choice => String(choice.value) === value);
  const all = known || !value ? choices : [{ value, label: lost ?? value }, ...choices];
  const rows = all.map(
    choice =>
      html`<option value="${choice.value}"${String(choice.value) === value && ' selected'}${choice.isName && ' data-no-translate'}>${choice.label}</option>`,
  );
  return labelledField(options, html`<select ${raw(controlAttributes(options))}>${raw(rows)}</select>`);
}

/** Fewer than six choices stand side by side as buttons. */
export function choiceField(options: FieldOptions, choices: readonly Choice[]): Markup {
  const value = String(options.value ?? '');
  const buttons = choices.map(
    choice =>
      html`<label class="choice"><input type="radio" name="${options.name}" value="${choice.value}"${String(choice.value) === value && ' checked'}${options.disabled && ' disabled'}><span${choice.isName && ' data-no-translate'}>${raw(choice.sign)}${choice.label}</span></label>`,
  );
  return html`<fieldset class="labelled-field choice-field"><legend>${options.label}</legend><div>${raw(buttons)}</div>${raw(options.hint && html`<small>${options.hint}</small>`)}</fieldset>`;
}

/** What a switch does, with the switch at the end of the line. */
export function switchField(options: Omit<FieldOptions, 'value'> & { on: boolean }): Markup {
  return html`<label class="switch-line${!!options.hint && ' explained'}"><span><strong>${options.label}</strong>${raw(options.hint && html`<small>${options.hint}</small>`)}</span><input type="checkbox" role="switch" name="${options.name}"${options.on && ' checked'}${options.disabled && ' disabled'}${raw(options.more && html` ${raw(options.more)}`)}></label>`;
}

interface SwitchPanel {
  /** Of the switch, which is sent only when it has a name. */
  id: string;
  panelId?: string;
  name?: string;
  label: string;
  hint?: string;
  on: boolean;
  tr: Translate;
  more?: Markup;
}

/** A switch that opens what belongs to it; `bindFields` makes it work. */
export function switchPanel(panel: SwitchPanel, content: Markup): Markup {
  const { id, panelId = `${id}-panel`, name, label, hint, on, tr, more } = panel;
  return html`<section class="form-panel">
    <label class="switch-line">
      <span><strong>${label}</strong>${raw(hint && html`<small>${hint}</small>`)}</span>
      <span class="switch-state" data-on="${tr('On')}" data-off="${tr('Off')}">${tr(on ? 'On' : 'Off')}</span>
      <input type="checkbox" role="switch" id="${id}"${raw(name && html` name="${name}"`)} aria-controls="${panelId}" aria-expanded="${String(on)}"${on && ' checked'} data-opens-panel ${raw(more)}>
    </label>
    <div class="form-panel-content" id="${panelId}"${!on && ' hidden'}>${raw(content)}</div>
  </section>`;
}

function followSwitch(input: HTMLInputElement): void {
  const panel = input.closest('.form-panel')!;
  const state = panel.querySelector<HTMLElement>('.switch-state')!;
  state.textContent = state.dataset[input.checked ? 'on' : 'off']!;
  input.setAttribute('aria-expanded', String(input.checked));
  panel.querySelector<HTMLElement>('.form-panel-content')!.hidden = !input.checked;
}

/** A whole number between − and +; `bindFields` makes the two work. */
export function stepperField(
  options: FieldOptions & { min?: number; max?: number; steps?: readonly [less: string, more: string] },
): Markup {
  const { label, name, value, min = 0, max, hint, disabled, required, steps: [less, more] = ['−', '+'] } = options;
  return html`<div class="labelled-field"><span id="${name}-label">${label}</span><span class="stepper"><button type="button" data-step="-1" aria-label="${less}"${disabled && ' disabled'}>−</button><input type="number" inputmode="numeric" name="${name}" value="${value ?? min}" min="${min}"${raw(max !== undefined && html` max="${max}"`)} step="1" aria-labelledby="${name}-label"${required && ' required'}${disabled && ' disabled'}><button type="button" data-step="1" aria-label="${more}"${disabled && ' disabled'}>+</button></span>${raw(hint && html`<small>${hint}</small>`)}</div>`;
}

export function colourField(options: FieldOptions): Markup {
  const value = /^#[0-9a-f]{6}$/i.test(String(options.value)) ? options.value : '#0969b5';
  return labelled(
    options.label,
    html`<span class="field colour"><input type="color" value="${value}" ${raw(controlAttributes(options))}></span>`,
    options.hint,
  );
}

/** What people type is nobody's to translate; an example in its place follows the page's language. */
function controlAttributes({ name, required, placeholder, disabled, isName, more }: FieldOptions): Markup {
  return html`name="${name}"${required && ' required'}${disabled && ' disabled'}${isName && !placeholder && ' data-no-translate'}${raw(placeholder && html` placeholder="${placeholder}"`)} ${raw(more)}`;
}

/** A form's field by its name. The form's own properties would hide one called "name" or "action". */
export function fieldIn(form: HTMLFormElement, name: string): HTMLInputElement {
  return form.elements.namedItem(name) as HTMLInputElement;
}

/**
 * When what a new form tells happened: as its button is first pressed, unless another minute was chosen. The field has no
 * seconds, and the shift that counts the money may have begun within the minute.
 */
export function momentIn<Time>(field: HTMLInputElement, chosen: (text: string) => Time): Time | number {
  if (field.value !== field.defaultValue) return chosen(field.value);
  field.dataset.pressed ??= String(Date.now());
  return Number(field.dataset.pressed);
}

/** What was chosen elsewhere stands in a hidden field, as ids with commas between them. */
export function idsIn(form: HTMLFormElement, name: string): number[] {
  return fieldIn(form, name).value.split(',').filter(Boolean).map(Number);
}

/** Makes steppers and number fields of a form work. */
export function bindFields(form: HTMLElement): void {
  followNumbers(form);
  form.addEventListener('change', ({ target }) => {
    if ((target as Element).matches('[data-opens-panel]')) followSwitch(target as HTMLInputElement);
  });
  form.addEventListener('click', event => {
    const button = (event.target as Element).closest<HTMLButtonElement>('.stepper [data-step]');
    const field = button?.parentElement?.querySelector('input');
    if (!button || !field) return;
    const { min, max } = field;
    const next = (Number(field.value) || Number(min)) + Number(button.dataset['step']);
    field.value = String(Math.min(max ? Number(max) : next, Math.max(min ? Number(min) : next, next)));
    field.dispatchEvent(new Event('input', { bubbles: true }));
    field.dispatchEvent(new Event('change', { bubbles: true }));
  });
}

/** An amount as people write it in Indonesia: "1.500.000", "12.500,50". Nothing stays nothing. */
export function moneyText(value: string | number | null | undefined): string {
  if (value === null || value === undefined || value === '') return '';
  const [whole = '', cents] = String(value).split('.');
  const grouped = whole.replace(/\B(?=(\d{3})+$)/g, '.');
  return cents ? `${grouped},${cents}` : grouped;
}

/**
 * The number in a typed text, null for none, and NaN for what is none. Points and commas in front of three digits part
 * thousands, unless nothing but a 0 stands before them; the last one in front of one or two digits begins the cents.
 * More of them are a slip: "2.5000" is no price. "2.500,-" is how it stands on price tags.
 */
export function readNumber(text: string): number | null {
  const typed = withoutBlanks(text.replace(/^\s*Rp\.?/i, '')).replace(/,-+$/, '');
  if (!typed) return null;
  if (/^-?\d+([.,]\d{1,2})?$/.test(typed)) return Number(typed.replace(',', '.'));
  const parts = /^(-?[1-9]\d{0,2}(?:([.,])\d{3})(?:\2\d{3})*)(?:[.,](\d{1,2}))?$/.exec(typed);
  if (!parts) return /^-?0[.,]\d+$/.test(typed) ? Number(typed.replace(',', '.')) : Number.NaN;
  return Number(`${parts[1]!.replace(/[.,]/g, '')}.${parts[3] ?? 0}`);
}

/**
 * What is typed as a number, with plain digits. Blanks part thousands; others stand between two numbers, such as those of
 * two cells of a sheet, which are none together.
 */
function withoutBlanks(text: string): string {
  const typed = text.normalize('NFKC').trim();
  const isOne = !/\d\s+\d/.test(typed) || /^-?\d{1,3}( \d{3})+([.,]\S*)?$/.test(typed);
  return isOne ? typed.replace(/\s/g, '') : typed;
}

type DecimalKind = 'decimal' | 'fraction';
type Mark = ',' | '.';

/**
 * What begins the fraction in the lists of this page: a point in Chinese, Korean and Japanese, and also in English in older
 * browsers, which write it as in America wherever they don't know that of Indonesia.
 */
function pageMark(): Mark {
  return (1.5).toLocaleString(globalThis.VezERIR18a?.locale ?? 'en-ID').includes(',') ? ',' : '.';
}

/**
 * A quantity or a percentage as people write it: "12,125". Thousands aren't parted: a digit more or less in "1.500" would
 * make a fraction of it.
 */
function decimalText(value: string | number | null | undefined, mark: Mark): string {
  const text = Number.isNaN(value) ? '' : String(value ?? '');
  return text === '' || Number.isNaN(Number(text)) ? text : String(Number(text)).replace('.', mark);
}

/**
 * The number in such a text. A comma and a point both begin the fraction, as not every keyboard has both. Only one that
 * lists part thousands with does so here as well, where three digits follow: "1.500" is fifteen hundred, "0.125" and
 * "1.5" are what they seem.
 */
export function readDecimal(text: string, kind: DecimalKind = 'decimal', mark: Mark = ','): number | null {
  const typed = withoutBlanks(text);
  if (!typed) return null;
  const parted = /^(-?[1-9]\d{0,2}([.,])\d{3}(?:\2\d{3})*)(?:(?!\2)[.,](\d+))?$/.exec(typed);
  const [, whole = '', parting, fraction] = parted ?? [];
  const isOneOfThree = /^-?\d+[.,]\d{3}$/.test(typed);
  if (parted && (!isOneOfThree || (kind === 'decimal' && parting !== mark)))
    return Number(`${whole.replace(/[.,]/g, '')}.${fraction ?? 0}`);
  return /^-?\d*[.,]?\d+$/.test(typed) ? Number(typed.replace(',', '.')) : Number.NaN;
}

/**
 * The number in a number's field as the service takes it: "25000", or nothing. One that nobody has touched is as it was
 * stored, which may be finer than people write it.
 */
export function amountIn(field: HTMLInputElement): string {
  const { number, stored, mark } = field.dataset;
  const { value } = field;
  if (stored !== undefined && value === field.defaultValue) return stored;
  const amount = number === 'money' ? readNumber(value) : readDecimal(value, number as DecimalKind, mark as Mark);
  return String(amount ?? '');
}

/** Writes a number into its field as people write it. What is none stays as it was typed. */
export function writeAmount(field: HTMLInputElement, amount: string | number): void {
  const { number, mark = ',' } = field.dataset;
  field.value = number === 'money' ? moneyText(amount) : decimalText(amount, mark as Mark);
}

/** More than any business turns over, and still counted to the cent. */
export const MOST_MONEY = 999_999_999_999;

interface NumberFault {
  least?: string;
  most?: string;
}

/** Browsers check bounds only in number fields of their own, which don't take what people type. */
function numberFault(field: Element & { dataset: DOMStringMap }): NumberFault | null {
  const kind = field.dataset['number'];
  const typed = kind && amountIn(field as HTMLInputElement);
  if (!typed) return null;
  const isMoney = kind === 'money';
  // An older balance below 0 doesn't keep anybody from changing the rest.
  if (isMoney && (field as HTMLInputElement).value === (field as HTMLInputElement).defaultValue) return null;
  const bound = (name: string) => field.getAttribute(name) || undefined;
  const [least, most] = [
    bound('min') ?? (isMoney ? '0' : undefined),
    bound('max') ?? (isMoney ? MOST_MONEY : undefined),
  ];
  const mark = (field.dataset['mark'] ?? ',') as Mark;
  const text = (amount: string | number) => (isMoney ? moneyText(amount) : decimalText(amount, mark));
  const number = Number(typed);
  if (Number.isNaN(number) || isTooFine(typed, bound('step'))) return {};
  if (least !== undefined && number < Number(least)) return { least: text(least) };
  if (most !== undefined && number > Number(most)) return { most: text(most) };
  return null;
}

function isTooFine(typed: string, step = 'any'): boolean {
  const digits = (text: string) => text.split('.')[1]?.length ?? 0;
  return step !== 'any' && digits(typed) > digits(step);
}

/** What the browser is told of a number that can't be taken; `complaintAbout` has the words. */
const WRONG_NUMBER = 'number';

/** What is wrong with a number's field, which the browser's own checks then find as well. */
export function checkNumber(field: HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement): NumberFault | null {
  if (!field.dataset['number']) return null;
  const fault = numberFault(field);
  if (fault) field.setCustomValidity(WRONG_NUMBER);
  else if (field.validationMessage === WRONG_NUMBER) field.setCustomValidity('');
  return fault;
}

/** What stood in a field before the key that is being pressed. */
const lastAmounts = new WeakMap<HTMLInputElement, string>();

/** Whether thousands are parted in it. In a quantity, "2.255" may be on its way to 2.25. */
function partsThousands(typed: string, { number, mark }: DOMStringMap): boolean {
  const parting = /^-?(?!0[.,])\d{1,3}([.,])\d{3}(\1\d{3})*$/.exec(typed)?.[1];
  return !!parting && (number === 'money' || (number === 'decimal' && parting !== mark && typed.endsWith('000')));
}

/** Parts the thousands anew after a key: a digit taken from "250.000" would leave "250.00", which is 250. */
function partThousands(field: HTMLInputElement, key: string): void {
  const { value } = field;
  const before = lastAmounts.get(field) ?? '';
  if (!partsThousands(before, field.dataset)) return;
  // What is pasted or written by the page is taken as it is.
  let [start, end] = [0, 0];
  while (start < value.length && value[start] === before[start]) start++;
  while (end < value.length - start && value.at(-1 - end) === before.at(-1 - end)) end++;
  if (!/^(\d|00)?$/.test(value.slice(start, value.length - end)) || !/[.,]/.test(value)) return;
  const behind = value.slice(field.selectionStart ?? value.length).replace(/\D/g, '');
  const digits = value.replace(/\D/g, '');
  const write = (text: string) => (field.dataset['number'] === 'money' ? moneyText(text) : text);
  field.value = `${value.startsWith('-') ? '-' : ''}${write(digits)}`;
  // The next key, too, takes a digit.
  let caret = field.value.length - write(behind).length;
  if (field.value[caret - 1] === '.' && key !== 'deleteContentForward') caret--;
  field.setSelectionRange(caret, caret);
}

/** Checks what is typed into number fields, also into those that come later, and shows how a quantity was understood. */
export function followNumbers(part: HTMLElement | Document): void {
  const numberOf = ({ target }: Event) => {
    const field = target as HTMLInputElement;
    return field.matches('[data-number]') ? field : null;
  };
  const noteAmount = (event: Event) => {
    const field = numberOf(event);
    if (field) lastAmounts.set(field, field.value);
  };
  // The built-in keyboard tells of no key before it.
  for (const type of ['focusin', 'beforeinput']) part.addEventListener(type, noteAmount, true);
  // Before anybody else hears of it.
  part.addEventListener(
    'input',
    event => {
      const field = numberOf(event);
      if (!field) return;
      partThousands(field, (event as InputEvent).inputType);
      noteAmount(event);
      checkNumber(field);
    },
    true,
  );
  part.addEventListener(
    'change',
    event => {
      const field = numberOf(event);
      const { number, mark = ',' } = field?.dataset ?? {};
      const amount = field && amountIn(field);
      if (!amount || amount === 'NaN') return;
      if (number === 'decimal') writeAmount(field, amount);
      // The digits stay: the unit may still change, and "5.000" was meant as money then.
      else if (number === 'fraction') field.value = field.value.replace(/^([^.,]*)[.,](\d+)$/, `$1${mark}$2`);
    },
    true,
  );
  // The page itself may have written a number since, or moved its bounds.
  const checkAll = ({ target }: Event) => {
    for (const field of (target as Element).querySelectorAll<HTMLInputElement>('[data-number]')) checkNumber(field);
  };
  part.addEventListener('submit', checkAll, true);
}

/** What a complaint stands beneath. A box to tick has its caption beside it. */
function frameOf(field: HTMLElement): Element {
  return field.closest('.field, .choice, .tick-line, .check-line') ?? field;
}

/** Marks a field as wrong, says why beneath it, and puts the caret there. */
export function showFieldError(field: HTMLElement, message: string): void {
  clearFieldError(field);
  // Nobody reads what is wrong in a part that is closed.
  const part = field.closest('details');
  if (part) part.open = true;
  const box = frameOf(field);
  box.classList.add('invalid');
  field.setAttribute('aria-invalid', 'true');
  // Otherwise its label, in which the message comes to stand, is read with it.
  if (field.hasAttribute('aria-label')) field.setAttribute('aria-description', message);
  // Some fields say it themselves while somebody types.
  const help = field.getAttribute('aria-describedby');
  if (!help || document.getElementById(help)?.textContent !== message) box.after(errorLine(message));
  field.focus();
  field.addEventListener('input', () => clearFieldError(field), { once: true });
}

function errorLine(message: string): DocumentFragment {
  return nodesOf(html`<span class="field-error" role="alert">${raw(icon(CircleAlert))}<span>${message}</span></span>`);
}

export function clearFieldError(field: HTMLElement): void {
  const box = frameOf(field);
  box.classList.remove('invalid');
  field.removeAttribute('aria-invalid');
  field.removeAttribute('aria-description');
  if (box.nextElementSibling?.matches('.field-error')) box.nextElementSibling.remove();
}
