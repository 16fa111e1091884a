/*
 * Draws the form of an extra fee, keeps its hints and worked example in step with what is chosen,
 * and calculates the charges on a single unit. `render` writes the fields but leaves hints,
 * status, unit and example empty; `mount` fills them through `follow`, which runs again at each
 * input or change. The form's state lives in the page itself: the checked choices, the amount
 * field, and that field's `data-number` and `data-stored`. `preview` is independent of the form
 * and passes a made-up sale of one unit to the checkout calculation.
 */
import { draw, html, type Markup, raw } from '../../../shared/page/html';
import type { ChargeFee, ChargeResult, Fee, FeeType, SalesRules } from '../../../shared/records';
import { sameId } from '../../../shared/row-by-id';
import {
  amountIn,
  checkNumber,
  decimalInput,
  fieldIn,
  moneyInput,
  readNumber,
  writeAmount,
} from '../../../shared/screen/fields';
import { type FeeCopy, feeCopy } from './fee-editor-texts';
import { bindHelpTips, helpTip } from './help-tips';

/**
 * The bill amount behind the percentage example. `copy.sample` names the same Rp100,000 in words,
 * so the two must change together.
 */
const SAMPLE = 100_000;

/** The words that explain a choice, beside those that name it. */
const SCOPES = { order: 'order', taxable_items: 'taxable', all_items: 'all' } as const;

type Scope = keyof typeof SCOPES;

/** The form of one extra fee. Taxes have a form of their own, but those that stand here already keep their place. */
export function render(record: Partial<Fee> = {}, language = 'en'): Markup {
  const copy = feeCopy(language);
  const type = record.fee_type ?? 'other';
  // A fee without an id is new and starts switched on; a saved one follows its record.
  const isOn = !record.id || !!record.enabled;
  // Sent in a hidden field: every fee that is no tax goes out as global, while a tax keeps the
  // flag it came with.
  const isGlobal = type !== 'tax' || !!record.is_global;
  // A tax or tip gets a third choice, so that saving an existing fee doesn't change its type. The
  // set drops the repeat when the type is already 'other' or 'service'.
  const types = [...new Set<FeeType>(['other', 'service', type])];
  return html`<section class="fee-editor" data-fee-language="${language}">
    <div class="switch-line explained">
      <div><label for="fee-enabled"><strong>${copy.active}</strong></label>${raw(tip('active', copy))}<small data-fee-status></small></div>
      <input type="checkbox" role="switch" id="fee-enabled" name="enabled"${isOn && ' checked'}>
    </div>
    <label class="labelled-field"><span class="required">${copy.name}</span><span class="field"><input name="name" value="${record.name}" maxlength="120" placeholder="${copy.namePlaceholder}" required autocomplete="off" data-no-translate></span></label>
    <label class="labelled-field"><span class="required">${copy.value}</span><span class="field percent">${raw(amountField(record))}<span class="unit"></span></span></label>
    <input type="hidden" name="is_global" value="${isGlobal ? 1 : 0}">
    <section class="form-panel">
      <div><h3>${copy.heading}</h3><p class="quiet">${copy.intro}</p></div>
      ${raw(
        chooser(
          ...(['fee_type', 'type', copy, type] as const),
          types.map(each => [each, copy[each]]),
        ),
      )}
      ${raw(
        chooser('calculation', 'calculation', copy, record.calculation ?? 'percentage', [
          ['percentage', copy.percentage],
          ['fixed', copy.fixed],
        ]),
      )}
      ${raw(
        chooser(
          ...(['apply_scope', 'scope', copy, record.apply_scope ?? 'order'] as const),
          Object.entries(SCOPES).map(([scope, key]) => [scope, copy[key]]),
        ),
      )}
    </section>
    <p class="fee-example" aria-live="polite"><strong>${copy.example}</strong> <span></span></p>
    <p class="quiet">${copy.saving}</p>
  </section>`;
}

/**
 * Settings with a help button. Each needs a phrase under its own name and another ending in
 * `Help`.
 */
type Explained = 'active' | 'type' | 'calculation' | 'scope';

function tip(key: Explained, copy: FeeCopy): Markup {
  return helpTip(`fee-help-${key}`, `${copy.help}: ${copy[key]}`, copy[`${key}Help`]);
}

/** Money is typed with points between its thousands, a percentage without. `amountIn` reads both. */
function amountField({ calculation, value }: Partial<Fee>): Markup {
  // A missing calculation counts as a percentage here, as it does for the checked choice in
  // `render`.
  const input = calculation === 'fixed' ? moneyInput(value) : decimalInput(value, 'fraction');
  return html`<input ${raw(input)} name="value" min="0" step="0.01" required>`;
}

/**
 * `name` is the field that is sent, `key` finds its wording. The hint's place is marked with
 * `name`, and `follow` looks it up by that.
 */
function chooser(
  name: string,
  key: Exclude<Explained, 'active'>,
  copy: FeeCopy,
  value: string,
  choices: (readonly [value: string, label: string])[],
): Markup {
  const buttons = choices.map(
    ([choice, label]) =>
      html`<label class="choice"><input type="radio" name="${name}" value="${choice}"${choice === value && ' checked'}><span>${label}</span></label>`,
  );
  return html`<fieldset class="choice-field"><legend>${copy[key]}${raw(tip(key, copy))}</legend><div>${raw(buttons)}</div><small data-fee-hint="${name}"></small></fieldset>`;
}

/** Binds the fee's form, if this is one. */
export function mount(form: HTMLFormElement, _language?: string): void {
  const editor = form.querySelector<HTMLElement>('.fee-editor');
  if (!editor) return;
  // Taken from the markup, not from the parameter, so later texts match the language the form was
  // drawn in.
  const language = editor.dataset['feeLanguage']!;
  const copy = feeCopy(language);
  nameLanguages(form, copy);
  bindHelpTips(editor);
  const update = () => follow(form, editor, copy, language);
  // One action can fire both events. Running twice changes nothing more, since the amount is
  // rewritten only when its unit has changed.
  for (const change of ['input', 'change']) editor.addEventListener(change, update);
  update();
}

/** The names in other languages, below, are headed in the same language. */
function nameLanguages(form: HTMLFormElement, copy: FeeCopy): void {
  const card = form.querySelector('#toggle-resource-translations')?.closest('label');
  const [heading, hint] = [card?.querySelector('strong'), card?.querySelector('small')];
  if (heading) heading.textContent = copy.languages;
  if (hint) hint.textContent = copy.languagesHint;
}

function follow(form: HTMLFormElement, editor: HTMLElement, copy: FeeCopy, language: string): void {
  const chosen = (name: string) => editor.querySelector<HTMLInputElement>(`[name="${name}"]:checked`)?.value ?? '';
  const isPercentage = chosen('calculation') === 'percentage';
  const isOn = fieldIn(form, 'enabled').checked;
  const field = fieldIn(form, 'value');
  // May rewrite the amount, so it has to come before `exampleOf` reads it.
  takeUnit(field, isPercentage);

  // The keys are the names marked in `data-fee-hint`. For a scope the path is `taxable_items`,
  // `taxable`, `taxableHint`.
  const hints = {
    fee_type: copy[`${chosen('fee_type') as FeeType}Hint`],
    calculation: isPercentage ? copy.percentageHint : copy.fixedHint,
    apply_scope: copy[`${SCOPES[chosen('apply_scope') as Scope]}Hint`],
  };
  for (const [name, hint] of Object.entries(hints))
    editor.querySelector(`[data-fee-hint="${name}"]`)!.textContent = hint;
  editor.querySelector('[data-fee-status]')!.textContent = isOn ? copy.on : copy.off;
  // A fee that is off shows the notice. Otherwise a usable amount gives a worked sum, and an empty
  // or impossible one falls back to the hint of its calculation.
  const example = isOn ? (exampleOf(field, isPercentage, copy, language) ?? hints.calculation) : copy.inactiveExample;
  draw(editor.querySelector('.fee-example > span')!, html`${example}`);
}

/** The same amount in its other unit: "25.000" is no 25 percent. */
function takeUnit(field: HTMLInputElement, isPercentage: boolean): void {
  const box = field.closest('.field')!;
  box.querySelector('.unit')!.textContent = isPercentage ? '%' : 'Rp';
  field.placeholder = isPercentage ? '0–100' : '0';
  if (isPercentage) field.max = '100';
  else field.removeAttribute('max');
  const kind = isPercentage ? 'fraction' : 'money';
  // Without this condition the field would be rewritten at every keystroke.
  if (field.dataset['number'] !== kind) writeAnew(field, kind);
  // Comes last, because the check has to see the new maximum and the rewritten amount.
  checkNumber(field);
}

/** People type the amount before they choose its unit: "5.000" was meant as money then. What is no number stays as typed. */
function writeAnew(field: HTMLInputElement, kind: 'fraction' | 'money'): void {
  const isTyped = field.value !== field.defaultValue;
  // Typed text is read afresh, so "5.000" gives 5000 although the field stood on percentage.
  // Untouched text is read by the unit it was written in.
  const amount = kind === 'money' && isTyped ? String(readNumber(field.value) ?? '') : amountIn(field);
  // Set before the early return too, or text that is no number would be tried again at every
  // event.
  field.dataset['number'] = kind;
  // An empty amount passes, since `Number('')` is 0, and so does not count as unreadable.
  if (Number.isNaN(Number(amount))) {
    delete field.dataset['stored'];
    return;
  }
  writeAmount(field, amount);
  // Marks the rewritten text as untouched, so the next change of unit doesn't take it for
  // something typed.
  field.defaultValue = field.value;
  field.dataset['stored'] = amount;
}

/** What the fee comes to, if there is an amount to count with. */
function exampleOf(
  field: HTMLInputElement,
  isPercentage: boolean,
  copy: FeeCopy,
  language: string,
): string | undefined {
  const typed = amountIn(field);
  // Empty must become NaN here; as 0 it would show a sum for an amount nobody entered.
  const amount = typed ? Number(typed) : Number.NaN;
  // Written as a negation so that NaN fails as well. 0 and 100 themselves are allowed.
  if (!(amount >= 0 && amount <= (isPercentage ? 100 : Number.MAX_SAFE_INTEGER))) return undefined;
  const format = new Intl.NumberFormat(language === 'id' ? 'id-ID' : 'en-US', { maximumFractionDigits: 2 });
  const rupiah = (value: number) => `Rp${format.format(value)}`;
  return isPercentage
    ? `${copy.sample}: ${format.format(amount)}% = ${rupiah((SAMPLE * amount) / 100)}.`
    : `${rupiah(amount)}. ${copy.fixedBound}`;
}

interface OneUnit {
  fees: readonly Fee[];
  selectedIds: readonly number[];
  price: number;
  taxable?: boolean;
  rules?: SalesRules;
  /** Only sales types charge these. */
  excludedIds?: readonly number[];
  kind?: 'item' | 'combo';
}

/** What is charged on one unit of an item or a combo that isn't sold yet. */
export function preview(unit: OneUnit): ChargeResult {
  const { fees, selectedIds, price, taxable = true, rules, excludedIds = [], kind = 'item' } = unit;
  const has = (ids: readonly number[], { id }: Fee) => ids.some(each => sameId(each, id));
  // Exclusion comes first and wins over selection: a fee in both lists is not charged at all.
  const bound = fees
    .filter(fee => !has(excludedIds, fee))
    .map((fee): ChargeFee => {
      const own = has(selectedIds, fee) ? [1] : [];
      // Replaces the fee's own assignments with the made-up id 1 of the line below. A combo's line
      // carries an item id as well, so just the list for its kind may be filled.
      return { ...fee, item_ids: kind === 'item' ? own : [], combo_ids: kind === 'combo' ? own : [] };
    });
  // The checkout script must have run before this, or the call throws. With no discount, the line
  // amount, subtotal and net are all the price.
  return globalThis.NalvoCheckoutCharges!.calculate({
    lines: [{ item_id: 1, combo_id: kind === 'combo' ? 1 : null, amount: price, discount: 0, quantity: 1, taxable }],
    fees: bound,
    rules: rules ?? null,
    subtotal: price,
    net: price,
  });
}
